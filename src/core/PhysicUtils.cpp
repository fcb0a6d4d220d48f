#include "core/PhysicUtils.h"

#include <algorithm>
#include <cmath>
#include <limits>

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

// How high the ground nearest to a point lies; infinitely high where there is none.
static float GroundHeight(const Vector3& point, PhysicUtils::Hits buffer, float distance, int32_t layerMask,
                          GameObject* exceptionObject) {
  const Vector3 above = point + Vector3::Up() * (distance * 0.5f);
  const size_t count = engine::Physics3D().RaycastAll(above, Vector3::Down(), distance, buffer,
                                                      {{layerMask}, engine::QueryTriggers::Ignore});
  float nearest = std::numeric_limits<float>::infinity();
  for (const engine::PhysicsHit& hit : buffer.first(count)) {
    if (exceptionObject && hit.Object() && &hit.Object()->Root() == &exceptionObject->Root()) continue;
    if (std::abs(hit.point.y - point.y) < std::abs(nearest - point.y)) nearest = hit.point.y;
  }
  return nearest;
}

bool PhysicUtils::FindGroundedPosition(const Vector3& origin, Hits buffer, float distance, int32_t layerMask,
                                       Vector3& result, GameObject* exceptionObject) {
  constexpr float HALF_GAP = 0.1f, FAR = 0.1f;  // metres
  const Vector3 place = origin;                 // which may be `result` itself
  const auto heightAt = [&](const Vector3& point) {
    return GroundHeight(point, buffer, distance, layerMask, exceptionObject);
  };
  const auto away = [&](float height) { return std::abs(height - place.y); };
  float ground = heightAt(place);
  // A narrow gap, as between the planks of a bridge, is closed: both of its sides are nearer than what lies below.
  for (const Vector3& side : {Vector3::Right() * HALF_GAP, Vector3::Forward() * HALF_GAP}) {
    if (away(ground) <= FAR) break;
    const float one = heightAt(place + side), other = heightAt(place - side);
    if (std::max(away(one), away(other)) < away(ground) - FAR) ground = std::max(one, other);
  }
  const bool isFound = std::isfinite(ground);
  result = isFound ? Vector3{place.x, ground, place.z} : place;
  return isFound;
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
