#include "entities/movement/BaseEntityMovement.h"

#include "engine/base/Log.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"

namespace Kalvora {

using namespace EntityMovementFunctions;
using namespace EntityMovementInputExtension;
using engine::MessageHandlerData;

void BaseEntityMovement::Describe(ClassBuilder<BaseEntityMovement>& movement) {
  movement.Fields<&BaseEntityMovement::moveThreshold, &BaseEntityMovement::snapThreshold,
                  &BaseEntityMovement::clientSyncTransformInterval, &BaseEntityMovement::clientSendInputsInterval,
                  &BaseEntityMovement::serverSyncTransformInterval>();
}

void BaseEntityMovement::StopMove() {
  if (IsServerAuthoritative()) ClientSendStopMove(*this);
  oldInput_.reset();  // the server has forgotten it: the same way again is worth telling
  Halt();
}
void BaseEntityMovement::SetExtraMovementState(enum ExtraMovementState extraMovementState) {
  if (CanSteer()) tempExtraMovementState_ = extraMovementState;
}

void BaseEntityMovement::Teleport(const Vector3& position, const Quaternion& rotation) {
  if (!IsServer())
    return engine::LogWarning(Class().name, "Teleport function shouldn't be called at client [" + Name() + "]");
  if (Is2D()) ServerSendTeleport2D(*this, position.XY());
  else ServerSendTeleport3D(*this, position, rotation);
  SetYRotation(rotation.EulerAngles().y);
  OnTeleport(position);
  constexpr int64_t LONGEST_WAIT_MS = 2000;
  if (OwnerConnection() != engine::NO_CONNECTION)
    teleported_ = {position, Identity().Manager()->ServerTimestamp() + LONGEST_WAIT_MS};
}

// What was gathered and told on an earlier ride says nothing to the server now.
void BaseEntityMovement::OnSetOwnerClient(bool /*isOwnerClient*/) {
  oldInput_.reset();
  currentInput_.reset();
  sendingJump_ = false;
}

// ---------------------------------------------------------------- turning

void BaseEntityMovement::TurnTo(float yRotation, float seconds) {
  targetYRotation_ = yRotation;
  yRotateLerpTime_ = 0;
  yRotateLerpDuration_ = seconds;
}
float BaseEntityMovement::Turn(float yRotation, float deltaTime) {
  if (!targetYRotation_) return yRotation;
  yRotateLerpTime_ += deltaTime;
  const float part = yRotateLerpTime_ < yRotateLerpDuration_ ? yRotateLerpTime_ / yRotateLerpDuration_ : 1;
  const float turned = engine::LerpAngle(yRotation, *targetYRotation_, part);
  if (part >= 1) targetYRotation_.reset();
  return turned;
}

// ---------------------------------------------------------------- telling others

void BaseEntityMovement::EntityFixedUpdate() {
  const double now = engine::App::Current().time.fixedTime;
  const auto isDue = [now](double& last, float interval) { return now - last > interval && (last = now, true); };
  if (IsServer()) {
    if (!isDue(lastServerSyncTransform_, serverSyncTransformInterval)) return;
    if (Is2D()) ServerSendSyncTransform2D(*this);
    else ServerSendSyncTransform3D(*this);
    if (std::exchange(sendingJump_, false)) ServerSendJump(*this);
  } else if (!IsOwnerClient()) {
    return;
  } else if (IsServerAuthoritative()) {
    SendInput(now);
  } else if (isDue(lastClientSyncTransform_, clientSyncTransformInterval)) {
    if (Is2D()) ClientSendSyncTransform2D(*this);
    else ClientSendSyncTransform3D(*this);
    if (std::exchange(sendingJump_, false)) ClientSendJump(*this);
  }
}

void BaseEntityMovement::SendInput(double now) {
  if (!currentInput_ || now - lastClientSendInputs_ <= clientSendInputsInterval) return;
  InputState changes;
  const bool differs = DifferInputEnoughToSend(*this, oldInput_, currentInput_, changes);
  // Who begins to crouch where it stands is seen to do so, too.
  SetInputExtraMovementState(*this, currentInput_, tempExtraMovementState_);
  if (!differs && currentInput_->extraMovementState == oldInput_->extraMovementState) return;
  if (Is2D()) ClientSendMovementInput2D(*this, currentInput_->position.XY());
  else
    ClientSendMovementInput3D(*this, changes, currentInput_->movementState, currentInput_->extraMovementState,
                              currentInput_->position, currentInput_->rotation);
  lastClientSendInputs_ = now;
  oldInput_ = std::exchange(currentInput_, std::nullopt);
}

// ---------------------------------------------------------------- who is believed

// All messages of one frame bear the same time. Those that can't overtake each other may be as old as the last one.
bool BaseEntityMovement::IsNewer(int64_t timestamp, int64_t& accepted) const {
  if (timestamp <= accepted) return false;
  // An owner whose clock runs ahead, or who says so, must not silence those who steer this after it.
  accepted = IsServer() ? std::min(timestamp, Identity().Manager()->ServerTimestamp()) : timestamp;
  return true;
}

// What its owner has sent before it learnt of a teleport would take it back.
bool BaseEntityMovement::IsFromBeforeTeleport(const Vector3& position) {
  if (!teleported_) return false;
  if (Distance(position, teleported_->position) >= snapThreshold &&
      Identity().Manager()->ServerTimestamp() < teleported_->until)
    return true;
  teleported_.reset();
  return false;
}

bool BaseEntityMovement::IsFar(const Vector3& position) const {
  const Vector3& here = transform->Position();
  return (Is2D() ? Distance(here.XY(), position.XY()) : Distance(here, position)) >= snapThreshold;
}
Vector3 BaseEntityMovement::WayTo(const Vector3& position) const {
  Vector3 way = position - transform->Position();
  if (Is2D()) way.z = 0;
  else if (!Has(movementState_, MovementState::IsUnderWater)) way.y = 0;
  return way;
}

// ---------------------------------------------------------------- at a client

void BaseEntityMovement::HandleSyncTransformAtClient(const MessageHandlerData& data) {
  MovementMessage seen;
  if (IsServer() ||
      !(Is2D() ? ReadSyncTransformMessage2D(data.reader, seen) : ReadSyncTransformMessage3D(data.reader, seen)))
    return;
  if (seen.timestamp <= acceptedPositionTimestamp_) return;
  const bool isFar = IsFar(seen.position);
  const bool isOwner = IsOwnerClient();
  if (isOwner && !isFar) return;
  // An owner that doesn't go there doesn't count it either: a teleport that comes late is still to be obeyed.
  if (!isOwner || IsServerAuthoritative()) {
    acceptedPositionTimestamp_ = seen.timestamp;
    if (isFar) {
      SetYRotation(seen.yRotation);
      Place(seen.position);
    } else {
      TurnTo(seen.yRotation, serverSyncTransformInterval);
      if (WayTo(seen.position).Magnitude() > moveThreshold) Follow(seen.position);
    }
  }
  movementState_ = seen.movementState;
  extraMovementState_ = seen.extraMovementState;
}

void BaseEntityMovement::HandleTeleportAtClient(const MessageHandlerData& data) {
  MovementMessage target;
  if (IsServer() || !(Is2D() ? ReadTeleportMessage2D(data.reader, target) : ReadTeleportMessage3D(data.reader, target)))
    return;
  if (!IsNotOlder(target.timestamp)) return;
  StopTurning();
  SetYRotation(target.yRotation);
  OnTeleport(target.position);
}

void BaseEntityMovement::HandleJumpAtClient(const MessageHandlerData& data) {
  MovementMessage jump;
  if (IsServer() || IsOwnerClient() || !ReadJumpMessage(data.reader, jump)) return;
  if (IsNewer(jump.timestamp, acceptedJumpTimestamp_)) AcceptJump();
}

// ---------------------------------------------------------------- at the server

void BaseEntityMovement::HandleMovementInputAtServer(const MessageHandlerData& data) {
  if (!IsServer() || IsOwnerClient() || !IsServerAuthoritative() || !Entity()->CanMove()) return;
  MovementMessage input;
  if (!(Is2D() ? ReadMovementInputMessage2D(data.reader, input) : ReadMovementInputMessage3D(data.reader, input)))
    return;
  if (!IsNotOlder(input.timestamp)) return;
  if (Has(input.inputState, InputState::IsKeyMovement | InputState::PositionChanged) &&
      IsFromBeforeTeleport(input.position))
    return;
  tempExtraMovementState_ = input.extraMovementState;
  ApplyInput(input);
  if (!Has(input.inputState, InputState::RotationChanged)) return;
  if (IsClient()) return TurnTo(input.yRotation, clientSendInputsInterval);  // somebody is looking
  StopTurning();
  SetYRotation(input.yRotation);
}

void BaseEntityMovement::HandleSyncTransformAtServer(const MessageHandlerData& data) {
  if (!IsServer() || IsOwnerClient() || IsServerAuthoritative()) return;
  MovementMessage seen;
  if (!(Is2D() ? ReadSyncTransformMessage2D(data.reader, seen) : ReadSyncTransformMessage3D(data.reader, seen))) return;
  if (IsFromBeforeTeleport(seen.position) || !IsNewer(seen.timestamp, acceptedPositionTimestamp_)) return;
  SetYRotation(seen.yRotation);
  const bool isFar = IsFar(seen.position);
  if (isFar || WayTo(seen.position).Magnitude() > moveThreshold) {
    if (IsClient() && !isFar) Follow(seen.position);  // somebody is looking
    else Place(seen.position);
  }
  movementState_ = seen.movementState;
  extraMovementState_ = seen.extraMovementState;
}

void BaseEntityMovement::HandleStopMoveAtServer(const MessageHandlerData& data) {
  MovementMessage stop;
  if (!IsServer() || IsOwnerClient() || !IsServerAuthoritative() || !ReadStopMoveMessage(data.reader, stop)) return;
  if (IsNotOlder(stop.timestamp)) Halt();
}

void BaseEntityMovement::HandleJumpAtServer(const MessageHandlerData& data) {
  MovementMessage jump;
  if (!IsServer() || IsOwnerClient() || IsServerAuthoritative() || !ReadJumpMessage(data.reader, jump)) return;
  if (IsNewer(jump.timestamp, acceptedJumpTimestamp_)) AcceptJump();
}

}  // namespace Kalvora
