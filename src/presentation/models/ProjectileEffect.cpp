#include "presentation/models/ProjectileEffect.h"

namespace Kalvora {

static const engine::Register<ProjectileEffect> registered;

}  // namespace Kalvora
