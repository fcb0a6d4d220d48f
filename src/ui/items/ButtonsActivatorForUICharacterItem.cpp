#include "ui/items/ButtonsActivatorForUICharacterItem.h"

#include "core/GameInstance.h"
#include "inventory/ItemStacks.h"
#include "ui/items/UICharacterItem.h"

namespace Kalvora {

using Self = ButtonsActivatorForUICharacterItem;
static const engine::Register<Self> registered;

void Self::Describe(ClassBuilder<Self>& activator) {
  activator.Fields<&Self::buttonEquip, &Self::buttonUnEquip, &Self::buttonUse, &Self::buttonRefine,
                   &Self::buttonDismantle, &Self::buttonRepair, &Self::buttonSocketEnhance, &Self::buttonSell,
                   &Self::buttonOffer, &Self::buttonMoveToStorage, &Self::buttonMoveFromStorage,
                   &Self::buttonPickUpFromContainer, &Self::buttonDrop>();
}

void Self::Start() {
  ui_ = gameObject->GetComponent<UICharacterItem>();
  if (!ui_) return;
  using View = UICharacterItem;
  static constexpr std::pair<Event<> View::*, void (Self::*)()> EVENTS[] = {
      {&View::onSetEquippedData, &Self::OnSetEquippedData},
      {&View::onSetUnEquippedData, &Self::OnSetUnEquippedData},
      {&View::onSetUnEquippableData, &Self::OnSetUnEquippableData},
      {&View::onSetUsableData, &Self::OnSetUsableData},
      {&View::onSetStorageItemData, &Self::OnSetStorageItemData},
      {&View::onSetItemsContainerItemData, &Self::OnSetItemsContainerItemData},
      {&View::onSetUnknowSourceData, &Self::OnSetUnknowSourceData},
      {&View::onRefineItemDialogAppear, &Self::OnRefineItemDialogAppear},
      {&View::onRefineItemDialogDisappear, &Self::OnRefineItemDialogDisappear},
      {&View::onDismantleItemDialogAppear, &Self::OnDismantleItemDialogAppear},
      {&View::onDismantleItemDialogDisappear, &Self::OnDismantleItemDialogDisappear},
      {&View::onRepairItemDialogAppear, &Self::OnRepairItemDialogAppear},
      {&View::onRepairItemDialogDisappear, &Self::OnRepairItemDialogDisappear},
      {&View::onNpcSellItemDialogAppear, &Self::OnNpcSellItemDialogAppear},
      {&View::onNpcSellItemDialogDisappear, &Self::OnNpcSellItemDialogDisappear},
      {&View::onStorageDialogAppear, &Self::OnStorageDialogAppear},
      {&View::onStorageDialogDisappear, &Self::OnStorageDialogDisappear},
      {&View::onEnterDealingState, &Self::OnEnterDealingState},
      {&View::onExitDealingState, &Self::OnExitDealingState}};
  for (const auto& [event, handler] : EVENTS) (ui_.Get()->*event).Add(this, handler);
  ui_->ForceUpdate();
}

static void Show(std::initializer_list<Ref<engine::Button>> buttons, bool isShown = true) {
  for (const Ref<engine::Button>& button : buttons) ShowWhen(isShown, button);
}

void Self::DeactivateAllButtons() {
  Show({buttonEquip, buttonUnEquip, buttonUse, buttonRefine, buttonDismantle, buttonRepair, buttonSocketEnhance,
        buttonSell, buttonOffer, buttonMoveToStorage, buttonMoveFromStorage, buttonPickUpFromContainer, buttonDrop},
       false);
}

bool Self::IsCarriedOrWorn() const { return ui_ && ui_->InventoryType() <= InventoryType::EquipWeaponLeft; }
bool Self::CanBeDismantled() const {
  return ui_ && GameInstance::Singleton()->dismantleFilter.Filter(ui_->CharacterItem());
}
bool Self::PlayerMayDismantle() const {
  return GameInstance::Singleton()->canDismantleItemByPlayer && CanBeDismantled();
}

// ---------------------------------------------------------------- where the item lies

void Self::OnSetEquippedData() {
  DeactivateAllButtons();
  Show({buttonUnEquip, buttonSocketEnhance});
  Show({buttonRefine}, GameInstance::Singleton()->canRefineItemByPlayer);
  Show({buttonRepair}, GameInstance::Singleton()->canRepairItemByPlayer);
}
void Self::OnSetUnEquippedData() {
  OnSetEquippedData();
  Show({buttonUnEquip}, false);
  Show({buttonEquip, buttonDrop});
  Show({buttonDismantle}, PlayerMayDismantle());
}
void Self::OnSetUnEquippableData() {
  DeactivateAllButtons();
  Show({buttonDrop});
  Show({buttonDismantle}, PlayerMayDismantle());
}
void Self::OnSetUsableData() {
  OnSetUnEquippableData();
  Show({buttonUse});
}
void Self::OnSetStorageItemData() {
  DeactivateAllButtons();
  Show({buttonMoveFromStorage});
}
void Self::OnSetItemsContainerItemData() {
  DeactivateAllButtons();
  Show({buttonPickUpFromContainer});
}

// ---------------------------------------------------------------- which windows are open

void Self::OnRefineItemDialogAppear() {
  if (!GameInstance::Singleton()->canRefineItemByPlayer) Show({buttonRefine}, IsCarriedOrWorn());
}
void Self::OnRefineItemDialogDisappear() {
  if (!GameInstance::Singleton()->canRefineItemByPlayer) Show({buttonRefine}, false);
}
void Self::OnDismantleItemDialogAppear() {
  if (!GameInstance::Singleton()->canDismantleItemByPlayer) Show({buttonDismantle}, CanBeDismantled());
}
void Self::OnDismantleItemDialogDisappear() {
  if (!GameInstance::Singleton()->canDismantleItemByPlayer) Show({buttonDismantle}, false);
}
void Self::OnRepairItemDialogAppear() {
  if (!GameInstance::Singleton()->canRepairItemByPlayer) Show({buttonRepair}, IsCarriedOrWorn());
}
void Self::OnRepairItemDialogDisappear() {
  if (!GameInstance::Singleton()->canRepairItemByPlayer) Show({buttonRepair}, false);
}
void Self::OnNpcSellItemDialogAppear() { Show({buttonSell}); }
void Self::OnNpcSellItemDialogDisappear() { Show({buttonSell}, false); }
void Self::OnStorageDialogAppear() { Show({buttonMoveToStorage}); }
void Self::OnStorageDialogDisappear() { Show({buttonMoveToStorage}, false); }
void Self::OnEnterDealingState() { Show({buttonOffer}); }
void Self::OnExitDealingState() { Show({buttonOffer}, false); }

}  // namespace Kalvora
