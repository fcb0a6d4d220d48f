#include "ui/hud/NpcQuestIndicator.h"

namespace Kalvora {

static const engine::Register<NpcQuestIndicator> registered;

}  // namespace Kalvora
