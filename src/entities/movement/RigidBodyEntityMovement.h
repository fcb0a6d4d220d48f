// How characters move unless their template says otherwise.
#pragma once

#include "entities/movement/BaseCapsuleEntityMovement.h"

namespace Kalvora {

class RigidBodyEntityMovement : public Described<RigidBodyEntityMovement, BaseCapsuleEntityMovement> {
 protected:
  void ComponentOnEnable() override;
  void ComponentOnDisable() override;
  bool CanJumpFromHere() const override { return !mover_->IsSliding(); }
  void FindPlatform(const engine::MoverCollision& touched) override;
};

}  // namespace Kalvora
