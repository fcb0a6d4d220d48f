// What the owner of an entity wants from it, gathered frame by frame until it is worth telling the server.
//
//   SetInputPosition(*this, currentInput, target);                      begins it when there is none yet
//   if (DifferInputEnoughToSend(*this, oldInput, currentInput, changes)) ...
#pragma once

#include <optional>

#include "entities/IEntityMovement.h"

namespace Kalvora {

// What a movement input says, and which of its parts travel.
enum class InputState : uint8_t {
  None = 0,
  IsKeyMovement = 1,  // the position is the next step, not a place to find a way to
  PositionChanged = 2,
  RotationChanged = 4,
  IsJump = 8
};
constexpr InputState operator|(InputState a, InputState b) {
  return static_cast<InputState>(static_cast<uint8_t>(a) | static_cast<uint8_t>(b));
}
constexpr InputState operator&(InputState a, InputState b) {
  return static_cast<InputState>(static_cast<uint8_t>(a) & static_cast<uint8_t>(b));
}
constexpr bool Has(InputState state, InputState flag) { return (state & flag) == flag; }

struct EntityMovementInput {
  bool isKeyMovement = false;
  enum MovementState movementState = MovementState::None;
  enum ExtraMovementState extraMovementState = ExtraMovementState::None;
  Vector3 position;
  Quaternion rotation;
};

namespace EntityMovementInputExtension {

using Input = std::optional<EntityMovementInput>;

// As the entity stands, unless it is begun already.
EntityMovementInput& InitInput(const IEntityMovement& movement, Input& input);
void SetInputIsKeyMovement(const IEntityMovement& movement, Input& input, bool isKeyMovement);
// A jump in it stays.
void SetInputMovementState(const IEntityMovement& movement, Input& input, MovementState movementState);
void SetInputJump(const IEntityMovement& movement, Input& input);
void SetInputExtraMovementState(const IEntityMovement& movement, Input& input, ExtraMovementState extraMovementState);
void SetInputPosition(const IEntityMovement& movement, Input& input, const Vector3& position);
void SetInputYPosition(const IEntityMovement& movement, Input& input, float y);
void SetInputRotation(const IEntityMovement& movement, Input& input, const Quaternion& rotation);

bool DifferInputEnoughToSend(const IEntityMovement& movement, const Input& oldInput, const Input& newInput,
                             InputState& inputState);

}  // namespace EntityMovementInputExtension
}  // namespace Kalvora
