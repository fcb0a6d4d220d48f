#include "engine/object/Transform.h"

#include "engine/object/GameObject.h"

namespace engine {

void Transform::SetLocalPosition(const Vector3& position) {
  if (position == localPosition_) return;
  localPosition_ = position;
  Moved();
}

void Transform::SetLocalRotation(const Quaternion& rotation) {
  if (rotation == localRotation_) return;
  localRotation_ = rotation;
  if (!stale_) Moved();  // bones turn in every frame, and mostly nothing has asked for their places
}

void Transform::SetLocalScale(const Vector3& scale) {
  if (scale == localScale_) return;
  localScale_ = scale;
  Moved();
}

void Transform::SetPosition(const Vector3& position) {
  const GameObject* parent = object_.Parent();
  SetLocalPosition(parent ? parent->transform.InverseTransformPoint(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation) {
  const GameObject* parent = object_.Parent();
  SetLocalRotation(parent ? parent->transform.Rotation().Inverse() * rotation : rotation);
}

void Transform::SetPose(const Vector3& position, const Quaternion& rotation) {
  SetPosition(position);
  SetRotation(rotation);
}

Matrix4x4 Transform::LocalToWorld() const { return Matrix4x4::TRS(Position(), Rotation(), LossyScale()); }

Vector3 Transform::TransformPoint(const Vector3& local) const {
  const Pose& world = World();
  return world.position + world.rotation * Scale(world.scale, local);
}

Vector3 Transform::InverseTransformPoint(const Vector3& point) const {
  const Pose& world = World();
  const Vector3 v = world.rotation.Inverse() * (point - world.position);
  const auto divide = [](float value, float scale) { return scale == 0 ? 0 : value / scale; };
  return {divide(v.x, world.scale.x), divide(v.y, world.scale.y), divide(v.z, world.scale.z)};
}

void Transform::Refresh() const {
  stale_ = isReadBelow_ = false;
  if (const GameObject* parent = object_.Parent()) {
    const Pose& above = parent->transform.World();
    parent->transform.isReadBelow_ = true;
    world_.position = above.position + above.rotation * Scale(above.scale, localPosition_);
    world_.rotation = above.rotation * localRotation_;
    world_.scale = Scale(above.scale, localScale_);
  } else {
    world_ = {localPosition_, localRotation_, localScale_};
  }
}

void Transform::Moved() {
  if (stale_) return;  // nothing has asked since the last change: all below know already
  stale_ = true;
  for (Component* watcher : object_.watchers_) watcher->OnTransformMoved();
  if (!isReadBelow_) return;
  for (const auto& child : object_.children_) child->transform.Moved();
}

}  // namespace engine
