#include "presentation/control/BasePlayerCharacterController.h"

#include "core/GameInstance.h"
#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Pointers.h"
#include "entities/NearbyEntityDetector.h"
#include "entities/PhysicFunctions.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientHandlers.h"
#include "presentation/control/BuildingPlacer.h"
#include "presentation/control/camera/DefaultMinimapCameraController.h"
#include "presentation/control/camera/IGameplayCameraController.h"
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
BasePlayerCharacterController::~BasePlayerCharacterController() = default;

void BasePlayerCharacterController::Describe(ClassBuilder<BasePlayerCharacterController>& controller) {
  using Self = BasePlayerCharacterController;
  controller.Fields<&Self::gameplayCameraPrefab, &Self::minimapCameraPrefab, &Self::buildingPasswordContentType,
                    &Self::buildingPasswordLength, &Self::buildRotationSnap, &Self::buildRotateAngle,
                    &Self::buildRotateSpeed>();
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

// ---------------------------------------------------------------- the hero it steers

void BasePlayerCharacterController::Awake() {
  engine::Live<BasePlayerCharacterController>() = this;
  placer_ = &gameObject->AddComponent<BuildingPlacer>();
  engine::App::Current().At(engine::Stage::Pointer).Add(this, &BasePlayerCharacterController::SteerOrRest);
  engine::RunHooks(*this, "Awake");
}
void BasePlayerCharacterController::OnDestroy() {
  DestroyConstructingBuilding();
  Desetup(PlayerCharacterEntity());
  for (const auto& detector : {activatableEntityDetector_, itemDropEntityDetector_})
    if (detector) engine::Destroy(*detector->gameObject);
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

void BasePlayerCharacterController::ReplaceBy(const BasePlayerCharacterController& prefab) {
  CancelBuild();
  const Ref<BaseUISceneGameplay> windows = std::exchange(uiSceneGameplay, nullptr);
  BasePlayerCharacterEntity* character = PlayerCharacterEntity();
  if (character) character->StopMove();
  engine::DestroyNow(*gameObject);
  BasePlayerCharacterController& next = engine::Instantiate(prefab);
  next.uiSceneGameplay = windows;
  if (character) next.Setup(*character);
}

void BasePlayerCharacterController::Setup(BasePlayerCharacterEntity& character) {
  const Ref<BaseUISceneGameplay> windows = GameInstance::Singleton()->UISceneGameplayPrefab();
  if (windows && !uiSceneGameplay) {
    uiSceneGameplay = &engine::Instantiate(*windows);
    uiSceneGameplay->OnControllerSetup(character);
  }
  if (gameplayCamera_) gameplayCamera_->Setup(&character);
  if (minimapCamera_) minimapCamera_->Setup(&character);
  engine::Pointers::Current().navigation = false;  // arrows and tab steer the character
  onSetup.Raise(*this);
}
void BasePlayerCharacterController::Desetup(BasePlayerCharacterEntity* character) {
  if (uiSceneGameplay) engine::Destroy(*std::exchange(uiSceneGameplay, nullptr)->gameObject);
  if (gameplayCamera_) gameplayCamera_->Desetup(character);
  if (minimapCamera_) minimapCamera_->Desetup(character);
  engine::Pointers::Current().navigation = true;
  onDesetup.Raise(*this);
}

void BasePlayerCharacterController::SteerOrRest() {
  const BasePlayerCharacterEntity* character = PlayerCharacterEntity();
  if (!IsActiveAndEnabled() || !character || !character->IsOwnerClient()) return;
  if (minimapCamera_) {
    minimapCamera_->SetFollowingEntityTransform(&character->CameraTarget());
    minimapCamera_->SetFollowingGameplayCameraTransform(gameplayCamera_->CameraTransform());
  }
  if (character->IsDead()) {
    ClearQueueUsingSkill();
    CancelBuild();
  }
  if (!waitingItemId_.empty()) UseWaitingItem();
  Steer();
}

// ---------------------------------------------------------------- what it sees by

void BasePlayerCharacterController::TakeCameras(IGameplayCameraController& gameplayCamera) {
  gameplayCamera_ = &gameplayCamera;
  minimapCamera_ = gameObject->GetComponent<IMinimapCameraController>();
  if (minimapCamera_) return;
  auto& camera = gameObject->AddComponent<DefaultMinimapCameraController>();
  camera.minimapCameraPrefab = minimapCameraPrefab;
  minimapCamera_ = &camera;
}

NearbyEntityDetector& BasePlayerCharacterController::MakeDetector(const char* name, float radius) {
  auto& detector = engine::CreateObject(name).AddComponent<NearbyEntityDetector>();
  detector.detectingRadius = radius;
  return detector;
}

// ---------------------------------------------------------------- what it looks at

static uint32_t ObjectIdOf(const BaseGameEntity* entity) { return entity ? entity->ObjectId() : 0; }
void BasePlayerCharacterController::Select(BaseGameEntity& entity) { selectedEntity = &entity; }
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
  const BuildingEntity* building = TargetBuildingEntity();
  BasePlayerCharacterEntity* player = PlayerCharacterEntity();
  if (building && player && !building->Activatable() && !building->IsCreator(*player))
    return player->QueueGameMessage(UITextKeys::UI_ERROR_CANNOT_ACCESS_STORAGE);  // nothing to choose from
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

// ---------------------------------------------------------------- using a building that stands

// The dialog outlives scenes and characters: an answer that comes too late is dropped.
void BasePlayerCharacterController::AskPassword(UITextKeys title, UITextKeys description, Answered answered) {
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

// Tells the player when a friend's door or chest is still shut after the password was typed. The server sends no result
// for passwords, but its response to a ping comes after it has checked them.
engine::Task<> BasePlayerCharacterController::TellIfShut(Ref<BuildingEntity> building) {
  constexpr int32_t SEEN_MS = 300;  // until a door that the server has opened is seen open
  const auto answer = co_await GameInstance::ClientCharacterHandlers()->RequestPing.Ask();
  co_await engine::Delay(SEEN_MS);
  if (!building || answer.code == engine::AckCode::Timeout) co_return;
  const auto* door = engine::Cast<DoorEntity>(building.Get());
  if (door ? !door->IsOpen() : GameInstance::OpenedStorageOwnerId() != building->Id())
    ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_STAYS_SHUT);
}

void BasePlayerCharacterController::ActivateBuilding() {
  BuildingEntity* building = TargetBuildingEntity();
  BasePlayerCharacterEntity* character = PlayerCharacterEntity();
  if (!building || !character) return;
  character->wishes.Add([building = Ref(building)] {
    if (building && Singleton()) Singleton()->ActivateBuilding(*building);
  });
  DeselectBuilding();
}

void BasePlayerCharacterController::ActivateBuilding(BuildingEntity& building) {
  BasePlayerCharacterEntity* character = OwningCharacter();
  if (!character) return;
  const uint32_t id = building.ObjectId();
  const auto open = [&](Answered ask) {
    const bool isLocked = building.Lockable() && building.IsLocked();
    if (isLocked && !building.IsCreator(*character))
      return AskPassword(
          UITextKeys::UI_ENTER_BUILDING_PASSWORD, UITextKeys::UI_ENTER_BUILDING_PASSWORD_DESCRIPTION,
          [this, ask, locked = Ref(&building)](BasePlayerCharacterEntity& guest, const std::string& said) {
            return ask(guest, said) && (TellIfShut(locked).Forget(), true);
          });
    // The builder's client unlocks it, and locks it again behind the character.
    if (isLocked && !character->Building().CallServerUnlockBuilding(id)) return;
    ask(*character, std::string());
    if (isLocked) character->Building().CallServerLockBuilding(id);
  };
  if (const auto* door = engine::Cast<DoorEntity>(&building)) {
    if (door->IsOpen()) character->Building().CallServerCloseDoor(id);
    else
      open([id](BasePlayerCharacterEntity& opener, const std::string& password) {
        return opener.Building().CallServerOpenDoor(id, password);
      });
  }
  if (engine::Cast<StorageEntity>(&building))
    open([this, id](BasePlayerCharacterEntity& opener, const std::string& password) {
      AwaitWindow();
      return opener.CallServerOpenStorage(id, password);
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
                return character.Building().CallServerSetBuildingPassword(id, password);
              });
  DeselectBuilding();
}

void BasePlayerCharacterController::AskAboutTarget(bool (PlayerCharacterBuildingComponent::*ask)(uint32_t)) {
  const BuildingEntity* building = TargetBuildingEntity();
  if (!building) return;
  if (BasePlayerCharacterEntity* character = PlayerCharacterEntity())
    character->wishes.Add([=, id = building->ObjectId()] { (character->Building().*ask)(id); });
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
