// Selling and dismantling many items at once, the banks, and the events with the server's answers for add-ons.
#include "ui/items/UIBulkItems.h"

#include <gmock/gmock.h>

#include "core/localisation/UITextKeys.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/BankMessages.h"
#include "net/messages/InventoryMessages.h"
#include "tests/kit/HeroWindow.h"
#include "ui/items/UIBanks.h"
#include "ui/items/UICharacterItems.h"
#include "ui/items/UIInventoryResponses.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;
using testing::ElementsAre;

namespace {

struct Many : HeroWindow {
  explicit Many(const std::string& layout) : HeroWindow(layout) {
    Speak();
    Open();
    Frames(2);
  }
  void Choose(std::initializer_list<std::string_view> ids) {
    for (UICharacterItem* entry : bag.uiContainer->GetComponentsInChildren<UICharacterItem>())
      if (std::ranges::find(ids, entry->CharacterItem()->id) != ids.end()) entry->OnClickSelect();
    Frame();
  }
  std::string Says(const std::string& name) const { return Get<TextWrapper>(name).GetText(); }
  UINonEquipItems& bag =
      *Instantiate(*assets.Load<GameObject>("ui/items/NonEquipItems"), {.parent = canvas, .active = true})
           .GetComponent<UINonEquipItems>();
};

}  // namespace

TEST(BulkItems, SellAllThatIsChosenOnce) {
  Many shop("ui/items/SellMany");
  KeptRequests sales(Consts::SELL_ITEMS);
  shop.stone.sellPrice = shop.ruby.sellPrice = 10;
  EXPECT_EQ(shop.Says("Gold"), "Gold: 0");
  EXPECT_FALSE(shop.Get<engine::Button>("Do").IsInteractable());
  shop.Choose({"Stone", "Ruby"});
  EXPECT_EQ(shop.Says("Gold"), "Gold: 70");
  shop.stone.sellPrice = 2'000'000'000;
  shop.Frame();
  EXPECT_EQ(shop.Says("Gold"), "Gold: 10,000,000,020");
  auto& panel = shop.Get<UIBulkSellItems>("Window");
  panel.OnClickSellItems();
  shop.Choose({"Cap"});
  panel.OnClickSellItems();  // ignored: the first sale isn't answered yet
  shop.Frame();
  ASSERT_EQ(sales.asked.size(), 1u);
  EXPECT_THAT(sales.asked[0].selectedIndexes, ElementsAre(shop.PlaceOf("Ruby"), shop.PlaceOf("Stone")));
  sales.Answer();
  shop.hero.NonEquipItems().RemoveAt(shop.PlaceOf("Stone"));
  shop.Frames(2);
  EXPECT_EQ(shop.Says("Result"), "<color=good>Sold</color>");
  shop.Choose({"Letter", "Bell"});
  shop.hero.animActionType = AnimActionType::AttackRightHand;
  panel.OnClickSellItems();
  shop.Frame();
  EXPECT_EQ(sales.asked.size(), 1u) << "the server would refuse it during a blow";
  shop.hero.NonEquipItems().RemoveAt(shop.PlaceOf("Bell"));
  shop.hero.animActionType = AnimActionType::None;
  shop.Frames(2);
  ASSERT_EQ(sales.asked.size(), 2u);
  EXPECT_THAT(sales.asked[1].selectedIndexes, ElementsAre(shop.PlaceOf("Cap"), shop.PlaceOf("Letter")));
  panel.Hide();
  EXPECT_EQ(shop.bag.CacheSelectionManager().selectionMode, UISelectionMode::SelectSingle);
}

TEST(BulkItems, StayChosenWhenTheBagChanges) {
  Many shop("ui/items/SellMany");
  KeptRequests sales(Consts::SELL_ITEMS);
  shop.Choose({"Cap", "Ruby", "Letter"});
  shop.hero.NonEquipItems().RemoveAt(shop.PlaceOf("Ruby"));
  shop.hero.NonEquipItems().RemoveAt(shop.PlaceOf("Dagger"));  // the others move up
  shop.Frames(2);
  EXPECT_EQ(shop.Says("Count"), "2 chosen");
  shop.Get<UIBulkSellItems>("Window").OnClickSellItems();
  shop.Frame();
  ASSERT_EQ(sales.asked.size(), 1u);
  EXPECT_THAT(sales.asked[0].selectedIndexes, ElementsAre(shop.PlaceOf("Cap"), shop.PlaceOf("Letter")));
}

TEST(BulkItems, LeaveOutWhatCantBeTakenApart) {
  Many forge("ui/items/DismantleMany");
  KeptRequests asked(Consts::DISMANTLE_ITEMS);
  forge.Choose({"Cap", "Potion"});
  EXPECT_EQ(forge.Says("Count"), "1 chosen");
  forge.Get<UIBulkDismantleItems>("Window").OnClickDismantleItems();
  forge.Frame();
  ASSERT_EQ(asked.asked.size(), 1u);
  EXPECT_THAT(asked.asked[0].selectedIndexes, ElementsAre(forge.PlaceOf("Cap")));
}

TEST(BulkItems, SayWhatComesBackWhenThingsAreTakenApart) {
  Many forge("ui/items/DismantleMany");
  forge.cap.dismantleReturnGold = 4;
  forge.cap.dismantleReturnItems = {{&forge.stone, 3}};
  const CharacterItemPtr& cap = forge.hero.NonEquipItems()[forge.PlaceOf("Cap")];
  cap->amount = 2;
  cap->sockets = {forge.ruby.DataId(), 0};
  forge.Frame();
  EXPECT_FALSE(forge.Get<TextWrapper>("Returned").gameObject->IsActive());
  forge.Choose({"Cap"});
  EXPECT_EQ(forge.Says("Gold"), "Gold: 8");
  EXPECT_EQ(forge.Says("Returned"), "Stone: 6\nRuby: 1");
}

TEST(Banks, ShowTheBalanceAndAskHowMuch) {
  HeroWindow window("ui/items/Bank");
  KeptRequests deposits(Consts::DEPOSIT_USER_GOLD);
  KeptRequests withdrawals(Consts::WITHDRAW_USER_GOLD);
  window.hero.SetUserGold(1234567);
  window.Open();
  EXPECT_EQ(window.Get<TextWrapper>("Amount").GetText(), "1,234,567");
  UIInputDialog& question = *UISceneGlobal::Singleton()->uiInputDialog;
  window.Click("Deposit");
  EXPECT_EQ(question.InputFieldText(), "0");
  question.OnClickConfirm();
  window.Click("Withdraw");
  question.SetInputFieldText("2000000000");  // the window can't know the bank's limit
  question.OnClickConfirm();
  window.Frames(2);
  ASSERT_EQ(deposits.asked.size(), 1u);
  EXPECT_EQ(deposits.asked[0].gold, 0);
  ASSERT_EQ(withdrawals.asked.size(), 1u);
  EXPECT_EQ(withdrawals.asked[0].gold, 2000000000);
  GameInstance::SetPlayingCharacter(std::shared_ptr<IPlayerCharacterData>());
  window.Frame();
  EXPECT_EQ(window.Get<TextWrapper>("Amount").GetText(), "0");
}

TEST(InventoryResponses, AreTakenOnAFrameLater) {
  TestApp app;
  std::vector<UITextKeys> heard;
  UIInventoryResponses::onResponseEquipArmor().Add(
      nullptr, [&](const auto&, engine::AckCode code, const ResponseEquipArmorMessage& answer) {
        EXPECT_EQ(code, engine::AckCode::Error);
        heard.push_back(answer.message);
      });
  UIInventoryResponses::ResponseEquipArmor({}, engine::AckCode::Error, {{UITextKeys::UI_ERROR_NOT_ENOUGH_LEVEL}});
  UIInventoryResponses::ResponseEquipWeapon({}, engine::AckCode::Success, {});  // has no listener
  EXPECT_TRUE(heard.empty());
  app.Frames(2);
  EXPECT_THAT(heard, ElementsAre(UITextKeys::UI_ERROR_NOT_ENOUGH_LEVEL));
}
