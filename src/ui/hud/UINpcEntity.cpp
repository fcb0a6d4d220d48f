#include "ui/hud/UINpcEntity.h"

namespace Kalvora {

static const engine::Register<UINpcEntity> registered;

}  // namespace Kalvora
