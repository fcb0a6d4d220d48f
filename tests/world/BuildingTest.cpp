// Buildings of players: who may build, open, lock, light and destroy them, and what happens to their contents.
#include <gmock/gmock.h>

#include <map>

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameplayUtils.h"
#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/net/Outbox.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "engine/view/MeshRenderer.h"
#include "entities/PlayerRateLimits.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/UsableItems.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerStorages.h"
#include "net/social/SocialGroups.h"
#include "tests/kit/Speed.h"
#include "tests/net/Town.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/BuildingEntity.h"
#include "world/buildings/BuildingMaterial.h"
#include "world/buildings/CampFireEntity.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/buildings/QueuedWorkbenchEntity.h"
#include "world/buildings/WorkbenchEntity.h"
#include "world/objects/ItemDropEntity.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

using Hands = PlayerCharacterBuildingComponent;
using enum UITextKeys;

int32_t Id(std::string_view item) { return BaseGameData::MakeDataId(item); }
CharacterItemPtr Some(std::string_view item, int16_t amount = 1) { return CharacterItem::Create(Id(item), 1, amount); }

// Makes a building with a single box as its part, and the item that builds it.
template <class T>
T& MakeBuilding(const std::string& name, const std::function<void(T&)>& fill = [](T&) {}) {
  engine::Assets& assets = engine::App::Current().assets;
  GameObject& object = assets.CreateTemplate(name);
  GameObject& panel = engine::CreateObject("Panel", &object);
  if (IsFlatWorld()) panel.AddComponent<engine::BoxCollider2D>().SetSize({1, 1});
  else panel.AddComponent<engine::BoxCollider>().SetSize({1, 1, 1});
  panel.AddComponent<BuildingMaterial>();
  T& building = object.AddComponent<T>();
  building.canBuildOnAnySurface = true;
  fill(building);
  GameInstance::AddBuildingEntities({&building});
  auto& item = assets.Create<BuildingItem>(name);
  item.buildingEntity = &building;
  item.maxStack = 10;
  GameInstance::AddItems({&item});
  return building;
}

void MakeWorld() {
  engine::Assets& assets = engine::App::Current().assets;
  for (const char* name : {"Wood", "Meat", "Roast", "Arrow"}) {
    auto& item = assets.Create<JunkItem>(name);
    item.maxStack = 20;
    GameInstance::AddItems({&item});
  }
  BaseItem* const wood = GameInstance::Items().Get(Id("Wood"));
  BaseItem* const meat = GameInstance::Items().Get(Id("Meat"));
  BaseItem* const roast = GameInstance::Items().Get(Id("Roast"));
  BaseItem* const arrow = GameInstance::Items().Get(Id("Arrow"));

  auto& hero = assets.Create<PlayerCharacter>("Villager");
  hero.stats.baseStats = {.hp = 100, .food = 100, .water = 100, .slotLimit = 8};
  GameInstance::AddCharacters({&hero});

  GameObject& drop = assets.CreateTemplate("Drop");
  drop.AddComponent<engine::SphereCollider>().SetTrigger(true);
  GameInstance::Singleton()->itemDropEntityPrefab = &drop.AddComponent<ItemDropEntity>();

  MakeBuilding<BuildingEntity>("Floor", [&](BuildingEntity& floor) { floor.droppingItems = {{wood, 3}, {}}; });
  MakeBuilding<BuildingEntity>("Wall", [](BuildingEntity& wall) { wall.destroyWhenParentDestroyed = true; });
  MakeBuilding<BuildingEntity>("Tent", [](BuildingEntity& tent) { tent.lifeTime = 3; });
  MakeBuilding<DoorEntity>("Door", [](DoorEntity& door) { door.lockable = true; });
  MakeBuilding<StorageEntity>("Chest", [](StorageEntity& chest) { chest.storage.slotLimit = 4; });
  MakeBuilding<CampFireEntity>("Fire", [&](CampFireEntity& fire) {
    fire.convertItems = {{.item = {wood, 2}, .isFuel = true, .convertInterval = 5},
                         {.item = {meat, 1}, .convertInterval = 2, .convertedItem = {roast, 1}}};
  });
  MakeBuilding<WorkbenchEntity>("Workbench", [&](WorkbenchEntity& bench) {
    bench.itemCrafts = {{.craftingItem = arrow, .amount = 5, .craftRequirements = {{wood, 1}}}};
  });
}

// Makes a hero who is healthy and won't get hungry during the test.
void LetLive(Town::Hero& hero) {
  hero.SetDataId(Id("Villager"));
  hero.SetCurrentHp(100);
  hero.SetCurrentFood(100);
  hero.SetCurrentWater(100);
  CharacterDataCacheManager::MarkToMakeCaches(hero);
}

class Buildings : public testing::Test {
 protected:
  static constexpr size_t ADA = 0, BEN = 1, FAR = 2;

  Buildings() {
    for (size_t i = 0; i < told.size(); ++i)
      town.At(i, [&] {
        ClientGenericActions::OnClientReceiveGameMessage().Add(
            nullptr, [this, i](UITextKeys message) { told[i].push_back(message); });
      });
    town.host.Run([&] {
      for (Town::Hero* hero : town.heroes) LetLive(*hero);
    });
    town.Seconds(0.2);
  }

  // Calls a method of the building component in that player's program.
  template <auto Ask, class... Args>
  bool Do(size_t who, const Args&... args) {
    const bool isSent =
        town.At(who, [&] { return (Seen<Town::Hero>(who, town.heroes[who]->ObjectId())->Building().*Ask)(args...); });
    town.Seconds(0.2);
    return isSent;
  }
  // That player's copy of an object.
  template <class T>
  T* Seen(size_t who, uint32_t objectId) {
    return town.clients[who]->manager.Find<T>(objectId);
  }
  // Builds something for that player and returns the server's copy.
  template <class T = BuildingEntity>
  T& Build(size_t who, const char* item, const Vector3& position = {0, 0, 1}, uint32_t parentObjectId = 0) {
    const size_t before = Standing().size();
    town.host.Run([&] { town.heroes[who]->NonEquipItems().Add(Some(item)); });
    town.Seconds(0.2);
    Do<&Hands::CallServerConstructBuilding>(who, static_cast<int16_t>(town.heroes[who]->NonEquipItems().Count() - 1),
                                            town.heroes[who]->transform->Position() + position, Quaternion(),
                                            parentObjectId);
    EXPECT_EQ(Standing().size(), before + 1);
    return dynamic_cast<T&>(*Standing().back());
  }
  std::vector<BuildingEntity*> Standing() {
    return town.host.Run([] { return GameInstance::ServerBuildingHandlers()->GetBuildings(); });
  }
  std::vector<UITextKeys> Told(size_t who) { return std::exchange(told[who], {}); }
  // The items that lie on the ground, by kind.
  std::map<int32_t, int> OnTheGround() {
    return town.host.Run([&] {
      std::map<int32_t, int> found;
      for (const engine::NetworkObject* object : town.host.manager.SpawnedObjects())
        if (const auto* drop = object->gameObject->GetComponent<ItemDropEntity>())
          for (const CharacterItemPtr& item : drop->DropItems()) found[item->dataId] += item->amount;
      return found;
    });
  }

  std::array<std::vector<UITextKeys>, 3> told;
  Town town{{{"Ada", 0}, {"Ben", 1}, {"Far", 30}}, MakeWorld};
};

}  // namespace

TEST_F(Buildings, StandForAllWhereTheirBuilderPutsThem) {
  town.host.Run([&] { town.heroes[ADA]->NonEquipItems().Add(Some("Floor", 2)); });
  BuildingEntity& tent = Build(BEN, "Tent");
  town.Seconds(0.2);
  EXPECT_TRUE(Do<&Hands::CallServerConstructBuilding>(ADA, int16_t{0}, Vector3(0, 0, 5), Quaternion::Euler(0, 90, 0),
                                                      tent.ObjectId()));
  ASSERT_EQ(Standing().size(), 2u);
  BuildingEntity& floor = *Standing().back();
  EXPECT_EQ(floor.ParentId(), tent.Id());
  EXPECT_EQ(floor.Id().size(), 12u);
  EXPECT_EQ(town.heroes[ADA]->NonEquipItems()[0]->amount, 1);
  const auto* seen = Seen<BuildingEntity>(BEN, floor.ObjectId());
  ASSERT_TRUE(seen);
  EXPECT_EQ(seen->CreatorName(), "Ada");
  EXPECT_EQ(seen->CurrentHp(), 100);
  EXPECT_NEAR(Distance(seen->Position(), {0, 0, 5}), 0, 0.01f);
  EXPECT_NEAR(seen->Rotation().EulerAngles().y, 90, 0.1f);

  town.Seconds(3.2);
  EXPECT_EQ(tent.CurrentHp(), 0) << "its time is over";
  EXPECT_EQ(tent.RemainsLifeTime(), 0);
  constexpr float WEEK = 7 * 86400;
  town.host.Run([&] { floor.lifeTime = WEEK, floor.SetRemainsLifeTime(WEEK); });
  town.Seconds(2);
  EXPECT_THAT(Standing(), ElementsAre(&floor)) << "it stays without what it stood on";
  EXPECT_NEAR(floor.RemainsLifeTime(), WEEK - 2, 0.2f);
}

TEST_F(Buildings, ThatStoodForGoodGetAllTheTimeOfTheirKind) {
  town.host.Run([&] {
    BuildingSaveData saved;
    saved.id = "old", saved.entityId = static_cast<int32_t>(engine::NameHash("Tent")), saved.currentHp = 100;
    EXPECT_EQ(town.host.manager.CreateBuildingEntity(saved, true)->RemainsLifeTime(), 3);
    saved.id = "falling", saved.currentHp = 0;
    EXPECT_EQ(town.host.manager.CreateBuildingEntity(saved, true)->RemainsLifeTime(), 0);
  });
}

TEST_F(Buildings, AreNotBuiltJustAnywhereNorFromAnything) {
  town.host.Run([&] {
    for (const auto& item : {Some("Floor"), Some("Wood")}) town.heroes[ADA]->NonEquipItems().Add(item);
  });
  const float nan = std::numeric_limits<float>::quiet_NaN(), inf = std::numeric_limits<float>::infinity();
  struct Case {
    int16_t index;
    Vector3 position;
    Quaternion rotation;
  };
  for (const Case& wrong : std::vector<Case>{{0, {0, 0, 6.1f}, {}},
                                             {0, {nan, 0, 0}, {}},
                                             {0, {0, -inf, 0}, {}},
                                             {0, {}, {0, nan, 0, 1}},
                                             {1, {}, {}},
                                             {2, {}, {}},
                                             {-1, {}, {}}})
    Do<&Hands::CallServerConstructBuilding>(ADA, wrong.index, wrong.position, wrong.rotation, 0u);
  town.host.Run([&] { town.heroes[ADA]->SetCurrentHp(0); });
  town.Seconds(0.2);
  EXPECT_FALSE(Do<&Hands::CallServerConstructBuilding>(ADA, int16_t{0}, Vector3(), Quaternion(), 0u));
  EXPECT_TRUE(Standing().empty());
  EXPECT_EQ(town.heroes[ADA]->NonEquipItems()[0]->amount, 1);
}

TEST_F(Buildings, NeitherHoldNorLiftNorPushAnybody) {
  town.host.Run([&] {
    auto& body = town.heroes[BEN]->gameObject->AddComponent<engine::CapsuleCollider>();
    body.SetCenter({0, 0.9f, 0}), body.SetHeight(1.8f), body.SetRadius(0.35f);
    town.heroes[ADA]->NonEquipItems().Add(Some("Floor", 5));
  });
  const Vector3 ben = town.heroes[BEN]->transform->Position();
  const auto build = [&](const Vector3& where) {
    const size_t before = Standing().size();
    Do<&Hands::CallServerConstructBuilding>(ADA, int16_t{0}, ben + where, Quaternion::Euler(0, 90, 0), 0u);
    return Standing().size() > before;
  };
  for (const Vector3& wrong : {Vector3(0, 1, 0), Vector3(0.7f, 1, 0), Vector3(0, 2.2f, 0), Vector3(0, -0.3f, 0)})
    EXPECT_FALSE(build(wrong)) << wrong.x << ' ' << wrong.y;
  EXPECT_THAT(Told(ADA), testing::Each(UI_ERROR_NOT_ALLOWED));
  for (const Vector3& beside : {Vector3(0.85f, 1, 0), Vector3(0, 2.35f, 0), Vector3(0, -0.5f, 0)})
    EXPECT_TRUE(build(beside)) << beside.x << ' ' << beside.y;
}

TEST_F(Buildings, LiftWhatLiesBelowThemForAllToSee) {
  const uint32_t wood = town.host.Run([&] {
    const GameInstance& game = *GameInstance::Singleton();
    return ItemDropEntity::DropItem(game.itemDropEntityPrefab, {{0, 0, 1}, {}}, Some("Wood"), {}, 600)->ObjectId();
  });
  Build(ADA, "Floor");
  EXPECT_NEAR(town.host.manager.Find<ItemDropEntity>(wood)->transform->Position().y, 0.5f, 0.01f);
  EXPECT_NEAR(Seen<ItemDropEntity>(BEN, wood)->transform->Position().y, 0.5f, 0.01f);
}

TEST_F(Buildings, AreNotBuiltWhereTheGroundIsKeptFree) {
  town.host.Run([&] {
    GameObject& square = engine::CreateObject("Square");
    square.transform.SetPosition({0, 0, 4});
    square.AddComponent<NoConstructionArea>();
    auto& box = square.AddComponent<engine::BoxCollider>();
    box.SetSize({20, 20, 2}), box.SetTrigger(true);
    town.heroes[ADA]->NonEquipItems().Add(Some("Floor", 3));
  });
  for (const float z : {4.0f, 2.6f, 2.4f})  // inside, half inside, beside the area
    Do<&Hands::CallServerConstructBuilding>(ADA, int16_t{0}, Vector3(0, 0, z), Quaternion(), 0u);
  EXPECT_EQ(Standing().size(), 1u);
  EXPECT_THAT(Told(ADA), ElementsAre(UI_ERROR_NOT_ALLOWED, UI_ERROR_NOT_ALLOWED));
  EXPECT_EQ(town.heroes[ADA]->NonEquipItems()[0]->amount, 2);
}

// Only a socket may tilt a building. Elsewhere players could bury walls in a slope, unseen and out of reach, and block
// the ways above.
TEST_F(Buildings, StandUprightOrAsTheirSocketDoes) {
  const Vector3 place{0, 0, 4};
  const Quaternion tilted = Quaternion::Euler(20, 0, 0);
  town.host.Run([&] { town.heroes[ADA]->NonEquipItems().Add(Some("Wall", 2)); });
  const auto build = [&](const Quaternion& rotation) {
    const size_t before = Standing().size();
    Do<&Hands::CallServerConstructBuilding>(ADA, int16_t{0}, place, rotation, 0u);
    return Standing().size() > before;
  };
  EXPECT_FALSE(build(tilted));
  EXPECT_FALSE(build(Quaternion::Euler(180, 0, 0)));
  EXPECT_THAT(Told(ADA), ElementsAre(UI_ERROR_NOT_ALLOWED, UI_ERROR_NOT_ALLOWED));
  town.host.Run([&] {
    GameObject& socket = engine::CreateObject("Socket");
    socket.transform.SetPose(place, tilted);
    socket.AddComponent<BuildingArea>();
    socket.AddComponent<engine::SphereCollider>().SetTrigger(true);
  });
  EXPECT_TRUE(build(tilted));
}

// A floor may lean a little in another floor's socket, but chains of them can't lean more and more.
TEST_F(Buildings, DoNotLeanMoreAndMore) {
  const Vector3 place{0, 0, 4};
  town.host.Run([&] { town.heroes[ADA]->NonEquipItems().Add(Some("Floor", 3)); });
  uint32_t last = 0;
  for (const float tilt : {7.0f, 14.0f, 21.0f}) {
    const size_t before = Standing().size();
    Do<&Hands::CallServerConstructBuilding>(ADA, int16_t{0}, place, Quaternion::Euler(tilt, 40, 0), last);
    if (Standing().size() == before) break;
    BuildingEntity& floor = *Standing().back();
    EXPECT_GT(floor.transform->Up().y, 0.9999f) << tilt;
    EXPECT_NEAR(floor.transform->EulerAngles().y, 40, 0.5f);
    last = floor.ObjectId();
    town.host.Run([&] { engine::CreateObject("Socket", floor.gameObject).AddComponent<BuildingArea>(); });
  }
  EXPECT_EQ(Standing().size(), 1u);
}

// Checking whether something may be built must be quick wherever much stands: players could repeat it all the time.
TEST_F(Buildings, AreAskedForAtNoCostToOthers) {
  town.host.Run([&] {
    GameObject& square = engine::CreateObject("Square");
    square.AddComponent<NoConstructionArea>();
    square.AddComponent<engine::SphereCollider>().SetTrigger(true);
    for (int i = 0; i < 50'000; ++i)
      engine::CreateObject("Plank").AddComponent<engine::SphereCollider>().SetEnabled(false);
    town.heroes[ADA]->NonEquipItems().Add(Some("Floor"));
  });
  town.Seconds(0.2);
  const auto ask = [&] {
    town.At(ADA, [&] {
      Hands& hands = Seen<Town::Hero>(ADA, town.heroes[ADA]->ObjectId())->Building();
      for (int i = 0; i < 50; ++i) hands.CallServerConstructBuilding(0, {}, {}, 0);
    });
    town.Seconds(0.2);
  };
  EXPECT_TRUE(StaysBelow(0.2, [&] { return SecondsOf(ask); }));
  EXPECT_FALSE(told[ADA].empty());
}

// Only what is near the new building is searched. Among hundreds of walls a wider search would be slow, and could miss
// the one in the way.
TEST_F(Buildings, AreNotBuiltIntoEachOtherInATown) {
  town.host.Run([&] {
    for (int i = 0; i < 2000; ++i) {
      GameObject& beam = engine::CreateObject("Beam");
      beam.layer = GameInstance::Singleton()->buildingLayer;
      beam.transform.SetPosition(town.heroes[ADA]->transform->Position() +
                                 Quaternion::Euler(0, static_cast<float>(i), 0) * Vector3{0, 0, 7});
      beam.AddComponent<engine::SphereCollider>();
    }
  });
  const Vector3 place = Build(ADA, "Floor").transform->Position();
  town.host.Run([&] { town.heroes[ADA]->NonEquipItems().Add(Some("Wall")); });
  Do<&Hands::CallServerConstructBuilding>(ADA, int16_t{0}, place, Quaternion(), 0u);
  EXPECT_EQ(Standing().size(), 1u);
  EXPECT_THAT(Told(ADA), ElementsAre(UI_ERROR_NOT_ALLOWED));
}

TEST_F(Buildings, AreNotBuiltIntoEachOther) {
  const uint32_t floor = Build(ADA, "Floor", {0, 0, 2}).ObjectId();
  town.host.Run([&] { town.heroes[ADA]->NonEquipItems().Add(Some("Wall", 4)); });
  town.Seconds(0.2);
  told = {};
  const auto build = [&](float z, uint32_t parent) {
    Do<&Hands::CallServerConstructBuilding>(ADA, int16_t{0}, Vector3(0, 0, z), Quaternion::Euler(0, 45, 0), parent);
    return Standing().size();
  };
  EXPECT_EQ(build(2.2f, 0), 1u);
  EXPECT_THAT(told[ADA], ElementsAre(UI_ERROR_NOT_ALLOWED));
  EXPECT_EQ(build(2.2f, floor), 2u) << "into what carries it";
  EXPECT_EQ(build(2.3f, floor), 2u);
  EXPECT_EQ(build(3.3f, 0), 3u);

  const uint32_t chest = Build(ADA, "Chest", {-2, 0, 2}).ObjectId();
  town.host.Run([&] { town.heroes[BEN]->NonEquipItems().Add(Some("Wall")); });
  Do<&Hands::CallServerConstructBuilding>(BEN, int16_t{0}, Vector3(-2, 0, 2.2f), Quaternion(), chest);
  EXPECT_EQ(Standing().size(), 4u) << "it carries nothing of his";
}

// In the flat world, heights and tilted rotations that a changed program sends don't help a building past an obstacle.
TEST(FlatBuildings, AreNotBuiltAboveOrBehindAnythingEither) {
  Town town({{"Ada", 0}, {"Ben", 2}}, [] {
    GameInstance::Singleton()->dimensionType = DimensionType::Dimension2D;
    MakeWorld();
  });
  const auto standing = [] { return GameInstance::ServerBuildingHandlers()->GetBuildings().size(); };
  town.host.Run([&] {
    for (Town::Hero* hero : town.heroes) {
      LetLive(*hero);
      hero->gameObject->AddComponent<engine::CircleCollider2D>().SetRadius(0.3f);
    }
    GameObject& square = engine::CreateObject("Square");
    square.transform.SetPosition({-2, 0, 0});
    square.AddComponent<NoConstructionArea>();
    square.AddComponent<engine::BoxCollider2D>().SetTrigger(true);
    town.heroes[0]->NonEquipItems().Add(Some("Floor", 10));
  });
  town.Seconds(0.2);
  const auto build = [&](const Vector3& where, const Quaternion& turn = {}) {
    const size_t before = town.host.Run(standing);
    town.At(0, [&] {
      const auto* ada = town.clients[0]->manager.Find<Town::Hero>(town.heroes[0]->ObjectId());
      ada->Building().CallServerConstructBuilding(0, where, turn, 0);
    });
    town.Seconds(0.2);
    return town.host.Run(standing) > before;
  };
  EXPECT_TRUE(build({0, 2, 0}));
  for (const float z : {0.0f, 2.0f})
    for (const Vector2& wrong : {Vector2(2, 0), Vector2(-2, 0), Vector2(0, 2.1f)})  // Ben, no-building area, floor
      EXPECT_FALSE(build({wrong.x, wrong.y, z})) << wrong.x << ' ' << wrong.y << ' ' << z;
  EXPECT_FALSE(build({-2, 0.9f, 0}, Quaternion::Euler(90, 0, 0)));
  EXPECT_TRUE(build({0, -2, 1}, Quaternion::Euler(0, 0, 90)));
}

TEST_F(Buildings, APasswordCantBeFoundByTrying) {
  auto& door = Build<DoorEntity>(ADA, "Door");
  const auto opens = [&](const char* password) {
    Do<&Hands::CallServerOpenDoor>(BEN, door.ObjectId(), std::string(password));
    return door.IsOpen();
  };
  Do<&Hands::CallServerSetBuildingPassword>(ADA, door.ObjectId(), std::string("Moon"));
  Do<&Hands::CallServerSetBuildingPassword>(ADA, door.ObjectId(), std::string(1000, 'x'));  // ignored: too long
  for (int guess = 0; guess < 10; ++guess) EXPECT_FALSE(opens("Moo"));
  told[BEN].clear();
  EXPECT_FALSE(opens("Moon")) << "he has to wait";
  EXPECT_EQ(told[BEN], std::vector{UITextKeys::UI_ERROR_TOO_MANY_TRIES});
  for (int guess = 0; guess < 20; ++guess) Do<&Hands::CallServerOpenDoor>(ADA, door.ObjectId(), std::string("Moo"));
  Do<&Hands::CallServerOpenDoor>(ADA, door.ObjectId(), std::string("Moon"));
  EXPECT_TRUE(door.IsOpen()) << "its builder needn't";
  Do<&Hands::CallServerCloseDoor>(ADA, door.ObjectId());
  town.host.app.Step(601);
  EXPECT_TRUE(opens("Moon"));
}

TEST_F(Buildings, ADoorAsksForItsPassword) {
  auto& door = Build<DoorEntity>(ADA, "Door");
  const uint32_t id = door.ObjectId();
  std::string seen;
  town.At(BEN, [&] {
    auto& his = *Seen<DoorEntity>(BEN, id);
    his.onOpen.Add(nullptr, [&] { seen += "open "; });
    his.onClose.Add(nullptr, [&] { seen += "close "; });
  });
  const auto opens = [&](size_t who, const char* password) {
    Do<&Hands::CallServerCloseDoor>(who, id);
    Do<&Hands::CallServerOpenDoor>(who, id, std::string(password));
    return door.IsOpen();
  };
  EXPECT_TRUE(opens(BEN, ""));
  EXPECT_EQ(seen, "open ");

  Do<&Hands::CallServerLockBuilding>(BEN, id);
  EXPECT_FALSE(door.IsLocked()) << "it isn't his";
  Do<&Hands::CallServerLockBuilding>(ADA, id);
  EXPECT_FALSE(opens(ADA, "")) << "without a password it stays shut for all";
  Do<&Hands::CallServerSetBuildingPassword>(ADA, id, std::string("Moon"));
  EXPECT_FALSE(opens(BEN, "moon"));
  EXPECT_FALSE(opens(ADA, ""));
  EXPECT_TRUE(opens(BEN, "Moon"));
  Do<&Hands::CallServerUnlockBuilding>(ADA, id);
  EXPECT_TRUE(opens(BEN, ""));
  Do<&Hands::CallServerLockBuilding>(ADA, id);
  EXPECT_FALSE(opens(BEN, ""));
  for (int i = 0; i < 12; ++i) EXPECT_TRUE(opens(BEN, "Moon")) << "it keeps its password, and lets him in each time";
  EXPECT_EQ(Seen<DoorEntity>(BEN, id)->LockPassword(), "") << "nobody is told";

  Do<&Hands::CallServerDestroyBuilding>(BEN, id);
  EXPECT_FALSE(door.IsDestroyed());
  Do<&Hands::CallServerDestroyBuilding>(ADA, id);
  EXPECT_TRUE(door.IsDestroyed());
}

TEST_F(Buildings, ADoorLetsPeoplePassAndItsBellNeverStopsThem) {
  town.host.Run([&] {
    auto& door = engine::CreateObject("Door").AddComponent<DoorEntity>();
    auto& leaf = engine::CreateObject("Leaf", door.gameObject).AddComponent<engine::BoxCollider>();
    auto& bell = engine::CreateObject("Bell", door.gameObject).AddComponent<engine::BoxCollider>();
    bell.SetTrigger(true);
    door.SetIsOpen(true);
    town.host.manager.Spawn(door.Identity());
    for (const bool isOpen : {true, false, true, false}) {
      door.SetIsOpen(isOpen);
      EXPECT_EQ(leaf.IsTrigger(), isOpen);
      EXPECT_TRUE(bell.IsTrigger());
    }
  });
}

TEST_F(Buildings, AreLockedAgainHoweverMuchTheirBuilderHasDone) {
  const auto& door = Build<DoorEntity>(ADA, "Door");
  Do<&Hands::CallServerLockBuilding>(ADA, door.ObjectId());
  town.host.Run([&] {
    while (TryAcquire(*town.heroes[ADA], Limit::Act)) {
    }
    Refund(*town.heroes[ADA], Limit::Act);
  });
  town.At(ADA, [&] {  // as whoever goes in does
    Hands& hands = Seen<Town::Hero>(ADA, town.heroes[ADA]->ObjectId())->Building();
    hands.CallServerUnlockBuilding(door.ObjectId());
    hands.CallServerLockBuilding(door.ObjectId());
  });
  town.Seconds(0.2);
  EXPECT_TRUE(door.IsLocked());
}

TEST_F(Buildings, AChestStandsOpenWhileItsOwnerLooksIntoIt) {
  auto& chest = Build<StorageEntity>(ADA, "Chest");
  const auto looks = [&](size_t who) {
    town.host.Run([&] {
      GameInstance::ServerStorageHandlers()->OpenStorage(town.heroes[who]->ConnectionId(), *town.heroes[who],
                                                         chest.StorageId());
    });
    town.Seconds(0.2);
    return Seen<StorageEntity>(BEN, chest.ObjectId())->IsOpen();
  };
  EXPECT_FALSE(looks(BEN));
  EXPECT_THAT(Told(BEN), ElementsAre(UI_ERROR_CANNOT_ACCESS_STORAGE));
  EXPECT_TRUE(looks(ADA));
  town.host.Run([&] { GameInstance::ServerStorageHandlers()->CloseStorage(town.heroes[ADA]->ConnectionId()); });
  town.Seconds(0.2);
  EXPECT_FALSE(Seen<StorageEntity>(BEN, chest.ObjectId())->IsOpen());
}

// Whoever knows the password can open the chest, but only its builder owns what is in it.
TEST_F(Buildings, AChestOpensForWhoKnowsItsPassword) {
  auto& chest = Build<StorageEntity>(ADA, "Chest");
  const uint32_t id = chest.ObjectId();
  town.host.Run([&] {
    chest.lockable = true;
    GameInstance::ServerStorageHandlers()->GetStorageItems(chest.StorageId()).Add(Some("Meat", 3));
  });
  const auto opens = [&](const char* password) {
    town.At(BEN, [&] { GameInstance::PlayingCharacterEntity()->CallServerOpenStorage(id, password); });
    town.Seconds(0.2);
    const bool isOpen = chest.IsOpen();
    town.host.Run([&] { GameInstance::ServerStorageHandlers()->CloseStorage(town.heroes[BEN]->ConnectionId()); });
    town.Seconds(0.1);
    return isOpen;
  };
  EXPECT_FALSE(opens(""));
  Do<&Hands::CallServerSetBuildingPassword>(ADA, id, std::string("Moon"));
  EXPECT_FALSE(opens("Sun"));
  EXPECT_TRUE(opens("Moon"));
  town.At(BEN, [&] { GameInstance::PlayingCharacterEntity()->CallServerOpenStorage(id, "Moon"); });
  town.Seconds(0.2);
  EXPECT_TRUE(chest.IsOpen());
  Do<&Hands::CallServerSetBuildingPassword>(ADA, id, std::string("Star"));
  town.Seconds(0.1);
  EXPECT_FALSE(chest.IsOpen()) << "or he could go on taking things";
  Do<&Hands::CallServerUnlockBuilding>(ADA, id);
  EXPECT_FALSE(opens("Star")) << "without a lock it is its builder's alone";
  Do<&Hands::CallServerLockBuilding>(ADA, id);
  town.host.Run([&] { chest.Destroy(); });
  town.Seconds(0.5);
  for (const size_t who : {ADA, BEN})
    EXPECT_EQ(town.host.Run([&] { return CharacterDataExtension::CountNonEquipItems(*town.heroes[who], Id("Meat")); }),
              who == ADA ? 3 : 0);
}

TEST_F(Buildings, AreUsedFromNearby) {
  const uint32_t id = Build(ADA, "Workbench").ObjectId();
  EXPECT_TRUE(Do<&Hands::CallServerCraftItemByWorkbench>(FAR, id, Id("Arrow")));
  EXPECT_THAT(Told(FAR), ElementsAre(UI_ERROR_CHARACTER_IS_TOO_FAR));
  Do<&Hands::CallServerCraftItemByWorkbench>(BEN, id, Id("Arrow"));
  EXPECT_THAT(Told(BEN), ElementsAre(UI_ERROR_NOT_ENOUGH_ITEMS));
  town.host.Run([&] { town.heroes[BEN]->NonEquipItems().Add(Some("Wood", 2)); });
  for (const char* item : {"Arrow", "Roast"}) Do<&Hands::CallServerCraftItemByWorkbench>(BEN, id, Id(item));
  town.host.Run([&] {
    EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(*town.heroes[BEN], Id("Arrow")), 5);
    EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(*town.heroes[BEN], Id("Wood")), 1);
  });
}

TEST_F(Buildings, FallWithWhatTheyStandOnAndLeaveWhatWasInThem) {
  BuildingEntity& floor = Build(ADA, "Floor");
  const Ref<BuildingEntity> wall = &Build(ADA, "Wall", {0, 0, 2}, floor.ObjectId());
  const Ref<StorageEntity> chest = &dynamic_cast<StorageEntity&>(Build(ADA, "Chest", {1, 0, 2}, floor.ObjectId()));
  town.Seconds(0.1);
  int fallen = 0;
  town.At(BEN, [&] { Seen<BuildingEntity>(BEN, floor.ObjectId())->onBuildingDestroy.Add(nullptr, [&] { ++fallen; }); });
  const auto hit = [&](BuildingEntity& building, float damage) {
    const EntityInfo nobody;
    building.HitBoxes()[0]->ReceiveDamage({}, nobody, {{nullptr, {damage, damage}}}, {}, 1);
  };
  town.host.Run([&] {
    hit(floor, 60);
    EXPECT_EQ(floor.CurrentHp(), 40);
    hit(floor, 60);
    floor.Destroy();
  });
  town.Seconds(1);
  EXPECT_EQ(fallen, 1);
  const GameObject& falling = *Seen<BuildingEntity>(BEN, floor.ObjectId())->gameObject;
  EXPECT_FALSE(falling.GetComponentInChildren<engine::Collider>()->IsActiveAndEnabled()) << "it is in nobody's way";
  EXPECT_EQ(OnTheGround(), (std::map<int32_t, int>{{Id("Wood"), 3}}));
  EXPECT_TRUE(wall->IsDestroyed());
  EXPECT_FALSE(chest->IsDestroyed());

  town.host.Run([&] {
    CharacterItemList& stored = GameInstance::ServerStorageHandlers()->GetStorageItems(chest->StorageId());
    GameInstance::Items().Get(Id("Roast"))->weight = 1;
    stored.Add(Some("Roast")), stored.Add(Some("Meat", 7));
    chest->droppingItems = {{GameInstance::Items().Get(Id("Arrow")), 2}};
    chest->Destroy();
  });
  const StorageId storageId = chest->StorageId();
  town.Seconds(2.5);
  EXPECT_TRUE(Standing().empty());
  EXPECT_EQ(OnTheGround(), (std::map<int32_t, int>{{Id("Wood"), 3}, {Id("Arrow"), 2}}));
  const auto has = [&](const char* item) {
    return town.host.Run([&] { return CharacterDataExtension::CountNonEquipItems(*town.heroes[ADA], Id(item)); });
  };
  EXPECT_EQ(has("Meat"), 7) << "her meat is hers, whoever has smashed her chest";
  EXPECT_EQ(has("Roast"), 0) << "nobody is loaded with more than she can run with";
  town.host.Run([&] { GameInstance::Items().Get(Id("Roast"))->weight = 0; });
  town.Seconds(6);
  EXPECT_EQ(has("Roast"), 1) << "it has waited for her";
  EXPECT_FALSE(town.host.Run([&] {
    return GameInstance::ServerStorageHandlers()->GetAllStorageItems().Has(storageId);
  })) << "a thousand chests that were torn down would be looked at with each save";
}

TEST_F(Buildings, AreSparedByTheirBuilderAndParty) {
  const BuildingEntity &own = Build(ADA, "Wall", {0, 0, 1}), &bens = Build(BEN, "Wall", {0, 0, 2.2f});
  bool isMissTold = false;
  Seen<BuildingEntity>(ADA, own.ObjectId())->onDamageMissed.Add(nullptr, [&] { isMissTold = true; });
  const DamageMap damage{{nullptr, {10, 10}}};
  DamageHitObjects touched;
  const auto strike = [&](DamageType type) {
    town.host.Run([&] {
      DamageInfo attack;
      attack.damageType = type;
      attack.hitDistance = 4, attack.hitFov = 180, attack.missileDistance = 4;
      attack.LaunchDamageEntity({.attacker = town.heroes[ADA],
                                 .damageAmounts = &damage,
                                 .aimPosition = AimPosition::CreatePosition(own.Position())},
                                touched);
    });
  };
  strike(DamageType::Melee);
  strike(DamageType::Raycast);
  EXPECT_TRUE(touched.contains({own.ObjectId(), 0})) << "its walls stop shots all the same";
  town.Seconds(0.2);
  EXPECT_FALSE(isMissTold);
  EXPECT_EQ(own.CurrentHp(), 100);
  EXPECT_EQ(bens.CurrentHp(), 90);

  constexpr int32_t PARTY = 7;
  town.host.Run([&] {
    PartyData party(PARTY, true, true, town.heroes[BEN]->Id());
    party.AddMember({.id = town.heroes[ADA]->Id()});
    GameInstance::ServerPartyHandlers()->SetParty(PARTY, party);
    town.heroes[ADA]->SetPartyId(PARTY);
  });
  strike(DamageType::Melee);
  EXPECT_EQ(bens.CurrentHp(), 90) << "they fight side by side in this house";
  town.host.Run([&] {
    GameInstance::ServerPartyHandlers()->SetParty(PARTY + 1, {PARTY + 1, true, true, town.heroes[ADA]->Id()});
    town.heroes[ADA]->SetPartyId(PARTY + 1);
  });
  strike(DamageType::Melee);
  EXPECT_EQ(bens.CurrentHp(), 80) << "its owner isn't in this party";
}

// When a chest is destroyed while its owner is somewhere else, its contents come into her bag only as far as there is
// room.
TEST_F(Buildings, WhatComesOutOfASmashedChestLeavesRoomInABag) {
  auto& chest = Build<StorageEntity>(ADA, "Chest");
  const auto taken = [&] {
    return town.host.Run([&] { return CharacterDataExtension::GetTotalItemSlot(town.heroes[ADA]->NonEquipItems()); });
  };
  town.host.Run([&] {
    GameInstance::Singleton()->inventorySystem = InventorySystem::LimitSlots;
    CharacterItemList& stored = GameInstance::ServerStorageHandlers()->GetStorageItems(chest.StorageId());
    for (int i = 0; i < 20; ++i) stored.Add(Some("Meat", 20));
    chest.Destroy();
  });
  town.Seconds(10);
  EXPECT_EQ(taken(), 6);
  town.host.Run([&] { CharacterDataExtension::DecreaseItems(*town.heroes[ADA], Id("Meat"), 40); });
  town.Seconds(6);
  EXPECT_EQ(taken(), 6) << "the rest waits";

  // She gets all of it in the end, also what is too heavy for her at once.
  int16_t meat = 0;
  town.host.Run([&] {
    GameInstance::Items().Get(Id("Meat"))->weight = 1;
    GameInstance::PlayerCharacters().Get(Id("Villager"))->stats.baseStats.weightLimit = 20;
  });
  for (int i = 0; i < 30; ++i) {
    town.host.Run([&] {
      Town::Hero& ada = *town.heroes[ADA];
      const auto had = static_cast<int16_t>(CharacterDataExtension::CountNonEquipItems(ada, Id("Meat")));
      EXPECT_TRUE(i == 0 || had <= 15) << had;
      meat = static_cast<int16_t>(meat + had);
      CharacterDataExtension::DecreaseItems(ada, Id("Meat"), had);
      CharacterDataCacheManager::MarkToMakeCaches(ada);
    });
    town.Seconds(5.1);
  }
  EXPECT_EQ(meat, 360);
}

TEST_F(Buildings, AHoardersChestsAreNobodysWhileHeIsAway) {
  auto& chest = Build<StorageEntity>(ADA, "Chest");
  town.host.Run([&] {
    chest.SetCreatorId("a hoarder");
    CharacterItemList& stored = GameInstance::ServerStorageHandlers()->GetStorageItems(chest.StorageId());
    for (int i = 0; i < 1200; ++i) stored.Add(Some("Meat", 20));
    chest.Destroy();
  });
  town.Seconds(3);
  EXPECT_TRUE(OnTheGround().empty());
}

// When a floor falls, what stands on it follows a few at a time: a thousand full chests would hold up everybody. All of
// it falls before the floor is gone: if the server stopped in between, it would stand in the air at the next start.
TEST_F(Buildings, ThatHangOnTheSameFallAFewAtATime) {
  constexpr int CHESTS = 21, IN_A_FRAME = 4;
  BuildingEntity& floor = Build(ADA, "Floor");
  std::vector<Ref<BuildingEntity>> chests;
  town.host.Run([&] {
    for (int i = 0; i < CHESTS; ++i) {
      BuildingSaveData record;
      record.id = engine::Str("chest ", i), record.parentId = floor.Id(), record.currentHp = 100;
      record.entityId = static_cast<int32_t>(engine::NameHash("Chest"));
      chests.emplace_back(dynamic_cast<BuildingEntity*>(town.host.manager.CreateBuildingEntity(record, false)));
      chests.back()->destroyWhenParentDestroyed = true;
      GameInstance::ServerStorageHandlers()->GetStorageItems({StorageType::Building, record.id}).Add(Some("Meat", 7));
    }
  });
  town.Seconds(0.1);
  town.host.Run([&] { floor.Destroy(); });
  int fallen = 0, most = 0;
  for (int frame = 0; frame < 200 && fallen < CHESTS; ++frame) {
    town.Seconds(1.0 / 60);
    const auto now =
        static_cast<int>(std::ranges::count_if(chests, [](const auto& each) { return each->IsDestroyed(); }));
    most = std::max(most, now - std::exchange(fallen, now));
  }
  EXPECT_EQ(fallen, CHESTS);
  EXPECT_TRUE(town.host.Run([&] { return GameInstance::ServerBuildingHandlers()->TryGetBuilding(floor.Id()); }));
  EXPECT_LE(most, IN_A_FRAME);
  EXPECT_EQ(OnTheGround()[Id("Meat")], 7 * CHESTS);
}

TEST_F(Buildings, ACampfireRoastsWhileItHasWood) {
  auto& fire = Build<CampFireEntity>(ADA, "Fire");
  const uint32_t id = fire.ObjectId();
  const auto holds = [&](const char* item) {
    return town.host.Run([&] {
      int amount = 0;
      for (const CharacterItemPtr& each : GameInstance::ServerStorageHandlers()->GetStorageEntityItems(&fire))
        if (!IsEmptySlot(each) && each->dataId == Id(item)) amount += each->amount;
      return amount;
    });
  };
  const auto put = [&](const char* item, int16_t amount) {
    town.host.Run(
        [&] { GameInstance::ServerStorageHandlers()->GetStorageItems(fire.StorageId()).Add(Some(item, amount)); });
  };
  std::string seen;
  town.At(ADA, [&] {
    auto& hers = *Seen<CampFireEntity>(ADA, id);
    hers.onTurnOn.Add(nullptr, [&] { seen += "on "; });
    hers.onTurnOff.Add(nullptr, [&] { seen += "off "; });
  });
  put("Wood", 1), put("Meat", 2);
  Do<&Hands::CallServerTurnOnCampFire>(BEN, id);
  EXPECT_FALSE(fire.IsTurnOn()) << "too little wood";
  EXPECT_EQ(Told(BEN), std::vector{UITextKeys::UI_ERROR_NO_FUEL});
  put("Wood", 1);
  Do<&Hands::CallServerTurnOnCampFire>(BEN, id);
  EXPECT_TRUE(Seen<CampFireEntity>(ADA, id)->IsTurnOn());
  town.Seconds(2);
  EXPECT_EQ(holds("Roast"), 1);
  Do<&Hands::CallServerTurnOffCampFire>(ADA, id);
  town.Seconds(3);
  EXPECT_EQ(holds("Roast"), 1);
  Do<&Hands::CallServerTurnOnCampFire>(ADA, id);
  town.Seconds(1.5);
  EXPECT_EQ(holds("Roast"), 1) << "it begins anew";
  EXPECT_EQ(seen, "on off on ");
  town.Seconds(1);
  EXPECT_EQ(holds("Roast"), 2);
  EXPECT_EQ(holds("Meat"), 0);
  EXPECT_TRUE(OnTheGround().empty());
}

TEST_F(Buildings, LookToLaterGuestsAsTheyWereLeft) {
  town.host.Run([&] {
    std::string seen;
    auto& door = engine::CreateObject("Door").AddComponent<DoorEntity>();
    auto& fire = engine::CreateObject("Fire").AddComponent<CampFireEntity>();
    door.onInitialOpen.Add(nullptr, [&] { seen += "open "; });
    fire.onInitialTurnOn.Add(nullptr, [&] { seen += "burning "; });
    door.SetIsOpen(true);
    fire.SetExtraData("255:0");
    town.host.manager.Spawn(door.Identity());
    town.host.manager.Spawn(fire.Identity());
    EXPECT_EQ(seen, "open burning ");
  });
}

// The campfires that a map begins with don't all check their food in the same frame.
TEST_F(Buildings, CampfiresTakeTurns) {
  constexpr int FIRES = 250, MEAT = 4;
  town.host.Run([&] {
    for (int i = 0; i < FIRES; ++i) {
      BuildingSaveData placed;
      placed.id = engine::Str("fire ", i), placed.entityId = static_cast<int32_t>(engine::NameHash("Fire"));
      placed.position = {static_cast<float>(2 * i), 0, 60}, placed.extraData = "255:0";
      CharacterItemList& stored =
          GameInstance::ServerStorageHandlers()->GetStorageItems({StorageType::Building, placed.id});
      stored.Add(Some("Wood", 20)), stored.Add(Some("Meat", MEAT));
      ASSERT_TRUE(town.host.manager.CreateBuildingEntity(placed, true));
    }
  });
  const auto roasts = [&] {
    return town.host.Run([&] {
      int count = 0;
      for (const auto& [id, items] : GameInstance::ServerStorageHandlers()->GetAllStorageItems())
        for (const CharacterItemPtr& item : items)
          if (item->dataId == Id("Roast")) count += item->amount;
      return count;
    });
  };
  int before = 0, most = 0;
  for (int frame = 0; frame < 10 * 60 && before < FIRES * MEAT; ++frame) {
    town.Seconds(1.0 / 60);
    const int now = roasts();
    most = std::max(most, now - before);
    before = now;
  }
  EXPECT_EQ(before, FIRES * MEAT);
  EXPECT_LE(most, 100);
}

// A full fire drops its roasts as one pile, not as many single pieces.
TEST_F(Buildings, WhatAFullCampfireRoastsLiesBesideItInOnePile) {
  auto& fire = Build<CampFireEntity>(ADA, "Fire");
  const auto piles = [&] {
    return town.host.Run([&] {
      std::vector<int> amounts;
      for (const ItemDropEntity* drop : town.host.app.scenes.FindAll<ItemDropEntity>())
        amounts.push_back(drop->itemDropData.Get().amount);
      std::ranges::sort(amounts);
      return amounts;
    });
  };
  town.host.Run([&] {
    GameInstance::Singleton()->itemAppearDuration = 5;
    fire.storage.slotLimit = 2;
    CharacterItemList& stored = GameInstance::ServerStorageHandlers()->GetStorageItems(fire.StorageId());
    stored.Add(Some("Wood", 20)), stored.Add(Some("Meat", 20));
    fire.TurnOn();
  });
  town.Seconds(9);
  EXPECT_EQ(piles(), std::vector{4}) << "and all of it lies as long as the last of it";
  town.host.Run([] { GameInstance::Items().Get(Id("Roast"))->maxStack = 5; });
  town.Seconds(4);
  EXPECT_EQ(piles(), (std::vector{1, 5})) << "nobody finds more than fits into one place of a bag";
}

// When a fire has burnt down, the items in it go to its builder, who may be far away. When it is destroyed, they lie
// there for everybody.
TEST_F(Buildings, WhatIsLeftInACampfireIsItsBuildersWhenItHasBurntDown) {
  const auto end = [&](const std::function<void(CampFireEntity&)>& how) {
    auto& fire = Build<CampFireEntity>(ADA, "Fire");
    town.host.Run([&] {
      fire.lifeTime = 3600, fire.SetRemainsLifeTime(3600);
      fire.canUseByEveryone = true;
      GameInstance::ServerStorageHandlers()->GetStorageItems(fire.StorageId()).Add(Some("Meat", 7));
      how(fire);
    });
    town.Seconds(3);
    return town.host.Run([&] { return CharacterDataExtension::CountNonEquipItems(*town.heroes[ADA], Id("Meat")); });
  };
  EXPECT_EQ(end([](CampFireEntity& fire) { fire.SetRemainsLifeTime(0.1f); }), 7);
  EXPECT_TRUE(OnTheGround().empty());
  EXPECT_EQ(end([](CampFireEntity& fire) { fire.Destroy(); }), 7) << "a smashed one leaves it to everybody";
  EXPECT_EQ(OnTheGround()[Id("Meat")], 7);
}

TEST_F(Buildings, ACampfireRemembersThatItBurns) {
  town.host.Run([&] {
    auto& fire = engine::CreateObject("Fire").AddComponent<CampFireEntity>();
    for (const auto& [text, after] : std::vector<std::pair<std::string, std::string>>{{"255:3.5", "255:3.5"},
                                                                                      {"abc", "255:3.5"},
                                                                                      {"0", "255:3.5"},
                                                                                      {"0:1:2", "255:3.5"},
                                                                                      {"256:7", "255:7"},
                                                                                      {"0:x", "0:7"},
                                                                                      {"1:0", "255:0"},
                                                                                      {"", "255:0"}}) {
      fire.SetExtraData(text);
      EXPECT_EQ(fire.ExtraData(), after) << text;
    }
  });
}

// ---------------------------------------------------------------- the preview

TEST_F(Buildings, APreviewShowsWhetherItFits) {
  town.host.Run([&] {
    Town::Hero &ada = *town.heroes[ADA], &ben = *town.heroes[BEN];
    const auto& prefab = *GameInstance::BuildingEntities().Get(static_cast<int32_t>(engine::NameHash("Wall")));
    BuildingEntity& wall = engine::Instantiate(prefab, {.position = Vector3(0, 0, 3)});
    wall.SetupAsBuildMode(ada);
    wall.hitSurface = true;
    auto& panel = *wall.gameObject->GetComponentInChildren<BuildingMaterial>();
    const auto fits = [&] {
      town.host.app.Seconds(0.1);
      EXPECT_EQ(panel.CurrentState(),
                wall.CanBuild() ? BuildingMaterial::State::CanBuild : BuildingMaterial::State::CannotBuild);
      return wall.CanBuild();
    };
    EXPECT_TRUE(fits());
    wall.SetPosition({0, 0, 5.1f});
    EXPECT_FALSE(fits()) << "too far";
    wall.SetPosition({1, 0, 0});
    ben.gameObject->AddComponent<engine::SphereCollider>();
    EXPECT_FALSE(fits()) << "Ben stands there";
    wall.SetPosition({0, 0, 3});
    EXPECT_TRUE(fits());

    // Another wall: the new one may stand beside it, but not in it.
    BuildingSaveData record;
    record.id = "other", record.entityId = prefab.EntityId(), record.currentHp = 1, record.creatorId = "hero1";
    record.position = {1, 0, 3};
    auto& other = dynamic_cast<BuildingEntity&>(*town.host.manager.CreateBuildingEntity(record, true));
    EXPECT_TRUE(fits()) << "only their faces touch";
    wall.SetPosition({0.5f, 0, 3});
    EXPECT_FALSE(fits());

    // A socket takes only buildings of its type, and only of the player who owns its building.
    GameObject& socket = engine::CreateObject("Socket", other.gameObject);
    socket.transform.SetLocalPosition({0.2f, 0, 0});
    auto& area = socket.AddComponent<BuildingArea>();
    area.buildingType = "Wall", area.snapBuildingObject = area.allowRotateInSocket = true;
    wall.buildingArea = &area, wall.buildYRotation = 90;
    EXPECT_EQ(area.GetEntityObjectId(), other.ObjectId());
    EXPECT_FALSE(fits());
    wall.buildingTypes = {"Wall"};
    EXPECT_FALSE(fits()) << "it is Ben's";
    other.SetCreatorId(ada.Id());
    EXPECT_TRUE(fits());
    EXPECT_NEAR(wall.Position().x, 1.2f, 1e-4f);
    EXPECT_NEAR(wall.Rotation().EulerAngles().y, 90, 0.1f);

    wall.buildingArea = nullptr;
    EXPECT_FALSE(fits());
    engine::DestroyNow(*other.gameObject);
    EXPECT_TRUE(fits());
    GameObject& holy = engine::CreateObject("Holy ground");
    holy.AddComponent<engine::BoxCollider>().SetSize({9, 9, 9});
    holy.AddComponent<NoConstructionArea>();
    EXPECT_FALSE(fits());
  });
}

// Sockets are switched off except for the player who is building: a village can have tens of thousands.
TEST_F(Buildings, OnlyWhoBuildsHasSockets) {
  BuildingEntity &floor = Build(ADA, "Floor"), &bens = Build(BEN, "Floor");
  town.host.Run([&] {
    const auto add = [](const BuildingEntity& carrier) -> const engine::Collider& {
      GameObject& socket = engine::CreateObject("For Wall", carrier.gameObject);
      socket.AddComponent<engine::SphereCollider>();
      const auto& collider = socket.AddComponent<engine::SphereCollider>();  // that for stairs has two
      socket.AddComponent<BuildingArea>();
      return collider;
    };
    const engine::Collider &before = add(floor), &ofBen = add(bens);
    EXPECT_FALSE(before.IsActiveAndEnabled());
    const auto aim = [&]() -> GameObject& {
      auto& preview = engine::Instantiate(
          *GameInstance::BuildingEntities().Get(static_cast<int32_t>(engine::NameHash("Wall"))), {});
      preview.SetupAsBuildMode(*town.heroes[ADA]);
      return *preview.gameObject;
    };
    GameObject &wall = aim(), &next = aim();  // she chooses something else to build
    EXPECT_FALSE(ofBen.IsActiveAndEnabled()) << "10,000 floors of others took half a second each time";
    const engine::Collider &meanwhile = add(floor), &ofBenMeanwhile = add(bens);
    auto& laid = engine::CreateObject("Floor").AddComponent<BuildingEntity>();
    const engine::Collider& fromTheNetwork = add(laid);
    laid.SetCreatorId(town.heroes[ADA]->Id());  // which comes after its parts
    town.host.app.Frames(2);
    EXPECT_TRUE(fromTheNetwork.IsActiveAndEnabled());
    EXPECT_FALSE(ofBenMeanwhile.IsActiveAndEnabled());
    engine::DestroyNow(wall);
    EXPECT_TRUE(before.IsActiveAndEnabled());
    EXPECT_TRUE(meanwhile.IsActiveAndEnabled());
    engine::DestroyNow(next);
    EXPECT_FALSE(before.IsActiveAndEnabled());
    EXPECT_FALSE(meanwhile.IsActiveAndEnabled());
  });
}

// And so is its preview, which has to notice what is in its way.
TEST_F(Buildings, ABlockThatIsASocketItselfIsStillSolid) {
  town.host.Run([&] {
    GameObject& block = engine::CreateObject("Block");
    const auto& box = block.AddComponent<engine::BoxCollider>();
    auto& building = block.AddComponent<BuildingEntity>();
    block.AddComponent<BuildingArea>();
    town.host.app.Frames(2);
    EXPECT_TRUE(box.IsActiveAndEnabled());
    BuildingEntity& preview = engine::Instantiate(building, {});
    preview.SetupAsBuildMode(*town.heroes[ADA]);
    town.host.app.Frames(2);
    EXPECT_TRUE(box.IsActiveAndEnabled());
    EXPECT_TRUE(preview.gameObject->GetComponent<engine::BoxCollider>()->IsActiveAndEnabled());
  });
}

// On a full map each address may still build a house. Coming back with other accounts doesn't give it more than a
// household of four.
TEST_F(Buildings, OnAFullMapEverybodyHasRoomForAHouse) {
  constexpr int FULL = 2000, HOUSE = 100, MAX_HOUSES = 3, HOUSEHOLD = 4;
  struct Case {
    const char* name;
    int32_t maxBuildings;
    int own, neighbours, others;
    bool mayBuild;
  } const cases[] = {
      {"an empty map", 1000, 999, 0, 0, true},
      {"it has room for a thousand of each", 1000, 1000, 0, 0, false},
      {"a full map has room for a house", 1000, HOUSE - 1, 0, FULL, true},
      {"and no more", 1000, HOUSE, 0, FULL, false},
      {"some share an address", MAX_HOUSES, 0, HOUSEHOLD * MAX_HOUSES - 1, 0, true},
      {"too many do", MAX_HOUSES, 0, HOUSEHOLD * MAX_HOUSES, 0, false},
      {"nearly four times full", 1000, 0, 0, 4 * FULL - 1, true},
      {"four times full", 1000, 0, 0, 4 * FULL, false},
  };
  BuildingEntity *own = &Build(ADA, "Floor"), *neighbours = &Build(BEN, "Floor", {0, 0, 4}),
                 *others = &Build(FAR, "Floor");
  town.host.Run([&] {
    neighbours->builtFrom = town.host.manager.server.FindOutbox(town.heroes[ADA]->ConnectionId())->address;
    own->builtFrom = others->builtFrom = "elsewhere";
    GameInstance::ServerBuildingHandlers()->ClearBuildings();
  });
  for (const Case& each : cases) {
    town.host.Run([&] {
      IServerBuildingHandlers& standing = *GameInstance::ServerBuildingHandlers();
      for (const auto& [building, count] :
           {std::pair(own, each.own), {neighbours, each.neighbours}, {others, each.others}})
        for (int i = 0; i < count; ++i) standing.AddBuilding(engine::Str(building->ObjectId(), ' ', i), *building);
      town.heroes[ADA]->Building().maxBuildings = each.maxBuildings;
      town.heroes[ADA]->Building().buildingsOfFullMap = FULL;
      town.heroes[ADA]->NonEquipItems().Assign({Some("Tent")});
    });
    town.Seconds(0.1);
    const size_t before = Standing().size();
    Do<&Hands::CallServerConstructBuilding>(ADA, int16_t{0}, town.heroes[ADA]->transform->Position() + Vector3{3, 0, 1},
                                            Quaternion(), 0u);
    EXPECT_EQ(Standing().size() > before, each.mayBuild) << each.name;
    town.host.Run([&] {
      if (Standing().size() > before) Standing().back()->NetworkDestroy();
      GameInstance::ServerBuildingHandlers()->ClearBuildings();
    });
  }
}

// Destroying many buildings in one frame must not take a pass over all buildings for each.
TEST_F(Buildings, ThatFallTogetherHoldUpNobody) {
  BuildingEntity& floor = Build(ADA, "Floor");
  town.host.Run([&] {
    IServerBuildingHandlers& standing = *GameInstance::ServerBuildingHandlers();
    const int32_t before = standing.BuildingsCount();
    const auto id = [](int i) { return engine::Str("floor ", i); };
    for (int i = 0; i < 10'000; ++i) standing.AddBuilding(id(i), floor);
    int gone = 0;
    const auto remove300 = [&] {
      for (int i = 0; i < 300; ++i) EXPECT_TRUE(standing.RemoveBuilding(id(gone++)));
    };
    EXPECT_TRUE(StaysBelow(0.1, [&] { return SecondsOf(remove300); }));
    EXPECT_EQ(standing.BuildingsCount(), before + 10'000 - gone);
    EXPECT_FALSE(standing.TryGetBuilding(id(0)));
    EXPECT_FALSE(standing.RemoveBuilding(id(0)));
    EXPECT_TRUE(standing.AddBuilding(id(0), floor));
    EXPECT_EQ(standing.TryGetBuilding(id(0)), &floor);
    for (int i = 0; i < 10'000; ++i) standing.RemoveBuilding(id(i));
  });
}

TEST_F(Buildings, OneAloneDoesNotFillTheMap) {
  town.host.Run([&] {
    for (Town::Hero* hero : town.heroes) hero->Building().maxBuildings = 2;
  });
  Build(ADA, "Floor");
  Build(ADA, "Floor", {0, 0, 2});
  town.host.Run([&] { town.heroes[ADA]->NonEquipItems().Add(Some("Floor")); });
  town.Seconds(0.2);
  const Vector3 beside = town.heroes[ADA]->transform->Position() + Vector3{0, 0, 3};
  told = {};
  Do<&Hands::CallServerConstructBuilding>(ADA, int16_t{0}, beside, Quaternion(), 0u);
  EXPECT_EQ(Standing().size(), 2u);
  EXPECT_THAT(told[ADA], ElementsAre(UI_ERROR_NOT_ALLOWED));
  EXPECT_EQ(town.heroes[ADA]->NonEquipItems().Count(), 1) << "it stays in the bag";
  Build(BEN, "Floor");
}
