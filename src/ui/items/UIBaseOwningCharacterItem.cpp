#include "ui/items/UIBaseOwningCharacterItem.h"

#include "character/CharacterRelatesDataExtension.h"
#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "inventory/ItemStacks.h"
#include "ui/items/UICharacterItem.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

void UIBaseOwningCharacterItem::Describe(ClassBuilder<UIBaseOwningCharacterItem>& dialog) {
  using Self = UIBaseOwningCharacterItem;
  dialog.Fields<&Self::uiCharacterItem, &Self::noItemObjects, &Self::itemObjects, &Self::uiTextRefusal,
                &Self::uiTextResult>();
}

// ---------------------------------------------------------------- the thing that is served

CharacterItemPtr UIBaseOwningCharacterItem::CharacterItem() const {
  const IPlayerCharacterData* player = PlayingCharacter();
  if (!player) return nullptr;
  const auto at = [index = IndexOfData()](const CharacterItemList& items) {
    return items.HasIndex(index) ? items[index] : nullptr;
  };
  const EquipWeaponsPtr hands = player->EquipWeapons();
  switch (InventoryType()) {
    case InventoryType::NonEquipItems:
      return at(player->NonEquipItems());
    case InventoryType::EquipItems:
      return at(player->EquipItems());
    case InventoryType::EquipWeaponRight:
      return hands ? hands->rightHand : nullptr;
    case InventoryType::EquipWeaponLeft:
      return hands ? hands->leftHand : nullptr;
    default:
      return nullptr;
  }
}
IEquipmentItem* UIBaseOwningCharacterItem::EquipmentItem() const {
  const CharacterItemPtr item = CharacterItem();
  return NotEmptySlot(item) ? item->GetEquipmentItem() : nullptr;
}
int16_t UIBaseOwningCharacterItem::Level() const {
  const CharacterItemPtr item = CharacterItem();
  return NotEmptySlot(item) ? item->level : int16_t{1};
}
int16_t UIBaseOwningCharacterItem::Amount() const {
  const CharacterItemPtr item = CharacterItem();
  return NotEmptySlot(item) ? item->amount : int16_t{0};
}

bool UIBaseOwningCharacterItem::HasMoved() const {
  const CharacterItemPtr item = CharacterItem();
  return (NotEmptySlot(item) ? item->id : "") != itemId_;
}

// A weapon of another set counts as gone: the server knows only the hands, and would serve what they hold now.
UIOwningCharacterItemData UIBaseOwningCharacterItem::PlaceOf(const std::string& itemId) {
  const IPlayerCharacterData* player = PlayingCharacter();
  CharacterDataExtension::FoundItem found;
  if (!player || !CharacterDataExtension::FindItemById(*player, itemId, found)) return {};
  if (found.itemIndex < 0 && found.equipWeaponSet != player->EquipWeaponSet()) return {};
  return {found.inventoryType, std::max(found.itemIndex, 0)};
}
void UIBaseOwningCharacterItem::FollowItem() {
  if (!itemId_.empty() && HasMoved()) SetData(PlaceOf(itemId_));
}

// ---------------------------------------------------------------- what it shows

void UIBaseOwningCharacterItem::UpdateData() {
  const CharacterItemPtr item = CharacterItem();
  const std::string id = NotEmptySlot(item) ? item->id : "";
  if (std::exchange(itemId_, id) != id) {
    OnNewItem();
    if (!id.empty()) TellResult({});  // how the last thing has ended stays to be read
  }
  Refresh();
}

void UIBaseOwningCharacterItem::Refresh() {
  if (!IsVisible()) return;
  const CharacterItemPtr item = CharacterItem();
  const bool hasItem = NotEmptySlot(item);
  if (uiCharacterItem) {
    if (hasItem) uiCharacterItem->Setup({item, InventoryType()}, PlayingCharacter(), IndexOfData());
    uiCharacterItem->SetVisible(hasItem);
  }
  ShowWhen(hasItem, itemObjects);
  ShowWhen(!hasItem, noItemObjects);
  OnUpdateCharacterItems();
  ShowButtons();
}

void UIBaseOwningCharacterItem::Refuse(UITextKeys reason) {
  Refuse(reason == UITextKeys::NONE ? std::string() : LanguageManager::GetText(reason));
}
void UIBaseOwningCharacterItem::Refuse(std::string_view reason) { WriteTextOrHide(uiTextRefusal, reason); }

void UIBaseOwningCharacterItem::OnHide() {
  SetData({});
  TellResult({});
}

// ---------------------------------------------------------------- what changes

void UIBaseOwningCharacterItem::ShowPlayingCharacter(IPlayerCharacterData& /*character*/) {
  request_.ListsChanged();
  isChanged_ = true;  // a thing on its way from one list to the other is in none of them for a moment
}
void UIBaseOwningCharacterItem::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onEquipWeaponSetChange, entity.onSelectableWeaponSetsOperation, entity.onEquipItemsOperation,
         entity.onNonEquipItemsOperation, entity.onGoldChange);
}

void UIBaseOwningCharacterItem::Update() {
  BaseUISelectionEntry::Update();
  if (std::exchange(isChanged_, false)) {
    FollowItem();
    Refresh();
  }
  ShowButtons();
}

}  // namespace Kalvora
