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

// Later the storage handlers set it. Players may have opened the chest while it was being restored.
void StorageEntity::EntityStart() {
  OpenableBuildingEntity::EntityStart();
  if (const IServerStorageHandlers* storages = IsServer() ? GameInstance::ServerStorageHandlers() : nullptr)
    SetIsOpen(storages->IsStorageEntityOpen(this));
}

// Gives the content of a destroyed chest to its builder, also when another player has destroyed it. The content of a
// campfire, which all players may use, goes to its builder when it burns out, and to all players when it is destroyed.
// A builder on this map gets as much as the character can carry; the rest is stored or, where the server can't store
// it, dropped and reserved for the builder. While the builder is away, a LAN host that has destroyed the chest gets it
// instead: the builder may never come again.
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
  const bool isStored = !looters.empty() && storages.ReturnToOwner(chest, rest);
  if (!isStored)
    for (const CharacterItemPtr& item : rest) ItemDropEntity::DropItem(chest, item, looters);
  if (!taker || !WillSurelyKeep(*taker)) return;
  IServerGameMessageHandlers* notices = GameInstance::ServerGameMessageHandlers();
  if (!isStored || taker->Id() != chest.CreatorId()) taker->SendGameMessage(UITextKeys::UI_ERROR_WILL_OVERWHELMING);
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
