// Moves like RigidBodyEntityMovement, but sticks to the ground: a lift takes it up and down, and it looks for what
// carries it right below instead of at whatever it touches.
#pragma once

#include "entities/movement/BaseCapsuleEntityMovement.h"

namespace Kalvora {

class CharacterControllerEntityMovement
    : public Described<CharacterControllerEntityMovement, BaseCapsuleEntityMovement> {
 public:
  static void Describe(ClassBuilder<CharacterControllerEntityMovement>& movement);
  float stickGroundForce = 9.6f;  // metres a second

 protected:
  void ComponentOnEnable() override;
  void ComponentOnDisable() override;
  bool LeavesGroundWithJump() const override { return true; }
  float GroundPush() const override { return stickGroundForce; }
  bool RidesUpAndDown() const override { return true; }
  void FindPlatform(const engine::MoverCollision& touched) override;
};

}  // namespace Kalvora
