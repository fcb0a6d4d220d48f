// How characters moved before RigidBodyEntityMovement, for templates that still do: as a body that physics moves, with a weight,
// slowed down by what it stands in and pushed by whatever hits it.
#pragma once

#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "entities/movement/BaseCapsuleEntityMovement.h"

namespace Kalvora {

class LegacyRigidBodyEntityMovement : public Described<LegacyRigidBodyEntityMovement, BaseEntityMovement> {
 public:
  static void Describe(ClassBuilder<LegacyRigidBodyEntityMovement>& movement);

  // ---- set by the designer. Distances in metres, times in seconds.
  float stoppingDistance = 0.1f;
  float jumpHeight = 2;  // of a body of mass 1
  enum ApplyJumpForceMode applyJumpForceMode = ApplyJumpForceMode::ApplyImmediately;
  float applyJumpForceFixedDuration = 0;
  float backwardMoveSpeedRate = 0.75f;
  float groundCheckDistance = 0.1f, groundCheckDistanceWhileJump = 0.01f;  // so far below it the ground still holds it
  float stickToGroundHelperDistance = 0.5f;                                // and so far it follows a slope downwards
  float underWaterThreshold = 0.75f;                                       // the part of it that must be below the surface
  bool autoSwimToSurface = false;
  // Where its animation carries it instead.
  bool useRootMotionForMovement = false, useRootMotionForAirMovement = false, useRootMotionForJump = false, useRootMotionForFall = false,
       useRootMotionWhileNotMoving = false;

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
  void EntityFixedUpdate() override;
  void OnTriggerEnter(engine::Collider& other) override;
  void OnTriggerExit(engine::Collider& other) override;
  void OnAnimatorMove() override;

 protected:
  void ComponentOnEnable() override { Hold(false); }
  void ComponentOnDisable() override { Hold(true); }
  void Halt() override;
  void OnTeleport(const Vector3& position) override;
  void Place(const Vector3& position) override;
  void Follow(const Vector3& position) override;
  void SetYRotation(float yRotation) override { yRotation_ = yRotation; }
  void ApplyInput(const MovementMessage& input) override;
  void AcceptJump() override { acceptedJump_ = true; }

 private:
  // One physics step on its way through the functions below.
  struct Step {
    float seconds;
    Vector3 direction, target;  // of length 1, or zero
    float targetDistance = -1;  // below 0: there is none, only a direction
    float speed = 0;
  };
  void UpdateMovement(float seconds);
  void ChooseDirection(Step& step);
  void Walk(Step& step);
  void Swim(const Step& step);
  void Jump(const Step& step);
  void StayOnSlope();
  bool FindGround(float reach, engine::PhysicsHit& ground) const;
  bool IsSubmerged() const;
  float AgainstDrag(float speed, float seconds) const;
  void Hold(bool isHeld);  // while it rides it is carried, and in nobody's way

  engine::RigidBody* body_ = nullptr;
  engine::CapsuleCollider* capsule_ = nullptr;
  Ref<engine::BaseAnimator> animator_;

  enum MovementState tempMovementState_ = MovementState::None;  // wanted: directions and jumps
  Vector3 tempInputDirection_;
  std::vector<Vector3> navPaths_;                // points still to come
  std::optional<Vector3> clientTargetPosition_;  // seen there, or wanted there, by others
  std::optional<Vector3> destination_;           // to find a way to in the next step, however often it was told
  float yRotation_ = 0;

  bool isGrounded_ = false, isUnderWater_ = false, isMoving_ = false;
  Vector3 groundContactNormal_ = Vector3::Up();
  bool isJumping_ = false, acceptedJump_ = false;  // wanted here, seen elsewhere
  bool applyingJumpForce_ = false;                 // it has begun to jump, but not lifted off
  float applyJumpForceCountDown_ = 0;
  bool applyingJump_ = false;                      // until it lands
  std::vector<Ref<engine::Collider>> waters_;      // it is in, the last one entered counts
};

// Stands beside the above in old templates and does nothing.
class LegacyRigidBodyEntityMovementConversion : public Described<LegacyRigidBodyEntityMovementConversion, Component> {};

}  // namespace Kalvora
