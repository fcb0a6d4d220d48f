#include "entities/movement/EntityMovementFunctions.h"

#include "engine/net/WorldNetworkManager.h"
#include "entities/BaseGameEntity.h"
#include "net/GameNetworkingConsts.h"

namespace Kalvora {

namespace {

using Consts = GameNetworkingConsts;

// ---------------------------------------------------------------- what travels
//
// Each payload stands once, as the list of its fields; the function that it is handed to writes or reads them.

//   state      1 byte each
//   position   3 floats, or x and y
//   angle      packed int, thousandths of a degree
//   timestamp  packed long, milliseconds

class Writing {
 public:
  explicit Writing(ByteWriter& writer) : writer_(writer) {}
  template <class State>
  void operator()(State state) {
    writer_.Write(state);
  }
  void Position3D(const Vector3& position) { writer_.Write(position); }
  void Position2D(const Vector3& position) { writer_.Write(position.XY()); }
  void Angle(float degrees) { writer_.WritePackedInt(engine::RoundToInt(degrees * 1000)); }
  void Timestamp(int64_t timestamp) { writer_.WritePackedLong(timestamp); }

 private:
  ByteWriter& writer_;
};

// For what is said over and over: the engine adds the time.
class WritingWithoutTime : public Writing {
 public:
  using Writing::Writing;
  void Timestamp(int64_t) {}
};

class Reading {
 public:
  explicit Reading(ByteReader& reader) : reader_(reader) {}
  template <class State>
  void operator()(State& state) {
    state = reader_.Read<State>();
  }
  void Position3D(Vector3& position) { position = reader_.ReadVector3(); }
  void Position2D(Vector3& position) { position = reader_.ReadVector2(); }
  void Angle(float& degrees) { degrees = static_cast<float>(reader_.ReadPackedInt()) * 0.001f; }
  void Timestamp(int64_t& timestamp) { timestamp = reader_.ReadPackedLong(); }

 private:
  ByteReader& reader_;
};

constexpr auto INPUT_3D = [](auto on, auto& message) {
  on(message.inputState);
  on(message.movementState);
  on(message.extraMovementState);
  if (Has(message.inputState, InputState::PositionChanged)) on.Position3D(message.position);
  if (Has(message.inputState, InputState::RotationChanged)) on.Angle(message.yRotation);
  on.Timestamp(message.timestamp);
};
constexpr auto TRANSFORM_3D = [](auto on, auto& message) {
  on(message.movementState);
  on(message.extraMovementState);
  on.Position3D(message.position);
  on.Angle(message.yRotation);
  on.Timestamp(message.timestamp);
};
constexpr auto TRANSFORM_2D = [](auto on, auto& message) {  // an input is the same
  on(message.movementState);
  on(message.extraMovementState);
  on.Position2D(message.position);
  on.Timestamp(message.timestamp);
};
constexpr auto TELEPORT_3D = [](auto on, auto& message) {
  on.Position3D(message.position);
  on.Angle(message.yRotation);
  on.Timestamp(message.timestamp);
};
constexpr auto TELEPORT_2D = [](auto on, auto& message) {
  on.Position2D(message.position);
  on.Timestamp(message.timestamp);
};
constexpr auto MOMENT = [](auto on, auto& message) { on.Timestamp(message.timestamp); };

// ---------------------------------------------------------------- both directions

template <class Payload>
void SendToServer(const IEntityMovement& movement, const engine::MessageType& type, const Payload& payload,
                  MovementMessage message) {
  const BaseGameEntity* entity = movement.Entity();
  if (!entity || !entity->IsOwnerClient()) return;
  engine::WorldNetworkManager& manager = *entity->Identity().Manager();
  if (!message.timestamp) message.timestamp = manager.ServerTimestamp();
  manager.client.Send(engine::SERVER_CONNECTION, type, [&](ByteWriter& writer) { payload(Writing(writer), message); });
}

template <class Payload>
void SendToObservers(const IEntityMovement& movement, const engine::MessageType& type, const Payload& payload,
                     MovementMessage message) {
  const BaseGameEntity* entity = movement.Entity();
  if (!entity || !entity->IsServer()) return;
  engine::WorldNetworkManager& manager = *entity->Identity().Manager();
  if (!message.timestamp) message.timestamp = manager.ServerTimestamp();
  manager.SendToObservers(entity->Identity(), type, [&](ByteWriter& writer) {
    writer.WritePackedUInt(entity->ObjectId());
    payload(Writing(writer), message);
  });
}

template <class Payload>
void RepeatToObservers(const IEntityMovement& movement, const engine::MessageType& type, const Payload& payload,
                       const MovementMessage& message) {
  const BaseGameEntity* entity = movement.Entity();
  if (!entity || !entity->IsServer()) return;
  engine::NetworkObject& object = entity->Identity();
  object.Manager()->RepeatToObservers(object, type,
                                      [&](ByteWriter& writer) { payload(WritingWithoutTime(writer), message); });
}

template <class Payload>
bool Read(ByteReader& reader, const Payload& payload, MovementMessage& message) {
  message = {};
  payload(Reading(reader), message);
  if (message.extraMovementState > ExtraMovementState::IsCrawling)
    message.extraMovementState = ExtraMovementState::None;
  return !reader.Failed() && EntityMovementFunctions::IsInWorld(message.position);
}

MovementMessage Where(const IEntityMovement& movement) {
  const BaseGameEntity* entity = movement.Entity();
  if (!entity) return {};
  return {.movementState = movement.MovementState(),
          .extraMovementState = movement.ExtraMovementState(),
          .position = entity->transform->Position(),
          .yRotation = entity->transform->EulerAngles().y};
}

}  // namespace

namespace EntityMovementFunctions {

void ClientSendMovementInput3D(const IEntityMovement& movement, InputState inputState, MovementState movementState,
                               ExtraMovementState extraMovementState, const Vector3& position,
                               const Quaternion& rotation) {
  SendToServer(movement, Consts::MOVEMENT_INPUT, INPUT_3D,
               {.inputState = inputState,
                .movementState = movementState,
                .extraMovementState = extraMovementState,
                .position = position,
                .yRotation = rotation.EulerAngles().y});
}
bool ReadMovementInputMessage3D(ByteReader& reader, MovementMessage& message) {
  return Read(reader, INPUT_3D, message);
}

void ClientSendMovementInput2D(const IEntityMovement& movement, const Vector2& position) {
  SendToServer(movement, Consts::MOVEMENT_INPUT, TRANSFORM_2D,
               {.movementState = movement.MovementState(),
                .extraMovementState = movement.ExtraMovementState(),
                .position = position});
}
bool ReadMovementInputMessage2D(ByteReader& reader, MovementMessage& message) {
  return Read(reader, TRANSFORM_2D, message);
}

void ServerSendSyncTransform3D(const IEntityMovement& movement) {
  RepeatToObservers(movement, Consts::SYNC_TRANSFORM, TRANSFORM_3D, Where(movement));
}
void ClientSendSyncTransform3D(const IEntityMovement& movement) {
  SendToServer(movement, Consts::SYNC_TRANSFORM, TRANSFORM_3D, Where(movement));
}
bool ReadSyncTransformMessage3D(ByteReader& reader, MovementMessage& message) {
  return Read(reader, TRANSFORM_3D, message);
}

void ServerSendSyncTransform2D(const IEntityMovement& movement) {
  RepeatToObservers(movement, Consts::SYNC_TRANSFORM, TRANSFORM_2D, Where(movement));
}
void ClientSendSyncTransform2D(const IEntityMovement& movement) {
  SendToServer(movement, Consts::SYNC_TRANSFORM, TRANSFORM_2D, Where(movement));
}
bool ReadSyncTransformMessage2D(ByteReader& reader, MovementMessage& message) {
  return Read(reader, TRANSFORM_2D, message);
}

void ServerSendTeleport3D(const IEntityMovement& movement, const Vector3& position, const Quaternion& rotation,
                          int64_t timestamp) {
  SendToObservers(movement, Consts::TELEPORT, TELEPORT_3D,
                  {.position = position, .yRotation = rotation.EulerAngles().y, .timestamp = timestamp});
}
bool ReadTeleportMessage3D(ByteReader& reader, MovementMessage& message) { return Read(reader, TELEPORT_3D, message); }

void ServerSendTeleport2D(const IEntityMovement& movement, const Vector2& position, int64_t timestamp) {
  SendToObservers(movement, Consts::TELEPORT, TELEPORT_2D, {.position = position, .timestamp = timestamp});
}
bool ReadTeleportMessage2D(ByteReader& reader, MovementMessage& message) { return Read(reader, TELEPORT_2D, message); }

void ClientSendStopMove(const IEntityMovement& movement) { SendToServer(movement, Consts::STOP_MOVE, MOMENT, {}); }
void ClientAnswerTeleport(const IEntityMovement& movement, int64_t timestamp) {
  SendToServer(movement, Consts::STOP_MOVE, MOMENT, {.timestamp = timestamp});
}
bool ReadStopMoveMessage(ByteReader& reader, MovementMessage& message) { return Read(reader, MOMENT, message); }

void ClientSendJump(const IEntityMovement& movement) { SendToServer(movement, Consts::JUMP, MOMENT, {}); }
void ServerSendJump(const IEntityMovement& movement) { SendToObservers(movement, Consts::JUMP_OF_OTHERS, MOMENT, {}); }
bool ReadJumpMessage(ByteReader& reader, MovementMessage& message) { return Read(reader, MOMENT, message); }

// ---------------------------------------------------------------- rules

bool IsInWorld(const Vector3& position) {
  constexpr float END = 1'000'000;
  return position.IsFinite() && std::max({std::abs(position.x), std::abs(position.y), std::abs(position.z)}) < END;
}
bool CanPredictMovement(const IEntityMovement& movement) {
  const BaseGameEntity* entity = movement.Entity();
  return entity && (entity->IsOwnerClient() ||
                    (entity->IsServer() && entity->movementSecure == MovementSecure::ServerAuthoritative));
}

ExtraMovementState ValidateExtraMovementState(const IEntityMovement& movement, MovementState movementState,
                                              ExtraMovementState extraMovementState) {
  const BaseGameEntity& entity = *movement.Entity();
  const auto moves = [&](MovementState flag) { return Has(movementState, flag); };
  const auto maySprint = [&] {
    return entity.CanSprint() &&
           (entity.canSideSprint || !(moves(MovementState::Left) || moves(MovementState::Right))) &&
           (entity.canBackwardSprint || !moves(MovementState::Backward));
  };
  bool may = true;
  if (moves(MovementState::IsUnderWater)) may = false;
  else if (extraMovementState == ExtraMovementState::IsCrawling) may = entity.CanCrawl();
  else if (extraMovementState == ExtraMovementState::IsCrouching) may = entity.CanCrouch();
  else if (extraMovementState == ExtraMovementState::IsSprinting) may = maySprint();
  return may ? extraMovementState : ExtraMovementState::None;
}

}  // namespace EntityMovementFunctions
}  // namespace Kalvora
