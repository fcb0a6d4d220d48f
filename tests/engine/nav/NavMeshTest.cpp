#include "engine/nav/NavMesh.h"

#include "engine/nav/NavMeshAgent.h"
#include "engine/nav/NavMeshObstacle.h"
#include "engine/nav/NavMeshSurface.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "tests/kit/TestApp.h"

using namespace engine;

namespace {

// The yard of the physics tests. Its door is in a wall that is ten metres long.
struct Yard : TestApp {
  NavMesh& mesh = NavMesh::Current();
  Yard() : TestApp({}, {.assets = KALVORA_SOURCE_DIR "/tests/assets"}) { EXPECT_TRUE(scenes.LoadNow("Yard")); }
  void MakeTiles() { Frames(8); }  // those that have changed
  void SetDoor(bool shut) { scenes.FindByName("Door")->GetComponent<NavMeshObstacle>()->SetEnabled(shut); }
  float Length(const Vector3& from, const Vector3& to) {  // the length of the way; -1: there is none
    std::vector<Vector3> corners;
    if (!mesh.FindPath(from, to, corners)) return -1;
    float length = 0;
    for (size_t i = 1; i < corners.size(); ++i) length += Distance(corners[i - 1], corners[i]);
    return length;
  }
};

constexpr Vector3 SOUTH{0, 0, -9}, NORTH{0, 0, -3};  // of the door

TEST(NavMesh, FindsTheGroundNearAPoint) {
  Yard yard;
  Vector3 found;
  ASSERT_TRUE(yard.mesh.FindNearest({-20, 3, 5}, 100, found));
  EXPECT_NEAR(Distance(found, {-20, 0, 5}), 0, 0.02);
  EXPECT_FALSE(yard.mesh.FindNearest({-20, 3, 5}, 2, found));
  EXPECT_FALSE(yard.mesh.FindNearest({200, 0, 0}, 100, found));
  ASSERT_TRUE(yard.mesh.FindNearest({50, 0, 5}, 100, found));  // beyond the edge
  EXPECT_NEAR(found.x, 30, 1);

  // Nobody can stand inside a house, although there is ground and enough room.
  GameObject& house = CreateObject("House");
  house.transform.SetPosition({-20, 4, -20});
  house.AddComponent<BoxCollider>().SetSize({6, 8, 6});
  GameObject& rock = CreateObject("Rock");  // as a hostile server may send it
  rock.transform.SetPosition({9e5f, 0, -9e5f});
  rock.AddComponent<BoxCollider>();
  yard.scenes.Find<NavMeshSurface>()->Build();
  ASSERT_TRUE(yard.mesh.FindNearest({-20, 0.5, -20}, 5, found));
  EXPECT_GT(std::max(std::abs(found.x + 20), std::abs(found.z + 20)), 3) << found.x << " " << found.y << " " << found.z;
}

TEST(NavMesh, LeadsAroundWhatIsInTheWay) {
  Yard yard;
  std::vector<Vector3> corners;
  ASSERT_TRUE(yard.mesh.FindPath({-20, 0, 13}, {25, 0, 10}, corners));
  EXPECT_EQ(corners.size(), 2u);  // a straight line, across tiles and water

  EXPECT_GT(yard.Length(SOUTH, NORTH), 11);  // around the end of the wall
  yard.SetDoor(false);
  yard.MakeTiles();
  EXPECT_NEAR(yard.Length(SOUTH, NORTH), 6, 0.1);
  yard.SetDoor(true);
  yard.MakeTiles();
  EXPECT_GT(yard.Length(SOUTH, NORTH), 11);
  yard.scenes.FindByName("Door")->transform.SetPosition({-20, 1.5, -15});  // moved away
  yard.MakeTiles();
  EXPECT_NEAR(yard.Length(SOUTH, NORTH), 6, 0.1);

  // A wall where four tiles meet.
  const Vector3 before{-14, 0, -17}, behind{-14, 0, -11};
  GameObject& wall = CreateObject("Wall");
  wall.transform.SetPosition({-14, 1, -14});
  auto& obstacle = wall.AddComponent<NavMeshObstacle>();
  obstacle.size = {6, 2, 0.4f};
  yard.MakeTiles();
  EXPECT_GT(yard.Length(before, behind), 7);
  obstacle.SetEnabled(false);
  yard.MakeTiles();
  EXPECT_NEAR(yard.Length(before, behind), 6, 0.1);

  corners = {{1, 2, 3}};
  EXPECT_FALSE(yard.mesh.FindPath(SOUTH, {300, 0, 0}, corners));
  EXPECT_EQ(corners.size(), 1u);
}

TEST(NavMesh, LeadsNearAPlaceThatNoWayLeadsTo) {
  Yard yard;
  constexpr Vector3 PEN{-14, 0, -14}, OUTSIDE{-14, 0, -4};
  for (const float turn : {0.f, 90.f, 180.f, 270.f}) {
    GameObject& fence = CreateObject("Fence");
    fence.transform.SetPose(PEN + Quaternion::Euler(0, turn, 0) * Vector3{0, 1, 3}, Quaternion::Euler(0, turn, 0));
    fence.AddComponent<NavMeshObstacle>().size = {7, 2, 0.4f};
  }
  yard.Frames(30);
  std::vector<Vector3> corners;
  EXPECT_FALSE(yard.mesh.FindPath(OUTSIDE, PEN, corners));
  ASSERT_TRUE(yard.mesh.FindPathTowards(OUTSIDE, PEN, corners));
  EXPECT_LT(Distance(corners.back(), PEN), 4.2f) << "beside the fence, where it is nearest";
}

// An obstacle must not block more than its own place, however it is turned: players could otherwise block ways with
// buried walls.
TEST(NavMesh, IsBlockedWhereAnObstacleIsHoweverItLies) {
  Yard yard;
  GameObject& wall = CreateObject("Wall");
  auto& collider = wall.AddComponent<BoxCollider>();
  collider.SetCenter({0, 1.5f, 0});
  collider.SetSize({6, 3, 0.4f});
  auto& obstacle = wall.AddComponent<NavMeshObstacle>();
  for (const bool isSaid : {false, true}) {
    obstacle.center = isSaid ? collider.Center() : Vector3();
    obstacle.size = isSaid ? collider.Size() : Vector3();
    for (const auto& [height, tilt, isInTheWay] :
         {std::tuple(0.f, 0.f, true), {-1.6f, 180.f, false}, {3.f, 180.f, true}, {-1.f, 90.f, false}}) {
      wall.transform.SetPose({-14, height, -14}, Quaternion::Euler(tilt, 0, 0));
      yard.Frames(30);
      EXPECT_EQ(yard.Length({-14, 0, -17}, {-14, 0, -11}) > 7, isInTheWay) << height << " " << tilt << " " << isSaid;
    }
  }

  // The posts of a flat doorway: each has its own obstacle, and they share an object.
  Destroy(wall);
  GameObject& doorway = CreateObject("Doorway");
  doorway.transform.SetPosition({-20, -20, 0});
  Vector3 found;
  for (const float x : {-2.0f, 2.0f}) {
    auto& post = doorway.AddComponent<BoxCollider2D>();
    post.SetCenter({x, 0});
    auto& around = doorway.AddComponent<NavMeshObstacle>();
    around.center = {x, 0, 0};
    around.size = {1, 1, 0};
  }
  yard.MakeTiles();
  for (const float x : {-2.0f, 0.0f, 2.0f}) {
    ASSERT_TRUE(yard.mesh.FindNearest({-20 + x, 0, -20}, 5, found));
    EXPECT_EQ(Distance(found.Horizontal(), {-20 + x, 0, -20}) < 0.1f, x == 0) << x;
  }
}

TEST(NavMesh, IsBlockedByLowThingsAlsoUphill) {
  TestApp app;
  const Quaternion slope = Quaternion::Euler(30, 0, 0);
  GameObject& hill = CreateObject("Hill");
  hill.transform.SetRotation(slope);
  hill.AddComponent<BoxCollider>().SetSize({20, 0.1f, 20});
  CreateObject("Ways").AddComponent<NavMeshSurface>();
  GameObject& chest = CreateObject("Chest");
  chest.transform.SetPosition({0, 0.4f, 0});
  chest.AddComponent<NavMeshObstacle>().size = {1.2f, 0.8f, 0.8f};
  Vector3 ground;
  for (const float z : {-0.4f, 0.0f, 0.4f})
    EXPECT_FALSE(NavMesh::Current().FindNearest(slope * Vector3{0, 0, z}, 0.3f, ground)) << z;
}

// An obstacle that moves counts at its old place until it rests, so the mesh isn't rebuilt in every frame of a swinging
// door. A door that is opened and shut many times still ends in its true state.
TEST(NavMesh, HasPatienceWithDoors) {
  Yard yard;
  Transform& door = yard.scenes.FindByName("Door")->transform;
  const Vector3 shut = door.Position();
  for (int frame = 0; frame < 10; ++frame) {
    door.SetPosition(shut + Vector3{0, 0.001f + 2.0f * static_cast<float>(frame), 0});
    EXPECT_GT(yard.Length(SOUTH, NORTH), 11) << frame;
    yard.Frame();
  }
  yard.MakeTiles();
  EXPECT_NEAR(yard.Length(SOUTH, NORTH), 6, 0.1);

  door.SetPosition(shut);
  for (int i = 0; i < 99; ++i) {
    yard.SetDoor(i % 2 == 1);
    yard.Frame();
  }
  yard.Seconds(1);
  EXPECT_NEAR(yard.Length(SOUTH, NORTH), 6, 0.1);
}

// Also with a floor far below, which catches what falls, or within high walls.
TEST(NavMesh, KnowsSlopesAndSteps) {
  const struct {
    const char* what;
    Vector3 to;
    bool reached;
  } cases[] = {{"stairs", {9, 1, 0}, true},        {"curb", {6, 0.35f, 5}, true}, {"ramp", {-10.5f, 1.6f, 0}, true},
               {"cliff", {-9.2f, 2.2f, 8}, false}, {"wall", {0, 2, 6}, false},    {"hill", {20, 4, 20}, true}};
  for (const auto& [far, position, size] : {std::tuple("nothing", Vector3{}, Vector3{}),
                                            {"an abyss", {0, -900, 0}, {60, 1, 60}},
                                            {"a high wall", {30, 2500, 0}, {1, 5000, 60}}}) {
    Yard yard;
    if (size != Vector3{}) {
      GameObject& object = CreateObject("Far");
      object.transform.SetPosition(position);
      object.AddComponent<BoxCollider>().SetSize(size);
    }
    for (const auto& [what, to, reached] : cases)
      EXPECT_EQ(yard.Length({-20, 0, -5}, to) > 0, reached) << what << ", " << far;
  }
}

// A sea floor would take minutes with a usual cell size. A plain is as wide, and villages stand on it.
TEST(NavMesh, LeavesOutWhatLiesFarBelowTheLand) {
  for (const auto& [depth, hasLand, isWalkable] :
       {std::tuple(20.f, true, false), {5.f, true, true}, {20.f, false, true}}) {
    TestApp app;
    const auto lay = [](const Vector3& position, float width) {
      GameObject& ground = CreateObject("Ground");
      ground.transform.SetPosition(position);
      ground.AddComponent<BoxCollider>().SetSize({width, 1, width});
    };
    if (hasLand) lay({}, 400);
    lay({0, -depth, 0}, 6000);
    CreateObject("Ways").AddComponent<NavMeshSurface>().settings.cellSize = 10;
    Vector3 found;
    EXPECT_EQ(NavMesh::Current().FindNearest({0, 0, 0}, 4, found), hasLand) << depth;
    EXPECT_EQ(NavMesh::Current().FindNearest({2000, -depth, 0}, 4, found), isWalkable) << depth;
  }
}

struct Walker {
  NavMeshAgent& agent;
  explicit Walker(const Vector3& position) : agent(CreateObject("Walker").AddComponent<NavMeshAgent>()) {
    agent.transform->SetPosition(position);
  }
  const Vector3& At() { return agent.transform->Position(); }
};

TEST(NavMeshAgent, WalksToItsDestination) {
  Yard yard;
  Walker walker(SOUTH);
  NavMeshAgent& agent = walker.agent;
  agent.speed = 5;
  EXPECT_TRUE(agent.IsOnMesh());
  ASSERT_TRUE(agent.SetDestination(NORTH));
  EXPECT_GT(agent.Corners().size(), 2u);  // known at once
  const float length = agent.RemainingDistance();
  yard.Seconds(1);
  EXPECT_NEAR(agent.RemainingDistance(), length - 5, 0.5);
  EXPECT_NEAR(agent.Velocity().Magnitude(), 5, 0.1);
  EXPECT_NEAR(Angle(agent.transform->Forward(), agent.Velocity()), 0, 1);

  agent.SetStopped(true);
  const Vector3 before = walker.At();
  yard.Seconds(1);
  EXPECT_EQ(walker.At(), before);
  EXPECT_EQ(agent.Velocity(), Vector3());
  agent.SetStopped(false);
  agent.stoppingDistance = 1;
  yard.Seconds(length / 5);
  EXPECT_NEAR(Distance(walker.At(), NORTH), 1, 0.2f);
  EXPECT_EQ(agent.Velocity(), Vector3());
  EXPECT_LE(agent.RemainingDistance(), agent.stoppingDistance);
}

TEST(NavMeshAgent, LooksForAnotherWayWhenADoorShuts) {
  Yard yard;
  yard.SetDoor(false);
  Walker walker(SOUTH);
  ASSERT_TRUE(walker.agent.SetDestination(NORTH));
  EXPECT_NEAR(walker.agent.RemainingDistance(), 6, 0.1);
  yard.Frames(10);
  yard.SetDoor(true);
  yard.MakeTiles();
  EXPECT_GT(walker.agent.RemainingDistance(), 10);
  for (int i = 0; i < 400; ++i) {
    yard.Frame();
    const Vector3& at = walker.At();
    EXPECT_FALSE(std::abs(at.x) < 5 && std::abs(at.z + 6) < 0.3f) << at.x << " " << at.z;
  }
  EXPECT_LT(Distance(walker.At(), NORTH), 0.3);
}

struct Floors : Yard {
  GameObject& Lay(const Vector3& place, const Vector3& size = {3, 0.1f, 3}) {
    GameObject& made = CreateObject("Floor");
    made.transform.SetPosition(CORNER + place - Vector3{0, size.y / 2, 0});
    made.AddComponent<BoxCollider>().SetSize(size);
    made.AddComponent<NavMeshGround>();
    return made;
  }
  GameObject& LaySlope(const Vector3& middle) {  // 3 m up, on as much ground
    GameObject& made = Lay(middle, {2.6f, 0.1f, 4.2f});
    made.transform.SetRotation(Quaternion::Euler(-44.9f, 0, 0));
    return made;
  }
  static constexpr Vector3 CORNER{-14, 0, -14};  // of four tiles
};

TEST(NavMesh, LeadsOverGroundThatComesAndGoes) {
  Floors yard;
  const Vector3 foot = yard.CORNER + Vector3{0, 0, -6}, landing = yard.CORNER + Vector3{0, 3, 1.5f};
  GameObject& stairs = yard.LaySlope({0, 1.5f, -1.5f});
  yard.Lay(landing - yard.CORNER);
  const Vector3 room = landing + Vector3{6, 0, 0};
  yard.Lay(room - yard.CORNER);
  yard.Frames(30);
  EXPECT_GT(yard.Length(foot, landing), 7);
  EXPECT_GT(yard.Length(foot, yard.CORNER + Vector3{0, 0, 3}), 7) << "around the stairs, or under them";
  EXPECT_EQ(yard.Length(landing, room), -1);
  std::vector<Vector3> corners;
  EXPECT_TRUE(yard.mesh.FindPathTowards(foot, room, corners));
  const int64_t searched = yard.mesh.Searched();
  EXPECT_TRUE(yard.mesh.FindPathTowards(foot, room + Vector3{0.5f, 0, 0}, corners));
  EXPECT_EQ(yard.mesh.Searched(), searched) << "once is enough";
  Destroy(stairs);
  yard.Frames(30);
  EXPECT_EQ(yard.Length(foot, landing), -1);
}

TEST(NavMesh, LeapsOverTheEdgesOfFloors) {
  for (const auto& [height, isUp, isDown] :
       {std::tuple{0.6f, true, true}, {1.3f, true, true}, {4.3f, false, true}, {6, false, false}}) {
    Floors yard;
    const Vector3 floor = yard.CORNER + Vector3{0, height, 0}, meadow = yard.CORNER + Vector3{0, 0, -5};
    yard.Lay({0, height, 0});
    yard.Frames(30);
    EXPECT_EQ(yard.Length(meadow, floor) > 0, isUp) << height;
    EXPECT_EQ(yard.Length(floor, meadow) > 0, isDown) << height;
    if (!isDown) continue;
    std::vector<Vector3> corners;
    ASSERT_TRUE(yard.mesh.FindPath(floor, meadow, corners));
    ASSERT_EQ(corners.size(), 4u);
    EXPECT_TRUE(yard.mesh.IsLeap(corners[1], corners[2]));
    EXPECT_FALSE(yard.mesh.IsLeap(corners[0], corners[1]));
    // A walker that has begun to leap goes on, also a little aside and with its feet above the mesh.
    const Vector3 aside = Cross(corners[2] - corners[1], Vector3::Up()).Normalized() * 0.2f;
    for (const float begun : {0.1f, 0.4f}) {
      const Vector3 here = Lerp(corners[1], corners[2], begun).Horizontal() + aside + Vector3{0, height + 0.1f, 0};
      std::vector<Vector3> rest;
      ASSERT_TRUE(yard.mesh.FindPath(here, meadow, rest));
      EXPECT_LT(Distance(rest[1].Horizontal(), meadow), Distance(here.Horizontal(), meadow)) << height << ' ' << begun;
    }

    Walker walker(floor);
    ASSERT_TRUE(walker.agent.SetDestination(meadow));
    yard.Seconds(0.9f);
    yard.Lay({7, 0, -4});  // the tiles change while it is in the air
    yard.Seconds(3);
    EXPECT_LT(Distance(walker.At(), meadow), 0.3f) << height;
    if (isUp) {
      ASSERT_TRUE(walker.agent.SetDestination(floor));
      yard.Seconds(3);
      EXPECT_LT(Distance(walker.At(), floor), 0.3f) << height;
    }

    // Walls on two edges, and lintels on the others.
    for (const auto& [yaw, bottom] : {std::pair{0.0f, 0.0f}, {90, 1.2f}, {180, 0}, {270, 1.2f}}) {
      GameObject& wall = CreateObject("Wall");
      wall.transform.SetPosition(floor + Quaternion::Euler(0, yaw, 0) * Vector3{0, (bottom + 3) / 2, 1.5f});
      wall.transform.SetRotation(Quaternion::Euler(0, yaw, 0));
      wall.AddComponent<NavMeshObstacle>().size = {3, 3 - bottom, 0.2f};
    }
    yard.Frames(30);
    EXPECT_EQ(yard.Length(floor, meadow), -1) << height;
  }
}

// Stairs end before a wall, and the floor is beside them: the mesh is too coarse for what is left there.
TEST(NavMesh, LeadsAsideAtTheTopOfStairs) {
  Floors yard;
  const Vector3 foot = yard.CORNER + Vector3{0, 0, -4}, room = yard.CORNER + Vector3{3, 3, 0};
  yard.LaySlope({0, 1.5f, 0});
  yard.Lay(room - yard.CORNER);
  GameObject& wall = CreateObject("Wall");
  wall.transform.SetPosition(yard.CORNER + Vector3{0, 3, 1.5f});
  wall.AddComponent<NavMeshObstacle>().size = {3, 6, 0.2f};
  yard.Frames(30);
  EXPECT_GT(yard.Length(foot, room), 5);
  EXPECT_LT(yard.Length(foot, room), 9);
}

TEST(NavMeshAgent, GoesOnFromWhereItWasPut) {
  Yard yard;
  Walker walker({-20, 0, 5});
  ASSERT_TRUE(walker.agent.SetDestination({-20, 0, -15}));
  yard.Frames(5);
  walker.agent.transform->SetPosition({-10, 0, -15});
  yard.Seconds(4);
  EXPECT_LT(Distance(walker.At(), {-20, 0, -15}), 0.3);

  EXPECT_TRUE(walker.agent.Warp({-15, 0.5, 15}));
  EXPECT_EQ(walker.agent.RemainingDistance(), 0);
  EXPECT_NEAR(walker.At().y, 0, 0.02);
  EXPECT_FALSE(walker.agent.Warp({-15, 50, 15}));
  EXPECT_FALSE(walker.agent.IsOnMesh());
  EXPECT_FALSE(walker.agent.SetDestination({-20, 0, -15}));
  NavMesh::Current().Clear();
  EXPECT_FALSE(walker.agent.Warp({-15, 0, 15}));
}

// Through hundreds of polygons, more than are planned at once.
TEST(NavMeshAgent, GetsToTheEndOfALongWay) {
  TestApp app;
  NavGeometry serpentine;
  const auto add = [&](float x, float z, float width, float depth) {
    const Vector3 corners[] = {{x, 0, z}, {x, 0, z + depth}, {x + width, 0, z}, {x + width, 0, z + depth}};
    for (const int i : {0, 1, 2, 2, 1, 3}) serpentine.surfaces.push_back(corners[i]);
  };
  constexpr int TURNS = 40;
  for (int i = 0; i < TURNS; ++i) {
    add(0, static_cast<float>(i) * 3, 60, 2);
    add(i % 2 ? 0 : 58, static_cast<float>(i) * 3 + 2, 2, 1);
  }
  NavMesh::Current().Build(serpentine);
  GameObject& walker = CreateObject("Walker");
  walker.transform.SetPosition({1, 0, 1});
  auto& agent = walker.AddComponent<NavMeshAgent>();
  agent.speed = 100;
  agent.acceleration = 1e5f;
  const Vector3 end{59, 0, (TURNS - 1) * 3 + 1};
  for (const float stoppingDistance : {100.f, 0.1f}) {
    agent.stoppingDistance = stoppingDistance;
    ASSERT_TRUE(agent.SetDestination(end));
    app.Seconds(40);
    EXPECT_LE(agent.RemainingDistance(), stoppingDistance);
  }
  EXPECT_LT(Distance(walker.transform.Position(), end), 1) << walker.transform.Position().z;
}

// Two crowds change sides without running into each other, and every run gives the same result.
TEST(NavMeshAgent, AvoidsOthersAndRepeatsItselfToTheBit) {
  const auto run = [](ObstacleAvoidance avoidance, float& nearest) {
    Yard yard;
    std::vector<Walker> walkers;
    for (int i = 0; i < 6; ++i) {
      const float x = i % 2 ? 8.0f : -8.0f, z = 20 + 0.3f * static_cast<float>(i);
      walkers.emplace_back(Vector3{x, 0, z}).agent.avoidance = avoidance;
      walkers.back().agent.SetDestination({-x, 0, z});
    }
    nearest = 100;
    std::vector<float> places;
    for (int frame = 0; frame < 500; ++frame) {
      yard.Frame();
      for (size_t i = 0; i < walkers.size(); i += 2)
        for (size_t k = 1; k < walkers.size(); k += 2)
          nearest = std::min(nearest, Distance(walkers[i].At(), walkers[k].At()));
      for (Walker& walker : walkers) places.insert(places.end(), {walker.At().x, walker.At().y, walker.At().z});
    }
    for (size_t i = 0; i < walkers.size(); ++i) EXPECT_LT(std::abs(walkers[i].At().x + (i % 2 ? 8 : -8)), 1);
    return places;
  };
  float nearest, blind;
  const auto first = run(ObstacleAvoidance::Good, nearest);
  EXPECT_GT(nearest, 0.5);
  EXPECT_EQ(run(ObstacleAvoidance::Good, nearest), first);
  run(ObstacleAvoidance::None, blind);
  EXPECT_LT(blind, 0.4);
}

TEST(NavMeshAgent, WalksAwayFromWhoStandsInTheSamePlace) {
  Yard yard;
  std::vector<Walker> walkers;
  for (int i = 0; i < 3; ++i) walkers.emplace_back(Vector3{-20, 0, 5});
  walkers[0].agent.SetDestination({-20, 0, -5});
  walkers[1].agent.SetDestination({-20, 0, 15});
  yard.Seconds(4);
  EXPECT_LT(std::abs(walkers[0].At().z + 5), 0.3f);
  EXPECT_LT(std::abs(walkers[1].At().z - 15), 0.3f);
}

}  // namespace
