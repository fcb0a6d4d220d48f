#include "server/GMCommands.h"

namespace Kalvora {

static const engine::Register<DefaultGMCommands> registered;

}  // namespace Kalvora
