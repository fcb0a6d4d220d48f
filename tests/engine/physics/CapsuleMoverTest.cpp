#include <gtest/gtest.h>

#include "engine/physics/CapsuleMover.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "tests/kit/TestApp.h"

using namespace engine;

namespace {

constexpr float FRAME = 1.0f / 60;

// A character of 1.8 m in the yard. As for the game's characters, gravity only works in the air.
class CapsuleMoverTest : public testing::Test {
 protected:
  CapsuleMoverTest() : app({}, {.assets = KALVORA_SOURCE_DIR "/tests/assets"}) {
    EXPECT_TRUE(app.scenes.LoadNow("Yard"));
    EXPECT_EQ(app.assets.ProblemCount(), 0);
    GameObject& walker = CreateObject("Walker");
    mover = &walker.AddComponent<CapsuleMover>();
    mover->SetSize(0.35f, 1.8f, {0, 0.9f, 0});
  }
  const Vector3& Place() const { return mover->transform->Position(); }

  void Walk(const Vector3& velocity, float seconds) {
    for (int frames = RoundToInt(seconds * 60); frames > 0; --frames) {
      fallSpeed = mover->IsGrounded() && fallSpeed <= 0 ? 0 : fallSpeed - 9.81f * FRAME;
      touched = mover->Move((velocity + Vector3{0, fallSpeed, 0}) * FRAME);
      highest = std::max(highest, Place().y);
      app.Frame(static_cast<double>(FRAME));
    }
  }
  void Start(const Vector3& at) {
    mover->SetPosition(at);
    fallSpeed = 0;
    highest = at.y;
  }

  TestApp app;
  CapsuleMover* mover;
  float fallSpeed = 0, highest = 0;
  int touched = 0;
};

#define EXPECT_AT(expected) \
  EXPECT_LT(Distance(Place(), Vector3 expected), 0.02f) << Str(Place().x, " ", Place().y, " ", Place().z)

}  // namespace

TEST_F(CapsuleMoverTest, FallsAndLands) {
  Start({0, 3, 0});
  EXPECT_FALSE(mover->IsGrounded());
  Walk({}, 0.5f);
  EXPECT_FALSE(mover->IsGrounded());
  EXPECT_NEAR(Place().y, 3 - 0.5f * 9.81f * 0.25f, 0.1f);
  Walk({}, 0.5f);
  EXPECT_TRUE(mover->IsGrounded());
  EXPECT_AT((0, 0, 0));
}

TEST_F(CapsuleMoverTest, SlidesAlongWalls) {
  Start({-1, 0, 4});
  Walk({3, 0, 3}, 1);
  EXPECT_EQ(touched, TOUCHED_SIDES | TOUCHED_BELOW);
  EXPECT_AT((2, 0, 5.4f));
  Walk({0, 0, 3}, 1);
  EXPECT_AT((2, 0, 5.4f));
}

TEST_F(CapsuleMoverTest, ClimbsStairsButNotWhatIsTooHigh) {
  Start({4, 0, 0});
  Walk({3, 0, 0}, 1.5f);
  EXPECT_AT((8.5f, 1, 0)) << "as fast as on the flat";
  EXPECT_TRUE(mover->IsGrounded());
  float fastestDrop = 0;
  for (int i = 0; i < 90; ++i) {
    const float before = Place().y;
    Walk({-3, 0, 0}, FRAME);
    fastestDrop = std::max(fastestDrop, before - Place().y);
    EXPECT_TRUE(mover->IsGrounded()) << "it stays on the ground down the stairs";
  }
  EXPECT_AT((4, 0, 0));
  EXPECT_LT(fastestDrop, 0.2f);

  Start({4, 0, 5});
  Walk({3, 0, 0}, 2);
  EXPECT_AT((5.15f, 0, 5)) << "the curb is 5 cm too high";
  EXPECT_LT(highest, 0.001f);
  mover->stepHeight = 0.4f;
  Walk({3, 0, 0}, 0.2f);
  EXPECT_NEAR(Place().y, 0.35f, 0.01f);
}

TEST_F(CapsuleMoverTest, WalksUpSlopesAndSlidesDownCliffs) {
  Start({-4, 0, 0});
  Walk({-3, 0, 0}, 1.5f);
  const float onTop = (8.5f - 8) * std::tan(30 * DEG_TO_RAD);
  EXPECT_NEAR(Place().x, -8.5f, 0.02f);
  EXPECT_GT(Place().y, onTop);
  EXPECT_TRUE(mover->IsGrounded());
  EXPECT_FALSE(mover->IsSliding());

  Start({-4, 0, 8});
  Walk({-3, 0, 0}, 2);
  EXPECT_LT(highest, 0.01f) << "too steep to climb";

  Start({-9, 5, 8});
  Walk({}, 0.95f);
  EXPECT_TRUE(mover->IsGrounded());
  EXPECT_TRUE(mover->IsSliding());
  Walk({}, 2);
  EXPECT_TRUE(mover->IsGrounded());
  EXPECT_FALSE(mover->IsSliding());
  EXPECT_NEAR(Place().y, 0, 0.01f);
}

TEST_F(CapsuleMoverTest, JumpsAndMeetsTheCeiling) {
  Start({2, 0, 0});
  fallSpeed = std::sqrt(2 * 2 * 9.81f);
  Walk({}, 0.1f);
  EXPECT_FALSE(mover->IsGrounded());
  Walk({}, 1.5f);
  EXPECT_NEAR(highest, 2, 0.1f);
  EXPECT_TRUE(mover->IsGrounded());

  GameObject& lid = CreateObject("Lid");
  lid.transform.SetPosition({2, 2.5f, 0});
  lid.AddComponent<BoxCollider>();
  highest = 0;
  fallSpeed = 6;
  int all = 0;
  for (int i = 0; i < 60; ++i) Walk({}, FRAME), all |= touched;
  EXPECT_NEAR(highest, 0.2f, 0.01f);
  EXPECT_TRUE(all & TOUCHED_ABOVE);
}

TEST_F(CapsuleMoverTest, PassesWhereItFits) {
  Start({0, 0, -9});
  Walk({0, 0, -3}, 1);
  EXPECT_GT(Place().z, -11.2f) << "the beam hangs 1.2 m high";
  mover->SetSize(0.35f, 1.1f, {0, 0.55f, 0});
  Walk({0, 0, -3}, 0.5f);
  EXPECT_NEAR(Place().z, -12.6f, 0.2f);

  Start({0, 0, -4});
  Walk({0, 0, -3}, 1);
  EXPECT_GT(Place().z, -5.6f) << "the door is shut";
  app.scenes.FindByName("Door")->transform.Translate({0, 3, 0});
  Walk({0, 0, -3}, 1);
  EXPECT_LT(Place().z, -7) << "and open";
}

TEST_F(CapsuleMoverTest, ADoorPushesItOut) {
  Start({0, 0, -5.6f});
  app.scenes.FindByName("Door")->transform.Translate({0, 0, 0.3f});
  Walk({}, 0.1f);
  EXPECT_NEAR(Place().z, -5.25f, 0.02f);
}

TEST_F(CapsuleMoverTest, LooksAtNoMoreThanAFewStepsOfTheWay) {
  Start({0, 50, 0});
  mover->Move({1e6f, 0, 0});
  EXPECT_NEAR(Place().x, 10, 0.01f);
}

TEST_F(CapsuleMoverTest, StepsAsideWhereSomebodyStands) {
  struct Case {
    float radius, height, aside;
  };
  auto& other = CreateObject("Other").AddComponent<CapsuleCollider>();
  for (const Case& size : {Case{0.35f, 1.8f, 0.7f}, {1.6f, 6, 1.94f}})  // a character of that size, and a giant
    for (const float from : {0.0f, 0.05f, 0.1f}) {
      other.SetRadius(size.radius);
      other.SetHeight(size.height);
      other.SetCenter({0, size.height / 2, 0});
      Start({from, 0, 0});
      Walk({}, 0.1f);
      EXPECT_NEAR(Place().y, 0, 0.02f) << "neither onto his head nor into the ground";
      EXPECT_NEAR(Place().Magnitude(), size.aside, 0.1f) << from;
    }
}

TEST_F(CapsuleMoverTest, PassersbyGoPastEachOther) {
  Start({0, 0, -2});
  auto& other = CreateObject("Other").AddComponent<CapsuleMover>();
  other.SetSize(0.35f, 1.8f, {0, 0.9f, 0});
  other.Capsule().isPasserby = true;
  for (const bool isPasserby : {false, true}) {
    mover->Capsule().isPasserby = isPasserby;
    Start({0, 0, -2});
    Walk({0, 0, 3}, 1);
    EXPECT_NEAR(Place().z, isPasserby ? 1 : -0.7f, 0.05f);
  }
}

TEST_F(CapsuleMoverTest, TellsWhatItTouchesTheGroundLast) {
  std::vector<std::string> names;
  mover->onCollision.Add(nullptr, [&](const MoverCollision& touch) { names.push_back(touch.collider.Name()); });
  Start({0, 0, 5.38f});
  mover->Move({0, 0, 0.05f});
  EXPECT_THAT(names, testing::ElementsAre("Wall", "Ground"));
}

TEST_F(CapsuleMoverTest, RidesALift) {
  GameObject& lift = CreateObject("Lift");
  lift.AddComponent<BoxCollider>().SetSize({2, 0.2f, 2});
  Start({0, 0.1f, 0});
  for (int i = 0; i < 60; ++i) {
    lift.transform.Translate({0, FRAME, 0});
    Walk({}, FRAME);
    ASSERT_TRUE(mover->IsGrounded());
  }
  EXPECT_NEAR(Place().y, 1.1f, 0.01f);
}

TEST_F(CapsuleMoverTest, NoticesWhatChangesWhileItStands) {
  GameObject& floor = CreateObject("Floor");
  floor.transform.SetPosition({0, 49, 0});
  floor.AddComponent<BoxCollider>().SetSize({4, 2, 4});
  Start({0, 50, 0});
  Walk({}, 0.2f);
  EXPECT_AT(({0, 50, 0}));
  floor.transform.SetPosition({0, 48.9f, 0});  // it goes down with the floor
  Walk({}, 0.1f);
  EXPECT_AT(({0, 49.9f, 0}));
  GameObject& door = CreateObject("Door");
  door.transform.SetPosition({0.7f, 50.9f, 0});
  door.AddComponent<BoxCollider>();
  Walk({}, 0.1f);
  EXPECT_AT(({-0.15f, 49.9f, 0}));
  Destroy(floor);
  Walk({}, 0.5f);
  EXPECT_LT(Place().y, 49.5f);
}

TEST_F(CapsuleMoverTest, StandsInAGroove) {
  for (const float side : {-1.0f, 1.0f}) {
    GameObject& slope = CreateObject("Slope");
    slope.transform.SetPose({side * 2 + 20, 2, 0}, Quaternion::Euler(0, 0, side * 60));
    slope.AddComponent<BoxCollider>().SetSize({6, 0.2f, 6});
  }
  Start({20, 6, 0});
  Walk({}, 3);
  EXPECT_TRUE(mover->IsGrounded());
  EXPECT_FALSE(mover->IsSliding()) << "or it could never jump out";
}

TEST_F(CapsuleMoverTest, ClimbsNoSteepSlopeByJumps) {
  GameObject& slope = CreateObject("Slope");
  slope.transform.SetPose({20, 0, 0}, Quaternion::Euler(0, 0, 65));
  slope.AddComponent<BoxCollider>().SetSize({30, 0.4f, 6});
  Start({16, 0, 0});
  for (int frame = 0; frame < 300; ++frame) {
    if (mover->IsGrounded() && !mover->IsSliding()) fallSpeed = 5;
    Walk({5, 0, 0}, FRAME);
  }
  EXPECT_LT(highest, 3) << "no higher than from the ground";
}

TEST_F(CapsuleMoverTest, JumpsOutFromBetweenATreeAndASteepSlope) {
  GameObject &slope = CreateObject("Slope"), &tree = CreateObject("Tree");
  slope.AddComponent<BoxCollider>().SetSize({12, 0.4f, 12});
  auto& trunk = tree.AddComponent<CapsuleCollider>();
  trunk.SetRadius(0.35f), trunk.SetHeight(8);
  struct Fall {
    float turn, tree;
    Vector3 from, velocity;
  };
  for (const Fall& fall : {Fall{0, 22.6f, {22, 7, 0.05f}, {}},             // no lower place fits
                           Fall{20, 22.7f, {22.1f, 6, 1}, {-2, 0, 0}}}) {  // down to the ground beside the slope
    slope.transform.SetPose({20, 2, 0}, Quaternion::Euler(0, fall.turn, -50));
    tree.transform.SetPosition({fall.tree, 4, 0});
    Start(fall.from);
    Walk(fall.velocity, 1);
    Walk({}, 1);
    EXPECT_TRUE(mover->IsGrounded()) << fall.turn;
    const float low = highest = Place().y;
    fallSpeed = 5;
    Walk({}, 1);
    EXPECT_GT(highest, low + 1) << fall.turn;
  }
}

TEST_F(CapsuleMoverTest, PassesWaterAndWhatItsLayerIgnores) {
  Start({12, 0, 8});
  Walk({0, 0, 3}, 2);
  EXPECT_NEAR(Place().z, 14, 0.1f);
  mover->gameObject->layer = 8;
  Physics3D().SetLayersCollide(8, 0, false);
  app.scenes.FindByName("Ground")->layer = 9;
  Start({0, 0, 4});
  Walk({0, 0, 3}, 1);
  EXPECT_NEAR(Place().z, 7, 0.1f);
}
