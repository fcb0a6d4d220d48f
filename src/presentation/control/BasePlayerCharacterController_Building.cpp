#include <cmath>

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "engine/physics/Colliders3D.h"
#include "entities/PhysicFunctions.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/BuildingPlacer.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "presentation/control/camera/Occluders.h"
#include "presentation/control/input/InputManager.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/items/UICharacterHotkeys.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/BuildingMaterial.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// On phones the preview stands in front of the character and moves along until it fits somewhere.
void BasePlayerCharacterController::ShowConstructBuildingDialog() {
  BuildingEntity* preview = ConstructingBuildingEntity();
  if (!preview) return;
  if (!InputManager::IsMobileInput() && !CanBuildPreview()) return HoldBuilding(KindOfBuildingItem());
  if (uiSceneGameplay) uiSceneGameplay->ShowConstructBuildingDialog(preview);
}

const BuildingEntity* BasePlayerCharacterController::PartHeldByFingers() const {
  return InputManager::IsMobileInput() ? ConstructingBuildingEntity() : nullptr;
}

bool BasePlayerCharacterController::CanBuildPreview() const {
  const UITextKeys whyNot = ConstructingBuildingEntity()->PlacementError(true);
  if (whyNot != UITextKeys::NONE) PlayerCharacterEntity()->QueueGameMessage(whyNot);
  return whyNot == UITextKeys::NONE;
}

void BasePlayerCharacterController::ConfirmBuild() {
  BasePlayerCharacterEntity* character = PlayerCharacterEntity();
  if (!ConstructingBuildingEntity() || !character) return;
  const BuildingEntity& preview = *ConstructingBuildingEntity();
  // Only characters are in the way: the player confirms again once they have left.
  if (!preview.CanBuild() && preview.CanBuild(true)) return;
  const BaseItem* kind = KindOfBuildingItem();
  if (!kind) {
    character->QueueGameMessage(UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
    return DestroyConstructingBuilding();
  }
  if (CanBuildPreview()) {
    const bool isLast = CharacterDataExtension::CountNonEquipItems(*character, kind->DataId()) < 2;
    character->wishes.Add(
        {*character, character->NonEquipItems(), IndexOfBuildingItem()},
        [character, place = preview.Position(), turn = preview.Rotation(),
         parent = preview.buildingArea ? preview.buildingArea->GetEntityObjectId() : 0](int16_t item) {
          character->Building().CallServerConstructBuilding(item, place, turn, parent);
        });
    if (isLast) kind = nullptr, builtLastPartAt_ = engine::App::Current().time.unscaledTime;
  }
  HoldBuilding(kind);
}

bool BasePlayerCharacterController::EndBuilding() {
  constexpr double JUST_BUILT_SECONDS = 3;
  const double now = engine::App::Current().time.unscaledTime;
  return now - std::exchange(builtLastPartAt_, -JUST_BUILT_SECONDS) < JUST_BUILT_SECONDS;
}

int32_t BasePlayerCharacterController::IndexOfBuildingItem() const {
  const int32_t index = IndexOfItem(buildingItemId);
  const BasePlayerCharacterEntity* character = PlayerCharacterEntity();
  return index < 0 && character ? CharacterDataExtension::IndexOfNonEquipItem(*character, buildingDataId) : index;
}
const BaseItem* BasePlayerCharacterController::KindOfBuildingItem() const {
  const int32_t index = IndexOfBuildingItem();
  return index < 0 ? nullptr : PlayerCharacterEntity()->NonEquipItems()[static_cast<size_t>(index)]->GetItem();
}

void BasePlayerCharacterController::HoldBuilding(const BaseItem* kind) {
  DestroyConstructingBuilding();
  if (kind) UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, kind->Id());
}

BuildingEntity* BasePlayerCharacterController::ConstructingBuildingEntity() const {
  return placer_ ? placer_->Preview() : nullptr;
}
BuildingEntity& BasePlayerCharacterController::InstantiateConstructingBuilding(const BuildingEntity& prefab) {
  BuildingEntity& preview = placer_->Hold(prefab, *PlayerCharacterEntity());
  preview.buildYRotation = buildYRotate;
  return preview;
}
void BasePlayerCharacterController::DestroyConstructingBuilding() {
  const BuildingEntity* preview = ConstructingBuildingEntity();
  if (!preview) return;
  buildYRotate = preview->buildYRotation;
  placer_->Drop();
  HideConstructBuildingDialog();  // there is nothing left to ask about
}

AimPosition BasePlayerCharacterController::UpdateBuildAimControls(const Vector2&, Ref<BuildingEntity>) { return {}; }
void BasePlayerCharacterController::FinishBuildAimControls(bool isCancel) {
  if (isCancel) CancelBuild();
}

// ---------------------------------------------------------------- how it is turned

float BasePlayerCharacterController::Snap(float value, float step) {
  return step == 0 ? value : std::nearbyint(value / step) * step;
}

BuildingEntity& BasePlayerCharacterController::TurnPreview(const BuildingEntity& prefab) {
  const BuildingEntity* held = ConstructingBuildingEntity();
  if (held && held->EntityId() != prefab.EntityId()) DestroyConstructingBuilding();  // another item was selected
  if (!ConstructingBuildingEntity()) InstantiateConstructingBuilding(prefab);
  BuildingEntity& preview = *ConstructingBuildingEntity();
  if (IsFlatWorld()) return preview;
  buildYRotate = preview.buildYRotation;  // the placer turns it, too
  const auto turns = [](auto asks) { return static_cast<float>(asks("RotateRight") - asks("RotateLeft")); };
  constexpr float CORNER = 90;  // degrees: in a house nothing fits askew
  const bool isInHouse = preview.buildingArea && preview.buildingArea->snapBuildingObject;
  const float angle = isInHouse ? std::max(buildRotateAngle, CORNER) : buildRotateAngle;
  if (buildRotationSnap) buildYRotate = Snap(buildYRotate + turns(&InputManager::GetButtonDown) * angle, angle);
  else buildYRotate += turns(&InputManager::GetButton) * buildRotateSpeed * engine::App::Current().time.deltaTime;
  preview.buildYRotation = buildYRotate;
  return preview;
}

}  // namespace Kalvora
