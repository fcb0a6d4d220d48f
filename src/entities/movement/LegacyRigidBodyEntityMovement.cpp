#include "entities/movement/LegacyRigidBodyEntityMovement.h"

#include "core/GameInstance.h"
#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<LegacyRigidBodyEntityMovement, LegacyRigidBodyEntityMovementConversion> registered;

constexpr float WATER_DRAG = 10, GROUND_DRAG = 5;

void LegacyRigidBodyEntityMovement::Describe(ClassBuilder<LegacyRigidBodyEntityMovement>& movement) {
  using Self = LegacyRigidBodyEntityMovement;
  movement
      .Fields<&Self::groundCheckDistance, &Self::groundCheckDistanceWhileJump, &Self::stickToGroundHelperDistance>();
}

// ---------------------------------------------------------------- its life

void LegacyRigidBodyEntityMovement::EntityAwake() {
  body_ = &gameObject->GetOrAddComponent<engine::RigidBody>();
  capsule_ = &gameObject->GetOrAddComponent<engine::CapsuleCollider>();
  body_->isKinematic = false;
  body_->SetCarried(false);  // by a hit box on the same object
  body_->friction = 0;       // its feet decide how fast it is
}
void LegacyRigidBodyEntityMovement::Hold(bool isHeld) {
  body_->freezeRotation = true;
  body_->freezePosition = isHeld;
  capsule_->SetTrigger(isHeld);
}

void LegacyRigidBodyEntityMovement::Halt() {
  BaseWalkingEntityMovement::Halt();
  body_->velocity = {0, body_->velocity.y, 0};
}
void LegacyRigidBodyEntityMovement::Place(const Vector3& position) {
  BaseWalkingEntityMovement::Place(position);
  transform->SetPosition(position);
}
void LegacyRigidBodyEntityMovement::OnTeleport(const Vector3& position) {
  BaseWalkingEntityMovement::OnTeleport(position);
  body_->velocity = {};
}

// ---------------------------------------------------------------- each physics step

void LegacyRigidBodyEntityMovement::EntityFixedUpdate() {
  Step step = BeginStep(engine::App::Current().time.deltaTime);
  engine::PhysicsHit ground;
  const bool wasGrounded = std::exchange(
      isGrounded_, FindGround(applyingJump_ ? groundCheckDistanceWhileJump : groundCheckDistance, ground));
  groundContactNormal_ = isGrounded_ ? ground.normal : Vector3::Up();
  if (isUnderWater_ || (isGrounded_ && !wasGrounded)) applyingJump_ = false;
  body_->useGravity = !isUnderWater_ && !useRootMotionForFall;
  body_->drag = isUnderWater_ ? WATER_DRAG : isGrounded_ ? GROUND_DRAG : 0;

  Walk(step);
  if (isUnderWater_) body_->velocity.y = AgainstDrag(SwimmingSpeed(step), step.seconds);
  else Jump(step);
  if (!isUnderWater_ && !isGrounded_ && wasGrounded && !applyingJump_) StayOnSlope();
  if (!isGrounded_ && body_->IsSleeping() && body_->useGravity)
    body_->AddForce({0, -body_->mass, 0});  // its ground is gone

  EndStep(step, isGrounded_);
  BaseWalkingEntityMovement::EntityFixedUpdate();
}

// Drag takes its part of the speed in the same step.
float LegacyRigidBodyEntityMovement::AgainstDrag(float speed, float seconds) const {
  constexpr float MIN_LEFT = 0.1f;
  return speed / std::max(1 - body_->drag * seconds, MIN_LEFT);
}

void LegacyRigidBodyEntityMovement::Walk(Step& step) {
  Vector3& velocity = body_->velocity;
  if (step.direction == Vector3::Zero()) {
    velocity = {0, isUnderWater_ ? 0 : velocity.y, 0};
    return;
  }
  const float speed = AgainstDrag(WalkingSpeed(step), step.seconds);
  if (!isUnderWater_) step.direction = ProjectOnPlane(step.direction, groundContactNormal_);
  const Vector3 wanted = step.direction * speed;
  if (isUnderWater_ || (isGrounded_ && !useRootMotionForMovement)) velocity = wanted;
  else if (!isGrounded_ && !(useRootMotionForAirMovement && IsLocallyControlled()))
    velocity = {wanted.x, velocity.y, wanted.z};  // on other programs it follows
}

void LegacyRigidBodyEntityMovement::Jump(const Step& step) {
  if (LiftsOff(step, isGrounded_, !isGrounded_ && body_->velocity.y < 0)) {
    applyingJump_ = true;
    if (useRootMotionForJump) return;
    body_->drag = 0;
    body_->velocity.y = 0;
    body_->AddImpulse({0, JumpSpeed(jumpHeight, -engine::Physics3D().gravity.y), 0});
  }
  constexpr float STILL = 1;
  const bool stands = step.direction.x == 0 && step.direction.z == 0;
  if (isGrounded_ && !applyingJump_ && stands && body_->velocity.Magnitude() < STILL) body_->Sleep();
}

// ---------------------------------------------------------------- ground

bool LegacyRigidBodyEntityMovement::FindGround(float reach, engine::PhysicsHit& ground) const {
  const GameInstance& game = *GameInstance::Singleton();
  const engine::Bounds bounds = capsule_->WorldBounds();
  const engine::Shape box =
      engine::Shape::Box({bounds.center.x, bounds.Max().y, bounds.center.z}, bounds.size / 2, transform->Rotation());
  return engine::Physics3D().Cast(box, {0, -1, 0}, bounds.size.y / 2 + reach, ground,
                                  {.layers = {~(game.characterLayer.Mask() | game.itemDropLayer.Mask())},
                                   .triggers = engine::QueryTriggers::Ignore});
}

// It walks down a slope instead of leaping off at every step.
void LegacyRigidBodyEntityMovement::StayOnSlope() {
  constexpr float MAX_SLOPE = 85;
  engine::PhysicsHit slope;
  if (FindGround(stickToGroundHelperDistance, slope) && Angle(slope.normal, Vector3::Up()) < MAX_SLOPE)
    body_->velocity = ProjectOnPlane(body_->velocity, slope.normal);
}

}  // namespace Kalvora
