// Houses side by side, on a map so large that the mesh has few polygons left for each of its tiles.
#include "engine/nav/NavMesh.h"
#include "engine/nav/NavMeshAgent.h"
#include "engine/nav/NavMeshObstacle.h"
#include "engine/nav/NavMeshSurface.h"
#include "engine/physics/Colliders3D.h"
#include "tests/kit/TestApp.h"

using namespace engine;

namespace {

constexpr int HOUSES = 5, STOREYS = 4;  // on each side of the village; of each house
constexpr float PITCH = 8, ROOM = 3, HEIGHT = 3;

GameObject& Lay(const Vector3& top, const Vector3& size) {
  GameObject& made = CreateObject("Ground");
  made.transform.SetPosition(top - Vector3{0, size.y / 2, 0});
  made.AddComponent<BoxCollider>().SetSize(size);
  return made;
}

// Two rooms by two in each storey, with a post in the middle of each, and stairs in two of them by turns.
Vector3 StairsOf(int storey) { return storey % 2 == 0 ? Vector3{ROOM, 0, 0} : Vector3{0, 0, ROOM}; }
bool IsRoom(int storey, const Vector3& place) {
  return (storey == 0 || place != StairsOf(storey - 1)) && (storey + 1 == STOREYS || place != StairsOf(storey));
}
void BuildHouse(const Vector3& corner) {
  for (int storey = 0; storey < STOREYS; ++storey)
    for (const Vector3& place : {Vector3{}, {ROOM, 0, 0}, {0, 0, ROOM}, {ROOM, 0, ROOM}}) {
      const Vector3 room = corner + place + Vector3{0, HEIGHT * static_cast<float>(storey), 0};
      if (storey == 0 || place != StairsOf(storey - 1)) Lay(room, {ROOM, 0.1f, ROOM}).AddComponent<NavMeshGround>();
      if (IsRoom(storey, place)) {
        GameObject& post = CreateObject("Post");
        post.transform.SetPosition(room + Vector3{0, 1, 0});
        post.AddComponent<NavMeshObstacle>().size = {0.3f, 1.5f, 0.3f};
      } else if (storey + 1 < STOREYS && place == StairsOf(storey)) {
        GameObject& stairs = Lay(room + Vector3{0, HEIGHT / 2, 0}, {2.6f, 0.1f, 4.2f});
        stairs.transform.SetRotation(Quaternion::Euler(storey % 2 == 0 ? 44.9f : -44.9f, 0, 0));
        stairs.AddComponent<NavMeshGround>();
      }
    }
}

}  // namespace

TEST(VillageWays, LeadIntoEachRoomWhileItStands) {
  TestApp app;
  constexpr float SIDE = HOUSES * PITCH;
  Lay({SIDE / 2, 0, SIDE / 2}, {SIDE + 20, 1, SIDE + 20});
  Lay({2000, 0, 2000}, {1, 1, 1});  // where the map ends
  CreateObject("Ways").AddComponent<NavMeshSurface>();
  for (int i = 0; i < HOUSES * HOUSES; ++i)
    BuildHouse({static_cast<float>(i % HOUSES) * PITCH, 0.05f, static_cast<float>(i / HOUSES) * PITCH});
  app.Frame();

  const Vector3 outside{-5, 0, -5};
  std::vector<Vector3> corners;
  for (int i = 0; i < HOUSES * HOUSES; ++i)
    for (int storey = 0; storey < STOREYS; ++storey) {
      const float aside = 0.7f + (storey % 2 == 0 ? ROOM : 0);  // in the room beside the top of the stairs
      const Vector3 room{static_cast<float>(i % HOUSES) * PITCH + aside, HEIGHT * static_cast<float>(storey),
                         static_cast<float>(i / HOUSES) * PITCH + aside};
      ASSERT_TRUE(NavMesh::Current().FindPath(outside, room, corners)) << room.x << " " << room.y << " " << room.z;
      EXPECT_LT(Distance(corners.back(), room), 0.4f) << room.x << " " << room.y << " " << room.z;
    }

  auto& walker = CreateObject("Walker").AddComponent<NavMeshAgent>();
  walker.transform->SetPosition(outside);
  for (const Vector3& room :
       {Vector3{SIDE - PITCH + 0.7f, 3 * HEIGHT, SIDE - PITCH + 0.7f}, Vector3{0.7f, HEIGHT, 0.7f}}) {
    ASSERT_TRUE(walker.SetDestination(room));
    app.Seconds(40);
    EXPECT_LT(Distance(walker.transform->Position(), room), 0.4f);
  }
  for (const auto* part : app.scenes.FindAll<NavMeshObstacle>()) Destroy(*part->gameObject);
  app.Seconds(2);
  ASSERT_TRUE(NavMesh::Current().FindPath({-5, 0, 4.5f}, {SIDE, 0, 4.5f}, corners));
  EXPECT_EQ(corners.size(), 2) << "all houses have fallen in one moment";
}
