#include "world/objects/HarvestableEntity.h"

namespace Kalvora {

static const engine::Register<HarvestableEntity> registered;

void HarvestableEntity::Describe(ClassBuilder<HarvestableEntity>& harvestable) {
  harvestable.Fields<&HarvestableEntity::colliderDetectionRadius>();
}

}  // namespace Kalvora
