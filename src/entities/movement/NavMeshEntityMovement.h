// Moves an entity on the scene's navigation mesh, as monsters go: it finds its way around walls and other agents, and
// never leaves the ground. It doesn't fall, jump or swim. A pressed key is a way to a point one step ahead.
#pragma once

#include "engine/nav/NavMeshAgent.h"
#include "engine/physics/PassableColliders.h"
#include "entities/movement/BaseEntityMovement.h"

namespace Kalvora {

class NavMeshEntityMovement : public Described<NavMeshEntityMovement, BaseEntityMovement> {
 public:
  static void Describe(ClassBuilder<NavMeshEntityMovement>& movement);

  // ---- set by the designer
  uint8_t maxPathsForKeyMovement = 1;  // a key leads around so many corners and no more; 0: around any
  engine::ObstacleAvoidance obstacleAvoidanceWhileMoving = engine::ObstacleAvoidance::Medium;
  engine::ObstacleAvoidance obstacleAvoidanceWhileStationary = engine::ObstacleAvoidance::None;

  float StoppingDistance() const override { return stoppingDistance_; }
  void KeyMovement(const Vector3& moveDirection, enum MovementState movementState) override;
  void PointClickMovement(const Vector3& position) override;
  void SetExtraMovementState(enum ExtraMovementState extraMovementState) override;
  void SetLookRotation(const Quaternion& rotation) override;
  Quaternion GetLookRotation() const override;
  bool FindGroundedPosition(const Vector3& fromPosition, float findDistance, Vector3& result) const override;

  void SetMovePaths(const Vector3& position, bool useKeyMovement);  // the way it had stays when no other leads there

  void EntityAwake() override;
  void EntityUpdate() override;

 protected:
  void ComponentOnEnable() override;
  void ComponentOnDisable() override;
  void Halt() override;
  void OnTeleport(const Vector3& position) override;
  void Place(const Vector3& position) override;
  void Follow(const Vector3& position) override { told_ = {position, false}; }
  void SetYRotation(float yRotation) override;
  void ApplyInput(const MovementMessage& input) override;

 private:
  bool IsUnderWay() const { return !agent_->IsStopped() && agent_->RemainingDistance() > agent_->stoppingDistance; }
  EntityMovementInput& Wish();  // for the server

  engine::NavMeshAgent* agent_ = nullptr;
  engine::PassableColliders passable_;  // while it rides: it isn't in its vehicle's way
  float stoppingDistance_ = 0;          // as the agent's template has it
  Vector3 destination_;                 // while it is under way

  struct Order {
    Vector3 position;
    bool isKeyMovement;
  };
  std::optional<Order> told_;  // by another program: one way is looked for in a frame, however many it asks for
};

}  // namespace Kalvora
