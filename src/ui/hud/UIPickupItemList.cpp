#include "ui/hud/UIPickupItemList.h"

#include "character/CharacterItem.h"
#include "inventory/ItemStacks.h"
#include "world/objects/ItemDropEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIPickupItemList, UIPickupItemManager> registered;

void UIPickupItemList::Describe(ClassBuilder<UIPickupItemList>& list) {
  list.Fields<&UIPickupItemList::pickUpOnSelect>()
      .Methods<&UIPickupItemList::OnClickPickUpSelectedItem, &UIPickupItemList::OnClickPickupNearbyItems>();
}

void UIPickupItemList::UpdateData(const std::vector<CharacterItemPtr>& items) {
  readyToPickUp_ = false;
  inventoryType = InventoryType::Unknow;
  UpdateData(PlayingCharacter(), items);
  readyToPickUp_ = true;
}

void UIPickupItemList::OnSelect(UICharacterItem& entry) {
  UICharacterItems::OnSelect(entry);
  if (!pickUpOnSelect || !readyToPickUp_) return;
  OnClickPickUpSelectedItem();
  CacheSelectionManager().DeselectSelectedUI();  // if the server refuses, the next click is another try
}

void UIPickupItemList::OnClickPickUpSelectedItem() {
  const UICharacterItem* selected = CacheSelectionManager().SelectedUI();
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!player || !selected || !selected->CharacterItem()) return;
  if (const auto objectId = engine::ParseNumber<uint32_t>(selected->CharacterItem()->id))
    player->CallServerPickupItem(*objectId);
}
void UIPickupItemList::OnClickPickupNearbyItems() {
  if (BasePlayerCharacterEntity* player = PlayingCharacterEntity()) player->CallServerPickupNearbyItems();
}

// ---------------------------------------------------------------- what is near

void UIPickupItemManager::LookFor(NearbyEntityDetector& detector) { detector.findItemDrop = true; }
// Shows only the nearest things: thousands of them, dropped around a player, would make each frame long.
bool UIPickupItemManager::ShowNearby(const NearbyEntityDetector& detector) {
  constexpr size_t MAX_ITEMS = 50;
  std::vector<CharacterItemPtr> items;
  for (const Ref<ItemDropEntity>& drop : detector.itemDrops) {
    if (!drop) continue;
    if (items.size() == MAX_ITEMS) break;
    const ItemDropData& data = drop->itemDropData.Get();
    items.push_back(CharacterItem::Create(data.dataId, data.level, data.amount));
    items.back()->id = engine::Str(drop->ObjectId());
  }
  if (uiList && !items.empty()) uiList->UpdateData(items);
  return !items.empty();
}

}  // namespace Kalvora
