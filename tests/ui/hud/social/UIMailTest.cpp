// The mailbox, with a server that answers late or in another order.
#include "ui/hud/social/UIMail.h"

#include "core/localisation/UITextKeys.h"
#include "net/messages/MailMessages.h"
#include "tests/ui/hud/social/SocialWindow.h"
#include "ui/hud/social/UIMailList.h"
#include "ui/hud/social/UISendMail.h"

using namespace Kalvora;
using engine::AckCode;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;
using Consts = GameNetworkingConsts;

namespace {

struct MailWindow : SocialWindow {
  MailWindow() : SocialWindow("ui/social/Mail") {}
  void OpenWith(const std::vector<std::string>& ids) {
    Open();
    List(ids);
  }
  void List(const std::vector<std::string>& ids) {
    ResponseMailListMessage answer;
    for (const std::string& id : ids) answer.mails.push_back({.id = id, .senderName = "Ben", .title = "About " + id});
    lists.Answer(AckCode::Success, answer);
    Frames(2);
  }
  std::vector<std::string> Read() const {  // ids of the letters that it has requested
    std::vector<std::string> ids;
    for (const RequestReadMailMessage& each : reads.asked) ids.push_back(each.id);
    return ids;
  }
  void SendLetter(const std::string& id, int32_t gold = 0) {
    ResponseReadMailMessage answer;
    answer.mail.id = id;
    answer.mail.title = "About " + id;
    answer.mail.content = "All of " + id;
    answer.mail.senderName = "Maud";
    answer.mail.gold = gold;
    if (gold > 0) answer.mail.items = {Piece(potion, 5)};
    reads.Answer(AckCode::Success, answer);
    Frames(2);
  }

  KeptRequests<RequestMailListMessage, ResponseMailListMessage> lists{Consts::MAIL_LIST};
  KeptRequests<RequestReadMailMessage, ResponseReadMailMessage> reads{Consts::READ_MAIL};
  UIMailList& box = Get<UIMailList>("Window");
  UIMail& letter = Get<UIMail>("Letter");
};

}  // namespace

TEST(UIMail, SaysInThePlayersLanguageWhatTheGameWrites) {
  MailWindow game;
  game.Speak();
  LanguageManager::ChangeLanguage("DEU");
  game.Open();
  game.lists.Answer(AckCode::Success, ResponseMailListMessage{.mails = {{.id = "one", .title = "What was in it"}}});
  game.Frames(2);
  EXPECT_THAT(game.Texts(), Contains("Was darin war"));
}

TEST(UIMail, DoesntCallItEmptyWhenItCantBeRead) {
  for (const AckCode failure : {AckCode::Error, AckCode::Timeout}) {
    MailWindow game;
    game.Open();
    game.lists.Answer(failure);
    game.Frames(2);
    EXPECT_THAT(game.Texts(), Not(Contains("No letters")));
  }
}

TEST(UIMail, ShowsTheLetterChosenLastHoweverLateTheOthersCome) {
  MailWindow game;
  KeptRequests deleted(Consts::DELETE_MAIL);
  game.OpenWith({"one", "two", "three"});
  EXPECT_THAT(game.Read(), ElementsAre("one"));
  EXPECT_TRUE(game.box.CacheSelectionManager().Get(0)->Data().isRead);
  game.Click("About three");
  game.Frames(2);
  EXPECT_THAT(game.Read(), ElementsAre("one", "three"));

  const auto late = game.reads.results[0];
  game.reads.Answer(AckCode::Timeout);  // the first letter isn't chosen any more
  game.SendLetter("three");
  EXPECT_EQ(game.Dialog(), "");
  EXPECT_THAT(game.Texts(), Contains("All of three"));
  EXPECT_EQ(game.letter.MailId(), "three");

  game.Click("Delete");
  game.Click("Delete");
  game.Frames(2);
  ASSERT_EQ(deleted.asked.size(), 1u);
  EXPECT_EQ(deleted.asked[0].id, "three");
  deleted.Answer();
  game.Frames(2);
  EXPECT_EQ(game.Dialog(), "Mail deleted");
  EXPECT_FALSE(game.letter.IsVisible());
  game.List({"one", "two"});
  EXPECT_TRUE(game.letter.IsVisible()) << "with the first that is left";
  EXPECT_EQ(game.letter.MailId(), "one");
}

TEST(UIMail, AsksBeforeWhatIsInALetterIsLost) {
  MailWindow game;
  KeptRequests deleted(Consts::DELETE_MAIL);
  game.OpenWith({"one"});
  game.SendLetter("one", 500);
  for (const bool yes : {false, true}) {
    game.Click("Delete");
    EXPECT_EQ(game.Dialog(), "What is in this letter will be gone with it. Delete it all the same?");
    EXPECT_TRUE(deleted.asked.empty());
    game.Answer(yes);
  }
  EXPECT_EQ(deleted.asked.size(), 1u);
}

// What opened by itself would count as read, and the next click would delete it.
TEST(UIMail, WhenReadLettersAreDeletedNoNewOneOpens) {
  MailWindow game;
  KeptRequests deleted(Consts::DELETE_ALL_MAILS);
  game.OpenWith({"one", "two"});
  game.Click("Delete read ones");
  game.Frames(2);
  deleted.Answer();
  game.Frames(2);
  game.List({"two"});
  EXPECT_THAT(game.Read(), ElementsAre("one"));
  EXPECT_FALSE(game.letter.IsVisible());
  game.Click("About two");
  game.Frames(2);
  EXPECT_THAT(game.Read(), ElementsAre("one", "two"));
}

TEST(UIMail, OffersWhatCameWithItOnce) {
  MailWindow game;
  KeptRequests claimed(Consts::CLAIM_MAIL_ITEMS);
  game.OpenWith({"one", "two"});
  game.SendLetter("one");
  EXPECT_THAT(game.Texts(), Not(Contains("Take"))) << "nothing came with it";
  game.Click("About two");
  game.Frames(2);
  game.SendLetter("two", 1200);
  EXPECT_THAT(game.Texts(), testing::IsSupersetOf({"From: Maud", "Gold: 1,200", "5", "Take"}));
  game.Click("Take");
  game.Frames(2);
  ASSERT_EQ(claimed.asked.size(), 1u);
  EXPECT_EQ(claimed.asked[0].id, "two");
  claimed.Answer();
  game.Frames(2);
  EXPECT_THAT(game.Texts(), Contains("You have taken what came with it."));
  EXPECT_THAT(game.Texts(), Not(Contains("Take")));
  game.List({"one", "two"});
  EXPECT_EQ(game.letter.MailId(), "two");

  game.Answer(true);
  KeptRequests emptied(Consts::CLAIM_ALL_MAILS_ITEMS);
  game.SendLetter("two", 30);
  EXPECT_THAT(game.Texts(), Contains("Take"));
  game.Click("Take all");
  game.Frames(2);
  ASSERT_EQ(emptied.asked.size(), 1u);
  const size_t lists = game.lists.asked.size();
  emptied.Answer(AckCode::Error, {UITextKeys::UI_ERROR_WILL_OVERWHELMING});
  game.Frames(2);
  EXPECT_EQ(game.lists.asked.size(), lists + 1);
  EXPECT_THAT(game.messages, ElementsAre(UITextKeys::UI_ERROR_WILL_OVERWHELMING));
  EXPECT_THAT(game.Texts(), Not(Contains("Take")));
}

// "Delete read ones" would delete it.
TEST(UIMail, ALetterThatHasJustComeDoesntCountAsRead) {
  MailWindow game;
  game.OpenWith({"one", "two"});
  game.Click("About two");
  game.box.Refresh();  // as when something was taken from it
  game.Frames(2);
  game.List({"new", "one", "two"});
  EXPECT_EQ(game.letter.MailId(), "two");
  EXPECT_THAT(game.Read(), Not(Contains("new")));
  EXPECT_FALSE(game.box.CacheSelectionManager().Get(0)->Data().isRead);
}

TEST(UISendMail, SendsALetterOnceAndKeepsItWhenThatFails) {
  MailWindow game;
  KeptRequests sent(Consts::SEND_MAIL);
  auto& writing = game.Get<UISendMail>("Writing");
  game.OpenWith({});
  EXPECT_THAT(game.Texts(), Contains("No letters"));
  game.Click("Write a letter");
  game.hand.Type("Ben");
  writing.inputGold->SetText("many");
  EXPECT_EQ(writing.Gold(), 0);
  writing.inputGold->SetText("50");
  game.Click("Send");
  game.Click("Send");
  game.Frames(2);
  ASSERT_EQ(sent.asked.size(), 1u);
  EXPECT_EQ(sent.asked[0].receiverName, "Ben");
  EXPECT_EQ(sent.asked[0].gold, 50);
  EXPECT_FALSE(writing.inputGold->IsInteractable());
  sent.Answer(AckCode::Error, {UITextKeys::UI_ERROR_MAIL_SEND_NO_RECEIVER});
  game.Frames(2);
  EXPECT_EQ(game.Dialog(), "There is nobody of that name");
  EXPECT_EQ(writing.ReceiverName(), "Ben");
  EXPECT_TRUE(writing.inputGold->IsInteractable());
  game.Answer(true);
  game.Click("Send");
  game.Frames(2);
  sent.Answer();
  game.Frames(2);
  game.Answer(true);
  game.Click("Write a letter");
  EXPECT_EQ(writing.Gold(), 0) << "the next letter doesn't take the last one's gold along";
}

TEST(UIMailNotification, RoundsWhatWaits) {
  SocialWindow game("ui/social/MailBadge");
  auto& badge = game.Get<UIMailNotification>("Window");
  game.Open();
  const std::pair<int32_t, const char*> cases[] = {{1, "1"},    {9, "9"},    {10, "10+"}, {19, "10+"},
                                                   {20, "20+"}, {98, "90+"}, {99, "99+"}, {150, "99+"}};
  for (const auto& [count, label] : cases) {
    badge.SetNotificationCount(count);
    EXPECT_THAT(game.Texts(), ElementsAre(label));
  }
  badge.SetNotificationCount(0);
  EXPECT_THAT(game.Texts(), ElementsAre());
}

TEST(UIMailList, SaysWhenTheGameHasNoMail) {
  MailWindow game;
  GameInstance::Slots().clientMailHandlers = {};
  game.Open();
  EXPECT_THAT(game.Texts(), Contains("Only online games have mail."));
  EXPECT_THAT(game.Texts(), Not(Contains("No letters")));
  EXPECT_EQ(game.Dialog(), "");
}
