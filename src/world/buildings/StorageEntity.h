// A chest. Its content is one of the server's storages, under the building's id; it looks open while a player uses it.
// When it is destroyed, its content goes to its builder, or is dropped.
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
  void EntityStart() override;
  void LeaveItems() override;
};

}  // namespace Kalvora
