#include "core/GameplayUtils.h"
#include "entities/BaseGameEntity.h"

namespace Kalvora {

IEntityMovementComponent* BaseGameEntity::ActiveMovement() const { return Carrier().movement_; }
engine::Transform& BaseGameEntity::MovementTransform() const { return *Carrier().transform; }

GameObject& BaseGameEntity::CameraTarget() const {
  constexpr int MAX_DEPTH = 8;  // a client may be told, or believe for a moment, that two ride in each other
  const BaseGameEntity* seen = this;
  for (int depth = 0; depth < MAX_DEPTH; ++depth) {
    const IVehicleEntity* vehicle = seen->PassengingVehicleEntity();
    if (!vehicle || seen->PassengingVehicleSeat().cameraTarget == VehicleSeatCameraTarget::Passenger) break;
    seen = vehicle->Entity();
  }
  return seen->cameraTargetTransform ? *seen->cameraTargetTransform : *seen->gameObject;
}

// ---------------------------------------------------------------- handed on

float BaseGameEntity::StoppingDistance() const {
  const IEntityMovementComponent* movement = ActiveMovement();
  return movement ? movement->StoppingDistance() : 0.1f;
}
enum MovementState BaseGameEntity::MovementState() const {
  const IEntityMovementComponent* movement = ActiveMovement();
  return movement ? movement->MovementState() : MovementState::IsGrounded;
}
enum ExtraMovementState BaseGameEntity::ExtraMovementState() const {
  const IEntityMovementComponent* movement = ActiveMovement();
  return movement ? movement->ExtraMovementState() : ExtraMovementState::None;
}
void BaseGameEntity::StopMove() {
  if (auto* movement = ActiveMovement()) movement->StopMove();
}
void BaseGameEntity::KeyMovement(const Vector3& moveDirection, enum MovementState movementState) {
  if (auto* movement = ActiveMovement()) movement->KeyMovement(moveDirection, movementState);
}
void BaseGameEntity::PointClickMovement(const Vector3& position) {
  if (auto* movement = ActiveMovement()) movement->PointClickMovement(position);
}
void BaseGameEntity::SetExtraMovementState(enum ExtraMovementState extraMovementState) {
  if (auto* movement = ActiveMovement()) movement->SetExtraMovementState(extraMovementState);
}
void BaseGameEntity::SetLookRotation(const Quaternion& rotation) {
  if (auto* movement = ActiveMovement()) movement->SetLookRotation(rotation);
}
Quaternion BaseGameEntity::GetLookRotation() const {
  const IEntityMovementComponent* movement = ActiveMovement();
  return movement ? movement->GetLookRotation() : Quaternion{};
}
bool BaseGameEntity::FindGroundedPosition(const Vector3& fromPosition, float findDistance, Vector3& result) const {
  result = transform->Position();
  const IEntityMovementComponent* movement = ActiveMovement();
  return !movement || movement->FindGroundedPosition(fromPosition, findDistance, result);
}

void BaseGameEntity::EnableMovement(bool enabled) {
  if (!movement_ || movement_->Enabled() == enabled) return;
  if (!enabled) movement_->StopMove();
  movement_->SetEnabled(enabled);
}

// ---------------------------------------------------------------- elsewhere at once

void BaseGameEntity::Teleport(const Vector3& position, const Quaternion& rotation) {
  if (PassengingVehicleSeatIndex() != 0) ExitVehicle();  // only a driver takes the passengers along
  IEntityMovementComponent* movement = ActiveMovement();
  if (!movement) {
    teleporting_ = {position, rotation};
    return;
  }
  Vector3 grounded;
  const Vector3 target = FindGroundedPosition(position, GROUND_DETECTION_DISTANCE, grounded) ? grounded : position;
  OnTeleport(target, rotation);
  if (!IsServer()) return;
  movement->Teleport(target, rotation);
  if (!IsFlatWorld()) StandsAt(target);
}

void BaseGameEntity::EntityLateUpdate() {
  if (const auto& seat = PassengingVehicleSeat().passengingTransform)
    transform->SetPose(seat->transform.Position(), seat->transform.Rotation());
  if (teleporting_ && ActiveMovement()) {
    const TeleportRequest request = *std::exchange(teleporting_, std::nullopt);
    Teleport(request.position, request.rotation);
  }
}

}  // namespace Kalvora
