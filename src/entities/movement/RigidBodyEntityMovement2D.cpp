#include "entities/movement/RigidBodyEntityMovement2D.h"

#include "engine/nav/NavMesh.h"
#include "engine/object/App.h"
#include "engine/physics/Colliders2D.h"

namespace Kalvora {

static const engine::Register<RigidBodyEntityMovement2D> registered;

void RigidBodyEntityMovement2D::Describe(ClassBuilder<RigidBodyEntityMovement2D>& movement) {
  movement.Fields<&RigidBodyEntityMovement2D::stoppingDistance>();
}

void RigidBodyEntityMovement2D::EntityAwake() {
  body_ = &gameObject->GetOrAddComponent<engine::RigidBody2D>();
  body_->SetCarried(false);  // by a hit box on the same object
  body_->gravityScale = 0;
  body_->friction = 0;  // or it would stick to trees and fences instead of sliding along
  Halt();
}
void RigidBodyEntityMovement2D::ComponentOnEnable() {
  body_->freezePosition = false;
  body_->freezeRotation = true;
  passable_.Close();
}
void RigidBodyEntityMovement2D::ComponentOnDisable() {
  body_->freezePosition = body_->freezeRotation = true;
  passable_.Open(gameObject->GetComponents<engine::Collider>());
}

// ---------------------------------------------------------------- what is wanted

void RigidBodyEntityMovement2D::KeyMovement(const Vector3& moveDirection, enum MovementState /*movementState*/) {
  constexpr float MIN_TILT = 0.5f;  // a stick that is hardly touched
  if (moveDirection.SqrMagnitude() > MIN_TILT * MIN_TILT && CanSteer()) way_ = {PointAhead(moveDirection).XY()};
}
void RigidBodyEntityMovement2D::PointClickMovement(const Vector3& position) {
  constexpr float SNAP_DISTANCE = 5;
  if (!CanSteer()) return;
  // It is its body that has to fit through, which mostly isn't in the middle of its feet.
  const auto* collider = gameObject->GetComponent<engine::Collider2D>();
  const Vector3 body = collider ? collider->WorldBounds().center - transform->Position() : Vector3();
  const auto onMesh = [&](const Vector3& point) { return Vector3{point.x + body.x, 0, point.y + body.y}; };
  engine::NavMesh& mesh = engine::NavMesh::Current();
  Vector3 here, there;
  std::vector<Vector3> corners;
  if (!mesh.FindNearest(onMesh(transform->Position()), SNAP_DISTANCE, here)) {
    way_ = {position.XY()};
  } else if (mesh.FindNearest(onMesh(position), SNAP_DISTANCE, there) && mesh.FindPath(here, there, corners)) {
    way_.clear();
    for (const Vector3& corner : std::span(corners).subspan(1)) way_.emplace_back(corner.x - body.x, corner.z - body.y);
  }
}
void RigidBodyEntityMovement2D::SetLookRotation(const Quaternion& rotation) {
  lookRotation_ = rotation;
  Face((rotation * Vector3::Forward()).XY());
}
// Tells it also when it is no turn here, but the server has it facing elsewhere: saved games and portals turn it, too.
// The server's answer takes a while.
void RigidBodyEntityMovement2D::Face(const Vector2& direction) {
  constexpr float ELSEWHERE = 0.1f;  // more than two programs differ on the same way
  constexpr double ANSWER = 0.5;     // seconds
  const double now = engine::App::Current().time.fixedTime;
  const bool isNew = PackedDirection2D(direction) != PackedDirection2D(Entity()->Direction2D());
  const bool isElsewhere = Distance(Entity()->direction2D.Get().Unpack(), direction) > ELSEWHERE;
  if (!isNew && (!isElsewhere || now < facedAt_ + ANSWER)) return;
  Entity()->SetDirection2D(direction);
  facedAt_ = now;
}
bool RigidBodyEntityMovement2D::FindGroundedPosition(const Vector3& fromPosition, float /*findDistance*/,
                                                     Vector3& result) const {
  result = fromPosition;
  return true;
}

void RigidBodyEntityMovement2D::Halt() {
  way_.clear();
  body_->velocity = {};
}
void RigidBodyEntityMovement2D::OnTeleport(const Vector3& position) {
  way_.clear();
  Place(position);
}
void RigidBodyEntityMovement2D::Place(const Vector3& position) {
  if (!EntityMovementFunctions::CanPredictMovement(*this)) way_.clear();  // where it was seen before
  transform->SetPosition(position.XY());
}

// ---------------------------------------------------------------- each step

void RigidBodyEntityMovement2D::EntityFixedUpdate() {
  const Vector2 velocity = GivesWay(engine::App::Current().time.fixedDeltaTime) ? Vector2{} : ChooseVelocity();
  body_->velocity = velocity;
  movementState_ =
      velocity == Vector2{} ? MovementState::IsGrounded : MovementState::IsGrounded | MovementState::Forward;
  if (EntityMovementFunctions::CanPredictMovement(*this)) {
    extraMovementState_ =
        EntityMovementFunctions::ValidateExtraMovementState(*this, movementState_, tempExtraMovementState_);
    if (velocity != Vector2{}) Face(velocity.Normalized());
  }
  BaseEntityMovement::EntityFixedUpdate();
}

// Something may have been in its way on one program alone. When it has stood elsewhere for a while, it goes straight to
// where the deciding program has it, and the answer is true.
bool RigidBodyEntityMovement2D::GivesWay(float seconds) {
  constexpr float PATIENCE = 0.4f, SPEED = 6;  // seconds, metres a second
  if (!seen_) return false;
  const bool hasMoved = std::exchange(seen_->hasMoved, false);
  apart_ = !hasMoved && StandsElsewhere(way_.empty(), apart_ >= PATIENCE) ? apart_ + seconds : 0;
  if (apart_ < PATIENCE) return false;
  Place(MoveTowards(transform->Position(), seen_->position, SPEED * seconds));
  ForgetWhatItPassed();
  return true;
}

Vector2 RigidBodyEntityMovement2D::ChooseVelocity() {
  const bool isSeenThere = !EntityMovementFunctions::CanPredictMovement(*this);
  for (; !way_.empty(); way_.erase(way_.begin())) {
    if (SendsInputs()) EntityMovementInputExtension::SetInputPosition(*this, currentInput_, way_.front());
    const Vector2 way = way_.front() - transform->Position().XY();
    const float distance = way.Magnitude();
    if (HasArrived(distance, isSeenThere)) continue;
    if (!Entity()->CanMove()) return {};
    const float longest = distance / engine::App::Current().time.fixedDeltaTime;  // ends on it, not beyond
    return way.Normalized() * std::min(Entity()->GetMoveSpeed(), longest);
  }
  return {};
}

}  // namespace Kalvora
