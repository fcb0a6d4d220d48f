#include "world/buildings/StorageEntity.h"

#include <set>

#include "character/CharacterItem.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "entities/ChangedHands.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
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

// What was in somebody's chest is still his, whoever has smashed it: wherever he is on this map he gets what he can
// carry and still run. The rest waits for him; where nobody keeps it, he comes first.
static void GiveBack(const StorageEntity& chest, const std::vector<CharacterItemPtr>& items,
                     IServerStorageHandlers& storages) {
  std::set<std::string> looters;
  if (!chest.canUseByEveryone && !chest.CreatorId().empty()) looters.insert(chest.CreatorId());
  const IServerUserHandlers* users = looters.empty() ? nullptr : GameInstance::ServerUserHandlers().Get();
  BasePlayerCharacterEntity* owner = users ? users->TryGetPlayerCharacterById(chest.CreatorId()) : nullptr;
  CarryLimits limits = owner ? CharacterDataExtension::CarryLimitsOf(*owner) : CarryLimits();
  std::vector<CharacterItemPtr> rest;
  bool hasGot = false;
  for (const CharacterItemPtr& item : items) {
    if (IsEmptySlot(item)) continue;
    const float weight = limits.totalItemWeight + item->GetItem()->Weight() * item->amount;
    if (!owner || weight > limits.weightLimit ||
        CharacterDataExtension::IncreasingItemsWillOverwhelming(owner->NonEquipItems(), std::vector{item}, limits)) {
      rest.push_back(item);
      continue;
    }
    limits.totalItemWeight = weight;
    owner->ReceiveItems({item});
    hasGot = true;
  }
  if (hasGot) OnChangedHands().Raise(chest, *owner);
  if (looters.empty() || !storages.KeepForOwner(chest, rest))
    for (const CharacterItemPtr& item : rest) ItemDropEntity::DropItem(chest, item, looters);
}

void StorageEntity::OnNetworkDestroy(uint8_t reasons) {
  IServerStorageHandlers* storages = IsServer() && IsDestroyed() ? GameInstance::ServerStorageHandlers() : nullptr;
  if (storages && reasons == engine::DESTROY_REQUESTED) {
    const std::vector<CharacterItemPtr> items = storages->GetStorageEntityItems(this);
    storages->SetStorageItems(StorageId(), {});
    GiveBack(*this, items, *storages);
  }
  OpenableBuildingEntity::OnNetworkDestroy(reasons);
}

}  // namespace Kalvora
