// One offer of the cash shop: in its list, and in full with the buttons to buy it. Prices are for the amount that is
// typed.
#pragma once

#include "ui/framework/GameDataWidgets.h"
#include "ui/framework/UISelectionManager.h"

namespace Kalvora {

class CashShopItem;
class UICashShop;
class UICurrencyAmounts;
class UIItemAmounts;

class UICashShopItem : public Described<UICashShopItem, UISelectionEntry<CashShopItem*>>, public GameDataWidgets {
 public:
  static void Describe(ClassBuilder<UICashShopItem>& entry);
  UILocaleKeySetting formatKeySellPriceCash = UIFormatKeys::UI_FORMAT_SELL_PRICE;
  UILocaleKeySetting formatKeySellPriceGold = UIFormatKeys::UI_FORMAT_SELL_PRICE;
  UILocaleKeySetting formatKeyReceiveGold = UIFormatKeys::UI_FORMAT_REWARD_GOLD;
  UILocaleKeySetting formayKeySingleItemAmount = UIFormatKeys::UI_FORMAT_SIMPLE;  // the name that layouts use
  Ref<UICashShop> uiCashShop;                                                     // its shop
  Ref<engine::RawImage> rawImageExternalIcon;
  Ref<TextWrapper> uiTextSellPriceCash, uiTextSellPriceGold;
  Ref<TextWrapper> uiTextRecieveGold;  // so too
  Ref<TextWrapper> uiTextSingleItemAmount;
  Ref<UICurrencyAmounts> uiReceiveCurrencies;
  Ref<UIItemAmounts> uiReceiveItems;
  Ref<InputFieldWrapper> inputAmount;
  std::vector<Ref<GameObject>> cashObjects, goldObjects;  // shown where it is sold for that

  int32_t BuyAmount() const;
  void OnClickBuy();
  void OnClickBuyWithGold();

  void OnEnable() override;
  void ShowSameAs(const UISelectionEntry<CashShopItem*>& other) override;

 protected:
  void UpdateData() override;

 private:
  void ValidateAmount(const std::string& text);
  void ShowPrices();
};

class UICashShopSelectionManager : public Described<UICashShopSelectionManager, UISelectionManagerOf<UICashShopItem>> {
};

}  // namespace Kalvora
