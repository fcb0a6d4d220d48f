// A hundred houses side by side on the largest map of the starter game: clicks and monsters find their way into each
// storey, and from house to house.
#include "engine/nav/NavMeshSurface.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "tests/gamedata/StarterGame.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/Village.h"

using namespace Kalvora;

namespace {

struct House {
  Vector3 middle;
  float turned;
  int storeys;
  Vector3 At(const Vector3& place) const { return middle + Quaternion::Euler(0, turned, 0) * place; }
};

// How high the free ground is in a rectangle of this house's: at least and at most. Nothing when something stands
// there.
std::optional<std::pair<float, float>> Heights(const House& house, const Vector3& low, const Vector3& high) {
  constexpr float HIGHEST = 30, ASIDE = 0.2f;  // metres
  std::pair<float, float> found{HIGHEST, -HIGHEST};
  for (float x = low.x; x <= high.x; x += 0.5f)
    for (float z = low.z; z <= high.z; z += 0.5f) {
      const Vector3 at = house.At({x, 0, z});
      Vector3 ground;
      if (!engine::NavMesh::Current().FindNearest(at, HIGHEST, ground) ||
          std::hypot(ground.x - at.x, ground.z - at.z) > ASIDE)
        return {};
      found = {std::min(found.first, ground.y), std::max(found.second, ground.y)};
    }
  return found;
}

// Where the land is level enough for a house, and one can step onto its floor from before the door.
std::vector<House> FindPlaces(size_t count) {
  constexpr float PITCH = 8, WIDEST = 120, STEEPEST = 2, STEP = 0.2f;  // metres
  std::vector<House> found;
  for (float x = -WIDEST; x < WIDEST; x += PITCH)
    for (float z = -WIDEST; z < WIDEST; z += PITCH)
      for (const float turned : {0.0f, 90.0f, 180.0f, 270.0f}) {
        House house{{x, 0, z}, turned, 1 + static_cast<int>(found.size() % 3)};
        const auto land = Heights(house, {-3, 0, -3}, {3, 0, 3}),
                   threshold = Heights(house, {-2.5f, 0, -4}, {-0.5f, 0, -3});
        if (!land || !threshold || land->second - land->first > STEEPEST || land->second - threshold->first > STEP ||
            threshold->second - land->second > STEP)
          continue;
        house.middle.y = land->second;
        found.push_back(house);
        if (found.size() == count) return found;
        break;
      }
  return found;
}

}  // namespace

TEST(StarterVillage, HasWaysIntoEachStorey) {
  StarterGame game;
  game.scenes.LoadNow("Willowmere");
  game.Frame();
  const std::vector<House> houses = FindPlaces(100);
  ASSERT_EQ(houses.size(), 100);
  for (const House& house : houses)
    for (const BuildingSaveData& part : MakeHouse(house.middle, house.turned, house.storeys))
      Host().CreateBuildingEntity(part, true);
  game.Frame();
  game.scenes.Find<engine::NavMeshSurface>()->Build();
  Vector3 from{0, 0, -3};
  for (const House& house : houses)
    for (int storey = 0; storey < house.storeys; ++storey) {
      const Vector3 room = house.At({-1, 3 * static_cast<float>(storey), -1.6f});
      std::vector<Vector3> corners;
      EXPECT_TRUE(engine::NavMesh::Current().FindPath(from, room, corners) && Distance(corners.back(), room) < 0.5f)
          << room.x << " " << room.y << " " << room.z << ", storey " << storey << ", turned by " << house.turned;
      from = room;
    }
}
