// What players build.
#pragma once

#include "entities/DamageableEntity.h"

namespace Kalvora {

class BuildingEntity : public Described<BuildingEntity, DamageableEntity> {};

}  // namespace Kalvora
