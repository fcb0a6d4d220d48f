#include "ui/hud/UIItemsContainer.h"

#include <algorithm>

#include "character/CharacterItem.h"
#include "core/localisation/UITextKeys.h"
#include "engine/ui/ScrollView.h"
#include "inventory/ItemStacks.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIItemsContainer, UIItemsContainerManager> registered;

void UIItemsContainer::Describe(ClassBuilder<UIItemsContainer>& window) {
  window
      .Fields<&UIItemsContainer::pickUpOnSelect, &UIItemsContainer::doNotAskForAmount, &UIItemsContainer::uiTextTitle>()
      .Methods<&UIItemsContainer::OnClickPickUpSelectedItem, &UIItemsContainer::OnClickPickUpAllItems>();
}

// ---------------------------------------------------------------- its container

static bool IsInReach(const ItemsContainerEntity* container) {
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  return container && player &&
         player->IsGameEntityInDistance(*container, GameInstance::Singleton()->pickUpItemDistance, true);
}

void UIItemsContainer::Follow(bool isFollowing) {
  if (!target_) return;
  if (isFollowing) target_->items.onOperation.Add(this, &UIItemsContainer::OnItemsOperation);
  else target_->items.onOperation.Remove(this, &UIItemsContainer::OnItemsOperation);
}
void UIItemsContainer::SetTargetEntity(ItemsContainerEntity* container) {
  Follow(false);
  if (auto* list = gameObject->GetComponentInChildren<engine::ScrollView>(true); list && target_ != container)
    list->SetVerticalPosition(1);
  target_ = container;
  Follow(IsActiveAndEnabled());
}

void UIItemsContainer::Show(ItemsContainerEntity& container) {
  UpdateData(&container);
  Show();
}
void UIItemsContainer::UpdateData(ItemsContainerEntity* container) {
  SetTargetEntity(IsInReach(container) ? container : nullptr);
  if (target_) UpdateData();
}
void UIItemsContainer::UpdateData() {
  static const std::vector<CharacterItemPtr> NONE;
  readyToPickUp_ = false;
  inventoryType = InventoryType::ItemsContainer;
  if (target_) WriteText(uiTextTitle, engine::PlainText(target_->EntityTitle()));
  UpdateData(PlayingCharacter(), target_ ? target_->items.Items() : NONE);
  readyToPickUp_ = true;
}

void UIItemsContainer::OnItemsOperation(engine::ListOperation /*operation*/, int /*index*/) { UpdateData(); }
void UIItemsContainer::OnEnable() {
  UICharacterItems::OnEnable();
  Follow(true);
}
void UIItemsContainer::OnDisable() {
  Follow(false);
  UICharacterItems::OnDisable();
}
void UIItemsContainer::Update() {
  UICharacterItems::Update();
  if (!IsInReach(target_)) return Hide();
  if (language_.HasChanged()) UpdateData();
}

// ---------------------------------------------------------------- taking

void UIItemsContainer::OnSelect(UICharacterItem& entry) {
  UICharacterItems::OnSelect(entry);
  if (!pickUpOnSelect || !readyToPickUp_) return;
  OnClickPickUpSelectedItem();
  CacheSelectionManager().DeselectSelectedUI();  // if the server refuses, the next click is another try
}

void UIItemsContainer::OnClickPickUpSelectedItem() {
  const UICharacterItem* selected = CacheSelectionManager().SelectedUI();
  if (!target_ || !selected || !target_->items.HasIndex(selected->IndexOfData())) return;
  const CharacterItemPtr item = target_->items[selected->IndexOfData()];
  if (item->amount == 1) return OnClickPickUpItemsContainerConfirmed(selected->IndexOfData(), 1);
  if (doNotAskForAmount) return OnClickPickUpItemsContainerConfirmed(selected->IndexOfData(), -1);

  const auto pickUp =
      [this, thing = Wishes::Thing(*target_, target_->items, selected->IndexOfData())](int32_t amount) mutable {
        if (thing.owner == target_.Get() && thing.Find()) OnClickPickUpItemsContainerConfirmed(thing.place, amount);
      };
  UISceneGlobal::ShowInputDialog(
      LanguageManager::GetText(UITextKeys::UI_MOVE_ITEM_FROM_ITEMS_CONTAINER),
      LanguageManager::GetText(UITextKeys::UI_MOVE_ITEM_FROM_ITEMS_CONTAINER_DESCRIPTION),
      {.onConfirmInteger = {this, pickUp}, .minAmount = 1, .maxAmount = item->amount, .defaultAmount = item->amount});
}
void UIItemsContainer::OnClickPickUpItemsContainerConfirmed(int32_t selectedIndex, int32_t amount) {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!player || !target_ || !target_->items.HasIndex(selectedIndex)) return;
  player->CallServerPickupItemFromContainer(
      target_->ObjectId(), selectedIndex,
      std::min(static_cast<int16_t>(amount), target_->items[selectedIndex]->amount));
}
void UIItemsContainer::OnClickPickUpAllItems() {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (player && target_) player->CallServerPickupAllItemsFromContainer(target_->ObjectId());
}

// ---------------------------------------------------------------- the nearest one

void UIItemsContainerManager::LookFor(NearbyEntityDetector& detector) { detector.findItemsContainer = true; }
bool UIItemsContainerManager::ShowNearby(const NearbyEntityDetector& detector) {
  if (detector.itemsContainers.empty()) return false;
  if (uiList) uiList->UpdateData(detector.itemsContainers.front());
  return true;
}

}  // namespace Kalvora
