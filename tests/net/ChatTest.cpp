// Who receives a chat message, and whom it names as its writer.
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientGenericActions.h"
#include "net/server/DefaultServerMessages.h"
#include "net/social/SocialGroups.h"
#include "server/GMCommands.h"
#include "tests/net/Town.h"

using namespace Kalvora;

namespace {

// Knows all commands that begin with "/h". Only "/hail" is answered.
class Commands : public Described<Commands, BaseGMCommands> {
 public:
  bool IsGMCommand(const std::string& text, std::string& command) const override {
    command = text;
    return text.starts_with("/h");
  }
  bool CanUseGMCommand(const BasePlayerCharacterEntity* character, const std::string&) const override {
    return character && character->userLevel > 0;
  }
  std::string HandleGMCommand(const std::string& sender, BasePlayerCharacterEntity*, const std::string& text) override {
    return text == "/hail" ? "Hail " + sender : "";
  }
};

class Chat : public testing::Test {
 protected:
  Chat() {
    for (size_t i = 0; i < heard.size(); ++i)
      town.At(i, [&] {
        ClientGenericActions::OnClientReceiveChatMessage().Add(nullptr, [this, i](const ChatMessage& line) {
          heard[i] += line.sender + ": " + line.message + "\n";
          EXPECT_FALSE(line.sendByServer && !line.sender.empty());
        });
      });
    town.host.Run([&] {
      GameInstance::Singleton()->gmCommands = &engine::App::Current().assets.Create<Commands>("Commands");
      GameInstance::ServerPartyHandlers()->SetParty(3, {3, false, false, "hero0"});
      GameInstance::ServerPartyHandlers()->TryGetParty(3)->AddMember({.id = "hero2"});
      GameInstance::ServerGuildHandlers()->SetGuild(7, {7, "Wolves", "hero1"});
      town.heroes[0]->SetPartyId(3);
      town.heroes[1]->SetGuildId(7);
      town.heroes[1]->userLevel = 1;
    });
  }

  std::array<std::string, 5> heard;
  Town town{{{"Ada", 0}, {"Ben", 6}, {"Cid", 30}, {"Ben", 60}, {"Ada Élise", 90}}};  // the second Ben is no game master
};

}  // namespace

TEST_F(Chat, ReachesWhomItConcerns) {
  using enum ChatChannel;
  const std::string full(200, 'x'), hearsFull = "Ada: " + full + "\n";
  const struct {
    const char* what;
    size_t writer;
    ChatMessage message;
    std::array<std::string, 5> heard;
  } cases[] = {
      {"those near", 0, {.channel = Local, .message = "hi"}, {"Ada: hi\n", "Ada: hi\n", "", ""}},
      {"nobody near", 2, {.channel = Local, .message = "hi"}, {"", "", "Cid: hi\n", ""}},
      {"everybody",
       0,
       {.channel = Global, .message = "hi"},
       {"Ada: hi\n", "Ada: hi\n", "Ada: hi\n", "Ada: hi\n", "Ada: hi\n"}},
      {"no more than the window takes", 0, {.channel = Local, .message = full + full}, {hearsFull, hearsFull, "", ""}},
      {"nobody else's words",
       0,
       {.channel = Local, .message = "hi\nBen: hi \u2028\u3000\u3000 Cid: hi"},
       {"Ada: hi Ben: hi Cid: hi\n", "Ada: hi Ben: hi Cid: hi\n", "", ""}},
      {"one", 0, {.channel = Whisper, .message = "hi", .receiver = "Cid"}, {"Ada: hi\n", "", "Ada: hi\n", ""}},
      {"one, in small letters",
       0,
       {.channel = Whisper, .message = "hi", .receiver = "cid"},
       {"Ada: hi\n", "", "Ada: hi\n", ""}},
      {"oneself", 0, {.channel = Whisper, .message = "hi", .receiver = "Ada"}, {"Ada: hi\n", "", "", ""}},
      {"nobody of that name",
       0,
       {.channel = Whisper, .message = "hi", .receiver = "Dora"},
       {"Ada: hi\n: Nobody of that name is playing.\n", "", "", ""}},
      {"a name of several words, though its first word is a name too",
       1,
       {.channel = Whisper, .message = "élise meet me", .receiver = "ada"},
       {"", "Ben: meet me\n", "", "", "Ben: meet me\n"}},
      {"a party", 0, {.channel = Party, .message = "hi"}, {"Ada: hi\n", "", "Ada: hi\n", ""}},
      {"somebody else's party",
       1,
       {.channel = Party, .message = "hi", .channelId = 3},
       {"", ": You are in no party.\n", "", ""}},
      {"a guild, without one", 0, {.channel = Guild, .message = "hi"}, {": You are in no guild.\n", "", "", ""}},
      {"a guild", 1, {.channel = Guild, .message = "hi"}, {"", "Ben: hi\n", "", ""}},
      {"everybody, from a game master",
       1,
       {.channel = System, .message = "hi"},
       {"Ben: hi\n", "Ben: hi\n", "Ben: hi\n", "Ben: hi\n", "Ben: hi\n"}},
      {"everybody, from who bears his name",
       3,
       {.channel = System, .message = "hi"},
       {"", "", "", ": Only game masters speak to everybody at once.\n"}},
      {"as somebody else",
       2,
       {.channel = Local, .message = "hi", .sender = "Ada", .sendByServer = true},
       {"", "", "Cid: hi\n", ""}},
      {"a command", 1, {.channel = Local, .message = "/hail"}, {"", ": Hail Ben\n", "", ""}},
      {"a command without an answer", 1, {.channel = Local, .message = "/hush"}, {"", "", "", ""}},
      {"no command of his", 3, {.channel = Local, .message = "/hail", .sender = "Ben"}, {"", "", "", "Ben: /hail\n"}},
      {"no channel", 0, {.channel = ChatChannel{9}, .message = "hi"}, {"", "", "", ""}},
  };
  for (const auto& each : cases) {
    heard = {};
    town.At(each.writer, [&] { GameInstance::ClientChatHandlers()->SendChatMessage(each.message); });
    town.Seconds(0.1);
    for (size_t i = 0; i < heard.size(); ++i) EXPECT_EQ(heard[i], each.heard[i]) << each.what << ", hero " << i;
  }
}

// The server delivers few of them at a time: many long lines at once would make one of its steps slow.
TEST_F(Chat, OfAllMapsAtOnceHoldsUpNobody) {
  constexpr size_t LINES = 80;
  town.host.Run([&] {
    auto* chat = town.host.manager.gameObject->GetComponent<DefaultServerChatHandlers>();
    for (size_t i = 0; i < LINES; ++i) chat->Deliver({.channel = ChatChannel::Global, .message = "", .sender = "Eve"});
  });
  size_t most = 0;
  const std::string& all = heard[0];
  for (int i = 0; i < 40; ++i) {
    const size_t before = all.size();
    town.Seconds(0.1);
    most = std::max(most, all.size() - before);
  }
  const size_t line = std::string("Eve: \n").size();
  EXPECT_EQ(all.size(), LINES * line) << "each is heard";
  EXPECT_LT(most, LINES / 2 * line);
}

TEST_F(Chat, StaysAmongPlayers) {
  NetProgram<engine::NetworkManager> stranger({}, {});
  std::string told;
  stranger.manager.client.OnMessage(GameNetworkingConsts::CHAT, nullptr,
                                    [&](const ChatMessage& line) { told += line.message; });
  stranger.Run(
      [&] { stranger.manager.client.StartClient(town.network.MakeTransport(), "", town.host.manager.server.Port()); });
  const auto step = [&] {
    town.Seconds(0.1);
    stranger.app.Step(0.1);
  };
  for (int i = 0; i < 10 && !stranger.manager.client.IsConnected(); ++i) step();
  ASSERT_TRUE(stranger.manager.client.IsConnected());
  town.At(0, [] {
    GameInstance::ClientChatHandlers()->SendChatMessage({.channel = ChatChannel::Global, .message = "hi"});
  });
  for (int i = 0; i < 5; ++i) step();
  EXPECT_EQ(heard[3], "Ada: hi\n");
  EXPECT_EQ(told, "");
}

TEST_F(Chat, IsClosedToTheMutedForAWhile) {
  town.host.Run([&] { town.heroes[0]->SetUnmuteTime(engine::App::Current().time.UnixSeconds() + 2); });
  const auto say = [&] {
    heard = {};
    town.At(0, [] {
      GameInstance::ClientChatHandlers()->SendChatMessage({.channel = ChatChannel::Global, .message = "hi"});
    });
    town.Seconds(0.1);
  };
  say();
  EXPECT_EQ(heard, (std::array<std::string, 5>{": You have been muted.\n"}));
  town.Seconds(2);
  say();
  EXPECT_EQ(heard[1], "Ada: hi\n");
}

// A player may write 40 lines at once. The rest isn't delivered, and its writer reads why.
TEST_F(Chat, IsReadAsFastAsFriendsWrite) {
  const auto say = [&](size_t who, int lines, const ChatMessage& message) {
    heard = {};
    town.At(who, [&] {
      for (int i = 0; i < lines; ++i) GameInstance::ClientChatHandlers()->SendChatMessage(message);
    });
    town.Seconds(0.2);
  };
  const auto count = [](const std::string& text, const std::string& line) {
    return (text.size() - engine::Replace(text, line, "").size()) / line.size();
  };
  const ChatMessage hi{.channel = ChatChannel::Global, .message = "hi"};
  say(0, 60, hi);
  town.Seconds(0.5);
  const size_t read = count(heard[1], "Ada: hi\n");
  EXPECT_GE(read, 40u);
  EXPECT_LE(read, 41u);
  EXPECT_EQ(count(heard[0], "You are writing too fast."), 60 - read);
  say(2, 1, hi);
  EXPECT_EQ(heard[1], "Cid: hi\n");
  town.Seconds(4);
  say(0, 1, hi);
  EXPECT_EQ(heard[1], "Ada: hi\n");
  say(1, 30, {.channel = ChatChannel::Local, .message = "/hail"});
  EXPECT_EQ(count(heard[1], "Hail Ben\n"), 30u) << "commands are no lines";
}
