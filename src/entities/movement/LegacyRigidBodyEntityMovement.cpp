#include "entities/movement/LegacyRigidBodyEntityMovement.h"

#include "core/GameInstance.h"
#include "core/PhysicUtils.h"
#include "engine/nav/NavMesh.h"
#include "engine/object/App.h"
#include "entities/EntityModels.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

using namespace EntityMovementInputExtension;

static const engine::Register<LegacyRigidBodyEntityMovement, LegacyRigidBodyEntityMovementConversion> registered;

constexpr auto WISHES = MovementState::Forward | MovementState::Backward | MovementState::Left | MovementState::Right | MovementState::IsJump;
constexpr float WATER_DRAG = 10, GROUND_DRAG = 5;

void LegacyRigidBodyEntityMovement::Describe(ClassBuilder<LegacyRigidBodyEntityMovement>& movement) {
  using Self = LegacyRigidBodyEntityMovement;
  movement.Fields<&Self::stoppingDistance, &Self::jumpHeight, &Self::applyJumpForceMode, &Self::applyJumpForceFixedDuration,
                  &Self::backwardMoveSpeedRate, &Self::groundCheckDistance, &Self::groundCheckDistanceWhileJump,
                  &Self::stickToGroundHelperDistance, &Self::underWaterThreshold, &Self::autoSwimToSurface, &Self::useRootMotionForMovement,
                  &Self::useRootMotionForAirMovement, &Self::useRootMotionForJump, &Self::useRootMotionForFall,
                  &Self::useRootMotionWhileNotMoving>();
}

// ---------------------------------------------------------------------------------------------- its life

void LegacyRigidBodyEntityMovement::EntityAwake() {
  body_ = &gameObject->GetOrAddComponent<engine::RigidBody>();
  capsule_ = &gameObject->GetOrAddComponent<engine::CapsuleCollider>();
  body_->isKinematic = false;
  body_->friction = 0;  // its feet decide how fast it is
}
void LegacyRigidBodyEntityMovement::EntityStart() { yRotation_ = transform->EulerAngles().y; }
void LegacyRigidBodyEntityMovement::Hold(bool isHeld) {
  body_->freezeRotation = true;
  body_->freezePosition = isHeld;
  capsule_->SetTrigger(isHeld);
}

// ---------------------------------------------------------------------------------------------- what is wanted

void LegacyRigidBodyEntityMovement::KeyMovement(const Vector3& moveDirection, enum MovementState movementState) {
  if (!CanSteer()) return;
  if (moveDirection != Vector3::Zero()) navPaths_.clear();
  tempInputDirection_ = moveDirection;
  tempMovementState_ = movementState & WISHES;
  if (!isJumping_ && !applyingJumpForce_) isJumping_ = isGrounded_ && Has(movementState, MovementState::IsJump);
}
void LegacyRigidBodyEntityMovement::PointClickMovement(const Vector3& position) {
  if (CanSteer()) SetMovePaths(position, true);
}
void LegacyRigidBodyEntityMovement::SetMovePaths(const Vector3& position, bool useNavMesh) {
  constexpr float SNAP_DISTANCE = 5;
  if (!useNavMesh) {
    navPaths_ = {position};
    return;
  }
  engine::NavMesh& mesh = engine::NavMesh::Current();
  Vector3 ground;
  std::vector<Vector3> corners;
  if (!mesh.FindNearest(position, SNAP_DISTANCE, ground) || !mesh.FindPath(transform->Position(), ground, corners)) return;
  navPaths_.assign(corners.begin() + 1, corners.end());  // without where it stands
}
void LegacyRigidBodyEntityMovement::SetLookRotation(const Quaternion& rotation) {
  if (CanSteer() && !HasNavPaths()) yRotation_ = rotation.EulerAngles().y;
}
bool LegacyRigidBodyEntityMovement::FindGroundedPosition(const Vector3& fromPosition, float findDistance, Vector3& result) const {
  engine::PhysicsHit hits[25];
  return PhysicUtils::FindGroundedPosition(fromPosition, hits, findDistance, GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask(),
                                           result, gameObject);
}

void LegacyRigidBodyEntityMovement::Halt() {
  navPaths_.clear();
  destination_.reset();
  body_->velocity = {0, body_->velocity.y, 0};
}

// ---------------------------------------------------------------------------------------------- what others say

void LegacyRigidBodyEntityMovement::ApplyInput(const MovementMessage& input) {
  tempMovementState_ = input.movementState & WISHES;
  if (Has(input.inputState, InputState::IsJump)) isJumping_ = true;  // two inputs may come in one step
  if (!Has(input.inputState, InputState::PositionChanged)) return;
  navPaths_.clear();
  clientTargetPosition_.reset();
  destination_.reset();
  (Has(input.inputState, InputState::IsKeyMovement) ? clientTargetPosition_ : destination_) = input.position;
}
void LegacyRigidBodyEntityMovement::Follow(const Vector3& position) {
  navPaths_.clear();
  clientTargetPosition_ = position;
}
void LegacyRigidBodyEntityMovement::Place(const Vector3& position) {
  clientTargetPosition_.reset();
  transform->SetPosition(position);
}
void LegacyRigidBodyEntityMovement::OnTeleport(const Vector3& position) {
  Halt();
  body_->velocity = {};
  Place(position);
}

// ---------------------------------------------------------------------------------------------- each physics step

void LegacyRigidBodyEntityMovement::EntityFixedUpdate() {
  UpdateMovement(engine::App::Current().time.deltaTime);
  if (EntityMovementFunctions::CanPredictMovement(*this)) {
    if (!isMoving_) tempMovementState_ = MovementState::None;
    movementState_ = tempMovementState_;
    if (isUnderWater_) movementState_ = movementState_ | MovementState::IsUnderWater;
    if (isGrounded_) movementState_ = movementState_ | MovementState::IsGrounded;
    extraMovementState_ = EntityMovementFunctions::ValidateExtraMovementState(*this, movementState_, tempExtraMovementState_);
  }
  BaseEntityMovement::EntityFixedUpdate();
}

void LegacyRigidBodyEntityMovement::UpdateMovement(float seconds) {
  if (destination_) SetMovePaths(*std::exchange(destination_, std::nullopt), true);

  isUnderWater_ = IsSubmerged();
  engine::PhysicsHit ground;
  const bool wasGrounded = std::exchange(isGrounded_, FindGround(applyingJump_ ? groundCheckDistanceWhileJump : groundCheckDistance, ground));
  groundContactNormal_ = isGrounded_ ? ground.normal : Vector3::Up();
  if (isUnderWater_ || (isGrounded_ && !wasGrounded)) applyingJump_ = false;
  body_->useGravity = !isUnderWater_ && !useRootMotionForFall;
  body_->drag = isUnderWater_ ? WATER_DRAG : isGrounded_ || acceptedJump_ ? GROUND_DRAG : 0;

  Step step{.seconds = seconds};
  ChooseDirection(step);
  if (!Entity()->CanMove()) {
    step.direction = {};
    isJumping_ = applyingJumpForce_ = false;
  }
  step.speed = applyingJumpForce_ ? 0 : Entity()->GetMoveSpeed();
  Walk(step);
  if (isUnderWater_) Swim(step);
  else if (isGrounded_ || acceptedJump_) Jump(step);
  else if (wasGrounded && !applyingJump_) StayOnSlope();
  if (!isGrounded_ && body_->IsSleeping() && body_->useGravity) body_->AddForce({0, -body_->mass, 0});  // its ground is gone

  yRotation_ = Turn(yRotation_, seconds);
  transform->SetRotation(Quaternion::Euler(0, yRotation_, 0));
  if (SendsInputs()) SetInputRotation(*this, currentInput_, transform->Rotation());
  isMoving_ = step.direction != Vector3::Zero();
  isJumping_ = acceptedJump_ = false;
}

// Along its way, or where others want it, or where the keys point.
void LegacyRigidBodyEntityMovement::ChooseDirection(Step& step) {
  const bool followsPath = HasNavPaths();
  if (!followsPath && !clientTargetPosition_) {
    if (EntityMovementFunctions::CanPredictMovement(*this)) step.direction = tempInputDirection_.Normalized();
    return;
  }
  step.target = followsPath ? navPaths_.front() : *clientTargetPosition_;
  step.targetDistance = WayTo(step.target).Magnitude();
  step.direction = (step.target - transform->Position()).Normalized();
  const bool hasArrived = step.targetDistance < stoppingDistance;
  if (!followsPath) {
    if (hasArrived) clientTargetPosition_.reset();
  } else {
    tempMovementState_ = tempMovementState_ | MovementState::Forward;
    if (hasArrived) {
      navPaths_.erase(navPaths_.begin());
    } else {
      yRotation_ = Quaternion::LookRotation(step.direction).EulerAngles().y;
      StopTurning();
    }
  }
  if (hasArrived && !HasNavPaths()) step.direction = {};
}

// Drag takes its part of the speed in the same step.
float LegacyRigidBodyEntityMovement::AgainstDrag(float speed, float seconds) const {
  constexpr float LEAST_LEFT = 0.1f;
  return speed / std::max(1 - body_->drag * seconds, LEAST_LEFT);
}

void LegacyRigidBodyEntityMovement::Walk(Step& step) {
  constexpr float BACKWARD = 120;  // degrees from where it looks
  Vector3& velocity = body_->velocity;
  if (step.direction == Vector3::Zero()) {
    velocity = {0, isUnderWater_ ? 0 : velocity.y, 0};
    return;
  }
  if (!isUnderWater_) step.direction = ProjectOnPlane(step.direction, groundContactNormal_);
  float speed = step.speed;
  if (Angle(step.direction, transform->Forward()) > BACKWARD) speed *= backwardMoveSpeedRate;
  if (step.targetDistance >= 0) speed = std::min(speed, step.targetDistance / step.seconds);  // ends on it, not beyond
  if (SendsInputs()) {
    const Vector3 ahead = Vector3{step.direction.x, 0, step.direction.z}.Normalized() * (speed * step.seconds);
    SetInputMovementState(*this, currentInput_, tempMovementState_);
    SetInputPosition(*this, currentInput_, HasNavPaths() ? step.target : transform->Position() + ahead);
    SetInputIsKeyMovement(*this, currentInput_, !HasNavPaths());
  }
  const Vector3 wanted = step.direction * AgainstDrag(speed, step.seconds);
  if (isUnderWater_ || (isGrounded_ && !useRootMotionForMovement)) velocity = wanted;
  else if (!isGrounded_ && !useRootMotionForAirMovement) velocity = {wanted.x, velocity.y, wanted.z};
}

void LegacyRigidBodyEntityMovement::Jump(const Step& step) {
  if (acceptedJump_ || (isJumping_ && !applyingJumpForce_)) {
    if (SendsInputs()) SetInputJump(*this, currentInput_);
    sendingJump_ = true;
    Entity()->PlayJumpAnimation();
    applyingJumpForce_ = true;
    applyJumpForceCountDown_ = 0;
    if (applyJumpForceMode == ApplyJumpForceMode::ApplyAfterFixedDuration) applyJumpForceCountDown_ = applyJumpForceFixedDuration;
    if (applyJumpForceMode == ApplyJumpForceMode::ApplyAfterJumpDuration)
      if (const auto* model = engine::Cast<IJumppableModel>(Entity()->model.Get())) applyJumpForceCountDown_ = model->GetJumpAnimationDuration();
  }
  if (applyingJumpForce_ && (applyJumpForceCountDown_ -= step.seconds) <= 0) {
    applyingJumpForce_ = false;
    applyingJump_ = true;
    if (useRootMotionForJump) return;
    body_->drag = 0;
    body_->velocity.y = 0;
    body_->AddImpulse({0, std::sqrt(std::max(-2 * jumpHeight * engine::Physics3D().gravity.y, 0.0f)), 0});
  }
  constexpr float STILL = 1;
  const bool stands = step.direction.x == 0 && step.direction.z == 0;
  if (isGrounded_ && !applyingJump_ && stands && body_->velocity.Magnitude() < STILL) body_->Sleep();
}

// ---------------------------------------------------------------------------------------------- ground

bool LegacyRigidBodyEntityMovement::FindGround(float reach, engine::PhysicsHit& ground) const {
  const GameInstance& game = *GameInstance::Singleton();
  const engine::Bounds bounds = capsule_->WorldBounds();
  const engine::Shape box = engine::Shape::Box({bounds.center.x, bounds.Max().y, bounds.center.z}, bounds.size / 2, transform->Rotation());
  return engine::Physics3D().Cast(box, {0, -1, 0}, bounds.size.y / 2 + reach, ground,
                                  {.layers = {~(game.characterLayer.Mask() | game.itemDropLayer.Mask())}, .triggers = engine::QueryTriggers::Ignore});
}

// It walks down a slope instead of leaping off at every step.
void LegacyRigidBodyEntityMovement::StayOnSlope() {
  constexpr float STEEPEST = 85;
  engine::PhysicsHit slope;
  if (FindGround(stickToGroundHelperDistance, slope) && Angle(slope.normal, Vector3::Up()) < STEEPEST)
    body_->velocity = ProjectOnPlane(body_->velocity, slope.normal);
}

// ---------------------------------------------------------------------------------------------- water

bool LegacyRigidBodyEntityMovement::IsSubmerged() const {
  if (waters_.empty() || !waters_.back()) return false;
  constexpr float ROUNDING = 1e-3f;  // who floats at the surface doesn't fall out of the water
  const engine::Bounds bounds = capsule_->WorldBounds();
  return (waters_.back()->WorldBounds().Max().y - bounds.Min().y) / std::max(bounds.size.y, ROUNDING) >= underWaterThreshold - ROUNDING;
}

// How fast it rises or sinks. It comes up to the surface and no further.
void LegacyRigidBodyEntityMovement::Swim(const Step& step) {
  if (!autoSwimToSurface && step.direction.y == 0) return;
  float vertical = autoSwimToSurface ? step.speed : step.direction.y * step.speed;
  if (vertical > 0) {
    const engine::Bounds bounds = capsule_->WorldBounds();
    const float surface = waters_.back()->WorldBounds().Max().y - bounds.size.y * underWaterThreshold;
    vertical = std::min(vertical, std::max(surface - bounds.Min().y, 0.0f) / step.seconds);
  }
  body_->velocity.y = AgainstDrag(vertical, step.seconds);
  if (SendsInputs() && !HasNavPaths()) SetInputYPosition(*this, currentInput_, transform->Position().y + vertical * step.seconds);
}

void LegacyRigidBodyEntityMovement::OnTriggerEnter(engine::Collider& other) {
  if (other.gameObject->layer == engine::Layers::WATER) waters_.emplace_back(&other);
}
void LegacyRigidBodyEntityMovement::OnTriggerExit(engine::Collider& other) {
  std::erase_if(waters_, [&](const auto& water) { return !water || water == &other; });
}

// ---------------------------------------------------------------------------------------------- animation

void LegacyRigidBodyEntityMovement::OnAnimatorMove() {
  const bool isStill = (movementState_ & WISHES) == MovementState::None;
  const bool carries = (useRootMotionWhileNotMoving && isStill) || (isGrounded_ ? useRootMotionForMovement : useRootMotionForAirMovement);
  if (!carries || !Enabled()) return;
  if (!animator_) animator_ = gameObject->GetComponentInChildren<engine::BaseAnimator>();
  if (animator_) animator_->ApplyRootMotion(*transform);
}

}  // namespace Kalvora
