#include "world/buildings/BuildingEntity.h"

namespace Kalvora {

static const engine::Register<BuildingEntity> registered;

void BuildingEntity::Describe(ClassBuilder<BuildingEntity>& building) {
  building.Fields<&BuildingEntity::buildDistance, &BuildingEntity::maxHp, &BuildingEntity::lifeTime>();
}

}  // namespace Kalvora
