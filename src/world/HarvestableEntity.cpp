#include "world/HarvestableEntity.h"

namespace Kalvora {

static const engine::Register<HarvestableEntity> registered;

}  // namespace Kalvora
