#include "gamedata/CashShop.h"

#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

static const engine::Register<CashShopItem, CashShopDatabase> registered;

void CashShopItem::Describe(ClassBuilder<CashShopItem>& offer) {
  offer.Fields<&CashShopItem::externalIconUrl, &CashShopItem::sellPriceCash, &CashShopItem::sellPriceGold,
               &CashShopItem::receiveGold, &CashShopItem::receiveCurrencies, &CashShopItem::receiveItems>();
}
void CashShopDatabase::Describe(ClassBuilder<CashShopDatabase>& database) {
  database.Fields<&CashShopDatabase::cashStopItems>();
}

CashShopItem& CashShopItem::GenerateByItem(BaseItem& item, const CashShopItemGeneratingData& generatingData) {
  return Neutral<CashShopItem>();
}
std::optional<int32_t> CashShopItem::PriceIn(CashShopItemCurrencyType currency) const { return Unbuilt(); }
void CashShopItem::PrepareRelatesData() { Unbuilt(); }

}  // namespace Kalvora
