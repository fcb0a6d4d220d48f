#include "presentation/models/GameEffect.h"

namespace Kalvora {

static const engine::Register<GameEffect> registered;

}  // namespace Kalvora
