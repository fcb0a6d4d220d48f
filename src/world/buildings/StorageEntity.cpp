#include "world/buildings/StorageEntity.h"

#include <set>

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "entities/OwnershipTransfer.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerNotices.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "world/objects/ItemDropEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<StorageEntity> registered;

void StorageEntity::Describe(ClassBuilder<StorageEntity>& building) {
  building.Fields<&StorageEntity::storage, &StorageEntity::canUseByEveryone>();
}

void StorageEntity::EntityUpdate() {
  OpenableBuildingEntity::EntityUpdate();
  if (const IServerStorageHandlers* storages = IsServer() ? GameInstance::ServerStorageHandlers() : nullptr)
    SetIsOpen(storages->IsStorageEntityOpen(this));
}

// Gives what was in a chest to its builder, even when another player has smashed it. What was in a campfire, which
// everybody may use, goes to its builder when its time is over, and to everybody when it is smashed. A builder on this
// map gets what he can carry; the rest is kept for him or, where the server can't keep it, lies on the ground for him
// to take first. While the builder is away, a LAN host who has smashed the chest himself gets it in his place: the
// builder may never come again.
static void GiveBack(const StorageEntity& chest, const std::vector<CharacterItemPtr>& items,
                     IServerStorageHandlers& storages, BasePlayerCharacterEntity* smashedBy) {
  const bool isTimeOver = chest.lifeTime > 0 && chest.RemainsLifeTime() <= 0;
  std::set<std::string> looters;
  if ((!chest.canUseByEveryone || isTimeOver) && !chest.CreatorId().empty()) looters.insert(chest.CreatorId());
  const IServerUserHandlers* users = looters.empty() ? nullptr : GameInstance::ServerUserHandlers().Get();
  BasePlayerCharacterEntity* taker = users ? users->TryGetPlayerCharacterById(chest.CreatorId()) : nullptr;
  if (!taker && !looters.empty() && smashedBy && smashedBy->IsOwnerClient()) taker = smashedBy;
  std::vector<CharacterItemPtr> rest = items;
  std::erase_if(rest, IsFreeSlot);
  if (taker && ServerStorageHandlersExtensions::GiveWhatFits(*taker, rest)) OnOwnershipTransfer().Raise(chest, *taker);
  if (rest.empty()) return;
  const bool isKept = !looters.empty() && storages.KeepForOwner(chest, rest);
  if (!isKept)
    for (const CharacterItemPtr& item : rest) ItemDropEntity::DropItem(chest, item, looters);
  if (!taker || !WillSurelyKeep(*taker)) return;
  IServerGameMessageHandlers* notices = GameInstance::ServerGameMessageHandlers();
  if (!isKept || taker->Id() != chest.CreatorId()) taker->SendGameMessage(UITextKeys::UI_ERROR_WILL_OVERWHELMING);
  else if (notices)
    notices->Send(taker->ConnectionId(), GameNetworkingConsts::CHAT,
                  {.channel = ChatChannel::System, .message = "What doesn't fit into your bag comes later."});
}

// First what was in it, then its wood.
void StorageEntity::LeaveItems() {
  if (IServerStorageHandlers* storages = GameInstance::ServerStorageHandlers()) {
    const std::vector<CharacterItemPtr> items = storages->GetStorageEntityItems(this);
    storages->GetAllStorageItems().Remove(StorageId());  // one guest can build and tear down thousands an hour
    GiveBack(*this, items, *storages, smashedBy_);
  }
  OpenableBuildingEntity::LeaveItems();
}

}  // namespace Kalvora
