// Monsters and pickups that a map contains from the start, on a host and for a client.
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "engine/base/Text.h"
#include "engine/physics/Collider.h"
#include "gamedata/BaseItem.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "tests/kit/TestNet.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

const TestFiles GLADE = {
    {"scenes/Glade", R"({ "objects": [
      { "name": "Boar", "position": [3, 0, 0], "BaseMonsterCharacterEntity": { "characterDatabase": "data/Boar" } },
      { "name": "Basket", "position": [0, 0, 3], "ItemDropEntity": { "randomItems": [ { "item": "data/Apple", "maxAmount": 1, "dropRate": 1 } ] } },
      { "name": "Tree", "position": [-3, 0, 0], "HarvestableEntity": { "entityTitle": "Tree" } } ] })"},
    {"data/Boar", R"({ "class": "MonsterCharacter", "defaultTitle": "Boar", "stats": { "baseStats": { "hp": 80 } } })"},
    {"data/Apple", R"({ "class": "JunkItem", "defaultTitle": "Apple", "maxStack": 9, "dropModel": "props/Apple" })"},
    {"props/Apple", R"({ "children": [ { "name": "Stalk", "SphereCollider": {} } ] })"},
    {"props/Marker", R"({})"},
    {"entities/Hero", R"({ "BasePlayerCharacterEntity": {} })"},
    {"entities/Drop", R"({ "ItemDropEntity": {} })"},
    {"entities/Bag", R"({ "ItemsContainerEntity": {} })"}};

void MakeGame(engine::WorldNetworkManager&) {
  engine::Assets& assets = engine::App::Current().assets;
  GameObject& object = engine::CreateObject("GameInstance");
  object.SetActive(false);
  auto& game = object.AddComponent<GameInstance>();
  GameInstance::SetSingleton(&game);
  game.CreateMissingSettings();
  object.SurviveSceneLoads();
  GameInstance::AddCharacters({assets.Load<MonsterCharacter>("data/Boar")});
  GameInstance::AddItems({assets.Load<BaseItem>("data/Apple")});
  game.monsterCharacterMiniMapObjects = {assets.Load<GameObject>("props/Marker")};
  for (const char* entity : {"entities/Hero", "entities/Drop", "entities/Bag"}) assets.Load<GameObject>(entity);
  game.itemDropEntityPrefab = assets.Load<ItemDropEntity>("entities/Drop");
}

class PlacedThings : public testing::Test {
 protected:
  PlacedThings() {
    net.host.Run([&] {
      for (const engine::NetworkPlayer* player : net.host.manager.Players())
        net.host.manager.Spawn(*net.host.manager.Instantiate(engine::NameHash("entities/Hero")), player->connection);
    });
    net.Seconds(1.5);
  }
  template <class T, class Program>
  T* Find(Program& program) {
    for (const engine::NetworkObject* object : program.manager.SpawnedObjects())
      if (T* found = object->gameObject->template GetComponent<T>()) return found;
    return nullptr;
  }

  TestNet<BaseGameNetworkManager> net{{.clients = 1, .files = GLADE, .scene = "Glade", .prepare = MakeGame}};
  NetProgram<BaseGameNetworkManager>& client = *net.clients[0];
};

}  // namespace

TEST_F(PlacedThings, MonstersComeBackForEverybody) {
  for (const float respawnDelay : {5.0f, 0.0f}) {
    auto* boar = Find<BaseMonsterCharacterEntity>(net.host);
    ASSERT_TRUE(boar);
    ASSERT_TRUE(Find<BaseMonsterCharacterEntity>(client));
    EXPECT_EQ(Find<BaseMonsterCharacterEntity>(client)->CurrentHp(), 80);
    net.host.Run([&] {
      boar->destroyRespawnDelay = respawnDelay;
      boar->Killed({});
    });
    net.Seconds(1.8);
    EXPECT_EQ(Find<BaseMonsterCharacterEntity>(client)->CurrentHp(), 0);
    if (respawnDelay > 0) {
      net.Seconds(0.5);
      EXPECT_FALSE(Find<BaseMonsterCharacterEntity>(client));
    }
    net.Seconds(static_cast<double>(respawnDelay) + 1.5);
    ASSERT_EQ(Find<BaseMonsterCharacterEntity>(net.host), boar);
    ASSERT_TRUE(Find<BaseMonsterCharacterEntity>(client));
    EXPECT_EQ(Find<BaseMonsterCharacterEntity>(client)->CurrentHp(), 80);
    EXPECT_EQ(Find<BaseMonsterCharacterEntity>(client)->gameObject->ChildCount(), 2) << "a hit box and one marker";
  }
}

TEST_F(PlacedThings, BasketsAreFilledAgain) {
  ItemDropEntity* basket = Find<ItemDropEntity>(net.host);
  ASSERT_TRUE(basket);
  ASSERT_TRUE(Find<ItemDropEntity>(client));
  net.host.Run([&] { basket->PickedUp(); });
  net.Seconds(1);
  EXPECT_FALSE(Find<ItemDropEntity>(client));
  net.Seconds(5);
  ASSERT_TRUE(Find<ItemDropEntity>(client));
  EXPECT_EQ(basket->DropItems().size(), 1u);
}

TEST_F(PlacedThings, TreesGrowAgain) {
  auto* tree = Find<HarvestableEntity>(net.host);
  int felled = 0;
  client.Run([&] { Find<HarvestableEntity>(client)->onHarvestableDestroy.Add(nullptr, [&] { ++felled; }); });
  net.host.Run([&] { tree->DestroyAndRespawn(), tree->DestroyAndRespawn(); });
  net.Seconds(1.8);
  EXPECT_EQ(felled, 1);
  ASSERT_TRUE(Find<HarvestableEntity>(client));
  net.Seconds(0.5);
  EXPECT_FALSE(Find<HarvestableEntity>(client));
  net.Seconds(4.4);
  EXPECT_FALSE(Find<HarvestableEntity>(client));
  net.Seconds(1.5);
  ASSERT_TRUE(Find<HarvestableEntity>(client));
  EXPECT_EQ(Find<HarvestableEntity>(client)->CurrentHp(), 100);
  EXPECT_EQ(Find<HarvestableEntity>(net.host)->transform->Position(), Vector3(-3, 0, 0));
}

TEST_F(PlacedThings, WhatIsDroppedLooksLikeWhatItIs) {
  net.host.Run([&] {
    Find<ItemDropEntity>(net.host)->PickedUp();
    const auto* boar = Find<BaseMonsterCharacterEntity>(net.host);
    const CharacterItemPtr apples =
        CharacterItem::Create(*engine::App::Current().assets.Load<BaseItem>("data/Apple"), 1, 4);
    ItemDropEntity::DropItem(*boar, apples, {});
    ItemsContainerEntity::DropItems(engine::App::Current().assets.Load<ItemsContainerEntity>("entities/Bag"), *boar,
                                    {apples}, {}, 60);
  });
  net.Seconds(1);
  client.Run([&] {
    const ItemDropEntity* drop = Find<ItemDropEntity>(client);
    ASSERT_TRUE(drop);
    EXPECT_EQ(drop->Title(), "Apple");
    EXPECT_EQ(drop->itemDropData.Get().amount, 4);
    ASSERT_EQ(drop->gameObject->ChildCount(), 1);
    const GameObject& shown = *drop->gameObject->Children()[0];
    EXPECT_EQ(shown.Children()[0]->layer, GameInstance::Singleton()->itemDropLayer);
    EXPECT_FALSE(shown.GetComponentInChildren<engine::Collider>());
    const ItemsContainerEntity* bag = Find<ItemsContainerEntity>(client);
    ASSERT_TRUE(bag);
    ASSERT_EQ(bag->items.Count(), 1);
    EXPECT_EQ(bag->items[0]->amount, 4);
  });
}
