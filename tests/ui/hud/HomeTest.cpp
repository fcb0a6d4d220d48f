// From the home screen to the settings and into games, by what players read and click.
#include "tests/kit/HomeScreen.h"

#include "engine/base/Log.h"
#include "engine/net/transports/Loopback.h"
#include "gamedata/Attributes.h"
#include "gamedata/PlayerCharacter.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "ui/hud/UILanConnection.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using engine::KeyCode;

TEST(Home, WhatIsSetIsFoundAgainAfterARestart) {
  const engine::LogCapture log;
  const TestFolder data;
  {
    HomeScreen game(data.path);
    game.Click("Settings");
    EXPECT_FALSE(game.Reads("Quit")) << "the menu makes room";
    game.Click("30");
    game.Click("Sound");
    game.Click("Music");
    game.Click("Keys");
    game.Click("Space");
    game.hand.Key(KeyCode::K);
    EXPECT_TRUE(game.Reads("K"));
    game.Click("Language");
    game.Click("Deutsch");
    for (const char* word : {"Einstellungen", "Grafik", "Ton", "Tasten", "Sprache"})
      EXPECT_TRUE(game.Reads(word)) << word;
    game.hand.Click("Close");
    EXPECT_TRUE(game.Reads("Beenden"));
  }
  HomeScreen game(data.path);
  EXPECT_EQ(game.targetFrameRate, 30);
  game.Click("Einstellungen");
  EXPECT_TRUE(game.IsOn("30"));
  game.Click("Ton");
  EXPECT_FALSE(game.IsOn("Musik"));
  EXPECT_TRUE(game.IsOn("Effekte"));
  game.Click("Tasten");
  EXPECT_TRUE(game.Reads("K"));
  EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST(Home, TheKeyboardReachesEverythingAndEscapeGoesBack) {
  const TestFolder data;
  HomeScreen game(data.path);
  const auto selected = [&] { return engine::Pointers::Current().Selected()->name; };
  game.hand.Key(KeyCode::DownArrow);
  EXPECT_EQ(selected(), "ButtonSinglePlayer");
  while (selected() != "ButtonSettings") game.hand.Key(KeyCode::DownArrow);
  game.hand.Key(KeyCode::Return);
  EXPECT_TRUE(game.Reads("Graphics"));
  game.hand.Key(KeyCode::Escape);
  EXPECT_FALSE(game.Reads("Graphics"));
  EXPECT_EQ(selected(), "ButtonSettings");

  game.hand.Key(KeyCode::Escape);  // there is nothing to go back to: does the player want to leave?
  EXPECT_TRUE(game.Reads("Quit the game?"));
  game.hand.Key(KeyCode::Escape);
  EXPECT_FALSE(game.Reads("Quit the game?"));
  EXPECT_FALSE(game.IsQuitting());
  game.Click("Quit");
  game.Click("Yes");
  EXPECT_TRUE(game.IsQuitting());
}

TEST(Home, OnAPhoneTheControlsOnTheScreenCanBeArranged) {
  const TestFolder data;
  HomeScreen game(data.path, engine::Platform::Mobile);
  game.Click("Settings");
  EXPECT_FALSE(game.Reads("Keys"));
  EXPECT_FALSE(game.Reads("Resolution"));
  game.Click("Touch");
  game.Click("Edit layout");
  game.hand.Drag("Jump", {-60, 40});
  game.Click("Close");
  EXPECT_TRUE(game.Reads("Edit layout"));
  game.Click("Edit layout");
  game.hand.Key(KeyCode::Escape);  // a phone's way back
  EXPECT_TRUE(game.Reads("Edit layout"));
}

// ---------------------------------------------------------------- into a game

namespace {

// Friends, each at his own program, on one network.
struct Friends {
  HomeScreen& Sit() {
    games.push_back(std::make_unique<HomeScreen>(folder.path / engine::Str(games.size())));
    HomeScreen& game = *games.back();
    game.Run([&] {
      DadEzuNetworkManager::Singleton()->transportFactory = [this](const engine::TransportOptions& options) {
        return network.MakeTransport(options);
      };
    });
    return game;
  }
  bool Until(const std::function<bool()>& holds, double seconds = 20) {
    for (int frames = engine::RoundToInt(seconds * 60); frames > 0 && !holds(); --frames) {
      network.Advance(1.0 / 60);
      for (const auto& game : games) game->Frame();
    }
    return holds();
  }

  static void MakeHero(HomeScreen& game, const std::string& name) {
    game.Click("New hero");
    game.hand.Click("Name");
    game.hand.Type(name);
    game.Click("Create");
    game.Frames(2);
  }
  static BasePlayerCharacterEntity* HeroOf(HomeScreen& game) {
    return game.Run([] { return GameInstance::PlayingCharacterEntity().Get(); });
  }
  static std::string PlaceOf(HomeScreen& game) { return game.scenes.Active().Name(); }

  TestFolder folder;
  engine::LoopbackNetwork network;
  std::vector<std::unique_ptr<HomeScreen>> games;
};

}  // namespace

TEST(Home, ANewPlayerMakesAHeroPlaysAndComesBackToHim) {
  Friends friends;
  HomeScreen& game = friends.Sit();
  game.Click("Single player");
  EXPECT_TRUE(game.Reads("Every adventure needs a hero.\nMake your first one!"));
  EXPECT_FALSE(game.Reads("Play"));
  game.Click("New hero");
  game.Click("Hillfolk");
  game.Click("Woman");
  game.Click("Mage");
  game.Click("Oak Wardens");
  game.hand.Click("Name");
  game.hand.Type("M");
  game.hand.Key(KeyCode::Return);
  EXPECT_TRUE(game.Reads("Character name is too short"));
  game.Click("Okay");
  game.hand.Click("Name");
  game.hand.Type("aud");
  game.hand.Key(KeyCode::Return);  // as good as the button
  game.Frames(2);
  EXPECT_TRUE(game.Reads("Maud"));
  EXPECT_FALSE(game.Reads("Every adventure needs a hero.\nMake your first one!"));

  game.Click("Play");
  ASSERT_TRUE(friends.Until([&] { return Friends::HeroOf(game); }));
  EXPECT_EQ(Friends::PlaceOf(game), "Willowmere");
  game.Run([&] {
    const BasePlayerCharacterEntity& hero = *GameInstance::PlayingCharacterEntity();
    EXPECT_EQ(hero.CharacterName(), "Maud");
    EXPECT_EQ(GameInstance::PlayerCharacters().Get(hero.DataId())->Id(), "Mage");
    EXPECT_EQ(GameInstance::Factions().Get(hero.FactionId())->Id(), "OakWardens");
    EXPECT_EQ(hero.race->Id(), "Hillfolk");
    DadEzuNetworkManager::Singleton()->StopHost();
  });
  ASSERT_TRUE(friends.Until([&] { return Friends::PlaceOf(game) == "Home"; }));
  game.Seconds(1);
  game.Click("Single player");
  EXPECT_TRUE(game.Reads("Maud"));
  game.Click("Delete");
  game.Frames(2);
  EXPECT_FALSE(game.Reads("Maud"));
}

TEST(Home, AFriendsGameIsFoundJoinedAndMissedWhenItEnds) {
  Friends friends;
  HomeScreen &host = friends.Sit(), &guest = friends.Sit();
  host.Click("Host a game");
  Friends::MakeHero(host, "Rowan");
  host.Click("Play");
  ASSERT_TRUE(friends.Until([&] { return Friends::HeroOf(host); }));

  guest.Click("Join a friend");
  EXPECT_TRUE(guest.Reads("Listening for games on your network ..."));
  guest.Run([&] {
    auto& heard = DadEzuNetworkManager::Singleton()->discovery.onHeard;
    ASSERT_TRUE(heard);
    heard({"localhost", 17770}, host.Run([] { return DadEzuNetworkManager::Singleton()->discovery.text; }));
  });
  guest.Frame();
  guest.Click("Rowan");
  guest.hand.Click("ButtonJoin");
  Friends::MakeHero(guest, "Maud");
  guest.Click("Play");
  guest.Frame();
  EXPECT_TRUE(guest.Reads("Connecting"));
  guest.Click("Cancel");  // he doesn't have to wait
  guest.Frames(2);
  EXPECT_FALSE(guest.Reads("Connecting"));
  guest.Click("Play");
  ASSERT_TRUE(friends.Until([&] { return Friends::HeroOf(guest); }));
  EXPECT_EQ(Friends::PlaceOf(guest), "Willowmere");

  host.Run([] { DadEzuNetworkManager::Singleton()->StopHost(); });
  ASSERT_TRUE(friends.Until([&] { return Friends::PlaceOf(guest) == "Home"; }));
  EXPECT_TRUE(guest.Reads("Disconnected"));
  EXPECT_TRUE(guest.Reads("Server has been closed"));
}

TEST(Home, WhoKnocksInVainIsTold) {
  Friends friends;
  HomeScreen& game = friends.Sit();
  game.Click("Join a friend");
  game.hand.Click("ButtonJoin");
  EXPECT_TRUE(game.Reads("Server not found")) << "no game is heard";
  game.Click("Okay");
  game.hand.Click("ButtonJoinAddress");
  Friends::MakeHero(game, "Maud");
  game.Click("Play");
  EXPECT_TRUE(friends.Until([&] { return game.Reads("Disconnected"); }));
  game.Click("Okay");
  EXPECT_FALSE(game.Reads("Connecting"));
  EXPECT_TRUE(game.Reads("Play"));
}
