// What all movement components share: when they send their state, and which program is authoritative.
//
//                  NotSecure                      ServerAuthoritative
//   authority      its owner                      the server
//   owner client   moves, sends its position      client-side prediction: moves at once, sends its input;
//                                                 server reconciliation: corrected when it is far off
//   server         accepts that position          moves by the owner's input
//   other clients  interpolate                    the same
//
// A subclass moves its entity in EntityUpdate or EntityFixedUpdate (calling this one) and does the steps at the end of
// the class. In fields that end in _ it leaves what it has decided: the states that are reported, the wishes gathered
// for the server.
#pragma once

#include <deque>

#include "entities/BaseGameEntity.h"
#include "entities/movement/EntityMovementFunctions.h"

namespace Kalvora {

class BaseEntityMovement : public Described<BaseEntityMovement, BaseNetworkedGameEntityComponent<BaseGameEntity>>,
                           public virtual IEntityMovementComponent {
 public:
  static void Describe(ClassBuilder<BaseEntityMovement>& movement);

  // ---- set by the designer
  float moveThreshold = 0.01f;  // a received position must be farther away than this to be followed,
  float snapThreshold = 5;      // and nearer than this: from there on it is jumped to
  // Seconds.
  float clientSyncTransformInterval = 0.05f, clientSendInputsInterval = 0.05f, serverSyncTransformInterval = 0.05f;

  BaseGameEntity* Entity() const final { return EntityPart::Entity(); }
  enum MovementState MovementState() const final { return movementState_; }
  enum ExtraMovementState ExtraMovementState() const final { return extraMovementState_; }
  void StopMove() override;
  void SetExtraMovementState(enum ExtraMovementState extraMovementState) override;
  void Teleport(const Vector3& position, const Quaternion& rotation) override;  // server

  void EntityFixedUpdate() override;  // sends what is due

  void HandleSyncTransformAtClient(const engine::MessageHandlerData& data) final;
  void HandleTeleportAtClient(const engine::MessageHandlerData& data) final;
  void HandleJumpAtClient(const engine::MessageHandlerData& data) final;
  void HandleMovementInputAtServer(const engine::MessageHandlerData& data) final;
  void HandleSyncTransformAtServer(const engine::MessageHandlerData& data) final;
  void HandleStopMoveAtServer(const engine::MessageHandlerData& data) final;
  void HandleJumpAtServer(const engine::MessageHandlerData& data) final;

 protected:
  // Whether it obeys what is wanted here and now.
  bool CanSteer() const { return Entity()->CanMove() && EntityMovementFunctions::CanPredictMovement(*this); }
  bool IsServerAuthoritative() const { return Entity()->movementSecure == MovementSecure::ServerAuthoritative; }

  // Whether what is wanted here is gathered in currentInput_, for the server.
  bool SendsInputs() const { return IsServerAuthoritative() && IsOwnerClient() && !IsServer(); }
  static constexpr auto WISHES = ALL_DIRECTIONS | MovementState::IsJump;  // the rest it finds out by itself

  // From where it stands, on the plane that it moves on: height counts only for swimmers.
  Vector3 WayTo(const Vector3& position) const;
  // Whether it has arrived with this distance left. No movement ends exactly on a point, so a stopping distance of 0
  // counts as a little more. Where another program has it (isSeenThere), it comes nearer than to its own goals.
  bool HasArrived(float distance, bool isSeenThere) const {
    return distance < NearEnough(StoppingDistance(), isSeenThere);
  }
  static float NearEnough(float stoppingDistance, bool isSeenThere) {
    constexpr float AS_GOOD_AS_THERE = 0.01f;
    return std::clamp(stoppingDistance, AS_GOOD_AS_THERE, isSeenThere ? BESIDE : INFINITY);
  }
  static constexpr float BESIDE = 0.1f;
  // For those that a key sends to a point: so far ahead that it doesn't count as there.
  Vector3 PointAhead(const Vector3& moveDirection) const {
    constexpr float STEP = 0.3f;
    return transform->Position() +
           moveDirection * std::max(1.0f, (StoppingDistance() + STEP) / moveDirection.Magnitude());
  }

  // Turning to a received angle over some time.
  bool IsTurning() const { return targetYRotation_.has_value(); }
  void TurnTo(float yRotation, float seconds);
  void StopTurning() { targetYRotation_.reset(); }
  float Turn(float yRotation, float deltaTime);  // from this angle: the next one

  enum MovementState movementState_ = MovementState::None;  // reported
  enum ExtraMovementState extraMovementState_ = ExtraMovementState::None;
  enum ExtraMovementState tempExtraMovementState_ = ExtraMovementState::None;  // wanted
  std::optional<EntityMovementInput> currentInput_;  // for the server, since the last one sent
  bool sendingJump_ = false;                         // a jump to tell with the next transform

  // Where the deciding program had it last; none when this program decides.
  struct Sighting {
    Vector3 position;
    int64_t timestamp;
    bool isGrounded, stands;
    bool hasMoved;   // since GivesWay last looked
    double heardAt;  // fixed time
  };
  std::optional<Sighting> seen_;

  // Whether its owner's program has had it there lately: the server may be behind by what a lost message takes.
  bool HasPassed(const Vector3& position, float distance) const;
  void ForgetWhatItPassed();  // but for where it stands: it was put right
  // Both programs have it standing, though not in the same place. Once it goes, it goes all the way.
  bool StandsElsewhere(bool standsHere, bool isGoing) const;
  static constexpr float SAME_PLACE = 0.15f;  // metres between two programs that no player notices
  void Arrive();                              // where it was put while a seat held it

  void OnSetOwnerClient(bool isOwnerClient) override;

  // ---- for subclasses
  virtual bool Is2D() const { return false; }            // which payloads it uses
  virtual void Halt() = 0;                               // gives up the way it was going
  virtual void OnTeleport(const Vector3& position) = 0;  // there at once, with nothing left of how it moved before
  virtual void Place(const Vector3& position) = 0;       // there at once, and on as before
  virtual void Follow(const Vector3& position) = 0;  // interpolation: walks straight to the newest received position
  virtual void SetYRotation(float /*yRotation*/) {}  // faces there at once
  // What its owner wants, at the server. Without PositionChanged it stays on its way. Gait and angle are taken care of.
  virtual void ApplyInput(const MovementMessage& input) = 0;
  virtual void AcceptJump() {}  // jumps, for it has jumped elsewhere

 private:
  bool IsNewer(int64_t timestamp, int64_t& accepted) const;
  bool IsNotOlder(int64_t timestamp) {
    return timestamp == acceptedPositionTimestamp_ || IsNewer(timestamp, acceptedPositionTimestamp_);
  }
  bool IsFar(const Vector3& position) const;  // too far to walk there
  void Note(const MovementMessage& seen);
  bool SpeaksForPlayer() const;
  void SendTeleport();
  void AnswerTeleport();
  bool IsToldToRest() const;
  void SendInput(double now);

  int64_t acceptedPositionTimestamp_ = -1, acceptedJumpTimestamp_ = -1;
  double lastServerSyncTransform_ = 0, lastClientSyncTransform_ = 0, lastClientSendInputs_ = 0;  // fixed time
  std::optional<EntityMovementInput> oldInput_;                                                  // the last one sent

  std::optional<float> targetYRotation_;
  float yRotateLerpTime_ = 0, yRotateLerpDuration_ = 0;

  // Where the server has put it last. The owner's program answers with the same time; all that it says before that is
  // about another place.
  struct PendingTeleport {
    Vector3 position;
    Quaternion rotation;
    int64_t timestamp = 0;
    bool isOpen = false;   // not answered yet
    bool wasHeld = false;  // by a seat that its program hadn't left when it heard of it
    double sentAt = 0;     // fixed time
  };
  PendingTeleport pendingTeleport_;
  std::deque<Vector3> trail_;  // of its owner's program, the newest first
  double trailedAt_ = 0;       // fixed time
};

}  // namespace Kalvora
