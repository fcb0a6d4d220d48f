// What is seen of a shot on its way.
#pragma once

#include "core/PoolDescriptor.h"

namespace Kalvora {

class ProjectileEffect : public Described<ProjectileEffect, PoolDescriptor> {};

}  // namespace Kalvora
