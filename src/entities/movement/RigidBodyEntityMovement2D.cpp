#include "entities/movement/RigidBodyEntityMovement2D.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<RigidBodyEntityMovement2D> registered;

void RigidBodyEntityMovement2D::Describe(ClassBuilder<RigidBodyEntityMovement2D>& movement) {
  movement.Fields<&RigidBodyEntityMovement2D::stoppingDistance>();
}

void RigidBodyEntityMovement2D::EntityAwake() {
  body_ = &gameObject->GetOrAddComponent<engine::RigidBody2D>();
  body_->gravityScale = 0;
  Halt();
}
void RigidBodyEntityMovement2D::ComponentOnEnable() {
  body_->freezePosition = false;
  body_->freezeRotation = true;
}
void RigidBodyEntityMovement2D::ComponentOnDisable() { body_->freezePosition = body_->freezeRotation = true; }

// ---------------------------------------------------------------- what is wanted

void RigidBodyEntityMovement2D::KeyMovement(const Vector3& moveDirection, enum MovementState /*movementState*/) {
  constexpr float LEAST = 0.5f;  // a stick that is hardly touched
  if (moveDirection.SqrMagnitude() > LEAST * LEAST) PointClickMovement(transform->Position() + moveDirection);
}
void RigidBodyEntityMovement2D::PointClickMovement(const Vector3& position) {
  if (CanSteer()) currentDestination_ = position.XY();
}
void RigidBodyEntityMovement2D::SetLookRotation(const Quaternion& rotation) {
  lookRotation_ = rotation;
  Face((rotation * Vector3::Forward()).XY());
}
void RigidBodyEntityMovement2D::Face(const Vector2& direction) {
  if (PackedDirection2D(direction) != PackedDirection2D(Entity()->Direction2D())) Entity()->SetDirection2D(direction);
}
bool RigidBodyEntityMovement2D::FindGroundedPosition(const Vector3& fromPosition, float /*findDistance*/,
                                                     Vector3& result) const {
  result = fromPosition;
  return true;
}

void RigidBodyEntityMovement2D::Halt() {
  currentDestination_.reset();
  body_->velocity = {};
}
void RigidBodyEntityMovement2D::OnTeleport(const Vector3& position) {
  currentDestination_.reset();
  Place(position);
}
void RigidBodyEntityMovement2D::Place(const Vector3& position) {
  if (!EntityMovementFunctions::CanPredictMovement(*this)) currentDestination_.reset();  // where it was seen before
  transform->SetPosition(position.XY());
}

// ---------------------------------------------------------------- each step

void RigidBodyEntityMovement2D::EntityFixedUpdate() {
  const Vector2 velocity = ChooseVelocity();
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

Vector2 RigidBodyEntityMovement2D::ChooseVelocity() {
  if (!currentDestination_) return {};
  if (SendsInputs()) EntityMovementInputExtension::SetInputPosition(*this, currentInput_, *currentDestination_);
  const Vector2 way = *currentDestination_ - transform->Position().XY();
  const float distance = way.Magnitude();
  if (distance < stoppingDistance) {
    currentDestination_.reset();
    return {};
  }
  if (!Entity()->CanMove()) return {};
  const float longest = distance / engine::App::Current().time.fixedDeltaTime;  // ends on it, not beyond
  return way.Normalized() * std::min(Entity()->GetMoveSpeed(), longest);
}

}  // namespace Kalvora
