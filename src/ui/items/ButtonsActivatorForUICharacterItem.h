// Beside an item's dialog: shows the buttons that make sense for the item, the place where it lies, and the windows
// that are open.
#pragma once

#include "core/Names.h"
#include "engine/ui/Button.h"

namespace Kalvora {

class UICharacterItem;

class ButtonsActivatorForUICharacterItem : public Described<ButtonsActivatorForUICharacterItem, Component> {
 public:
  static void Describe(ClassBuilder<ButtonsActivatorForUICharacterItem>& activator);
  Ref<engine::Button> buttonEquip, buttonUnEquip, buttonUse, buttonRefine, buttonDismantle, buttonRepair;
  Ref<engine::Button> buttonSocketEnhance, buttonSell, buttonOffer, buttonMoveToStorage, buttonMoveFromStorage;
  Ref<engine::Button> buttonPickUpFromContainer, buttonDrop;

  void Start() override;  // listens to the view from then on
  void DeactivateAllButtons();

  // ---- where the item lies
  void OnSetEquippedData();
  void OnSetUnEquippedData();
  void OnSetUnEquippableData();
  void OnSetUsableData();
  void OnSetStorageItemData();
  void OnSetItemsContainerItemData();
  void OnSetUnknowSourceData() { DeactivateAllButtons(); }

  // ---- which windows are open. A service that players have at all times doesn't depend on its window.
  void OnRefineItemDialogAppear();
  void OnRefineItemDialogDisappear();
  void OnDismantleItemDialogAppear();
  void OnDismantleItemDialogDisappear();
  void OnRepairItemDialogAppear();
  void OnRepairItemDialogDisappear();
  void OnNpcSellItemDialogAppear();
  void OnNpcSellItemDialogDisappear();
  void OnStorageDialogAppear();
  void OnStorageDialogDisappear();
  void OnEnterDealingState();
  void OnExitDealingState();

 private:
  bool IsCarriedOrWorn() const;
  bool CanBeDismantled() const;  // by what kind of item it is
  bool PlayerMayDismantle() const;
  Ref<UICharacterItem> ui_;
};

}  // namespace Kalvora
