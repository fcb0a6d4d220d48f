#include "entities/movement/RigidBodyEntityMovement.h"

namespace Kalvora {

static const engine::Register<RigidBodyEntityMovement> registered;

// Who rides in a vehicle can be hit there, but isn't in its way.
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
