// Taking apart a stack that the player carries, or some of it. Says what comes back.
#pragma once

#include "ui/items/UIBaseOwningCharacterItem.h"

namespace Kalvora {

class UIItemAmounts;

class UIDismantleItem : public Described<UIDismantleItem, UIBaseOwningCharacterItem> {
 public:
  static void Describe(ClassBuilder<UIDismantleItem>& dialog);
  UILocaleKeySetting formatKeyReturnGold = UIFormatKeys::UI_FORMAT_GOLD;
  UILocaleKeySetting formatKeyDismantleAmount = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<UIItemAmounts> uiReturnItems;
  Ref<TextWrapper> uiTextReturnGold, uiTextDismantleAmount;
  Ref<engine::Button> buttonDismantle, buttonSetAmount;

  int16_t DismantleAmount() const { return dismantleAmount_; }  // the whole stack, until the player says less
  void OnClickSetDismantleAmount();
  void OnDismantleItemAmountConfirmed(int32_t amount);
  void OnClickDismantle();

 protected:
  void OnNewItem() override { dismantleAmount_ = Amount(); }
  void OnUpdateCharacterItems() override;
  void ShowButtons() override;

 private:
  bool CanDismantle() const;

  int16_t dismantleAmount_ = 0;
};

}  // namespace Kalvora
