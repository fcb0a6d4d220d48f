// A house where trees have been felled: they stay away while it stands, also in later games, and those beside it grow
// again.
#include "net/server/ServerUsers.h"
#include "tests/net/LanPlayers.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/HarvestableEntity.h"

using namespace Kalvora;

namespace {

class HouseInTheWoods : public LanPlayers {
 protected:
  void Enter() {
    players.clear();
    host = &Start("Rowan");
    ASSERT_TRUE(Enters(*host, StartType::Host, "Rowan"));
  }
  // A tree of the scene by its place: present or felled.
  HarvestableEntity& Tree(const Vector3& place) {
    return *host->Run([&] {
      const auto all = engine::App::Current().scenes.FindAll<HarvestableEntity>(true);
      return *std::ranges::min_element(
          all, {}, [&](const HarvestableEntity* tree) { return Distance(tree->transform->Position(), place); });
    });
  }
  bool Stands(const Vector3& place) { return Tree(place).Identity().IsSpawned(); }
  void BuildFloor(const char* id, const Vector3& place) {
    BuildingSaveData floor;
    floor.id = id, floor.creatorId = ids["Rowan"], floor.currentHp = 300;
    floor.entityId = static_cast<int32_t>(engine::NameHash("entities/buildings/Floor"));
    floor.position = place;
    host->Run([&] { ASSERT_TRUE(host->manager->CreateBuildingEntity(floor, true)); });
  }

  Player* host = nullptr;
};

}  // namespace

TEST_F(HouseInTheWoods, KeepsItsTreesOutAsLongAsItStands) {
  Enter();
  const Vector3 inside = Tree({-11.2f, 0, 54.1f}).transform->Position();
  const Vector3 beside = Tree({-5, 0, 42.7f}).transform->Position();
  host->Run([&] {
    for (const Vector3& each : {inside, beside}) Tree(each).DestroyAndRespawn();
  });
  Seconds(3);
  ASSERT_FALSE(Stands(inside) || Stands(beside));
  constexpr float HALF = 1.5f, STEP = 0.5f;  // metres: of a floor, and between its edge and the tree
  BuildFloor("on it", inside + Vector3{0.5f, -0.3f, 0.5f});
  BuildFloor("next to it", beside + Vector3{HALF + STEP, 0, 0});
  Seconds(10);
  EXPECT_FALSE(Stands(inside));
  EXPECT_TRUE(Stands(beside));

  Enter();  // the scene has all its trees again
  Seconds(6);
  EXPECT_FALSE(Stands(inside));
  EXPECT_TRUE(Stands(beside));

  host->Run([] { GameInstance::ServerBuildingHandlers()->TryGetBuilding("on it")->Destroy(); });
  Seconds(6);
  EXPECT_TRUE(Stands(inside));
  EXPECT_EQ(Tree(inside).CurrentHp(), Tree(inside).MaxHp());
}
