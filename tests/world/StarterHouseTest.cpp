// Builds a whole house of the starter game, with all parts and furniture as close together as they fit. Whatever the
// preview allows, the server must allow as well.
#include "character/BaseGameplayRule.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/BaseItem.h"
#include "gamedata/IItem.h"
#include "gamedata/PlayerCharacter.h"
#include "net/server/ServerUsers.h"
#include "tests/gamedata/StarterGame.h"
#include "tests/kit/TestGame.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/DoorEntity.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/objects/ItemDropEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

class StarterHouse : public testing::Test {
 protected:
  void SetUp() override {
    GameObject& ground = engine::CreateObject("Ground");
    ground.transform.SetPosition({0, -1, 0});
    ground.AddComponent<engine::BoxCollider>().SetSize({50, 2, 50});
    engine::NetworkObject& made = *Host().Instantiate(engine::NameHash("entities/heroes/ValefolkMale"), {});
    builder = made.gameObject->GetComponent<BasePlayerCharacterEntity>();
    builder->SetId("Rowan");
    builder->SetDataId(game.Find<PlayerCharacter>("data/classes/Warrior").DataId());
    Host().Spawn(made, Host().ClientConnectionId());
    builder->SetCurrentHp(builder->MaxHp());
    builder->ActiveMovement()->SetEnabled(false);  // stays above the house
  }

  static size_t Standing() { return GameInstance::ServerBuildingHandlers()->GetBuildings().size(); }

  // Builds a part in a socket at this place, or else on what is below.
  void Build(const std::string& part, const Vector3& place) { EXPECT_TRUE(TryToBuild(part, place)); }
  bool TryToBuild(const std::string& part, const Vector3& place) {
    SCOPED_TRACE(engine::Str(part, " at ", place.x, ' ', place.y, ' ', place.z));
    builder->transform->SetPosition(place + Vector3{0, 4.5f, 0});
    CharacterItemList& carried = builder->NonEquipItems();
    carried.Add(CharacterItem::Create(game.Find<BaseItem>("data/items/" + part), 1, 1));
    const int item = carried.Count() - 1;
    BuildingEntity& preview =
        engine::Instantiate(*carried[item]->GetBuildingItem()->BuildingEntity(), {.position = place});
    preview.SetupAsBuildMode(*builder);
    preview.hitSurface = true;
    for (BuildingArea* area : game.scenes.FindAll<BuildingArea>())
      if (Distance(area->transform->Position(), place) < 0.1f && !area->gameObject->IsChildOf(*preview.gameObject) &&
          std::ranges::count(preview.buildingTypes, area->buildingType) > 0)
        preview.buildingArea = area;
    game.Seconds(0.1);
    const bool isAllowed = preview.CanBuild();
    const size_t before = Standing();
    builder->Building().CallServerConstructBuilding(
        static_cast<int16_t>(item), preview.Position(), preview.Rotation(),
        preview.buildingArea ? preview.buildingArea->GetEntityObjectId() : 0);
    engine::DestroyNow(*preview.gameObject);
    game.Seconds(0.1);
    EXPECT_EQ(Standing(), before + isAllowed);
    return isAllowed;
  }

  StarterGame game;
  BasePlayerCharacterEntity* builder = nullptr;
};

}  // namespace

TEST_F(StarterHouse, FitsTogether) {
  const struct {
    const char* part;
    std::vector<Vector3> places;
  } PLAN[] = {
      {"Floor", {{0, 0, 0}, {3, 0, 0}, {0, 0, 3}, {3, 0, 3}}},
      {"Wall", {{-1.5f, 0, 0}, {-1.5f, 0, 3}, {0, 0, 4.5f}, {3, 0, 4.5f}, {4.5f, 0, 3}}},
      {"Window", {{3, 0, -1.5f}, {4.5f, 0, 0}}},
      {"Doorway", {{0, 0, -1.5f}, {1.5f, 0, 0}}},
      {"Door", {{-0.54f, 0, -1.5f}}},
      {"Stairs", {{3, 0, 3}}},
      {"Wall", {{1.5f, 0, 3}}},
      {"Chest", {{-0.9f, 0, 4}, {-0.9f, 0, 3.4f}}},
      {"Workbench", {{0.5f, 0, 4}}},
      {"CampfireKit", {{3, 0, 0}}},
      {"Floor", {{0, 3, 0}, {3, 3, 0}, {0, 3, 3}}},
      {"Wall", {{0, 3, -1.5f}, {-1.5f, 3, 0}, {-1.5f, 3, 3}, {1.5f, 3, 0}}},
      {"Window", {{4.5f, 3, 3}, {3, 3, 4.5f}}},
      {"Chest", {{0, 3, -1}}},
      {"Roof", {{0, 6, 0}, {3, 6, 0}, {0, 6, 3}, {3, 6, 3}}},
  };
  for (const auto& [part, places] : PLAN)
    for (const Vector3& place : places) Build(part, place);

  // The door opens from both sides, chests only from the room that they stand in.
  const auto find = [](const std::string& title, float storey) -> BuildingEntity& {
    for (BuildingEntity* each : GameInstance::ServerBuildingHandlers()->GetBuildings())
      if (each->gameObject->name == title && std::abs(each->Position().y - storey) < 1) return *each;
    throw std::runtime_error("there is no " + title);
  };
  const auto reaches = [&](const char* title, const Vector3& from, float storey = 0) {
    builder->transform->SetPosition(from);
    game.Frames(2);
    return GameInstance::Singleton()->gameplayRule->CanInteractEntity(*builder, find(title, storey).ObjectId());
  };
  for (const float z : {-3.0f, -2.2f, -0.8f, 0.0f})
    for (const float x : {-1.0f, -0.5f, 0.0f, 0.5f, 1.0f}) EXPECT_TRUE(reaches("Door", {x, 0, z})) << x << ' ' << z;
  EXPECT_TRUE(reaches("Doorway", {0, 0, -3})) << "its door is shut";
  EXPECT_TRUE(reaches("Chest", {0.5f, 0, 2.5f}));
  EXPECT_FALSE(reaches("Chest", {-2.5f, 0, 4}));
  find("Chest", 3).SetParentId(find("Floor", 3).Id());  // as when it was placed by hand
  EXPECT_TRUE(reaches("Chest", {0.5f, 3.1f, 0.5f}, 3));
  EXPECT_FALSE(reaches("Chest", {0, 0, 0}, 3)) << "through the ceiling";
}

TEST_F(StarterHouse, ItsStairsLeadToTheUpperFloor) {
  for (const float z : {0.0f, 3.0f, -3.0f}) Build("Floor", {0, 0, z});
  Build("Stairs", {});
  for (const float z : {3.0f, -3.0f}) Build("Floor", {0, 3, z});
  builder->transform->SetPosition({0, 0.1f, 3});
  builder->ActiveMovement()->SetEnabled(true);
  for (int i = 0; i < 20; ++i) {
    builder->KeyMovement({0, 0, -1}, MovementState::Forward);
    game.Seconds(0.1);
  }
  EXPECT_NEAR(builder->transform->Position().y, 3, 0.1f);
  EXPECT_LT(builder->transform->Position().z, -1.5f);
}

// Only one flight of stairs fits into a place. Hundreds would make each step on them slow for everybody.
TEST_F(StarterHouse, HasOneFlightOfStairsInAPlace) {
  Build("Stairs", {});
  CharacterItemList& carried = builder->NonEquipItems();
  carried.Add(CharacterItem::Create(game.Find<BaseItem>("data/items/Stairs"), 1, 1));
  const auto item = static_cast<int16_t>(carried.Count() - 1);
  for (const float turned : {0.0f, 90.0f, 180.0f})
    for (const Vector3& place : {Vector3(), Vector3(0.5f, 0, 0), Vector3(0, 1, 0), Vector3(0, 0, -1)}) {
      builder->transform->SetPosition(place + Vector3{0, 4.5f, 0});
      builder->Building().CallServerConstructBuilding(item, place, Quaternion::Euler(0, turned, 0), 0);
      game.Seconds(0.1);
      EXPECT_EQ(Standing(), 1) << turned << ": " << place.x << ' ' << place.y << ' ' << place.z;
    }
  for (const Vector3& place : {Vector3(3, 0, 0), Vector3(0, 3, 0), Vector3(0, 3, -3)}) Build("Stairs", place);
}

TEST_F(StarterHouse, HasOneDoorInADoorway) {
  Build("Floor", {});
  Build("Doorway", {0, 0, -1.5f});
  Build("Door", {-0.54f, 0, -1.5f});
  for (BuildingEntity* each : GameInstance::ServerBuildingHandlers()->GetBuildings())
    if (auto* door = engine::Cast<DoorEntity>(each)) door->SetIsOpen(true);
  game.Seconds(1);
  EXPECT_FALSE(TryToBuild("Door", {-0.54f, 0, -1.5f}));
}

TEST_F(StarterHouse, HasNoRoofInAnUpperRoom) {
  for (const Vector3& place : {Vector3(), Vector3(3, 0, 0), Vector3(0, 3, 0)}) Build("Floor", place);
  EXPECT_FALSE(TryToBuild("Roof", {0, 3, 0})) << "the upper floor is there";
  Build("Roof", {3, 3, 0});
  EXPECT_FALSE(TryToBuild("Floor", {3, 3, 0})) << "the roof is there";
}

TEST_F(StarterHouse, HasARoofBesideAnUpperDoor) {
  for (const Vector3& place : {Vector3(), Vector3(-3, 0, 0), Vector3(0, 3, 0)}) Build("Floor", place);
  Build("Doorway", {-1.5f, 3, 0});
  const auto areas = game.scenes.FindAll<BuildingArea>();
  const auto hinge = std::ranges::find(areas, "Door", &BuildingArea::buildingType);
  ASSERT_NE(hinge, areas.end());
  Build("Door", (*hinge)->transform->Position());
  Build("Roof", {-3, 3, 0});
}

TEST_F(StarterHouse, LeavesNothingInTheAir) {
  for (const float x : {0.0f, 3.0f}) Build("Floor", {x, 0, 0});
  Build("Wall", {-1.5f, 0, 0});
  Build("Stairs", {});
  Build("Workbench", {3, 0, 0});
  Build("Floor", {3, 3, 0});
  Build("Wall", {4.5f, 3, 0});
  Build("Chest", {3, 3.05f, 0});
  const auto tearDown = [&](const Vector3& place) {
    for (BuildingEntity* each : GameInstance::ServerBuildingHandlers()->GetBuildings())
      if (each->Title() == "Wooden Floor" && Distance(each->transform->Position(), place) < 0.1f) each->Destroy();
    game.Seconds(12);
    return Standing();
  };
  EXPECT_EQ(tearDown({0, 0, 0}), 5) << "the floor beside it stays, with all that it carries";
  EXPECT_EQ(tearDown({3, 0, 0}), 0);
  const auto left = game.scenes.FindAll<ItemDropEntity>();
  EXPECT_FALSE(left.empty());
  for (const ItemDropEntity* item : left) EXPECT_NEAR(item->transform->Position().y, 0, 0.1f) << item->Title();
}
