// A new player's first evening in the online game, by what he reads and clicks.
#include "engine/data/SecretKeeper.h"
#include "inventory/GameSaveSystem.h"
#include "tests/online/OnlineGame.h"
#include "ui/online/UIMmoLogin.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {

struct OnlineStory : testing::Test, OnlineGame {
  OnlineStory() : game(Sit()) {
    game.Run([&] {
      engine::SecretKeeper::Current() = {
          [this](const std::string& key, const std::string& secret) { return secrets[key] = secret, true; },
          [this](const std::string& key) { return secrets.contains(key) ? secrets[key] : ""; },
          [this](const std::string& key) { secrets.erase(key); }};
    });
  }

  void Wait(double seconds = 0.2) {
    Until([] { return false; }, seconds);
  }
  bool Sees(std::string_view words) {
    return Until([&] { return game.Reads(words); }, 10);
  }
  void Click(std::string_view words) {
    ASSERT_TRUE(Sees(words)) << "nothing says " << words << ": " << Screen();
    Wait(0.1);
    game.Click(words);
    Wait();
  }
  void Write(const char* field, const std::string& text) {
    game.hand.Click(field);
    game.hand.Type(text);
  }
  std::string Screen() {
    return game.Run([&] {
      std::string all;
      for (const auto* text : game.scenes.FindAll<engine::BaseText>())
        if (!text->GetText().empty()) all += text->GetText() + " | ";
      return all;
    });
  }
  BasePlayerCharacterEntity* Hero() { return HomeFriends::HeroOf(game); }
  bool IsIn(const char* place) {
    return Until([&] { return HomeFriends::PlaceOf(game) == place && Hero(); });
  }
  // As a map server has the only player there.
  BasePlayerCharacterEntity& HeroAt(size_t server) {
    const engine::App::Use use(servers[server]->app);
    return *engine::App::Current().scenes.FindAll<BasePlayerCharacterEntity>().at(0);
  }
  void OpenLobby() {
    Click("Play online");
    Click("Connect");
  }

  std::map<std::string, std::string> secrets;
  HomeScreen& game;
};

}  // namespace

TEST_F(OnlineStory, FromANewAccountToAnotherMapAndBackAfterALostLine) {
  OpenLobby();
  Click("New account");
  Write("Username", "maud");
  Write("Password", "secret");
  Write("ConfirmPassword", "secrets");
  Click("Create the account");
  ASSERT_TRUE(Sees("The two passwords differ"));
  Click("Okay");
  game.hand.Click("ConfirmPassword");
  game.hand.Key(KeyCode::End);
  game.hand.Key(KeyCode::Backspace);
  Click("Create the account");
  ASSERT_TRUE(Sees("Every adventure needs a hero.\nMake your first one!")) << Screen();
  HomeFriends::MakeHero(game, "Maud");
  Click("Play");
  ASSERT_TRUE(IsIn("Willowmere")) << Screen();

  constexpr Vector3 PORTAL{2, 0.2f, -36};
  {
    BasePlayerCharacterEntity& hero = HeroAt(0);
    const engine::App::Use use(servers[0]->app);
    hero.SetGold(321);
    hero.Teleport(PORTAL, {});
  }
  ASSERT_TRUE(IsIn("Lanternfen")) << Screen();
  EXPECT_EQ(Hero()->Gold(), 321);

  {
    const engine::App::Use use(servers[1]->app);
    servers[1]->instance->mapNetworkManager->Kick(HeroAt(1).ConnectionId());
  }
  ASSERT_TRUE(Until([&] { return HomeFriends::PlaceOf(game) == "Lobby"; }));
  Click("Okay");  // he is told why
  Click("Play");
  ASSERT_TRUE(IsIn("Lanternfen")) << "where he was: " << Screen();

  Wait(1);
  game.hand.Key(KeyCode::Escape);
  Click("Leave the world");
  ASSERT_TRUE(Sees("Your heroes")) << "known still: " << Screen();
  game.hand.Key(KeyCode::Escape);
  ASSERT_TRUE(Sees("Welcome")) << "has logged out";
  Wait();
  game.hand.Key(KeyCode::Escape);
  ASSERT_TRUE(Sees("Or by address"));
  game.hand.Key(KeyCode::Escape);
  EXPECT_TRUE(Until([&] { return HomeFriends::PlaceOf(game) == "Home"; }));
  EXPECT_TRUE(game.Run([] { return GameInstance::Singleton()->saveSystem->LoadCharacters().empty(); }))
      << "the servers keep her, not this machine";
}
