#include "combat/MonsterSpawnArea.h"
#include "engine/base/Log.h"
#include "tests/combat/Monsters.h"
#include "world/objects/WorldSpawnAreas.h"

using namespace Kalvora;

namespace {

class SpawnAreas : public testing::Test, public Glade {
 protected:
  template <class T>
  std::vector<T*> All() {
    std::vector<T*> found;
    for (const engine::NetworkObject* object : Host().SpawnedObjects())
      if (T* entity = object->gameObject->GetComponent<T>()) found.push_back(entity);
    return found;
  }
  template <class Area>
  Area& MakeArea() {
    return engine::CreateObject("Area").AddComponent<Area>();
  }
  engine::BoxCollider& ground = [] -> engine::BoxCollider& {
    auto& box = engine::CreateObject("Ground").AddComponent<engine::BoxCollider>();
    box.SetSize({100, 2, 100});
    box.SetCenter({0, -1, 0});
    return box;
  }();
};

}  // namespace

TEST_F(SpawnAreas, FillThemselvesAndReplaceTheDead) {
  auto& area = MakeArea<MonsterSpawnArea>();
  area.entityTemplate = prefab;
  area.minLevel = 2;
  area.maxLevel = 5;
  area.amount = 3;
  area.spawningTemplates = {{prefab, 9, 1}};
  area.SpawnAll();
  EXPECT_TRUE(All<BaseMonsterCharacterEntity>().empty());
  game.Frame();
  auto monsters = All<BaseMonsterCharacterEntity>();
  ASSERT_EQ(monsters.size(), 4u);
  EXPECT_EQ(std::ranges::count(monsters, 9, &BaseMonsterCharacterEntity::SpawnLevel), 1);
  for (BaseMonsterCharacterEntity* monster : monsters) {
    EXPECT_TRUE(monster->Level() == 9 || (monster->Level() >= 2 && monster->Level() < 5));
    EXPECT_EQ(monster->CurrentHp(), 100);
    EXPECT_LE(std::abs(monster->transform->Position().x), 7) << "where it may have walked already";
    EXPECT_NEAR(monster->transform->Position().y, 0, 0.01f);
  }
  monsters[0]->Killed({});
  game.Seconds(2.1);
  EXPECT_EQ(All<BaseMonsterCharacterEntity>().size(), 3u);
  game.Seconds(5);
  EXPECT_EQ(All<BaseMonsterCharacterEntity>().size(), 4u);
}

TEST_F(SpawnAreas, LetNobodyStandInAnother) {
  auto& area = MakeArea<MonsterSpawnArea>();
  area.entityTemplate = prefab;
  area.amount = 8;
  area.SpawnAll();
  game.Frame();
  const auto monsters = All<BaseMonsterCharacterEntity>();
  ASSERT_EQ(monsters.size(), 8u);
  for (size_t i = 0; i < monsters.size(); i++)
    for (size_t k = 0; k < i; k++)
      EXPECT_GT(Distance(monsters[i]->transform->Position(), monsters[k]->transform->Position()), 1.4f);
}

TEST_F(SpawnAreas, PutNobodyBehindAWall) {
  auto& wall = engine::CreateObject("Wall").AddComponent<engine::BoxCollider>();
  wall.SetSize({1, 4, 40});
  wall.SetCenter({2, 2, 0});
  auto& area = MakeArea<MonsterSpawnArea>();
  area.entityTemplate = prefab;
  area.randomRadius = 0;
  area.amount = 3;
  area.SpawnAll();
  game.Frame();
  const auto monsters = All<BaseMonsterCharacterEntity>();
  ASSERT_EQ(monsters.size(), 3u);
  for (const BaseMonsterCharacterEntity* monster : monsters) EXPECT_LT(monster->SpawnPosition().x, 1.5f);
}

TEST_F(SpawnAreas, LeaveHousesOut) {
  auto& roof = engine::CreateObject("Roof").AddComponent<engine::BoxCollider>();
  roof.gameObject->layer = game.instance.buildingLayer;
  roof.SetSize({10, 1, 20});
  roof.SetCenter({7, 3, 0});
  auto& area = MakeArea<MonsterSpawnArea>();
  for (int i = 0; i < 50; ++i) {
    Vector3 place;
    EXPECT_TRUE(area.GetRandomPosition(place));
    EXPECT_LT(place.x, 2);
  }
}

TEST_F(SpawnAreas, TryAgainUntilThereIsRoom) {
  engine::LogCapture log;
  ground.gameObject->SetActive(false);
  auto& area = MakeArea<MonsterSpawnArea>();
  area.entityTemplate = prefab;
  area.amount = 2;
  area.SpawnAll();
  game.Seconds(1);
  EXPECT_EQ(area.PendingCount(), 2u);
  EXPECT_TRUE(log.Has("Cannot spawn monster, it cannot find grounded position, pending monster amount 2"));
  game.Seconds(5);
  EXPECT_EQ(area.PendingCount(), 2u);
  ground.gameObject->SetActive(true);
  game.Seconds(6);
  EXPECT_EQ(area.PendingCount(), 0u);
  EXPECT_EQ(All<BaseMonsterCharacterEntity>().size(), 2u);
}

TEST_F(SpawnAreas, DrawFromTheirRanks) {
  auto& area = engine::CreateObject("Area");
  area.SetActive(false);
  auto& ranks = area.AddComponent<TieredMonsterSpawnArea>();
  ranks.Advanced = true;
  ranks.SpawnAmount = 200;
  ranks.MinimumSpawnY = -1;
  ranks.MaximumSpawnY = 1;
  auto& bossObject = game.assets.CreateTemplate("entities/Chief");
  bossObject.AddComponent<Paws>();
  auto& boss = bossObject.AddComponent<MonsterCharacterEntity>();
  boss.characterDatabase = &kind;
  ranks.Common = {prefab};
  ranks.Boss = {&boss};
  ranks.BossChance = 50;
  area.SetActive(true);
  ranks.SpawnAll();
  game.Frame();
  const auto monsters = All<BaseMonsterCharacterEntity>();
  ASSERT_EQ(monsters.size(), 200u);
  const auto bosses =
      std::ranges::count(monsters, boss.gameObject->TemplateHash(),
                         [](const BaseMonsterCharacterEntity* monster) { return monster->gameObject->TemplateHash(); });
  EXPECT_GT(bosses, 60);
  EXPECT_LT(bosses, 140);
  monsters[0]->Killed({});
  game.Seconds(7.5);
  EXPECT_EQ(All<BaseMonsterCharacterEntity>().size(), 200u);
}

TEST_F(SpawnAreas, KeepRoomAroundWhatGrows) {
  engine::LogCapture log;
  auto& tree = game.assets.CreateTemplate("entities/Tree").AddComponent<HarvestableEntity>();
  tree.colliderDetectionRadius = 3;
  auto& area = MakeArea<HarvestableSpawnArea>();
  area.entityTemplate = &tree;
  area.randomRadius = 0;
  area.SpawnAll();
  game.Frames(2);
  EXPECT_TRUE(All<HarvestableEntity>().empty()) << "the hero stands there";
  hero.transform->SetPosition({20, 0, 0});
  game.Seconds(6);
  ASSERT_EQ(All<HarvestableEntity>().size(), 1u);
  All<HarvestableEntity>()[0]->DestroyAndRespawn();
  game.Seconds(2.1);
  EXPECT_TRUE(All<HarvestableEntity>().empty());
  game.Seconds(6);
  EXPECT_EQ(All<HarvestableEntity>().size(), 1u) << "it grows again";
}

TEST_F(SpawnAreas, KnowTheirTemplateByItsOldName) {
  auto& place = engine::CreateObject("Area");
  place.SetActive(false);
  auto& boars = place.AddComponent<MonsterSpawnArea>();
  auto& trees = place.AddComponent<HarvestableSpawnArea>();
  boars.monsterCharacterEntity = prefab;
  trees.harvestableEntity = &game.assets.CreateTemplate("entities/Tree").AddComponent<HarvestableEntity>();
  place.SetActive(true);
  EXPECT_EQ(boars.entityTemplate, prefab);
  EXPECT_EQ(trees.entityTemplate, trees.harvestableEntity);
}
