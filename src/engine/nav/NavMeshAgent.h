// Walks on the navigation mesh: give it a destination, and it moves its object there, around walls, closed doors and
// other agents.
//
//   agent->SetDestination(door);
//   if (agent->Corners().size() > 3) agent->SetStopped(true);      known at once
//
// Agents move after the components' updates. An agent whose object other code has moved goes on from there.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/base/Math.h"
#include "engine/object/Component.h"

namespace engine {

enum class ObstacleAvoidance : uint8_t { None, Low, Medium, Good, High };

class NavMeshAgent : public Described<NavMeshAgent, Component> {
 public:
  NavMeshAgent();
  ~NavMeshAgent() override;
  static void Describe(ClassBuilder<NavMeshAgent>& agent);

  float speed = 3.5f;  // metres a second
  float acceleration = 40;
  float angularSpeed = 720;  // degrees a second
  float stoppingDistance = 0.1f;
  float radius = 0.4f;  // kept free of other agents
  ObstacleAvoidance avoidance = ObstacleAvoidance::Medium;
  bool movesTransform = true;  // while this is off it stays where it is
  bool turnsTransform = true;  // it faces the way it goes

  // Plans the way inside the call, to the nearest point that can be reached. False when it isn't on the mesh or the
  // destination is too far from it; then the old way stays.
  bool SetDestination(const Vector3& destination);
  const std::vector<Vector3>& Corners() const { return corners_; }  // of the way as planned, from where it stood
  void SetStopped(bool stopped);                                    // keeps the way
  bool IsStopped() const { return stopped_; }
  float RemainingDistance() const { return remaining_; }  // 0 without a way
  const Vector3& Velocity() const { return velocity_; }
  bool IsOnMesh();
  // There, or to the mesh beside it, forgetting the way. False when there is none near by.
  bool Warp(const Vector3& point);

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class NavMeshAgents;
  struct Route;
  bool Plan();
  bool Locate();  // false when it stands beside the mesh
  void ForgetWay();

  std::unique_ptr<Route> route_;
  std::vector<Vector3> corners_;
  Vector3 velocity_, destination_, lastPosition_;
  float remaining_ = 0;
  bool stopped_ = false, hasWay_ = false;
  std::optional<Vector3> leapsFrom_;  // over a gap of the mesh, to where its way goes on
  float leapt_ = 0;                   // so much of that, 0..1
  int32_t place_ = -1;
};

}  // namespace engine
