// Moves the bodies of one space in each fixed step: by their velocity alone, or through a library where something may
// stop them.
//
// The library only knows what lies near a body that it moves. So a map full of walls and characters costs nothing until
// a stone is thrown, and then only where the stone flies.
#pragma once

#include <tuple>
#include <unordered_map>

#include "engine/physics/Physics.h"
#include "engine/physics/Simulation.h"

namespace engine {

class Dynamics {
 public:
  explicit Dynamics(PhysicsSpace& space) : space_(space) {}

  void Step(float seconds);
  void Forget(BaseRigidBody& body);
  void Forget(Collider& collider);

 private:
  using Settings = std::tuple<float, float, float, bool, bool>;
  struct Body {
    std::vector<BodyPart> parts;
    Settings settings;
    std::unique_ptr<SimulatedObject> object;
  };
  struct Obstacle {
    Collider* collider;
    uint32_t version;  // of the collider
    BodyPart part;
    std::unique_ptr<SimulatedObject> object;
    int stepsUnused = 0;
  };

  static void ApplyForces(BaseRigidBody& body, const Vector3& gravity, float seconds);
  static void Fly(BaseRigidBody& body, float seconds);
  static std::vector<BodyPart> PartsOf(const BaseRigidBody& body);
  bool Simulate(BaseRigidBody& body);  // false when nothing can stop it
  void UseObstaclesNear(const BaseRigidBody& body, float seconds);
  void MoveObstacles(float seconds);
  void WakeNear(const Bounds& bounds);
  void ReadBack(BaseRigidBody& body) const;
  void TellContacts() const;

  PhysicsSpace& space_;
  std::unique_ptr<Simulation> simulation_;  // made for the first body that needs it
  std::unordered_map<const BaseRigidBody*, Body> bodies_;
  std::vector<Obstacle> obstacles_;
  std::unordered_map<const Collider*, size_t> obstaclePlaces_;
};

}  // namespace engine
