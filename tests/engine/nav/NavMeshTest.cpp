#include "engine/nav/NavMesh.h"

#include "engine/nav/NavMeshAgent.h"
#include "engine/nav/NavMeshObstacle.h"
#include "engine/nav/NavMeshSurface.h"
#include "tests/kit/TestApp.h"

using namespace engine;

namespace {

// A yard of 40 x 40 metres, parted by a wall along x. The wall has a gap with a door in it at x = 0, and ends at x = 15. There
// is a ramp up to a platform, one too steep, a low step, a high one, and water that one can walk through.
constexpr const char* YARD = R"({ "objects": [
  { "name": "Ground", "position": [0, -0.5, 0], "BoxCollider": { "size": [40, 1, 40] }, "NavMeshSurface": {} },
  { "name": "West", "position": [-10.5, 1.5, 0], "BoxCollider": { "size": [19, 3, 1] } },
  { "name": "East", "position": [8, 1.5, 0], "BoxCollider": { "size": [14, 3, 1] } },
  { "name": "Door", "position": [0, 1.5, 0], "BoxCollider": { "size": [2, 3, 0.4] }, "NavMeshObstacle": {} },
  { "name": "House", "position": [-10, 4, -10], "BoxCollider": { "size": [6, 8, 6] } },
  { "name": "Ramp", "position": [10, 0.7, -10], "rotation": [-20, 0, 0], "BoxCollider": { "size": [3, 0.2, 6] } },
  { "name": "Platform", "position": [10, 0.85, -5.2], "BoxCollider": { "size": [3, 1.7, 4] } },
  { "name": "Low", "position": [-10, 0.15, 10], "BoxCollider": { "size": [4, 0.3, 4] } },
  { "name": "High", "position": [10, 0.4, 10], "BoxCollider": { "size": [4, 0.8, 4] } },
  { "name": "Water", "layer": "Water", "position": [0, 1, 10], "BoxCollider": { "size": [4, 4, 4], "isTrigger": true } } ] })";

struct Yard {
  TestApp app{{{"scenes/Yard", YARD}}};
  NavMesh& mesh = NavMesh::Current();
  Yard() { EXPECT_TRUE(app.scenes.LoadNow("Yard")); }
  void SetDoor(bool shut) { app.scenes.FindByName("Door")->GetComponent<NavMeshObstacle>()->SetEnabled(shut); }
  float Length(const Vector3& from, const Vector3& to) {
    std::vector<Vector3> corners;
    if (!mesh.FindPath(from, to, corners)) return -1;
    float length = 0;
    for (size_t i = 1; i < corners.size(); ++i) length += Distance(corners[i - 1], corners[i]);
    return length;
  }
};

TEST(NavMesh, FindsTheGroundNearAPoint) {
  Yard yard;
  Vector3 found;
  ASSERT_TRUE(yard.mesh.FindNearest({5, 3, 5}, 100, found));
  EXPECT_NEAR(Distance(found, {5, 0, 5}), 0, 0.02);
  EXPECT_FALSE(yard.mesh.FindNearest({5, 3, 5}, 2, found));
  EXPECT_FALSE(yard.mesh.FindNearest({200, 0, 0}, 100, found));
  ASSERT_TRUE(yard.mesh.FindNearest({50, 0, 5}, 100, found));  // beyond the edge
  EXPECT_NEAR(found.x, 20, 1);
  ASSERT_TRUE(yard.mesh.FindNearest({-10, 0.5, -10}, 5, found));  // nobody stands inside a house
  EXPECT_GT(std::max(std::abs(found.x + 10), std::abs(found.z + 10)), 3) << found.x << " " << found.y << " " << found.z;
}

TEST(NavMesh, LeadsAroundWhatIsInTheWay) {
  Yard yard;
  std::vector<Vector3> corners;
  ASSERT_TRUE(yard.mesh.FindPath({-15, 0, 15}, {15, 0, 13}, corners));
  EXPECT_EQ(corners.size(), 2u);  // straight on, whatever tiles lie between, and through the water

  const Vector3 south{2, 0, -3}, north{2, 0, 3};
  EXPECT_GT(yard.Length(south, north), 25);  // around the end of the wall
  yard.SetDoor(false);
  EXPECT_LT(yard.Length(south, north), 8);
  yard.SetDoor(true);
  EXPECT_GT(yard.Length(south, north), 25);
  yard.app.scenes.FindByName("Door")->transform.SetPosition({0, 1.5, -15});  // carried away
  EXPECT_LT(yard.Length(south, north), 8);

  corners = {{1, 2, 3}};
  EXPECT_FALSE(yard.mesh.FindPath(south, {300, 0, 0}, corners));
  EXPECT_EQ(corners.size(), 1u);
}

TEST(NavMesh, KnowsSlopesAndSteps) {
  Yard yard;
  EXPECT_GT(yard.Length({10, 0, -16}, {10, 1.7, -5}), 10);       // up the ramp
  EXPECT_GT(yard.Length({-15, 0, 10}, {-10, 0.3, 10}), 4);       // up a low step
  EXPECT_EQ(yard.Length({15, 0, 10}, {10, 0.8, 10}), -1);        // not up a high one
  yard.app.scenes.FindByName("Ramp")->transform.SetRotation(Quaternion::Euler(-50, 0, 0));
  yard.app.scenes.Find<NavMeshSurface>()->Build();               // the scene has changed
  EXPECT_EQ(yard.Length({10, 0, -16}, {10, 1.7, -5}), -1);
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
  Walker walker({2, 0, -3});
  NavMeshAgent& agent = walker.agent;
  agent.speed = 5;
  EXPECT_TRUE(agent.IsOnMesh());
  ASSERT_TRUE(agent.SetDestination({2, 0, 3}));
  EXPECT_GT(agent.Corners().size(), 2u);  // known at once
  const float length = agent.RemainingDistance();
  yard.app.Seconds(1);
  EXPECT_NEAR(agent.RemainingDistance(), length - 5, 0.5);
  EXPECT_NEAR(agent.Velocity().Magnitude(), 5, 0.1);
  EXPECT_NEAR(Angle(agent.transform->Forward(), agent.Velocity()), 0, 1);

  agent.SetStopped(true);
  const Vector3 before = walker.At();
  yard.app.Seconds(1);
  EXPECT_EQ(walker.At(), before);
  EXPECT_EQ(agent.Velocity(), Vector3());
  agent.SetStopped(false);
  yard.app.Seconds(length / 5);
  EXPECT_LT(Distance(walker.At(), {2, 0, 3}), 0.3);
  EXPECT_EQ(agent.Velocity(), Vector3());
  EXPECT_LE(agent.RemainingDistance(), agent.stoppingDistance);
}

TEST(NavMeshAgent, LooksForAnotherWayWhenADoorShuts) {
  Yard yard;
  yard.SetDoor(false);
  Walker walker({2, 0, -5});
  ASSERT_TRUE(walker.agent.SetDestination({2, 0, 5}));
  EXPECT_LT(walker.agent.RemainingDistance(), 12);
  yard.app.Frames(10);
  yard.SetDoor(true);
  yard.app.Frame();
  EXPECT_GT(walker.agent.RemainingDistance(), 25);
  for (int i = 0; i < 1200; ++i) {
    yard.app.Frame();
    const Vector3& at = walker.At();
    EXPECT_FALSE(std::abs(at.x) < 14 && std::abs(at.z) < 0.5f) << at.x << " " << at.z;
  }
  EXPECT_LT(Distance(walker.At(), {2, 0, 5}), 0.3);
}

TEST(NavMeshAgent, GoesOnFromWhereItWasPut) {
  Yard yard;
  Walker walker({2, 0, -5});
  ASSERT_TRUE(walker.agent.SetDestination({2, 0, -15}));
  yard.app.Frames(5);
  walker.agent.transform->SetPosition({12, 0, -15});
  yard.app.Seconds(4);
  EXPECT_LT(Distance(walker.At(), {2, 0, -15}), 0.3);

  EXPECT_TRUE(walker.agent.Warp({5, 0.5, 15}));
  EXPECT_EQ(walker.agent.RemainingDistance(), 0);
  EXPECT_NEAR(walker.At().y, 0, 0.02);
  EXPECT_FALSE(walker.agent.Warp({5, 50, 15}));
  EXPECT_FALSE(walker.agent.IsOnMesh());
  EXPECT_FALSE(walker.agent.SetDestination({2, 0, -15}));
  NavMesh::Current().Clear();
  EXPECT_FALSE(walker.agent.Warp({5, 0, 15}));
}

// Two crowds that change sides don't run through each other, and do it alike every time.
TEST(NavMeshAgent, AvoidsOthersAndRepeatsItselfToTheBit) {
  const auto run = [](ObstacleAvoidance avoidance, float& nearest) {
    Yard yard;
    std::vector<Walker> walkers;
    for (int i = 0; i < 6; ++i) {
      const float x = i % 2 ? 8.0f : -8.0f, z = 6 + 0.3f * static_cast<float>(i);
      walkers.emplace_back(Vector3{x, 0, z}).agent.avoidance = avoidance;
      walkers.back().agent.SetDestination({-x, 0, z});
    }
    nearest = 100;
    std::vector<float> places;
    for (int frame = 0; frame < 500; ++frame) {
      yard.app.Frame();
      for (size_t i = 0; i < walkers.size(); i += 2)
        for (size_t k = 1; k < walkers.size(); k += 2) nearest = std::min(nearest, Distance(walkers[i].At(), walkers[k].At()));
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

}  // namespace
