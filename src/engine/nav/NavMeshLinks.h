// Where walkers get over a gap of the mesh: a step aside at the top of stairs, a jump onto a floor that is higher than
// a step, a drop from its open edge. Only the edges of added ground are looked at, one link for each.
#pragma once

#include <span>
#include <vector>

#include "engine/nav/NavMesh.h"

struct rcCompactHeightfield;
struct rcHeightfield;

namespace engine {

struct NavLink {
  Vector3 from, to;  // the lower end last
  // A step is walked like any other ground. The rest is a leap: up, as far as walkers jump, or only down.
  bool isLeap = false, isOneWay = false;
};

// Among the columns of one tile: `solids` are all surfaces there, `open` those that can be walked on.
std::vector<NavLink> FindNavLinks(const rcHeightfield& solids, const rcCompactHeightfield& open,
                                  const NavMeshSettings& settings, std::span<const NavBlock* const> blocks);

}  // namespace engine
