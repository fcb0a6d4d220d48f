#include "entities/movement/BaseEntityMovement.h"

#include <algorithm>

#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"
#include "world/player/BasePlayerCharacterEntity.h"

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
  if (!Enabled() || !SendsInputs() || !SpeaksForPlayer()) return Halt();  // disabled: the server knows that it stands
  if (!IsToldToRest()) {
    ClientSendStopMove(*this);
    oldInput_.reset();  // the server has forgotten it: the same way again is worth telling
  }
  Halt();
  SetInputPosition(*this, currentInput_, transform->Position());  // nor shall the server still send it there
}
bool BaseEntityMovement::IsToldToRest() const {
  const auto isHere = [&](const EntityMovementInput& input) {
    return Distance(input.position, transform->Position()) <= StoppingDistance();
  };
  return oldInput_ && isHere(*oldInput_) && (!currentInput_ || isHere(*currentInput_));
}
void BaseEntityMovement::SetExtraMovementState(enum ExtraMovementState extraMovementState) {
  if (CanSteer()) tempExtraMovementState_ = extraMovementState;
}

void BaseEntityMovement::Teleport(const Vector3& position, const Quaternion& rotation) {
  if (!IsServer())
    return engine::LogWarning(Class().name, "Teleport function shouldn't be called at client [" + Name() + "]");
  pendingTeleport_ = {.position = position,
                      .rotation = rotation,
                      .timestamp = std::max(Identity().Manager()->ServerTimestamp(), pendingTeleport_.timestamp + 1),
                      .isOpen = IsOwnerRemote()};
  SendTeleport();
  SetYRotation(rotation.EulerAngles().y);
  OnTeleport(position);
}
void BaseEntityMovement::SendTeleport() {
  pendingTeleport_.sentAt = engine::App::Current().time.fixedTime;
  if (Is2D()) ServerSendTeleport2D(*this, pendingTeleport_.position.XY(), pendingTeleport_.timestamp);
  else ServerSendTeleport3D(*this, pendingTeleport_.position, pendingTeleport_.rotation, pendingTeleport_.timestamp);
}
void BaseEntityMovement::AnswerTeleport() {
  if (!std::exchange(pendingTeleport_.isOpen, false)) return;
  ClientAnswerTeleport(*this, pendingTeleport_.timestamp);
  if (!IsServerAuthoritative()) ClientSendStopMove(*this);  // an earlier transform that comes late is older than this
}

void BaseEntityMovement::Arrive() {
  if (std::exchange(pendingTeleport_.wasHeld, false)) OnTeleport(pendingTeleport_.position);
}

// What was gathered and told on an earlier ride says nothing to the server now.
void BaseEntityMovement::OnSetOwnerClient(bool /*isOwnerClient*/) {
  oldInput_.reset();
  currentInput_.reset();
  seen_.reset();
  trail_.clear();
  sendingJump_ = false;
  if (!IsServer()) return;
  pendingTeleport_.isOpen = false;
  // Without an owner no message would ever say that it has stopped.
  if (OwnerConnection() == engine::NO_CONNECTION)
    movementState_ = movementState_ & (MovementState::IsGrounded | MovementState::IsUnderWater);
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

// ---------------------------------------------------------------- telling other programs

struct LastSendingFrame {
  int64_t number = -1;
  double beganAt = 0;  // real time
  bool isAfterStandstill = false;
};
// Whether this frame began long after the one before. In its fixed steps, what guests control is still where it was:
// it catches up after them. Never true in two frames in a row, or a slow host would send nothing.
static bool IsAfterStandstill() {
  constexpr double STANDSTILL = 1;  // seconds
  const engine::Time& time = engine::App::Current().time;
  auto& last = engine::App::Current().Shared<LastSendingFrame>();
  if (std::exchange(last.number, time.frameCount) != time.frameCount)
    last.isAfterStandstill =
        time.realTime - std::exchange(last.beganAt, time.realTime) > STANDSTILL && !last.isAfterStandstill;
  return last.isAfterStandstill;
}

void BaseEntityMovement::EntityFixedUpdate() {
  const double now = engine::App::Current().time.fixedTime;
  const auto isDue = [now](double& last, float interval) { return now - last > interval && (last = now, true); };
  // A server has nothing to say in most steps. It finds that out first, from what lies at hand.
  if (!pendingTeleport_.isOpen && now - lastServerSyncTransform_ <= serverSyncTransformInterval) return;
  if (IsServer()) {
    constexpr double TELL_AGAIN = 0.5;  // the owner's program may not have had the entity when it was told
    if (pendingTeleport_.isOpen && now - pendingTeleport_.sentAt > TELL_AGAIN) SendTeleport();
    if (IsAfterStandstill() || !isDue(lastServerSyncTransform_, serverSyncTransformInterval)) return;
    if (Is2D()) ServerSendSyncTransform2D(*this);
    else ServerSendSyncTransform3D(*this);
    if (std::exchange(sendingJump_, false)) ServerSendJump(*this);
    return;
  }
  Arrive();
  if (!IsOwnerClient() || !SpeaksForPlayer()) return;
  AnswerTeleport();
  if (IsServerAuthoritative()) {
    constexpr float TRAIL_INTERVAL = 0.1f;
    constexpr size_t TRAIL_LENGTH = 20;
    if (isDue(trailedAt_, TRAIL_INTERVAL)) trail_.push_front(transform->Position());
    if (trail_.size() > TRAIL_LENGTH) trail_.pop_back();
    SendInput(now);
  } else if (isDue(lastClientSyncTransform_, clientSyncTransformInterval)) {
    // It stood before it jumped, if only for a frame. Or the server would count several hops as one fall.
    const auto state = movementState_;
    if (sendingJump_) movementState_ = state | MovementState::IsGrounded;
    if (Is2D()) ClientSendSyncTransform2D(*this);
    else ClientSendSyncTransform3D(*this);
    movementState_ = state;
    if (std::exchange(sendingJump_, false)) ClientSendJump(*this);
  }
}

// The server takes what a player's program says to be about what carries its character: its own feet, or what it
// drives.
bool BaseEntityMovement::SpeaksForPlayer() const {
  const Ref<BasePlayerCharacterEntity> player = GameInstance::PlayingCharacterEntity();
  return !player || player->ActiveMovement() == static_cast<const IEntityMovementComponent*>(this);
}

void BaseEntityMovement::SendInput(double now) {
  if (!currentInput_ || now - lastClientSendInputs_ <= clientSendInputsInterval) return;
  InputState changes;
  const bool differs = DifferInputEnoughToSend(*this, oldInput_, currentInput_, changes);
  // Also tells when a character begins to crouch where it stands, and when its player lets go of the keys: it stops
  // right there.
  SetInputExtraMovementState(*this, currentInput_, tempExtraMovementState_);
  const auto goes = [](const EntityMovementInput& input) {
    return input.isKeyMovement && HasDirection(input.movementState);
  };
  const bool letsGo = oldInput_ && goes(*oldInput_) && !goes(*currentInput_);
  if (!differs && !letsGo && currentInput_->extraMovementState == oldInput_->extraMovementState) return;
  const bool jumpsElsewhere =
      Has(changes, InputState::IsJump) && oldInput_ && Distance(oldInput_->position, currentInput_->position) > BESIDE;
  if (letsGo || jumpsElsewhere) changes = changes | InputState::PositionChanged;
  // Where it stands already is no place to find a way to.
  if (Has(changes, InputState::PositionChanged) && WayTo(currentInput_->position).Magnitude() < StoppingDistance())
    changes = changes | InputState::IsKeyMovement;
  if (Is2D()) ClientSendMovementInput2D(*this, currentInput_->position.XY());
  else
    ClientSendMovementInput3D(*this, changes, currentInput_->movementState, currentInput_->extraMovementState,
                              currentInput_->position, currentInput_->rotation);
  lastClientSendInputs_ = now;
  // Keeps what the server was last told: a character that creeps or turns slowly changes too little from one message to
  // the next.
  if (!Has(changes, InputState::PositionChanged)) currentInput_->position = oldInput_->position;
  if (!Has(changes, InputState::RotationChanged)) currentInput_->rotation = oldInput_->rotation;
  oldInput_ = std::exchange(currentInput_, std::nullopt);
}

// ---------------------------------------------------------------- which messages count

// All messages of one frame bear the same time. Those that can't overtake each other may be as old as the last one.
bool BaseEntityMovement::IsNewer(int64_t timestamp, int64_t& accepted) const {
  if (timestamp <= accepted) return false;
  // Timestamps in the future, from a wrong clock or a forged packet, must not block the movement of later owners.
  accepted = IsServer() ? std::min(timestamp, Identity().Manager()->ServerTimestamp()) : timestamp;
  return true;
}

void BaseEntityMovement::Note(const MovementMessage& seen) {
  constexpr float STILL = 0.01f;
  if (seen_ && seen.timestamp <= seen_->timestamp) return;
  const bool hasMoved = !seen_ || seen_->hasMoved || Distance(seen_->position, seen.position) > STILL;
  const bool isGrounded = Has(seen.movementState, MovementState::IsGrounded);
  const bool stands = isGrounded && !HasDirection(seen.movementState);
  seen_ = {seen.position, seen.timestamp, isGrounded, stands, hasMoved, engine::App::Current().time.fixedTime};
}

bool BaseEntityMovement::HasPassed(const Vector3& position, float distance) const {
  return std::ranges::any_of(trail_, [&](const Vector3& each) { return Distance(each, position) < distance; });
}

void BaseEntityMovement::ForgetWhatItPassed() { trail_.assign(1, transform->Position()); }

bool BaseEntityMovement::StandsElsewhere(bool standsHere, bool isGoing) const {
  constexpr float THERE = 0.02f, BEHIND = 0.3f;
  constexpr double SILENCE = 0.3;  // seconds
  if (Distance(transform->Position(), seen_->position) <= (isGoing ? THERE : SAME_PLACE)) return false;
  if (!IsOwnerClient()) return seen_->stands;
  // While the connection stalls, it is unknown where the server's is by now.
  if (engine::App::Current().time.fixedTime - seen_->heardAt > SILENCE) return false;
  // The server's may want to go on: while it strikes, it can't follow its owner further.
  return standsHere && seen_->isGrounded && !HasPassed(seen_->position, BEHIND);  // or it is still on its way here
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
  const bool isOwner = IsOwnerClient();
  const bool isFar = IsFar(seen.position) && !(isOwner && HasPassed(seen.position, snapThreshold));
  if (!isOwner || IsServerAuthoritative()) Note(seen);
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
  if (target.timestamp <= pendingTeleport_.timestamp) {
    pendingTeleport_.isOpen |= target.timestamp == pendingTeleport_.timestamp;  // the answer hasn't reached it
    return;
  }
  const bool isNews = IsNotOlder(target.timestamp);  // or it has been seen there already
  pendingTeleport_ = {
      .position = target.position, .timestamp = target.timestamp, .isOpen = true, .wasHeld = isNews && !Enabled()};
  oldInput_.reset();
  currentInput_.reset();  // what was wanted there
  trail_.clear();
  if (!isNews) return;
  seen_.reset();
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
  if (!IsOwnerRemote() || pendingTeleport_.isOpen || !IsServerAuthoritative() || !Entity()->CanMove()) return;
  MovementMessage input;
  if (!(Is2D() ? ReadMovementInputMessage2D(data.reader, input) : ReadMovementInputMessage3D(data.reader, input)))
    return;
  if (!IsNotOlder(input.timestamp)) return;
  tempExtraMovementState_ = input.extraMovementState;
  ApplyInput(input);
  if (!Has(input.inputState, InputState::RotationChanged)) return;
  if (IsClient()) return TurnTo(input.yRotation, clientSendInputsInterval);  // a host sees it turn
  StopTurning();
  SetYRotation(input.yRotation);
}

void BaseEntityMovement::HandleSyncTransformAtServer(const MessageHandlerData& data) {
  if (!IsOwnerRemote() || pendingTeleport_.isOpen || IsServerAuthoritative()) return;
  MovementMessage seen;
  if (!(Is2D() ? ReadSyncTransformMessage2D(data.reader, seen) : ReadSyncTransformMessage3D(data.reader, seen))) return;
  if (!IsNewer(seen.timestamp, acceptedPositionTimestamp_)) return;
  if (IsClient()) Note(seen);
  SetYRotation(seen.yRotation);
  if (!IsClient() || IsFar(seen.position)) {
    if (Distance(seen.position, transform->Position()) > moveThreshold) Place(seen.position);
  } else if (WayTo(seen.position).Magnitude() > moveThreshold) {
    Follow(seen.position);  // a host sees it walk
  }
  movementState_ = seen.movementState;
  extraMovementState_ = seen.extraMovementState;
}

void BaseEntityMovement::HandleStopMoveAtServer(const MessageHandlerData& data) {
  MovementMessage stop;
  if (!IsOwnerRemote() || !ReadStopMoveMessage(data.reader, stop)) return;
  if (pendingTeleport_.isOpen) {
    pendingTeleport_.isOpen = stop.timestamp != pendingTeleport_.timestamp;
    return;
  }
  if (IsNotOlder(stop.timestamp) && IsServerAuthoritative()) Halt();
}

void BaseEntityMovement::HandleJumpAtServer(const MessageHandlerData& data) {
  MovementMessage jump;
  if (!IsOwnerRemote() || pendingTeleport_.isOpen || IsServerAuthoritative() || !ReadJumpMessage(data.reader, jump))
    return;
  if (IsNewer(jump.timestamp, acceptedJumpTimestamp_)) AcceptJump();
}

}  // namespace Kalvora
