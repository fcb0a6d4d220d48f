#include <gmock/gmock.h>

#include "core/localisation/UITextKeys.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "net/client/ClientGenericActions.h"
#include "net/messages/GameMessages.h"
#include "tests/kit/GameWindow.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/hud/UIGameMessageHandler.h"
#include "ui/hud/UINetworkTime.h"

using namespace Kalvora;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(GameMessages, TellWhatHappensAndGoByThemselves) {
  GameWindow window("ui/Panel");
  Currency& shard = window.Make<Currency>("Shard");
  JunkItem& apple = window.Make<JunkItem>("Apple");
  GameInstance::AddCurrencies({&shard});
  GameInstance::AddItems({&apple});
  engine::GameObject& lines = engine::CreateObject("Lines", window.canvas);
  auto& ticker = engine::CreateObject("Ticker").AddComponent<UIGameMessageHandler>();
  ticker.messageContainer = &lines;
  ticker.visibleDuration = 3;
  const auto tell = [&] {
    ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
    ClientGenericActions::NotifyRewardExp(1500);
    ClientGenericActions::NotifyRewardGold(20);
    ClientGenericActions::NotifyRewardItem(apple.DataId(), 3);
    ClientGenericActions::NotifyRewardItem(12345, 1);  // an unknown item is ignored
    ClientGenericActions::NotifyRewardCurrency(shard.DataId(), 7);
  };
  tell();
  EXPECT_THAT(window.Texts(), IsEmpty()) << "without a template there are no lines";

  ticker.messagePrefab = window.assets.Load<TextWrapper>("ui/hud/Message");
  ticker.Awake();  // registers for the rewards again
  tell();
  EXPECT_THAT(window.Texts(),
              ElementsAre(LanguageManager::GetText(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR), "Obtain 1500 Exp",
                          "Obtain 20 Gold", "Obtain Apple x 3 ea", "Obtain 7 Shard"));
  EXPECT_EQ(lines.Children()[0]->GetComponent<TextWrapper>()->GetColor(), ticker.errorMessageColor);
  EXPECT_NE(lines.Children()[1]->GetComponent<TextWrapper>()->GetColor(), ticker.errorMessageColor);

  window.Seconds(2.8);
  EXPECT_EQ(window.Texts().size(), 5);
  window.Seconds(0.4);
  EXPECT_THAT(window.Texts(), IsEmpty());

  ticker.SetEnabled(false);
  tell();
  ticker.SetEnabled(true);
  EXPECT_THAT(window.Texts(), IsEmpty());
  ClientGenericActions::NotifyRewardGold(1);
  EXPECT_THAT(window.Texts(), ElementsAre("Obtain 1 Gold"));

  const auto isInFront = [&] { return lines.SiblingIndex() > 0; };
  lines.SetSiblingIndex(0);
  window.Seconds(4);
  ClientGenericActions::NotifyRewardGold(1);
  EXPECT_FALSE(isInFront()) << "a window is read meanwhile";
  ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  EXPECT_TRUE(isInFront());
  window.Seconds(4);
  ClientGenericActions::NotifyRewardGold(1);
  EXPECT_FALSE(isInFront()) << "as before";

  window.Frame();  // a party's shares of one reward arrive one by one
  for (const int32_t part : {40, 30, 2}) ClientGenericActions::NotifyRewardGold(part);
  EXPECT_THAT(window.Texts(), ElementsAre("Obtain 1 Gold", "Obtain 72 Gold"));
  window.Seconds(4);  // all that lay around the player
  for (const int16_t amount : {1, 2, 1}) ClientGenericActions::NotifyRewardItem(apple.DataId(), amount);
  EXPECT_THAT(window.Texts(), ElementsAre("Obtain Apple x 4 ea"));
  window.Seconds(4);  // the same with a full bag
  for (int i = 0; i < 3; ++i) ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_WILL_OVERWHELMING);
  EXPECT_THAT(window.Texts(), ElementsAre(LanguageManager::GetText(UITextKeys::UI_ERROR_WILL_OVERWHELMING)));
}

TEST(GameMessages, LongOnesStayLonger) {
  GameWindow window("ui/Panel");
  auto& ticker = engine::CreateObject("Ticker").AddComponent<UIGameMessageHandler>();
  ticker.messageContainer = &engine::CreateObject("Lines", window.canvas);
  ticker.visibleDuration = 3;
  ticker.secondsPerLetter = 0.1f;
  const auto* prefab = window.assets.Load<TextWrapper>("ui/hud/Message");
  ticker.AddMessage(*prefab).SetText("+5 gold");
  ticker.AddMessage(*prefab).SetText("You can't carry any more: sell, store or drop something");
  window.Seconds(3.5);
  EXPECT_EQ(window.Texts().size(), 2);
  window.Seconds(0.4);
  EXPECT_EQ(window.Texts().size(), 1);
  window.Seconds(4.4);
  EXPECT_EQ(window.Texts().size(), 1);
  window.Seconds(0.4);
  EXPECT_THAT(window.Texts(), IsEmpty());
}

TEST(GameMessages, KeepNewsAsideWhileTheyHaveAPlace) {
  GameWindow window("ui/Panel");
  auto& ticker = engine::CreateObject("Ticker").AddComponent<UIGameMessageHandler>();
  ticker.messagePrefab = window.assets.Load<TextWrapper>("ui/hud/Message");
  ticker.Awake();
  ticker.messageContainer = &engine::CreateObject("Messages", window.canvas);
  ticker.newsContainer = &engine::CreateObject("News", window.canvas);
  ticker.visibleDuration = 3;
  const auto tell = [&](UITextKeys message) {
    ClientGenericActions::ClientReceiveGameMessage(message);
    ClientGenericActions::NotifyRewardExp(15);
    window.Frame();
    return std::pair(ticker.messageContainer->Children().size(), ticker.newsContainer->Children().size());
  };
  EXPECT_EQ(tell(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR), std::pair(1uz, 1uz));
  ticker.newsContainer->SetActive(false);
  window.Frame();
  EXPECT_EQ(ticker.messageContainer->Children().size(), 2u) << "they can still be read";
  EXPECT_EQ(tell(UITextKeys::UI_ERROR_NO_AMMO), std::pair(4uz, 0uz)) << "all in one place";
  EXPECT_EQ(tell(UITextKeys::UI_ERROR_NO_AMMO), std::pair(5uz, 0uz)) << "a refusal that repeats itself stays one line";
  ticker.newsContainer->SetActive(true);
  window.Frame();
  EXPECT_EQ(ticker.newsContainer->Children().size(), 3u) << "what was said in a talk doesn't stay before the hero";
}

TEST(GameMessages, RepeatWhatTheGameAnnouncesInTheChat) {
  GameWindow window("ui/Panel");
  auto& ticker = engine::CreateObject("Ticker").AddComponent<UIGameMessageHandler>();
  ticker.messagePrefab = window.assets.Load<TextWrapper>("ui/hud/Message");
  ticker.messageContainer = &engine::CreateObject("Lines", window.canvas);
  ticker.visibleDuration = 3;
  for (const std::string sender : {"", "Maud", "SYSTEM_ANNOUNCER"})
    ClientGenericActions::ClientReceiveChatMessage(
        {.channel = ChatChannel::System, .message = "said by " + sender, .sender = sender});
  EXPECT_THAT(window.Texts(), ElementsAre("said by SYSTEM_ANNOUNCER"));
}

TEST(GameMessages, SayNothingThatADialogSaysToo) {
  GameWindow window("ui/Panel");
  engine::Instantiate(*window.assets.Load<engine::GameObject>("ui/SceneGlobal"), {.active = true});
  auto& ticker = engine::CreateObject("Ticker").AddComponent<UIGameMessageHandler>();
  ticker.messagePrefab = window.assets.Load<TextWrapper>("ui/hud/Message");
  ticker.messageContainer = &engine::CreateObject("Lines", window.canvas);
  ticker.visibleDuration = 3;
  const std::string poor = LanguageManager::GetText(UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD);
  const auto lines = [&] { return ticker.messageContainer->GetComponentsInChildren<TextWrapper>().size(); };
  ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD);
  UISceneGlobal::ShowErrorDialog(UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD);
  window.Frames(2);
  EXPECT_EQ(UISceneGlobal::Singleton()->uiMessageDialog->Description(), poor);
  EXPECT_EQ(lines(), 0);
  ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  window.Frames(2);
  EXPECT_EQ(lines(), 1) << "that is something else";
}

TEST(NetworkTime, SaysWhenThereIsNoLine) {
  GameWindow window("ui/Panel");
  auto& view = engine::CreateObject("Time").AddComponent<UINetworkTime>();
  view.textRtt = &engine::CreateObject("Rtt", window.canvas).AddComponent<engine::Text>();
  view.textServerTimestamp = &engine::CreateObject("Clock", window.canvas).AddComponent<engine::Text>();
  window.Frame();
  EXPECT_THAT(window.Texts(),
              ElementsAre(testing::MatchesRegex("RTT: [0-9,]+"), testing::MatchesRegex("ServerTimestamp: [0-9,]+")));
  view.hideWhileHosting = true;
  window.Frame();
  EXPECT_THAT(window.Texts(), ElementsAre()) << "a host has none to himself";
  Host().StopHost();
  window.Frame();
  EXPECT_THAT(window.Texts(), ElementsAre("RTT: N/A", "ServerTimestamp: N/A"));
}
