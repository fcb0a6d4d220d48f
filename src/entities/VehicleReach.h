// Who can get on a vehicle, as the server decides it and as players are offered it.
#pragma once

#include "core/Names.h"

namespace Kalvora {

// A wall between rider and vehicle: nobody mounts a horse in a stable from outside.
bool IsVehicleBehindWall(const BaseGameEntity& rider, const BaseGameEntity& vehicle);

}  // namespace Kalvora
