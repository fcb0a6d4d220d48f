#include "presentation/control/BasePlayerCharacterController.h"

#include "core/GameInstance.h"
#include "core/localisation/LanguageManager.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Pointers.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/buildings/QueuedWorkbenchEntity.h"
#include "world/buildings/StorageEntity.h"
#include "world/buildings/WorkbenchEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<BasePlayerCharacterController> registered;

BasePlayerCharacterController::BasePlayerCharacterController()
    : buildingPasswordContentType(engine::InputContent::Pin) {}

void BasePlayerCharacterController::Describe(ClassBuilder<BasePlayerCharacterController>& controller) {
  controller
      .Fields<&BasePlayerCharacterController::buildingPasswordContentType,
              &BasePlayerCharacterController::buildingPasswordLength, &BasePlayerCharacterController::buildRotationSnap,
              &BasePlayerCharacterController::buildRotateAngle, &BasePlayerCharacterController::buildRotateSpeed>();
}

BasePlayerCharacterController* BasePlayerCharacterController::Singleton() {
  return engine::Live<BasePlayerCharacterController>();
}
BasePlayerCharacterEntity* BasePlayerCharacterController::OwningCharacter() {
  const BasePlayerCharacterController* controller = Singleton();
  return controller ? controller->PlayerCharacterEntity() : nullptr;
}

struct HotkeyThatIsAimed {
  Ref<Component> hotkey;
};
Ref<Component>& BasePlayerCharacterController::AimedHotkey() {
  return engine::App::Current().Shared<HotkeyThatIsAimed>().hotkey;
}

// ---------------------------------------------------------------- whom it steers

void BasePlayerCharacterController::Awake() {
  engine::Live<BasePlayerCharacterController>() = this;
  engine::App::Current().At(engine::Stage::Pointer).Add(this, [this] {
    if (IsActiveAndEnabled()) Steer();
  });
  engine::RunHooks(*this, "Awake");
}
void BasePlayerCharacterController::OnDestroy() {
  DestroyConstructingBuilding();
  Desetup(PlayerCharacterEntity());
  engine::RunHooks(*this, "OnDestroy");
}

BasePlayerCharacterEntity* BasePlayerCharacterController::PlayerCharacterEntity() const {
  return GameInstance::PlayingCharacterEntity();
}
void BasePlayerCharacterController::SetPlayerCharacterEntity(BasePlayerCharacterEntity* character) {
  if (!character || !character->IsOwnerClient()) return;
  Desetup(PlayerCharacterEntity());
  GameInstance::SetPlayingCharacter(character);
  GameInstance::OpenedStorageType() = StorageType::None;
  GameInstance::OpenedStorageOwnerId().clear();
  Setup(*character);
}

void BasePlayerCharacterController::Setup(BasePlayerCharacterEntity& character) {
  if (const Ref<BaseUISceneGameplay> windows = GameInstance::Singleton()->UISceneGameplayPrefab()) {
    uiSceneGameplay = &engine::Instantiate(*windows);
    uiSceneGameplay->OnControllerSetup(character);
  }
  engine::Pointers::Current().navigation = false;  // arrows and tab steer the character
  onSetup.Raise(*this);
}
void BasePlayerCharacterController::Desetup(BasePlayerCharacterEntity*) {
  if (uiSceneGameplay) engine::Destroy(*uiSceneGameplay->gameObject);
  onDesetup.Raise(*this);
}

// ---------------------------------------------------------------- what it looks at

static uint32_t ObjectIdOf(const BaseGameEntity* entity) { return entity ? entity->ObjectId() : 0; }
uint32_t BasePlayerCharacterController::SelectedEntityObjectId() const { return ObjectIdOf(selectedEntity); }
uint32_t BasePlayerCharacterController::TargetEntityObjectId() const { return ObjectIdOf(targetEntity); }
BuildingEntity* BasePlayerCharacterController::TargetBuildingEntity() const {
  return engine::Cast<BuildingEntity>(targetEntity.Get());
}

// ---------------------------------------------------------------- windows

void BasePlayerCharacterController::HideConstructBuildingDialog() {
  if (uiSceneGameplay) uiSceneGameplay->HideConstructBuildingDialog();
}
void BasePlayerCharacterController::ShowCurrentBuildingDialog() {
  if (uiSceneGameplay) uiSceneGameplay->ShowCurrentBuildingDialog(TargetBuildingEntity());
}
void BasePlayerCharacterController::HideCurrentBuildingDialog() {
  if (uiSceneGameplay) uiSceneGameplay->HideCurrentBuildingDialog();
}
void BasePlayerCharacterController::ShowItemsContainerDialog(ItemsContainerEntity& container) {
  if (uiSceneGameplay) uiSceneGameplay->ShowItemsContainerDialog(container);
}
void BasePlayerCharacterController::HideItemsContainerDialog() {
  if (uiSceneGameplay) uiSceneGameplay->HideItemsContainerDialog();
}
void BasePlayerCharacterController::HideNpcDialog() {
  if (uiSceneGameplay) uiSceneGameplay->HideNpcDialog();
}

// ---------------------------------------------------------------- placing a building

void BasePlayerCharacterController::ShowConstructBuildingDialog() {
  if (!constructingBuildingEntity) return;
  if (constructingBuildingEntity->CanBuild()) {
    if (uiSceneGameplay) uiSceneGameplay->ShowConstructBuildingDialog(constructingBuildingEntity);
    return;
  }
  DestroyConstructingBuilding();
  HideConstructBuildingDialog();
}

void BasePlayerCharacterController::ConfirmBuild() {
  BasePlayerCharacterEntity* character = PlayerCharacterEntity();
  if (!constructingBuildingEntity || !character) return;
  const BuildingEntity& preview = *constructingBuildingEntity;
  const int32_t itemIndex = IndexOfItem(buildingItemId);
  if (itemIndex < 0) character->QueueGameMessage(UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
  else if (preview.CanBuild())
    character->Building().CallServerConstructBuilding(
        static_cast<int16_t>(itemIndex), preview.Position(), preview.Rotation(),
        preview.buildingArea ? preview.buildingArea->GetEntityObjectId() : 0);
  DestroyConstructingBuilding();
}

BuildingEntity& BasePlayerCharacterController::InstantiateConstructingBuilding(const BuildingEntity& prefab) {
  BuildingEntity& preview = engine::Instantiate(prefab);
  constructingBuildingEntity = &preview;
  preview.SetupAsBuildMode(*PlayerCharacterEntity());
  return preview;
}
void BasePlayerCharacterController::DestroyConstructingBuilding() {
  if (constructingBuildingEntity) engine::Destroy(*constructingBuildingEntity->gameObject);
}

AimPosition BasePlayerCharacterController::UpdateBuildAimControls(const Vector2&, Ref<BuildingEntity>) { return {}; }
void BasePlayerCharacterController::FinishBuildAimControls(bool isCancel) {
  if (isCancel) CancelBuild();
}

// ---------------------------------------------------------------- using a building that stands

// The dialog outlives scenes and characters: an answer that comes too late is dropped.
void BasePlayerCharacterController::AskPassword(
    UITextKeys title, UITextKeys description,
    std::function<void(BasePlayerCharacterEntity&, const std::string&)> answered) {
  UISceneGlobal::ShowPasswordDialog(
      LanguageManager::GetText(title), LanguageManager::GetText(description),
      {.onConfirmText = {this,
                         [this, answered = std::move(answered)](const std::string& password) {
                           if (BasePlayerCharacterEntity* character = PlayerCharacterEntity())
                             answered(*character, password);
                         }},
       .contentType = buildingPasswordContentType,
       .characterLimit = buildingPasswordLength});
}

void BasePlayerCharacterController::ActivateBuilding() {
  BuildingEntity* building = TargetBuildingEntity();
  if (!building) return;
  ActivateBuilding(*building);
  DeselectBuilding();
}

void BasePlayerCharacterController::ActivateBuilding(BuildingEntity& building) {
  BasePlayerCharacterEntity* character = OwningCharacter();
  if (!character) return;
  // An unlocked one needs no password.
  const auto open = [&](auto ask) {
    if (!building.Lockable() || !building.IsLocked()) return ask(*character, std::string());
    AskPassword(UITextKeys::UI_ENTER_BUILDING_PASSWORD, UITextKeys::UI_ENTER_BUILDING_PASSWORD_DESCRIPTION, ask);
  };
  const uint32_t id = building.ObjectId();
  if (const auto* door = engine::Cast<DoorEntity>(&building)) {
    if (door->IsOpen()) character->Building().CallServerCloseDoor(id);
    else
      open([id](BasePlayerCharacterEntity& opener, const std::string& password) {
        opener.Building().CallServerOpenDoor(id, password);
      });
  }
  if (engine::Cast<StorageEntity>(&building))
    open([id](BasePlayerCharacterEntity& opener, const std::string& password) {
      opener.CallServerOpenStorage(id, password);
    });
  if (uiSceneGameplay) {
    if (auto* workbench = engine::Cast<WorkbenchEntity>(&building)) uiSceneGameplay->ShowWorkbenchDialog(*workbench);
    if (auto* workbench = engine::Cast<QueuedWorkbenchEntity>(&building))
      uiSceneGameplay->ShowCraftingQueueItemsDialog(*workbench);
  }
  onActivateBuilding.Raise(building);
}

void BasePlayerCharacterController::SetBuildingPassword() {
  const BuildingEntity* building = TargetBuildingEntity();
  if (!building) return;
  AskPassword(UITextKeys::UI_SET_BUILDING_PASSWORD, UITextKeys::UI_SET_BUILDING_PASSWORD_DESCRIPTION,
              [id = building->ObjectId()](BasePlayerCharacterEntity& character, const std::string& password) {
                character.Building().CallServerSetBuildingPassword(id, password);
              });
  DeselectBuilding();
}

void BasePlayerCharacterController::AskAboutTarget(bool (PlayerCharacterBuildingComponent::*ask)(uint32_t)) {
  const BuildingEntity* building = TargetBuildingEntity();
  if (!building) return;
  if (BasePlayerCharacterEntity* character = PlayerCharacterEntity())
    (character->Building().*ask)(building->ObjectId());
  DeselectBuilding();
}
void BasePlayerCharacterController::DestroyBuilding() {
  AskAboutTarget(&PlayerCharacterBuildingComponent::CallServerDestroyBuilding);
}
void BasePlayerCharacterController::LockBuilding() {
  AskAboutTarget(&PlayerCharacterBuildingComponent::CallServerLockBuilding);
}
void BasePlayerCharacterController::UnlockBuilding() {
  AskAboutTarget(&PlayerCharacterBuildingComponent::CallServerUnlockBuilding);
}

}  // namespace Kalvora
