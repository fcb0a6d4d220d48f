#include "ui/items/UICharacterItem.h"

#include "character/CharacterRelatesDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/ExpTree.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemRefine.h"
#include "inventory/ItemStacks.h"
#include "ui/items/OneRequest.h"
#include "ui/items/UIAmmoAmount.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/VehicleEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterItem, UICharacterItemSelectionManager, UICharacterItemTitleSetter> registered;

void UICharacterItem::Describe(ClassBuilder<UICharacterItem>& view) {
  using Self = UICharacterItem;
  DescribeGameData(view);
  DescribeCoolDown(view);
  view.Fields<&Self::formatKeyRarityTitle, &Self::formatKeyLevel, &Self::formatKeyRefineLevel,
              &Self::formatKeyTitleWithRefineLevel, &Self::formatKeySellPrice, &Self::formatKeyStack,
              &Self::formatKeyDurability, &Self::formatKeyWeight, &Self::formatKeyExp,
              &Self::formatKeyLockRemainsDuration, &Self::formatKeyBuilding, &Self::formatKeyPet, &Self::formatKeyMount,
              &Self::formatKeySkill, &Self::formatKeyItemType>()
      .Fields<&Self::uiTextRarity, &Self::uiTextLevel, &Self::uiTextItemType, &Self::uiTextSellPrice,
              &Self::uiTextStack, &Self::uiTextDurability, &Self::uiTextWeight, &Self::uiTextExp,
              &Self::uiTextLockRemainsDuration, &Self::uiTextBuilding, &Self::uiTextPet, &Self::uiTextMount,
              &Self::uiTextSkill, &Self::uiTextCurrentAmmo, &Self::uiTextReserveAmmo, &Self::uiTextSumAmmo,
              &Self::imageIconBack, &Self::imageIconRank, &Self::imageRarity, &Self::uiGageDurability, &Self::uiGageExp,
              &Self::gageAmmo, &Self::lockObjects, &Self::noLockObjects, &Self::requireAmmoSymbols,
              &Self::noRequireAmmoSymbols>()
      .Fields<&Self::clones, &Self::uiNextLevelItem, &Self::uiComparingEquipments, &Self::showAmountWhenMaxIsOne,
              &Self::showLevelAsDefault, &Self::dontShowRefineLevelZero, &Self::dontAppendRefineLevelToTitle,
              &Self::dontShowComparingEquipments>()
      .Fields<&Self::onSetLevelZeroData, &Self::onSetNonLevelZeroData, &Self::onSetEquippedData,
              &Self::onSetUnEquippedData, &Self::onSetUnEquippableData, &Self::onSetUsableData,
              &Self::onSetStorageItemData, &Self::onSetItemsContainerItemData, &Self::onSetUnknowSourceData,
              &Self::onNpcSellItemDialogAppear, &Self::onNpcSellItemDialogDisappear, &Self::onRefineItemDialogAppear,
              &Self::onRefineItemDialogDisappear, &Self::onDismantleItemDialogAppear,
              &Self::onDismantleItemDialogDisappear, &Self::onRepairItemDialogAppear,
              &Self::onRepairItemDialogDisappear, &Self::onEnhanceSocketItemDialogAppear,
              &Self::onEnhanceSocketItemDialogDisappear, &Self::onStorageDialogAppear, &Self::onStorageDialogDisappear,
              &Self::onEnterDealingState, &Self::onExitDealingState>()
      .Methods<&Self::OnRightClick, &Self::OnDoubleClick, &Self::OnClickEquip, &Self::OnClickUnEquip, &Self::OnClickUse,
               &Self::OnClickDrop, &Self::OnClickSell, &Self::OnClickSetDealingItem,
               static_cast<void (Self::*)()>(&Self::OnClickMoveToStorage),
               static_cast<void (Self::*)()>(&Self::OnClickMoveFromStorage), &Self::OnClickPickUpFromContainer,
               &Self::OnClickDismantleItem, &Self::OnClickRefineItem, &Self::OnClickRepairItem,
               &Self::OnClickSetRefineItem, &Self::OnClickSetDismantleItem, &Self::OnClickSetRepairItem,
               &Self::OnClickSetEnhanceSocketItem>();
  DescribeBonuses(view);
  DescribeServices(view);
}

// ---------------------------------------------------------------- the item, as what it is

template <class Kind>
static Kind* ViewOf(const CharacterItemPtr& item, Kind* (CharacterItem::*view)() const) {
  return NotEmptySlot(item) ? (*item.*view)() : nullptr;
}
using Record = CharacterItem;
BaseItem* UICharacterItem::Item() const { return ViewOf(CharacterItem(), &Record::GetItem); }
IUsableItem* UICharacterItem::UsableItem() const { return ViewOf(CharacterItem(), &Record::GetUsableItem); }
IEquipmentItem* UICharacterItem::EquipmentItem() const { return ViewOf(CharacterItem(), &Record::GetEquipmentItem); }
IArmorItem* UICharacterItem::ArmorItem() const { return ViewOf(CharacterItem(), &Record::GetArmorItem); }
IShieldItem* UICharacterItem::ShieldItem() const { return ViewOf(CharacterItem(), &Record::GetShieldItem); }
IDefendEquipmentItem* UICharacterItem::DefendItem() const { return ViewOf(CharacterItem(), &Record::GetDefendItem); }
IWeaponItem* UICharacterItem::WeaponItem() const { return ViewOf(CharacterItem(), &Record::GetWeaponItem); }
IPotionItem* UICharacterItem::PotionItem() const { return ViewOf(CharacterItem(), &Record::GetPotionItem); }
IAmmoItem* UICharacterItem::AmmoItem() const { return ViewOf(CharacterItem(), &Record::GetAmmoItem); }
IBuildingItem* UICharacterItem::BuildingItem() const { return ViewOf(CharacterItem(), &Record::GetBuildingItem); }
IPetItem* UICharacterItem::PetItem() const { return ViewOf(CharacterItem(), &Record::GetPetItem); }
ISocketEnhancerItem* UICharacterItem::SocketEnhancerItem() const {
  return ViewOf(CharacterItem(), &Record::GetSocketEnhancerItem);
}
IMountItem* UICharacterItem::MountItem() const { return ViewOf(CharacterItem(), &Record::GetMountItem); }
ISkillItem* UICharacterItem::SkillItem() const { return ViewOf(CharacterItem(), &Record::GetSkillItem); }

void UICharacterItem::SetupAsEquipSlot(std::string equipPosition, uint8_t equipSlotIndex) {
  equipPosition_ = std::move(equipPosition);
  equipSlotIndex_ = equipSlotIndex;
  isSetupAsEquipSlot_ = true;
}

// ---------------------------------------------------------------- what it shows

void UICharacterItem::UpdateData() {
  if (request_) request_->ListsChanged();
  TakeCoolDown(UsingSkill(), Character());
  TellWhereItIs();
  ShowTexts();
  ShowPictures();
  ShowStack();
  ShowDurability();
  ShowAmmo();
  ShowBonuses();
  ShowExp();
  ShowUses();
  ShowServices();
  ShowOtherViews();
  UpdateAllStates(true);
}

void UICharacterItem::TellWhereItIs() {
  (Level() < 1 ? onSetLevelZeroData : onSetNonLevelZeroData).Raise();
  using enum InventoryType;
  switch (InventoryType()) {
    case NonEquipItems:
    case EquipItems:
    case EquipWeaponRight:
    case EquipWeaponLeft:
      if (EquipmentItem()) return (InventoryType() == NonEquipItems ? onSetUnEquippedData : onSetEquippedData).Raise();
      onSetUnEquippableData.Raise();
      if (UsableItem()) onSetUsableData.Raise();
      return;
    case StorageItems:
      return onSetStorageItemData.Raise();
    case ItemsContainer:
      return onSetItemsContainerItemData.Raise();
    case Unknow:
      return onSetUnknowSourceData.Raise();
  }
}

void UICharacterItem::ShowTexts() {
  const BaseItem* item = Item();
  const bool isEquipment = EquipmentItem() != nullptr;
  const std::string refineLevel = FormatNumber(Level() - 1, "N0");
  ShowGameData(item);
  if (isEquipment && Level() > 1 && !dontAppendRefineLevelToTitle)
    WriteText(uiTextTitle, formatKeyTitleWithRefineLevel, TitleOf(item), refineLevel);
  WriteText(uiTextRarity, formatKeyRarityTitle, Marked{item ? item->RarityTitle() : LanguageManager::GetUnknowTitle()});
  if (isEquipment && !showLevelAsDefault) WriteText(uiTextLevel, formatKeyRefineLevel, refineLevel);
  else WriteText(uiTextLevel, formatKeyLevel, FormatNumber(Level(), "N0"));
  const bool isRefineLevelZero = isEquipment && !showLevelAsDefault && Level() <= 1;
  ShowWhen((isEquipment || PetItem()) && !(dontShowRefineLevelZero && isRefineLevelZero), uiTextLevel);
  WriteText(uiTextItemType, formatKeyItemType, Marked{item ? item->TypeTitle() : LanguageManager::GetUnknowTitle()});
  WriteText(uiTextSellPrice, formatKeySellPrice, FormatNumber(item ? item->sellPrice : 0, "N0"));
  WriteText(uiTextWeight, formatKeyWeight, FormatNumber(item ? item->weight : 0, "N2"));
}

void UICharacterItem::ShowPictures() {
  const BaseItem* item = Item();
  ShowIcon(imageIconBack, item ? item->iconBack : nullptr);
  ShowIcon(imageIconRank, item ? item->iconRank : nullptr);
  ShowIcon(imageRarity, item && item->itemRefine ? item->itemRefine->icon : nullptr);
}

void UICharacterItem::ShowStack() {
  const BaseItem* item = Item();
  WriteText(uiTextStack, formatKeyStack, FormatNumber(item ? CharacterItem()->amount : 0, "N0"),
            item ? item->maxStack : 0);
  const bool isOffered = InventoryType() == InventoryType::Unknow;  // by a recipe, for one: that it is one goes unsaid
  ShowWhen(item && (showAmountWhenMaxIsOne || (item->maxStack > 1 && !(isOffered && CharacterItem()->amount == 1))),
           uiTextStack);
}

void UICharacterItem::ShowDurability() {
  const IEquipmentItem* equipment = EquipmentItem();
  const float max = equipment ? equipment->MaxDurability() : 0;
  ShowWhen(max > 0, uiTextDurability);
  uiGageDurability.SetVisible(max > 0);
  if (max <= 0) return;
  const float durability = CharacterItem()->durability;
  WriteText(uiTextDurability, formatKeyDurability, FormatNumber(durability, "N0"), FormatNumber(max, "N0"));
  uiGageDurability.Update(durability, max);
}

void UICharacterItem::ShowAmmo() {
  UIAmmoAmount::UpdateUI({}, uiTextCurrentAmmo, uiTextReserveAmmo, uiTextSumAmmo, requireAmmoSymbols,
                         noRequireAmmoSymbols, gageAmmo, CharacterItem());
}

// Only pets have any.
void UICharacterItem::ShowExp() {
  const bool isPet = PetItem() && PetItem()->PetEntity();
  ShowWhen(isPet, uiTextExp);
  uiGageExp.SetVisible(isPet);
  if (!isPet) return;
  const ExpMeasure exp(GameInstance::Singleton()->expTree, CharacterItem()->level, CharacterItem()->exp);
  WriteText(uiTextExp, formatKeyExp, FormatNumber(exp.current, "N0"), FormatNumber(exp.max, "N0"));
  uiGageExp.Update(exp.current, exp.max);
}

void UICharacterItem::ShowUses() {
  const auto show = [](const Ref<TextWrapper>& widget, const UILocaleKeySetting& format, const auto& entity) {
    ShowWhen(entity != nullptr, widget);
    if (entity) WriteText(widget, format, Marked{entity->EntityTitle()});
  };
  show(uiTextBuilding, formatKeyBuilding, BuildingItem() ? BuildingItem()->BuildingEntity() : nullptr);
  show(uiTextPet, formatKeyPet, PetItem() ? PetItem()->PetEntity() : nullptr);
  show(uiTextMount, formatKeyMount, MountItem() ? MountItem()->MountEntity() : nullptr);
  const BaseSkill* skill = UsingSkill();
  ShowWhen(skill != nullptr, uiTextSkill);
  if (skill) WriteText(uiTextSkill, formatKeySkill, TitleOf(skill), SkillItem()->UsingSkillLevel());
}

// ---------------------------------------------------------------- other views of items

void UICharacterItem::ShowOtherViews() {
  for (const Ref<UICharacterItem>& clone : clones)
    if (clone) clone->SetData(Data());
  if (uiNextLevelItem) {
    const bool canGrow = Item() && Level() < Item()->MaxLevel();
    if (canGrow)
      uiNextLevelItem->Setup({CharacterItem(), static_cast<int16_t>(Level() + 1), InventoryType()}, Character(),
                             IndexOfData());
    uiNextLevelItem->SetVisible(canGrow);
  }
  if (!uiComparingEquipments.empty() && !dontShowComparingEquipments) ShowComparingEquipments();
}

void UICharacterItem::ShowComparingEquipments() {
  for (const Ref<UICharacterItem>& panel : uiComparingEquipments)
    if (panel) panel->Hide();
  const ICharacterData* player = PlayingCharacter();
  if (!player || !IsOwningCharacter() || !EquipmentItem()) return;
  int panel = 0;
  const auto compareWith = [&](const CharacterItemPtr& worn, enum InventoryType inventoryType, int32_t index) {
    if (!NotEmptySlot(worn) || worn->id == CharacterItem()->id) return;
    const IArmorItem* armor = ArmorItem();
    const bool isAlike = armor ? worn->GetArmorItem() && worn->GetArmorItem()->ArmorType() == armor->ArmorType()
                               : (WeaponItem() ? worn->GetWeaponItem() != nullptr : worn->GetShieldItem() != nullptr);
    if (isAlike) SetupAndShowUIComparingEquipment(panel++, worn, inventoryType, index);
  };
  if (ArmorItem()) {
    for (int i = 0; i < player->EquipItems().Count(); ++i)
      compareWith(player->EquipItems()[i], InventoryType::EquipItems, i);
  } else if (const EquipWeaponsPtr hands = player->EquipWeapons()) {
    compareWith(hands->rightHand, InventoryType::EquipWeaponRight, 0);
    compareWith(hands->leftHand, InventoryType::EquipWeaponLeft, 0);
  }
}

void UICharacterItem::SetupAndShowUIComparingEquipment(int index, const CharacterItemPtr& characterItem,
                                                       enum InventoryType inventoryType, int32_t indexOfData) {
  if (index < 0 || std::cmp_greater_equal(index, uiComparingEquipments.size())) return;
  UICharacterItem* panel = uiComparingEquipments[static_cast<size_t>(index)];
  if (!panel) return;
  panel->Setup({characterItem, inventoryType}, PlayingCharacter(), indexOfData);
  panel->Show();
}

}  // namespace Kalvora
