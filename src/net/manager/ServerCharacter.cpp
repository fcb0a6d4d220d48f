/*
 * Registers a component type that adds no members of its own to its base.
 */
#include "net/manager/ServerCharacter.h"

namespace Kalvora {

static const engine::Register<ServerCharacter> registered;

}  // namespace Kalvora
