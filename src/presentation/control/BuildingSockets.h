// Snapping: selects the socket of the player's house for a building part, and its rotation there.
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

// Whether a building stands at that very place.
bool IsTaken(const Vector3& place, const BuildingEntity& preview, PhysicFunctions& functions);
// For a floor: whether the socket is above another floor that has no walls. It counts only when it is pointed at.
bool IsInTheAir(const BuildingArea& socket, const BuildingEntity& preview, PhysicFunctions& functions);

// The free own socket nearest to the line of sight: so a roof can be placed without hitting the air above the walls.
BuildingArea* FindFree(const engine::Ray& sight, const BuildingEntity& preview, PhysicFunctions& functions);

// The lowest free own socket straight above a taken place: a floor pointed into a room becomes its ceiling, and a wall
// pointed at a wall the next storey. Null: there is none.
BuildingArea* FindAbove(const Vector3& taken, const BuildingEntity& preview, PhysicFunctions& functions);
// This one while it is free or has nothing above it, or else that.
BuildingArea* OrAbove(BuildingArea* socket, const BuildingEntity& preview, PhysicFunctions& functions);

// In degrees, from how the socket is turned. None: as the player holds it.
std::optional<float> FindTurn(const BuildingArea& socket, const BuildingEntity& preview, PhysicFunctions& functions);

}  // namespace BuildingSockets

}  // namespace Kalvora
