#include "entities/movement/BaseCapsuleEntityMovement.h"

#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"

namespace Kalvora {

void BaseCapsuleEntityMovement::Describe(ClassBuilder<BaseCapsuleEntityMovement>& movement) {
  using Self = BaseCapsuleEntityMovement;
  movement.Fields<&Self::gravity, &Self::maxFallVelocity, &Self::platformLayerMask, &Self::airborneDelay,
                  &Self::doNotChangeVelocityWhileAirborne, &Self::landedPauseMovementDuration,
                  &Self::beforeCrawlingPauseMovementDuration, &Self::afterCrawlingPauseMovementDuration,
                  &Self::useRootMotionUnderWater>();
}

// ---------------------------------------------------------------- its life

void BaseCapsuleEntityMovement::EntityAwake() {
  mover_ = &gameObject->GetOrAddComponent<engine::CapsuleMover>();
  mover_->onCollision.Add(this, &BaseCapsuleEntityMovement::HandleCollision);
  capsule_ = &mover_->Capsule();
  capsule_->SetHeardLayers({1 << engine::Layers::WATER});
  if (auto* body = gameObject->GetComponent<engine::RigidBody>())
    body->isKinematic = true;  // or it would fall by itself, too
}
void BaseCapsuleEntityMovement::EntityStart() {
  BaseWalkingEntityMovement::EntityStart();
  mover_->SetPosition(transform->Position());
  verticalVelocity_ = 0;
}
void BaseCapsuleEntityMovement::ComponentOnEnable() {
  Arrive();
  mover_->SetEnabled(true);
  mover_->SetPosition(transform->Position());
  verticalVelocity_ = 0;
}
void BaseCapsuleEntityMovement::ComponentOnDisable() { mover_->SetEnabled(false); }

void BaseCapsuleEntityMovement::Place(const Vector3& position) {
  BaseWalkingEntityMovement::Place(position);
  mover_->SetPosition(position, false);
}
void BaseCapsuleEntityMovement::OnTeleport(const Vector3& position) {
  airborneElapsed_ = verticalVelocity_ = 0;
  BaseWalkingEntityMovement::OnTeleport(position);
}

// ---------------------------------------------------------------- each frame

// Where it wants to go, or as it left the ground.
Vector3 BaseCapsuleEntityMovement::VelocityOverGround(Step step, bool isAirborne) {
  if (!isAirborne) velocityBeforeAirborne_ = {}, speedBeforeAirborne_ = 0;
  if (isAirborne && KeepsItsVelocity()) {
    GatherStep(step, velocityBeforeAirborne_);
    return velocityBeforeAirborne_;
  }
  if (pauseMovementCountDown_ > 0 || step.direction == Vector3::Zero()) return {};
  if (doNotChangeVelocityWhileAirborne)  // a blow doesn't stop it there
    step.speed = speedBeforeAirborne_ = std::max(speedBeforeAirborne_, step.speed);
  velocityBeforeAirborne_ = step.direction.Horizontal().Normalized() * WalkingSpeed(step);
  return velocityBeforeAirborne_;
}

// A guest has run on while this program stood still, and would be out of reach here of all that it comes to.
void BaseCapsuleEntityMovement::EntityUpdate() {
  const engine::Time& time = engine::App::Current().time;
  float left = time.deltaTime;
  if (left == time.maximumDeltaTime && IsLedByOwner()) left = time.CatchUpDeltaTime();
  for (; left > 0; left -= time.maximumDeltaTime) GoOn(std::min(left, time.maximumDeltaTime));
}

void BaseCapsuleEntityMovement::GoOn(float seconds) {
  if (IsPlacedByOwner()) {
    const Step still{.seconds = seconds};
    LiftsOff(still, false, false);  // other programs are told of the owner's jumps
    return EndStep(still, true);
  }
  Step step = BeginStep(seconds);
  if (GivesWay(step)) return EndStep(step, true);
  bool isGrounded = mover_->IsGrounded();
  const bool isAirborne = !isGrounded && !isUnderWater_ && airborneElapsed_ >= airborneDelay;
  airborneElapsed_ = isGrounded ? 0 : airborneElapsed_ + seconds;

  const bool falls = !isGrounded && !isUnderWater_ && !useRootMotionForFall;
  float risesAtFirst = falls ? verticalVelocity_ : 0;
  verticalVelocity_ = falls ? engine::MoveTowards(risesAtFirst, -maxFallVelocity, gravity * seconds) : 0;
  const bool mayJump = isGrounded && pauseMovementCountDown_ <= 0 && CanJumpFromHere();
  if (LiftsOff(step, mayJump, !isGrounded && verticalVelocity_ < 0)) {
    airborneElapsed_ = airborneDelay;
    if (!useRootMotionForJump) {
      risesAtFirst = JumpSpeed(LiftHeight(), gravity);
      verticalVelocity_ = risesAtFirst - gravity * seconds;
    }
    if (LeavesGroundWithJump()) isGrounded = false;
  }

  Vector3 velocity = VelocityOverGround(step, isAirborne);
  Pause(seconds, isGrounded, isAirborne);
  // The mean of this frame, so that a jump is as high at any frame rate.
  const float vertical = isUnderWater_ ? SwimmingSpeed(step) : (risesAtFirst + verticalVelocity_) / 2;
  if ((isGrounded && useRootMotionForMovement) || (isAirborne && useRootMotionForAirMovement) ||
      (isUnderWater_ && useRootMotionUnderWater))
    velocity = {};
  velocity.y = vertical;
  if (isGrounded && !isUnderWater_) velocity += PlatformMotion(seconds) - Vector3{0, GroundPush(), 0};
  mover_->Move(velocity * seconds);
  GetPast(step);
  LeapAfterOwner(step);
  EndStep(step, mover_->IsGrounded() || airborneElapsed_ < airborneDelay);
}

bool BaseCapsuleEntityMovement::IsStopped(const Step& step) const {
  return mover_->IsGrounded() && Distance(transform->Position(), step.here) < step.speed * step.seconds / 4;
}

// How high what stands right before it is, if it can jump onto that: a sill, a floor that is higher than a step.
float BaseCapsuleEntityMovement::StepAhead(const Step& step) const {
  constexpr float LOWEST = 0.2f, HIGHEST = 1.5f;                 // metres
  const float arm = capsule_->WorldBounds().Extents().x + 0.1f;  // it may be as thin as a wall
  const Vector3 foot = transform->Position() + step.direction.Horizontal().Normalized() * arm;
  const engine::QueryFilter ground{{GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask()},
                                   engine::QueryTriggers::Ignore};
  engine::PhysicsHit hit;
  const bool isStep =
      engine::Physics3D().Raycast(foot + Vector3{0, HIGHEST, 0}, Vector3::Down(), HIGHEST - LOWEST, hit, ground);
  return isStep ? hit.point.y - foot.y : 0;
}

// When something stops it on its way: a corner so near to a door post that it can't get there counts as reached, and
// onto a step it jumps.
void BaseCapsuleEntityMovement::GetPast(const Step& step) {
  constexpr float ABOVE = 0.3f, PATIENCE = 0.05f;  // metres, seconds
  const bool isAtCorner = HasArrived(step.targetDistance, false);
  stopped_ = HasNavPaths() && !isAtCorner && IsStopped(step) ? stopped_ + step.seconds : 0;
  if (stopped_ < PATIENCE) return;
  if (const float height = StepAhead(step); height > 0) Hop(height + ABOVE);
  else if (step.targetDistance < capsule_->WorldBounds().Extents().x) SkipCorner();
}

// ---------------------------------------------------------------- in step with other programs
//
// Two programs that move the same character come to different places: a jump can end on a crate for one and before it
// for the other. BaseEntityMovement.h tells which one decides where it is. The others come to that place:
//
//   IsPlacedByOwner   a server without a screen has it simply where its owner last said
//   GivesWay          other programs let it follow by itself, and take it there when that hasn't brought it
//   LeapAfterOwner    a server that decides itself helps it over what its owner has jumped over

bool BaseCapsuleEntityMovement::IsPlacedByOwner() const {
  return IsOwnerRemote() && !IsClient() && !IsServerAuthoritative();
}

// Goes straight to where the deciding program has it, and answers true, when it has stood elsewhere for a while: a step
// aside, at the speed of one.
bool BaseCapsuleEntityMovement::GivesWay(const Step& step) {
  constexpr float SPEED = 6;
  if (!seen_) return false;
  const float patience = IsOwnerClient() ? 0.4f : 0.3f;  // the owner's last message may still be on its way
  const bool isGoing = apart_ >= patience;
  const bool isLeftBehind = IsLeftBehind(step, isGoing);
  if (std::exchange(seen_->hasMoved, false) && !isLeftBehind) apart_ = 0;
  const bool standsHere = step.direction == Vector3::Zero() && !HasNavPaths() && (isGoing || mover_->IsGrounded());
  apart_ = isLeftBehind || StandsElsewhere(standsHere, isGoing) ? apart_ + step.seconds : 0;
  if (apart_ < patience) return false;
  Place(MoveTowards(step.here, seen_->position, std::max(SPEED, step.speed * 1.5f) * step.seconds));
  ForgetWhatItPassed();  // its last word may come now and lead the server back there: then it has to follow
  verticalVelocity_ = airborneElapsed_ = 0;
  return true;
}

// Another player's character, or a monster, has gone on to another floor.
bool BaseCapsuleEntityMovement::IsLeftBehind(const Step& step, bool isGoing) const {
  constexpr float FLOOR = 0.7f;
  return !IsOwnerClient() && seen_->isGrounded &&
         std::abs(seen_->position.y - step.here.y) > (isGoing ? SAME_PLACE : FLOOR);
}

// Something stops it while it follows its owner's keys.
bool BaseCapsuleEntityMovement::IsHeldUp(const Step& step) const {
  return IsLedByOwner() && !HasNavPaths() && IsStopped(step);
}

// Jumps over what stops it here when its owner has done so, a moment earlier or later. It gets no further than a jump
// brings it.
void BaseCapsuleEntityMovement::LeapAfterOwner(const Step& step) {
  constexpr float FAR = 0.5f, MAX_STEP = 1.5f, PATIENCE = 0.15f;
  heldUp_ = step.targetDistance > FAR && IsHeldUp(step) ? heldUp_ + step.seconds : 0;
  if (heldUp_ < PATIENCE) return;
  heldUp_ = 0;
  const Vector3 here = transform->Position();
  const Vector3 over = step.direction.Horizontal().Normalized();
  mover_->Move({0, jumpHeight, 0});
  mover_->Move(over * std::min(step.targetDistance, MAX_STEP) + Vector3{0, 0.01f, 0});
  mover_->Move({0, here.y - transform->Position().y, 0});
  const bool isNoNearer = WayTo(step.target).Magnitude() > step.targetDistance - FAR;
  if (isNoNearer) mover_->SetPosition(here);
}

// It stands still for a moment when it lands, lies down or gets up.
void BaseCapsuleEntityMovement::Pause(float seconds, bool isGrounded, bool isAirborne) {
  const bool crawls = tempExtraMovementState_ == ExtraMovementState::IsCrawling;
  const bool crawled =
      std::exchange(previouslyExtraMovementState_, tempExtraMovementState_) == ExtraMovementState::IsCrawling;
  const bool wasAirborne = std::exchange(previouslyAirborne_, isAirborne);
  if (isGrounded && wasAirborne) pauseMovementCountDown_ = landedPauseMovementDuration;
  else if (isGrounded && crawled && !crawls) pauseMovementCountDown_ = afterCrawlingPauseMovementDuration;
  else if (isGrounded && crawls && !crawled) pauseMovementCountDown_ = beforeCrawlingPauseMovementDuration;
  else if (pauseMovementCountDown_ > 0 && !(isAirborne && KeepsItsVelocity())) pauseMovementCountDown_ -= seconds;
  if (pauseMovementCountDown_ > 0) tempMovementState_ = tempMovementState_ & MovementState::IsJump;
}

// ---------------------------------------------------------------- platforms

void BaseCapsuleEntityMovement::HandleCollision(const engine::MoverCollision& touched) {
  if (mover_->IsGrounded()) FindPlatform(touched);
}
void BaseCapsuleEntityMovement::StandOn(GameObject* platform, const Vector3& point) {
  groundedTransform_ = platform;
  if (!platform) return;
  oldGroundedPosition_ = point;
  groundedLocalPosition_ = platform->transform.InverseTransformPoint(point);
}
Vector3 BaseCapsuleEntityMovement::PlatformMotion(float seconds) {
  if (!groundedTransform_) return {};
  const Vector3 now = groundedTransform_->transform.TransformPoint(groundedLocalPosition_);
  Vector3 way = now - std::exchange(oldGroundedPosition_, now);
  if (!RidesUpAndDown()) way.y = 0;
  return way.Magnitude() < snapThreshold ? way / seconds : Vector3{};  // a teleport doesn't carry passengers along
}

}  // namespace Kalvora
