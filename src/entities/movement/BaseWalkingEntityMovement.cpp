#include "entities/movement/BaseWalkingEntityMovement.h"

#include "core/GameInstance.h"
#include "core/PhysicUtils.h"
#include "engine/nav/NavMesh.h"
#include "engine/object/App.h"
#include "entities/EntityModels.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

using namespace EntityMovementInputExtension;

// Seconds for which a received jump waits for the landing here. A player that jumps again right after landing does so
// before the character lands on this program, where it would hop on in mid-air for ever.
constexpr float MAX_JUMP_WAIT = 1;

void BaseWalkingEntityMovement::Describe(ClassBuilder<BaseWalkingEntityMovement>& movement) {
  using Self = BaseWalkingEntityMovement;
  movement.Fields<&Self::stoppingDistance, &Self::jumpHeight, &Self::applyJumpForceMode,
                  &Self::applyJumpForceFixedDuration, &Self::backwardMoveSpeedRate, &Self::underWaterThreshold,
                  &Self::autoSwimToSurface, &Self::useRootMotionForMovement, &Self::useRootMotionForAirMovement,
                  &Self::useRootMotionForJump, &Self::useRootMotionForFall, &Self::useRootMotionWhileNotMoving>();
}

// Resets the last owner's input: a key may have been down.
void BaseWalkingEntityMovement::OnSetOwnerClient(bool isOwnerClient) {
  BaseEntityMovement::OnSetOwnerClient(isOwnerClient);
  tempInputDirection_ = {};
  tempMovementState_ = MovementState::None;
  isJumping_ = false;
  clientTargetPosition_.reset();
  corner_.reset();
  jumpsFrom_.reset();
  toldDirection_ = {};
}

// ---------------------------------------------------------------- what is wanted

void BaseWalkingEntityMovement::KeyMovement(const Vector3& moveDirection, enum MovementState movementState) {
  if (!CanSteer()) return;
  if (moveDirection != Vector3::Zero()) navPaths_.clear();
  tempInputDirection_ = moveDirection;
  tempMovementState_ = movementState & WISHES;
  if (!isJumping_ && !applyingJumpForce_) isJumping_ = IsGrounded() && Has(movementState, MovementState::IsJump);
}
void BaseWalkingEntityMovement::PointClickMovement(const Vector3& position) {
  if (CanSteer()) SetMovePaths(position, true);
}
void BaseWalkingEntityMovement::SetMovePaths(const Vector3& position, bool useNavMesh) {
  constexpr float SNAP_DISTANCE = 5;
  facesItsWay_ = true;
  if (!useNavMesh) {
    navPaths_ = {position};
    return;
  }
  engine::NavMesh& mesh = engine::NavMesh::Current();
  Vector3 ground;
  std::vector<Vector3> corners;
  if (!mesh.FindNearest(position, SNAP_DISTANCE, ground) ||
      !mesh.FindPathTowards(transform->Position(), ground, corners))
    return;
  navPaths_.assign(corners.begin() + 1, corners.end());  // without where it stands
}
void BaseWalkingEntityMovement::SetLookRotation(const Quaternion& rotation) {
  if (CanSteer() && !HasNavPaths()) yRotation_ = rotation.EulerAngles().y;
}
bool BaseWalkingEntityMovement::FindGroundedPosition(const Vector3& fromPosition, float findDistance,
                                                     Vector3& result) const {
  engine::PhysicsHit hits[25];
  return PhysicUtils::FindGroundedPosition(fromPosition, hits, findDistance,
                                           GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask(), result,
                                           gameObject);
}
void BaseWalkingEntityMovement::Halt() {
  navPaths_.clear();
  destination_.reset();
  corner_.reset();
}

// ---------------------------------------------------------------- what other programs say

void BaseWalkingEntityMovement::ApplyInput(const MovementMessage& input) {
  tempMovementState_ = input.movementState & WISHES;
  const bool isJump = Has(input.inputState, InputState::IsJump);
  if (isJump) {
    isJumping_ = true;
    jumpWaits_ = MAX_JUMP_WAIT;
    jumpsFrom_ = clientTargetPosition_;  // from elsewhere it might end elsewhere
  }
  if (!HasDirection(input.movementState)) toldDirection_ = {};
  if (!Has(input.inputState, InputState::PositionChanged)) return;
  navPaths_.clear();
  clientTargetPosition_.reset();
  destination_.reset();
  if (!Has(input.inputState, InputState::IsKeyMovement)) {
    turnedAt_ = std::exchange(corner_, input.position);
    destination_ = input.position;
    jumpsFrom_.reset();
    return;
  }
  corner_.reset();
  clientTargetPosition_ = input.position;
  if (isJump) jumpsFrom_ = input.position;
  const Vector3 way = input.position - std::exchange(toldStep_, input.position);
  if (HasDirection(input.movementState)) toldDirection_ = way.Horizontal().Normalized();
}
void BaseWalkingEntityMovement::AcceptJump() {
  acceptedJump_ = true;
  jumpWaits_ = MAX_JUMP_WAIT;
}
void BaseWalkingEntityMovement::Follow(const Vector3& position) {
  navPaths_.clear();
  clientTargetPosition_ = position;
}
void BaseWalkingEntityMovement::Place(const Vector3& /*position*/) {
  clientTargetPosition_.reset();
  jumpsFrom_.reset();
  toldDirection_ = {};
}
void BaseWalkingEntityMovement::OnTeleport(const Vector3& position) {
  Halt();
  Place(position);
}

// ---------------------------------------------------------------- a step

// Whether the way that it has found is longer than its owner's, who has turned at this corner: from a step before it,
// the search may lead around the other end of a wall.
bool BaseWalkingEntityMovement::IsDetour(const Vector3& corner, const Vector3& next) const {
  constexpr float STEP = 0.5f, LONGER = 0.1f;  // metres
  if (WayTo(corner).Magnitude() >= STEP) return false;
  float length = 0;
  Vector3 here = transform->Position();
  for (const Vector3& point : navPaths_) length += Distance(std::exchange(here, point), point);
  return length > Distance(transform->Position(), corner) + Distance(corner, next) + LONGER;
}

// Searches of all entities together in one step, about: those that come too late wait for the next one.
struct SearchesOfAll {
  engine::ThroughputLimiter left{500'000, 10'000};
};

void BaseWalkingEntityMovement::SetOut() {
  const double now = engine::App::Current().time.fixedTime;
  engine::ThroughputLimiter& ofAll = engine::App::Current().Shared<SearchesOfAll>().left;
  if (!maySearch_.HasLeft(now) || !ofAll.HasLeft(now)) return;
  const engine::NavMesh& mesh = engine::NavMesh::Current();
  const int64_t before = mesh.Searched();
  const Vector3 next = *std::exchange(destination_, std::nullopt);
  SetMovePaths(next, true);
  if (turnedAt_ && IsDetour(*turnedAt_, next)) navPaths_ = {*turnedAt_, next};
  const auto searched = static_cast<double>(mesh.Searched() - before);
  for (engine::ThroughputLimiter* each : {&maySearch_, &ofAll}) each->Take(searched);
  facesItsWay_ = false;  // its owner says where it looks
}

BaseWalkingEntityMovement::Step BaseWalkingEntityMovement::BeginStep(float seconds) {
  if (destination_) SetOut();
  isUnderWater_ = IsSubmerged();
  Step step{.seconds = seconds, .here = transform->Position()};
  ChooseDirection(step);
  if (!Entity()->CanMove()) {
    step.direction = {};
    isJumping_ = applyingJumpForce_ = false;
  }
  const bool moves = step.direction != Vector3::Zero() || isUnderWater_;
  step.speed = applyingJumpForce_ || !moves ? 0 : Entity()->GetMoveSpeed();
  if (step.speed > 0) lastSteps_ = 0;
  else if (!applyingJumpForce_ && IsLedByOwner()) step.speed = LastStepsSpeed(step);
  return step;
}

// Nobody walks while attacking. But when the server hears of an attack, its copy of the character still has some steps
// to go to where its owner attacks, and the attack would be too short. It takes these steps and no more: a modified
// client could run on, and an owner on a longer way goes on after the attack.
float BaseWalkingEntityMovement::LastStepsSpeed(const Step& step) {
  constexpr float SPEED = 5, LONGEST = 1;  // metres a second, metres
  const bool isOnLongWay = HasNavPaths() && (navPaths_.size() > 1 || step.targetDistance > LONGEST);
  if (step.direction == Vector3::Zero() || step.targetDistance < 0 || lastSteps_ >= LONGEST || isOnLongWay) return 0;
  lastSteps_ += SPEED * step.seconds;
  return SPEED;
}

// Takes it along its way, or to where another program has it, or where the keys point.
void BaseWalkingEntityMovement::ChooseDirection(Step& step) {
  const bool followsPath = HasNavPaths();
  if (!followsPath && !clientTargetPosition_ && !jumpsFrom_) {
    const bool flies = !IsGrounded() && !isUnderWater_;
    if (flies && toldDirection_ != Vector3::Zero()) step.direction = toldDirection_;
    // Only where it is controlled: a vehicle without a driver may still have the last input direction.
    else if (EntityMovementFunctions::CanPredictMovement(*this)) step.direction = tempInputDirection_.Normalized();
    return;
  }
  step.target = followsPath ? navPaths_.front() : jumpsFrom_ ? *jumpsFrom_ : *clientTargetPosition_;
  if (isUnderWater_ && autoSwimToSurface) step.target.y = step.here.y;  // it arrives above what lies on the ground
  step.targetDistance = WayTo(step.target).Magnitude();
  step.direction = (step.target - step.here).Normalized();
  const bool hasArrived = HasArrived(step.targetDistance, !followsPath);
  if (followsPath) {
    tempMovementState_ = tempMovementState_ | MovementState::Forward;
    if (hasArrived) {
      navPaths_.erase(navPaths_.begin());
    } else if (facesItsWay_) {
      yRotation_ = Quaternion::LookRotation(step.direction).EulerAngles().y;
      StopTurning();
    }
  } else if (hasArrived && jumpsFrom_) {
    jumpsFrom_.reset();
  } else if (hasArrived) {
    clientTargetPosition_.reset();
  }
  if (hasArrived && !HasNavPaths()) step.direction = {};
}

void BaseWalkingEntityMovement::BeginJump() {
  if (SendsInputs() && hopHeight_ == INFINITY) SetInputJump(*this, currentInput_);
  sendingJump_ = true;
  Entity()->PlayJumpAnimation();
  jumpWaits_ = 0;
  applyingJumpForce_ = true;
  applyJumpForceCountDown_ = 0;
  if (applyJumpForceMode == ApplyJumpForceMode::ApplyAfterFixedDuration)
    applyJumpForceCountDown_ = applyJumpForceFixedDuration;
  if (applyJumpForceMode == ApplyJumpForceMode::ApplyAfterJumpDuration)
    if (const auto* model = engine::Cast<IJumppableModel>(Entity()->model.Get()))
      applyJumpForceCountDown_ = model->GetJumpAnimationDuration();
}

void BaseWalkingEntityMovement::Hop(float height) {
  constexpr float MAX_WAIT = 0.1f;  // seconds after this step, which may take longer
  if (isJumping_ || applyingJumpForce_) return;
  isJumping_ = true;
  jumpWaits_ = engine::App::Current().time.deltaTime + MAX_WAIT;
  hopHeight_ = height;
}

bool BaseWalkingEntityMovement::LiftsOff(const Step& step, bool mayJump, bool isLanding) {
  const bool mustWait = isLanding && jumpWaits_ > step.seconds;
  const bool jumpsByItself = isJumping_ && mayJump && !jumpsFrom_ && !applyingJumpForce_;
  if (acceptedJump_ ? !mustWait : jumpsByItself) BeginJump();
  if (!applyingJumpForce_ || (applyJumpForceCountDown_ -= step.seconds) > 0) return false;
  applyingJumpForce_ = false;
  return true;
}

float BaseWalkingEntityMovement::WalkingSpeed(const Step& step) {
  constexpr float BACKWARD = 120;  // degrees from where it looks
  const Vector3 horizontal = step.direction.Horizontal().Normalized();
  float speed = step.speed;
  if (Angle(horizontal, transform->Forward()) > BACKWARD) speed *= backwardMoveSpeedRate;
  if (step.targetDistance >= 0) speed = std::min(speed, step.targetDistance / step.seconds);  // ends on it, not beyond
  GatherStep(step, horizontal * speed);
  return speed;
}

void BaseWalkingEntityMovement::GatherStep(const Step& step, const Vector3& velocity) {
  if (!SendsInputs()) return;
  SetInputMovementState(*this, currentInput_,
                        tempMovementState_ & ALL_DIRECTIONS);  // a jump is told when it begins, not while a key is down
  if (HasNavPaths()) SetInputPosition(*this, currentInput_, step.target);
  else if (!Has(currentInput_->movementState, MovementState::IsJump))  // the server jumps where this did
    SetInputPosition(*this, currentInput_, step.here + velocity * step.seconds);
  SetInputIsKeyMovement(*this, currentInput_, !HasNavPaths());
}

void BaseWalkingEntityMovement::EndStep(const Step& step, bool countsAsGrounded) {
  yRotation_ = Turn(yRotation_, step.seconds);
  transform->SetRotation(Quaternion::Euler(0, yRotation_, 0));
  if (SendsInputs()) SetInputRotation(*this, currentInput_, transform->Rotation());
  if ((jumpWaits_ -= step.seconds) <= 0) {
    isJumping_ = acceptedJump_ = false;
    if (!applyingJumpForce_) hopHeight_ = INFINITY;
    jumpsFrom_.reset();
  }

  if (!EntityMovementFunctions::CanPredictMovement(*this)) return;  // another program says what it does
  if (step.direction == Vector3::Zero()) tempMovementState_ = MovementState::None;
  movementState_ = tempMovementState_;
  if (isUnderWater_) movementState_ = movementState_ | MovementState::IsUnderWater;
  if (countsAsGrounded) movementState_ = movementState_ | MovementState::IsGrounded;
  extraMovementState_ =
      EntityMovementFunctions::ValidateExtraMovementState(*this, movementState_, tempExtraMovementState_);
}

// ---------------------------------------------------------------- water

bool BaseWalkingEntityMovement::IsSubmerged() const {
  if (waters_.empty() || !waters_.back()) return false;
  constexpr float ROUNDING = 1e-3f;  // a swimmer at the surface doesn't fall out of the water
  const engine::Bounds body = capsule_->WorldBounds();
  return (WaterSurface() - body.Min().y) / std::max(body.size.y, ROUNDING) >= underWaterThreshold - ROUNDING;
}

// It comes up to the surface and no further.
float BaseWalkingEntityMovement::SwimmingSpeed(Step& step) {
  constexpr float MIN_SPEED = 0.01f;
  if (autoSwimToSurface) step.direction.y = 1;
  float vertical = step.direction.y * step.speed;
  if (vertical > 0) {
    const float surface = WaterSurface() - capsule_->WorldBounds().size.y * underWaterThreshold;
    vertical = std::min(vertical, std::max(surface - step.here.y, 0.0f) / step.seconds);
  }
  if (std::abs(vertical) < MIN_SPEED) vertical = step.direction.y = 0;
  else if (SendsInputs() && !HasNavPaths())
    SetInputYPosition(*this, currentInput_, step.here.y + vertical * step.seconds);
  return vertical;
}

void BaseWalkingEntityMovement::OnTriggerEnter(engine::Collider& other) {
  if (other.gameObject->layer == engine::Layers::WATER) waters_.emplace_back(&other);
}
void BaseWalkingEntityMovement::OnTriggerExit(engine::Collider& other) {
  std::erase_if(waters_, [&](const auto& water) { return !water || water == &other; });
}

// ---------------------------------------------------------------- animation

void BaseWalkingEntityMovement::OnAnimatorMove() {
  const bool isStill = (movementState_ & WISHES) == MovementState::None;
  const bool isGrounded = Has(movementState_, MovementState::IsGrounded);
  const bool carries = (useRootMotionWhileNotMoving && isStill) ||
                       (isGrounded ? useRootMotionForMovement : useRootMotionForAirMovement) ||
                       (isUnderWater_ && UsesRootMotionUnderWater());
  if (!carries || !Enabled()) return;
  if (!animator_) animator_ = gameObject->GetComponentInChildren<engine::BaseAnimator>();
  if (animator_) MoveByAnimation(transform->Rotation() * animator_->RootMotion().position);
}

}  // namespace Kalvora
