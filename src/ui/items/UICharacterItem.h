// One item: a slot of a bag, a worn piece, an offer, and the dialog with all details and actions. What is shown depends
// on the layout's widgets; all are optional.
//
// An action is for the item that was seen when it was clicked. When the player is asked how many, the item is looked
// for again by its id, wherever it lies by then; when it is gone, nothing is done.
#pragma once

#include "core/StorageId.h"
#include "core/localisation/LanguageManager.h"
#include "ui/character/UIDataForCharacter.h"
#include "ui/framework/GameDataWidgets.h"
#include "ui/framework/UIGageValue.h"
#include "ui/framework/UISelectionManager.h"
#include "ui/items/CoolDownWidgets.h"
#include "ui/items/UICharacterItemData.h"

namespace Kalvora {

class UIArmorAmount;
class UIArmorAmounts;
class UIAttributeAmounts;
class UIBuff;
class UICharacterStats;
class UIDamageElementAmount;
class UIDamageElementAmounts;
class UIDismantleItem;
class UIEquipmentItemRequirement;
class UIEquipmentSet;
class UIEquipmentSockets;
class UIRefineItem;
class UIRepairItem;
class UIResistanceAmounts;
class UISkillLevels;

class UICharacterItem : public Described<UICharacterItem, UIDataForCharacter<UICharacterItemData>>,
                        public GameDataWidgets,
                        public CoolDownWidgets {
 public:
  static void Describe(ClassBuilder<UICharacterItem>& view);

  // ---- how it says things, beside its title and description
  UILocaleKeySetting formatKeyRarityTitle = UIFormatKeys::UI_FORMAT_ITEM_RARITY;
  UILocaleKeySetting formatKeyLevel = UIFormatKeys::UI_FORMAT_LEVEL;
  UILocaleKeySetting formatKeyRefineLevel = UIFormatKeys::UI_FORMAT_ITEM_REFINE_LEVEL;
  UILocaleKeySetting formatKeyTitleWithRefineLevel = UIFormatKeys::UI_FORMAT_ITEM_TITLE_WITH_REFINE_LEVEL;
  UILocaleKeySetting formatKeySellPrice = UIFormatKeys::UI_FORMAT_SELL_PRICE;
  UILocaleKeySetting formatKeyStack = UIFormatKeys::UI_FORMAT_ITEM_STACK;
  UILocaleKeySetting formatKeyDurability = UIFormatKeys::UI_FORMAT_ITEM_DURABILITY;
  UILocaleKeySetting formatKeyWeight = UIFormatKeys::UI_FORMAT_WEIGHT;
  UILocaleKeySetting formatKeyExp = UIFormatKeys::UI_FORMAT_CURRENT_EXP;
  UILocaleKeySetting formatKeyLockRemainsDuration = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyBuilding = UIFormatKeys::UI_FORMAT_ITEM_BUILDING;
  UILocaleKeySetting formatKeyPet = UIFormatKeys::UI_FORMAT_ITEM_PET;
  UILocaleKeySetting formatKeyMount = UIFormatKeys::UI_FORMAT_ITEM_MOUNT;
  UILocaleKeySetting formatKeySkill = UIFormatKeys::UI_FORMAT_ITEM_SKILL;
  UILocaleKeySetting formatKeyItemType = UIFormatKeys::UI_FORMAT_ITEM_TYPE;

  // ---- the widgets
  Ref<TextWrapper> uiTextRarity, uiTextLevel, uiTextItemType, uiTextSellPrice;
  Ref<TextWrapper> uiTextStack, uiTextDurability, uiTextWeight, uiTextExp, uiTextLockRemainsDuration;
  Ref<TextWrapper> uiTextBuilding, uiTextPet, uiTextMount, uiTextSkill;
  Ref<TextWrapper> uiTextCurrentAmmo, uiTextReserveAmmo, uiTextSumAmmo;
  Ref<engine::Image> imageIconBack, imageIconRank, imageRarity;
  UIGageValue uiGageDurability, uiGageExp, gageAmmo;
  std::vector<Ref<GameObject>> lockObjects, noLockObjects;                // it can't be used yet, or it can
  std::vector<Ref<GameObject>> requireAmmoSymbols, noRequireAmmoSymbols;  // a weapon that shoots, or anything else

  // ---- views for parts of it
  Ref<UIEquipmentItemRequirement> uiRequirement;
  Ref<UICharacterStats> uiIncreaseStats, uiIncreaseStatsRate;
  Ref<UIAttributeAmounts> uiIncreaseAttributes, uiIncreaseAttributesRate;
  Ref<UIResistanceAmounts> uiIncreaseResistances;
  Ref<UIArmorAmounts> uiIncreaseArmors;
  Ref<UIDamageElementAmounts> uiIncreaseDamages;
  Ref<UISkillLevels> uiIncreaseSkillLevels;
  Ref<UIEquipmentSet> uiEquipmentSet;
  Ref<UIEquipmentSockets> uiEquipmentSockets;
  Ref<UIArmorAmount> uiArmorAmount;
  Ref<UIDamageElementAmount> uiDamageAmount;
  Ref<UIBuff> uiBuff;  // what drinking or eating it does
  Ref<UIRefineItem> uiRefineItem;
  Ref<UIDismantleItem> uiDismantleItem;
  Ref<UIRepairItem> uiRepairItem;

  // ---- other views of items that go with it
  std::vector<Ref<UICharacterItem>> clones;                 // show the same
  Ref<UICharacterItem> uiNextLevelItem;                     // what refining would make of it
  std::vector<Ref<UICharacterItem>> uiComparingEquipments;  // what the player wears in its place

  bool showAmountWhenMaxIsOne = false;
  bool showLevelAsDefault = false;  // equipment says its level, not how often it was refined
  bool dontShowRefineLevelZero = false;
  bool dontAppendRefineLevelToTitle = false;
  bool dontShowComparingEquipments = false;

  // ---- what it tells its layout, with each new item and when a window opens or closes
  Event<> onSetLevelZeroData, onSetNonLevelZeroData;
  Event<> onSetEquippedData, onSetUnEquippedData, onSetUnEquippableData, onSetUsableData;
  Event<> onSetStorageItemData, onSetItemsContainerItemData, onSetUnknowSourceData;
  Event<> onNpcSellItemDialogAppear, onNpcSellItemDialogDisappear;
  Event<> onRefineItemDialogAppear, onRefineItemDialogDisappear;
  Event<> onDismantleItemDialogAppear, onDismantleItemDialogDisappear;
  Event<> onRepairItemDialogAppear, onRepairItemDialogDisappear;
  Event<> onEnhanceSocketItemDialogAppear, onEnhanceSocketItemDialogDisappear;
  Event<> onStorageDialogAppear, onStorageDialogDisappear;
  Event<> onEnterDealingState, onExitDealingState;

  // ---- the item, and as what it can be seen: none for an empty slot, and for what is of another kind
  const CharacterItemPtr& CharacterItem() const { return Data().characterItem; }
  int16_t Level() const { return Data().targetLevel; }
  enum InventoryType InventoryType() const { return Data().inventoryType; }
  BaseItem* Item() const;
  IUsableItem* UsableItem() const;
  IEquipmentItem* EquipmentItem() const;
  IArmorItem* ArmorItem() const;
  IShieldItem* ShieldItem() const;
  IDefendEquipmentItem* DefendItem() const;  // armour or shield
  IWeaponItem* WeaponItem() const;
  IPotionItem* PotionItem() const;
  IAmmoItem* AmmoItem() const;
  IBuildingItem* BuildingItem() const;
  IPetItem* PetItem() const;
  ISocketEnhancerItem* SocketEnhancerItem() const;
  IMountItem* MountItem() const;
  ISkillItem* SkillItem() const;

  // ---- a place for equipment: what shows the character's body calls this once for each of its slots
  void SetupAsEquipSlot(std::string equipPosition, uint8_t equipSlotIndex);
  bool IsSetupAsEquipSlot() const { return isSetupAsEquipSlot_; }
  const std::string& EquipPosition() const { return equipPosition_; }
  uint8_t EquipSlotIndex() const { return equipSlotIndex_; }  // for a hand, the weapon set

  void SetupAndShowUIComparingEquipment(int index, const CharacterItemPtr& characterItem,
                                        enum InventoryType inventoryType, int32_t indexOfData);

  // ---- what buttons and drops do: UICharacterItem_Actions.cpp. Nothing for what isn't the player's own, or lies where
  // the action has no sense; the server refuses the rest and says why.
  void OnRightClick();  // the quick way: what the open windows are for, else it is used
  void OnDoubleClick();
  void OnClickEquip();
  void OnClickUnEquip();
  void OnClickUse();
  void OnClickDrop();
  void OnClickSell();
  void OnClickSetDealingItem();
  void OnClickMoveToStorage() { OnClickMoveToStorage(-1); }
  void OnClickMoveToStorage(int16_t storageItemIndex);  // -1: wherever there is room
  void OnClickMoveFromStorage();
  void OnClickMoveFromStorage(enum InventoryType inventoryType, uint8_t equipSlotIndex, int16_t inventoryItemIndex);
  void OnClickPickUpFromContainer();
  void OnClickDismantleItem();
  void OnClickRefineItem();
  void OnClickRepairItem();
  void OnClickSetRefineItem();  // these open the window of the service
  void OnClickSetDismantleItem();
  void OnClickSetRepairItem();
  void OnClickSetEnhanceSocketItem();

  // So many of the item that was clicked.
  void OnDropAmountConfirmed(int32_t amount);
  void OnSellItemAmountConfirmed(int32_t amount);
  void OnSetDealingItemAmountConfirmed(int32_t amount);
  void OnClickMoveToStorageConfirmed(int16_t storageItemIndex, int32_t amount);
  void OnClickMoveFromStorageConfirmed(enum InventoryType inventoryType, uint8_t equipSlotIndex,
                                       int16_t inventoryItemIndex, int32_t amount);
  void OnClickPickUpFromContainerConfirmed(int32_t amount);
  void OnDismantleItemAmountConfirmed(int32_t amount);

  // ---- which windows are open and take this item: UICharacterItem_States.cpp. initData: tells it in any case.
  void UpdateShopUIVisibility(bool initData);
  void UpdateRefineItemUIVisibility(bool initData);
  void UpdateDismantleItemUIVisibility(bool initData);
  void UpdateRepairItemUIVisibility(bool initData);
  void UpdateEnhanceSocketUIVisibility(bool initData);
  void UpdateStorageUIVisibility(bool initData);
  void UpdateDealingState(bool initData);

  // ---- its clock, in the same file
  void UpdateLockRemainsDuration(float deltaTime);

  void Update() override;
  void OnDisable() override;

 protected:
  void UpdateData() override;
  void UpdateUI() override;

 private:
  void TellWhereItIs();
  void ShowTexts();
  void ShowPictures();
  void ShowStack();
  void ShowDurability();
  void ShowAmmo();
  void ShowExp();
  void ShowUses();
  static void DescribeServices(ClassBuilder<UICharacterItem>& view);  // these two: UICharacterItem_Services.cpp
  void ShowServices();
  static void DescribeBonuses(ClassBuilder<UICharacterItem>& view);  // these five: UICharacterItem_Bonuses.cpp
  void ShowBonuses();
  void ShowRequirement();
  void ShowIncreases();
  void ShowAmounts();
  void ShowOtherViews();
  void ShowComparingEquipments();

  const BaseSkill* UsingSkill() const;
  void UpdateAllStates(bool initData);
  bool IsEquipmentToServe() const;
  void TellState(bool& isOn, bool holds, bool initData, const Event<>& appear, const Event<>& disappear);

  // The item that was clicked. Its place is looked up again when the player has said how many.
  struct Clicked {
    std::string id;
    enum InventoryType inventoryType {};
    StorageId storage;  // that was open
  };
  struct Place {
    int16_t index, amount;
    uint8_t equipSlotIndex;  // for a hand, the weapon set
  };
  bool Click(std::initializer_list<enum InventoryType> from);  // it is the player's own and lies there
  void AskAmount(UITextKeys title, UITextKeys description, std::function<void(int32_t)> onConfirm, int32_t lowest = 1);
  std::optional<Place> TakeClicked(int32_t amount);
  bool IsInReach() const;
  bool IsInReachOrRefused() const;  // the player reads where it has to be
  template <class Sender, class Asked>
  void AskOnce(const Sender& request, const Asked& asked);
  void ShowService(void (IItemUIVisibilityManager::*show)(enum InventoryType, int32_t));
  void ClearSelection();

  bool isSellItemDialogAppeared_ = false, isRefineItemDialogAppeared_ = false, isDismantleItemDialogAppeared_ = false;
  bool isRepairItemDialogAppeared_ = false, isEnhanceSocketItemDialogAppeared_ = false;
  bool isStorageDialogAppeared_ = false, isDealingStateEntered_ = false;
  float lockRemainsDuration_ = 0;  // seconds
  bool dirtyIsLock_ = false;
  Clicked clicked_;
  std::shared_ptr<class OneRequest> request_;  // of the services that need no NPC

  bool isSetupAsEquipSlot_ = false;
  std::string equipPosition_;
  uint8_t equipSlotIndex_ = 0;
};

class UICharacterItemSelectionManager
    : public Described<UICharacterItemSelectionManager, UISelectionManagerOf<UICharacterItem>> {};

// Marks the part of a layout that says an item's title.
class UICharacterItemTitleSetter : public Described<UICharacterItemTitleSetter, Component> {};

}  // namespace Kalvora
