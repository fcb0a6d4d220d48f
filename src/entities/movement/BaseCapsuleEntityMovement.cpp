#include "entities/movement/BaseCapsuleEntityMovement.h"

#include "core/GameInstance.h"
#include "core/PhysicUtils.h"
#include "engine/nav/NavMesh.h"
#include "engine/object/App.h"
#include "engine/physics/RigidBody.h"
#include "entities/EntityModels.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

using namespace EntityMovementInputExtension;

constexpr auto SIDEWAYS = MovementState::Forward | MovementState::Backward | MovementState::Left | MovementState::Right;
constexpr auto WISHES = SIDEWAYS | MovementState::IsJump;  // the rest it finds out by itself
// Who jumps again as soon as it lands is told to, on another program, before it lands there. It would hop on in mid-air for ever.
constexpr float LONGEST_JUMP_WAIT = 1;

void BaseCapsuleEntityMovement::Describe(ClassBuilder<BaseCapsuleEntityMovement>& movement) {
  using Self = BaseCapsuleEntityMovement;
  movement.Fields<&Self::stoppingDistance, &Self::jumpHeight, &Self::applyJumpForceMode, &Self::applyJumpForceFixedDuration,
                  &Self::backwardMoveSpeedRate, &Self::gravity, &Self::maxFallVelocity, &Self::platformLayerMask, &Self::airborneDelay,
                  &Self::doNotChangeVelocityWhileAirborne, &Self::landedPauseMovementDuration, &Self::beforeCrawlingPauseMovementDuration,
                  &Self::afterCrawlingPauseMovementDuration, &Self::underWaterThreshold, &Self::autoSwimToSurface,
                  &Self::useRootMotionForMovement, &Self::useRootMotionForAirMovement, &Self::useRootMotionForJump,
                  &Self::useRootMotionForFall, &Self::useRootMotionWhileNotMoving, &Self::useRootMotionUnderWater>();
}

// ---------------------------------------------------------------------------------------------- its life

void BaseCapsuleEntityMovement::EntityAwake() {
  mover_ = &gameObject->GetOrAddComponent<engine::CapsuleMover>();
  mover_->onCollision.Add(this, &BaseCapsuleEntityMovement::HandleCollision);
  if (auto* body = gameObject->GetComponent<engine::RigidBody>()) body->isKinematic = true;  // or it would fall by itself, too
}
void BaseCapsuleEntityMovement::EntityStart() {
  yRotation_ = transform->EulerAngles().y;
  mover_->SetPosition(transform->Position());
  verticalVelocity_ = 0;
}
void BaseCapsuleEntityMovement::ComponentOnEnable() {
  mover_->SetEnabled(true);
  mover_->SetPosition(transform->Position());
  verticalVelocity_ = 0;
}
void BaseCapsuleEntityMovement::ComponentOnDisable() { mover_->SetEnabled(false); }

// ---------------------------------------------------------------------------------------------- what is wanted

void BaseCapsuleEntityMovement::KeyMovement(const Vector3& moveDirection, enum MovementState movementState) {
  if (!CanSteer()) return;
  if (moveDirection != Vector3::Zero()) Halt();
  tempInputDirection_ = moveDirection;
  tempMovementState_ = movementState & WISHES;
  if (!isJumping_ && !applyingJumpForce_) isJumping_ = mover_->IsGrounded() && Has(movementState, MovementState::IsJump);
}
void BaseCapsuleEntityMovement::PointClickMovement(const Vector3& position) {
  if (CanSteer()) SetMovePaths(position, true);
}
void BaseCapsuleEntityMovement::SetMovePaths(const Vector3& position, bool useNavMesh) {
  constexpr float SNAP_DISTANCE = 5;
  facesItsWay_ = true;
  if (!useNavMesh) {
    navPaths_ = {position};
    return;
  }
  engine::NavMesh& mesh = engine::NavMesh::Current();
  Vector3 ground;
  std::vector<Vector3> corners;
  if (!mesh.FindNearest(position, SNAP_DISTANCE, ground) || !mesh.FindPath(transform->Position(), ground, corners)) return;
  corners.erase(corners.begin());  // where it stands
  navPaths_ = std::move(corners);
}
void BaseCapsuleEntityMovement::SetLookRotation(const Quaternion& rotation) {
  if (CanSteer() && !HasNavPaths()) yRotation_ = rotation.EulerAngles().y;
}
bool BaseCapsuleEntityMovement::FindGroundedPosition(const Vector3& fromPosition, float findDistance, Vector3& result) const {
  engine::PhysicsHit hits[25];
  return PhysicUtils::FindGroundedPosition(fromPosition, hits, findDistance, GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask(),
                                           result, gameObject);
}

// ---------------------------------------------------------------------------------------------- what others say

void BaseCapsuleEntityMovement::ApplyInput(const MovementMessage& input) {
  tempMovementState_ = input.movementState & WISHES;
  if (Has(input.inputState, InputState::IsJump)) {
    isJumping_ = true;
    jumpWaits_ = LONGEST_JUMP_WAIT;
  }
  if (!Has(input.inputState, InputState::PositionChanged)) return;
  Halt();
  clientTargetPosition_.reset();
  destination_.reset();
  (Has(input.inputState, InputState::IsKeyMovement) ? clientTargetPosition_ : destination_) = input.position;
}
void BaseCapsuleEntityMovement::AcceptJump() {
  acceptedJump_ = true;
  jumpWaits_ = LONGEST_JUMP_WAIT;
}
void BaseCapsuleEntityMovement::Follow(const Vector3& position) {
  Halt();
  clientTargetPosition_ = position;
}
void BaseCapsuleEntityMovement::Place(const Vector3& position) {
  clientTargetPosition_.reset();
  mover_->SetPosition(position, false);
}
void BaseCapsuleEntityMovement::OnTeleport(const Vector3& position) {
  airborneElapsed_ = verticalVelocity_ = 0;
  Halt();
  destination_.reset();
  Place(position);
}

// ---------------------------------------------------------------------------------------------- each frame

void BaseCapsuleEntityMovement::EntityUpdate() {
  const float seconds = engine::App::Current().time.deltaTime;
  if (seconds <= 0) return;
  UpdateMovement(seconds);
  if (!EntityMovementFunctions::CanPredictMovement(*this)) return;  // others say what it does
  if (!isMoving_) tempMovementState_ = MovementState::None;
  movementState_ = tempMovementState_;
  if (isUnderWater_) movementState_ = movementState_ | MovementState::IsUnderWater;
  if (mover_->IsGrounded() || airborneElapsed_ < airborneDelay) movementState_ = movementState_ | MovementState::IsGrounded;
  extraMovementState_ = EntityMovementFunctions::ValidateExtraMovementState(*this, movementState_, tempExtraMovementState_);
}

void BaseCapsuleEntityMovement::UpdateMovement(float seconds) {
  if (destination_) {
    SetMovePaths(*std::exchange(destination_, std::nullopt), true);
    facesItsWay_ = false;  // its owner says where it looks
  }

  isUnderWater_ = IsSubmerged();
  Frame frame{.seconds = seconds, .here = transform->Position(), .isGrounded = mover_->IsGrounded()};
  frame.isAirborne = !frame.isGrounded && !isUnderWater_ && airborneElapsed_ >= airborneDelay;
  airborneElapsed_ = frame.isGrounded ? 0 : airborneElapsed_ + seconds;

  ChooseDirection(frame);
  if (!Entity()->CanMove()) {
    frame.direction = {};
    isJumping_ = applyingJumpForce_ = false;
  }
  frame.speed = applyingJumpForce_ ? 0 : Entity()->GetMoveSpeed();

  if (frame.isGrounded || isUnderWater_ || useRootMotionForFall) verticalVelocity_ = 0;
  else verticalVelocity_ = engine::MoveTowards(verticalVelocity_, -maxFallVelocity, gravity * seconds);
  Jump(frame);
  if (!frame.isAirborne) velocityBeforeAirborne_ = {};
  Walk(frame);
  Pause(frame);
  const float vertical = isUnderWater_ ? Swim(frame) : verticalVelocity_;
  if ((frame.isGrounded && useRootMotionForMovement) || (frame.isAirborne && useRootMotionForAirMovement) ||
      (isUnderWater_ && useRootMotionUnderWater))
    frame.velocity = {};

  Vector3 velocity = Vector3{frame.velocity.x, vertical, frame.velocity.z} + PlatformMotion(frame);
  if (frame.isGrounded && !isUnderWater_) velocity.y -= GroundPush();
  mover_->Move(velocity * seconds);

  yRotation_ = Turn(yRotation_, seconds);
  transform->SetRotation(Quaternion::Euler(0, yRotation_, 0));
  if (SendsInputs()) SetInputRotation(*this, currentInput_, transform->Rotation());

  isMoving_ = frame.direction != Vector3::Zero();
  if ((jumpWaits_ -= seconds) <= 0) isJumping_ = acceptedJump_ = false;
  previouslyAirborne_ = frame.isAirborne;
  previouslyExtraMovementState_ = tempExtraMovementState_;
}

// Along its way, or where others want it, or where the keys point.
void BaseCapsuleEntityMovement::ChooseDirection(Frame& frame) {
  if (!HasNavPaths() && !clientTargetPosition_) {
    // Who has got off a vehicle still knows where it steered it.
    if (EntityMovementFunctions::CanPredictMovement(*this)) frame.direction = tempInputDirection_.Normalized();
    return;
  }
  const bool followsPath = HasNavPaths();
  frame.target = followsPath ? navPaths_.front() : *clientTargetPosition_;
  frame.targetDistance = WayTo(frame.target).Magnitude();
  frame.direction = (frame.target - frame.here).Normalized();
  const bool hasArrived = frame.targetDistance < stoppingDistance;
  if (followsPath) {
    tempMovementState_ = tempMovementState_ | MovementState::Forward;
    if (hasArrived) {
      navPaths_.erase(navPaths_.begin());
    } else if (facesItsWay_) {
      yRotation_ = Quaternion::LookRotation(frame.direction).EulerAngles().y;
      StopTurning();
    }
  } else if (hasArrived) {
    clientTargetPosition_.reset();
  }
  if (hasArrived && !HasNavPaths()) frame.direction = {};
}

void BaseCapsuleEntityMovement::Jump(Frame& frame) {
  const bool isLanding = !frame.isGrounded && verticalVelocity_ < 0 && jumpWaits_ > frame.seconds;
  const bool mayJump = frame.isGrounded && pauseMovementCountDown_ <= 0 && CanJumpFromHere();
  if (acceptedJump_ ? !isLanding : isJumping_ && mayJump) {
    jumpWaits_ = 0;
    if (SendsInputs()) SetInputJump(*this, currentInput_);
    sendingJump_ = true;
    airborneElapsed_ = airborneDelay;
    Entity()->PlayJumpAnimation();
    applyingJumpForce_ = true;
    applyJumpForceCountDown_ = 0;
    if (applyJumpForceMode == ApplyJumpForceMode::ApplyAfterFixedDuration) applyJumpForceCountDown_ = applyJumpForceFixedDuration;
    if (applyJumpForceMode == ApplyJumpForceMode::ApplyAfterJumpDuration)
      if (const auto* model = engine::Cast<IJumppableModel>(Entity()->model.Get())) applyJumpForceCountDown_ = model->GetJumpAnimationDuration();
  }
  if (!applyingJumpForce_ || (applyJumpForceCountDown_ -= frame.seconds) > 0) return;
  applyingJumpForce_ = false;
  if (LeavesGroundWithJump()) frame.isGrounded = false;
  if (!useRootMotionForJump) verticalVelocity_ = std::sqrt(std::max(2 * jumpHeight * gravity, 0.0f));
}

void BaseCapsuleEntityMovement::Walk(Frame& frame) {
  constexpr float BACKWARD = 120;  // degrees from where it looks
  if (pauseMovementCountDown_ > 0 || frame.direction == Vector3::Zero() || (frame.isAirborne && doNotChangeVelocityWhileAirborne)) return;
  const Vector3 horizontal = Vector3{frame.direction.x, 0, frame.direction.z}.Normalized();
  float speed = frame.speed;
  if (Angle(horizontal, transform->Forward()) > BACKWARD) speed *= backwardMoveSpeedRate;
  if (frame.targetDistance >= 0) speed = std::min(speed, frame.targetDistance / frame.seconds);  // ends on it, not beyond
  frame.velocity = velocityBeforeAirborne_ = horizontal * speed;

  if (!SendsInputs()) return;
  SetInputMovementState(*this, currentInput_, tempMovementState_ & SIDEWAYS);  // a jump is told when it begins, not while a key is down
  SetInputPosition(*this, currentInput_, HasNavPaths() ? frame.target : frame.here + frame.velocity * frame.seconds);
  SetInputIsKeyMovement(*this, currentInput_, !HasNavPaths());
}

// It stands still for a moment when it lands, lies down or gets up.
void BaseCapsuleEntityMovement::Pause(Frame& frame) {
  const bool crawls = tempExtraMovementState_ == ExtraMovementState::IsCrawling;
  const bool crawled = previouslyExtraMovementState_ == ExtraMovementState::IsCrawling;
  if (frame.isGrounded && previouslyAirborne_) pauseMovementCountDown_ = landedPauseMovementDuration;
  else if (frame.isGrounded && crawled && !crawls) pauseMovementCountDown_ = afterCrawlingPauseMovementDuration;
  else if (frame.isGrounded && crawls && !crawled) pauseMovementCountDown_ = beforeCrawlingPauseMovementDuration;
  else if (frame.isAirborne && doNotChangeVelocityWhileAirborne) frame.velocity = velocityBeforeAirborne_;
  else if (pauseMovementCountDown_ > 0) pauseMovementCountDown_ -= frame.seconds;
  if (pauseMovementCountDown_ > 0) tempMovementState_ = tempMovementState_ & MovementState::IsJump;
}

// ---------------------------------------------------------------------------------------------- water

bool BaseCapsuleEntityMovement::IsSubmerged() const {
  if (waters_.empty() || !waters_.back()) return false;
  constexpr float ROUNDING = 1e-4f;  // who floats at the surface doesn't fall out of the water
  const engine::Bounds body = mover_->WorldBounds();
  return (WaterSurface() - body.Min().y) / std::max(body.size.y, ROUNDING) >= underWaterThreshold - ROUNDING;
}

// How fast it rises or sinks. It comes up to the surface and no further.
float BaseCapsuleEntityMovement::Swim(Frame& frame) {
  constexpr float SLOWEST = 0.01f;
  if (autoSwimToSurface) frame.direction.y = 1;
  float vertical = frame.direction.y * frame.speed;
  if (vertical > 0) {
    const float surface = WaterSurface() - mover_->WorldBounds().size.y * underWaterThreshold;
    vertical = std::min(vertical, std::max(surface - frame.here.y, 0.0f) / frame.seconds);
  }
  if (std::abs(vertical) < SLOWEST) vertical = frame.direction.y = 0;
  else if (SendsInputs() && !HasNavPaths()) SetInputYPosition(*this, currentInput_, frame.here.y + vertical * frame.seconds);
  return vertical;
}

void BaseCapsuleEntityMovement::OnTriggerEnter(engine::Collider& other) {
  if (other.gameObject->layer == engine::Layers::WATER) waters_.emplace_back(&other);
}
void BaseCapsuleEntityMovement::OnTriggerExit(engine::Collider& other) {
  std::erase_if(waters_, [&](const auto& water) { return !water || water == &other; });
}

// ---------------------------------------------------------------------------------------------- platforms and animation

void BaseCapsuleEntityMovement::HandleCollision(const engine::MoverCollision& touched) {
  if (mover_->IsGrounded()) FindPlatform(touched);
}
void BaseCapsuleEntityMovement::StandOn(GameObject* platform, const Vector3& point) {
  groundedTransform_ = platform;
  if (!platform) return;
  oldGroundedPosition_ = point;
  groundedLocalPosition_ = platform->transform.InverseTransformPoint(point);
}
Vector3 BaseCapsuleEntityMovement::PlatformMotion(const Frame& frame) {
  if (!groundedTransform_ || !frame.isGrounded || isUnderWater_) return {};
  const Vector3 now = groundedTransform_->transform.TransformPoint(groundedLocalPosition_);
  Vector3 way = now - std::exchange(oldGroundedPosition_, now);
  if (!RidesUpAndDown()) way.y = 0;
  return way.Magnitude() < snapThreshold ? way / frame.seconds : Vector3{};  // who is put elsewhere takes nobody along
}

void BaseCapsuleEntityMovement::OnAnimatorMove() {
  const bool isStill = (movementState_ & WISHES) == MovementState::None;
  const bool isGrounded = Has(movementState_, MovementState::IsGrounded);
  const bool carries = (useRootMotionWhileNotMoving && isStill) || (isGrounded ? useRootMotionForMovement : useRootMotionForAirMovement) ||
                       (useRootMotionUnderWater && Has(movementState_, MovementState::IsUnderWater));
  if (!carries || !Enabled()) return;
  if (!animator_) animator_ = gameObject->GetComponentInChildren<engine::BaseAnimator>();
  if (animator_) mover_->Move(transform->Rotation() * animator_->RootMotion().position);
}

}  // namespace Kalvora
