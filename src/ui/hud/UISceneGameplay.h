// The game's HUD and windows. It draws nothing itself: it has the panels, and opens and closes them for controllers,
// views of items and server messages. Any of them may be missing.
//
// A panel that the layout doesn't name is looked for below the screen by its class. How a new window joins:
// docs/adding.md.
#pragma once

#include <array>

#include "engine/input/KeyCode.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/framework/UIBase.h"

namespace Kalvora {

class UIBaseGameEntity;
class UIBulkDismantleItems;
class UICampfireItems;
class UICharacterEntity;
class UIConstructBuilding;
class UICraftingQueueItems;
class UICurrentBuilding;
class UIDamageableEntity;
class UIDealing;
class UIDealingRequest;
class UIDismantleItem;
class UIEnhanceSocketItem;
class UIGuildInvitation;
class UIItemCrafts;
class UIItemsContainer;
class UIPartyInvitation;
class UIPlayerActivateMenu;
class UIQuestRewardItemSelection;
class UIRefineItem;
class UIRepairItem;
class UIStorageItems;
struct GuildInvitationData;
struct PartyInvitationData;

class UISceneGameplay : public Described<UISceneGameplay, BaseUISceneGameplay> {
 public:
  // A window, and what opens and closes it: a key, or what InputSettings.json names so. Escape first ends
  // an aim, then closes what is open.
  struct UIToggleUI {
    Ref<UIBase> ui;
    engine::KeyCode keyCode = engine::KeyCode::None;
    std::string buttonName;
    static void Describe(ClassBuilder<UIToggleUI>& toggle);
  };
  static void Describe(ClassBuilder<UISceneGameplay>& screen);

  // ---- what the player has selected. Several kinds may share a panel.
  Ref<UICharacterEntity> uiTargetCharacter;
  Ref<UIBaseGameEntity> uiTargetNpc, uiTargetItemDrop, uiTargetItemsContainer, uiTargetVehicle;
  Ref<UIDamageableEntity> uiTargetBuilding, uiTargetHarvestable;

  // ---- panels
  Ref<UINpcDialog> uiNpcDialog;
  Ref<UIQuestRewardItemSelection> uiQuestRewardItemSelection;
  Ref<UIRefineItem> uiRefineItem;
  Ref<UIDismantleItem> uiDismantleItem;
  Ref<UIBulkDismantleItems> uiBulkDismantleItems;
  Ref<UIRepairItem> uiRepairItem;
  Ref<UIEnhanceSocketItem> uiEnhanceSocketItem;
  Ref<UIConstructBuilding> uiConstructBuilding;
  Ref<UICurrentBuilding> uiCurrentBuilding;  // in place of those below that are missing
  Ref<UICurrentBuilding> uiCurrentDoor, uiCurrentStorage, uiCurrentWorkbench, uiCurrentQueuedWorkbench;
  Ref<UIPlayerActivateMenu> uiPlayerActivateMenu;
  Ref<UIDealingRequest> uiDealingRequest;
  Ref<UIDealing> uiDealing;
  Ref<UIPartyInvitation> uiPartyInvitation;
  Ref<UIGuildInvitation> uiGuildInvitation;
  Ref<UIStorageItems> uiPlayerStorageItems;  // the same for these two
  Ref<UIStorageItems> uiGuildStorageItems, uiBuildingStorageItems;
  Ref<UICampfireItems> uiBuildingCampfireItems;
  Ref<UIItemCrafts> uiBuildingCraftItems;
  Ref<UICraftingQueueItems> uiCraftingQueueItems;
  Ref<UIItemsContainer> uiItemsContainer;
  Ref<UIBase> uiIsWarping;  // shown on the way to another map

  std::vector<UIToggleUI> toggleUis;
  std::vector<Ref<GameObject>> ignorePointerOverUIObjects;  // presses on them are meant for the world
  std::vector<Ref<UIBase>> blockControllerUis;              // while one of them is open, the character stands still
  Event<> onCharacterDead, onCharacterRespawn;
  Event<BuildingEntity&> onShowConstructBuildingDialog, onShowCurrentBuildingDialog;
  Event<> onHideConstructBuildingDialog, onHideCurrentBuildingDialog;

  // ---- buttons
  void OnClickRespawn();
  void OnClickExit();   // ends the game on this device, for guests too when it is their host
  void OnClickLeave();  // the same, but asks for confirmation at a host with guests
  void HideWindows();   // those that keys open, the talk, and the menus of players and buildings

  // ---- BaseUISceneGameplay
  bool IsPointerOverUIObject() override;
  void OnControllerSetup(BasePlayerCharacterEntity& characterEntity) override;
  void OnControllerDesetup(BasePlayerCharacterEntity& characterEntity) override;
  void SetTargetEntity(BaseGameEntity* entity) override;
  void SetActivePlayerCharacter(BasePlayerCharacterEntity* playerCharacter) override;
  void ShowNpcDialog(int32_t npcDialogDataId) override;
  void HideNpcDialog() override;
  void ShowQuestRewardItemSelection(int32_t questDataId) override;
  void HideQuestRewardItemSelection() override;
  void ShowConstructBuildingDialog(BuildingEntity* buildingEntity) override;
  void HideConstructBuildingDialog() override;
  void ShowCurrentBuildingDialog(BuildingEntity* buildingEntity) override;
  void HideCurrentBuildingDialog() override;
  void ShowWorkbenchDialog(WorkbenchEntity& workbenchEntity) override;
  void ShowCraftingQueueItemsDialog(ICraftingQueueSource& source) override;
  bool IsDealingDialogVisibleWithDealingState() override;

  // ---- IItemUIVisibilityManager, IItemsContainerUIVisibilityManager
  bool IsShopDialogVisible() override;
  bool IsRefineItemDialogVisible() override;
  bool IsDismantleItemDialogVisible() override;
  bool IsRepairItemDialogVisible() override;
  bool IsEnhanceSocketItemDialogVisible() override;
  bool IsStorageDialogVisible() override;
  bool IsItemsContainerDialogVisible() override;
  void ShowRefineItemDialog(InventoryType inventoryType, int32_t indexOfData) override;
  void ShowDismantleItemDialog(InventoryType inventoryType, int32_t indexOfData) override;
  void ShowRepairItemDialog(InventoryType inventoryType, int32_t indexOfData) override;
  void ShowEnhanceSocketItemDialog(InventoryType inventoryType, int32_t indexOfData) override;
  void ShowStorageDialog(StorageType storageType, const std::string& storageOwnerId, uint32_t objectId,
                         int16_t weightLimit, int16_t slotLimit) override;
  void HideStorageDialog() override;
  void ShowItemsContainerDialog(class ItemsContainerEntity& itemsContainerEntity) override;
  void HideItemsContainerDialog() override;
  class ItemsContainerEntity* ItemsContainerEntity() override;

  // ---- what the server and the character tell
  void OnShowNpcRefineItem();
  void OnShowNpcDismantleItem();
  void OnShowNpcRepairItem();
  void OnShowDealingRequest(BasePlayerCharacterEntity& playerCharacter);
  void OnShowDealing(BasePlayerCharacterEntity& playerCharacter);
  void OnIsWarpingChange(bool isWarping);
  void OnCharacterDead() { onCharacterDead.Raise(); }
  void OnCharacterRespawn() { onCharacterRespawn.Raise(); }
  void OnNotifyPartyInvitation(const PartyInvitationData& invitation);
  void OnNotifyGuildInvitation(const GuildInvitationData& invitation);

  void Awake() override;
  void Update() override;
  void OnDestroy() override;

 private:
  void FindPanels();
  bool CancelAim();         // false: nothing is aimed
  bool CloseFrontWindow();  // false: none is open
  template <class Listen>
  void ForEachNotice(BasePlayerCharacterEntity& character, Listen listen);
  UIBaseGameEntity* TargetPanelOf(const BaseGameEntity& entity) const;
  std::array<UIStorageItems*, 4> StoragePanels() const;
  std::array<UICurrentBuilding*, 5> BuildingPanels() const;
  void AddNpcDialog(UIBase& dialog);
  void ForgetNpcDialog(UIBase& dialog);
  template <class Panel>
  void ShowService(const Ref<Panel>& panel);

  Ref<BaseGameEntity> target_;
  std::vector<Ref<UIBase>> npcDialogs_;  // opened by people, storages and workbenches: they close together
};

}  // namespace Kalvora
