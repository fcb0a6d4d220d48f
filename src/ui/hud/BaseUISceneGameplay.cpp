#include "ui/hud/BaseUISceneGameplay.h"

namespace Kalvora {

static const engine::Register<BaseUISceneGameplay> registered;

}  // namespace Kalvora
