// Where walkers get over a gap of the mesh: a step aside at the top of stairs, a jump onto a floor that is higher than
// a step, a drop from its open edge. Only the edges of added ground are looked at, one link for each three metres.
#pragma once

#include <span>
#include <vector>

#include "engine/nav/NavMesh.h"

struct rcCompactHeightfield;
struct rcHeightfield;

namespace engine {

struct NavLink {
  Vector3 from, to;
  bool isOneWay = false;  // down, where it is too high to jump up
};

// Among the columns of one tile: `solids` are all surfaces there, `open` those that can be walked on.
std::vector<NavLink> FindNavLinks(const rcHeightfield& solids, const rcCompactHeightfield& open,
                                  const NavMeshSettings& settings, std::span<const NavBlock* const> blocks);

}  // namespace engine
