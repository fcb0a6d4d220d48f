#include "gamedata/CashShop.h"

#include "core/GameInstance.h"
#include "core/localisation/LanguageManager.h"
#include "gamedata/BaseItem.h"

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
  constexpr auto TITLE = UIFormatKeys::UI_FORMAT_GENERATE_CAST_SHOP_ITEM_TITLE;
  constexpr auto DESCRIPTION = UIFormatKeys::UI_FORMAT_GENERATE_CAST_SHOP_ITEM_DESCRIPTION;
  const int16_t amount = generatingData.amount;
  defaultTitle = engine::Format(LanguageManager::GetText(TITLE), item.defaultTitle, amount);
  defaultDescription =
      engine::Format(LanguageManager::GetText(DESCRIPTION), item.defaultTitle, amount, item.defaultDescription);
  languageSpecificTitles.clear();
  languageSpecificDescriptions.clear();
  for (const auto& [language, texts] : LanguageManager::Languages()) {
    const auto format = [&](UIFormatKeys key) {
      return LanguageManager::GetTextByLanguage(language, engine::EnumName(key));
    };
    const std::string title = Language::GetTextByLanguageKey(item.languageSpecificTitles, language, item.defaultTitle);
    const std::string description =
        Language::GetTextByLanguageKey(item.languageSpecificDescriptions, language, item.defaultDescription);
    languageSpecificTitles.push_back({language, engine::Format(format(TITLE), title, amount)});
    languageSpecificDescriptions.push_back({language, engine::Format(format(DESCRIPTION), title, amount, description)});
  }
  category = item.category;
  icon = item.icon;
  sellPriceCash = generatingData.sellPriceCash;
  sellPriceGold = generatingData.sellPriceGold;
  receiveItems = {{&item, amount}};
  return *this;
}

std::optional<int32_t> CashShopItem::PriceIn(CashShopItemCurrencyType currency) const {
  const bool cash = currency == CashShopItemCurrencyType::CASH;
  if (!cash && currency != CashShopItemCurrencyType::GOLD) return std::nullopt;  // the buyer names it
  const int32_t price = cash ? sellPriceCash : sellPriceGold, other = cash ? sellPriceGold : sellPriceCash;
  if (price <= 0 && other > 0) return std::nullopt;
  return price;
}

void CashShopItem::PrepareRelatesData() {
  BaseGameData::PrepareRelatesData();
  GameInstance::AddCurrencies(receiveCurrencies);
  GameInstance::AddItems(receiveItems);
}

}  // namespace Kalvora
