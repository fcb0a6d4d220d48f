// Chat, bans and mutes between players on different maps.
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientHandlers.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerGroups.h"
#include "net/social/SocialGroups.h"
#include "tests/online/OnlineTown.h"
#include "ui/hud/UIChatHandler.h"

using namespace Kalvora;

namespace {

class Others : public testing::Test, public OnlineTown {
 protected:
  Others() {
    for (const char* name : {"Ada", "Ben", "Cat"}) {
      Player& player = Join(name);
      player.Run([&, name = std::string(name)] {
        ClientGenericActions::OnClientReceiveChatMessage().Add(
            &player.manager,
            [this, name](const ChatMessage& message) { read.push_back(name + ": " + message.message); });
      });
    }
    MapServer& village = At("Village");
    for (const char* name : {"Ben", "Cat"})
      village.Run([&] { village.manager.WarpCharacter(*HeroAt("Village", name), "Forest", {}, false, {}); });
    EXPECT_TRUE(Until(
        [&] { return players[1]->Me() && players[2]->Me() && HeroAt("Forest", "Cat") && HeroAt("Forest", "Ben"); }));
  }
  // Ada writes in the village; returns who reads it.
  std::vector<std::string> Write(const ChatMessage& message) {
    read.clear();
    players[0]->Run(
        [&] { players[0]->manager.client.Send(engine::SERVER_CONNECTION, GameNetworkingConsts::CHAT, message); });
    Seconds(0.5);
    std::ranges::sort(read);
    return read;
  }
  std::vector<std::string> read;
};

TEST_F(Others, ReadWhatIsSaidToThem) {
  using enum ChatChannel;
  using Readers = std::vector<std::string>;
  EXPECT_EQ(Write({.channel = Global, .message = "all"}), (Readers{"Ada: all", "Ben: all", "Cat: all"}));
  EXPECT_EQ(Write({.channel = Whisper, .message = "you", .receiver = "Ben"}), (Readers{"Ada: you", "Ben: you"}));
  EXPECT_EQ(Write({.channel = Whisper, .message = "you", .receiver = "Dora"}),
            (Readers{"Ada: Nobody of that name is playing.", "Ada: you"}));
  EXPECT_EQ(Write({.channel = Local, .message = "here"}), Readers{"Ada: here"});

  KillCentral();
  Seconds(1);
  EXPECT_EQ(Write({.channel = Global, .message = "who?"}), Readers{"Ada: who?"});
  StartCentral();
  ASSERT_TRUE(Until([&] { return IsPlayed("Village") && IsPlayed("Forest"); }));
  EXPECT_EQ(Write({.channel = Global, .message = "again"}), (Readers{"Ada: again", "Ben: again", "Cat: again"}));
  EXPECT_EQ(Write({.channel = Whisper, .message = "you", .receiver = "Ben"}), (Readers{"Ada: you", "Ben: you"}));

  Add("Cave");
  ASSERT_TRUE(Until([&] { return IsPlayed("Cave"); }));
  Kill("Cave");
  ASSERT_TRUE(Until([&] { return !IsPlayed("Cave"); }));
  EXPECT_EQ(Write({.channel = Whisper, .message = "you", .receiver = "Ben"}), (Readers{"Ada: you", "Ben: you"}));
}

TEST_F(Others, AreBannedAndSilencedWhereverTheyAre) {
  IServerUserHandlers& users = *At("Village").manager.serverHandlers.serverUserHandlers;
  Player &ben = *players[1], &cat = *players[2], &dan = LogIn("Sir Dan"), &eve = LogIn("Sir Eve");
  const std::string hers = Characters(eve).at(0)->Id();
  eve.Run([&] { eve.instance->RequestDeleteCharacter(hers, [](const auto&, auto, const auto&) {}); });
  EXPECT_TRUE(Until([&] { return Characters(eve).empty(); }));
  Player& bill = LogIn("BiII");
  At("Village").Run([&] {
    users.MuteCharacterByName("Ben", 5);
    users.BanUserByCharacterName("Cat", 1);
    users.BanUserByCharacterName("Sir_Dan", 1);  // game masters type names with underscores
    users.BanUserByCharacterName("Bill", 1);     // the name has two capital I's
    users.BanUserByCharacterName("Sir_Eve", 1);  // she had deleted this character
  });
  EXPECT_TRUE(Until([&] { return !cat.manager.IsClient() && !dan.instance->IsConnectedToCentralServer(); }, 1));
  EXPECT_TRUE(Until([&] { return !eve.instance->IsConnectedToCentralServer(); }, 1));
  EXPECT_TRUE(Until([&] { return !bill.instance->IsConnectedToCentralServer(); }, 1));
  EXPECT_TRUE(Until([&] { return HeroAt("Forest", "Ben")->UnmuteTime() > central->app.time.UnixSeconds(); }, 1));

  KillCentral();
  Seconds(1);
  At("Village").Run([&] { users.BanUserByCharacterName("Ben", 1); });
  Seconds(1);
  EXPECT_TRUE(ben.manager.IsClient()) << "nobody can tell";
  StartCentral();
  EXPECT_TRUE(Until([&] { return !ben.manager.IsClient(); }));
  EXPECT_TRUE(players[0]->manager.IsClient());
}

// The host of another game could otherwise leave lines in the chat that seem to be Ada's.
TEST_F(Others, AreNotHeardInTheNextGame) {
  Player& ben = *players[1];
  const auto hasHeard = [&] { return ben.Run([] { return !UIChatHistory::ChatMessages().empty(); }); };
  EXPECT_FALSE(hasHeard());
  Write({.channel = ChatChannel::Global, .message = "all"});
  EXPECT_TRUE(hasHeard());
  At("Forest").Run([&] { At("Forest").manager.WarpCharacter(*HeroAt("Forest", "Ben"), "Village", {}, false, {}); });
  ASSERT_TRUE(Until([&] { return ben.Me() && HeroAt("Village", "Ben"); }));
  EXPECT_TRUE(hasHeard()) << "all maps are one game";
  ben.Run([&] { ben.manager.StopClient(); });
  EXPECT_FALSE(hasHeard());
}

TEST_F(Others, SeeWhoIsOnline) {
  Player& ada = *players[0];
  const engine::Ref<Hero> hero = HeroAt("Forest", "Ben");
  const std::string ben = hero->Id();
  const auto secondsAgo = [&] {
    ada.Run([&] { GameInstance::ClientOnlineCharacterHandlers()->RequestOnlineCharacter(ben); });
    Seconds(1.5);
    return ada.Run([&] { return GameInstance::ClientOnlineCharacterHandlers()->GetCharacterOfflineOffsets(ben); });
  };
  Seconds(10);  // Ben does nothing, and stays known
  EXPECT_LE(secondsAgo(), 1);
  Forget(*players[1]);
  Seconds(15);
  EXPECT_GE(secondsAgo(), 5);
  EXPECT_FALSE(hero) << "it would take memory for ever";
}

}  // namespace
