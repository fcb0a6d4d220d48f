// Where monsters of the starter game live: on ground where they can stand, away from places where players arrive. Every
// kind lives somewhere.
#include <set>

#include "character/CharacterData.h"
#include "combat/MonsterSpawnArea.h"
#include "core/Placements.h"
#include "engine/physics/Colliders3D.h"
#include "engine/physics/Physics.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/BuildingSaveData.h"
#include "inventory/PlayerProgress.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "tests/gamedata/StarterGame.h"
#include "tests/kit/TestGame.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/WorldSpawnAreas.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

constexpr float WATER = -0.9f;  // the height of the water

class StarterMap : public testing::TestWithParam<const char*> {
 protected:
  explicit StarterMap(const std::string& name = GetParam()) : map(game.Find<MapInfo>("data/maps/" + name)) {
    BaseGameNetworkManager::SetCurrentMapInfo(&map);
    game.scenes.LoadNow(map.Scene());
  }
  // One who is strong enough to survive all monsters.
  BasePlayerCharacterEntity& SpawnHero(const Vector3& place) {
    const int32_t warrior = game.Find<PlayerCharacter>("data/classes/Warrior").DataId();
    if (!DadEzuNetworkManager::Singleton()->selectedCharacter) {  // monsters rest while no player sees them
      auto player = std::make_shared<PlayerCharacterData>();
      player->SetId("Player");
      PlayerCharacterDataExtension::SetNewPlayerCharacterData(
          *player, "Player", warrior, static_cast<int32_t>(engine::NameHash("entities/heroes/ValefolkMale")));
      DadEzuNetworkManager::Singleton()->selectedCharacter = player;
    }
    Host();
    game.Frames(5);
    auto& hero = engine::CreateObject("Hero").AddComponent<BasePlayerCharacterEntity>();
    hero.transform->SetPosition(place);
    hero.gameObject->AddComponent<engine::CapsuleCollider>();
    hero.SetId("Hero");
    hero.SetDataId(warrior);
    hero.SetLevel(20);
    Host().Spawn(hero.Identity(), Host().ClientConnectionId());
    hero.SetCurrentHp(hero.MaxHp());
    return hero;
  }
  // Whether a monster comes to a hero before it would give up.
  bool Reaches(const std::string& name, const Vector3& from, const Vector3& to, float near = 4.5f) {
    BasePlayerCharacterEntity& hero = SpawnHero(to);
    engine::NetworkObject& made = *Host().Instantiate(engine::NameHash("entities/monsters/" + name), from);
    Host().Spawn(made);
    auto& monster = *made.gameObject->GetComponent<BaseMonsterCharacterEntity>();
    monster.SetAttackTarget(&hero);
    bool isThere = false;
    for (int seconds = 0; seconds < 9 && !isThere; ++seconds) {
      game.Seconds(1);
      isThere = Distance(monster.transform->Position(), hero.transform->Position()) < near;
    }
    monster.NetworkDestroy(), hero.NetworkDestroy();
    return isThere;
  }

  StarterGame game;
  MapInfo& map;
};

struct WillowmereMonsters : StarterMap {
  WillowmereMonsters() : StarterMap("Willowmere") {}
};
struct NeverfellMonsters : StarterMap {
  NeverfellMonsters() : StarterMap("Neverfell") {}
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(Starter, StarterMap, testing::Values("Willowmere", "Lanternfen", "Neverfell", "Turnabout"),
                         [](const auto& info) { return std::string(info.param); });

TEST_P(StarterMap, HasRoomForEverybodyWhoLivesThere) {
  EXPECT_EQ(game.assets.ProblemCount(), 0);
  const auto check = [](GameArea& area) {
    for (int i = 0; i < 100; ++i) {
      Vector3 place;
      engine::PhysicsHit ground;
      ASSERT_TRUE(area.GetRandomPosition(place)) << area.gameObject->name;
      ASSERT_TRUE(engine::Physics3D().Raycast(place + Vector3(0, 1, 0), {0, -1, 0}, 3, ground))
          << area.gameObject->name;
      EXPECT_GT(place.y, WATER) << area.gameObject->name << " " << place.x << " " << place.z;
      EXPECT_GT(ground.normal.y, 0.75f) << area.gameObject->name << " " << place.x << " " << place.z;
    }
  };
  for (auto* area : game.scenes.FindAll<MonsterSpawnArea>()) check(*area);
  for (auto* area : game.scenes.FindAll<HarvestableSpawnArea>()) check(*area);
  for (auto* area : game.scenes.FindAll<ItemDropSpawnArea>()) check(*area);
}

TEST_P(StarterMap, IsKindToThoseWhoArrive) {
  const std::vector<Vector3> arrivals = game.Arrivals(map);
  for (const auto* area : game.scenes.FindAll<MonsterSpawnArea>()) {
    const MonsterCharacter& kind = *area->entityTemplate->characterDatabase;
    if (kind.characteristic != MonsterCharacteristic::Aggressive) continue;
    for (const Vector3& place : arrivals)
      EXPECT_GT(Distance(place, area->transform->Position()), area->randomRadius * 1.42f + 2 + kind.visualRange)
          << area->gameObject->name;
  }
}

// Nothing can be struck in a safe area, and nobody can strike from there.
TEST_P(StarterMap, HasNothingToHarvestWhereNobodyFights) {
  constexpr float ARM = 1.5f;  // metres from whoever harvests
  for (const auto* area : game.scenes.FindAll<SafeArea>()) {
    engine::Bounds safe = area->gameObject->GetComponent<engine::Collider>()->UnrotatedBounds();
    safe.size += Vector3{ARM, 0, ARM} * 2;
    for (const auto* each : game.scenes.FindAll<HarvestableEntity>())
      EXPECT_FALSE(safe.Contains(each->transform->Position())) << each->gameObject->name;
  }
}

// A single player can fight two monsters at once, but not four.
TEST_P(StarterMap, SendsNoMoreThanTwoAtOnceAfterWhoIsAlone) {
  const std::string map = GetParam();
  if (map == "Neverfell" || map == "Turnabout") GTEST_SKIP() << "there one comes with friends";
  std::vector<const MonsterSpawnArea*> areas;
  for (const auto* area : game.scenes.FindAll<MonsterSpawnArea>()) {
    const MonsterCharacteristic manner = area->entityTemplate->characterDatabase->characteristic;
    if (area->amount > 1 && (manner == MonsterCharacteristic::Aggressive || manner == MonsterCharacteristic::Assist))
      areas.push_back(area);
  }
  for (const auto* area : areas) {
    EXPECT_LE(area->amount, 2) << area->gameObject->name;
    const MonsterCharacter& kind = *area->entityTemplate->characterDatabase;
    for (const auto* other : areas)
      if (other != area && other->entityTemplate->characterDatabase->allyId == kind.allyId)
        EXPECT_GT(Distance(area->transform->Position(), other->transform->Position()),
                  area->randomRadius + other->randomRadius + kind.visualRange)
            << area->gameObject->name << ", " << other->gameObject->name;
  }
}

// Where three and more live together, friends need half a minute for them. Then they go on to the boss, all of them.
TEST_P(StarterMap, StaysClearedForFriendsWhoGoOnToItsBoss) {
  for (const auto* area : game.scenes.FindAll<MonsterSpawnArea>()) {
    const MonsterCharacter& kind = *area->entityTemplate->characterDatabase;
    if (area->amount > 2 && kind.characteristic == MonsterCharacteristic::Aggressive) {
      EXPECT_GE(std::max(area->respawnDelay, area->entityTemplate->destroyRespawnDelay), 120) << area->gameObject->name;
    }
  }
}

TEST_P(StarterMap, FillsItself) {
  Host();
  game.Frames(2);
  const size_t placed = Host().SpawnedObjects().size();
  size_t expected = 0;
  const auto fill = [&](auto* area) {
    area->RegisterTemplates();
    area->SpawnAll();
    expected += static_cast<size_t>(area->amount);
    for (const auto& data : area->SpawningTemplates()) expected += static_cast<size_t>(data.amount);
  };
  for (auto* area : game.scenes.FindAll<MonsterSpawnArea>()) fill(area);
  for (auto* area : game.scenes.FindAll<HarvestableSpawnArea>()) fill(area);
  for (auto* area : game.scenes.FindAll<ItemDropSpawnArea>()) fill(area);
  game.Frames(3);
  EXPECT_GT(expected, 5u);
  EXPECT_EQ(Host().SpawnedObjects().size(), placed + expected);
  EXPECT_EQ(game.assets.ProblemCount(), 0);
}

TEST(StarterMaps, AreHomeToEveryMonsterThatNobodySummons) {
  StarterGame game;
  std::set<const BaseMonsterCharacterEntity*> living;
  for (const auto* map : game.assets.LoadAll<MapInfo>("data")) {
    game.scenes.LoadNow(map->Scene());
    for (auto* area : game.scenes.FindAll<MonsterSpawnArea>()) {
      living.insert(area->entityTemplate);
      for (const auto& data : area->SpawningTemplates()) living.insert(data.entityTemplate);
    }
  }
  for (const auto* monster : game.assets.LoadAll<BaseMonsterCharacterEntity>("entities"))
    EXPECT_EQ(living.contains(monster), monster->characterDatabase->randomExp.baseAmount.max > 0)
        << monster->gameObject->name;
}

// Players can build floors into a hill. Monsters must appear on the land, not below it.
TEST_F(WillowmereMonsters, LiveOnTheLandWhateverIsBuiltIntoIt) {
  const GameInstance& settings = *GameInstance::Singleton();
  const int32_t land = ~(settings.buildingLayer.Mask() | settings.harvestableLayer.Mask());
  const auto check = [&](GameArea& area) {
    const Vector3 middle = area.transform->Position();
    for (const float x : {-9, -6, -3, 0, 3, 6, 9})
      for (const float z : {-9, -6, -3, 0, 3, 6, 9}) {
        BuildingSaveData floor;
        floor.id = engine::Str(area.gameObject->name, x, ' ', z);
        floor.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Floor"));
        floor.currentHp = 300;
        floor.position = middle + Vector3(x, 0, z);
        ASSERT_TRUE(Host().CreateBuildingEntity(floor, false));
      }
    game.Frames(2);
    for (int i = 0; i < 100; ++i) {
      Vector3 place;
      engine::PhysicsHit ground;
      ASSERT_TRUE(area.GetRandomPosition(place));
      ASSERT_TRUE(engine::Physics3D().Raycast(place + Vector3(0, 20, 0), {0, -1, 0}, 40, ground,
                                              {{land}, engine::QueryTriggers::Ignore}));
      EXPECT_NEAR(place.y, ground.point.y, 0.01f) << area.gameObject->name;
    }
  };
  for (auto* area : game.scenes.FindAll<MonsterSpawnArea>())
    if (area->gameObject->name == "Boars beyond the meadow") check(*area);
  for (auto* area : game.scenes.FindAll<ItemDropSpawnArea>())
    if (area->gameObject->name == "Mushrooms") check(*area);
}

// Uses the game's own movement, attacks and navigation mesh.
TEST_F(WillowmereMonsters, GoblinsComeForWhoeverIsNear) {
  BasePlayerCharacterEntity& hero = SpawnHero({-46, 1, 12});
  std::vector<BaseMonsterCharacterEntity*> goblins;
  for (auto* area : game.scenes.FindAll<MonsterSpawnArea>())
    if (area->gameObject->name.starts_with("Goblins")) area->SpawnAll();
  game.Frames(2);
  std::vector<Vector3> places;
  for (const engine::NetworkObject* object : Host().SpawnedObjects())
    if (auto* goblin = object->gameObject->GetComponent<BaseMonsterCharacterEntity>()) {
      goblins.push_back(goblin);
      places.push_back(goblin->transform->Position());
    }
  ASSERT_EQ(goblins.size(), 8u);
  std::set<const BaseMonsterCharacterEntity*> hunters;
  for (int second = 0; second < 12; ++second) {
    game.Seconds(1);
    for (const auto* goblin : goblins)
      if (goblin->GetTargetEntity() == &hero) hunters.insert(goblin);
  }
  for (size_t i = 0; i < goblins.size(); ++i)
    EXPECT_LT(std::abs(goblins[i]->transform->Position().y - places[i].y), 2) << "on the land";
  EXPECT_GE(hunters.size(), 2u);
  EXPECT_LT(hero.CurrentHp(), hero.MaxHp());
}

// Caught between two rocks, or behind the table, it could be shot without danger.
TEST_F(WillowmereMonsters, OldGrumblestoneFindsHisWayOutOfHisRocks) {
  EXPECT_TRUE(Reaches("OldGrumblestone", {1, 0, 128}, {-13, 0, 125}, 5));
  EXPECT_TRUE(Reaches("OldGrumblestone", {1, 0, 128}, {14, 0, 128}));
}
TEST_F(WillowmereMonsters, GolemsGoRoundWhatIsTooLowToHideTheirEnemy) {
  EXPECT_TRUE(Reaches("PebbleGolem", {14, 0, 111}, {6, 0, 107.8f}, 2)) << "two crates";
}
TEST_F(NeverfellMonsters, TheLastButlerFindsTheWayRoundTheTable) {
  EXPECT_TRUE(Reaches("TheLastButler", {0, 0, 13.5f}, {0, 0, 2.5f}));
}
