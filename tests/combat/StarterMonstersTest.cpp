// Who lives where in Willowmere: on ground where they can stand, away from those who have just arrived, and all of them somewhere.
#include <set>

#include "combat/MonsterSpawnArea.h"
#include "combat/WorldSpawnAreas.h"
#include "engine/physics/Physics.h"
#include "gamedata/MapInfo.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Placements.h"
#include "tests/gamedata/StarterGame.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

namespace {

constexpr float WATER = -0.9f;  // how high it stands

class Willowmere : public testing::Test {
 protected:
  Willowmere() {
    auto& map = game.Find<MapInfo>("data/maps/Willowmere");
    BaseGameNetworkManager::SetCurrentMapInfo(&map);
    game.scenes.LoadNow(map.Scene());
  }
  StarterGame game;
};

}  // namespace

TEST_F(Willowmere, HasRoomForEverybodyWhoLivesThere) {
  EXPECT_EQ(game.assets.ProblemCount(), 0);
  const auto check = [](GameArea& area) {
    for (int i = 0; i < 100; ++i) {
      Vector3 place;
      engine::PhysicsHit ground;
      ASSERT_TRUE(area.GetRandomPosition(place)) << area.gameObject->name;
      ASSERT_TRUE(engine::Physics3D().Raycast(place + Vector3(0, 1, 0), {0, -1, 0}, 3, ground)) << area.gameObject->name;
      EXPECT_GT(place.y, WATER) << area.gameObject->name << " " << place.x << " " << place.z;
      EXPECT_GT(ground.normal.y, 0.75f) << area.gameObject->name << " " << place.x << " " << place.z;
    }
  };
  for (auto* area : game.scenes.FindAll<MonsterSpawnArea>()) check(*area);
  for (auto* area : game.scenes.FindAll<ItemDropSpawnArea>()) check(*area);
}

TEST_F(Willowmere, IsKindToThoseWhoArrive) {
  std::vector<Vector3> arrivals{game.Find<MapInfo>("data/maps/Willowmere").StartPosition()};
  for (const WarpPortals& portals : game.Find<WarpPortalDatabase>("data/Portals").maps)
    for (const WarpPortal& portal : portals.warpPortals) arrivals.insert(arrivals.end(), {portal.position, portal.warpToPosition});
  for (const auto* dialog : game.assets.LoadAll<NpcDialog>("data"))
    if (dialog->warpMap) arrivals.push_back(dialog->warpPosition);
  for (const auto* area : game.scenes.FindAll<MonsterSpawnArea>()) {
    const MonsterCharacter& kind = *area->entityTemplate->characterDatabase;
    if (kind.characteristic != MonsterCharacteristic::Aggressive) continue;
    for (const Vector3& place : arrivals)
      EXPECT_GT(Distance(place, area->transform->Position()), area->randomRadius * 1.42f + 2 + kind.visualRange) << area->gameObject->name;
  }
}

TEST_F(Willowmere, IsHomeToEveryMonsterThatNobodySummons) {
  std::set<const BaseMonsterCharacterEntity*> living;
  for (auto* area : game.scenes.FindAll<MonsterSpawnArea>()) {
    living.insert(area->entityTemplate);
    for (const auto& data : area->SpawningTemplates()) living.insert(data.entityTemplate);
  }
  for (const auto* monster : game.assets.LoadAll<BaseMonsterCharacterEntity>("entities"))
    EXPECT_EQ(living.contains(monster), monster->characterDatabase->characteristic != MonsterCharacteristic::NoHarm) << monster->gameObject->name;
}

TEST_F(Willowmere, FillsItself) {
  Host();
  size_t expected = 0;
  const auto fill = [&](auto* area) {
    area->RegisterTemplates();
    area->SpawnAll();
    expected += static_cast<size_t>(area->amount);
    for (const auto& data : area->SpawningTemplates()) expected += static_cast<size_t>(data.amount);
  };
  for (auto* area : game.scenes.FindAll<MonsterSpawnArea>()) fill(area);
  for (auto* area : game.scenes.FindAll<ItemDropSpawnArea>()) fill(area);
  game.Frames(3);
  EXPECT_GT(expected, 60u);
  EXPECT_EQ(Host().SpawnedObjects().size(), expected);
  EXPECT_EQ(game.assets.ProblemCount(), 0);
}
