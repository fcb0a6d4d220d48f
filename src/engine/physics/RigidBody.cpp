#include "engine/physics/RigidBody.h"

#include "engine/physics/Dynamics.h"

namespace engine {

static const Register<RigidBody, RigidBody2D> registered;

void BaseRigidBody::Describe(ClassBuilder<BaseRigidBody>& body) {
  using B = BaseRigidBody;
  body.Fields<&B::mass, &B::drag, &B::angularDrag, &B::useGravity, &B::gravityScale, &B::isKinematic,
              &B::freezePosition, &B::freezeRotation, &B::friction, &B::bounciness>();
}

void BaseRigidBody::Awake() {
  WatchTransform();
  TellColliders();
}

void BaseRigidBody::OnEnable() {
  space_ = Is2D() ? &Physics2D() : &Physics3D();
  if (!isCarried_) space_->bodies_.push_back(this);
}

void BaseRigidBody::OnDisable() {
  if (!space_) return;
  space_->dynamics_->Forget(*this);
  std::erase(space_->bodies_, this);
  space_ = nullptr;
}

void BaseRigidBody::OnDestroy() {
  for (Collider* collider : std::exchange(colliders_, {})) {
    collider->body_ = nullptr;
    collider->isBodyOld_ = true;
    collider->ShapeChanged();
  }
}

void BaseRigidBody::TellColliders() {
  for (Collider* collider : gameObject->GetComponentsInChildren<Collider>()) {
    collider->isBodyOld_ = true;
    collider->ShapeChanged();
  }
}

void BaseRigidBody::SetCarried(bool carried) {
  if (std::exchange(isCarried_, carried) == carried || !space_) return;
  if (!carried) return space_->bodies_.push_back(this);
  space_->dynamics_->Forget(*this);
  std::erase(space_->bodies_, this);
}

void BaseRigidBody::Sleep() {
  velocity = angularVelocity = force_ = {};
  isAsleep_ = true;
}

}  // namespace engine
