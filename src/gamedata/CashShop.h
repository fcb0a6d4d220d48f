// The offers of the shop where players pay with cash or gold.
#pragma once

#include "core/Amounts.h"
#include "core/BaseGameData.h"

namespace Kalvora {

struct CashShopItemGeneratingData;

enum class CashShopItemCurrencyType : uint8_t { CASH, GOLD };

class CashShopItem : public Described<CashShopItem, BaseGameData> {
 public:
  static void Describe(ClassBuilder<CashShopItem>& offer);
  std::string externalIconUrl;
  int32_t sellPriceCash = 0;
  int32_t sellPriceGold = 0;
  int32_t receiveGold = 0;
  std::vector<CurrencyAmount> receiveCurrencies;
  std::vector<ItemAmount> receiveItems;

  CashShopItem& GenerateByItem(BaseItem& item, const CashShopItemGeneratingData& generatingData);
  // The price in one currency. None where the offer isn't sold for it: a price of 0 beside a real one is no gift.
  std::optional<int32_t> PriceIn(CashShopItemCurrencyType currency) const;
  void PrepareRelatesData() override;
};

class CashShopDatabase : public Described<CashShopDatabase, Asset> {
 public:
  static void Describe(ClassBuilder<CashShopDatabase>& database);
  std::vector<CashShopItem*> cashStopItems;  // the name that stored data uses
};

}  // namespace Kalvora
