// A door: any player who stands at it opens and shuts it for everyone; a locked one asks for the password.
#pragma once

#include "world/buildings/OpenableBuildingEntity.h"

namespace Kalvora {

class DoorEntity : public Described<DoorEntity, OpenableBuildingEntity> {};

}  // namespace Kalvora
