// Which socket of his house a player means with the part that he holds, and how it is turned there.
#pragma once

#include <optional>

#include "core/Names.h"

namespace engine {
struct PhysicsHit;
struct Ray;
}  // namespace engine

namespace Kalvora {

class BuildingArea;
class BuildingEntity;
class PhysicFunctions;

namespace BuildingSockets {

// The one that a wall stands in, if the preview would fit there too: the player sees that it is taken.
BuildingArea* Of(const engine::PhysicsHit& wall, const BuildingEntity& preview, PhysicFunctions& functions);

// The free one of the builder's own that is nearest to where he looks: nobody has to hit the air above his walls to
// give them a roof.
BuildingArea* FindFree(const engine::Ray& sight, const BuildingEntity& preview, PhysicFunctions& functions);

// The lowest free one of his own straight above a place that is taken: whoever points into a room with a floor in his
// hands wants a ceiling, and at a wall with another one, the next storey. Null: there is none.
BuildingArea* FindAbove(const Vector3& taken, const BuildingEntity& preview, PhysicFunctions& functions);
// This one while it is free or has nothing above it, or else that.
BuildingArea* OrAbove(BuildingArea* socket, const BuildingEntity& preview, PhysicFunctions& functions);

// In degrees, from how the socket is turned. None: as the player holds it.
std::optional<float> FindTurn(const BuildingArea& socket, const BuildingEntity& preview, PhysicFunctions& functions);

}  // namespace BuildingSockets

}  // namespace Kalvora
