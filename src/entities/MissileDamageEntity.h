// A projectile on its way.
#pragma once

#include "core/PoolDescriptor.h"

namespace Kalvora {

class MissileDamageEntity : public Described<MissileDamageEntity, PoolDescriptor> {};

}  // namespace Kalvora
