#include "entities/movement/EntityMovementInput.h"

#include "engine/object/Transform.h"
#include "entities/BaseGameEntity.h"
#include "entities/movement/EntityMovementFunctions.h"

namespace Kalvora::EntityMovementInputExtension {

EntityMovementInput& InitInput(const IEntityMovement& movement, Input& input) {
  if (input) return *input;
  const engine::Transform& transform = *movement.Entity()->transform;
  return input.emplace(EntityMovementInput{.position = transform.Position(), .rotation = transform.Rotation()});
}

void SetInputIsKeyMovement(const IEntityMovement& movement, Input& input, bool isKeyMovement) {
  InitInput(movement, input).isKeyMovement = isKeyMovement;
}
void SetInputMovementState(const IEntityMovement& movement, Input& input, MovementState movementState) {
  EntityMovementInput& wanted = InitInput(movement, input);
  wanted.movementState = movementState | (wanted.movementState & MovementState::IsJump);
  SetInputExtraMovementState(movement, input, wanted.extraMovementState);
}
void SetInputJump(const IEntityMovement& movement, Input& input) {
  EntityMovementInput& wanted = InitInput(movement, input);
  wanted.movementState = wanted.movementState | MovementState::IsJump;
}
void SetInputExtraMovementState(const IEntityMovement& movement, Input& input, ExtraMovementState extraMovementState) {
  EntityMovementInput& wanted = InitInput(movement, input);
  wanted.extraMovementState =
      EntityMovementFunctions::ValidateExtraMovementState(movement, wanted.movementState, extraMovementState);
}
void SetInputPosition(const IEntityMovement& movement, Input& input, const Vector3& position) {
  InitInput(movement, input).position = position;
}
void SetInputYPosition(const IEntityMovement& movement, Input& input, float y) {
  InitInput(movement, input).position.y = y;
}
void SetInputRotation(const IEntityMovement& movement, Input& input, const Quaternion& rotation) {
  InitInput(movement, input).rotation = rotation;
}

bool DifferInputEnoughToSend(const IEntityMovement& movement, const Input& oldInput, const Input& newInput,
                             InputState& inputState) {
  constexpr float MIN_TURN = 1;  // degrees
  inputState = InputState::None;
  if (!newInput) return false;
  if (newInput->isKeyMovement) inputState = inputState | InputState::IsKeyMovement;
  if (!oldInput || Distance(oldInput->position, newInput->position) > movement.StoppingDistance())
    inputState = inputState | InputState::PositionChanged;
  if (!oldInput || Angle(oldInput->rotation, newInput->rotation) > MIN_TURN)
    inputState = inputState | InputState::RotationChanged;
  if (Has(newInput->movementState, MovementState::IsJump)) inputState = inputState | InputState::IsJump;
  return inputState != InputState::None;
}

}  // namespace Kalvora::EntityMovementInputExtension
