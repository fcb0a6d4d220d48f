// Something to see and hear for a moment.
#pragma once

#include "core/PoolDescriptor.h"

namespace Kalvora {

class GameEffect : public Described<GameEffect, PoolDescriptor> {};

}  // namespace Kalvora
