#include "world/NpcEntity.h"

namespace Kalvora {

static const engine::Register<NpcEntity> registered;

}  // namespace Kalvora
