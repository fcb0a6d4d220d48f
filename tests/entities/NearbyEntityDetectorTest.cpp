#include "entities/NearbyEntityDetector.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/physics/Colliders3D.h"
#include "tests/character/Fighter.h"
#include "world/objects/ItemDropEntity.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

class NearbyEntities : public testing::Test {
 protected:
  NearbyEntities() { GameInstance::SetPlayingCharacter(&Solid(hero)); }

  template <class T>
  T& Solid(T& entity, float x = 0) {
    entity.transform->SetPosition({x, 0, 0});
    entity.gameObject->template AddComponent<engine::SphereCollider>();
    return entity;
  }
  static std::vector<std::string> Names(const auto& entities) {
    std::vector<std::string> names;
    for (const auto& entity : entities) names.push_back(entity->Name());
    return names;
  }

  TestGame game;
  Fighter& hero = MakeFighter(game, "Hero", {.hp = 10});
  NearbyEntityDetector& detector = engine::CreateObject("Detector").AddComponent<NearbyEntityDetector>();
};

TEST_F(NearbyEntities, TheNearestComeFirst) {
  detector.detectingRadius = 5;
  detector.findPlayer = detector.findMonster = detector.findOnlyAlivePlayers = true;
  Fighter& far = Solid(MakeFighter(game, "Far", {.hp = 10}), 3);
  Solid(MakeFighter(game, "Near", {.hp = 10}), 1);
  Fighter& dead = Solid(MakeFighter(game, "Dead"), 2);
  BaseMonsterCharacterEntity& wolf = Solid(game.Spawn<BaseMonsterCharacterEntity>("Wolf"), 2);
  Solid(game.Spawn<ItemDropEntity>("Coin"), 1);
  Solid(MakeFighter(game, "Away", {.hp = 10}), 9);
  int changes = 0;
  detector.onUpdateList.Add(nullptr, [&] { ++changes; });
  game.Seconds(0.2);
  EXPECT_THAT(Names(detector.players), ElementsAre("Near", "Far"));
  EXPECT_THAT(Names(detector.characters), ElementsAre("Near", "Wolf", "Far"));
  EXPECT_TRUE(detector.itemDrops.empty());
  EXPECT_GT(changes, 0);

  dead.SetStats({.hp = 10});
  dead.SetCurrentHp(10);
  game.Seconds(1);
  EXPECT_THAT(Names(detector.players), ElementsAre("Near", "Dead", "Far"));

  changes = 0;
  engine::Destroy(*wolf.gameObject);
  far.gameObject->SetActive(false);
  game.Seconds(0.1);
  EXPECT_THAT(Names(detector.characters), ElementsAre("Near", "Dead"));
  EXPECT_GT(changes, 0);
  detector.detectingRadius = 0.6f;
  game.Seconds(0.2);
  EXPECT_THAT(Names(detector.characters), ElementsAre("Near"));
}

TEST_F(NearbyEntities, WhatIsLookedForMayChange) {
  detector.detectingRadius = 5;
  BaseMonsterCharacterEntity& wolf = Solid(game.Spawn<BaseMonsterCharacterEntity>("Wolf"), 2);
  game.Seconds(0.2);
  detector.findMonster = true;
  detector.ClearExcludeColliders();
  for (const float x : {20.0f, 2.0f}) {
    wolf.transform->SetPosition({x, 0, 0});
    game.Seconds(0.2);
    EXPECT_EQ(detector.monsters.empty(), x > 5);
  }
}

TEST_F(NearbyEntities, AnArmThatLeavesTakesNobodyAway) {
  detector.detectingRadius = 5;
  detector.findMonster = true;
  BaseMonsterCharacterEntity& giant = Solid(game.Spawn<BaseMonsterCharacterEntity>("Giant"), 4);
  giant.gameObject->AddComponent<engine::SphereCollider>().SetCenter({1, 0, 0});
  game.Seconds(0.2);
  ASSERT_EQ(detector.monsters.size(), 1u);
  giant.transform->SetPosition({5, 0, 0});
  game.Seconds(0.2);
  EXPECT_EQ(detector.monsters.size(), 1u);
  giant.transform->SetPosition({9, 0, 0});
  game.Seconds(0.2);
  EXPECT_TRUE(detector.monsters.empty());
}

}  // namespace
