// Makes an object, with all colliders on it and below it, move as one.
//
//   "RigidBody": { "mass": 3, "drag": 0.5 }
//
// A kinematic body goes where its velocity or its owner takes it, and nothing stops it. Any other is moved by forces
// and stopped by what it meets; its owner may still place it. All values may be changed at any time and count from the
// next fixed step on.
#pragma once

#include "engine/object/Component.h"
#include "engine/object/Event.h"

namespace engine {

class Collider;
class PhysicsSpace;

struct BodyContact {
  Collider& other;
  Vector3 point, normal;  // the normal points to this body
  Vector3 impulse;        // its whole push in this step
};

class BaseRigidBody : public Described<BaseRigidBody, Component> {
 public:
  static void Describe(ClassBuilder<BaseRigidBody>& body);

  float mass = 1;
  float drag = 0, angularDrag = 0.05f;  // the part of its speed that it loses in a second
  bool useGravity = true;
  float gravityScale = 1;
  bool isKinematic = false;
  bool freezePosition = false, freezeRotation = false;
  float friction = 0.6f, bounciness = 0;

  Vector3 velocity;         // units a second
  Vector3 angularVelocity;  // degrees a second, about each axis

  void AddForce(const Vector3& force) { force_ += force; }  // in the next step
  void AddImpulse(const Vector3& impulse) { velocity += impulse / std::max(mass, MIN_MASS); }

  // A carried one only goes where its object does, so that triggers notice it there. A village has tens of thousands:
  // one for each wall, which no step looks at.
  void SetCarried(bool carried);

  // It rests until it gets a velocity or a force, or something touches it.
  void Sleep();
  bool IsSleeping() const { return isAsleep_; }

  // In each step, for each collider that stops it.
  Event<const BodyContact&> onContact;

  virtual bool Is2D() const = 0;

 private:
  friend class Dynamics;
  friend class PhysicsSpace;
  void Awake() final;
  void OnEnable() final;
  void OnDisable() final;
  void OnDestroy() final;
  void OnTransformMoved() final { isPlaced_ = true; }
  void TellColliders();  // that they have a body now, or none any more

  static constexpr float MIN_MASS = 1e-3f;

  PhysicsSpace* space_ = nullptr;     // while it is enabled
  std::vector<Collider*> colliders_;  // those that are enabled
  Vector3 force_;
  bool isAsleep_ = false;
  bool isPlaced_ = true;  // moved by other code since the last step
  bool isCarried_ = false;
};

class RigidBody : public Described<RigidBody, BaseRigidBody> {
 public:
  bool Is2D() const override { return false; }
};

class RigidBody2D : public Described<RigidBody2D, BaseRigidBody> {
 public:
  bool Is2D() const override { return true; }
};

}  // namespace engine
