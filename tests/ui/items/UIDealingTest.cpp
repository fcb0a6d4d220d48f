#include "ui/items/UIDealing.h"

#include <gmock/gmock.h>

#include "engine/physics/Colliders3D.h"
#include "tests/kit/HeroWindow.h"
#include "ui/items/UICharacterItem.h"

using namespace Kalvora;
using testing::Contains;
using testing::Not;

namespace {

struct Trade : HeroWindow {
  Trade() : HeroWindow("ui/items/Dealing") {
    hero.SetGold(500);
    partner.SetCharacterName("Maud");
    const auto note = [this](Event<>& event, const char* what) { event.Add(&hero, [this, what] { told += what; }); };
    note(window.onStateChangeToDealing, "deal ");
    note(window.onStateChangeToLock, "lock ");
    note(window.onStateChangeToConfirm, "agree ");
    note(window.onAnotherStateChangeToDealing, "Deal ");
    note(window.onAnotherStateChangeToLock, "Lock ");
    note(window.onAnotherStateChangeToConfirm, "Agree ");
    note(window.onBothStateChangeToLock, "both ");
    window.SetData(&partner);
    Open();
  }
  std::string Told() { return std::exchange(told, {}); }
  void BeginWithPartner() {  // by the server's rules
    for (const auto* trader : {&hero, &partner}) trader->gameObject->AddComponent<engine::SphereCollider>();
    partner.Dealing().CallServerSendDealingRequest(hero.ObjectId());
    Frames(2);
    news.CallServerAcceptDealingRequest();
    Frames(2);
  }

  BasePlayerCharacterEntity& partner = SpawnEntity<BasePlayerCharacterEntity>("Partner");
  PlayerCharacterDealingComponent& news = hero.Dealing();
  UIDealing& window = Get<UIDealing>("Window");
  std::string told;
};

}  // namespace

TEST(UIDealing, IsAskedForAsLongAsTheAnswerCounts) {
  HeroWindow game("ui/items/DealingRequest");
  auto& question = *game.canvas->GetComponentInChildren<UIDealingRequest>(true);
  for (int i = 0; i < 2; ++i) {
    question.SetData(&game.hero);
    question.Show();
    game.Seconds(GameInstance::Singleton()->dealingRequestDuration - 0.5f);
    EXPECT_TRUE(question.IsVisible());
    game.Seconds(2);
    EXPECT_FALSE(question.IsVisible());
  }
  auto& partner = SpawnEntity<BasePlayerCharacterEntity>("Partner");
  partner.SetCharacterName("Maud");
  question.SetData(&partner);
  question.Show();
  game.Frames(2);
  EXPECT_THAT(game.Texts(), Contains("Maud"));
  game.Click("Not now");
  EXPECT_FALSE(question.IsVisible());
}

TEST(UIDealing, FollowsWhatBothHaveAgreedTo) {
  Trade trade;
  EXPECT_THAT(trade.Told(), testing::EndsWith("deal Deal "));
  EXPECT_THAT(trade.Texts(), Contains("Maud"));

  const struct {
    Event<DealingState>& news;
    DealingState state;
    const char* told;
  } steps[] = {
      {trade.news.onUpdateDealingState, DealingState::Dealing, ""},
      {trade.news.onUpdateAnotherDealingState, DealingState::LockDealing, "Lock "},
      {trade.news.onUpdateDealingState, DealingState::LockDealing, "lock both "},
      {trade.news.onUpdateDealingState, DealingState::LockDealing, ""},
      {trade.news.onUpdateDealingState, DealingState::ConfirmDealing, "agree "},
      {trade.news.onUpdateAnotherDealingState, DealingState::None, ""},
  };
  for (const auto& step : steps) {
    step.news.Raise(step.state);
    EXPECT_EQ(trade.Told(), step.told);
    EXPECT_TRUE(trade.window.IsVisible());
  }
  trade.news.onUpdateDealingState.Raise(DealingState::None);
  EXPECT_FALSE(trade.window.IsVisible());
}

TEST(UIDealing, ShowsBothOffersAsOneChoice) {
  Trade trade;
  const auto offer = [](const BaseItem& item, int16_t amount) {
    return DealingCharacterItem{0, HeroWindow::Piece(item, amount)};
  };
  trade.news.onUpdateDealingItems.Raise({offer(trade.potion, 5), {3, CharacterItem::Create(0)}});
  trade.news.onUpdateAnotherDealingItems.Raise({offer(trade.bow, 1)});
  trade.news.onUpdateDealingGold.Raise(1200);
  trade.news.onUpdateAnotherDealingGold.Raise(7);
  trade.Frame();
  EXPECT_THAT(trade.Texts(), testing::IsSupersetOf({"5", "1,200", "7"}));

  auto& selection = *trade.window.gameObject->GetComponent<UICharacterItemSelectionManager>();
  ASSERT_EQ(selection.Count(), 2) << "an empty place is no offer";
  selection.Select(0);
  EXPECT_EQ(trade.window.uiItemDialog->Item(), &trade.potion);
  selection.Select(1);
  EXPECT_EQ(trade.window.uiItemDialog->Item(), &trade.bow);
  trade.Frame();
  EXPECT_THAT(trade.Texts(), Not(Contains("Drop"))) << "what lies on the table is only looked at";
  EXPECT_FALSE(selection.Get(0)->IsSelected());
  trade.window.uiItemDialog->Hide();
  EXPECT_EQ(selection.SelectedUI(), nullptr);

  trade.window.ForceUpdate();  // as a change of language does
  EXPECT_THAT(trade.Texts(), testing::IsSupersetOf({"1,200", "7"}));
  EXPECT_EQ(selection.Count(), 2);
}

TEST(UIDealing, BeginsAnewAndEndsWithThePartner) {
  Trade trade;
  trade.news.onUpdateDealingGold.Raise(30);
  trade.news.onUpdateAnotherDealingGold.Raise(1200);
  trade.news.onUpdateAnotherDealingItems.Raise({{0, HeroWindow::Piece(trade.bow)}});
  trade.window.Hide();
  trade.news.onUpdateDealingGold.Raise(40);
  EXPECT_EQ(trade.window.DealingGold(), 30) << "a closed window hears nothing";
  trade.window.Show();
  EXPECT_EQ(trade.window.DealingGold(), 0);
  EXPECT_THAT(trade.Texts(), Not(Contains("1,200"))) << "nobody offers that now";
  EXPECT_EQ(trade.window.gameObject->GetComponent<UICharacterItemSelectionManager>()->Count(), 0);
  engine::Destroy(*trade.partner.gameObject);
  trade.Seconds(0.7);
  EXPECT_FALSE(trade.window.IsVisible());
}

TEST(UIDealing, EndsWhenOneHasLeft) {
  for (const bool isOutOfSight : {true, false}) {
    Trade trade;
    trade.BeginWithPartner();
    ASSERT_TRUE(trade.news.IsDealing());
    trade.partner.transform->SetPosition({6, 0, 0});
    trade.Seconds(0.7);
    ASSERT_TRUE(trade.window.IsVisible()) << "a few steps aside";
    if (isOutOfSight) trade.window.SetData(nullptr);
    else trade.partner.transform->SetPosition({40, 0, 0});
    trade.Seconds(0.7);
    EXPECT_FALSE(trade.window.IsVisible());
    EXPECT_FALSE(trade.news.IsDealing()) << "he could do nothing else any more";
  }
}

// The partner may have taken back most of the offer just before locking it. So the button ignores clicks for a
// moment.
TEST(UIDealing, IsntAgreedToByADoubleClick) {
  Trade trade;
  trade.BeginWithPartner();
  trade.partner.Dealing().CallServerLockDealing();
  trade.news.onUpdateAnotherDealingState.Raise(DealingState::LockDealing);
  trade.Frames(2);
  trade.Click("My offer stands");
  trade.news.onUpdateDealingState.Raise(DealingState::LockDealing);
  trade.Frames(2);
  trade.hand.Press(), trade.hand.Release();
  trade.Frames(2);
  EXPECT_EQ(trade.news.DealingState(), DealingState::LockDealing);
  trade.Seconds(0.5);
  trade.Click("Agree");
  trade.Frames(2);
  EXPECT_EQ(trade.news.DealingState(), DealingState::ConfirmDealing);
}

TEST(UIDealing, AsksForNoMoreGoldThanThereIs) {
  Trade trade;
  trade.BeginWithPartner();
  trade.news.onUpdateDealingGold.Raise(120);
  trade.Click("Offer gold");
  UIInputDialog& dialog = *UISceneGlobal::Singleton()->uiInputDialog;
  EXPECT_EQ(dialog.InputFieldText(), "120");
  dialog.SetInputFieldText("900");
  trade.Frame();
  EXPECT_EQ(dialog.InputFieldText(), "500");
  dialog.OnClickConfirm();
  trade.Frames(2);
  EXPECT_EQ(trade.news.DealingGold(), 500);
  trade.Click("Offer gold");
  trade.news.onUpdateDealingState.Raise(DealingState::None);
  EXPECT_FALSE(dialog.IsVisible()) << "the partner has cancelled the trade";
}
