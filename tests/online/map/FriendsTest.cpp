// Friends, friend requests and chat between players on different maps.
#include "net/client/ClientGenericActions.h"
#include "net/messages/GameMessages.h"
#include "tests/online/map/SocialTown.h"

using namespace Kalvora;
using Consts = GameNetworkingConsts;

namespace {

class OnlineFriends : public testing::Test {
 protected:
  static std::string Names(const std::vector<SocialCharacterData>& people) {
    std::string names;
    for (const SocialCharacterData& each : people) {
      EXPECT_EQ(each.userId, "") << "whose he is, is nobody's business";
      names += (names.empty() ? "" : " ") + each.characterName;
    }
    return names;
  }
  std::string FriendsOf(const char* name) {
    const auto asked = town.Begin(name, Consts::GET_FRIENDS);
    EXPECT_TRUE(town.Until([&] { return asked.IsDone(); }));
    return Names(asked.Result().response.friends);
  }
  std::string Asking(const char* name) {
    const auto asked = town.Begin(name, Consts::GET_FRIEND_REQUESTS);
    EXPECT_TRUE(town.Until([&] { return asked.IsDone(); }));
    return Names(asked.Result().response.friendRequests);
  }
  std::string Search(const std::string& part) {
    const auto asked = town.Begin("Ada", Consts::FIND_CHARACTERS, {part});
    EXPECT_TRUE(town.Until([&] { return asked.IsDone(); }));
    return Names(asked.Result().response.characters);
  }
  SocialTown town;
};

}  // namespace

TEST_F(OnlineFriends, NobodyFillsTheLineOfAStranger) {
  int seen = 0;
  town.Person("Ada").Run(
      [&] { ClientFriendActions::OnNotifyFriendsUpdated().Add(nullptr, [&](const auto&) { ++seen; }); });
  const std::string ada = town.Id("Ada");
  for (int i = 0; i < 80; ++i) (void)town.Begin("Ben", Consts::REMOVE_FRIEND, {ada});
  town.Seconds(5);
  EXPECT_GE(seen, 1);
  EXPECT_LE(seen, 45);
}

// The database reads a long list for each request, so a map server sends them one by one.
TEST_F(OnlineFriends, AreReadOneAfterTheOther) {
  town.MakeGuild("Ben", "Wolves");
  const std::string ada = town.Id("Ada");
  int frame = 0;
  std::vector<int> shown;  // the frames in which a list arrived
  for (const char* name : {"Ada", "Ben"})
    town.Person(name).Run([&] {
      ClientFriendActions::OnNotifyFriendsUpdated().Add(nullptr, [&](const auto&) { shown.push_back(frame); });
    });
  const auto mostInAFrame = [&](const auto& request) {
    constexpr int64_t ASKED = 5;
    std::vector<decltype(town.Begin("Ben", request, {ada}))> answers;
    while (std::ssize(answers) < ASKED) answers.push_back(town.Begin("Ben", request, {ada}));
    int64_t done = 0, most = 0;
    for (int left = 300; left > 0; --left, ++frame) {
      town.Frame();
      const auto now = std::ranges::count_if(answers, [](const auto& each) { return each.IsDone(); });
      most = std::max(most, now - std::exchange(done, now));
    }
    EXPECT_EQ(done, ASKED);
    return most;
  };
  EXPECT_EQ(mostInAFrame(Consts::ADD_FRIEND), 1);
  EXPECT_EQ(mostInAFrame(Consts::DECLINE_GUILD_REQUEST), 1);
  EXPECT_EQ(mostInAFrame(Consts::REMOVE_FRIEND), 1);
  EXPECT_GE(shown.size(), 2);
  EXPECT_EQ(std::ranges::adjacent_find(shown), shown.end()) << "two lists in a frame";
}

TEST_F(OnlineFriends, AreTwoWhoWantIt) {
  const std::string ada = town.Id("Ada"), ben = town.Id("Ben"), cat = town.Id("Cat");
  std::vector<std::string> seen;  // in Ada's window
  std::vector<std::string> read;
  town.Person("Ada").Run([&] {
    ClientGenericActions::OnClientReceiveChatMessage().Add(
        nullptr, [&](const ChatMessage& line) { read.push_back(line.message); });
    ClientFriendActions::OnNotifyFriendsUpdated().Add(
        nullptr, [&](const std::vector<SocialCharacterData>& friends) { seen.push_back(Names(friends)); });
  });
  std::string inCatsWindow;
  town.Person("Cat").Run([&] {
    ClientFriendActions::OnNotifyFriendsUpdated().Add(
        nullptr, [&](const std::vector<SocialCharacterData>& friends) { inCatsWindow = Names(friends); });
  });
  EXPECT_EQ(Search("CA"), "Cat");
  EXPECT_EQ(town.Ask("Ada", Consts::SEND_FRIEND_REQUEST, {cat}), "UI_FRIEND_REQUESTED");
  EXPECT_EQ(town.Ask("Ada", Consts::SEND_FRIEND_REQUEST, {cat}), "UI_FRIEND_REQUESTED");
  EXPECT_EQ(Asking("Cat"), "Ada");
  EXPECT_EQ(FriendsOf("Cat") + FriendsOf("Ada"), "");
  EXPECT_EQ(town.Ask("Cat", Consts::ACCEPT_FRIEND_REQUEST, {ben}), "UI_ERROR_CHARACTER_NOT_FOUND") << "he hasn't asked";
  EXPECT_EQ(Asking("Ben"), "");
  EXPECT_EQ(town.Ask("Cat", Consts::ACCEPT_FRIEND_REQUEST, {ada}), "UI_FRIEND_REQUEST_ACCEPTED");
  EXPECT_EQ(FriendsOf("Cat"), "Ada");
  EXPECT_EQ(inCatsWindow, "Ada");
  EXPECT_EQ(seen, std::vector<std::string>{"Cat"}) << "she is told, on another map";
  EXPECT_EQ(Asking("Cat"), "");

  EXPECT_EQ(town.Ask("Ben", Consts::ADD_FRIEND, {ada}), "UI_FRIEND_REQUESTED");
  EXPECT_THAT(read, testing::Contains("Ben would like to be your friend.")) << "he stands beside her";
  EXPECT_EQ(town.Ask("Ada", Consts::DECLINE_FRIEND_REQUEST, {ben}), "UI_FRIEND_REQUEST_DECLINED");
  EXPECT_EQ(Asking("Ada"), "");
  seen.clear();
  EXPECT_EQ(town.Ask("Cat", Consts::REMOVE_FRIEND, {ada}), "UI_FRIEND_REMOVED");
  EXPECT_EQ(FriendsOf("Ada"), "");
  EXPECT_EQ(seen, std::vector<std::string>{""});
}

TEST_F(OnlineFriends, AreNobodyElse) {
  town.MakeGuild("Ben", "Wolves");
  const std::string guild = engine::Str("guild:", town.GuildId());
  for (const std::string& id : {std::string(), std::string("nobody"), town.Id("Ada"), guild})
    EXPECT_EQ(town.Ask("Ada", Consts::ADD_FRIEND, {id}), "UI_ERROR_CHARACTER_NOT_FOUND") << id;
  EXPECT_EQ(Search("guild:Wolves"), "");
  EXPECT_EQ(town.Number("SELECT COUNT(*) FROM friendships"), 0);

  town.KillDatabase();
  town.Seconds(1);
  EXPECT_EQ(town.Ask("Ada", Consts::ADD_FRIEND, {town.Id("Ben")}), "UI_ERROR_SERVICE_NOT_AVAILABLE");
  EXPECT_EQ(town.Ask("Ada", Consts::REMOVE_FRIEND, {town.Id("Ben")}), "UI_ERROR_SERVICE_NOT_AVAILABLE");
  EXPECT_EQ(town.Ask("Ada", Consts::GET_FRIENDS), "UI_ERROR_SERVICE_NOT_AVAILABLE");
}

TEST_F(OnlineFriends, HearWhatIsMeantForThem) {
  std::vector<std::string> read;
  for (const char* name : {"Ada", "Ben", "Cat"})
    town.Person(name).Run([&, name = std::string(name)] {
      ClientGenericActions::OnClientReceiveChatMessage().Add(
          nullptr, [&read, name](const ChatMessage& message) { read.push_back(name + ": " + message.message); });
    });
  const auto write = [&](const char* name, const ChatMessage& message) {
    read.clear();
    OnlineTown::Player& player = town.Person(name);
    player.Run([&] { player.manager.client.Send(engine::SERVER_CONNECTION, Consts::CHAT, message); });
    town.Seconds(0.5);
    std::ranges::sort(read);
    return read;
  };
  using Readers = std::vector<std::string>;
  using enum ChatChannel;
  town.Go("Cat", "Village");
  town.MakeParty("Ada", {"Cat"});
  town.Go("Cat", "Forest");
  town.MakeGuild("Ben", "Wolves");
  EXPECT_EQ(town.Ask("Ben", Consts::CHANGE_GUILD_AUTO_ACCEPT_REQUESTS, {true}), "done");
  EXPECT_EQ(town.Ask("Cat", Consts::SEND_GUILD_REQUEST, {town.GuildId()}), "UI_GUILD_REQUEST_ACCEPTED");

  EXPECT_EQ(write("Cat", {.channel = Party, .message = "party"}), (Readers{"Ada: party", "Cat: party"}));
  EXPECT_EQ(write("Ada", {.channel = Party, .message = "yes"}), (Readers{"Ada: yes", "Cat: yes"}));
  EXPECT_EQ(write("Cat", {.channel = Guild, .message = "guild"}), (Readers{"Ben: guild", "Cat: guild"}));
  EXPECT_EQ(write("Ada", {.channel = Guild, .message = "mine?", .channelId = town.GuildId()}),
            Readers{"Ada: You are in no guild."})
      << "of a guild that isn't hers";
  EXPECT_EQ(write("Cat", {.channel = Whisper, .message = "you", .receiver = "Ada"}), (Readers{"Ada: you", "Cat: you"}));
}
