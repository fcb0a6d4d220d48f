// Moves an entity on its own feet: it walks, jumps, falls, swims and rides on what moves beneath it, as an upright capsule that
// nothing pushes. It goes by keys, along a way that somebody clicked, or after where others have seen it, on every program alike.
//
//   RigidBodyEntityMovement, CharacterControllerEntityMovement    the two kinds; they differ in how they stand on the ground
#pragma once

#include "engine/animation/BaseAnimator.h"
#include "engine/object/Layers.h"
#include "engine/physics/CapsuleMover.h"
#include "entities/movement/BaseEntityMovement.h"

namespace Kalvora {

// When a jump lifts off: at once, after a while, or with its animation.
enum class ApplyJumpForceMode : int32_t { ApplyImmediately, ApplyAfterFixedDuration, ApplyAfterJumpDuration };

class BaseCapsuleEntityMovement : public Described<BaseCapsuleEntityMovement, BaseEntityMovement> {
 public:
  static void Describe(ClassBuilder<BaseCapsuleEntityMovement>& movement);

  // ---- set by the designer. Distances in metres, times in seconds.
  float stoppingDistance = 0.1f;
  float jumpHeight = 2;
  enum ApplyJumpForceMode applyJumpForceMode = ApplyJumpForceMode::ApplyImmediately;
  float applyJumpForceFixedDuration = 0;
  float backwardMoveSpeedRate = 0.75f;
  float gravity = 9.81f, maxFallVelocity = 40;
  engine::LayerMask platformLayerMask{1 << engine::Layers::DEFAULT};  // what carries it along
  float airborneDelay = 0.01f;                                        // so long without ground it still counts as grounded
  bool doNotChangeVelocityWhileAirborne = false;
  float landedPauseMovementDuration = 0, beforeCrawlingPauseMovementDuration = 0, afterCrawlingPauseMovementDuration = 0;
  float underWaterThreshold = 0.75f;  // the part of it that must be below the surface
  bool autoSwimToSurface = false;
  // Where its animation carries it instead.
  bool useRootMotionForMovement = false, useRootMotionForAirMovement = false, useRootMotionForJump = false, useRootMotionForFall = false,
       useRootMotionWhileNotMoving = false, useRootMotionUnderWater = false;

  float StoppingDistance() const override { return stoppingDistance; }
  void KeyMovement(const Vector3& moveDirection, enum MovementState movementState) override;  // holds until the next call
  void PointClickMovement(const Vector3& position) override;
  void SetLookRotation(const Quaternion& rotation) override;
  Quaternion GetLookRotation() const override { return Quaternion::Euler(0, yRotation_, 0); }
  bool FindGroundedPosition(const Vector3& fromPosition, float findDistance, Vector3& result) const override;

  bool HasNavPaths() const { return !navPaths_.empty(); }
  void SetMovePaths(const Vector3& position, bool useNavMesh);  // the way it had stays when no other leads there

  void EntityAwake() override;
  void EntityStart() override;
  void EntityUpdate() override;
  void OnTriggerEnter(engine::Collider& other) override;
  void OnTriggerExit(engine::Collider& other) override;
  void OnAnimatorMove() override;

 protected:
  void ComponentOnEnable() override;
  void ComponentOnDisable() override;
  void Halt() override { navPaths_.clear(); }
  void OnTeleport(const Vector3& position) override;
  void Place(const Vector3& position) override;
  void Follow(const Vector3& position) override;
  void SetYRotation(float yRotation) override { yRotation_ = yRotation; }
  void ApplyInput(const MovementMessage& input) override;
  void AcceptJump() override;

  // ---- what the two kinds do in their own way
  virtual bool CanJumpFromHere() const { return true; }
  virtual bool LeavesGroundWithJump() const { return false; }  // counts as off the ground in the frame in which it lifts off
  virtual float GroundPush() const { return 0; }               // downwards while grounded, metres a second
  virtual bool RidesUpAndDown() const { return false; }        // a platform carries it vertically, too
  virtual void FindPlatform(const engine::MoverCollision& touched) = 0;  // calls StandOn
  void StandOn(GameObject* platform, const Vector3& point = {});         // null: on nothing that could move

  engine::CapsuleMover* mover_ = nullptr;

 private:
  // One frame on its way through the steps below.
  struct Frame {
    float seconds;
    Vector3 here;
    bool isGrounded, isAirborne = false;
    Vector3 direction, target;  // of length 1, or zero
    float targetDistance = -1;  // below 0: there is none, only a direction
    float speed = 0;
    Vector3 velocity;
  };
  void UpdateMovement(float seconds);
  void ChooseDirection(Frame& frame);
  void Jump(Frame& frame);
  void Walk(Frame& frame);
  void Pause(Frame& frame);
  float Swim(Frame& frame);
  Vector3 PlatformMotion(const Frame& frame);
  bool IsSubmerged() const;
  float WaterSurface() const { return waters_.back()->WorldBounds().Max().y; }
  void HandleCollision(const engine::MoverCollision& touched);

  enum MovementState tempMovementState_ = MovementState::None;  // wanted: directions and jumps
  Vector3 tempInputDirection_;
  std::vector<Vector3> navPaths_;                // points still to come
  bool facesItsWay_ = true;                      // while it follows them
  std::optional<Vector3> clientTargetPosition_;  // seen there, or wanted there, by others
  std::optional<Vector3> destination_;           // to find a way to in the next frame, however often it was told
  float yRotation_ = 0;

  bool isMoving_ = false;  // in this frame
  bool isUnderWater_ = false;
  float airborneElapsed_ = 0, verticalVelocity_ = 0, pauseMovementCountDown_ = 0;
  bool isJumping_ = false, acceptedJump_ = false;  // wanted, seen elsewhere
  float jumpWaits_ = 0;                            // so long it may wait for the ground; one that is wanted here doesn't wait
  bool applyingJumpForce_ = false;                 // it has begun to jump, but not lifted off
  float applyJumpForceCountDown_ = 0;
  Vector3 velocityBeforeAirborne_;
  bool previouslyAirborne_ = false;
  enum ExtraMovementState previouslyExtraMovementState_ = ExtraMovementState::None;

  std::vector<Ref<engine::Collider>> waters_;  // it is in, the last one entered counts
  Ref<GameObject> groundedTransform_;          // the platform, and where on it, seen from it and from the world
  Vector3 groundedLocalPosition_, oldGroundedPosition_;
  Ref<engine::BaseAnimator> animator_;
};

}  // namespace Kalvora
