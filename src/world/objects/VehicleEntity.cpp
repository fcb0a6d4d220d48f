#include "world/objects/VehicleEntity.h"

namespace Kalvora {

static const engine::Register<VehicleEntity> registered;

}  // namespace Kalvora
