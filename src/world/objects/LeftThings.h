// What one player drops and builds, everybody near has to bear. He may leave many things at once, as who empties a bag,
// and then a few a second: more than hands can do, and not enough to bury a village.
#pragma once

#include "core/Names.h"

namespace Kalvora {

bool MayLeaveThing(const BaseGameEntity& player);  // on the server; counts it

}  // namespace Kalvora
