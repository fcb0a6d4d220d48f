#include "engine/physics/Collider.h"

#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"

namespace engine {

void Collider::Describe(ClassBuilder<Collider>& collider) { collider.Fields<&Collider::isTrigger>(); }

static Shape::Pose PoseOf(const Transform& transform) {
  return {transform.Position(), transform.Rotation(), transform.LossyScale()};
}

Shape Collider::CurrentShape() const { return space_ && !isStale_ ? shape_ : MakeShape(PoseOf(*transform)); }

Bounds Collider::UnrotatedBounds() const {
  Shape::Pose pose = PoseOf(*transform);
  pose.rotation = {};
  return MakeShape(pose).bounds;
}

Vector3 Collider::ClosestPoint(const Vector3& point) const {
  return engine::ClosestPoint(CurrentShape(), Is2D() ? Vector3(point.XY()) : point);
}

bool Collider::Overlaps(const Shape& shape) const { return Overlap(CurrentShape(), shape); }

BaseRigidBody* Collider::Body() const {
  for (const GameObject* at = gameObject; at; at = at->Parent())
    if (auto* body = at->GetComponent<BaseRigidBody>()) return body;
  return nullptr;
}

void Collider::Awake() { WatchTransform(); }

void Collider::OnEnable() {
  space_ = Is2D() ? &Physics2D() : &Physics3D();
  space_->Add(*this);
}

void Collider::OnDisable() {
  if (space_) space_->Remove(*this);
  space_ = nullptr;
}

void Collider::OnTransformMoved() { ShapeChanged(); }

void Collider::ShapeChanged() {
  if (space_) space_->MarkStale(*this);
}

}  // namespace engine
