// The cash shop: its offers and prices, and that each click buys once.
#include "ui/items/UICashShop.h"

#include <gmock/gmock.h>

#include "core/localisation/UITextKeys.h"
#include "gamedata/CashShop.h"
#include "net/messages/CashShopMessages.h"
#include "tests/kit/HeroWindow.h"

using namespace Kalvora;
using engine::AckCode;
using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Not;

namespace {

struct Shop : HeroWindow {
  Shop() : HeroWindow("ui/items/CashShop") {
    Speak();
    basket.sellPriceCash = 30;
    basket.receiveItems = {{&potion, 5}, {&potion, 2}};
    basket.category = "potions ";
    basket.defaultDescription = "For a long way.";
    pouch.defaultTitle.clear();
    pouch.receiveGold = 500;
    pouch.sellPriceCash = 2'000'000'000;
    pouch.sellPriceGold = 7;
    GameInstance::AddCashShopItems({&basket, &pouch});
  }
  void Show(AckCode code = AckCode::Success) {
    Open();
    offers.Answer(code, {.cash = 1200, .cashShopItemIds = {basket.DataId(), 12345, pouch.DataId()}});
    Frames(2);
  }
  std::string AmountAfter(const std::string& typed) {
    dialog.inputAmount->SetText(typed);
    return dialog.inputAmount->GetText();
  }

  CashShopItem &basket = Make<CashShopItem>("Basket"), &pouch = Make<CashShopItem>("Pouch");
  KeptRequests<engine::EmptyMessage, ResponseCashShopInfoMessage> offers{GameNetworkingConsts::CASH_SHOP_INFO};
  KeptRequests<RequestCashShopBuyMessage, ResponseCashShopBuyMessage> purchases{GameNetworkingConsts::CASH_SHOP_BUY};
  UICashShop& shop = Get<UICashShop>("Window");
  UICashShopItem& dialog = *shop.uiDialog;
};

}  // namespace

TEST(UICashShop, ListsWhatTheServerSells) {
  Shop window;
  window.Show();
  EXPECT_THAT(window.shop.LoadedList(), ElementsAre(&window.basket, &window.pouch));
  EXPECT_THAT(window.Texts(), IsSupersetOf({"Basket", "Gold: 500"})) << "without a title it is called by what it gives";

  window.Click("Basket");
  EXPECT_THAT(window.Texts(), IsSupersetOf({"For a long way.", "Potion: 7", "Buy for 30"}));
  EXPECT_FALSE(window.dialog.uiTextSellPriceGold->gameObject->IsActiveInHierarchy()) << "it isn't sold for gold";

  window.shop.filterCategories = {" Potions"};
  window.shop.Refresh();
  window.Frame();
  window.offers.Answer(AckCode::Success, {.cashShopItemIds = {window.basket.DataId(), window.pouch.DataId()}});
  window.Frames(2);
  EXPECT_THAT(window.Texts(), Not(Contains("Gold: 500")));
}

TEST(UICashShop, PricesFollowTheAmount) {
  Shop window;
  window.Show();
  window.Click("Gold: 500");
  EXPECT_EQ(window.AmountAfter("0"), "1");
  EXPECT_EQ(window.AmountAfter("-4"), "1");
  EXPECT_EQ(window.AmountAfter("150"), "99");
  EXPECT_EQ(window.AmountAfter("3"), "3");
  EXPECT_THAT(window.Texts(), IsSupersetOf({"Buy for 6,000,000,000", "Buy for 21"}));
  EXPECT_EQ(window.AmountAfter(""), "");
  EXPECT_THAT(window.Texts(), Contains("Buy for 21")) << "until there is a number again";
  EXPECT_EQ(window.dialog.BuyAmount(), 1);

  window.AmountAfter("20");
  window.Click("Basket");
  EXPECT_THAT(window.Texts(), Contains("Buy for 30")) << "so many of another thing were meant";
}

TEST(UICashShop, BuysOnceForAClickAndSaysHowItEnded) {
  Shop window;
  window.Show();
  window.Click("Basket");
  window.AmountAfter("2");
  window.Click("Buy for 60");
  window.dialog.OnClickBuy();
  window.Frames(2);
  ASSERT_EQ(window.purchases.asked.size(), 1u);
  EXPECT_EQ(window.purchases.asked[0].dataId, window.basket.DataId());
  EXPECT_EQ(window.purchases.asked[0].amount, 2);
  window.purchases.Answer(AckCode::Error, {{UITextKeys::UI_ERROR_NOT_ENOUGH_CASH}});
  window.Frames(2);
  EXPECT_TRUE(UISceneGlobal::IsDialogVisible());
  EXPECT_EQ(window.offers.asked.size(), 1u) << "nothing has changed";
  window.dialog.OnClickBuyWithGold();
  window.Frames(2);
  EXPECT_EQ(window.purchases.asked.at(1).currencyType, CashShopItemCurrencyType::GOLD);
  window.purchases.Answer(AckCode::Error, {{UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD}});
  window.Frames(2);
  EXPECT_EQ(UISceneGlobal::Singleton()->uiMessageDialog->uiTextDescription->GetText(),
            "There isn't that much gold in the bank")
      << "the purse may be full";

  window.dialog.OnClickBuy();
  window.Frames(2);
  window.shop.Hide();
  window.Show();
  window.dialog.OnClickBuy();
  window.Frames(2);
  EXPECT_EQ(window.purchases.asked.size(), 3u) << "the last one isn't answered yet";
  window.purchases.Answer();
  window.Frames(2);
  EXPECT_EQ(UISceneGlobal::Singleton()->uiMessageDialog->uiTextDescription->GetText(), "Bought");
  EXPECT_EQ(window.offers.asked.size(), 3u);
}
