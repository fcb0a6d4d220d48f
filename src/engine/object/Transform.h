// Where a game object is: its pose in its parent's space, and from that its pose in the world, worked out when asked
// for.
#pragma once

#include "engine/base/Math.h"

namespace engine {

class GameObject;

class Transform {
 public:
  explicit Transform(GameObject& object) : object_(object) {}
  Transform(const Transform&) = delete;

  const Vector3& LocalPosition() const { return localPosition_; }
  const Quaternion& LocalRotation() const { return localRotation_; }
  const Vector3& LocalScale() const { return localScale_; }
  Vector3 LocalEulerAngles() const { return localRotation_.EulerAngles(); }
  void SetLocalPosition(const Vector3& position);
  void SetLocalRotation(const Quaternion& rotation);
  void SetLocalScale(const Vector3& scale);

  const Vector3& Position() const { return World().position; }
  const Quaternion& Rotation() const { return World().rotation; }
  // Exact unless a rotated child has an unevenly scaled parent.
  const Vector3& LossyScale() const { return World().scale; }
  Vector3 EulerAngles() const { return Rotation().EulerAngles(); }
  void SetPosition(const Vector3& position);
  void SetRotation(const Quaternion& rotation);
  void SetPose(const Vector3& position, const Quaternion& rotation);

  Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
  Vector3 Up() const { return Rotation() * Vector3::Up(); }
  Vector3 Right() const { return Rotation() * Vector3::Right(); }
  Matrix4x4 LocalToWorld() const;
  Vector3 TransformPoint(const Vector3& local) const;
  Vector3 InverseTransformPoint(const Vector3& world) const;
  Vector3 TransformDirection(const Vector3& local) const { return Rotation() * local; }

  void Translate(const Vector3& worldWay) { SetPosition(Position() + worldWay); }
  void LookAt(const Vector3& point) { SetRotation(Quaternion::LookRotation(point - Position())); }

 private:
  friend class Cloner;
  friend class GameObject;
  struct Pose {
    Vector3 position;
    Quaternion rotation;
    Vector3 scale{1, 1, 1};
  };
  const Pose& World() const {
    if (stale_) Refresh();
    return world_;
  }
  void Refresh() const;
  void Moved();  // this and everything below it

  GameObject& object_;
  Vector3 localPosition_;
  Quaternion localRotation_;
  Vector3 localScale_{1, 1, 1};
  mutable Pose world_;
  mutable bool stale_ = true;         // whatever is below a stale one is stale too
  mutable bool isReadBelow_ = false;  // or else that holds for a fresh one as well: most bones are never asked
};

}  // namespace engine
