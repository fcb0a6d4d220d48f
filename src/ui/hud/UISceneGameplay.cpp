#include "ui/hud/UISceneGameplay.h"

#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/input/Input.h"
#include "engine/object/Hooks.h"
#include "engine/ui/Interface.h"
#include "net/client/ClientHandlers.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/messages/CharacterMessages.h"
#include "ui/framework/UIBlockController.h"
#include "ui/framework/UIDragHandler.h"
#include "ui/framework/UIToggler.h"
#include "ui/hud/UICharacterEntity.h"
#include "ui/hud/UIConstructBuilding.h"
#include "ui/hud/UICurrentBuilding.h"
#include "ui/hud/UIPlayerActivateMenu.h"
#include "ui/items/UIDealing.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/QueuedWorkbenchEntity.h"
#include "world/buildings/StorageEntity.h"
#include "world/buildings/WorkbenchEntity.h"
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
              &Self::uiTargetVehicle, &Self::uiTargetBuilding, &Self::uiTargetHarvestable, &Self::uiConstructBuilding,
              &Self::uiCurrentBuilding, &Self::uiCurrentDoor, &Self::uiCurrentStorage, &Self::uiCurrentWorkbench,
              &Self::uiCurrentQueuedWorkbench, &Self::uiPlayerActivateMenu, &Self::uiDealingRequest, &Self::uiDealing,
              &Self::uiIsWarping, &Self::toggleUis, &Self::ignorePointerOverUIObjects, &Self::blockControllerUis,
              &Self::onCharacterDead, &Self::onCharacterRespawn>()
      .Methods<&Self::OnClickRespawn, &Self::OnClickExit, &Self::HideNpcDialog>();
}

// ---------------------------------------------------------------- made, and each frame

void UISceneGameplay::FindPanels() {
  const auto find = [this]<class Panel>(Ref<Panel>& panel) {
    if (!panel) panel = gameObject->GetComponentInChildren<Panel>(true);
  };
  find(uiConstructBuilding);
  find(uiCurrentBuilding);
  for (auto* panel : {&uiCurrentDoor, &uiCurrentStorage, &uiCurrentWorkbench, &uiCurrentQueuedWorkbench})
    if (!*panel) *panel = uiCurrentBuilding;
  find(uiPlayerActivateMenu);
  find(uiDealingRequest);
  find(uiDealing);
}

void UISceneGameplay::Awake() {
  BaseUISceneGameplay::Awake();
  FindPanels();
  for (const Ref<UIBase>& panel : blockControllerUis)
    if (panel) panel->CacheRoot().GetOrAddComponent<UIBlockController>();
  engine::RunHooks(*this, "Awake");
}
void UISceneGameplay::OnDestroy() { engine::RunHooks(*this, "OnDestroy"); }

// Nothing happens while the player writes; the amounts over heads wait until he has finished.
void UISceneGameplay::Update() {
  if (GenericUtils::IsFocusInputField()) return;
  BaseUISceneGameplay::Update();
  for (const UIToggleUI& toggle : toggleUis)
    if (toggle.ui && UIToggler::IsCalled(*toggle.ui, toggle.keyCode, toggle.buttonName)) toggle.ui->Toggle();
}

bool UISceneGameplay::IsPointerOverUIObject() {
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
  PlayerCharacterDealingComponent& dealing = character.Dealing();
  listen(dealing.onShowDealingRequestDialog, &Self::OnShowDealingRequest);
  listen(dealing.onShowDealingDialog, &Self::OnShowDealing);
  listen(character.onIsWarpingChange, &Self::OnIsWarpingChange);
  listen(character.onDead, &Self::OnCharacterDead);
  listen(character.onRespawn, &Self::OnCharacterRespawn);
}

// Who has left the game dead comes back dead, and nobody tells of it again.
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
  UIBaseGameEntity* shown = entity ? TargetPanelOf(*entity) : nullptr;
  if (shown && shown->IsVisible() && shown->Entity() == entity) return;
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

// Gives a panel what it is about, and opens it.
template <class Panel, class Data>
static void ShowWith(const Ref<Panel>& panel, Data&& data) {
  if (!panel) return;
  panel->SetData(std::forward<Data>(data));
  panel->Show();
}
template <class Panel>
static bool IsOpen(const Ref<Panel>& panel) {
  return panel && panel->IsVisible();
}
template <class Panel>
static void Close(const Ref<Panel>& panel) {
  if (panel) panel->Hide();
}

void UISceneGameplay::SetActivePlayerCharacter(BasePlayerCharacterEntity* player) {
  ShowWith(uiPlayerActivateMenu, player);
}

// ---------------------------------------------------------------- trades

void UISceneGameplay::OnShowDealingRequest(BasePlayerCharacterEntity& player) { ShowWith(uiDealingRequest, &player); }
void UISceneGameplay::OnShowDealing(BasePlayerCharacterEntity& player) { ShowWith(uiDealing, &player); }
bool UISceneGameplay::IsDealingDialogVisibleWithDealingState() {
  return IsOpen(uiDealing) && uiDealing->DealingState() == DealingState::Dealing;
}

// ---------------------------------------------------------------- buildings

void UISceneGameplay::ShowConstructBuildingDialog(BuildingEntity* building) {
  HideConstructBuildingDialog();
  if (!building) return;
  if (uiConstructBuilding) uiConstructBuilding->Show();
  onShowConstructBuildingDialog.Raise(*building);
}
void UISceneGameplay::HideConstructBuildingDialog() {
  Close(uiConstructBuilding);
  onHideConstructBuildingDialog.Raise();
}

void UISceneGameplay::ShowCurrentBuildingDialog(BuildingEntity* building) {
  HideCurrentBuildingDialog();
  if (!building) return;
  const auto& panel = engine::Cast<DoorEntity>(building)              ? uiCurrentDoor
                      : engine::Cast<StorageEntity>(building)         ? uiCurrentStorage
                      : engine::Cast<WorkbenchEntity>(building)       ? uiCurrentWorkbench
                      : engine::Cast<QueuedWorkbenchEntity>(building) ? uiCurrentQueuedWorkbench
                                                                      : uiCurrentBuilding;
  if (panel) panel->Show();
  onShowCurrentBuildingDialog.Raise(*building);
}
void UISceneGameplay::HideCurrentBuildingDialog() {
  for (const auto* panel :
       {&uiCurrentDoor, &uiCurrentStorage, &uiCurrentWorkbench, &uiCurrentQueuedWorkbench, &uiCurrentBuilding})
    Close(*panel);
  onHideCurrentBuildingDialog.Raise();
}

// ---------------------------------------------------------------- people, and what they and workbenches open

void UISceneGameplay::AddNpcDialog(UIBase& dialog) {
  if (std::ranges::find(npcDialogs_, &dialog, [](const auto& each) { return each.Get(); }) == npcDialogs_.end())
    npcDialogs_.emplace_back(&dialog);
}

void UISceneGameplay::HideNpcDialog() {
  while (!npcDialogs_.empty()) {
    const Ref<UIBase> dialog = npcDialogs_.back();
    npcDialogs_.pop_back();
    if (dialog) dialog->Hide();
  }
  if (const BasePlayerCharacterEntity* player = GameInstance::PlayingCharacterEntity())
    player->NpcAction().CallServerHideNpcDialog();
}

void UISceneGameplay::ShowNpcDialog(int32_t) {}
void UISceneGameplay::ShowQuestRewardItemSelection(int32_t) {}
void UISceneGameplay::HideQuestRewardItemSelection() {}
void UISceneGameplay::ShowWorkbenchDialog(WorkbenchEntity&) {}
void UISceneGameplay::ShowCraftingQueueItemsDialog(ICraftingQueueSource&) {}
bool UISceneGameplay::IsShopDialogVisible() { return false; }
bool UISceneGameplay::IsRefineItemDialogVisible() { return false; }
bool UISceneGameplay::IsDismantleItemDialogVisible() { return false; }
bool UISceneGameplay::IsRepairItemDialogVisible() { return false; }
bool UISceneGameplay::IsEnhanceSocketItemDialogVisible() { return false; }
bool UISceneGameplay::IsStorageDialogVisible() { return false; }
bool UISceneGameplay::IsItemsContainerDialogVisible() { return false; }
void UISceneGameplay::ShowRefineItemDialog(InventoryType, int32_t) {}
void UISceneGameplay::ShowDismantleItemDialog(InventoryType, int32_t) {}
void UISceneGameplay::ShowRepairItemDialog(InventoryType, int32_t) {}
void UISceneGameplay::ShowEnhanceSocketItemDialog(InventoryType, int32_t) {}
void UISceneGameplay::ShowStorageDialog(StorageType, const std::string&, uint32_t, int16_t, int16_t) {}
void UISceneGameplay::HideStorageDialog() {}
void UISceneGameplay::ShowItemsContainerDialog(class ItemsContainerEntity&) {}
void UISceneGameplay::HideItemsContainerDialog() {}
class ItemsContainerEntity* UISceneGameplay::ItemsContainerEntity() { return nullptr; }

}  // namespace Kalvora
