#include "world/WarpPortalEntity.h"

namespace Kalvora {

static const engine::Register<WarpPortalEntity> registered;

}  // namespace Kalvora
