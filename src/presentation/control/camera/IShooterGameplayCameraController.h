// What the shooter controller asks of its camera beyond that: help with aiming, and the kick of a shot.
#pragma once

#include "presentation/control/camera/IGameplayCameraController.h"

namespace Kalvora {

class IShooterGameplayCameraController : public virtual IGameplayCameraController {
 public:
  virtual bool EnableAimAssist() const = 0;
  virtual void SetEnableAimAssist(bool enable) = 0;
  virtual bool EnableAimAssistX() const = 0;
  virtual void SetEnableAimAssistX(bool enable) = 0;
  virtual bool EnableAimAssistY() const = 0;
  virtual void SetEnableAimAssistY(bool enable) = 0;
  virtual bool AimAssistCharacter() const = 0;
  virtual void SetAimAssistCharacter(bool assist) = 0;
  virtual bool AimAssistBuilding() const = 0;
  virtual void SetAimAssistBuilding(bool assist) = 0;
  virtual bool AimAssistHarvestable() const = 0;
  virtual void SetAimAssistHarvestable(bool assist) = 0;
  virtual float AimAssistRadius() const = 0;
  virtual void SetAimAssistRadius(float radius) = 0;
  virtual float AimAssistXSpeed() const = 0;
  virtual void SetAimAssistXSpeed(float speed) = 0;
  virtual float AimAssistYSpeed() const = 0;
  virtual void SetAimAssistYSpeed(float speed) = 0;
  virtual float AimAssistMaxAngleFromFollowingTarget() const = 0;
  virtual void SetAimAssistMaxAngleFromFollowingTarget(float degrees) = 0;
  virtual float CameraRotationSpeedScale() const = 0;
  virtual void SetCameraRotationSpeedScale(float scale) = 0;

  virtual void Recoil(float x, float y) = 0;  // degrees up and to the right, at first
};

}  // namespace Kalvora
