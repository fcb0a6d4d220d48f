#include "ui/items/UIItemDropAreas.h"

#include <algorithm>

#include "ui/items/UICharacterItem.h"
#include "ui/items/UICharacterItemDragHandler.h"

namespace Kalvora {

static const engine::Register<NonEquipDropHandler, UIStorageDropHandler, UISellItemDropHandler, UIRefineItemDropHandler,
                              UIDealingItemDropHandler, DropItemDropHandler>
    registered;

using enum UICharacterItemDragHandler::SourceLocation;

// The thing that is dragged, if it comes from one of these; none for skills and the rest.
static UICharacterItem* Dragged(UIDragHandler& drag,
                                std::initializer_list<UICharacterItemDragHandler::SourceLocation> from) {
  const auto* item = dynamic_cast<UICharacterItemDragHandler*>(&drag);
  return item && std::ranges::find(from, item->sourceLocation) != from.end() ? item->uiCharacterItem.Get() : nullptr;
}

void NonEquipDropHandler::Take(UIDragHandler& drag) {
  if (UICharacterItem* item = Dragged(drag, {StorageItems})) item->OnClickMoveFromStorage();
  if (UICharacterItem* item = Dragged(drag, {EquipItems})) item->OnClickUnEquip();
}
void UIStorageDropHandler::Take(UIDragHandler& drag) {
  if (UICharacterItem* item = Dragged(drag, {NonEquipItems, EquipItems})) item->OnClickMoveToStorage();
}
void UISellItemDropHandler::Take(UIDragHandler& drag) {
  if (UICharacterItem* item = Dragged(drag, {NonEquipItems, EquipItems})) item->OnClickSell();
}
void UIRefineItemDropHandler::Take(UIDragHandler& drag) {
  if (UICharacterItem* item = Dragged(drag, {NonEquipItems, EquipItems})) item->OnClickSetRefineItem();
}
void UIDealingItemDropHandler::Take(UIDragHandler& drag) {
  if (UICharacterItem* item = Dragged(drag, {NonEquipItems, EquipItems})) item->OnClickSetDealingItem();
}
void DropItemDropHandler::Take(UIDragHandler& drag) {
  if (UICharacterItem* item = Dragged(drag, {NonEquipItems})) item->OnClickDrop();
}

}  // namespace Kalvora
