// Portals: where they lead, and who may use them.
#include "core/GenericUtils.h"
#include "engine/physics/Colliders3D.h"
#include "engine/physics/RigidBody.h"
#include "gamedata/Attributes.h"
#include "gamedata/MapInfo.h"
#include "tests/kit/TestGame.h"
#include "world/objects/WarpPortalEntityEdit.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

// Notes where players are sent.
class Guide : public engine::Described<Guide, BaseGameNetworkManager> {
 public:
  void WarpCharacter(WarpPortalType, BasePlayerCharacterEntity&, const std::string& mapName, const Vector3& position,
                     bool, const Vector3&) override {
    sentTo += engine::Str(mapName, position.x, " ");
  }
  using BaseGameNetworkManager::CanWarpCharacter;
  bool CanWarpCharacter(const BasePlayerCharacterEntity*, const std::string& mapName) const override {
    return mapName != "Closed";
  }
  std::string sentTo;
};

class Portal : public testing::Test {
 protected:
  // Makes a portal with a trigger of radius 1.
  template <class T>
  T& MakePortal(const Vector3& position) {
    T& portal = game.Spawn<T>("Portal");
    portal.transform->SetPosition(position);
    portal.gameObject->template AddComponent<engine::SphereCollider>().SetTrigger(true);
    portal.warpToMapInfo = &town;
    return portal;
  }
  BasePlayerCharacterEntity& MakePlayer(const char* name) {
    auto& player = game.Spawn<BasePlayerCharacterEntity>(name);
    player.gameObject->AddComponent<engine::RigidBody>().isKinematic = true;
    player.gameObject->AddComponent<engine::SphereCollider>();
    player.transform->SetPosition({50, 0, 0});
    game.Seconds(0.1);
    return player;
  }
  std::string Move(BasePlayerCharacterEntity& player, float x) {
    guide.sentTo.clear();
    player.transform->SetPosition({x, 0, 0});
    game.Seconds(0.1);
    return guide.sentTo;
  }

  TestGame game;
  Guide& guide = engine::CreateObject("Network").AddComponent<Guide>();
  MapInfo& town = game.Make<MapInfo>("Town");
};

}  // namespace

TEST_F(Portal, TakesWhoeverEntersOrLightsUpForTheLocalPlayer) {
  auto &open = MakePortal<WarpPortalEntity>({}), &asked = MakePortal<WarpPortalEntity>({10, 0, 0});
  open.warpImmediatelyWhenEnter = true;
  engine::GameObject &light = engine::CreateObject("Light"), &never = engine::CreateObject("Never");
  asked.warpSignals = {&light, nullptr};
  open.warpSignals = {&never};
  light.SetActive(false), never.SetActive(false);
  auto &me = MakePlayer("Me"), &other = MakePlayer("Other");
  GameInstance::SetPlayingCharacter(&me);

  EXPECT_EQ(Move(me, 0), "Town0 ");
  EXPECT_EQ(Move(other, 0), "Town0 ");
  EXPECT_FALSE(never.IsActive());
  EXPECT_EQ(Move(other, 10), "");
  EXPECT_FALSE(light.IsActive()) << "somebody else stands there";
  EXPECT_EQ(Move(me, 10), "");
  EXPECT_TRUE(light.IsActive());
  Move(other, 50);
  EXPECT_TRUE(light.IsActive());
  Move(me, 50);
  EXPECT_FALSE(light.IsActive());
}

TEST_F(Portal, LeadsEachFactionElsewhere) {
  auto &elves = game.Make<Faction>("Elves"), &dwarfs = game.Make<Faction>("Dwarfs");
  auto& portal = MakePortal<WarpPortalEntity>({});
  auto& player = MakePlayer("Me");
  const auto enter = [&](const Faction* faction) {
    player.SetFactionId(faction ? faction->DataId() : 0);
    std::set<std::string> places;
    for (int i = 0; i < 40; ++i) {
      guide.sentTo.clear();
      portal.EnterWarp(player);
      places.insert(guide.sentTo);
    }
    return places;
  };
  portal.warpPointsByCondition = {{.forFaction = &elves, .warpToPosition = {1, 0, 0}},
                                  {.warpToPosition = {2, 0, 0}},
                                  {.forFaction = &elves, .warpToMapInfo = &town, .warpToPosition = {3, 0, 0}}};
  EXPECT_EQ(enter(&elves), (std::set<std::string>{"1 ", "Town3 "}));
  EXPECT_EQ(enter(&dwarfs), std::set<std::string>{"2 "});
  EXPECT_EQ(enter(nullptr), std::set<std::string>{"2 "});
}

TEST_F(Portal, MayAskForLevelAndGold) {
  auto& portal = MakePortal<WarpPortalEntityEdit>({});
  auto& closed = game.Make<MapInfo>("Closed");
  town.price = 30, town.level = 5;
  portal.mapInfo = &town;
  auto& player = MakePlayer("Me");
  GameInstance::SetPlayingCharacter(&player);
  Move(player, 0);
  const struct {
    int32_t gold, level;
    BaseMapInfo* to;
    const char* sentTo;
    int32_t left;
  } cases[] = {{29, 5, &town, "", 29}, {30, 4, &town, "", 30}, {30, 5, &closed, "", 30}, {31, 5, &town, "Town0 ", 1}};
  for (const auto& [gold, level, to, sentTo, left] : cases) {
    guide.sentTo.clear();
    player.SetGold(gold);
    player.SetLevel(level);
    portal.warpToMapInfo = to;
    player.SetCurrentHp(1);
    portal.Gomap(nullptr);
    game.Frames(3);
    EXPECT_EQ(guide.sentTo, sentTo);
    EXPECT_EQ(player.Gold(), left);
  }
}
