#include "ui/hud/UICurrentBuilding.h"

#include "engine/object/App.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/buildings/BuildingEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICurrentBuilding, UITearDownQuestion> registered;

void UICurrentBuilding::Describe(ClassBuilder<UICurrentBuilding>& panel) {
  using Self = UICurrentBuilding;
  panel
      .Fields<&Self::textTitle, &Self::lockableObjects, &Self::lockedObjects, &Self::unlockedObjects,
              &Self::buttonDestroy, &Self::buttonSetPassword, &Self::buttonLock, &Self::buttonUnlock,
              &Self::buttonActivate>()
      .Methods<&Self::OnClickDeselect, &Self::OnClickDestroy, &Self::OnClickSetPassword, &Self::OnClickLock,
               &Self::OnClickUnlock, &Self::OnClickActivate>();
}

static const BuildingEntity* SelectedBuilding() {
  const BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  return controller ? controller->TargetBuildingEntity() : nullptr;
}

void UICurrentBuilding::Show() {
  if (SelectedBuilding()) UIBase::Show();
}

static uint32_t IdOf(const BuildingEntity* building) { return building ? building->ObjectId() : 0; }
void UICurrentBuilding::Update() {
  if (IdOf(SelectedBuilding()) != buildingId_) Hide();
}
void UICurrentBuilding::OnEnable() {
  const BuildingEntity* building = SelectedBuilding();
  buildingId_ = IdOf(building);
  const BasePlayerCharacterEntity* player = BasePlayerCharacterController::OwningCharacter();
  const bool isLockable = building && building->Lockable(), isLocked = building && building->IsLocked();
  const bool isOwn = building && player && building->IsCreator(*player);
  if (building) WriteText(textTitle, building->Title());
  ShowWhen(isLockable, lockableObjects);
  ShowWhen(isLocked, lockedObjects);
  ShowWhen(!isLocked, unlockedObjects);
  const auto allow = [](const Ref<engine::Button>& button, bool isAllowed) {
    if (button) button->SetInteractable(isAllowed);
    if (button && !isAllowed) button->gameObject->SetActive(false);  // a wall has no use, and a friend's door no key
  };
  for (const auto* button : {&buttonDestroy, &buttonSetPassword, &buttonActivate}) ShowWhen(true, *button);
  for (const auto* button : {&buttonSetPassword, &buttonLock, &buttonUnlock}) allow(*button, isOwn && isLockable);
  allow(buttonDestroy, isOwn);
  allow(buttonActivate, building && building->Activatable());
}

void UICurrentBuilding::Ask(void (BasePlayerCharacterController::*action)()) {
  if (BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton()) (controller->*action)();
  Hide();
}
void UICurrentBuilding::OnClickDeselect() { Ask(&BasePlayerCharacterController::DeselectBuilding); }
void UICurrentBuilding::OnClickDestroy() { Ask(&BasePlayerCharacterController::DestroyBuilding); }
void UICurrentBuilding::OnClickSetPassword() { Ask(&BasePlayerCharacterController::SetBuildingPassword); }
void UICurrentBuilding::OnClickLock() { Ask(&BasePlayerCharacterController::LockBuilding); }
void UICurrentBuilding::OnClickUnlock() { Ask(&BasePlayerCharacterController::UnlockBuilding); }
void UICurrentBuilding::OnClickActivate() { Ask(&BasePlayerCharacterController::ActivateBuilding); }

void UITearDownQuestion::Describe(ClassBuilder<UITearDownQuestion>& question) {
  question.Fields<&UITearDownQuestion::onYes>().Methods<&UITearDownQuestion::Ask>();
}
void UITearDownQuestion::Ask() {
  const Ref<const BuildingEntity> building = SelectedBuilding();
  const auto falls = [&](const BuildingEntity* other) { return other->FallsWith(*building); };
  if (!building || std::ranges::none_of(engine::App::Current().scenes.FindAll<BuildingEntity>(), falls))
    return onYes.Raise();
  const auto goOn = [this, building] {
    if (SelectedBuilding() == building) onYes.Raise();
  };
  UISceneGlobal::ShowMessageDialog(
      LanguageManager::GetText("UI_LABEL_TEAR_DOWN", "Tear down"),
      LanguageManager::GetText("UI_LABEL_MORE_FALLS_WITH_IT", "What is built onto it falls with it. Tear it down?"),
      {.showButtonOkay = false, .showButtonYes = true, .showButtonNo = true, .onClickYes = {this, goOn}});
}

}  // namespace Kalvora
