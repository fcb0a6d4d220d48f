// What a physics library does for us: bodies that push each other. One implementation wraps Bullet, the other Box2D; no
// type of theirs gets out of these two files. Forces, drag and gravity are worked out before, alike for both
// (Dynamics.cpp).
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"

namespace engine {

struct BodyPart {
  Collider* collider;
  Shape shape;  // in the body's own space
  bool operator==(const BodyPart&) const = default;
};

struct Motion {
  Vector3 velocity, angularVelocity;  // degrees a second
  bool isAsleep = false;
};

// A body, or an obstacle that only moves when it is told to. Leaves the simulation when it is destroyed.
class SimulatedObject {
 public:
  virtual ~SimulatedObject() = default;
  virtual void Place(const Vector3& position, const Quaternion& rotation) = 0;
  virtual void GetPlace(Vector3& position, Quaternion& rotation) const = 0;
  virtual void SetMotion(const Motion& motion) = 0;
  virtual Motion GetMotion() const = 0;
  // For obstacles: goes there in the next step, and pushes what is in its way.
  virtual void MoveTo(const Vector3& position, const Quaternion& rotation, float seconds) = 0;
};

struct SimulatedContact {
  Collider *a, *b;
  Vector3 point, normal;  // from b to a
  Vector3 impulse;        // on a
};

class Simulation {
 public:
  virtual ~Simulation() = default;
  // At the place of the transform. The body is null for an obstacle.
  virtual std::unique_ptr<SimulatedObject> Add(const BaseRigidBody* body, std::span<const BodyPart> parts,
                                               const Transform& transform) = 0;
  virtual void Step(float seconds) = 0;
  virtual void AddContacts(std::vector<SimulatedContact>& contacts) const = 0;  // of the last step
};

std::unique_ptr<Simulation> MakeSimulation3D();
std::unique_ptr<Simulation> MakeSimulation2D();

}  // namespace engine
