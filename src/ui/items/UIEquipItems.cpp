#include "ui/items/UIEquipItems.h"

#include "engine/base/Text.h"
#include "gamedata/ItemExtension.h"
#include "inventory/ItemStacks.h"
#include "ui/items/OpenServices.h"
#include "ui/items/UICharacterItemDragHandler.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using enum InventoryType;

static const engine::Register<UIEquipItems> registered;
static constexpr std::string_view RIGHT_HAND = "<RIGHT_HAND>", LEFT_HAND = "<LEFT_HAND>";

void UIEquipWeaponsPair::Describe(ClassBuilder<UIEquipWeaponsPair>& pair) {
  pair.Fields<&UIEquipWeaponsPair::equipWeaponSetIndex, &UIEquipWeaponsPair::rightHandSlot,
              &UIEquipWeaponsPair::leftHandSlot>();
}
void UIEquipItemPair::Describe(ClassBuilder<UIEquipItemPair>& pair) {
  pair.Fields<&UIEquipItemPair::armorType, &UIEquipItemPair::equipSlotIndex, &UIEquipItemPair::ui>();
}
void UIEquipItems::Describe(ClassBuilder<UIEquipItems>& panel) {
  panel.Fields<&UIEquipItems::equipWeaponSlots, &UIEquipItems::otherEquipSlots>();
}

// ---------------------------------------------------------------- the places

std::string UIEquipItems::GetEquipPosition(std::string_view equipPosition, uint8_t equipSlotIndex) {
  return engine::Str(equipPosition, ":", static_cast<int>(equipSlotIndex));
}
uint8_t UIEquipItems::GetEquipSlotIndexFromEquipPosition(std::string_view key) {
  return engine::ParseNumber<uint8_t>(key.substr(key.rfind(':') + 1)).value_or(0);
}
UICharacterItemData UIEquipItems::CreateEmptyUIData(InventoryType inventoryType) {
  return {CharacterItem::Empty, 1, inventoryType};
}

// Of two for the same, the first is used.
void UIEquipItems::AddSlot(std::string_view equipPosition, uint8_t equipSlotIndex, const Ref<UICharacterItem>& slot,
                           InventoryType inventoryType) {
  if (!slot || !cacheEquipItemSlots_->TryAdd(GetEquipPosition(equipPosition, equipSlotIndex), slot)) return;
  slot->Setup(CreateEmptyUIData(inventoryType), character_, -1);
  slot->SetupAsEquipSlot(std::string(equipPosition), equipSlotIndex);
  if (auto* drag = slot->gameObject->GetComponentInChildren<UICharacterItemDragHandler>(true))
    drag->SetupForEquipItems(*slot);
  CacheSelectionManager().Add(slot);
}

const UIEquipItems::Slots& UIEquipItems::CacheEquipItemSlots() {
  if (cacheEquipItemSlots_) return *cacheEquipItemSlots_;
  cacheEquipItemSlots_.emplace();
  CacheSelectionManager().Clear();
  for (const UIEquipWeaponsPair& pair : equipWeaponSlots) {
    AddSlot(RIGHT_HAND, pair.equipWeaponSetIndex, pair.rightHandSlot, EquipWeaponRight);
    AddSlot(LEFT_HAND, pair.equipWeaponSetIndex, pair.leftHandSlot, EquipWeaponLeft);
  }
  for (const UIEquipItemPair& pair : otherEquipSlots)
    if (pair.armorType) AddSlot(pair.armorType->EquipPosition(), pair.equipSlotIndex, pair.ui, EquipItems);
  return *cacheEquipItemSlots_;
}

// ---------------------------------------------------------------- what is in them

void UIEquipItems::UpdateData(const CharacterRef& character) {
  character_ = character;
  const UICharacterItem* selected = CacheSelectionManager().SelectedUI();
  const std::string selectedId = selected && selected->CharacterItem() ? selected->CharacterItem()->id : "";
  const Slots& slots = CacheEquipItemSlots();
  for (const auto& [key, slot] : slots)
    if (slot) slot->Setup(CreateEmptyUIData(slot->InventoryType()), character, -1);

  Ref<UICharacterItem> selectedAgain;
  const auto fill = [&](std::string_view position, const CharacterItemPtr& item, InventoryType type, int32_t index) {
    const Ref<UICharacterItem> slot = slots.Get(GetEquipPosition(position, item->equipSlotIndex));
    if (!slot) return;
    slot->Setup({item, type}, character, index);
    if (!selectedId.empty() && item->id == selectedId) selectedAgain = slot;
  };
  if (character) {
    const CharacterItemList& worn = character->EquipItems();
    for (int i = 0; i < worn.Count(); ++i)
      if (const IArmorItem* armor = worn[i] ? worn[i]->GetArmorItem() : nullptr)
        fill(ItemExtension::GetEquipPosition(armor), worn[i], EquipItems, i);
    for (int set = 0; set < character->SelectableWeaponSets().Count(); ++set) {
      const EquipWeaponsPtr hands = character->SelectableWeaponSets()[set];
      for (const bool isLeft : {false, true}) {
        const CharacterItemPtr item = !hands ? nullptr : isLeft ? hands->leftHand : hands->rightHand;
        if (!item || !item->GetEquipmentItem()) continue;
        item->equipSlotIndex = static_cast<uint8_t>(set);  // by this its dialog takes it out of the right set
        fill(isLeft ? LEFT_HAND : RIGHT_HAND, item, isLeft ? EquipWeaponLeft : EquipWeaponRight, 0);
      }
    }
  }
  if (selectedAgain) SelectAgain(*selectedAgain);
  else if (!selectedId.empty()) CacheSelectionManager().DeselectSelectedUI();
}

// A click would let it go. Armour is compared with nothing again.
void UIEquipItems::SelectAgain(UICharacterItem& slot) {
  const bool dontShowBefore = uiDialog && uiDialog->dontShowComparingEquipments;
  if (uiDialog && slot.InventoryType() == EquipItems) uiDialog->dontShowComparingEquipments = true;
  isSelectedAgain_ = true;
  CacheSelectionManager().Select(&slot);
  isSelectedAgain_ = false;
  if (uiDialog) uiDialog->dontShowComparingEquipments = dontShowBefore;
}

void UIEquipItems::OnSelect(UICharacterItem& slot) {
  if (!slot.Item()) return CacheSelectionManager().DeselectSelectedUI();
  if (isSelectedAgain_ || !HandToOpenService(slot)) UIListWindow::OnSelect(slot);
}

void UIEquipItems::ShowPlayingCharacter(IPlayerCharacterData& character) { UpdateData(&character); }
void UIEquipItems::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onEquipWeaponSetChange, entity.onSelectableWeaponSetsOperation, entity.onEquipItemsOperation);
}

}  // namespace Kalvora
