// Players change from one map server to another.
#include "core/localisation/UITextKeys.h"
#include "entities/PlayerRateLimits.h"
#include "net/client/ClientGenericActions.h"
#include "tests/online/OnlineTown.h"

using namespace Kalvora;
using namespace Kalvora::MMO;

namespace {

class Warping : public testing::Test, public OnlineTown {
 protected:
  void Warp(const std::string& from, const std::string& name, const std::string& to, const Vector3& position) {
    Hero* hero = HeroAt(from, name);
    ASSERT_TRUE(hero) << name;
    At(from).Run([&] { At(from).manager.WarpCharacter(*hero, to, position, true, {0, 90, 0}); });
  }
  bool HasCome(Player& player, const std::string& to) {
    return Until([&] { return player.Me() && HeroAt(to, player.name); }, 15);
  }
};

TEST_F(Warping, TakesEverythingAlongAndBack) {
  Player& ada = Join("Ada");
  std::vector<std::string> scenes;  // the scenes that her program loads
  ada.Run([&] {
    ada.manager.onLoadSceneStart.Add(&ada.manager,
                                     [&](const std::string& scene, bool, float) { scenes.push_back(scene); });
  });
  const engine::Ref<Hero> inVillage = HeroAt("Village", "Ada");
  At("Village").Run([&] { inVillage->SetGold(7); });
  Warp("Village", "Ada", "Forest", {5, 0, 6});
  ASSERT_TRUE(HasCome(ada, "Forest"));
  EXPECT_FALSE(inVillage);
  EXPECT_EQ(ada.Me()->Gold(), 7);
  EXPECT_EQ(ada.Me()->NonEquipItems()[0]->amount, 3);
  EXPECT_NEAR(ada.Me()->transform->Position().x, 5, 0.1);
  EXPECT_NEAR(HeroAt("Forest", "Ada")->CurrentRotation().y, 90, 1);
  EXPECT_FALSE(ada.instance->IsConnectedToCentralServer());
  Warp("Forest", "Ada", "Forest", {9, 0, 9});
  EXPECT_FALSE(HeroAt("Forest", "Ada")->IsWarping()) << "that takes no other server";

  At("Forest").Run([&] { HeroAt("Forest", "Ada")->SetGold(8); });
  Warp("Forest", "Ada", "Village", {1, 0, 2});
  ASSERT_TRUE(HasCome(ada, "Village"));
  EXPECT_EQ(ada.Me()->Gold(), 8);
  EXPECT_EQ(scenes, std::vector<std::string>());
  EXPECT_EQ(ada.manager.networkAddress, ada.house) << "where she has found the first one";

  At("Village").manager.clusterServerAddress = "another machine";
  Warp("Village", "Ada", "Forest", {});
  ASSERT_TRUE(HasCome(ada, "Forest"));
  EXPECT_EQ(ada.manager.networkAddress, "another machine")
      << "the forest runs beside the central server, and calls itself 127.0.0.1";
}

TEST_F(Warping, SeveralGoAtOnce) {
  const std::vector<std::string> names{"Ada", "Ben", "Cat"};
  for (const std::string& name : names) Join(name);
  for (const std::string& name : names) Warp("Village", name, "Forest", {});
  for (const auto& player : players) EXPECT_TRUE(HasCome(*player, "Forest")) << player->name;
}

TEST_F(Warping, WhoDiesComesToLifeAtHomeWhileTheOthersStay) {
  Player &ada = Join("Ada"), &ben = Join("Ben");
  for (const char* name : {"Ada", "Ben"}) Warp("Village", name, "Forest", {});
  ASSERT_TRUE(HasCome(ada, "Forest") && HasCome(ben, "Forest"));
  At("Forest").Run([&] {
    Hero& hero = *HeroAt("Forest", "Ada");
    hero.SetCurrentHp(0);
    hero.Killed(hero.GetInfo());
    GameInstance::ServerCharacterHandlers()->Respawn(0, hero);
  });
  EXPECT_TRUE(HasCome(ada, "Village"));
  EXPECT_TRUE(HeroAt("Forest", "Ben"));
}

// The database says that she plays on that map, so no other server would let her in.
TEST_F(Warping, WhoIsInTheGameFindsRoomOnAFullMap) {
  Player& ben = Join("Ben");
  Warp("Village", "Ben", "Forest", {});
  ASSERT_TRUE(HasCome(ben, "Forest"));
  At("Forest").Run([&] { At("Forest").manager.maxConnections = 1; });
  Player& ada = Join("Ada");
  Warp("Village", "Ada", "Forest", {});
  ASSERT_TRUE(HasCome(ada, "Forest"));
  Seconds(70);
  Forget(ada);
  Seconds(30);
  EXPECT_TRUE(Join("Ada").Me()) << "she had only lost her line";
  EXPECT_TRUE(ben.Me());

  Forget(*players.back());
  Seconds(70);
  Player& late = LogIn("Ada");
  Enter(late);
  Until([&] { return late.Me() || !late.manager.IsClient(); });
  EXPECT_FALSE(late.Me()) << "she has left the game, and others have come";
}

// An inactive player makes room for one who arrives through a portal, as for one who logs in. Otherwise the map would
// fill beyond its places.
TEST_F(Warping, WhoIsAwayMakesRoomForWhoComesFromAnotherMap) {
  Player& ben = Join("Ben");
  Warp("Village", "Ben", "Forest", {});
  ASSERT_TRUE(HasCome(ben, "Forest"));
  At("Forest").Run([&] {
    At("Forest").manager.maxConnections = 1;
    At("Forest").manager.secondsUntilAway = 20;
  });
  Seconds(25);
  Player& ada = Join("Ada");
  Warp("Village", "Ada", "Forest", {});
  EXPECT_TRUE(HasCome(ada, "Forest"));
  EXPECT_FALSE(ben.manager.IsClient());
}

// Two players at one address go there together, and a third one arrives while they load.
TEST_F(Warping, WhoStillLoadsKeepsHisPlaceOnAFullMap) {
  Player& ben = Join("Ben");
  Warp("Village", "Ben", "Forest", {});
  ASSERT_TRUE(HasCome(ben, "Forest"));
  At("Forest").Run([&] { At("Forest").manager.maxConnections = 1; });
  Player& eve = Join("Eve");
  for (const char* name : {"Ada", "Tom"}) {
    Player& brother = LogIn(name);
    brother.house = "one house";
    Enter(brother);
    ASSERT_TRUE(Until([&] { return brother.Me() != nullptr; }));
  }
  for (const char* name : {"Ada", "Tom"}) Warp("Village", name, "Forest", {});
  MapManager& forest = At("Forest").manager;
  ASSERT_TRUE(Until([&] { return forest.server.Connections().size() == 3; }));
  Frame();
  std::vector<std::unique_ptr<Player>> loading;  // their programs hang
  for (int i = 0; i < 2; ++i) loading.push_back(std::move(players.back())), players.pop_back();
  ASSERT_TRUE(Until([&] { return forest.Players().size() == 3; }));
  Warp("Village", "Eve", "Forest", {});
  EXPECT_TRUE(HasCome(eve, "Forest"));
  for (auto& brother : loading) players.push_back(std::move(brother));
  for (const auto& player : players) EXPECT_TRUE(HasCome(*player, "Forest")) << player->name;
}

TEST_F(Warping, WhoGoTogetherToANearlyFullMapBothComeIn) {
  Player& ben = Join("Ben");
  Warp("Village", "Ben", "Forest", {});
  ASSERT_TRUE(HasCome(ben, "Forest"));
  At("Forest").Run([&] { At("Forest").manager.maxConnections = 2; });
  for (const char* name : {"Ada", "Tom"}) Join(name);
  for (const char* name : {"Ada", "Tom"}) Warp("Village", name, "Forest", {});
  for (const auto& player : players) EXPECT_TRUE(HasCome(*player, "Forest")) << player->name;
}

// Two players at one address have logged in, and a third one arrives while they load.
TEST_F(Warping, WhoHasJustLoggedInKeepsHisPlaceOnAFullMap) {
  Player& eve = Join("Eve");
  Warp("Village", "Eve", "Forest", {});
  ASSERT_TRUE(HasCome(eve, "Forest"));
  MapManager& village = At("Village").manager;
  At("Village").Run([&] { village.maxConnections = 2; });
  std::vector<std::unique_ptr<Player>> loading;  // their programs hang
  for (const char* name : {"Ada", "Tom"}) {
    Player& brother = LogIn(name);
    brother.house = "one house";
    Enter(brother);
    ASSERT_TRUE(Until([&] { return village.server.Connections().size() == loading.size() + 1; }));
    Frame();
    loading.push_back(std::move(players.back())), players.pop_back();
  }
  ASSERT_TRUE(Until([&] { return village.Players().size() == 2; }));
  Warp("Forest", "Eve", "Village", {});
  EXPECT_TRUE(HasCome(eve, "Village"));
  for (auto& brother : loading) players.push_back(std::move(brother));
  for (const auto& player : players) EXPECT_TRUE(HasCome(*player, "Village")) << player->name;
}

TEST_F(Warping, WhereNobodyCanGoNobodyGoes) {
  Player& ada = Join("Ada");
  std::vector<UITextKeys> read;
  ada.Run([&] {
    ClientGenericActions::OnClientReceiveGameMessage().Add(&ada.manager,
                                                           [&](UITextKeys text) { read.push_back(text); });
  });
  Hero* hero = HeroAt("Village", "Ada");
  Warp("Village", "Ada", "Atlantis", {});
  Seconds(0.5);
  KillCentral();
  Warp("Village", "Ada", "Forest", {});
  Seconds(0.5);
  EXPECT_EQ(read, std::vector(2, UITextKeys::UI_ERROR_MAP_SERVER_NOT_READY));
  EXPECT_EQ(HeroAt("Village", "Ada"), hero);
  EXPECT_TRUE(At("Village").Run([&] { return hero->CanDoActions(); }));
  StartCentral();
  ASSERT_TRUE(Until([&] { return IsPlayed("Village") && IsPlayed("Forest"); }));
  Warp("Village", "Ada", "Forest", {});
  EXPECT_TRUE(HasCome(ada, "Forest"));
}

TEST_F(Warping, WhoIsOnHisWayIsFrozen) {
  Join("Ada");
  Hero* hero = HeroAt("Village", "Ada");
  database->manager.database->Run("UPDATE characters SET level = level");  // the database answers
  Warp("Village", "Ada", "Forest", {});
  ASSERT_TRUE(Until([&] { return !hero->gameObject->IsActive(); }, 2));
  EXPECT_FALSE(hero->CanDoActions());
}

// The central server is back, but hasn't registered this map server yet. A player who enters a portal then must not
// stay frozen until the request times out.
TEST_F(Warping, NobodyWaitsForAnAnswerThatNeverComes) {
  Join("Ada");
  MapServer& village = At("Village");
  Hero* hero = HeroAt("Village", "Ada");
  for (const bool isInstance : {false, true}) {
    central->Run([&] {
      engine::NetworkLink& cluster = central->manager.Cluster();
      for (const auto line : cluster.Connections()) cluster.Disconnect(line);
    });
    const auto& cluster = village.manager.cluster;
    ASSERT_TRUE(Until([&] { return !cluster.IsConnected(); }));
    ASSERT_TRUE(Until([&] { return cluster.IsConnected() && !cluster.IsRegistered(); }));
    if (isInstance) village.Run([&] { village.manager.WarpCharacterToInstance(*hero, "Cave", {}, false, {}); });
    else Warp("Village", "Ada", "Forest", {});
    Seconds(3);
    EXPECT_TRUE(HeroAt("Village", "Ada") && hero->CanDoActions()) << (isInstance ? "a cave" : "the forest");
  }
}

// ---------------------------------------------------------------- instances

class Instances : public Warping {
 protected:
  // Makes a party of players who aren't in the game yet, and lets all of them enter. The first one leads it.
  void MakeParty(const std::vector<std::string>& names) {
    std::vector<std::string> ids;
    for (const std::string& name : names) {
      LogIn(name);
      ids.push_back(Characters(*players.back()).at(0)->Id());
    }
    auto& tables = *database->manager.database;
    database->Run([&] {
      tables.Run("INSERT INTO parties (id, shareExp, shareItem, leaderId) VALUES (1, 0, 0, ?)", {ids[0]});
      for (const std::string& id : ids) tables.Run("UPDATE characters SET partyId = 1 WHERE id = ?", {id});
    });
    for (const auto& player : players) Enter(*player);
    for (const auto& player : players) ASSERT_TRUE(HasCome(*player, "Village")) << player->name;
  }
  void EnterCave(const std::string& name) {
    MapServer& village = At("Village");
    Hero* hero = HeroAt("Village", name);
    village.Run([&] { village.manager.WarpCharacterToInstance(*hero, "Cave", {1, 0, 1}, false, {}); });
  }
  static constexpr const char* CAVE = "Cave/party/1";
};

TEST_F(Instances, APartyHasOneOfItsOwn) {
  MakeParty({"Ada", "Ben", "Cat", "Eve"});
  Player &ada = *players[0], &ben = *players[1], &cat = *players[2];
  At("Village").Run([&] {  // too far away to be taken along
    for (const char* name : {"Cat", "Eve"}) HeroAt("Village", name)->transform->SetPosition({50, 0, 0});
  });
  Seconds(0.5);
  EnterCave("Ada");
  ASSERT_TRUE(Until([&] { return servers.size() == 3; }));
  EXPECT_TRUE(HasCome(ada, CAVE) && HasCome(ben, CAVE));
  EXPECT_NEAR(ada.Me()->transform->Position().x, 1, 0.1);
  EXPECT_TRUE(HeroAt("Village", "Cat"));
  EnterCave("Cat");
  EXPECT_TRUE(HasCome(cat, CAVE)) << "she follows";
  EXPECT_TRUE(HeroAt("Village", "Eve")) << "only the leader takes others along";
  EXPECT_EQ(servers.size(), 3u);

  Player& dan = Join("Dan");
  EnterCave("Dan");
  EXPECT_TRUE(HasCome(dan, "Cave/character/" + dan.Me()->Id())) << "he isn't one of them";
}

TEST_F(Instances, LetInWhomAPortalHasSent) {
  MakeParty({"Ada", "Ben"});
  Player& ben = *players[1];
  At("Village").Run([&] { HeroAt("Village", "Ben")->transform->SetPosition({50, 0, 0}); });
  Seconds(0.5);
  EnterCave("Ada");
  ASSERT_TRUE(HasCome(*players[0], CAVE));
  ben.Run([&] { ben.manager.StartClient(ben.house, At(CAVE).manager.AppPort()); });
  Seconds(8);
  EXPECT_FALSE(ben.Me() || HeroAt(CAVE, "Ben")) << "he has only heard where it is";
}

TEST_F(Instances, LetNobodyInTwiceForOnePortal) {
  MakeParty({"Ada", "Ben"});
  EnterCave("Ada");
  ASSERT_TRUE(HasCome(*players[0], CAVE) && HasCome(*players[1], CAVE));
  Forget(*players[1]);
  Seconds(8);
  Player& ben = Join("Ben");
  ben.Run([&] { ben.manager.StartClient(ben.house, At(CAVE).manager.AppPort()); });
  Seconds(8);
  EXPECT_FALSE(ben.Me() || HeroAt(CAVE, "Ben"));
}

// Otherwise a party's leader could take players along, remove them, and so throw them out of the game.
TEST_F(Instances, LetInWhoIsSentAwayFromHisPartyOnHisWay) {
  MakeParty({"Ada", "Ben"});
  EnterCave("Ada");
  ASSERT_TRUE(Until([&] { return !HeroAt("Village", "Ben"); }));
  database->Run(
      [&] { database->manager.database->Run("UPDATE characters SET partyId = 0 WHERE characterName = 'Ben'"); });
  EXPECT_TRUE(HasCome(*players[1], CAVE));
}

// Each new instance starts a server, so a player can't make one after the other.
TEST_F(Instances, ArentFoundedOneAfterTheOther) {
  Player& ada = Join("Ada");
  const std::string cave = "Cave/character/" + ada.Me()->Id();
  At("Village").Run([&] {
    const std::string address = AddressOf(HeroAt("Village", "Ada")->ConnectionId());
    int founded = 0;
    while (TryAcquire(address, Limit::Instance)) ++founded;
    EXPECT_EQ(founded, 8);
  });
  EnterCave("Ada");
  Seconds(2);
  EXPECT_TRUE(HeroAt("Village", "Ada"));
  EXPECT_FALSE(Find(cave));
  Seconds(30);
  EnterCave("Ada");
  EXPECT_TRUE(HasCome(ada, cave));
}

// A leader may try again and again to enter an instance that can't begin. The others must notice nothing of that.
TEST_F(Instances, LeaveWhoStandsByAloneUntilHeCanGo) {
  MakeParty({"Ada", "Ben", "Cat"});
  Player& ben = *players[1];
  bool isBenStopped = false;
  ben.Run([&] { ben.Me()->onIsWarpingChange.Add(&ben.manager, [&](bool) { isBenStopped = true; }); });
  const std::string address = At("Village").Run([&] { return AddressOf(HeroAt("Village", "Ada")->ConnectionId()); });
  At("Village").Run([&] {
    while (TryAcquire(address, Limit::Instance)) {
    }
  });
  for (int i = 0; i < 10; ++i) {
    EnterCave("Ada");
    Seconds(0.1);
  }
  EXPECT_FALSE(isBenStopped);

  At("Village").Run([&] { Refund(address, Limit::Instance); });
  EnterCave("Ada");
  At("Village").Run([&] { HeroAt("Village", "Cat")->transform->SetPosition({50, 0, 0}); });
  EXPECT_TRUE(HasCome(*players[0], CAVE) && HasCome(ben, CAVE));
  EXPECT_TRUE(HeroAt("Village", "Cat")) << "she has walked away";
}

TEST_F(Instances, EndWhenNobodyIsThere) {
  MakeParty({"Ada"});
  At("Village").Run([&] { HeroAt("Village", "Ada")->transform->SetPosition({9, 0, 9}); });
  Seconds(0.5);
  EnterCave("Ada");
  ASSERT_TRUE(HasCome(*players[0], CAVE));
  Seconds(40);
  ASSERT_TRUE(players[0]->Me()) << "not while she is there";
  Forget(*players[0]);
  Seconds(1);
  Player& back = Join("Ada");
  EXPECT_TRUE(HeroAt(CAVE, "Ada")) << "her line was lost: she goes on there";
  Forget(back);
  Seconds(MapNetworkManager::TERMINATE_INSTANCE_DELAY + 15);
  EXPECT_EQ(servers.size(), 2u);
  EXPECT_NEAR(Join("Ada").Me()->transform->Position().x, 9, 0.1) << "before the cave";
}

}  // namespace
