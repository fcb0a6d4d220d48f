// The windows for friends, friend requests and the search. The test gives the server's answers.
#include "ui/hud/social/UIFriend.h"

#include "engine/ui/Pointers.h"
#include "net/client/ClientSocialActions.h"
#include "net/messages/FriendMessages.h"
#include "net/messages/GuildMessages.h"
#include "net/social/SocialGroups.h"
#include "tests/ui/hud/social/SocialWindow.h"
#include "ui/hud/social/UIRequestNotification.h"

using namespace Kalvora;
using engine::AckCode;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using Consts = GameNetworkingConsts;

namespace {

std::vector<SocialCharacterData> People(const std::vector<std::string>& names) {
  std::vector<SocialCharacterData> people;
  for (const std::string& name : names) people.push_back(Person(name));
  return people;
}
struct FriendsWindow : SocialWindow {
  FriendsWindow() : SocialWindow("ui/social/Friends") {}
  KeptRequests<engine::EmptyMessage, ResponseGetFriendsMessage> lists{Consts::GET_FRIENDS};
  KeptRequests<engine::EmptyMessage, ResponseGetFriendRequestsMessage> requests{Consts::GET_FRIEND_REQUESTS};
  KeptRequests<RequestFindCharactersMessage, ResponseSocialCharacterListMessage> searches{Consts::FIND_CHARACTERS};
  UIFriend& friends = Get<UIFriend>("Known");
};

}  // namespace

TEST(UIFriend, SaysHowLongSomebodyIsAway) {
  FriendsWindow game;
  const std::pair<int32_t, const char*> cases[] = {{0, "Online"},
                                                   {30, "a few seconds ago"},
                                                   {90, "1 minute ago"},
                                                   {600, "10 minutes ago"},
                                                   {4000, "1 hour ago"},
                                                   {7200, "2 hours ago"},
                                                   {90'000, "yesterday"},
                                                   {3 * 86'400, "3 days ago"},
                                                   {7 * 86'400, "1 week ago"},
                                                   {8 * 86'400, "2 weeks ago"},
                                                   {40 * 86'400, "1 month ago"},
                                                   {70 * 86'400, "2 months ago"},
                                                   {INT32_MAX, "away"}};  // for an unknown time
  std::vector<std::string> names;
  for (const auto& [seconds, text] : cases) {
    names.push_back(text);
    game.others.offlineOffsets[text] = seconds;
  }
  game.Open();
  game.lists.Answer(AckCode::Success, {{}, People(names)});
  game.Frames(2);
  for (const auto* entry : game.friends.uiMemberContainer->GetComponentsInChildren<UISocialCharacter>())
    EXPECT_EQ(entry->uiTextOnlineStatus->GetText(), entry->Data().characterName);
}

TEST(UIFriend, ASecondClickDoesNotMeanWhoMovesUp) {
  FriendsWindow game;
  KeptRequests accepted(Consts::ACCEPT_FRIEND_REQUEST);
  game.Open();
  game.Click("Requests");
  game.Frames(2);
  game.requests.Answer(AckCode::Success, {{}, People({"Ben", "Cid"})});
  game.Frames(2);
  const engine::Vector2 first = game.hand.MiddleOf("ButtonAccept");
  game.hand.Click(first);
  game.Frames(2);
  accepted.Answer();
  game.Frames(2);
  game.requests.Answer(AckCode::Success, {{}, People({"Cid"})});
  game.hand.Click(first);
  game.Seconds(1);
  ASSERT_EQ(accepted.asked.size(), 1u);
  EXPECT_EQ(accepted.asked[0].requesterId, "Ben");
  game.hand.Click(first);
  game.Frames(2);
  ASSERT_EQ(accepted.asked.size(), 2u);
  EXPECT_EQ(accepted.asked[1].requesterId, "Cid");
}

TEST(UIFriend, SelectionKeepsItsPlaceAndQuestionsTheirPerson) {
  FriendsWindow game;
  KeptRequests removed(Consts::REMOVE_FRIEND);
  game.Open();
  game.lists.Answer(AckCode::Success, {{}, People({"Ben", "Cid", "Dora", "Eve"})});
  game.Frames(2);
  EXPECT_THAT(game.Texts(), Contains("People: 4"));
  game.Click("Dora");
  const auto* dora = game.friends.MemberSelectionManager().SelectedUI();
  game.friends.OnClickRemoveFriend();
  EXPECT_EQ(game.Dialog(), "Do you really want to remove Dora from your friends?");

  ClientFriendActions::NotifyFriendsUpdated(People({"Cid", "Dora", "Eve"}));
  EXPECT_THAT(game.Listed(game.friends), ElementsAre("Cid", "Dora", "[Eve]"));
  EXPECT_EQ(dora, game.friends.MemberSelectionManager().SelectedUI()) << "the same entry shows another one now";
  game.Answer(true);
  ASSERT_EQ(removed.asked.size(), 1u);
  EXPECT_EQ(removed.asked[0].friendId, "Dora");

  ClientFriendActions::NotifyFriendsUpdated({});
  EXPECT_THAT(game.Listed(game.friends), IsEmpty());
  EXPECT_THAT(game.Texts(), testing::IsSupersetOf({"Nobody here", "People: 0"}));
}

TEST(UIFriend, RequestsAreReadAnewWhenOneIsAnsweredOrComes) {
  FriendsWindow game;
  KeptRequests accepted(Consts::ACCEPT_FRIEND_REQUEST);
  KeptRequests declined(Consts::DECLINE_FRIEND_REQUEST);
  game.Open();
  game.Click("Requests");
  game.Frames(2);
  game.requests.Answer(AckCode::Success, {{}, People({"Ben", "Cid"})});
  auto& asking = game.Get<UIFriendRequest>("Asking");
  EXPECT_THAT(game.Listed(asking), ElementsAre("Ben", "Cid"));
  asking.uiMemberContainer->GetComponentsInChildren<UISocialCharacter>()[1]->OnClickAcceptFriendRequest();
  game.Frames(2);
  ASSERT_EQ(accepted.asked.size(), 1u);
  EXPECT_EQ(accepted.asked[0].requesterId, "Cid");
  EXPECT_EQ(game.requests.asked.size(), 1u);
  accepted.Answer();
  game.Frames(2);
  EXPECT_EQ(game.requests.asked.size(), 2u);
  asking.uiMemberContainer->GetComponentsInChildren<UISocialCharacter>()[0]->OnClickDeclineFriendRequest();
  game.Frames(2);
  EXPECT_EQ(declined.asked.at(0).requesterId, "Ben");
  declined.Answer();
  game.Frames(2);
  EXPECT_EQ(game.requests.asked.size(), 3u);
  ClientFriendActions::NotifyFriendsUpdated({});  // as the server does when somebody asks
  game.Frames(2);
  EXPECT_EQ(game.requests.asked.size(), 4u);
}

TEST(UIFriend, FailedSearchKeepsWhatWasFound) {
  FriendsWindow game;
  game.Open();
  game.Click("Search");
  game.Frames(2);
  ASSERT_EQ(game.searches.asked.size(), 1u) << "before anything was typed";
  EXPECT_TRUE(engine::Pointers::Current().FocusedField()) << "letters of the name would call windows";
  EXPECT_EQ(game.searches.asked[0].characterName, "");
  game.searches.Answer(AckCode::Success, {{}, People({"Ben"})});
  auto& search = game.Get<UIFindCharacters>("Search");
  search.inputCharacterName->SetText("Ci");
  search.OnClickFindCharacters();
  game.Frames(2);
  EXPECT_EQ(game.searches.asked.at(1).characterName, "Ci");
  game.searches.Answer(AckCode::Error);
  EXPECT_THAT(game.Listed(search), ElementsAre("Ben"));
  EXPECT_EQ(game.Dialog(), "");
}

TEST(UIFriend, SaysWhenTheGameKnowsNoFriends) {
  FriendsWindow game;
  GameInstance::Slots().clientFriendHandlers = {};  // as in LAN games
  game.Open();
  const std::string missing = "Only online games have this list.";
  EXPECT_THAT(game.Texts(), Contains(missing));
  game.Click("Requests");
  game.Click("Search");
  game.Frames(2);
  EXPECT_THAT(game.Texts(), Contains(missing));
  EXPECT_THAT(game.Texts(), Not(Contains("Nobody here")));
  EXPECT_EQ(game.Dialog(), "");
}

// Players don't look for requests that they don't know of.
TEST(UIRequestNotification, CountsWhoWaitsForAnAnswer) {
  SocialWindow game("ui/social/RequestBadge");
  auto& badge = game.Get<UIRequestNotification>("Window");
  KeptRequests<engine::EmptyMessage, ResponseGetFriendRequestsMessage> friends{Consts::GET_FRIEND_REQUESTS};
  KeptRequests<engine::EmptyMessage, ResponseGetGuildRequestsMessage> applicants{Consts::GET_GUILD_REQUESTS};
  game.Open();
  friends.Answer(AckCode::Success, {{}, People({"Ben", "Cid"})});
  game.Frames(2);
  EXPECT_THAT(game.Texts(), ElementsAre("2"));
  ClientFriendActions::NotifyFriendsUpdated(People({"Ben"}));
  game.Frames(2);
  friends.Answer(AckCode::Success, {{}, People({"Cid"})});
  game.Frames(2);
  EXPECT_THAT(game.Texts(), ElementsAre("1")) << "at once, not in a minute";

  badge.ofGuild = true;
  badge.Refresh();
  game.Frames(2);
  EXPECT_THAT(game.Texts(), IsEmpty()) << "she has no guild";
  GameInstance::JoinedGuild() = std::make_shared<GuildData>(7, "Wolves", Person("Ann"));
  badge.Refresh();
  game.Frames(2);
  applicants.Answer(AckCode::Success, {{}, People({"Ben"})});
  game.Frames(2);
  EXPECT_THAT(game.Texts(), ElementsAre("1"));
}
