#include "core/GameplayUtils.h"

#include <algorithm>
#include <array>
#include <span>

#include "core/GameInstance.h"
#include "engine/input/Input.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "engine/physics/Physics.h"
#include "entities/BaseCharacterEntity.h"
#include "presentation/control/Uses.h"
#include "presentation/control/camera/Occluders.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

bool IsFlatWorld() { return GameInstance::Singleton()->dimensionType == DimensionType::Dimension2D; }
Vector3 AlongGround(float x, float far) { return IsFlatWorld() ? Vector3(x, far, 0) : Vector3(x, 0, far); }

bool IsWallBetween(const Vector3& from, const Vector3& to, std::initializer_list<const GameObject*> but, float radius) {
  const bool isFlat = IsFlatWorld();
  const auto inWorld = [&](const Vector3& point) { return isFlat ? Vector3(point.XY()) : point; };
  const Vector3 start = inWorld(from), way = inWorld(to) - start;
  const int32_t layers = GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask();
  engine::PhysicsSpace& space = isFlat ? engine::Physics2D() : engine::Physics3D();
  engine::PhysicsHit hits[8];
  const engine::QueryFilter solid{{layers}, engine::QueryTriggers::Ignore};
  const size_t count = radius > 0
                           ? space.CastAll(engine::Shape::Sphere(start, radius), way, way.Magnitude(), hits, solid)
                           : space.RaycastAll(start, way, way.Magnitude(), hits, solid);
  const bool isMet = std::any_of(hits, hits + count, [&](const engine::PhysicsHit& hit) {
    return std::ranges::none_of(but, [&](const GameObject* each) { return hit.Object()->IsChildOf(*each); });
  });
  // What touches a wall where it begins doesn't meet it. In the flat world hands are nearer to walls than bodies come,
  // so slimmer things are tried as well.
  constexpr float SLIM = 0.05f, SLIMMER = 0.7f;  // metres; a share
  return isMet || (isFlat && radius > 0 && IsWallBetween(from, to, but, radius > SLIM ? radius * SLIMMER : 0));
}

bool IsFloorBetween(const Vector3& one, const Vector3& other) {
  constexpr float STEP = 1;  // metres; lower ones separate nobody
  return !IsFlatWorld() && std::abs(one.y - other.y) > STEP && IsWallBetween(one, {one.x, other.y, one.z}) &&
         IsWallBetween(other, {other.x, one.y, other.z});
}

Vector3 GameplayUtils::CursorWorldPosition(const engine::Ray& cursor, float distance) {
  if (IsFlatWorld()) return cursor.origin.XY();
  const int32_t layers = GameInstance::Singleton()->GetTargetLayerMask();
  std::array<engine::PhysicsHit, 256> hits;
  const size_t count = engine::Physics3D().RaycastAll(cursor.origin, cursor.direction, distance, hits, {{layers}});
  // By crosshair, a rider looks over the horse's neck. With a free pointer, pointing at oneself means oneself.
  const BasePlayerCharacterEntity* hero = GameInstance::PlayingCharacterEntity();
  const bool looksPastHorse = engine::Input::Current().cursorLocked && hero && hero->PassengingVehicleEntity();
  Vector3 pointed = cursor.GetPoint(distance);  // the sky
  for (const engine::PhysicsHit& hit : std::span(hits).first(count)) {
    if (hit.distance >= distance || Occluders::HasFaded(*hit.Object())) continue;
    if (looksPastHorse && IsOwn(*hit.Object())) continue;
    distance = hit.distance;
    // Of a body, the feet: callers look for the nearest ground, and for a head that may be the ceiling.
    const auto* body = hit.Object()->GetComponentInParent<BaseCharacterEntity>();
    pointed = body ? body->transform->Position() : hit.point;
  }
  return pointed;
}

Vector3 GameplayUtils::ClampPosition(const Vector3& center, const Vector3& position, float distance) {
  const Vector3 way = position - center;
  return way.SqrMagnitude() <= distance * distance ? position : center + way.Normalized() * distance;
}

Vector3 GameplayUtils::GetDirectionByAxes(const engine::Transform& camera, float xAxis, float yAxis) {
  if (IsFlatWorld()) return {xAxis, yAxis};
  const auto flat = [](const Vector3& way) { return way.Horizontal().Normalized(); };
  const Vector3 direction = flat(camera.Forward()) * yAxis + flat(camera.Right()) * xAxis;
  return direction.SqrMagnitude() > 1 ? direction.Normalized() : direction;
}

// ---------------------------------------------------------------- sectors

// Worked out in double precision, so that a direction meant to lie on the border of two sectors does.
static float ToDegrees(double radians) { return static_cast<float>(radians * 180 / 3.14159265358979323846); }

DirectionType2D GameplayUtils::GetDirectionTypeByVector2(const Vector2& direction) {
  float angle = ToDegrees(std::atan2(0.0 - direction.x, 0.0 - direction.y));  // from straight down; 0 for no direction
  if (angle < 0) angle += 360;
  if (angle > 22.5f && angle <= 67.5f) return DirectionType2D::DownLeft;
  if (angle > 67.5f && angle <= 112.5f) return DirectionType2D::Left;
  if (angle > 112.5f && angle <= 157.5f) return DirectionType2D::UpLeft;
  if (angle > 157.5f && angle <= 202.5f) return DirectionType2D::Up;
  if (angle > 202.5f && angle <= 247.5f) return DirectionType2D::UpRight;
  if (angle > 247.5f && angle <= 292.5f) return DirectionType2D::Right;
  if (angle > 292.5f && angle <= 337.5f) return DirectionType2D::DownRight;
  return DirectionType2D::Down;
}

// Positive when the move goes to the left of where the entity looks; -180 to 180.
static float AngleOfMove(const Vector3& move, const Vector3& forward) {
  const Vector3 cross = Cross(move, forward);
  const double sine = std::sqrt(double{cross.x} * cross.x + double{cross.y} * cross.y + double{cross.z} * cross.z);
  const double cosine = double{move.x} * forward.x + double{move.y} * forward.y + double{move.z} * forward.z;
  return ToDegrees(std::atan2(cross.y < 0 ? -sine : sine, cosine));
}

// A border belongs to the sector that is named first.
MovementState GameplayUtils::GetMovementStateByDirection(const Vector3& moveDirection, const Vector3& entityForward) {
  using enum MovementState;
  const float angle = AngleOfMove(moveDirection, entityForward);
  if (angle >= -30 && angle <= 30) return Forward;
  if (angle > 0 && angle <= 60) return Forward | Left;
  if (angle > 0 && angle <= 120) return Left;
  if (angle > 0 && angle <= 150) return Backward | Left;
  if (angle > 0 || angle <= -150) return Backward;
  if (angle <= -120) return Backward | Right;
  if (angle <= -60) return Right;
  return angle < 0 ? Forward | Right : None;
}

MovementState GameplayUtils::GetStraightlyMovementStateByDirection(const Vector3& moveDirection,
                                                                   const Vector3& entityForward) {
  using enum MovementState;
  const float angle = AngleOfMove(moveDirection, entityForward);
  if (angle >= -60 && angle <= 60) return Forward;
  if (angle > 0 && angle <= 120) return Left;
  if (angle > 0 || angle <= -120) return Backward;
  return angle < 0 ? Right : None;
}

// ---------------------------------------------------------------- bounds

engine::Bounds GameplayUtils::MakeLocalBoundsByCollider(const GameObject& object) {
  const engine::Collider* collider = nullptr;
  if (IsFlatWorld()) collider = object.GetComponent<engine::Collider2D>();
  else collider = object.GetComponent<engine::Collider3D>();
  if (!collider) return {};
  const engine::Bounds bounds = collider->WorldBounds();
  return {bounds.center - object.transform.Position(), bounds.size};
}

float GameplayUtils::BoundsDistance(const engine::Bounds& a, const engine::Bounds& b) {
  return Distance(a.ClosestPoint(b.center), b.ClosestPoint(a.center));
}
float GameplayUtils::BoundsDistance(const engine::Bounds& a, const Vector3& point) {
  return Distance(a.ClosestPoint(point), point);
}

}  // namespace Kalvora
