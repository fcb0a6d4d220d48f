// Where a building is placed, and what the second trigger of a weapon does: looking through its scope, for one.
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/ui/Image.h"
#include "gamedata/WeaponAbilities.h"
#include "presentation/control/BuildingPlacer.h"
#include "presentation/control/ShooterPlayerCharacterController.h"
#include "presentation/control/input/InputManager.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "world/buildings/BuildingArea.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// ---------------------------------------------------------------- placing a building

AimPosition ShooterPlayerCharacterController::UpdateBuildAimControls(const Vector2& /*aimAxes*/,
                                                                     Ref<BuildingEntity> prefab) {
  if (!PlayerCharacterEntity() || !prefab) return {};
  BuildingEntity& preview = TurnPreview(*prefab);
  const float distance = centerOriginToCharacterDistance_ + findTargetRaycastDistance;
  aimTargetPosition_ = Placer().FindAtCrosshair(centerRay_, distance,
                                                [this](const engine::PhysicsHit& hit) { return IsInFront(hit.point); });
  if (!preview.buildingArea || !preview.buildingArea->snapBuildingObject) {  // or else it goes there by itself
    const Vector3 way = aimTargetPosition_ - centerRay_.origin;
    preview.SetPosition(aimTargetPosition_);
    preview.SetRotation(Quaternion::LookRotation(way.Horizontal()) * Quaternion::Euler(0, buildYRotate, 0));
  }
  return AimPosition::CreatePosition(preview.Position());
}

void ShooterPlayerCharacterController::UseBuildingItem() {
  if (showConfirmConstructionUI || InputManager::IsMobileInput()) {
    ShowConstructBuildingDialog();
  } else {
    ConfirmBuild();
    if (ConstructingBuildingEntity()) HoldBuilding(KindOfBuildingItem());  // a character is in the way
  }
  mustReleaseFireKey_ = true;
}
// The preview has its place, and the dialog waits for the pointer. A second click beside the dialog says yes.
bool ShooterPlayerCharacterController::IsAskedAboutBuilding() const {
  return showConfirmConstructionUI && !InputManager::IsMobileInput() && ConstructingBuildingEntity() && !AimedHotkey();
}
void ShooterPlayerCharacterController::AnswerByClick() {
  if (!InputManager::GetButtonDown("Fire1") || !uiSceneGameplay || uiSceneGameplay->IsBlockController() ||
      uiSceneGameplay->IsPointerOverUIObject())
    return;
  ConfirmBuild();
  mustReleaseFireKey_ = true;
}
void ShooterPlayerCharacterController::ConfirmBuild() {
  BasePlayerCharacterController::ConfirmBuild();
  pauseFireInputFrames_ = PAUSE_FIRE_INPUT_FRAMES_AFTER_CONFIRM_BUILD;
}

// ---------------------------------------------------------------- the second trigger

void ShooterPlayerCharacterController::TakeWeaponAbility(BaseWeaponAbility* ability, const CharacterItemPtr& weapon) {
  if (ability == weaponAbility_) return;
  if (weaponAbility_) weaponAbility_->Desetup();
  weaponAbility_ = ability;
  if (ability) ability->Setup(*this, weapon);
  weaponAbilityState_ = WeaponAbilityState::Deactivated;
}

void ShooterPlayerCharacterController::ActivateWeaponAbility() {
  if (!weaponAbility_) return;
  weaponAbility_->OnPreActivate();
  weaponAbilityState_ = WeaponAbilityState::Activating;
}
void ShooterPlayerCharacterController::DeactivateWeaponAbility() {
  if (!weaponAbility_ ||
      (weaponAbilityState_ != WeaponAbilityState::Activated && weaponAbilityState_ != WeaponAbilityState::Activating))
    return;
  weaponAbility_->OnPreDeactivate();
  weaponAbilityState_ = WeaponAbilityState::Deactivating;
}
void ShooterPlayerCharacterController::ForceWeaponAbilityOff() {
  if (weaponAbility_ && weaponAbilityState_ != WeaponAbilityState::Deactivated) weaponAbility_->ForceDeactivated();
  weaponAbilityState_ = WeaponAbilityState::Deactivated;
}

void ShooterPlayerCharacterController::InitialZoomCrosshair() {
  if (!zoomCrosshairImage) return;
  zoomCrosshairImage->keepAspect = true;
  zoomCrosshairImage->takesPointer = false;
}
void ShooterPlayerCharacterController::SetZoomCrosshairSprite(engine::Sprite* sprite) {
  if (zoomCrosshairImage) zoomCrosshairImage->SetSprite(sprite);
}
bool ShooterPlayerCharacterController::ShowZoomCrosshair() const {
  return zoomCrosshairImage && zoomCrosshairImage->gameObject->IsActive();
}
void ShooterPlayerCharacterController::SetShowZoomCrosshair(bool show) {
  if (zoomCrosshairImage) zoomCrosshairImage->gameObject->SetActive(show);
}

}  // namespace Kalvora
