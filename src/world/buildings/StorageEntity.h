// A chest. What is in it is kept by the server's storages, under the building's id; it shows open while somebody looks
// into it. What is still in it when it is destroyed goes to its builder, or lies on the ground then.
#pragma once

#include "core/GameSettings.h"
#include "core/StorageId.h"
#include "world/buildings/OpenableBuildingEntity.h"

namespace Kalvora {

class StorageEntity : public Described<StorageEntity, OpenableBuildingEntity> {
 public:
  static void Describe(ClassBuilder<StorageEntity>& building);

  // ---- set by the designer
  struct Storage storage;         // its limits
  bool canUseByEveryone = false;  // or by its creator alone

  const struct Storage& Storage() const { return storage; }
  bool CanUseByEveryone() const { return canUseByEveryone; }
  struct StorageId StorageId() const { return {StorageType::Building, Id()}; }

 protected:
  bool NeedsFrames() const override { return IsServer() || BuildingEntity::NeedsFrames(); }
  void EntityUpdate() override;
  void LeaveItems() override;
};

}  // namespace Kalvora
