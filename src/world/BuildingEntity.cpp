#include "world/BuildingEntity.h"

namespace Kalvora {

static const engine::Register<BuildingEntity> registered;

}  // namespace Kalvora
