#include "world/HarvestableEntity.h"

#include "combat/GameSpawnArea.h"

namespace Kalvora {

static const engine::Register<HarvestableEntity> registered;

void HarvestableEntity::Describe(ClassBuilder<HarvestableEntity>& harvestable) {
  harvestable.Fields<&HarvestableEntity::colliderDetectionRadius>();
}

void HarvestableEntity::SetSpawnArea(Area& area, const Ref<HarvestableEntity>& spawnPrefab, int16_t spawnLevel, const Vector3& spawnPosition) {
  spawnArea_ = &area;
  spawnPrefab_ = spawnPrefab;
  spawnLevel_ = spawnLevel;
  spawnPosition_ = spawnPosition;
}

}  // namespace Kalvora
