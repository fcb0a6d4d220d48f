// A collision shape: a wall, a hit box, a trigger area.
//
//   "BoxCollider": { "size": [1, 2, 1], "isTrigger": true }
//
// A collider follows its object. It stands still unless it has a rigid body, on its own object or above. The kinds are
// in Colliders3D.h and Colliders2D.h; the two worlds never meet.
#pragma once

#include "engine/object/Component.h"
#include "engine/physics/Shape.h"

namespace engine {

class BaseRigidBody;
class PhysicsSpace;

class Collider : public Described<Collider, Component> {
 public:
  static void Describe(ClassBuilder<Collider>& collider);

  // A trigger stops nothing. What enters, stays in and leaves it is told to the components on both objects, disabled
  // ones too, and to those beside their bodies (Component::OnTriggerEnter). One of the two must have a body or a mover,
  // and neither may stand above the other in the hierarchy: a character hears nothing of its own hit boxes.
  bool IsTrigger() const { return isTrigger; }
  void SetTrigger(bool trigger) {
    if (isTrigger == trigger) return;
    isTrigger = trigger;
    ShapeChanged();
  }

  // These work on disabled colliders as well.
  Bounds WorldBounds() const { return space_ && !isStale_ ? shape_.bounds : CurrentShape().bounds; }
  Bounds UnrotatedBounds() const;                    // what its world bounds would be if its object weren't turned
  Vector3 ClosestPoint(const Vector3& point) const;  // the point itself when it lies inside
  bool Overlaps(const Shape& shape) const;
  bool Overlaps(const Collider& other) const { return Overlaps(other.CurrentShape()); }

  BaseRigidBody* Body() const;  // the nearest one, from its object upwards
  bool IsStatic() const { return !hasMover_ && !Body(); }
  virtual bool Is2D() const = 0;

 protected:
  Shape CurrentShape() const;
  void ShapeChanged();  // after a change of size: queries see it at once

 private:
  friend class BaseRigidBody;
  friend class CapsuleMover;
  friend class Dynamics;
  friend class PhysicsSpace;
  friend class NearbyColliders;
  virtual Shape MakeShape(const Shape::Pose& pose) const = 0;
  void Awake() final;
  void OnEnable() final;
  void OnDisable() final;
  void OnTransformMoved() final;

  bool isTrigger = false;
  bool hasMover_ = false;

  // What its space knows of it while it is enabled, as it was when last looked at.
  PhysicsSpace* space_ = nullptr;
  BaseRigidBody* body_ = nullptr;  // which then knows this collider too
  Shape shape_;
  uint32_t version_ = 0;   // of the shape
  uint32_t serial_ = 0;    // new each time it is enabled: every run repeats the same order
  size_t place_ = 0;       // among all
  int32_t leaf_ = -1;      // in one of the space's trees
  uint8_t tree_ = 0;       // in which
  bool isStale_ = false;   // it may have changed
  bool isBodyOld_ = true;  // a body may have come or gone
};

}  // namespace engine
