#include "presentation/models/ImpactEffects.h"

namespace Kalvora {

static const engine::Register<ImpactEffects> registered;

}  // namespace Kalvora
