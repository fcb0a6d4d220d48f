#include "entities/PhysicFunctions.h"

#include <algorithm>

#include "core/GameplayUtils.h"
#include "core/IUnHittable.h"
#include "engine/view/Camera.h"
#include "entities/DamageableHitBox.h"

namespace Kalvora {

PhysicFunctions::PhysicFunctions(size_t allocSize) : is2D_(IsFlatWorld()), most_(static_cast<uint32_t>(allocSize)) {}
// Takes memory only when something is asked: every character has two of these, and most never ask. It stays where it is
// from then on.
template <class Answer>
static std::span<Answer> RoomFor(std::vector<Answer>& answers, uint32_t most) {
  answers.resize(most);
  return answers;
}

// ---------------------------------------------------------------- rays

PhysicFunctions::Hits PhysicFunctions::Raycast(const Vector3& start, const Vector3& end, int32_t layerMask,
                                               Triggers triggers) {
  return Raycast(start, (end - start).Normalized(), Distance(start, end), layerMask, triggers);
}
PhysicFunctions::Hits PhysicFunctions::Raycast(const Vector3& origin, const Vector3& direction, float distance,
                                               int32_t layerMask, Triggers triggers) {
  const auto room = RoomFor(hits_, most_);
  return room.first(is2D_
                        ? PhysicUtils::SortedRaycastNonAlloc2D(origin, direction, room, distance, layerMask)
                        : PhysicUtils::SortedRaycastNonAlloc3D(origin, direction, room, distance, layerMask, triggers));
}

PhysicFunctions::Hits PhysicFunctions::RaycastPickObjects(const engine::Camera& camera, const Vector2& mousePosition,
                                                          int32_t layerMask, float distance, Vector3& raycastPosition,
                                                          Triggers triggers) {
  const engine::Ray ray = camera.ScreenPointToRay(mousePosition);
  raycastPosition = ray.origin;
  if (!is2D_) return Raycast(ray.origin, ray.direction, distance, layerMask, triggers);
  raycastPosition.z = 0;
  const auto room = RoomFor(hits_, most_);
  return room.first(PhysicUtils::SortedLinecastNonAlloc2D(raycastPosition, raycastPosition, room, layerMask));
}

PhysicFunctions::Hits PhysicFunctions::RaycastDown(const Vector3& position, int32_t layerMask, float distance,
                                                   Triggers triggers) {
  const auto room = RoomFor(hits_, most_);
  if (is2D_) return room.first(PhysicUtils::SortedLinecastNonAlloc2D(position, position, room, layerMask));
  const size_t count =
      Raycast(position + Vector3{0, distance / 2, 0}, {0, -1, 0}, distance, layerMask, triggers).size();
  std::sort(hits_.begin(), hits_.begin() + static_cast<ptrdiff_t>(count),
            [&](const engine::PhysicsHit& a, const engine::PhysicsHit& b) {
              return (a.point - position).SqrMagnitude() < (b.point - position).SqrMagnitude();
            });
  return room.first(count);
}

bool PhysicFunctions::SingleRaycast(const Vector3& start, const Vector3& end, engine::PhysicsHit& result,
                                    int32_t layerMask, Triggers triggers) const {
  return SingleRaycast(start, (end - start).Normalized(), result, Distance(start, end), layerMask, triggers);
}
bool PhysicFunctions::SingleRaycast(const Vector3& origin, const Vector3& direction, engine::PhysicsHit& result,
                                    float distance, int32_t layerMask, Triggers triggers) const {
  result = {};
  if (is2D_) return engine::Physics2D().Raycast(origin, direction, distance, result, {{layerMask}});
  return engine::Physics3D().Raycast(origin, direction, distance, result, {{layerMask}, triggers});
}

// ---------------------------------------------------------------- balls

PhysicFunctions::Colliders PhysicFunctions::OverlapObjects(const Vector3& position, float radius, int32_t layerMask,
                                                           bool sort, Triggers triggers) {
  const auto room = RoomFor(colliders_, most_);
  if (sort)
    return room.first(is2D_ ? PhysicUtils::SortedOverlapCircleNonAlloc(position, radius, room, layerMask)
                            : PhysicUtils::SortedOverlapSphereNonAlloc(position, radius, room, layerMask, triggers));
  const engine::Shape ball = engine::Shape::Sphere(position, radius);
  return room.first(is2D_ ? engine::Physics2D().Overlap(ball, room, {{layerMask}})
                          : engine::Physics3D().Overlap(ball, room, {{layerMask}, triggers}));
}

std::vector<BaseGameEntity*> PhysicFunctions::FindEntities(const Vector3& position, float distance, int32_t layerMask) {
  std::vector<BaseGameEntity*> found;
  for (const auto& collider : OverlapObjects(position, distance, layerMask, false, Triggers::Include))
    if (const auto* part = collider->gameObject->GetComponent<IGameEntity>())
      if (BaseGameEntity* entity = part->Entity(); entity && !std::ranges::count(found, entity))
        found.push_back(entity);
  return found;
}

// The part alone is asked: whatever lies in heaps around it neither hides it nor takes time.
static bool IsTouched(const GameObject& part, const engine::Shape& ball, bool is2D, bool includeUnHittable) {
  return (includeUnHittable || !part.GetComponent<IUnHittable>()) &&
         std::ranges::any_of(part.GetComponents<engine::Collider>(), [&](const engine::Collider* collider) {
           return collider->IsActiveAndEnabled() && collider->Is2D() == is2D && collider->Overlaps(ball);
         });
}
static engine::Shape Ball(const Vector3& position, float radius, bool is2D) {
  return engine::Shape::Sphere(is2D ? Vector3(position.XY()) : position, radius);
}
bool PhysicFunctions::IsGameEntityInDistance(const BaseGameEntity& target, const Vector3& position, float distance,
                                             bool includeUnHittable) {
  // Hit boxes first: they are larger, and carry little else to look through.
  return IsGameEntityHitBoxInDistance(target, position, distance, includeUnHittable) ||
         IsTouched(*target.gameObject, Ball(position, distance, is2D_), is2D_, includeUnHittable);
}
bool PhysicFunctions::IsGameEntityHitBoxInDistance(const BaseGameEntity& target, const Vector3& position,
                                                   float distance, bool includeUnHittable) {
  const engine::Shape ball = Ball(position, distance, is2D_);
  const auto* damageable = dynamic_cast<const DamageableEntity*>(&target);
  return damageable && std::ranges::any_of(damageable->HitBoxes(), [&](const Ref<DamageableHitBox>& hitBox) {
           return hitBox && IsTouched(*hitBox->gameObject, ball, is2D_, includeUnHittable);
         });
}

}  // namespace Kalvora
