// What weapon abilities ask of the shooter controller: its camera, its view and its crosshairs.
#pragma once

#include "core/Names.h"
#include "gamedata/Equipment.h"

namespace Kalvora {

enum class WeaponAbilityState : uint8_t { Deactivated, Activated, Deactivating, Activating };
enum class ShooterControllerViewMode : uint8_t { Tps, Fps };

class IShooterWeaponController {
 public:
  virtual ~IShooterWeaponController() = default;
  virtual ShooterControllerViewMode ViewMode() const = 0;
  virtual void SetViewMode(ShooterControllerViewMode mode) = 0;
  virtual float CameraZoomDistance() const = 0;
  virtual float CameraMinZoomDistance() const = 0;
  virtual float CameraMaxZoomDistance() const = 0;
  virtual Vector3 CameraTargetOffset() const = 0;
  virtual float CameraFov() const = 0;  // when nothing zooms
  virtual float CameraNearClipPlane() const = 0;
  virtual float CameraFarClipPlane() const = 0;
  virtual const CrosshairSetting& CurrentCrosshairSetting() const = 0;
  virtual float CurrentCameraFov() const = 0;
  virtual void SetCurrentCameraFov(float fov) = 0;
  virtual float DefaultCameraRotationSpeedScale() const = 0;
  virtual float CameraRotationSpeedScale() const = 0;
  virtual void SetCameraRotationSpeedScale(float scale) = 0;
  virtual bool HideCrosshair() const = 0;
  virtual void SetHideCrosshair(bool hide) = 0;
  virtual void UpdateCameraSettings() = 0;
};

class IWeaponAbilityController : public virtual IShooterWeaponController {
 public:
  virtual BaseWeaponAbility* WeaponAbility() const = 0;
  virtual enum WeaponAbilityState WeaponAbilityState() const = 0;
};

class IZoomWeaponAbilityController : public virtual IWeaponAbilityController {
 public:
  virtual void InitialZoomCrosshair() = 0;
  virtual void SetZoomCrosshairSprite(engine::Sprite* sprite) = 0;
  virtual bool ShowZoomCrosshair() const = 0;
  virtual void SetShowZoomCrosshair(bool show) = 0;
};

}  // namespace Kalvora
