#include "core/GameplayUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/view/Camera.h"
#include "presentation/control/BuildingPlacer.h"
#include "presentation/control/PlayerCharacterController.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "presentation/control/input/InputManager.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/BuildingEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// By mouse alone the player walks with the preview: a click on ground out of reach leads there. A preview that has its
// place stays there; farther away it follows the pointer again.
void PlayerCharacterController::UseBuildingItem() {
  goesToBuilding_ = false;
  StandStill();
  const std::optional<Vector3> farOff = FindPlaceOutOfReach();
  if (!farOff) return BasePlayerCharacterController::UseBuildingItem();
  goesToBuilding_ = ConstructingBuildingEntity()->hitSurface;
  if (!goesToBuilding_) HoldBuilding(KindOfBuildingItem());
  OnPointClickOnGround(*farOff);
}

// Whether the character is still on the way. A click meanwhile selects another place.
bool PlayerCharacterController::GoToPlacedBuilding(bool isPressed) {
  const BuildingEntity& placed = *ConstructingBuildingEntity();
  const bool isNear = placed.IsPositionInBuildDistance(Character().transform->Position(), placed.Position());
  if (!goesToBuilding_ || (Destination() && !isNear && !isPressed)) return goesToBuilding_;
  goesToBuilding_ = false;
  StandStill();
  if (isPressed) HoldBuilding(KindOfBuildingItem());
  else ShowConstructBuildingDialog();
  return true;
}

std::optional<Vector3> PlayerCharacterController::FindPlaceOutOfReach() const {
  if (!ConstructingBuildingEntity() || InputManager::IsMobileInput() ||
      controllerMode == PlayerCharacterControllerMode::WASD)
    return std::nullopt;
  const BuildingEntity& preview = *ConstructingBuildingEntity();
  const Vector3 here = PlayerCharacterEntity()->transform->Position();
  // Where nothing near enough to build on was pointed at, the preview stays where it was.
  const std::optional<Vector3> place =
      preview.hitSurface ? preview.Position() : FindLandUnder(engine::Input::Current().PointerPosition());
  return place && !preview.IsPositionInBuildDistance(here, *place) ? place : std::nullopt;
}

AimPosition PlayerCharacterController::UpdateBuildAimControls(const Vector2& aimAxes, Ref<BuildingEntity> prefab) {
  const engine::Camera* camera = CacheGameplayCameraController().Camera();
  if (!PlayerCharacterEntity() || !camera || !prefab) return {};
  const bool isNew = !ConstructingBuildingEntity();
  BuildingEntity& preview = TurnPreview(*prefab);
  preview.SetRotation(Quaternion::Euler(0, buildYRotate, 0));

  std::optional<Vector3> place = InputManager::IsMobileInput()
                                     ? Placer().FindAhead(*camera, aimAxes)
                                     : Placer().FindAtPointer(*camera, engine::Input::Current().PointerPosition());
  if (!place && isNew) place = Placer().FindAhead(*camera, {0, .6f});  // where the player sees it
  if (place) preview.SetPosition(GetBuildingPlacePosition(*place));    // where nothing is hit it stays where it was
  return AimPosition::CreatePosition(preview.Position());
}

// Turns a building that has been placed, or moves it, while the player is asked whether it shall stand there: a click
// says where to, and one on the place where it is says yes. On phones it comes along when the hero walks on, and looks
// for another place when its own is taken, as by the wall that has just been built.
void PlayerCharacterController::MovePlacedBuilding() {
  const auto isSteered = [](const char* axis) { return InputManager::GetAxis(axis, false) != 0; };
  const Pointing pointing = InputManager::IsMobileInput() ? Pointing{} : FindPointing();
  if (GoToPlacedBuilding(pointing.isPressed && !pointing.isOnWindow)) return;
  // A tap on a hotkey aims at the feet.
  const bool isInTheWay = ConstructingBuildingEntity()->PlacementError() == UITextKeys::UI_ERROR_YOU_ARE_IN_THE_WAY;
  const bool isMoved = InputManager::IsMobileInput()
                           ? isSteered("Horizontal") || isSteered("Vertical") || isInTheWay ||
                                 !ConstructingBuildingEntity()->CanBuild(true) || Placer().LiesInAnother()
                           : pointing.isPressed && !pointing.isOnWindow;
  if (isMoved) {
    BuildingEntity& placed = *ConstructingBuildingEntity();
    const Vector3 before = placed.Position();
    const Quaternion facing = placed.Rotation();
    const auto ground = std::pair(placed.buildingArea, placed.hitSurface);
    UpdateBuildAimControls({0, .6f}, &placed);
    if (!placed.hitSurface) {  // a click on the sky, or too far away, leaves it as it stood
      if (placed.Position() == before) std::tie(placed.buildingArea, placed.hitSurface) = ground;
      return;
    }
    constexpr float SAME_PLACE = 0.2f;  // metres
    const Ref<BuildingArea>& area = placed.buildingArea;
    const bool isThere =
        area && area->snapBuildingObject ? area == ground.first : Distance(placed.Position(), before) < SAME_PLACE;
    if (!isThere || !placed.CanBuild(true) || InputManager::IsMobileInput()) return;
    placed.transform->SetPose(before, facing);
    ConfirmBuild();
    return;
  }
  BuildingEntity& preview = TurnPreview(*ConstructingBuildingEntity());
  if (preview.buildingArea && preview.buildingArea->snapBuildingObject) return;  // it turns by itself
  preview.SetRotation(Quaternion::Euler(0, buildYRotate, 0));
}

Vector3 PlayerCharacterController::GetBuildingPlacePosition(const Vector3& position) const {
  if (!buildGridSnap || buildGridSize == 0) return position;
  const auto snap = [&](float value, float offset) { return Snap(value, buildGridSize) + offset; };
  const Vector3& offsets = buildGridOffsets;
  if (IsFlatWorld()) return {snap(position.x, offsets.x), snap(position.y, offsets.y), offsets.z};
  return {snap(position.x, offsets.x), position.y + offsets.y, snap(position.z, offsets.z)};
}

}  // namespace Kalvora
