// What keeps a character from getting on a vehicle: the server refuses it, and clients do not offer it.
#pragma once

#include "core/Names.h"

namespace Kalvora {

// Whether a wall stands between them: a horse in a stable can't be mounted from outside.
bool IsVehicleBehindWall(const BaseGameEntity& rider, const BaseGameEntity& vehicle);

}  // namespace Kalvora
