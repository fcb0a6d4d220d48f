#include "gamedata/WeaponAbilities.h"

#include "core/GameInstance.h"
#include "engine/view/Sprite.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/camera/CameraRotationSpeedScaleSetting.h"
#include "presentation/models/CharacterModelManager.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<ZoomWeaponAbility> registered;

void ZoomWeaponAbility::Describe(ClassBuilder<ZoomWeaponAbility>& ability) {
  ability.Fields<&ZoomWeaponAbility::zoomingFov, &ZoomWeaponAbility::cameraRotationSpeedScaleWhileZooming,
                 &ZoomWeaponAbility::cameraRotationSpeedScaleSaveKey, &ZoomWeaponAbility::disableRenderersOnZoom,
                 &ZoomWeaponAbility::zoomCrosshair>();
}

void BaseWeaponAbility::Setup(BasePlayerCharacterController& newController, const CharacterItemPtr& newWeapon) {
  controller = &newController;
  weapon = newWeapon;
}

// ---------------------------------------------------------------- zoom

void ZoomWeaponAbility::Setup(BasePlayerCharacterController& newController, const CharacterItemPtr& newWeapon) {
  BaseWeaponAbility::Setup(newController, newWeapon);
  viewModeBefore_.reset();  // the last map may have ended with the scope raised
  if (IZoomWeaponAbilityController* zoom = ZoomController()) zoom->InitialZoomCrosshair();
}
void ZoomWeaponAbility::Desetup() { ForceDeactivated(); }

void ZoomWeaponAbility::ForceDeactivated() {
  IZoomWeaponAbilityController* zoom = ZoomController();
  if (!zoom) return;
  RestoreViewMode(*zoom);
  zoom->SetShowZoomCrosshair(false);
  zoom->SetHideCrosshair(false);
  zoom->UpdateCameraSettings();
  HideCharacter(false);
}

void ZoomWeaponAbility::OnPreActivate() {
  IZoomWeaponAbilityController* zoom = ZoomController();
  if (!zoom) return;
  viewModeBefore_ = zoom->ViewMode();
  if (zoomCrosshair) {
    zoom->SetViewMode(ShooterControllerViewMode::Fps);
    zoom->SetZoomCrosshairSprite(zoomCrosshair);
  }
  progress_ = 0;
  currentFov_ = zoom->CurrentCameraFov();
}
void ZoomWeaponAbility::OnPreDeactivate() {
  IZoomWeaponAbilityController* zoom = ZoomController();
  if (!zoom) return;
  RestoreViewMode(*zoom);
  progress_ = 0;
  currentFov_ = zoom->CurrentCameraFov();
}

WeaponAbilityState ZoomWeaponAbility::UpdateActivation(WeaponAbilityState state, float deltaTime) {
  IZoomWeaponAbilityController* zoom = ZoomController();
  if (!zoom || state == WeaponAbilityState::Deactivated) return state;
  const bool zoomsIn = state != WeaponAbilityState::Deactivating;
  if (zoomsIn) zoom->SetCameraRotationSpeedScale(RotationSpeedScale());
  if (state == WeaponAbilityState::Activated) return state;

  progress_ += deltaTime * ZOOM_SPEED;
  currentFov_ = engine::Lerp(currentFov_, zoomsIn ? zoomingFov : zoom->CameraFov(), progress_);
  zoom->SetCurrentCameraFov(currentFov_);
  if (progress_ >= 1) {
    progress_ = 0;
    state = zoomsIn ? WeaponAbilityState::Activated : WeaponAbilityState::Deactivated;
  }
  zoom->SetShowZoomCrosshair(zoomCrosshair && zoomsIn);
  zoom->SetHideCrosshair(zoomCrosshair && zoomsIn);
  HideCharacter(zoomsIn);
  return state;
}

void ZoomWeaponAbility::RestoreViewMode(IZoomWeaponAbilityController& zoom) {
  if (viewModeBefore_) zoom.SetViewMode(*viewModeBefore_);
  viewModeBefore_.reset();
}
void ZoomWeaponAbility::HideCharacter(bool hide) const {
  const BasePlayerCharacterEntity* player = GameInstance::PlayingCharacterEntity();
  if (!disableRenderersOnZoom || !player) return;
  if (auto* models = player->gameObject->GetComponent<CharacterModelManager>())
    models->SetIsHide(CharacterModelManager::HIDE_SETTER_CONTROLLER, hide);
}
float ZoomWeaponAbility::RotationSpeedScale() const {
  return CameraRotationSpeedScaleSetting::GetCameraRotationSpeedScaleByKey(cameraRotationSpeedScaleSaveKey,
                                                                           cameraRotationSpeedScaleWhileZooming);
}
IZoomWeaponAbilityController* ZoomWeaponAbility::ZoomController() const {
  return dynamic_cast<IZoomWeaponAbilityController*>(controller.Get());
}

}  // namespace Kalvora
