// Queries of the physical world whose answers come nearest first, written into the caller's buffer; and the ground
// under a point. Each tells how many entries it has filled.
#pragma once

#include <span>

#include "core/Names.h"
#include "engine/physics/Physics.h"

namespace Kalvora {

class PhysicUtils {
 public:
  using Hits = std::span<engine::PhysicsHit>;
  using Colliders = std::span<Ref<engine::Collider>>;
  using Triggers = engine::QueryTriggers;

  static size_t SortedRaycastNonAlloc3D(const Vector3& origin, const Vector3& direction, Hits hits, float distance,
                                        int32_t layerMask, Triggers triggers = Triggers::ProjectDefault);
  static size_t SortedRaycastNonAlloc2D(const Vector3& origin, const Vector3& direction, Hits hits, float distance,
                                        int32_t layerMask);
  static size_t SortedLinecastNonAlloc2D(const Vector3& start, const Vector3& end, Hits hits, int32_t layerMask);
  // By where their objects stand, not by their nearest point.
  static size_t SortedOverlapSphereNonAlloc(const Vector3& position, float distance, Colliders colliders,
                                            int32_t layerMask, Triggers triggers = Triggers::ProjectDefault);
  static size_t SortedOverlapCircleNonAlloc(const Vector3& position, float distance, Colliders colliders,
                                            int32_t layerMask);

  // The ground nearest to a point, up to half the distance above or below it. Gaps of less than 20 cm count as closed.
  // An object never grounds on itself.
  static bool FindGroundedPosition(const Vector3& origin, Hits buffer, float distance, int32_t layerMask,
                                   Vector3& result, GameObject* exceptionObject = nullptr);
  // The same, or the point itself where there is no ground.
  static Vector3 FindGroundedPosition(const Vector3& origin, Hits buffer, float distance, int32_t layerMask,
                                      GameObject* exceptionObject = nullptr);

  // Gives a collider's object a body, if it has none, that goes only where its owner carries it. Triggers notice it
  // then.
  static engine::BaseRigidBody& MakeCarriedBody(const engine::Collider& collider);
};

}  // namespace Kalvora
