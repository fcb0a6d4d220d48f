// On the starter maps, clicks must lead wherever players can walk by keys, and nowhere else. From the start position,
// the test tries a step to each side of every place that it reaches, and compares it with the navigation mesh.
#include <map>

#include "combat/MonsterSpawnArea.h"
#include "engine/nav/NavMesh.h"
#include "engine/physics/CapsuleMover.h"
#include "engine/physics/Physics.h"
#include "engine/view/ParticleSystem.h"
#include "tests/gamedata/StarterGame.h"
#include "world/objects/WarpPortalEntity.h"

using namespace Kalvora;

namespace {

constexpr float STEP = 4;  // metres from one place to the next

struct StarterWays : testing::TestWithParam<const char*> {
  StarterWays() {
    game.scenes.LoadNow(map.Scene());
    LengthOfWay(map.StartPosition(), map.StartPosition());  // builds the mesh before anybody stands on it
    feet = &engine::CreateObject("Feet").AddComponent<engine::CapsuleMover>();
    feet->SetSize(0.35f, 1.8f, {0, 0.9f, 0});
    game.Frames(2);
  }

  // Walks straight on. Returns where that ends, and whether it arrived without falling or getting into the water.
  std::pair<Vector3, bool> Walk(const Vector3& from, const Vector3& way) {
    constexpr int MOVES = 15;
    constexpr float WATER = -0.9f, NEAR = 0.4f;
    feet->SetPosition(from);
    const Vector3 stride = way / MOVES;
    const auto missing = [&] {
      const Vector3 left = from + way - feet->transform->Position();
      return Vector2(left.x, left.z).Magnitude();
    };
    bool stands = true;
    for (int i = 0; i < MOVES + 2 && stands && missing() > stride.Magnitude(); ++i) {
      feet->Move(stride + Vector3{0, -stride.Magnitude(), 0});
      stands = feet->IsGrounded() && !feet->IsSliding();
    }
    const Vector3 here = feet->transform->Position();
    return {here, stands && here.y > WATER && missing() < NEAR};
  }

  // The length of the way by clicks; infinite if none leads there.
  static float LengthOfWay(const Vector3& from, const Vector3& to) {
    constexpr float BESIDE = 0.8f;  // close enough to have arrived
    std::vector<Vector3> corners;
    if (!engine::NavMesh::Current().FindPath(from, to, corners) || Distance(corners.front(), from) > BESIDE ||
        Distance(corners.back(), to) > BESIDE)
      return std::numeric_limits<float>::infinity();
    float length = 0;
    for (size_t i = 1; i < corners.size(); ++i) length += Distance(corners[i - 1], corners[i]);
    return length;
  }

  StarterGame game;
  MapInfo& map = game.Find<MapInfo>(engine::Str("data/maps/", GetParam()));
  engine::CapsuleMover* feet = nullptr;
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(Starter, StarterWays, testing::Values("Willowmere", "Lanternfen", "Neverfell", "Turnabout"),
                         [](const auto& info) { return std::string(info.param); });

TEST_P(StarterWays, LeadWhereFeetGo) {
  using Place = std::pair<int, int>;
  std::map<Place, Vector3> reached{{{0, 0}, map.StartPosition()}};
  std::vector<Place> next{{0, 0}};
  size_t steps = 0;
  std::vector<std::string> byFeetAlone, byClicksAlone;
  while (!next.empty()) {
    const Place at = next.back();
    next.pop_back();
    const Vector3 here = reached[at];
    for (const auto& [x, z] : {Place{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
      const Place there{at.first + x, at.second + z};
      const Vector3 wanted =
          map.StartPosition() + Vector3(static_cast<float>(there.first), 0, static_cast<float>(there.second)) * STEP;
      const auto [place, hasArrived] = Walk(here, {wanted.x - here.x, 0, wanted.z - here.z});
      const auto name = [&](const Vector3& end) {
        return engine::Str(here.x, ' ', here.y, ' ', here.z, " to ", end.x, ' ', end.y, ' ', end.z);
      };
      ++steps;
      if (hasArrived) {
        if (LengthOfWay(here, place) > 4 * STEP) byFeetAlone.push_back(name(place));
        if (reached.try_emplace(there, place).second) next.push_back(there);
      } else if (const auto known = reached.find(there);
                 known != reached.end() && Distance(place, known->second) > 1 &&
                 LengthOfWay(here, known->second) < 1.02f * Distance(here, known->second)) {
        byClicksAlone.push_back(name(known->second));
      }
    }
  }
  EXPECT_GT(reached.size(), 100u);
  // On the steepest hills, clicks and keys may differ in a few steps.
  EXPECT_LT(byFeetAlone.size(), steps / 100) << testing::PrintToString(byFeetAlone);
  EXPECT_LT(byClicksAlone.size(), steps / 100) << testing::PrintToString(byClicksAlone);
}

TEST_P(StarterWays, LeadAroundFires) {
  for (const auto* flames : game.scenes.FindAll<engine::ParticleSystem>()) {
    if (flames->gameObject->name != "Flames") continue;
    const Vector3 fire = flames->transform->Position();
    Vector3 ground;
    if (engine::NavMesh::Current().FindNearest(fire, 1, ground))
      EXPECT_GT(std::hypot(ground.x - fire.x, ground.z - fire.z), 0.6f) << fire.x << " " << fire.z;
  }
}

// Some gates take everybody who touches their light: none of them may stand on the way to a fight.
TEST_P(StarterWays, LeadPastGates) {
  constexpr float NEAR = 4;  // metres: foes move, and nobody walks on a line
  engine::NavMesh& mesh = engine::NavMesh::Current();
  for (const WarpPortals& gates : game.Find<WarpPortalDatabase>("data/Portals").maps)
    for (const auto* lair : game.scenes.FindAll<MonsterSpawnArea>()) {
      Vector3 place;
      std::vector<Vector3> corners;
      if (gates.mapInfo != &map || !mesh.FindNearest(lair->transform->Position(), 3, place)) continue;
      mesh.FindPathTowards(map.StartPosition(), place, corners);
      for (const WarpPortal& gate : gates.warpPortals)
        for (size_t i = 1; i < corners.size() && gate.entityPrefab->warpImmediatelyWhenEnter; ++i) {
          const Vector3 way = (corners[i] - corners[i - 1]).Horizontal(),
                        aside = (gate.position - corners[i - 1]).Horizontal();
          const float along = engine::Clamp01(Dot(aside, way) / std::max(way.SqrMagnitude(), 1e-6f));
          EXPECT_GT(Distance(aside, way * along), NEAR) << lair->gameObject->name;
        }
    }
}

// Skills and jumps lead onto walls and cliffs. From there, too, nobody gets to where there is no land.
TEST_P(StarterWays, EndBeforeTheLandDoes) {
  constexpr float HIGH = 12, FAR = 400, STRIDE = 0.4f;  // metres; above walls and below the sky
  for (int side = 0; side < 8; ++side) {
    feet->SetPosition(map.StartPosition() + Vector3{0, HIGH, 0});
    const Vector3 way = engine::Quaternion::Euler(0, 45.0f * static_cast<float>(side), 0) * Vector3{0, 0, STRIDE};
    for (float gone = 0; gone < FAR; gone += STRIDE) feet->Move(way);
    engine::PhysicsHit land;
    const Vector3 end = feet->transform->Position();
    EXPECT_TRUE(engine::Physics3D().Raycast(end, Vector3::Down(), 2 * FAR, land)) << end.x << " " << end.z;
  }
}
