// Moves the entities of 2D games over their plane to where they are sent, and turns them that way: straight, or around
// what is in the way where the scene has a navigation mesh. There is nothing to stand on, jump over or swim in.
#pragma once

#include "engine/physics/PassableColliders.h"
#include "engine/physics/RigidBody.h"
#include "entities/movement/BaseEntityMovement.h"

namespace Kalvora {

class RigidBodyEntityMovement2D : public Described<RigidBodyEntityMovement2D, BaseEntityMovement> {
 public:
  static void Describe(ClassBuilder<RigidBodyEntityMovement2D>& movement);
  float stoppingDistance = 0.1f;

  float StoppingDistance() const override { return stoppingDistance; }
  void KeyMovement(const Vector3& moveDirection, enum MovementState movementState) override;
  void PointClickMovement(const Vector3& position) override;
  void SetLookRotation(const Quaternion& rotation) override;
  Quaternion GetLookRotation() const override { return lookRotation_; }
  bool FindGroundedPosition(const Vector3& fromPosition, float findDistance, Vector3& result) const override;

  void EntityAwake() override;
  void EntityFixedUpdate() override;

 protected:
  void ComponentOnEnable() override;
  void ComponentOnDisable() override;
  bool Is2D() const override { return true; }
  void Halt() override;
  void OnTeleport(const Vector3& position) override;
  void Place(const Vector3& position) override;
  void Follow(const Vector3& position) override { way_ = {position.XY()}; }
  void ApplyInput(const MovementMessage& input) override { way_ = {input.position.XY()}; }

 private:
  Vector2 ChooseVelocity();
  bool GivesWay(float seconds);
  void Face(const Vector2& direction);  // each turn is told to the server, so ones too small to notice are none

  engine::RigidBody2D* body_ = nullptr;
  engine::PassableColliders passable_;  // while it rides: it isn't in its vehicle's way
  std::vector<Vector2> way_;            // its corners, the next one first
  float apart_ = 0;                     // seconds that it has stood elsewhere than on the deciding program
  Quaternion lookRotation_;
  double facedAt_ = 0;  // fixed time
};

}  // namespace Kalvora
