// Where trees, rocks and ore grow, and where things lie about.
#pragma once

#include "combat/GameSpawnArea.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/ItemDropEntity.h"

namespace Kalvora {

// Keeps a little room around each.
class HarvestableSpawnArea : public Described<HarvestableSpawnArea, GameSpawnArea<HarvestableEntity>> {
 public:
  static void Describe(ClassBuilder<HarvestableSpawnArea>& area);
  Ref<HarvestableEntity> harvestableEntity;  // older files name the template so

  void MigrateAsset();
  void Awake() override;
  void RegisterTemplates() override;

 protected:
  HarvestableEntity* SpawnInternal(const Ref<HarvestableEntity>& wanted, int16_t level) override;
};

class ItemDropSpawnArea : public Described<ItemDropSpawnArea, GameSpawnArea<ItemDropEntity>> {
 public:
  void RegisterTemplates() override;

 protected:
  ItemDropEntity* SpawnInternal(const Ref<ItemDropEntity>& wanted, int16_t level) override;
};

}  // namespace Kalvora
