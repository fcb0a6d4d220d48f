// Moves an entity as an upright capsule that nothing pushes: it walks over steps, falls, and rides on what moves
// beneath it.
//
//   RigidBodyEntityMovement, CharacterControllerEntityMovement    the two kinds; they differ in how they stand on the ground
#pragma once

#include "engine/object/Layers.h"
#include "engine/physics/CapsuleMover.h"
#include "entities/movement/BaseWalkingEntityMovement.h"

namespace Kalvora {

class BaseCapsuleEntityMovement : public Described<BaseCapsuleEntityMovement, BaseWalkingEntityMovement> {
 public:
  static void Describe(ClassBuilder<BaseCapsuleEntityMovement>& movement);

  // ---- set by the designer. Distances in metres, times in seconds.
  float gravity = 9.81f, maxFallVelocity = 40;
  engine::LayerMask platformLayerMask{1 << engine::Layers::DEFAULT};  // what carries it along
  float airborneDelay = 0.01f;  // so long without ground it still counts as grounded
  bool doNotChangeVelocityWhileAirborne = false;
  float landedPauseMovementDuration = 0, beforeCrawlingPauseMovementDuration = 0,
        afterCrawlingPauseMovementDuration = 0;
  bool useRootMotionUnderWater = false;

  void EntityAwake() override;
  void EntityStart() override;
  void EntityUpdate() override;

 protected:
  void ComponentOnEnable() override;
  void ComponentOnDisable() override;
  void OnTeleport(const Vector3& position) override;
  void Place(const Vector3& position) override;
  bool IsGrounded() const override { return mover_->IsGrounded(); }
  void MoveByAnimation(const Vector3& way) override { mover_->Move(way); }
  bool UsesRootMotionUnderWater() const override { return useRootMotionUnderWater; }

  // ---- what the two kinds do in their own way
  virtual bool CanJumpFromHere() const { return true; }
  // Counts as off the ground in the frame in which it lifts off.
  virtual bool LeavesGroundWithJump() const { return false; }
  virtual float GroundPush() const { return 0; }                         // downwards while grounded, metres a second
  virtual bool RidesUpAndDown() const { return false; }                  // a platform carries it vertically, too
  virtual void FindPlatform(const engine::MoverCollision& touched) = 0;  // calls StandOn
  void StandOn(GameObject* platform, const Vector3& point = {});         // null: on nothing that could move

  engine::CapsuleMover* mover_ = nullptr;

 private:
  void GoOn(float seconds);
  Vector3 VelocityOverGround(Step step, bool isAirborne);
  // In the air. A server that decides where a player's character is goes by its owner's keys instead.
  bool KeepsItsVelocity() const { return doNotChangeVelocityWhileAirborne && (!IsLedByOwner() || HasNavPaths()); }
  void Pause(float seconds, bool isGrounded, bool isAirborne);
  Vector3 PlatformMotion(float seconds);
  bool IsStopped(const Step& step) const;
  float StepAhead(const Step& step) const;
  void GetPast(const Step& step);
  void HandleCollision(const engine::MoverCollision& touched);

  // ---- in step with other programs
  bool IsPlacedByOwner() const;
  bool GivesWay(const Step& step);  // isGoing: it does so already
  bool IsLeftBehind(const Step& step, bool isGoing) const;
  void LeapAfterOwner(const Step& step);
  bool IsHeldUp(const Step& step) const;

  float airborneElapsed_ = 0, verticalVelocity_ = 0, pauseMovementCountDown_ = 0;
  float stopped_ = 0;  // seconds that something has stopped it on its way
  float apart_ = 0;    // seconds that it has stood elsewhere than on the deciding program
  float heldUp_ = 0;   // seconds that something has kept it from where its owner is
  Vector3 velocityBeforeAirborne_;
  float speedBeforeAirborne_ = 0;
  bool previouslyAirborne_ = false;
  enum ExtraMovementState previouslyExtraMovementState_ = ExtraMovementState::None;

  Ref<GameObject> groundedTransform_;  // the platform, and where on it, seen from it and from the world
  Vector3 groundedLocalPosition_, oldGroundedPosition_;
};

}  // namespace Kalvora
