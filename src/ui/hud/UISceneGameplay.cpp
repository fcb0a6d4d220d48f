#include "ui/hud/UISceneGameplay.h"

#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "core/localisation/LanguageManager.h"
#include "engine/input/Input.h"
#include "engine/object/Hooks.h"
#include "engine/ui/Interface.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientSocialActions.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/messages/CharacterMessages.h"
#include "net/server/ServerUsers.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "ui/framework/UIBlockController.h"
#include "ui/framework/UIDragHandler.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/framework/UIToggler.h"
#include "ui/hud/UICharacterEntity.h"
#include "ui/hud/UIConstructBuilding.h"
#include "ui/hud/UICurrentBuilding.h"
#include "ui/hud/UIItemsContainer.h"
#include "ui/hud/UINpcDialog.h"
#include "ui/hud/UIPlayerActivateMenu.h"
#include "ui/hud/UIQuestRewardItemSelection.h"
#include "ui/hud/social/UIInvitation.h"
#include "ui/items/UIBulkItems.h"
#include "ui/items/UICharacterHotkeyAssigner.h"
#include "ui/items/UICharacterHotkeys.h"
#include "ui/items/UICraftingQueueItems.h"
#include "ui/items/UIDealing.h"
#include "ui/items/UIDismantleItem.h"
#include "ui/items/UIEnhanceSocketItem.h"
#include "ui/items/UIItemCrafts.h"
#include "ui/items/UIRefineItem.h"
#include "ui/items/UIRepairItem.h"
#include "ui/items/UIStorageItems.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/objects/VehicleEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

static const engine::Register<UISceneGameplay> registered;

void UISceneGameplay::UIToggleUI::Describe(ClassBuilder<UIToggleUI>& toggle) {
  toggle.Fields<&UIToggleUI::ui, &UIToggleUI::keyCode, &UIToggleUI::buttonName>();
}
void UISceneGameplay::Describe(ClassBuilder<UISceneGameplay>& screen) {
  using Self = UISceneGameplay;
  screen
      .Fields<&Self::uiTargetCharacter, &Self::uiTargetNpc, &Self::uiTargetItemDrop, &Self::uiTargetItemsContainer,
              &Self::uiTargetVehicle, &Self::uiTargetBuilding, &Self::uiTargetHarvestable, &Self::uiNpcDialog,
              &Self::uiQuestRewardItemSelection, &Self::uiRefineItem, &Self::uiDismantleItem,
              &Self::uiBulkDismantleItems, &Self::uiRepairItem, &Self::uiEnhanceSocketItem, &Self::uiConstructBuilding,
              &Self::uiCurrentBuilding, &Self::uiCurrentDoor, &Self::uiCurrentStorage, &Self::uiCurrentWorkbench,
              &Self::uiCurrentQueuedWorkbench, &Self::uiPlayerActivateMenu, &Self::uiDealingRequest, &Self::uiDealing,
              &Self::uiPartyInvitation, &Self::uiGuildInvitation, &Self::uiPlayerStorageItems,
              &Self::uiGuildStorageItems, &Self::uiBuildingStorageItems, &Self::uiBuildingCampfireItems,
              &Self::uiBuildingCraftItems, &Self::uiCraftingQueueItems, &Self::uiItemsContainer, &Self::uiIsWarping,
              &Self::toggleUis, &Self::ignorePointerOverUIObjects, &Self::blockControllerUis, &Self::onCharacterDead,
              &Self::onCharacterRespawn>()
      .Methods<&Self::OnClickRespawn, &Self::OnClickExit, &Self::OnClickLeave, &Self::HideWindows,
               &Self::HideNpcDialog>();
}

// ---------------------------------------------------------------- made, and each frame

void UISceneGameplay::FindPanels() {
  const auto find = [this]<class Panel>(Ref<Panel>& panel) {
    if (!panel) panel = gameObject->GetComponentInChildren<Panel>(true);
  };
  const auto standIn = []<class Panel>(const Ref<Panel>& generic, auto&... panels) {
    ((panels ? void() : void(panels = generic)), ...);
  };
  find(uiNpcDialog);
  find(uiQuestRewardItemSelection);
  find(uiRefineItem);
  find(uiDismantleItem);
  find(uiBulkDismantleItems);
  find(uiRepairItem);
  find(uiEnhanceSocketItem);
  find(uiConstructBuilding);
  find(uiCurrentBuilding);
  standIn(uiCurrentBuilding, uiCurrentDoor, uiCurrentStorage, uiCurrentWorkbench, uiCurrentQueuedWorkbench);
  find(uiPlayerActivateMenu);
  find(uiDealingRequest);
  find(uiDealing);
  find(uiPartyInvitation);
  find(uiGuildInvitation);
  find(uiPlayerStorageItems);
  standIn(uiPlayerStorageItems, uiGuildStorageItems, uiBuildingStorageItems);
  find(uiBuildingCampfireItems);
  find(uiBuildingCraftItems);
  find(uiCraftingQueueItems);
  find(uiItemsContainer);
}

void UISceneGameplay::Awake() {
  BaseUISceneGameplay::Awake();
  FindPanels();
  for (const Ref<UIBase>& panel : blockControllerUis)
    if (panel) panel->CacheRoot().GetOrAddComponent<UIBlockController>();
  engine::RunHooks(*this, "Awake");
}
void UISceneGameplay::OnDestroy() {
  UISceneGlobal::HideInputDialog();  // the window that has asked is gone
  engine::RunHooks(*this, "OnDestroy");
}

static bool EndBuilding() {
  BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  return controller && controller->EndBuilding();
}

// Nothing happens while the player is typing; combat text waits until then.
void UISceneGameplay::Update() {
  if (GenericUtils::IsFocusInputField()) return;
  BaseUISceneGameplay::Update();
  for (const UIToggleUI& toggle : toggleUis) {
    if (!toggle.ui || !UIToggler::IsCalled(*toggle.ui, toggle.keyCode, toggle.buttonName)) continue;
    if (toggle.keyCode == engine::KeyCode::Escape && (CancelAim() || CloseFrontWindow() || EndBuilding())) return;
    toggle.ui->Toggle();
  }
}
// What is aimed, or the building that waits to be placed.
bool UISceneGameplay::CancelAim() {
  if (UICharacterHotkeys::UsingHotkey()) return UICharacterHotkeys::FinishHotkeyAimControls(true), true;
  auto* controller = BasePlayerCharacterController::Singleton();
  if (!controller || !controller->ConstructingBuildingEntity()) return false;
  controller->CancelBuild();
  return true;
}
// The window in front, or a talk with all that it has opened.
bool UISceneGameplay::CloseFrontWindow() {
  UIBase* front = nullptr;
  const auto consider = [&front](const Ref<UIBase>& window) {
    if (!window || !window->CacheRoot().IsActiveInHierarchy()) return;
    if (!front || window->CacheRoot().SiblingIndex() > front->CacheRoot().SiblingIndex()) front = window;
  };
  for (const UIToggleUI& toggle : toggleUis) consider(toggle.ui);
  for (const Ref<UIBase>& dialog : npcDialogs_) consider(dialog);
  consider(uiPlayerActivateMenu);
  for (UICurrentBuilding* panel : BuildingPanels()) consider(panel);
  consider(uiDealing);
  consider(gameObject->GetComponentInChildren<UICharacterHotkeyAssigner>());
  if (!front) return false;
  if (std::ranges::find(npcDialogs_, front, [](const auto& each) { return each.Get(); }) != npcDialogs_.end())
    HideNpcDialog();
  else if (auto* building = engine::Cast<UICurrentBuilding>(front)) building->OnClickDeselect();
  else if (front == uiDealing) uiDealing->OnClickCancel();  // or the other would wait
  else front->Hide();
  return true;
}

void UISceneGameplay::HideWindows() {
  for (const UIToggleUI& toggle : toggleUis)
    if (toggle.ui) toggle.ui->Hide();
  if (uiPlayerActivateMenu) uiPlayerActivateMenu->Hide();
  for (UICurrentBuilding* panel : BuildingPanels())
    if (panel) panel->Hide();
  HideNpcDialog();
  UISceneGlobal::HideInputDialog();
}

bool UISceneGameplay::IsPointerOverUIObject() {
  if (engine::Input::Current().cursorLocked) return false;  // wherever it was left, the player looks at the crosshair
  if (!UIDragHandler::DraggingObjects().empty()) return true;
  return std::ranges::any_of(
      engine::Interface::Current().Hits(engine::Input::Current().PointerPosition()), [this](const GameObject* hit) {
        return std::ranges::none_of(ignorePointerOverUIObjects, [&](const auto& ignored) { return ignored == hit; });
      });
}

// ---------------------------------------------------------------- what it listens to

template <class Listen>
void UISceneGameplay::ForEachNotice(BasePlayerCharacterEntity& character, Listen listen) {
  using Self = UISceneGameplay;
  PlayerCharacterNpcActionComponent& talk = character.NpcAction();
  listen(talk.onShowQuestRewardItemSelection, &Self::ShowQuestRewardItemSelection);
  listen(talk.onShowNpcDialog, &Self::ShowNpcDialog);
  listen(talk.onShowNpcRefineItem, &Self::OnShowNpcRefineItem);
  listen(talk.onShowNpcDismantleItem, &Self::OnShowNpcDismantleItem);
  listen(talk.onShowNpcRepairItem, &Self::OnShowNpcRepairItem);
  PlayerCharacterDealingComponent& dealing = character.Dealing();
  listen(dealing.onShowDealingRequestDialog, &Self::OnShowDealingRequest);
  listen(dealing.onShowDealingDialog, &Self::OnShowDealing);
  listen(character.onIsWarpingChange, &Self::OnIsWarpingChange);
  listen(character.onDead, &Self::OnCharacterDead);
  listen(character.onRespawn, &Self::OnCharacterRespawn);
  listen(ClientPartyActions::OnNotifyPartyInvitation(), &Self::OnNotifyPartyInvitation);
  listen(ClientGuildActions::OnNotifyGuildInvitation(), &Self::OnNotifyGuildInvitation);
}

// Also shows the death of a character that left the game dead: it comes back dead, without another event.
void UISceneGameplay::OnControllerSetup(BasePlayerCharacterEntity& character) {
  ForEachNotice(character, [this](auto& event, auto method) { event.Add(this, method); });
  if (character.IsDead()) OnCharacterDead();
}
void UISceneGameplay::OnControllerDesetup(BasePlayerCharacterEntity& character) {
  ForEachNotice(character, [this](auto& event, auto method) { event.Remove(this, method); });
}

void UISceneGameplay::OnIsWarpingChange(bool isWarping) {
  if (uiIsWarping) uiIsWarping->SetVisible(isWarping);
}

void UISceneGameplay::OnClickRespawn() { GameInstance::ClientCharacterHandlers()->RequestRespawn({.option = 0}); }
void UISceneGameplay::OnClickExit() {
  if (BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton()) manager->StopHost();
}
void UISceneGameplay::OnClickLeave() {
  const IServerUserHandlers* users = GameInstance::ServerUserHandlers();
  if (!users || users->PlayerCharactersCount() < 2) return OnClickExit();
  UISceneGlobal::ShowMessageDialog(LanguageManager::GetText("UI_LABEL_LEAVE_THE_WORLD"),
                                   LanguageManager::GetText("UI_LABEL_LEAVE_YOUR_GUESTS"),
                                   {.showButtonOkay = false,
                                    .showButtonYes = true,
                                    .showButtonNo = true,
                                    .onClickYes = {this, &UISceneGameplay::OnClickExit}});
}

// ---------------------------------------------------------------- what the player has selected

UIBaseGameEntity* UISceneGameplay::TargetPanelOf(const BaseGameEntity& entity) const {
  if (engine::Cast<BaseCharacterEntity>(&entity)) return uiTargetCharacter;
  if (engine::Cast<NpcEntity>(&entity)) return uiTargetNpc;
  if (engine::Cast<ItemDropEntity>(&entity)) return uiTargetItemDrop;
  if (engine::Cast<class ItemsContainerEntity>(&entity)) return uiTargetItemsContainer;
  if (engine::Cast<BuildingEntity>(&entity)) return uiTargetBuilding;
  if (engine::Cast<HarvestableEntity>(&entity)) return uiTargetHarvestable;
  if (engine::Cast<VehicleEntity>(&entity)) return uiTargetVehicle;
  return nullptr;
}

// Comes in every frame. Panels of other kinds see for themselves that their entity isn't the selected one any more.
void UISceneGameplay::SetTargetEntity(BaseGameEntity* entity) {
  if (entity && target_ == entity) return;
  target_ = entity;
  UIBaseGameEntity* shown = entity ? TargetPanelOf(*entity) : nullptr;
  for (UIBaseGameEntity* panel : std::initializer_list<UIBaseGameEntity*>{
           uiTargetCharacter, uiTargetNpc, uiTargetItemDrop, uiTargetItemsContainer, uiTargetBuilding,
           uiTargetHarvestable, uiTargetVehicle}) {
    if (!panel || panel == shown) continue;
    if (!entity) panel->Hide();
    else if (panel->IsVisible()) panel->ForceUpdate();
  }
  if (!shown) return;
  if (shown == uiTargetCharacter) uiTargetCharacter->hideWhileDead = false;
  shown->SetData(entity);
  shown->Show();
}

}  // namespace Kalvora
