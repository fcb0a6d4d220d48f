// The services that a view of an item may have in itself: refining, repairing and taking apart, right where it is
// shown.
#include "core/GameInstance.h"
#include "ui/items/UICharacterItem.h"
#include "ui/items/UIDismantleItem.h"
#include "ui/items/UIRefineItem.h"
#include "ui/items/UIRepairItem.h"

namespace Kalvora {

void UICharacterItem::DescribeServices(ClassBuilder<UICharacterItem>& view) {
  view.Fields<&UICharacterItem::uiRefineItem, &UICharacterItem::uiDismantleItem, &UICharacterItem::uiRepairItem>();
}

// Shows services only for things in reach: they know a thing by its place, and a weapon on the player's back has none.
void UICharacterItem::ShowServices() {
  const auto show = [this](const auto& service, bool isFor) {
    if (!service) return;
    if (isFor) service->SetData({InventoryType(), IndexOfData()});
    service->SetVisible(isFor);
  };
  const bool isKnown = IsOwningCharacter() && Item() && IsInReach();
  show(uiRefineItem, isKnown && EquipmentItem());
  show(uiRepairItem, isKnown && EquipmentItem());
  show(uiDismantleItem, isKnown && GameInstance::Singleton()->dismantleFilter.Filter(CharacterItem()));
}

}  // namespace Kalvora
