#include "gamedata/GameArea.h"

#include "engine/physics/Colliders3D.h"
#include "engine/physics/RigidBody.h"
#include "entities/DamageableEntity.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

namespace {

class Dummy : public engine::Described<Dummy, DamageableEntity> {};

constexpr double STEP = 0.02;

class SafeAreas : public testing::Test {
 protected:
  // Adds an area that is two metres wide.
  GameObject& AddArea(float x) {
    GameObject& object = engine::CreateObject("Area");
    object.transform.SetPosition({x, 0, 0});
    object.AddComponent<engine::BoxCollider>().SetTrigger(true);
    object.transform.SetLocalScale({2, 1, 1});
    object.AddComponent<SafeArea>();
    return object;
  }
  bool IsSafeAt(float x) {
    dummy.transform->SetPosition({x, 0, 0});
    game.Frames(3, STEP);
    return dummy.IsInSafeArea();
  }
  static Dummy& AddDummy() {
    GameObject& object = engine::CreateObject("Dummy");
    object.AddComponent<engine::SphereCollider>().SetRadius(0.1f);
    object.AddComponent<engine::RigidBody>().isKinematic = true;
    return object.AddComponent<Dummy>();
  }
  TestGame game;
  Dummy& dummy = AddDummy();
};

}  // namespace

TEST_F(SafeAreas, HoldUntilTheLastOneIsLeft) {
  AddArea(0);
  AddArea(1.5f);
  EXPECT_FALSE(IsSafeAt(-5));
  EXPECT_TRUE(IsSafeAt(0));
  EXPECT_TRUE(IsSafeAt(0.75f)) << "in both";
  EXPECT_TRUE(IsSafeAt(2));
  EXPECT_FALSE(IsSafeAt(5));
}

TEST_F(SafeAreas, EndWithTheArea) {
  GameObject& area = AddArea(0);
  EXPECT_TRUE(IsSafeAt(0));
  area.SetActive(false);
  EXPECT_FALSE(IsSafeAt(0));
  area.SetActive(true);
  EXPECT_TRUE(IsSafeAt(0));
  auto& collider = *dummy.gameObject->GetComponent<engine::SphereCollider>();
  collider.SetEnabled(false);  // as for passengers of a vehicle
  dummy.transform->SetPosition({5, 0, 0});
  collider.SetEnabled(true);
  EXPECT_FALSE(IsSafeAt(5)) << "carried out of it";
}

TEST_F(SafeAreas, SeeBodiesMadeOfHitBoxes) {
  AddArea(0);
  EXPECT_FALSE(IsSafeAt(5));
  dummy.gameObject->GetComponent<engine::SphereCollider>()->SetEnabled(false);
  EXPECT_TRUE(IsSafeAt(0));
  EXPECT_FALSE(IsSafeAt(5));
}

TEST(GameAreas, DrawPointsOnTheGround) {
  TestGame game;
  auto& area = engine::CreateObject("Area").AddComponent<GameArea>();
  area.transform->SetPosition({10, 3, 20});
  Vector3 point;
  EXPECT_FALSE(area.GetRandomPosition(point)) << "there is no ground";

  GameObject& roof = engine::CreateObject("Roof");
  roof.transform.SetPosition({10, 10, 20});
  roof.AddComponent<engine::BoxCollider>().SetSize({100, 2, 100});
  GameObject& ground = engine::CreateObject("Ground");
  ground.transform.SetPosition({10, -1, 20});
  ground.AddComponent<engine::BoxCollider>().SetSize({100, 2, 100});
  float farthest = 0;
  for (int i = 0; i < 200; ++i) {
    ASSERT_TRUE(area.GetRandomPosition(point));
    EXPECT_NEAR(point.y, 0, 0.001f);
    EXPECT_LE(std::max(std::abs(point.x - 10), std::abs(point.z - 20)), 5);
    farthest = std::max(farthest, std::hypot(point.x - 10, point.z - 20));
  }
  EXPECT_GT(farthest, 5) << "the corners of the square belong to it";

  area.type = GameAreaType::Square;
  area.squareSizeX = 4;
  area.squareSizeZ = 0;
  game.instance.dimensionType = DimensionType::Dimension2D;
  for (int i = 0; i < 50; ++i) {
    ASSERT_TRUE(area.GetRandomPosition(point));
    EXPECT_LE(std::abs(point.x - 10), 2);
    EXPECT_EQ(point.y, 3);
    EXPECT_EQ(point.z, 20);
  }
  EXPECT_EQ(area.GetRandomRotation(), Quaternion::Identity());
}
