// Repairing: makes one piece of equipment as good as new, for gold.
#pragma once

#include "ui/items/RequiredGoldWidgets.h"
#include "ui/items/UIBaseOwningCharacterItem.h"

namespace Kalvora {

class UIRepairItem : public Described<UIRepairItem, UIBaseOwningCharacterItem>, public RequiredGoldWidgets {
 public:
  static void Describe(ClassBuilder<UIRepairItem>& dialog);
  UILocaleKeySetting formatKeyDurability = UIFormatKeys::UI_FORMAT_ITEM_DURABILITY;
  Ref<TextWrapper> uiTextDurability;
  Ref<engine::Button> buttonRepair;

  bool CanRepair() const { return canRepair_; }  // by the rules, which repair also what is whole
  void OnClickRepair();

 protected:
  void OnUpdateCharacterItems() override;
  void ShowButtons() override;

 private:
  bool canRepair_ = false, isDamaged_ = false;
};

}  // namespace Kalvora
