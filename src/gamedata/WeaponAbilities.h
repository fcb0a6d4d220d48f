// What the second trigger of a weapon does on its owner's screen: look through a scope, for one.
#pragma once

#include <optional>

#include "engine/object/Assets.h"
#include "gamedata/IWeaponAbilityController.h"

namespace Kalvora {

// The controller keeps the state, asks UpdateActivation for the next one each frame, and tells when a change begins.
class BaseWeaponAbility : public Described<BaseWeaponAbility, Asset> {
 public:
  virtual bool ShouldDeactivateWhenReload() const { return false; }
  virtual void Setup(BasePlayerCharacterController& controller, const CharacterItemPtr& weapon);
  virtual void Desetup() {}
  virtual void ForceDeactivated() {}
  virtual void OnPreActivate() = 0;
  virtual WeaponAbilityState UpdateActivation(WeaponAbilityState state, float deltaTime) = 0;
  virtual void OnPreDeactivate() = 0;

 protected:
  Ref<BasePlayerCharacterController> controller;
  CharacterItemPtr weapon;
};

class ZoomWeaponAbility : public Described<ZoomWeaponAbility, BaseWeaponAbility> {
 public:
  static void Describe(ClassBuilder<ZoomWeaponAbility>& ability);
  float zoomingFov = 20;  // degrees
  float cameraRotationSpeedScaleWhileZooming = 0.5f;
  std::string cameraRotationSpeedScaleSaveKey;  // the player's own choice, when there is one
  bool disableRenderersOnZoom = false;
  engine::Sprite* zoomCrosshair = nullptr;  // a scope: also switches to the first person

  static constexpr float ZOOM_SPEED = 1.25f;  // whole zooms a second

  bool ShouldDeactivateWhenReload() const override { return true; }
  void Setup(BasePlayerCharacterController& controller, const CharacterItemPtr& weapon) override;
  void Desetup() override;
  void ForceDeactivated() override;
  void OnPreActivate() override;
  WeaponAbilityState UpdateActivation(WeaponAbilityState state, float deltaTime) override;
  void OnPreDeactivate() override;

 private:
  IZoomWeaponAbilityController* ZoomController() const;  // none when the controller can't zoom
  void RestoreViewMode(IZoomWeaponAbilityController& zoom);
  void HideCharacter(bool hide) const;
  float RotationSpeedScale() const;
  float progress_ = 0;
  float currentFov_ = 0;
  std::optional<ShooterControllerViewMode> viewModeBefore_;
};

}  // namespace Kalvora
