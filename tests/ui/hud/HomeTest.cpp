// The home screen: its settings and the ways into games, by what players read and click.
#include "tests/kit/HomeFriends.h"

#include "engine/base/Log.h"
#include "engine/ui/Rectangle.h"
#include "gamedata/Attributes.h"
#include "gamedata/PlayerCharacter.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "presentation/control/camera/MinimapRotationSetting.h"
#include "ui/hud/MinimapNorth.h"
#include "ui/hud/UILanConnection.h"
#include "ui/hud/UINetworkSceneLoading.h"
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

  game.hand.Key(KeyCode::Escape);  // there is no window to close, so it asks whether to quit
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
  game.hand.Key(KeyCode::Escape);  // as a phone's back button does
  EXPECT_TRUE(game.Reads("Edit layout"));
}

// ---------------------------------------------------------------- into a game

TEST(Home, ANewPlayerMakesAHeroPlaysAndComesBackToHim) {
  HomeFriends friends;
  HomeScreen& game = friends.Sit();
  game.Click("Single player");
  EXPECT_TRUE(game.Reads("Create")) << "who has no hero makes one first";
  game.hand.Type("Mau");
  EXPECT_TRUE(game.Reads("Mau")) << "he writes at once";
  game.hand.Key(KeyCode::Escape);
  game.Frames(2);
  EXPECT_TRUE(game.Reads("Every adventure needs a hero.\nMake your first one!"));
  EXPECT_FALSE(game.Reads("Play"));
  game.Click("New hero");
  game.hand.Type("Mau");
  EXPECT_TRUE(game.Reads("Mau")) << "in the same window, opened again";
  game.Click("Hillfolk");
  game.Click("Woman");
  EXPECT_TRUE(game.Reads("Mighty Cleave")) << "what a Warrior begins with";
  EXPECT_TRUE(game.Reads("Hp") && game.Reads("Mp")) << "as all other windows call them";
  const engine::Transform& figure = game.Run([&]() -> auto& { return game.scenes.FindByName("Figure")->transform; });
  const Vector3 ahead = figure.Forward();
  game.hand.Drag("Turn", {100, 0});
  EXPECT_GT(Distance(figure.Forward(), ahead), 0.5f) << "the figure turns";
  game.Click("Mage");
  EXPECT_TRUE(game.Reads("Fireball"));
  game.Click("Oak Wardens");
  game.Click("Oak Wardens");  // which is chosen already
  game.hand.Type("M");        // letters are always the name
  game.hand.Key(KeyCode::Return);
  EXPECT_TRUE(game.Reads("Character name is too short"));
  game.Click("Okay");
  game.hand.Type("Maud");          // in its place
  game.hand.Key(KeyCode::Return);  // same as the button
  game.Frames(2);
  EXPECT_TRUE(game.Reads("Maud"));
  EXPECT_FALSE(game.Reads("Every adventure needs a hero.\nMake your first one!"));

  game.hand.Key(KeyCode::Return);  // same as the button
  const auto isCovered = [&] {
    return game.Run([] { return UINetworkSceneLoading::Singleton()->rootObject->IsActive(); });
  };
  ASSERT_TRUE(friends.Until(isCovered));
  ASSERT_TRUE(friends.Until([&] { return !isCovered(); }));
  ASSERT_TRUE(HomeFriends::HeroOf(game)) << "a map is dark until he stands there";
  EXPECT_EQ(HomeFriends::PlaceOf(game), "Willowmere");
  const auto sideOfNorth = [&] {
    game.Frames(3);
    return game.Get<MinimapNorth>().gameObject->GetComponent<engine::Rectangle>()->AnchoredPosition().x;
  };
  EXPECT_NEAR(sideOfNorth(), 0, 0.1);
  game.Run([] { MinimapRotationSetting::SetLockYRotation(90); });
  EXPECT_LT(sideOfNorth(), -50) << "with east at the top of the map, north is left";
  game.Run([&] {
    const BasePlayerCharacterEntity& hero = *GameInstance::PlayingCharacterEntity();
    EXPECT_EQ(hero.CharacterName(), "Maud");
    EXPECT_EQ(GameInstance::PlayerCharacters().Get(hero.DataId())->Id(), "Mage");
    EXPECT_EQ(GameInstance::Factions().Get(hero.FactionId())->Id(), "OakWardens");
    EXPECT_EQ(hero.race->Id(), "Hillfolk");
    DadEzuNetworkManager::Singleton()->StopHost();
  });
  ASSERT_TRUE(friends.Until([&] { return HomeFriends::PlaceOf(game) == "Home"; }));
  game.Seconds(1);
  game.Click("Single player");
  EXPECT_TRUE(game.Reads("Maud"));
  const Vector2 placeOfDelete = game.hand.MiddleOf("ButtonDelete");
  game.Run([] { GameInstance::Singleton()->maxCharacterSaves = 2; });
  HomeFriends::MakeHero(game, "Rowan");
  game.Seconds(1);
  EXPECT_FALSE(game.Reads("New hero"));
  EXPECT_EQ(game.hand.MiddleOf("ButtonDelete"), placeOfDelete) << "whoever wants a new hero deletes one";
  for (const char* answer : {"No", "Yes"}) {
    game.Click("Delete");
    game.Frames(2);
    EXPECT_TRUE(game.Reads("Delete Rowan for good, with all that this hero owns?"));
    game.Click(answer);
    game.Frames(2);
    EXPECT_TRUE(game.Reads("Maud"));
    EXPECT_EQ(game.Reads("Rowan"), std::string_view(answer) == "No");
  }
}

// Rowan hosts a game. Maud finds it in her list and chooses it; she only has to press Play.
static void FindEachOther(HomeFriends& friends, HomeScreen& host, HomeScreen& guest) {
  host.Click("Host a game");
  HomeFriends::MakeHero(host, "Rowan");
  host.Click("Play");
  ASSERT_TRUE(friends.Until([&] { return HomeFriends::HeroOf(host); }));
  guest.Click("Join a friend");
  EXPECT_TRUE(guest.Reads("Listening for games on your network ... One of you has to host one."));
  HomeFriends::Hear(guest, host);
  guest.Click("Rowan");
  guest.hand.Click("ButtonJoin");
  HomeFriends::MakeHero(guest, "Maud");
}

// Neither the file nor the one before it can be read.
TEST(Home, WhoseHeroIsDamagedReadsWhichFileItIs) {
  const engine::LogCapture log;
  const TestFolder data;
  const auto damage = [&](const char* hero) {
    for (const char* file : {".sav", ".sav~"}) engine::ReplaceFile(data.path / engine::Str(hero, file), "?");
  };
  damage("wQ3");
  damage("zK9");
  const std::string words = engine::Str("Not every saved hero can be read. Damaged files stay where they are:\n",
                                        (data.path / "wQ3.sav").native(), '\n', (data.path / "zK9.sav").native());
  {
    HomeScreen game(data.path);
    game.Click("Single player");
    EXPECT_TRUE(game.Reads(words)) << game.Screen();
    game.hand.Key(KeyCode::Return);
    EXPECT_FALSE(game.Reads(words));
    game.hand.Type("Maud");
    game.hand.Key(KeyCode::Return);
    game.Frames(2);
    EXPECT_TRUE(game.Reads("Maud"));
    EXPECT_FALSE(game.Reads(words)) << "once is enough";
  }
  HomeScreen game(data.path);
  game.Click("Single player");
  EXPECT_TRUE(game.Reads(words)) << "also beside a hero who can play";
  EXPECT_TRUE(game.Reads("Maud"));
  EXPECT_EQ(engine::ReadFile(data.path / "wQ3.sav"), "?");
}

TEST(Home, AFriendsGameIsFoundJoinedAndMissedWhenItEnds) {
  HomeFriends friends;
  HomeScreen &host = friends.Sit(), &guest = friends.Sit();
  FindEachOther(friends, host, guest);
  guest.Click("Play");
  guest.Frame();
  EXPECT_TRUE(guest.Reads("Connecting"));
  guest.Click("Cancel");  // stops waiting
  guest.Frames(2);
  EXPECT_FALSE(guest.Reads("Connecting"));
  guest.Click("Play");
  ASSERT_TRUE(friends.Until([&] { return HomeFriends::HeroOf(guest); }));
  EXPECT_EQ(HomeFriends::PlaceOf(guest), "Willowmere");

  host.Run([] { DadEzuNetworkManager::Singleton()->StopHost(); });
  ASSERT_TRUE(friends.Until([&] { return HomeFriends::PlaceOf(guest) == "Home"; }));
  EXPECT_TRUE(guest.Reads("Disconnected"));
  EXPECT_TRUE(guest.Reads("The game has ended, or the connection to it"));
}

// The guest loses the connection on the loading screen, or the hero never appears. Both times the player gets back to
// the home screen.
TEST(Home, NobodyIsKeptWaitingInAFriendsGame) {
  HomeFriends friends;
  HomeScreen &host = friends.Sit(), &guest = friends.Sit();
  FindEachOther(friends, host, guest);

  const auto isCovered = [] { return UINetworkSceneLoading::Singleton()->rootObject->IsActive(); };
  bool hasEnded = false;
  guest.At(engine::Stage::Pointer).Add(nullptr, [&] {  // as if the host had told it to load and to leave at once
    if (!hasEnded && isCovered()) hasEnded = true, DadEzuNetworkManager::Singleton()->StopClient();
  });
  guest.Click("Play");
  ASSERT_TRUE(friends.Until([&] { return hasEnded; }));
  EXPECT_TRUE(friends.Until([&] { return !guest.Run(isCovered); }, 1));

  guest.Click("Play");
  ASSERT_TRUE(friends.Until([&] { return HomeFriends::PlaceOf(guest) == "Willowmere"; }));
  const std::unique_ptr<HomeScreen> silent = std::move(friends.games.front());
  friends.games.erase(friends.games.begin());
  ASSERT_TRUE(friends.Until([&] { return guest.Reads("On the way ..."); }, 8));
  guest.hand.Key(KeyCode::Escape);
  EXPECT_TRUE(friends.Until([&] { return HomeFriends::PlaceOf(guest) == "Home"; }, 1));
  EXPECT_FALSE(guest.Reads("On the way ..."));
}

TEST(Home, WhoKnocksInVainIsTold) {
  HomeFriends friends;
  HomeScreen& game = friends.Sit();
  DadEzuNetworkManager& network = game.Run([]() -> auto& { return *DadEzuNetworkManager::Singleton(); });
  network.startType = DadEzuNetworkManager::GameStartType::SinglePlayer;  // the last game was one
  game.Click("Join a friend");
  engine::LanDiscovery host(HomeFriends::DiscoveryPort(), "127.255.255.255");  // heard over real sockets
  host.text = DiscoveryData{"a", "Rowan", 3}.Write();
  EXPECT_TRUE(host.StartServer());
  EXPECT_TRUE(friends.Until([&] {
    host.Step();
    return game.Reads("Rowan");
  }));
  game.Get<UILanConnection>().inputNetworkAddress->SetText("10.1.2.3");
  game.hand.Click("ButtonJoinAddress");  // not by the list, which may show games of other tests
  HomeFriends::MakeHero(game, "Maud");
  game.Click("Play");
  EXPECT_EQ(network.networkAddress, "10.1.2.3");
  EXPECT_TRUE(friends.Until([&] { return game.Reads("Disconnected"); }));
  game.Click("Okay");
  EXPECT_FALSE(game.Reads("Connecting"));
  EXPECT_TRUE(game.Reads("Play"));
}
