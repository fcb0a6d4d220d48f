// One ware of a shop: what it is, what it costs, and whether the player can pay for it and wear it.
#pragma once

#include "core/localisation/LanguageManager.h"
#include "engine/ui/Button.h"
#include "gamedata/NpcDialog.h"
#include "ui/framework/UISelectionEntry.h"
#include "ui/framework/UISelectionManager.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

class UICharacterItem;
class UICurrencyAmounts;

class UINpcSellItem : public Described<UINpcSellItem, UISelectionEntry<NpcSellItem>> {
 public:
  static void Describe(ClassBuilder<UINpcSellItem>& entry);
  UILocaleKeySetting formatKeySellPrice = UIFormatKeys::UI_FORMAT_SELL_PRICE;
  Ref<UICharacterItem> uiCharacterItem;
  Ref<TextWrapper> uiTextSellPrice;
  Ref<UICurrencyAmounts> uiSellPrices;  // beside gold
  bool inactiveSellPriceIfZero = false;
  std::vector<Ref<GameObject>> notEnoughObjects;  // shown while the player can't pay for one
  Ref<engine::Button> buttonBuy;                  // enabled while the player can buy it
  std::vector<Ref<GameObject>> cantWearObjects;   // shown for gear that the player can't wear yet, or never
  Ref<TextWrapper> uiTextCantWear;                // and why

  int32_t IndexOfData() const { return indexOfData_; }  // among the wares of the dialog
  void Setup(const NpcSellItem& data, int32_t indexOfData);
  void ShowSameAs(const UISelectionEntry& other) override;

  void OnClickBuy();
  void OnBuyAmountConfirmed(int32_t amount);

 protected:
  void UpdateData() override;
  void UpdateUI() override;  // what the player can pay and wear changes

 private:
  void ShowWhetherWearable();
  int32_t indexOfData_ = 0;
};

class UINpcSellItemSelectionManager
    : public Described<UINpcSellItemSelectionManager, UISelectionManagerOf<UINpcSellItem>> {};

}  // namespace Kalvora
