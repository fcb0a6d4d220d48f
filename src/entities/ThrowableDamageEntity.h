// Something thrown.
#pragma once

#include "core/PoolDescriptor.h"

namespace Kalvora {

class ThrowableDamageEntity : public Described<ThrowableDamageEntity, PoolDescriptor> {};

}  // namespace Kalvora
