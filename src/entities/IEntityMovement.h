// How anything in the world is steered, turned and sent elsewhere. Every entity answers it, whether it can move or not:
// it hands the wishes on to its movement component, or, while it rides, to that of its vehicle.
#pragma once

#include "core/MovementState.h"
#include "engine/net/Messages.h"
#include "entities/EntityComponent.h"

namespace Kalvora {

// Which program moves a player's entity: the owner's client, which reports the position, or the server, from the
// owner's input.
enum class MovementSecure : int32_t { NotSecure, ServerAuthoritative };

class IEntityMovement {
 public:
  virtual ~IEntityMovement() = default;
  virtual BaseGameEntity* Entity() const = 0;
  virtual float StoppingDistance() const = 0;  // so near counts as arrived
  virtual enum MovementState MovementState() const = 0;
  virtual enum ExtraMovementState ExtraMovementState() const = 0;
  virtual void StopMove() = 0;
  virtual void KeyMovement(const Vector3& moveDirection, enum MovementState movementState) = 0;
  virtual void PointClickMovement(const Vector3& position) = 0;
  virtual void SetExtraMovementState(enum ExtraMovementState extraMovementState) = 0;
  virtual void SetLookRotation(const Quaternion& rotation) = 0;
  virtual Quaternion GetLookRotation() const = 0;
  virtual void Teleport(const Vector3& position, const Quaternion& rotation) = 0;
  // The ground below a point, or the point itself and false.
  virtual bool FindGroundedPosition(const Vector3& fromPosition, float findDistance, Vector3& result) const = 0;
};

// A component that moves its entity. Its messages come from the network manager, the reader standing behind the
// object's id.
class IEntityMovementComponent : public virtual IEntityMovement, public virtual IGameEntityComponent {
 public:
  virtual void HandleSyncTransformAtClient(const engine::MessageHandlerData& data) = 0;
  virtual void HandleTeleportAtClient(const engine::MessageHandlerData& data) = 0;
  virtual void HandleJumpAtClient(const engine::MessageHandlerData& data) = 0;
  virtual void HandleMovementInputAtServer(const engine::MessageHandlerData& data) = 0;
  virtual void HandleSyncTransformAtServer(const engine::MessageHandlerData& data) = 0;
  virtual void HandleStopMoveAtServer(const engine::MessageHandlerData& data) = 0;
  virtual void HandleJumpAtServer(const engine::MessageHandlerData& data) = 0;
};

}  // namespace Kalvora
