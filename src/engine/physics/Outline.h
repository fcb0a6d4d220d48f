// Cuts the outline of a 2D shape into convex polygons of at most eight corners, which go anticlockwise.
#pragma once

#include <vector>

#include "engine/base/Math.h"

namespace engine {

void SplitOutline(std::vector<Vector2> outline, std::vector<Vector3>& corners, std::vector<uint32_t>& ends);

}  // namespace engine
