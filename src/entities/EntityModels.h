// What an entity asks of its model. Each is optional: a chest neither walks nor jumps.
#pragma once

#include "core/MovementState.h"
#include "core/Names.h"

namespace Kalvora {

class IMoveableModel {
 public:
  virtual ~IMoveableModel() = default;
  virtual void SetMoveAnimationSpeedMultiplier(float multiplier) = 0;
  virtual void SetMovementState(MovementState movementState, ExtraMovementState extraMovementState,
                                const Vector2& direction2D, bool isFreezeAnimation) = 0;
};
class IJumppableModel {
 public:
  virtual ~IJumppableModel() = default;
  virtual void PlayJumpAnimation() = 0;
  virtual float GetJumpAnimationDuration() const = 0;
};
class IPickupableModel {
 public:
  virtual ~IPickupableModel() = default;
  virtual void PlayPickupAnimation() = 0;
};
class IDeadlyModel {
 public:
  virtual ~IDeadlyModel() = default;
  virtual void SetIsDead(bool isDead) = 0;
};
class IHittableModel {
 public:
  virtual ~IHittableModel() = default;
  virtual void PlayHitAnimation() = 0;
};

}  // namespace Kalvora
