#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

void BaseCharacterModel::SetDefaultAnimations() {
  isDead_ = false, moveAnimationSpeedMultiplier_ = 1;
  SetMovementState(MovementState::IsGrounded, ExtraMovementState::None, {0, -1}, false);
}

void BaseCharacterModel::SetMovementState(MovementState movementState, ExtraMovementState extraMovementState,
                                          const Vector2& direction2D, bool isFreezeAnimation) {
  movementState_ = movementState, extraMovementState_ = extraMovementState;
  direction2D_ = direction2D, isFreezeAnimation_ = isFreezeAnimation;
  PlayMoveAnimation();
}

static const engine::Register<BaseCharacterModel> registered;

}  // namespace Kalvora
