#include "world/buildings/StorageEntity.h"

#include "character/CharacterItem.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "net/server/ServerStorages.h"
#include "world/objects/ItemDropEntity.h"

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

void StorageEntity::OnNetworkDestroy(uint8_t reasons) {
  IServerStorageHandlers* storages = IsServer() && IsDestroyed() ? GameInstance::ServerStorageHandlers() : nullptr;
  if (storages && reasons == engine::DESTROY_REQUESTED) {
    const std::vector<CharacterItemPtr> items = storages->GetStorageEntityItems(this);
    storages->SetStorageItems(StorageId(), {});
    for (const CharacterItemPtr& item : items)
      if (!IsEmptySlot(item)) ItemDropEntity::DropItem(*this, item, {});
  }
  OpenableBuildingEntity::OnNetworkDestroy(reasons);
}

}  // namespace Kalvora
