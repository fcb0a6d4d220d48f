#include "inventory/GameSaveSystem.h"

namespace Kalvora {

static const engine::Register<DefaultGameSaveSystem> registered;

}  // namespace Kalvora
