// A game on the local network without a free place: what newcomers read, and which players stay.
#include "engine/base/Log.h"
#include "engine/ui/Text.h"
#include "net/manager/NetworkSetting.h"
#include "tests/net/LanPlayers.h"

using namespace Kalvora;

namespace {

class LanPlaces : public LanPlayers {
 protected:
  LanPlaces() : host(Start("Rowan")) {
    host.Run([&] { GameInstance::Singleton()->networkSetting->maxConnections = 1; });
    EXPECT_TRUE(Enters(host, StartType::Host, "Rowan"));
  }
  Player& Come(const std::string& name) {
    Player& player = Start(name);
    Play(player, StartType::Client, name);
    Until([&] { return player.Me() || !player.manager->IsClient(); });
    return player;
  }
  // Stops a player's program without leaving the game: to the host, its line is dead.
  std::unique_ptr<Player> Silence() {
    std::unique_ptr<Player> silent = std::move(players.back());
    players.pop_back();
    return silent;
  }
  static bool Reads(Player& player, std::string_view words) {
    return player.Run([&] {
      return std::ranges::any_of(player.app.scenes.FindAll<engine::BaseText>(),
                                 [&](const auto* text) { return text->GetText() == words; });
    });
  }
  Player& host;
};

}  // namespace

TEST_F(LanPlaces, WhoComesToAFullGameReadsSoAndWhoIsInItStays) {
  const engine::LogCapture log;
  Player& maud = Come("Maud");
  ASSERT_TRUE(maud.Me());
  Player& odo = Come("Odo");
  Frame();
  EXPECT_TRUE(Reads(odo, "All places are taken."));
  EXPECT_TRUE(log.Has("all 1 player slots are taken")) << "in the host's terminal";
  EXPECT_TRUE(maud.Me());
}

TEST_F(LanPlaces, WhoseLineBrokeTakesHisOwnAgain) {
  const engine::LogCapture log;
  ASSERT_TRUE(Come("Maud").Me());
  Seconds(3);
  const auto silent = Silence();
  EXPECT_FALSE(Come("Odo").Me()) << "the place is Maud's until the host has given up waiting";
  EXPECT_TRUE(Come("Maud").Me());
}
