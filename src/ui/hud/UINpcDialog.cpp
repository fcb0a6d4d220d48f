#include "ui/hud/UINpcDialog.h"

namespace Kalvora {

static const engine::Register<UINpcDialog> registered;

}  // namespace Kalvora
