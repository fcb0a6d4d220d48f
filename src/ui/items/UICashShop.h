// The shop where players pay with the cash or the gold of their account. It asks the server for the offers whenever it
// is opened, and after each purchase.
#pragma once

#include "engine/net/Messages.h"
#include "ui/framework/UIListWindow.h"
#include "ui/items/UICashShopItem.h"

namespace Kalvora {

enum class CashShopItemCurrencyType : uint8_t;
struct ResponseCashShopBuyMessage;
struct ResponseCashShopInfoMessage;

class UICashShop : public Described<UICashShop, UIListWindow<UICashShopItem, UICashShopSelectionManager>> {
 public:
  static void Describe(ClassBuilder<UICashShop>& shop);
  UILocaleKeySetting formatKeyCash = UIFormatKeys::UI_FORMAT_CASH;
  std::vector<std::string> filterCategories;  // empty: all
  Ref<TextWrapper> uiTextCash;

  const std::vector<CashShopItem*>& LoadedList() const { return loadedList_; }
  void Refresh();
  void Buy(int32_t dataId, CashShopItemCurrencyType currencyType, int32_t amount);

  void OnEnable() override;

 protected:
  virtual void ResponseInfo(const engine::ResponseHandlerData& requestHandler, engine::AckCode responseCode,
                            const ResponseCashShopInfoMessage& response);
  virtual void ResponseBuy(const engine::ResponseHandlerData& requestHandler, engine::AckCode responseCode,
                           const ResponseCashShopBuyMessage& response);
  virtual void GenerateList();
  void OnSelect(UICashShopItem& entry) override;

 private:
  std::vector<CashShopItem*> loadedList_;  // as the server lists them
  bool isBuying_ = false;                  // a second click is no second purchase
};

// What the player's account has.
class UIUserCurrencies : public Described<UIUserCurrencies, UIBase> {
 public:
  static void Describe(ClassBuilder<UIUserCurrencies>& view);
  UILocaleKeySetting formatKeyUserGold = UIFormatKeys::UI_FORMAT_GOLD;
  UILocaleKeySetting formatKeyTotalGold = UIFormatKeys::UI_FORMAT_GOLD;
  UILocaleKeySetting formatKeyUserCash = UIFormatKeys::UI_FORMAT_CASH;
  Ref<TextWrapper> uiTextUserGold, uiTextTotalGold, uiTextUserCash;
  void Update() override;
};

}  // namespace Kalvora
