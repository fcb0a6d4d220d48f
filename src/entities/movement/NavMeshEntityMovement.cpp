#include "entities/movement/NavMeshEntityMovement.h"

#include "engine/nav/NavMesh.h"
#include "engine/object/App.h"
#include "engine/physics/RigidBody.h"

namespace Kalvora {

using namespace EntityMovementInputExtension;

static const engine::Register<NavMeshEntityMovement> registered;

void NavMeshEntityMovement::Describe(ClassBuilder<NavMeshEntityMovement>& movement) {
  movement.Fields<&NavMeshEntityMovement::maxPathsForKeyMovement, &NavMeshEntityMovement::obstacleAvoidanceWhileMoving,
                  &NavMeshEntityMovement::obstacleAvoidanceWhileStationary>();
}

void NavMeshEntityMovement::EntityAwake() {
  agent_ = &gameObject->GetOrAddComponent<engine::NavMeshAgent>();
  stoppingDistance_ = agent_->stoppingDistance;
  gameObject->GetOrAddComponent<engine::RigidBody>().isKinematic =
      true;  // nothing pushes it, triggers notice it, and it is no ground
  Halt();
}
void NavMeshEntityMovement::ComponentOnEnable() {
  agent_->SetEnabled(true);
  passable_.Close();
}
void NavMeshEntityMovement::ComponentOnDisable() {
  agent_->SetEnabled(false);
  passable_.Open(gameObject->GetComponents<engine::Collider>());
}

// ---------------------------------------------------------------- what is wanted

void NavMeshEntityMovement::KeyMovement(const Vector3& moveDirection, enum MovementState /*movementState*/) {
  if (!CanSteer() || moveDirection == Vector3::Zero()) return;
  const Vector3 target = PointAhead(moveDirection);
  SetMovePaths(target, true);
  SetInputPosition(*this, currentInput_, target);
  SetInputIsKeyMovement(*this, currentInput_, true);
}
void NavMeshEntityMovement::PointClickMovement(const Vector3& position) {
  if (!CanSteer()) return;
  SetMovePaths(position, false);
  SetInputPosition(*this, currentInput_, position);
  SetInputIsKeyMovement(*this, currentInput_, false);
}
void NavMeshEntityMovement::SetExtraMovementState(enum ExtraMovementState extraMovementState) {
  const auto before = tempExtraMovementState_;
  BaseEntityMovement::SetExtraMovementState(extraMovementState);
  if (tempExtraMovementState_ != before) Wish();
}
void NavMeshEntityMovement::SetLookRotation(const Quaternion& rotation) {
  if (!CanSteer()) return;
  SetYRotation(rotation.EulerAngles().y);
  Wish().rotation = transform->Rotation();
}
Quaternion NavMeshEntityMovement::GetLookRotation() const {
  return Quaternion::Euler(0, transform->EulerAngles().y, 0);
}
void NavMeshEntityMovement::SetYRotation(float yRotation) {
  transform->SetRotation(Quaternion::Euler(0, yRotation, 0));
}

// What the player wants next. A character that looks around or begins to run on its way still wants to get there.
EntityMovementInput& NavMeshEntityMovement::Wish() {
  if (!currentInput_ && IsUnderWay()) SetInputPosition(*this, currentInput_, destination_);
  return InitInput(*this, currentInput_);
}

bool NavMeshEntityMovement::FindGroundedPosition(const Vector3& fromPosition, float findDistance,
                                                 Vector3& result) const {
  result = fromPosition;
  return engine::NavMesh::Current().FindNearest(fromPosition, findDistance, result);
}

// ---------------------------------------------------------------- its way

void NavMeshEntityMovement::SetMovePaths(const Vector3& position, bool useKeyMovement) {
  if (!Entity()->CanMove() || !agent_->SetDestination(position)) return;
  destination_ = position;
  agent_->SetStopped(false);
  constexpr size_t ENDS = 2;
  if (useKeyMovement && maxPathsForKeyMovement && agent_->Corners().size() > maxPathsForKeyMovement + ENDS) Halt();
}

void NavMeshEntityMovement::Halt() {
  told_.reset();
  agent_->SetStopped(true);
  if (currentInput_) currentInput_->position = transform->Position();  // nor shall the server still send it there
}
void NavMeshEntityMovement::OnTeleport(const Vector3& position) {
  agent_->Warp(position);
  StopTurning();
  Halt();
}
void NavMeshEntityMovement::Place(const Vector3& position) {
  told_.reset();
  const bool goesOn = IsOwnerClient() && IsUnderWay();
  agent_->Warp(position);
  if (goesOn) SetMovePaths(destination_, false);
}
void NavMeshEntityMovement::ApplyInput(const MovementMessage& input) {
  if (Has(input.inputState, InputState::PositionChanged))
    told_ = {input.position, Has(input.inputState, InputState::IsKeyMovement)};
}

// ---------------------------------------------------------------- each frame

void NavMeshEntityMovement::EntityUpdate() {
  const bool decides = EntityMovementFunctions::CanPredictMovement(*this);
  agent_->stoppingDistance = NearEnough(stoppingDistance_, !decides);
  if (const auto order = std::exchange(told_, std::nullopt)) SetMovePaths(order->position, order->isKeyMovement);

  // Slowed, hurried or rooted on its way, it is so at once.
  agent_->speed = Entity()->CanMove() ? std::max(Entity()->GetMoveSpeed(), 0.0f) : 0;
  const bool walks = IsUnderWay() && agent_->speed > 0;
  agent_->avoidance = walks ? obstacleAvoidanceWhileMoving : obstacleAvoidanceWhileStationary;
  agent_->turnsTransform = !IsTurning();
  if (IsTurning()) SetYRotation(Turn(transform->EulerAngles().y, engine::App::Current().time.deltaTime));

  // When another program decides, its messages count too: between two of them the agent may stand still for a moment,
  // and a dedicated server only ever puts it where its owner says.
  const bool moves = agent_->Velocity() != Vector3::Zero() || (!decides && Has(movementState_, MovementState::Forward));
  movementState_ = moves ? MovementState::Forward | MovementState::IsGrounded : MovementState::IsGrounded;
  if (decides)
    extraMovementState_ =
        EntityMovementFunctions::ValidateExtraMovementState(*this, movementState_, tempExtraMovementState_);
}

}  // namespace Kalvora
