// Which panel opens for what, and which are open.
#include "character/BaseGameplayRule.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/NpcDialog.h"
#include "inventory/ICraftingQueueSource.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "ui/hud/UIConstructBuilding.h"
#include "ui/hud/UICurrentBuilding.h"
#include "ui/hud/UIItemsContainer.h"
#include "ui/hud/UINpcDialog.h"
#include "ui/hud/UIPlayerActivateMenu.h"
#include "ui/hud/UIQuestRewardItemSelection.h"
#include "ui/hud/UISceneGameplay.h"
#include "ui/hud/social/UIInvitation.h"
#include "ui/items/UIBulkItems.h"
#include "ui/items/UICraftingQueueItems.h"
#include "ui/items/UIDealing.h"
#include "ui/items/UIDismantleItem.h"
#include "ui/items/UIEnhanceSocketItem.h"
#include "ui/items/UIItemCrafts.h"
#include "ui/items/UIRefineItem.h"
#include "ui/items/UIRepairItem.h"
#include "ui/items/UIStorageItems.h"
#include "world/buildings/CampFireEntity.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/QueuedWorkbenchEntity.h"
#include "world/buildings/WorkbenchEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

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

// ---------------------------------------------------------------- people, and what they, storages and workbenches open

void UISceneGameplay::AddNpcDialog(UIBase& dialog) {
  ForgetNpcDialog(dialog);
  npcDialogs_.emplace_back(&dialog);
  dialog.onHideWithObject.Add(this, &UISceneGameplay::ForgetNpcDialog);  // the player may open it again elsewhere
}
void UISceneGameplay::ForgetNpcDialog(UIBase& dialog) {
  std::erase_if(npcDialogs_, [&](const auto& each) { return each == &dialog; });
}

void UISceneGameplay::HideNpcDialog() {
  while (!npcDialogs_.empty()) {
    const Ref<UIBase> dialog = npcDialogs_.back();
    npcDialogs_.pop_back();
    Close(dialog);
  }
  if (const BasePlayerCharacterEntity* player = GameInstance::PlayingCharacterEntity())
    player->NpcAction().CallServerHideNpcDialog();
}

void UISceneGameplay::ShowNpcDialog(int32_t npcDialogDataId) {
  if (!uiNpcDialog) return;
  BaseNpcDialog* dialog = GameInstance::NpcDialogs().Get(npcDialogDataId);
  if (!dialog) return uiNpcDialog->Hide();
  HideQuestRewardItemSelection();  // with the next answer, the server forgets that quest
  ShowWith(uiNpcDialog, dialog);
  AddNpcDialog(*uiNpcDialog);
}
bool UISceneGameplay::IsShopDialogVisible() {
  return IsOpen(uiNpcDialog) && uiNpcDialog->Data() && uiNpcDialog->Data()->IsShop();
}

void UISceneGameplay::ShowQuestRewardItemSelection(int32_t questDataId) {
  if (!uiQuestRewardItemSelection) return;
  uiQuestRewardItemSelection->UpdateData(questDataId);
  uiQuestRewardItemSelection->Show();
  AddNpcDialog(*uiQuestRewardItemSelection);
}
void UISceneGameplay::HideQuestRewardItemSelection() { Close(uiQuestRewardItemSelection); }

void UISceneGameplay::ShowWorkbenchDialog(WorkbenchEntity& workbench) {
  if (!uiBuildingCraftItems) return;
  uiBuildingCraftItems->Show(CrafterType::Workbench, &workbench);
  AddNpcDialog(*uiBuildingCraftItems);
}
void UISceneGameplay::ShowCraftingQueueItemsDialog(ICraftingQueueSource& source) {
  BasePlayerCharacterEntity* player = GameInstance::PlayingCharacterEntity();
  if (!player || !GameInstance::Singleton()->gameplayRule->CanInteractEntity(*player, source.ObjectId()))
    return ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  if (!uiCraftingQueueItems) return;
  uiCraftingQueueItems->Show(source);
  AddNpcDialog(*uiCraftingQueueItems);
}

// ---------------------------------------------------------------- services for one thing

void UISceneGameplay::ShowRefineItemDialog(InventoryType type, int32_t index) {
  ShowWith(uiRefineItem, UIOwningCharacterItemData{type, index});
}
void UISceneGameplay::ShowDismantleItemDialog(InventoryType type, int32_t index) {
  ShowWith(uiDismantleItem, UIOwningCharacterItemData{type, index});
}
void UISceneGameplay::ShowRepairItemDialog(InventoryType type, int32_t index) {
  ShowWith(uiRepairItem, UIOwningCharacterItemData{type, index});
}
void UISceneGameplay::ShowEnhanceSocketItemDialog(InventoryType type, int32_t index) {
  ShowWith(uiEnhanceSocketItem, UIOwningCharacterItemData{type, index});
}

// Shows a service that an NPC offers: the player has chosen nothing yet, and it closes with the talk.
template <class Panel>
void UISceneGameplay::ShowService(const Ref<Panel>& panel) {
  if (!panel) return;
  ShowWith(panel, UIOwningCharacterItemData{InventoryType::NonEquipItems, -1});
  AddNpcDialog(*panel);
}
void UISceneGameplay::OnShowNpcRefineItem() { ShowService(uiRefineItem); }
void UISceneGameplay::OnShowNpcDismantleItem() { ShowService(uiDismantleItem); }
void UISceneGameplay::OnShowNpcRepairItem() { ShowService(uiRepairItem); }

bool UISceneGameplay::IsRefineItemDialogVisible() { return IsOpen(uiRefineItem); }
bool UISceneGameplay::IsDismantleItemDialogVisible() { return IsOpen(uiDismantleItem) || IsOpen(uiBulkDismantleItems); }
bool UISceneGameplay::IsRepairItemDialogVisible() { return IsOpen(uiRepairItem); }
bool UISceneGameplay::IsEnhanceSocketItemDialogVisible() { return IsOpen(uiEnhanceSocketItem); }

// ---------------------------------------------------------------- storages, and what lies about

std::array<UIStorageItems*, 4> UISceneGameplay::StoragePanels() const {
  return {uiPlayerStorageItems, uiGuildStorageItems, uiBuildingStorageItems, uiBuildingCampfireItems};
}
bool UISceneGameplay::IsStorageDialogVisible() {
  return std::ranges::any_of(StoragePanels(), [](UIStorageItems* panel) { return panel && panel->IsVisible(); });
}

// The server has closed the one before: its window need not ask for that.
void UISceneGameplay::ShowStorageDialog(StorageType type, const std::string& ownerId, uint32_t objectId,
                                        int16_t weightLimit, int16_t slotLimit) {
  for (UIStorageItems* panel : StoragePanels())
    if (panel) panel->Hide(true);
  BaseGameEntity* building = type == StorageType::Building ? BaseGameEntity::FindByObjectId(objectId) : nullptr;
  UIStorageItems* panel = nullptr;
  if (type == StorageType::Player) panel = uiPlayerStorageItems;
  else if (type == StorageType::Guild) panel = uiGuildStorageItems;
  else if (engine::Cast<CampFireEntity>(building)) panel = uiBuildingCampfireItems;
  else if (engine::Cast<StorageEntity>(building)) panel = uiBuildingStorageItems;
  if (!panel) return;
  panel->Show(type, ownerId, building, weightLimit, slotLimit);
  AddNpcDialog(*panel);
}
void UISceneGameplay::HideStorageDialog() {
  for (UIStorageItems* panel : StoragePanels())
    if (panel) panel->Hide();
}

void UISceneGameplay::ShowItemsContainerDialog(class ItemsContainerEntity& container) {
  if (uiItemsContainer) uiItemsContainer->Show(container);
}
void UISceneGameplay::HideItemsContainerDialog() { Close(uiItemsContainer); }
bool UISceneGameplay::IsItemsContainerDialogVisible() { return IsOpen(uiItemsContainer); }
class ItemsContainerEntity* UISceneGameplay::ItemsContainerEntity() {
  return uiItemsContainer ? uiItemsContainer->TargetEntity() : nullptr;
}

// ---------------------------------------------------------------- other players

void UISceneGameplay::SetActivePlayerCharacter(BasePlayerCharacterEntity* player) {
  ShowWith(uiPlayerActivateMenu, player);
}
void UISceneGameplay::OnShowDealingRequest(BasePlayerCharacterEntity& player) { ShowWith(uiDealingRequest, &player); }
void UISceneGameplay::OnShowDealing(BasePlayerCharacterEntity& player) { ShowWith(uiDealing, &player); }
bool UISceneGameplay::IsDealingDialogVisibleWithDealingState() {
  return IsOpen(uiDealing) && uiDealing->DealingState() == DealingState::Dealing;
}

void UISceneGameplay::OnNotifyPartyInvitation(const PartyInvitationData& invitation) {
  ShowWith(uiPartyInvitation, invitation);
}
void UISceneGameplay::OnNotifyGuildInvitation(const GuildInvitationData& invitation) {
  ShowWith(uiGuildInvitation, invitation);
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
std::array<UICurrentBuilding*, 5> UISceneGameplay::BuildingPanels() const {
  return {uiCurrentDoor, uiCurrentStorage, uiCurrentWorkbench, uiCurrentQueuedWorkbench, uiCurrentBuilding};
}
void UISceneGameplay::HideCurrentBuildingDialog() {
  for (UICurrentBuilding* panel : BuildingPanels())
    if (panel) panel->Hide();
  onHideCurrentBuildingDialog.Raise();
}

}  // namespace Kalvora
