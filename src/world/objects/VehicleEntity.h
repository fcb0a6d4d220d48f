// What characters ride.
#pragma once

#include "entities/DamageableEntity.h"

namespace Kalvora {

class VehicleEntity : public Described<VehicleEntity, DamageableEntity> {};

}  // namespace Kalvora
