// In the houses that players build, clicks lead wherever feet get to, up the stairs and down again: on level ground and
// on a slope. tests/play/houses sends heroes, riders and monsters through many more.
#include "combat/MonsterActivityComponent.h"
#include "engine/nav/NavMesh.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "tests/kit/House.h"

using namespace Kalvora;
using engine::Vector3;

namespace {

struct HouseWays : testing::TestWithParam<int> {
  static bool LeadsTo(const Vector3& from, const Vector3& to) {
    constexpr float NEAR = 0.8f;  // metres: close enough to have arrived
    std::vector<Vector3> corners;
    return engine::NavMesh::Current().FindPath(from, to, corners) && Distance(corners.back(), to) < NEAR;
  }
  HomeFriends friends;
  GamePlayer ada{friends};
};

}  // namespace

// Each has an upper floor with a way up.
INSTANTIATE_TEST_SUITE_P(Random, HouseWays, testing::Values(4, 71, 143));

TEST_P(HouseWays, LeadWhereFeetGo) {
  const int seed = GetParam();
  const Vector3 lawn = seed % 2 ? Vector3{44, 1, 12} : Vector3{58, 7, 80};  // the latter is steep
  const HousePlan plan(seed);
  ada.Enter("Single player", "Ada");
  ada.game.Run([&] { ada.Hero().Teleport(lawn + Vector3{14, 3, 0}, {}); });
  const House house(ada, plan,
                    ada.game.Run([&] { return House::FindSite(plan, lawn, static_cast<float>(seed * 10)); }));
  const Footing ground = ada.game.Run([&] { return house.FindFooting(10); });
  ada.Wait(2);  // until the mesh has it

  const Vector3 start = ground.places[0].point;
  Vector3 highest = start;
  ada.game.Run([&] {
    for (const Footing::Place& place : ground.places) {
      if (!place.isOnFoot || !place.IsRoomy()) continue;
      EXPECT_TRUE(LeadsTo(start, place.point)) << place.point.x << ' ' << place.point.y << ' ' << place.point.z;
      if (House::IsFloor(place.point) && place.point.y > highest.y + 0.1f) highest = place.point;
    }
  });
  EXPECT_GT(highest.y, house.Middle().y + 2.5f);
  ada.game.Run([&] { ada.Hero().Teleport(start, {}); });
  ada.Wait(0.5);
  for (const Vector3& goal : {highest, start}) {
    const auto above = [&] { return ada.Hero().transform->Position().y - goal.y; };
    ada.game.Run([&] { ada.Hero().PointClickMovement(goal); });
    EXPECT_TRUE(ada.Until([&] { return ada.Away(goal) < 0.5f && std::abs(above()) < 0.5f; }, 15))
        << ada.Away(goal) << " away, " << above() << " above";
  }
}

// The first flight begins in a doorway, the second one where the first one ends, straight on or turned.
TEST_F(HouseWays, LeadUpTowers) {
  const Vector3 lawn{44, 1, 12};
  ada.Enter("Single player", "Ada");
  for (const auto& [turned, aside] : {std::pair{0.0f, 180.0f}, {0, 90}, {30, 180}, {180, 270}}) {
    SCOPED_TRACE(engine::Str(turned, ' ', aside));
    const Vector3 foot{0, 0, -3}, top = Vector3{0, 6, 3} - engine::Quaternion::Euler(0, aside, 0) * Vector3{0, 0, 3};
    HousePlan plan(0);
    plan.parts = {{"Floor", {}, 0},       {"Floor", {0, 0, 3}, 0, 0},        {"Wall", {0, 0, 1.5f}, 0, 0},
                  {"Stairs", {}, 180, 0}, {"Floor", {0, 3, 3}, 0, 1},        {"Stairs", {0, 3, 3}, aside, 4},
                  {"Floor", top, 0, 5},   {"Doorway", {0, 0, -1.5f}, 180, 0}};
    ada.game.Run([&] { ada.Hero().Teleport(lawn + Vector3{14, 3, 0}, {}); });
    House house(ada, plan, ada.game.Run([&] { return House::FindSite(plan, lawn, turned); }));
    ada.Wait(2);
    const Vector3 start = house.At(foot) + Vector3{0, 1, 0}, goal = house.At(top);
    ada.game.Run([&] { ada.Hero().Teleport(start, {}); });
    ada.Wait(0.5);
    ada.game.Run([&] { ada.Hero().PointClickMovement(goal); });
    EXPECT_TRUE(ada.Until([&] { return Distance(ada.Hero().transform->Position(), goal) < 0.6f; }, 15))
        << ada.Away(goal) << " away";
    house.Remove();
  }
}

// One flight stands above the other. The way leads around their sides, which would lift a wide body.
TEST_F(HouseWays, LeadWideMonstersDownTowers) {
  const Vector3 lawn{44, 1, 12};
  HousePlan plan(0);
  plan.parts.clear();
  for (const float y : {0.0f, 3.0f, 6.0f})
    for (const float x : {0.0f, 3.0f})
      for (const float z : {0.0f, 3.0f, 6.0f}) {
        const bool isWell = y > 0 && x == 0 && z == 3;
        if (!isWell && (y < 6 || z == 6)) plan.parts.push_back({"Floor", {x, y, z}, 0, plan.parts.empty() ? -1 : 0});
      }
  for (const Vector3& flight : {Vector3{0, 0, 3}, {0, 3, 3}}) plan.parts.push_back({"Stairs", flight, 180, 1});
  ada.Enter("Single player", "Ada");
  ada.game.Run([&] { ada.Hero().Teleport(lawn + Vector3{14, 3, 0}, {}); });
  const House house(ada, plan, ada.game.Run([&] { return House::FindSite(plan, lawn, 0); }));
  ada.Wait(2);
  for (const char* kind : {"MeadowSlime", "ThicketSpider"}) {
    BaseMonsterCharacterEntity& monster = *ada.game.Run([&] {
      ada.Hero().Teleport(house.At({0, 3, 6}), {});
      auto& manager = *DadEzuNetworkManager::Singleton();
      const uint32_t name = engine::NameHash(engine::Str("entities/monsters/", kind));
      engine::NetworkObject& made = *manager.Instantiate(name, house.At({2, 6, 6}));
      manager.Spawn(made);
      made.gameObject->GetComponent<MonsterActivityComponent>()->followTargetDuration = 20;
      auto* hunter = made.gameObject->GetComponent<BaseMonsterCharacterEntity>();
      hunter->SetAttackTarget(&ada.Hero());
      return hunter;
    });
    const auto away = [&] { return Distance(monster.transform->Position(), ada.Hero().transform->Position()); };
    EXPECT_TRUE(ada.Until([&] { return away() < 2; }, 10)) << kind << ' ' << away();
    ada.game.Run([&] { monster.NetworkDestroy(); });
  }
}
