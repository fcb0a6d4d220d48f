// Stories of the online game, played by what the screen shows.
#include "character/CharacterSummon.h"
#include "combat/GuildWarMonsters.h"
#include "core/EntityInfo.h"
#include "core/localisation/UITextKeys.h"
#include "inventory/GameSaveSystem.h"
#include "tests/kit/FridayEvening.h"
#include "tests/online/OnlineGame.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {

// Somebody who plays by reading and clicking.
struct OnlinePlayer {
  explicit OnlinePlayer(OnlineGame& online) : online(online), game(online.Sit()) {}

  void Wait(double seconds = 0.2) {
    online.Until([] { return false; }, seconds);
  }
  bool Sees(std::string_view words) {
    return online.Until([&] { return game.Reads(words); }, 10);
  }
  void Click(std::string_view words) {
    ASSERT_TRUE(Sees(words)) << "nothing says " << words << ": " << Screen();
    Wait(0.1);
    game.Click(words);
    Wait();
  }
  void ClickOn(const char* widget) {
    Wait(0.1);
    game.hand.Click(widget);
    Wait();
  }
  void Write(const char* field, const std::string& text) {
    game.hand.Click(field);
    game.hand.Type(text);
  }
  void Key(KeyCode key) {
    game.hand.Key(key);
    Wait();
  }
  std::string Screen() { return game.Screen(); }
  BasePlayerCharacterEntity* Hero() { return HomeFriends::HeroOf(game); }
  bool IsIn(const char* place) {
    return online.Until([&] { return HomeFriends::PlaceOf(game) == place && Hero(); });
  }

  void OpenLobby() {
    Click("Play online");
    Click("Connect");
  }
  void CreateAccount(const std::string& name) {
    Click("New account");
    Write("Username", name);
    Write("Password", "secret");
    Write("ConfirmPassword", "secret");
    Click("Create the account");
  }
  void MakeHero(const std::string& name) {  // with a new account
    OpenLobby();
    CreateAccount(name);
    ASSERT_TRUE(Sees("Every adventure needs a hero.\nMake your first one!")) << Screen();
    HomeFriends::MakeHero(game, name);
  }
  void Enter(const std::string& name) {
    MakeHero(name);
    Click("Play");
    ASSERT_TRUE(IsIn("Willowmere")) << Screen();
    Wait(1);
  }

  void FoundGuild(const std::string& name) {
    Key(KeyCode::G);
    Click("Found a guild");
    Write("GuildName", name);
    Click("Found");
  }

  OnlineGame& online;
  HomeScreen& game;
};

struct OnlineStory : testing::Test, OnlineGame {
  // The map server's copy of a hero.
  BasePlayerCharacterEntity& HeroAt(size_t server, const std::string& name) {
    const engine::App::Use use(servers[server]->app);
    for (auto* hero : engine::App::Current().scenes.FindAll<BasePlayerCharacterEntity>())
      if (hero->CharacterName() == name) return *hero;
    throw std::runtime_error(name + " isn't there");
  }
};

}  // namespace

TEST_F(OnlineStory, FromANewAccountToAnotherMapAndBackAfterALostLine) {
  OnlinePlayer maud(*this);
  maud.OpenLobby();
  maud.Click("New account");
  maud.Write("Username", "maud");
  maud.Write("Password", "secret");
  maud.Write("ConfirmPassword", "secrets");
  maud.Click("Create the account");
  ASSERT_TRUE(maud.Sees("The two passwords differ"));
  maud.Click("Okay");
  maud.game.hand.Click("ConfirmPassword");
  maud.game.hand.Key(KeyCode::End);
  maud.game.hand.Key(KeyCode::Backspace);
  maud.Click("Create the account");
  ASSERT_TRUE(maud.Sees("Every adventure needs a hero.\nMake your first one!")) << maud.Screen();
  HomeFriends::MakeHero(maud.game, "Maud");
  maud.Click("Play");
  ASSERT_TRUE(maud.IsIn("Willowmere")) << maud.Screen();

  constexpr Vector3 PORTAL{2, 0.2f, -36};
  {
    BasePlayerCharacterEntity& hero = HeroAt(0, "Maud");
    const engine::App::Use use(servers[0]->app);
    hero.SetGold(321);
    const auto wolf = CharacterSummon::Create(SummonType::Skill, BaseGameData::MakeDataId("CallWolf"));
    wolf->Summon(hero, 1, 100);
    hero.Summons().Add(wolf);
    wolf->CacheEntity()->ApplyBuff(BaseGameData::MakeDataId("FleetFeet"), BuffType::SkillBuff, 1, hero.GetInfo());
    hero.Teleport(PORTAL, {});
  }
  ASSERT_TRUE(maud.IsIn("Lanternfen")) << maud.Screen();
  EXPECT_EQ(maud.Hero()->Gold(), 321);
  ASSERT_EQ(HeroAt(1, "Maud").Summons().Count(), 1);
  {
    const engine::App::Use use(servers[1]->app);
    EXPECT_EQ(HeroAt(1, "Maud").Summons()[0]->CacheEntity()->Buffs().Count(), 1) << "the wolf still runs faster";
  }

  {
    const engine::App::Use use(servers[1]->app);
    servers[1]->instance->mapNetworkManager->Kick(HeroAt(1, "Maud").ConnectionId());
  }
  ASSERT_TRUE(Until([&] { return HomeFriends::PlaceOf(maud.game) == "Lobby"; }));
  maud.Click("Okay");  // closes the message about the lost connection
  maud.Click("Play");
  ASSERT_TRUE(maud.IsIn("Lanternfen")) << "where he was: " << maud.Screen();

  maud.Wait(1);
  maud.game.hand.Key(KeyCode::Escape);
  maud.Click("Leave the world");
  ASSERT_TRUE(maud.Sees("Your heroes")) << "known still: " << maud.Screen();
  maud.game.hand.Key(KeyCode::Escape);
  ASSERT_TRUE(maud.Sees("Welcome")) << "has logged out";
  maud.Wait();
  maud.game.hand.Key(KeyCode::Escape);
  ASSERT_TRUE(maud.Sees("Or by address"));
  maud.game.hand.Key(KeyCode::Escape);
  EXPECT_TRUE(Until([&] { return HomeFriends::PlaceOf(maud.game) == "Home"; }));
  EXPECT_TRUE(maud.game.Run([] { return GameInstance::Singleton()->saveSystem->LoadCharacters().empty(); }))
      << "the servers keep her, not this machine";
}

TEST_F(OnlineStory, WhoFindsNoPlaceOrLosesHisIsToldWhy) {
  OnlinePlayer maud(*this), rowan(*this), odo(*this), tom(*this);
  maud.Enter("Maud");
  MMO::MapNetworkManager& map = *servers[0]->instance->mapNetworkManager;
  map.maxConnections = 1;
  map.secondsUntilAway = 5;
  maud.Wait(7);
  rowan.Enter("Rowan");
  EXPECT_TRUE(
      maud.Sees("You had done nothing for a long time, and all places were taken: somebody else has yours now."))
      << maud.Screen();

  map.secondsUntilAway = 900;
  odo.MakeHero("Odo");
  odo.Click("Play");
  EXPECT_TRUE(odo.Sees("All places are taken.")) << odo.Screen();
  EXPECT_TRUE(rowan.Hero());

  MMO::CentralNetworkManager& lobby = *servers[0]->instance->centralNetworkManager;
  odo.Click("Okay");
  ASSERT_TRUE(odo.Sees("Your heroes")) << "can try again: " << odo.Screen();
  lobby.maxConnections = 0;
  tom.OpenLobby();
  tom.CreateAccount("Tom");
  EXPECT_TRUE(tom.Sees("All places are taken.")) << tom.Screen();
}

TEST_F(OnlineStory, TwoWhoMeetBecomeFriendsFoundAGuildAndWriteLetters) {
  OnlinePlayer maud(*this), rowan(*this);
  maud.Enter("Maud");
  rowan.Enter("Rowan");

  maud.Key(KeyCode::O);
  maud.Click("Search");
  maud.Write("Wanted", "Rowan");
  maud.Key(KeyCode::Return);
  maud.ClickOn("ButtonAsk");
  maud.Click("Yes");
  rowan.Key(KeyCode::O);
  rowan.Click("Requests");
  ASSERT_TRUE(rowan.Sees("Maud")) << rowan.Screen();
  rowan.ClickOn("ButtonAccept");
  rowan.Click("Friends");
  EXPECT_TRUE(rowan.Sees("Maud") && rowan.Sees("Online")) << rowan.Screen();
  rowan.Key(KeyCode::Escape);
  maud.Click("Friends");
  EXPECT_TRUE(maud.Sees("Rowan") && maud.Sees("Online")) << maud.Screen();
  maud.Key(KeyCode::Escape);

  {
    BasePlayerCharacterEntity& hero = HeroAt(0, "Maud");
    const engine::App::Use use(servers[0]->app);
    hero.SetGold(1500);
  }
  maud.Wait();
  maud.FoundGuild("Wolves");
  ASSERT_TRUE(maud.Sees("Wolves")) << maud.Screen();
  rowan.Key(KeyCode::G);
  ASSERT_TRUE(rowan.Sees("Wolves")) << rowan.Screen();
  rowan.ClickOn("ButtonJoin");
  rowan.Click("Yes");
  maud.Click("Requests");
  ASSERT_TRUE(maud.Sees("Rowan")) << maud.Screen();
  maud.ClickOn("ButtonAccept");
  EXPECT_TRUE(rowan.Sees("Members")) << rowan.Screen();
  EXPECT_FALSE(rowan.game.Reads("Requests")) << "he could answer none";
  rowan.Key(KeyCode::Escape);
  maud.Click("Members");
  EXPECT_TRUE(maud.Sees("Rowan")) << maud.Screen();
  maud.Key(KeyCode::Escape);

  const int32_t before = rowan.Hero()->Gold();
  maud.Key(KeyCode::N);
  maud.Click("Write a letter");
  maud.Write("Receiver", "Rowan");
  maud.Write("Subject", "For you");
  maud.Write("Text", "Buy bread.");
  maud.game.hand.Click("Gift");
  maud.Key(KeyCode::Backspace);
  maud.game.hand.Type("50");
  maud.Click("Send");
  maud.Click("Okay");
  rowan.Key(KeyCode::N);
  ASSERT_TRUE(rowan.Sees("Buy bread.")) << rowan.Screen();
  rowan.Click("Take");
  rowan.Click("Okay");
  EXPECT_TRUE(Until([&] { return rowan.Hero()->Gold() == before + 50; }, 5)) << rowan.Screen();
}

TEST_F(OnlineStory, WhoTakesTheCastleGetsALetterAndBeginsAtHomeNextTime) {
  Host({"-startMapServer", "-mapId", "Turnabout", "-mapPort", "8002"});
  {
    const engine::App::Use use(servers[2]->app);
    MakeItFridayEvening();
  }
  OnlinePlayer maud(*this);
  maud.Enter("Maud");
  {
    BasePlayerCharacterEntity& hero = HeroAt(0, "Maud");
    const engine::App::Use use(servers[0]->app);
    hero.SetGold(40);
    hero.Teleport({14, 0.2f, -30}, {});
  }
  maud.Wait(1);
  maud.FoundGuild("Wolves");
  ASSERT_TRUE(maud.Sees("Members")) << maud.Screen();
  maud.Key(KeyCode::Escape);
  maud.Key(KeyCode::E);
  ASSERT_TRUE(maud.IsIn("Turnabout")) << maud.Screen();
  maud.Wait(2);

  const auto asServer = [&](const auto& work) {
    BasePlayerCharacterEntity& hero = HeroAt(2, "Maud");
    const engine::App::Use use(servers[2]->app);
    work(hero);
  };
  asServer([](auto& hero) { hero.Teleport({0, 3.1f, 24}, {}); });
  maud.Wait(1);
  const auto mayStorm = [&] {  // as her client has it
    const EntityInfo info = maud.Hero()->GetInfo();
    return maud.game.Run([&] {
      const auto guards = engine::App::Current().scenes.FindAll<MMO::GuildWar::GuildWarMonsterCharacterEntity>();
      return !guards.empty() && guards[0]->AttackError(info) == UITextKeys::NONE;
    });
  };
  EXPECT_TRUE(mayStorm()) << "the siege has begun before she came";
  asServer([](auto& hero) {
    auto* hearth = engine::App::Current().scenes.FindAll<MMO::GuildWar::GuildWarCastleHeart>().at(0);
    ASSERT_TRUE(hearth->CanReceiveDamageFrom(hero.GetInfo()));
    hearth->SetCurrentHp(0);
    hearth->ValidateRecovery(hero.GetInfo());
  });
  EXPECT_TRUE(maud.Sees("<color=gold>Wolves put out the hearth. Now hold Turnabout Keep for half an hour!</color>"))
      << maud.Screen();
  EXPECT_FALSE(mayStorm()) << "it is her guild's";
  maud.Key(KeyCode::N);
  ASSERT_TRUE(maud.Sees("The rent for your castle")) << maud.Screen();
  maud.Click("Take");
  maud.Click("Okay");
  EXPECT_TRUE(Until([&] { return maud.Hero()->Gold() >= 120; }, 5)) << maud.Screen();
  maud.Key(KeyCode::Escape);

  asServer([&](auto& hero) { servers[2]->instance->mapNetworkManager->Kick(hero.ConnectionId()); });
  ASSERT_TRUE(Until([&] { return HomeFriends::PlaceOf(maud.game) == "Lobby"; }));
  maud.Click("Okay");
  maud.Click("Play");
  ASSERT_TRUE(maud.IsIn("Turnabout")) << "she still stands there: " << maud.Screen();
  maud.Wait(1);
  maud.Key(KeyCode::Escape);
  maud.Click("Leave the world");
  ASSERT_TRUE(maud.Sees("Your heroes")) << maud.Screen();
  maud.Wait(30);
  maud.Click("Play");
  EXPECT_TRUE(maud.IsIn("Willowmere")) << maud.Screen();
}
