#include <gtest/gtest.h>

#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "tests/kit/TestApp.h"

using namespace engine;

namespace {

constexpr double STEP = 0.02;

// The same test in 3D and in 2D: a ball or disc of radius 0.5, and a floor whose top is at 0.
struct World3D {
  using Body = RigidBody;
  using Ball = SphereCollider;
  static void AddBox(GameObject& object, const Vector3& size) { object.AddComponent<BoxCollider>().SetSize(size); }
};
struct World2D {
  using Body = RigidBody2D;
  using Ball = CircleCollider2D;
  static void AddBox(GameObject& object, const Vector3& size) {
    object.AddComponent<BoxCollider2D>().SetSize(size.XY());
  }
};

template <class World>
class RigidBodyTest : public testing::Test {
 protected:
  RigidBodyTest() { AddBox("Floor", {0, -0.5f, 0}, {100, 1, 100}); }
  static GameObject& AddBox(const char* name, const Vector3& position, const Vector3& size) {
    GameObject& box = CreateObject(name);
    box.transform.SetPosition(position);
    World::AddBox(box, size);
    return box;
  }
  static BaseRigidBody& AddBall(const Vector3& position) {
    GameObject& ball = CreateObject("Ball");
    ball.transform.SetPosition(position);
    ball.AddComponent<typename World::Ball>();
    return ball.AddComponent<typename World::Body>();
  }
  void Steps(int count) { app.Frames(count, STEP); }
  TestApp app;
};

using Worlds = testing::Types<World3D, World2D>;
TYPED_TEST_SUITE(RigidBodyTest, Worlds);

}  // namespace

TYPED_TEST(RigidBodyTest, FallsRestsAndSleepsUntilTheFloorGoes) {
  BaseRigidBody& ball = this->AddBall({0, 3, 0});
  this->Steps(25);
  EXPECT_NEAR(ball.velocity.y, -9.81f * 0.5f, 0.1f);
  EXPECT_NEAR(ball.transform->Position().y, 3 - 9.81f * 0.125f, 0.15f);
  this->Steps(200);
  EXPECT_NEAR(ball.transform->Position().y, 0.5f, 0.02f);
  EXPECT_TRUE(ball.IsSleeping());
  Destroy(*this->app.scenes.FindByName("Floor"));
  this->Steps(50);
  EXPECT_LT(ball.transform->Position().y, -2);
}

TYPED_TEST(RigidBodyTest, GoesWhereForcesTakeIt) {
  const struct {
    void (*prepare)(BaseRigidBody&);
    Vector3 velocity;  // after half a second
  } cases[] = {
      {[](BaseRigidBody& b) { b.useGravity = false; }, {}},
      {[](BaseRigidBody& b) { b.gravityScale = 0.5f; }, {0, -9.81f / 4, 0}},
      {[](BaseRigidBody& b) {
         b.mass = 4;
         b.useGravity = false;
         b.AddImpulse({8, 0, 0});
       },
       {2, 0, 0}},
      {[](BaseRigidBody& b) {
         b.mass = 4;
         b.useGravity = false;
         b.AddForce({100, 0, 0});
       },
       {0.5f, 0, 0}},
      {[](BaseRigidBody& b) {
         b.useGravity = false;
         b.drag = 5;
         b.velocity = {3, 0, 0};
       },
       {3 * 0.0718f, 0, 0}},
      {[](BaseRigidBody& b) {
         b.freezePosition = true;
         b.velocity = {3, 0, 0};
       },
       {}},
      {[](BaseRigidBody& b) {
         b.isKinematic = true;
         b.velocity = {3, 0, 0};
       },
       {3, 0, 0}},
  };
  for (const auto& [prepare, velocity] : cases) {
    BaseRigidBody& ball = this->AddBall({0, 50, 4});
    prepare(ball);
    this->Steps(25);
    EXPECT_LT(Distance(ball.velocity, velocity), 0.02f)
        << &prepare - &cases[0].prepare << ": " << ball.velocity.x << " " << ball.velocity.y;
    if (velocity == Vector3(3, 0, 0)) EXPECT_NEAR(ball.transform->Position().x, 1.5f, 0.01f);
    EXPECT_EQ(ball.transform->Position().z, 4) << "its layer in 2D";
    DestroyNow(*ball.gameObject);
  }
}

TYPED_TEST(RigidBodyTest, IsStoppedByWallsAndBounces) {
  this->AddBox("Wall", {5, 5, 0}, {1, 10, 10});
  BaseRigidBody& ball = this->AddBall({0, 5, 0});
  ball.useGravity = false;
  ball.bounciness = 0.5f;
  ball.velocity = {10, 0, 0};
  Vector3 impulse;
  int contacts = 0;
  ball.onContact.Add(nullptr, [&](const BodyContact& contact) {
    EXPECT_EQ(contact.other.Name(), "Wall");
    EXPECT_NEAR(contact.normal.x, -1, 0.01f);
    impulse += contact.impulse;
    ++contacts;
  });
  this->Steps(50);
  EXPECT_NEAR(ball.velocity.x, -5, 0.2f);
  EXPECT_NEAR(impulse.x, -15, 0.5f);
  EXPECT_GE(contacts, 1);
}

TYPED_TEST(RigidBodyTest, FastOnesDontPassThroughThinWalls) {
  this->AddBox("Wall", {10, 5, 0}, {0.1f, 10, 10});
  BaseRigidBody& ball = this->AddBall({0, 5, 0});
  ball.useGravity = false;
  ball.velocity = {90, 0, 0};
  this->Steps(20);
  EXPECT_LT(ball.transform->Position().x, 10);
}

TYPED_TEST(RigidBodyTest, RollsDownASlope) {
  this->AddBox("Slope", {0, 1, 0}, {6, 0.2f, 3}).transform.SetRotation(Quaternion::Euler(0, 0, -20));
  BaseRigidBody& ball = this->AddBall({-1, 3, 0});
  this->Steps(200);
  EXPECT_GT(ball.transform->Position().x, 3);
  EXPECT_NE(ball.transform->Rotation(), Quaternion()) << "it is seen to roll";
}

TYPED_TEST(RigidBodyTest, ItsOwnerMayPlaceItAtAnyTime) {
  BaseRigidBody& ball = this->AddBall({0, 0.5f, 0});
  this->Steps(200);
  ASSERT_TRUE(ball.IsSleeping());
  ball.transform->SetPosition({8, 4, 0});
  ball.velocity = {0, 1, 0};
  this->Steps(1);
  EXPECT_NEAR(ball.transform->Position().x, 8, 0.01f);
  EXPECT_NEAR(ball.transform->Position().y, 4.02f, 0.01f);
  this->Steps(200);
  EXPECT_NEAR(ball.transform->Position().y, 0.5f, 0.02f);
}

TYPED_TEST(RigidBodyTest, MovingObstaclesPushIt) {
  BaseRigidBody& ball = this->AddBall({0, 0.5f, 0});
  this->Steps(200);
  ASSERT_TRUE(ball.IsSleeping());
  GameObject& wall = this->AddBox("Wall", {-3, 1, 0}, {1, 2, 5});
  for (int i = 0; i < 200; ++i) {
    wall.transform.Translate({0.02f, 0, 0});
    this->Steps(1);
  }
  EXPECT_GT(ball.transform->Position().x, wall.transform.Position().x + 0.95f);
}

TYPED_TEST(RigidBodyTest, ObeysTheLayerPairs) {
  BaseRigidBody& ghost = this->AddBall({0, 1, 0});
  ghost.gameObject->layer = 9;
  Physics3D().SetLayersCollide(0, 9, false);
  Physics2D().SetLayersCollide(0, 9, false);
  this->Steps(50);
  EXPECT_LT(ghost.transform->Position().y, -2);
}

TYPED_TEST(RigidBodyTest, MovesWithAllItsParts) {
  BaseRigidBody& dumbbell = this->AddBall({0, 5, 0});
  GameObject& other = CreateObject("OtherEnd", dumbbell.gameObject);
  other.transform.SetLocalPosition({2, 0, 0});
  other.AddComponent<typename TypeParam::Ball>();
  this->AddBox("Post", {2, 1, 0}, {0.2f, 2, 0.2f});
  this->Steps(300);
  EXPECT_NEAR(Distance(dumbbell.transform->Position(), other.transform.Position()), 2, 1e-3f);
  EXPECT_GT(other.transform.Position().y, 0.4f);
  EXPECT_GT(dumbbell.transform->Position().y, 0.4f);
  EXPECT_LT(dumbbell.transform->Position().y, 2.4f);
}

// A missile is a trigger with a body: it passes through everything, and is told what it touches.
TYPED_TEST(RigidBodyTest, TriggersFlyThrough) {
  this->AddBox("Wall", {5, 5, 0}, {1, 10, 10});
  BaseRigidBody& missile = this->AddBall({0, 5, 0});
  missile.gameObject->template GetComponent<Collider>()->SetTrigger(true);
  missile.useGravity = false;
  missile.velocity = {20, 0, 0};
  this->Steps(50);
  EXPECT_NEAR(missile.transform->Position().x, 20, 0.1f);
}

// Invalid numbers, from a bad message or bad data, must not disturb other bodies.
TYPED_TEST(RigidBodyTest, NonsenseStaysWhereItIs) {
  const float nothing = std::numeric_limits<float>::quiet_NaN();
  BaseRigidBody& sound = this->AddBall({0, 3, 0});
  this->AddBall({1, 3, 0}).transform->SetPosition({nothing, 0, 0});
  this->AddBall({2, 3, 0}).velocity = {1e30f, nothing, 0};
  this->AddBall({3, 3, 0}).mass = 0;
  this->AddBox("Flat", {4, 3, 0}, {0, 0, 0}).template AddComponent<typename TypeParam::Body>();
  this->AddBox("Thread", {5, 3, 0}, {1e-4f, 3, 1e-4f}).template AddComponent<typename TypeParam::Body>();
  GameObject& crumb = this->AddBall({-5, 3, 0}).gameObject[0];
  crumb.transform.SetLocalScale({0.001f, 0.001f, 0.001f});
  this->Steps(200);
  EXPECT_NEAR(sound.transform->Position().y, 0.5f, 0.02f);
  PhysicsHit hit;
  PhysicsSpace& space = sound.Is2D() ? Physics2D() : Physics3D();
  EXPECT_FALSE(space.Raycast({nothing, 0, 0}, {1, 0, 0}, 10, hit));
  EXPECT_FALSE(space.Raycast({}, {nothing, 0, 0}, 10, hit));
  EXPECT_TRUE(space.Raycast({0, 9, 0}, {0, -1, 0}, std::numeric_limits<float>::infinity(), hit));
}

// A model without faces makes such a mesh.
TEST(RigidBodyOfAnEmptyMesh, MeetsNothing) {
  TestApp app;
  GameObject& floor = CreateObject("Floor");
  floor.AddComponent<BoxCollider>().SetSize({100, 1, 100});
  GameObject& ghost = CreateObject("Ghost");
  ghost.AddComponent<MeshCollider>().SetMesh(&app.assets.Create<CollisionMesh>("Nothing"));
  ghost.AddComponent<RigidBody>();
  app.Frames(100, STEP);
  EXPECT_LT(ghost.transform.Position().y, -10);
}
