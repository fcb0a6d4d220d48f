#include "gamedata/CashShop.h"

#include "core/localisation/LanguageManager.h"
#include "gamedata/EquipmentItems.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(CashShop, APriceOfNothingBesideARealOneIsNoGift) {
  TestGame game;
  auto& offer = game.Make<CashShopItem>("Offer");
  using enum CashShopItemCurrencyType;
  const std::optional<int32_t> notSold;
  for (const auto& [cash, gold, inCash, inGold] : {std::tuple{5, 100, std::optional(5), std::optional(100)},
                                                   {5, 0, std::optional(5), notSold},
                                                   {0, 100, notSold, std::optional(100)},
                                                   {0, 0, std::optional(0), std::optional(0)}}) {
    offer.sellPriceCash = cash;
    offer.sellPriceGold = gold;
    EXPECT_EQ(offer.PriceIn(CASH), inCash);
    EXPECT_EQ(offer.PriceIn(GOLD), inGold);
    EXPECT_EQ(offer.PriceIn(static_cast<CashShopItemCurrencyType>(7)), notSold);
  }
}

TEST(CashShop, ItemsMakeTheirOwnOffers) {
  TestGame game({{"Texts", R"({ "name": "Texts", "LanguageManager": { "languageList": [
      { "languageKey": "GER", "dataList": { "UI_FORMAT_GENERATE_CAST_SHOP_ITEM_TITLE": "{1} Stück {0}" } },
      { "languageKey": "FRA" } ] } })"}});
  engine::Instantiate(*game.assets.Load<GameObject>("Texts"), {.active = true});
  auto& elixir = game.Make<JunkItem>("Elixir");
  elixir.defaultTitle = "Elixir";
  elixir.defaultDescription = "Heals.";
  elixir.languageSpecificTitles = {{"GER", "Trank"}};
  elixir.category = "Drinks";
  auto& offer =
      game.Make<CashShopItem>("Offer").GenerateByItem(elixir, {.amount = 5, .sellPriceCash = 2, .sellPriceGold = 30});
  EXPECT_EQ(offer.defaultTitle, "Elixir x 5");
  EXPECT_EQ(offer.defaultDescription, "Buy Elixir x 5\n\nHeals.");
  EXPECT_EQ(Language::GetTextByLanguageKey(offer.languageSpecificTitles, "GER", ""), "5 Stück Trank");
  EXPECT_EQ(Language::GetTextByLanguageKey(offer.languageSpecificTitles, "FRA", ""), "Elixir x 5");
  EXPECT_EQ(offer.category, "Drinks");
  EXPECT_EQ(std::pair(offer.sellPriceCash, offer.sellPriceGold), std::pair(2, 30));
  ASSERT_EQ(offer.receiveItems.size(), 1u);
  EXPECT_EQ(offer.receiveItems[0].item, &elixir);
  EXPECT_EQ(offer.receiveItems[0].amount, 5);
}
