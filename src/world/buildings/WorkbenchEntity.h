// A workbench that makes things at once.
#pragma once

#include "gamedata/ItemCraft.h"
#include "world/buildings/BuildingEntity.h"

namespace Kalvora {

class WorkbenchEntity : public Described<WorkbenchEntity, BuildingEntity> {
 public:
  static void Describe(ClassBuilder<WorkbenchEntity>& building);
  std::vector<ItemCraft> itemCrafts;  // set by the designer

  bool Activatable() const override { return true; }
  const std::vector<ItemCraft>& ItemCrafts() const { return itemCrafts; }
  const OrderedMap<int32_t, ItemCraft>& CacheItemCrafts() const;  // by what comes out; of two, the later one
  void PrepareRelatesData() override;

  // On the server. A player is told the reason of a refusal.
  void CraftItem(BasePlayerCharacterEntity& playerCharacterEntity, int32_t dataId);

 private:
  mutable std::optional<OrderedMap<int32_t, ItemCraft>> cacheItemCrafts_;
};

}  // namespace Kalvora
