#include "world/objects/WorldSpawnAreas.h"

#include <algorithm>

#include "core/GameInstance.h"
#include "entities/PhysicFunctions.h"

namespace Kalvora {

static const engine::Register<HarvestableSpawnArea, ItemDropSpawnArea> registered;

// ---------------------------------------------------------------- what is harvested

void HarvestableSpawnArea::Describe(ClassBuilder<HarvestableSpawnArea>& area) {
  area.Fields<&HarvestableSpawnArea::harvestableEntity>();
}

void HarvestableSpawnArea::Awake() {
  GameSpawnArea::Awake();
  MigrateAsset();
}
void HarvestableSpawnArea::MigrateAsset() {
  if (!entityTemplate) entityTemplate = harvestableEntity;
}

void HarvestableSpawnArea::RegisterTemplates() {
  GameInstance::AddHarvestableEntities({entityTemplate});
  for (const auto& data : SpawningTemplates()) GameInstance::AddHarvestableEntities({data.entityTemplate});
}

static bool IsSomethingThere(const Vector3& position, float radius) {
  const GameInstance& game = *GameInstance::Singleton();
  const int32_t layers =
      game.characterLayer.Mask() | game.itemDropLayer.Mask() | game.buildingLayer.Mask() | game.harvestableLayer.Mask();
  return !PhysicFunctions(1).OverlapObjects(position, radius, layers).empty();
}

HarvestableEntity* HarvestableSpawnArea::SpawnInternal(const Ref<HarvestableEntity>& wanted, int16_t level) {
  Vector3 position;
  if (!GetRandomPosition(position))
    return Postpone(wanted, level,
                    "Cannot spawn harvestable, it cannot find grounded position, pending harvestable amount ");
  if (IsSomethingThere(position, wanted->colliderDetectionRadius))
    return Postpone(wanted, level,
                    "Cannot spawn harvestable, it is collided to another entities, pending harvestable amount ");
  HarvestableEntity* harvestable = Make(wanted, position, GetRandomRotation());
  if (!harvestable) return nullptr;
  harvestable->SetSpawnArea({this, wanted, level, position});
  return Show(*harvestable);
}

// ---------------------------------------------------------------- what lies about

void ItemDropSpawnArea::RegisterTemplates() {
  GameInstance::AddItemDropEntities({entityTemplate});
  for (const auto& data : SpawningTemplates()) GameInstance::AddItemDropEntities({data.entityTemplate});
}

ItemDropEntity* ItemDropSpawnArea::SpawnInternal(const Ref<ItemDropEntity>& wanted, int16_t level) {
  Vector3 position;
  if (!GetRandomPosition(position))
    return Postpone(wanted, level,
                    "Cannot spawn item drop, it cannot find grounded position, pending item drop amount ");
  ItemDropEntity* drop = Make(wanted, position, GetRandomRotation());
  if (!drop) return nullptr;
  drop->SetSpawnArea({this, wanted, level, position});
  return Show(*drop);
}

}  // namespace Kalvora
