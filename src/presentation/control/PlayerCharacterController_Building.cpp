#include "core/GameplayUtils.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/view/Camera.h"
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
  goesToBuilding_ = constructingBuildingEntity->hitSurface;
  if (!goesToBuilding_) HoldBuilding(KindOfBuildingItem());
  OnPointClickOnGround(*farOff);
}

// Whether the character is still on the way. A click meanwhile selects another place.
bool PlayerCharacterController::GoToPlacedBuilding(bool isPressed) {
  const BuildingEntity& placed = *constructingBuildingEntity;
  const bool isNear = placed.IsPositionInBuildDistance(Character().transform->Position(), placed.Position());
  if (!goesToBuilding_ || (destination_ && !isNear && !isPressed)) return goesToBuilding_;
  goesToBuilding_ = false;
  StandStill();
  if (isPressed) HoldBuilding(KindOfBuildingItem());
  else ShowConstructBuildingDialog();
  return true;
}

std::optional<Vector3> PlayerCharacterController::FindPlaceOutOfReach() const {
  if (!constructingBuildingEntity || InputManager::IsMobileInput() ||
      controllerMode == PlayerCharacterControllerMode::WASD)
    return std::nullopt;
  const BuildingEntity& preview = *constructingBuildingEntity;
  const Vector3 here = PlayerCharacterEntity()->transform->Position();
  // Where nothing near enough to build on was pointed at, the preview stays where it was.
  const std::optional<Vector3> place =
      preview.hitSurface ? preview.Position() : FindLandUnder(engine::Input::Current().PointerPosition());
  return place && !preview.IsPositionInBuildDistance(here, *place) ? place : std::nullopt;
}

AimPosition PlayerCharacterController::UpdateBuildAimControls(const Vector2& aimAxes, Ref<BuildingEntity> prefab) {
  const engine::Camera* camera = CacheGameplayCameraController().Camera();
  if (!PlayerCharacterEntity() || !camera || !prefab) return {};
  const bool isNew = !constructingBuildingEntity;
  BuildingEntity& preview = TurnPreview(*prefab);
  preview.SetRotation(Quaternion::Euler(0, buildYRotate, 0));

  const Vector3 here = Character().MovementTransform().Position();
  // Before the hero, within the room. A wall or a roof goes to the free place in a house that is nearest there.
  const auto placeThatWay = [&](const Vector2& axes) {
    const float reach = preview.buildDistance - BuildingEntity::BUILD_DISTANCE_BUFFER;
    Vector3 point = here + GameplayUtils::GetDirectionByAxes(*camera->transform, axes.x, axes.y) * reach;
    if (preview.canBuildOnAnySurface) point = BeforeWalls(here, point);
    if (!IsFlatWorld()) point.y += 1;
    const Vector3 eye = camera->transform->Position();
    const engine::Ray sight{eye, (point - eye).Normalized()};
    return FindBuildingPlaceBelow(point, {}, &sight);
  };
  std::optional<Vector3> place;
  if (InputManager::IsMobileInput()) {
    place = placeThatWay(aimAxes);
  } else {
    constexpr float BEHIND = 15;  // metres: what lies farther away is pointed at too, and not a socket before it
    const float distance = Distance(camera->transform->Position(), here) + preview.buildDistance + BEHIND;
    const Vector2 pointer = engine::Input::Current().PointerPosition();
    const auto pick = [&](PhysicFunctions& functions, int32_t layers, engine::QueryTriggers triggers) {
      Vector3 pointed;
      return functions.RaycastPickObjects(*camera, pointer, layers, distance, pointed, triggers);
    };
    const engine::Ray sight = camera->ScreenPointToRay(pointer);
    place = FindBuildingPlace(pick, {}, &sight);
    if (!place && isNew) place = placeThatWay({0, .6f});  // before the hero, where the player sees it
  }
  if (place) preview.SetPosition(GetBuildingPlacePosition(*place));  // where nothing is hit it stays where it was
  return AimPosition::CreatePosition(preview.Position());
}

// Turns a building that has been placed, or moves it, while the player is asked whether it shall stand there: a click
// says where to, and one on the place where it is says yes. On phones it comes along when the hero walks on, and looks
// for another place when its own is taken, as by the wall that has just been built.
void PlayerCharacterController::MovePlacedBuilding() {
  const auto isSteered = [](const char* axis) { return InputManager::GetAxis(axis, false) != 0; };
  const Pointing pointing = InputManager::IsMobileInput() ? Pointing{} : FindPointing();
  if (GoToPlacedBuilding(pointing.isPressed && !pointing.isOnWindow)) return;
  const bool isMoved = InputManager::IsMobileInput() ? isSteered("Horizontal") || isSteered("Vertical") ||
                                                           !constructingBuildingEntity->CanBuild(true)
                                                     : pointing.isPressed && !pointing.isOnWindow;
  if (isMoved) {
    BuildingEntity& placed = *constructingBuildingEntity;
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
  BuildingEntity& preview = TurnPreview(*constructingBuildingEntity);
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
