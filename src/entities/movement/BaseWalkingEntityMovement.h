// What everything on two feet shares, whatever carries it: how it is steered by keys, along a way that a player
// clicked, or after where another program has it; when it jumps, how it swims, and what its animation may do for it.
//
// A subclass takes the steps of its movement in this order: BeginStep, LiftsOff, WalkingSpeed, SwimmingSpeed, EndStep.
#pragma once

#include "engine/animation/BaseAnimator.h"
#include "engine/net/ThroughputLimiter.h"
#include "engine/physics/Colliders3D.h"
#include "entities/movement/BaseEntityMovement.h"

namespace Kalvora {

// When a jump lifts off: at once, after a while, or with its animation.
enum class ApplyJumpForceMode : int32_t { ApplyImmediately, ApplyAfterFixedDuration, ApplyAfterJumpDuration };

class BaseWalkingEntityMovement : public Described<BaseWalkingEntityMovement, BaseEntityMovement> {
 public:
  static void Describe(ClassBuilder<BaseWalkingEntityMovement>& movement);

  // ---- set by the designer. Distances in metres, times in seconds.
  float stoppingDistance = 0.1f;
  float jumpHeight = 2;
  enum ApplyJumpForceMode applyJumpForceMode = ApplyJumpForceMode::ApplyImmediately;
  float applyJumpForceFixedDuration = 0;
  float backwardMoveSpeedRate = 0.75f;
  float underWaterThreshold = 0.75f;  // the part of it that must be below the surface
  bool autoSwimToSurface = false;
  // Where its animation carries it instead.
  bool useRootMotionForMovement = false, useRootMotionForAirMovement = false, useRootMotionForJump = false,
       useRootMotionForFall = false, useRootMotionWhileNotMoving = false;

  float StoppingDistance() const override { return stoppingDistance; }
  void KeyMovement(const Vector3& moveDirection,
                   enum MovementState movementState) override;  // holds until the next call
  void PointClickMovement(const Vector3& position) override;
  void SetLookRotation(const Quaternion& rotation) override;
  Quaternion GetLookRotation() const override { return Quaternion::Euler(0, yRotation_, 0); }
  bool FindGroundedPosition(const Vector3& fromPosition, float findDistance, Vector3& result) const override;

  bool HasNavPaths() const { return !navPaths_.empty(); }
  void SetMovePaths(const Vector3& position, bool useNavMesh);  // the way it had stays when no other leads there

  void EntityStart() override { yRotation_ = transform->EulerAngles().y; }
  void OnTriggerEnter(engine::Collider& other) override;
  void OnTriggerExit(engine::Collider& other) override;
  void OnAnimatorMove() override;

 protected:
  struct Step {
    float seconds;
    Vector3 here;
    Vector3 direction, target;  // of length 1, or zero
    float targetDistance = -1;  // below 0: there is none, only a direction
    float speed = 0;
  };
  Step BeginStep(float seconds);                                  // finds out about water, too
  bool LiftsOff(const Step& step, bool mayJump, bool isLanding);  // now, with JumpSpeed
  static float JumpSpeed(float height, float gravity) { return std::sqrt(std::max(2 * height * gravity, 0.0f)); }
  void SkipCorner() { navPaths_.erase(navPaths_.begin()); }  // the next one of its way
  // A jump that is part of its way, just as high as needed. The server makes its own.
  void Hop(float height);
  float LiftHeight() { return std::min(std::exchange(hopHeight_, jumpHeight), jumpHeight); }  // of this jump
  float WalkingSpeed(const Step& step);                                                       // along the ground
  void GatherStep(const Step& step, const Vector3& velocity);  // for the server; WalkingSpeed does it
  float SwimmingSpeed(Step& step);                             // upwards
  void EndStep(const Step& step, bool countsAsGrounded);       // turns it and settles what is reported

  // At a server that decides where it is, by what its owner wants.
  bool IsLedByOwner() const { return IsOwnerRemote() && IsServerAuthoritative(); }

  virtual bool IsGrounded() const = 0;
  virtual void MoveByAnimation(const Vector3& way) = 0;
  virtual bool UsesRootMotionUnderWater() const { return false; }

  void OnSetOwnerClient(bool isOwnerClient) override;
  void Halt() override;
  void OnTeleport(const Vector3& position) override;
  void Place(const Vector3& position) override;  // a subclass puts it there
  void Follow(const Vector3& position) override;
  void SetYRotation(float yRotation) override { yRotation_ = yRotation; }
  void ApplyInput(const MovementMessage& input) override;
  void AcceptJump() override;
  void ForgetWater() { waters_.clear(); }  // a body that is switched off isn't told that it leaves

  engine::CapsuleCollider* capsule_ = nullptr;                  // its body; the subclass sets it when it awakes
  enum MovementState tempMovementState_ = MovementState::None;  // wanted: directions and jumps
  bool isUnderWater_ = false;

 private:
  void SetOut();  // to its destination, as soon as it may search for the way
  bool IsDetour(const Vector3& corner, const Vector3& next) const;
  void BeginJump();
  void ChooseDirection(Step& step);
  float LastStepsSpeed(const Step& step);
  bool IsSubmerged() const;
  float WaterSurface() const { return waters_.back()->WorldBounds().Max().y; }

  // ---- where it goes: the first of these that there is
  std::vector<Vector3> navPaths_;                // points still to come of a way that it has found
  std::optional<Vector3> jumpsFrom_;             // its owner has jumped there, and so does it
  std::optional<Vector3> clientTargetPosition_;  // where another program has it, or wants it
  Vector3 toldStep_, toldDirection_;             // of its owner's keys; in the air it keeps to it when a word is late
  Vector3 tempInputDirection_;                   // of the keys here
  float lastSteps_ = 0;                          // metres that it has gone to where its owner strikes

  std::optional<Vector3> destination_;  // to find a way to in the next step, however often it was told
  std::optional<Vector3> corner_;       // of its owner's way, the last one told
  std::optional<Vector3> turnedAt_;     // the one before
  // The limit of polygons searched for a path. An honest client has found the path itself and sends its next corner; a
  // modified one could keep a server busy with unreachable places.
  engine::ThroughputLimiter maySearch_{1000, 5000};
  bool facesItsWay_ = true;  // while it follows what it has found
  float yRotation_ = 0;

  bool isJumping_ = false, acceptedJump_ = false;  // wanted, seen elsewhere
  float jumpWaits_ = 0;             // so long it may wait for the ground; one that is wanted here doesn't wait
  bool applyingJumpForce_ = false;  // it has begun to jump, but not lifted off
  float hopHeight_ = INFINITY;      // not set: as high as it can
  float applyJumpForceCountDown_ = 0;

  std::vector<Ref<engine::Collider>> waters_;  // it is in, the last one entered counts
  Ref<engine::BaseAnimator> animator_;
};

}  // namespace Kalvora
