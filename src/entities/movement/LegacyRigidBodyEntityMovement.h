// How characters moved before RigidBodyEntityMovement, for templates that still do: as a body that physics moves, with
// a weight, slowed down by what it stands in and pushed by whatever hits it.
#pragma once

#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "entities/movement/BaseWalkingEntityMovement.h"

namespace Kalvora {

class LegacyRigidBodyEntityMovement : public Described<LegacyRigidBodyEntityMovement, BaseWalkingEntityMovement> {
 public:
  static void Describe(ClassBuilder<LegacyRigidBodyEntityMovement>& movement);

  // ---- set by the designer, in metres. Its jumpHeight is that of a body of mass 1.
  float groundCheckDistance = 0.1f, groundCheckDistanceWhileJump = 0.01f;  // so far below it the ground still holds it
  float stickToGroundHelperDistance = 0.5f;                                // and so far it follows a slope downwards

  void EntityAwake() override;
  void EntityFixedUpdate() override;

 protected:
  void ComponentOnEnable() override { Hold(false); }
  void ComponentOnDisable() override { Hold(true); }
  void Halt() override;
  void OnTeleport(const Vector3& position) override;
  void Place(const Vector3& position) override;
  bool IsGrounded() const override { return isGrounded_; }
  void MoveByAnimation(const Vector3& way) override { transform->Translate(way); }

 private:
  void Walk(Step& step);
  void Jump(const Step& step);
  void StayOnSlope();
  bool FindGround(float reach, engine::PhysicsHit& ground) const;
  float AgainstDrag(float speed, float seconds) const;
  void Hold(bool isHeld);  // while riding it is carried, and collides with nothing

  engine::RigidBody* body_ = nullptr;
  bool isGrounded_ = false;
  Vector3 groundContactNormal_ = Vector3::Up();
  bool applyingJump_ = false;  // until it lands
};

// Stands beside the above in old templates and does nothing.
class LegacyRigidBodyEntityMovementConversion : public Described<LegacyRigidBodyEntityMovementConversion, Component> {};

}  // namespace Kalvora
