// The messages by which movement components keep each other in step, and the rules that all of them go by.
//
//   MOVEMENT_INPUT    owner -> server      what it wants               when the server moves its entity
//   SYNC_TRANSFORM    owner -> server      where it is                 when the owner moves it itself
//                     server -> observers  where it is                 always; few bytes while it stands still
//   TELEPORT          server -> observers  where it has been put
//   STOP_MOVE         owner -> server      to forget the way it was going; with the time of a TELEPORT: it was heard
//   JUMP              owner -> server, server -> observers
//
// 2D entities use the same ids with shorter payloads. Every program has the same component on the same entity, so each
// knows which form to read. From the server the entity's object id comes first, and the network manager takes it off.
#pragma once

#include "entities/movement/EntityMovementInput.h"

namespace Kalvora {

// What a message may carry. Each kind fills what it has; in 2D there is no z and no angle.
struct MovementMessage {
  enum InputState inputState = InputState::None;
  enum MovementState movementState = MovementState::None;
  enum ExtraMovementState extraMovementState = ExtraMovementState::None;
  Vector3 position;
  float yRotation = 0;    // degrees about the vertical axis
  int64_t timestamp = 0;  // of the server's clock, when it was written
};

namespace EntityMovementFunctions {

// Beyond, single precision is coarser than a step, and counting cells and distances begins to overflow: entities would
// be stuck there.
bool IsInWorld(const Vector3& position);
// Whether this program works out the movement from what is wanted; elsewhere it follows messages.
bool CanPredictMovement(const IEntityMovement& movement);
// How the entity may carry itself while it moves like that.
ExtraMovementState ValidateExtraMovementState(const IEntityMovement& movement, MovementState movementState,
                                              ExtraMovementState extraMovementState);

// ---- sending. On the wrong side they do nothing.
void ClientSendMovementInput3D(const IEntityMovement& movement, InputState inputState, MovementState movementState,
                               ExtraMovementState extraMovementState, const Vector3& position,
                               const Quaternion& rotation);
// With the movement's own states.
void ClientSendMovementInput2D(const IEntityMovement& movement, const Vector2& position);
void ServerSendSyncTransform3D(const IEntityMovement& movement);
void ClientSendSyncTransform3D(const IEntityMovement& movement);
void ServerSendSyncTransform2D(const IEntityMovement& movement);
void ClientSendSyncTransform2D(const IEntityMovement& movement);
void ServerSendTeleport3D(const IEntityMovement& movement, const Vector3& position, const Quaternion& rotation,
                          int64_t timestamp);
void ServerSendTeleport2D(const IEntityMovement& movement, const Vector2& position, int64_t timestamp);
void ClientSendStopMove(const IEntityMovement& movement);
void ClientAnswerTeleport(const IEntityMovement& movement, int64_t timestamp);
void ServerSendJump(const IEntityMovement& movement);
void ClientSendJump(const IEntityMovement& movement);

// ---- reading. False for a message that is cut short or names a place that is none: it must not be used.
[[nodiscard]] bool ReadMovementInputMessage3D(ByteReader& reader, MovementMessage& message);
[[nodiscard]] bool ReadMovementInputMessage2D(ByteReader& reader, MovementMessage& message);
[[nodiscard]] bool ReadSyncTransformMessage3D(ByteReader& reader, MovementMessage& message);
[[nodiscard]] bool ReadSyncTransformMessage2D(ByteReader& reader, MovementMessage& message);
[[nodiscard]] bool ReadTeleportMessage3D(ByteReader& reader, MovementMessage& message);
[[nodiscard]] bool ReadTeleportMessage2D(ByteReader& reader, MovementMessage& message);
[[nodiscard]] bool ReadStopMoveMessage(ByteReader& reader, MovementMessage& message);
[[nodiscard]] bool ReadJumpMessage(ByteReader& reader, MovementMessage& message);

}  // namespace EntityMovementFunctions
}  // namespace Kalvora
