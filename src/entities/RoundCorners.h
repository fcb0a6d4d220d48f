// Whether a character reaches round a corner for a door, a chest, a horse.
#pragma once

#include <functional>

#include "core/Names.h"
#include "engine/base/Math.h"

namespace Kalvora {

// Whether a straight way from its hands is free. The server has a guest's character some steps behind the guest's own
// program, and in the end up to 15 cm beside: from there the corner may still hide what the guest sees, however often
// the guest clicks on it. So for guests it also looks from up to half a metre around.
bool ReachesRoundCorners(const BaseGameEntity& character, const Vector3& hands, const Vector3& target,
                         const std::function<bool(const Vector3& from, const Vector3& to)>& isFree);

}  // namespace Kalvora
