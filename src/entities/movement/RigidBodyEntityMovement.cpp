#include "entities/movement/RigidBodyEntityMovement.h"

namespace Kalvora {

static const engine::Register<RigidBodyEntityMovement> registered;

// A passenger can be hit in the vehicle, but isn't in its way.
void RigidBodyEntityMovement::ComponentOnEnable() {
  mover_->Capsule().SetTrigger(false);
  BaseCapsuleEntityMovement::ComponentOnEnable();
}
void RigidBodyEntityMovement::ComponentOnDisable() {
  BaseCapsuleEntityMovement::ComponentOnDisable();
  mover_->Capsule().SetTrigger(true);
}

void RigidBodyEntityMovement::FindPlatform(const engine::MoverCollision& touched) {
  GameObject* object = touched.collider.gameObject;
  StandOn(platformLayerMask.Has(object->layer) ? object : nullptr, touched.point);
}

}  // namespace Kalvora
