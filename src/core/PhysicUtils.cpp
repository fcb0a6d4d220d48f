#include "core/PhysicUtils.h"

#include <algorithm>

#include "engine/physics/RigidBody.h"

namespace Kalvora {

static size_t NearestFirst(PhysicUtils::Hits hits, size_t count) {
  std::ranges::sort(hits.first(count), {}, &engine::PhysicsHit::distance);
  return count;
}

static size_t NearestFirst(PhysicUtils::Colliders colliders, size_t count, const Vector3& position) {
  std::ranges::sort(colliders.first(count), {}, [&](const Ref<engine::Collider>& collider) {
    return (collider->transform->Position() - position).SqrMagnitude();
  });
  return count;
}

size_t PhysicUtils::SortedRaycastNonAlloc3D(const Vector3& origin, const Vector3& direction, Hits hits, float distance,
                                            int32_t layerMask, Triggers triggers) {
  return NearestFirst(hits, engine::Physics3D().RaycastAll(origin, direction, distance, hits, {{layerMask}, triggers}));
}

size_t PhysicUtils::SortedRaycastNonAlloc2D(const Vector3& origin, const Vector3& direction, Hits hits, float distance,
                                            int32_t layerMask) {
  return NearestFirst(hits, engine::Physics2D().RaycastAll(origin.XY(), direction.XY(), distance, hits, {{layerMask}}));
}

size_t PhysicUtils::SortedLinecastNonAlloc2D(const Vector3& start, const Vector3& end, Hits hits, int32_t layerMask) {
  return NearestFirst(hits, engine::Physics2D().LinecastAll(start.XY(), end.XY(), hits, {{layerMask}}));
}

size_t PhysicUtils::SortedOverlapSphereNonAlloc(const Vector3& position, float distance, Colliders colliders,
                                                int32_t layerMask, Triggers triggers) {
  const size_t count =
      engine::Physics3D().Overlap(engine::Shape::Sphere(position, distance), colliders, {{layerMask}, triggers});
  return NearestFirst(colliders, count, position);
}

size_t PhysicUtils::SortedOverlapCircleNonAlloc(const Vector3& position, float distance, Colliders colliders,
                                                int32_t layerMask) {
  const size_t count =
      engine::Physics2D().Overlap(engine::Shape::Sphere(position.XY(), distance), colliders, {{layerMask}});
  return NearestFirst(colliders, count, position);
}

bool PhysicUtils::FindGroundedPosition(const Vector3& origin, Hits buffer, float distance, int32_t layerMask,
                                       Vector3& result, GameObject* exceptionObject) {
  Vector3 ground = origin;  // which may be `result` itself
  const Vector3 above = origin + Vector3::Up() * (distance * 0.5f);
  const size_t count =
      engine::Physics3D().RaycastAll(above, Vector3::Down(), distance, buffer, {{layerMask}, Triggers::Ignore});
  float nearest = std::numeric_limits<float>::max();
  for (const engine::PhysicsHit& hit : buffer.first(count)) {
    if (exceptionObject && hit.Object() && &hit.Object()->Root() == &exceptionObject->Root()) continue;
    const float away = Distance(origin, hit.point);
    if (away >= nearest) continue;
    nearest = away;
    ground = hit.point;
  }
  result = ground;
  return nearest < std::numeric_limits<float>::max();
}

Vector3 PhysicUtils::FindGroundedPosition(const Vector3& origin, Hits buffer, float distance, int32_t layerMask,
                                          GameObject* exceptionObject) {
  Vector3 result;
  FindGroundedPosition(origin, buffer, distance, layerMask, result, exceptionObject);
  return result;
}

engine::BaseRigidBody& PhysicUtils::MakeCarriedBody(const engine::Collider& collider) {
  GameObject& object = *collider.gameObject;
  bool isNew = false;
  engine::BaseRigidBody& body =
      collider.Is2D() ? static_cast<engine::BaseRigidBody&>(object.GetOrAddComponent<engine::RigidBody2D>(&isNew))
                      : object.GetOrAddComponent<engine::RigidBody>(&isNew);
  body.isKinematic = true;
  body.useGravity = false;
  if (isNew) body.SetCarried(true);
  return body;
}

}  // namespace Kalvora
