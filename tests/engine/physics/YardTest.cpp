// The same yard in 3D and in 2D, with all parts of physics together.
#include <gtest/gtest.h>

#include <cstring>

#include "engine/physics/CapsuleMover.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "tests/kit/TestApp.h"

using namespace engine;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

// Knows whether it is in water, as characters do.
class Swimmer : public Described<Swimmer, Component> {
 public:
  void OnTriggerEnter(Collider& other) override {
    if (other.gameObject->layer == Layers::WATER) isInWater = true, ++dives;
  }
  void OnTriggerExit(Collider& other) override {
    if (other.gameObject->layer == Layers::WATER) isInWater = false;
  }
  bool isInWater = false;
  int dives = 0;
};

struct Yard : TestApp {
  explicit Yard(const char* scene) : TestApp({}, {.assets = KALVORA_SOURCE_DIR "/tests/assets"}) {
    EXPECT_TRUE(scenes.LoadNow(scene));
    EXPECT_EQ(assets.ProblemCount(), 0);
  }
};

std::vector<std::string> Names(std::span<const PhysicsHit> hits) {
  std::vector<std::string> names;
  for (const PhysicsHit& hit : hits) names.push_back(hit.Object()->name);
  return names;
}

}  // namespace

TEST(YardTest, CastsGoThroughEveryFilter) {
  constexpr LayerMask all{LayerMask::ALL}, water{1 << Layers::WATER}, dry{~water.value};
  const struct {
    const char* scene;
    Vector3 from, direction;
  } yards[] = {{"Yard", {12, 5, 12}, {0, -1, 0}}, {"Yard2D", {20, 5, 0}, {0, -1, 0}}};
  for (const auto& [scene, from, direction] : yards) {
    const Yard yard(scene);
    PhysicsSpace& space = scene == std::string("Yard") ? Physics3D() : Physics2D();
    const auto names = [&](const QueryFilter& filter) {
      PhysicsHit hits[9];
      const auto ray = Names(std::span(hits, space.RaycastAll(from, direction, 20, hits, filter)));
      const auto ball = Names(std::span(hits, space.CastAll(Shape::Sphere(from, 0.3f), direction, 20, hits, filter)));
      const auto box =
          Names(std::span(hits, space.CastAll(Shape::Box(from, {0.2f, 0.2f, 0.2f}), direction, 20, hits, filter)));
      EXPECT_EQ(ray, ball);
      EXPECT_EQ(ray, box);
      return ray;
    };
    EXPECT_THAT(names({}), UnorderedElementsAre("Water", "Ground"));
    EXPECT_THAT(names({water}), ElementsAre("Water"));
    EXPECT_THAT(names({dry}), ElementsAre("Ground"));
    EXPECT_THAT(names({all, QueryTriggers::Ignore}), ElementsAre("Ground"));
    EXPECT_THAT(names({water, QueryTriggers::Ignore}), ElementsAre());
  }
}

TEST(YardTest, WhoWalksThroughWaterHearsOfIt) {
  Yard yard("Yard");
  GameObject& walker = CreateObject("Walker");
  walker.transform.SetPosition({12, 0, 5});
  auto& mover = walker.AddComponent<CapsuleMover>();
  mover.SetSize(0.35f, 1.8f, {0, 0.9f, 0});
  const auto& swimmer = walker.AddComponent<Swimmer>();
  std::vector<float> shores;
  for (int i = 0; i < 250; ++i) {
    const bool before = swimmer.isInWater;
    mover.Move({0, 0, 0.06f});
    yard.Frame(0.02);
    if (swimmer.isInWater != before) shores.push_back(walker.transform.Position().z);
  }
  EXPECT_THAT(shores, ElementsAre(testing::FloatNear(8.65f, 0.07f), testing::FloatNear(15.35f, 0.07f)));
  EXPECT_EQ(swimmer.dives, 1);
}

// In 2D a character is a body that can't rotate. Its owner sets the speed; physics does the rest.
TEST(YardTest, WalksJumpsSlidesAndFallsIn2D) {
  Yard yard("Yard2D");
  GameObject& walker = CreateObject("Walker");
  walker.AddComponent<CircleCollider2D>();
  auto& body = walker.AddComponent<RigidBody2D>();
  body.freezeRotation = true;
  body.friction = 0;
  const auto& swimmer = walker.AddComponent<Swimmer>();
  const auto place = [&] { return walker.transform.Position(); };
  const auto walk = [&](float speed, int steps) {
    for (int i = 0; i < steps; ++i) {
      body.velocity.x = speed;
      yard.Frame(0.02);
    }
  };
  const auto start = [&](float x, float y) {
    walker.transform.SetPosition({x, y, 0});
    body.velocity = {};
  };

  start(-16, -0.5f);
  walk(4, 100);
  EXPECT_NEAR(place().x, -13, 0.05f) << "the box stops it";
  start(-13.05f, -0.5f);
  body.velocity.y = 7;
  walk(4, 100);
  EXPECT_GT(place().x, -11) << "a jump gets over it";

  start(-6, -0.5f);
  walk(3, 120);
  EXPECT_NEAR(place().y, 1.5f, 0.05f) << "up the ramp";
  start(-2, 1);
  walk(0, 1);
  for (int i = 0; i < 100; ++i) yard.Frame(0.02);
  EXPECT_LT(place().x, -4) << "without a grip it slides down";
  start(5, 1.5f);
  walk(0, 100);
  EXPECT_NEAR(place().y, -0.5f, 0.02f) << "it falls beside the ramp";

  start(14, -0.5f);
  walk(4, 100);
  EXPECT_LT(place().x, 15.5f) << "the door is shut";
  yard.scenes.FindByName("Door")->transform.Translate({0, 5, 0});
  walk(4, 60);
  EXPECT_TRUE(swimmer.isInWater);
  walk(4, 60);
  EXPECT_FALSE(swimmer.isInWater);
  EXPECT_EQ(swimmer.dives, 1);
}

// ---------------------------------------------------------------- the same again

namespace {

class Hash {
 public:
  void Add(float value) {
    uint32_t bits;
    std::memcpy(&bits, &value, sizeof bits);
    hash_ = (hash_ ^ bits) * 1099511628211u;
  }
  void Add(const Vector3& v) { Add(v.x), Add(v.y), Add(v.z); }
  uint64_t Value() const { return hash_; }

 private:
  uint64_t hash_ = 14695981039346656037u;
};

// Thirty walkers and thirty balls push each other for ten seconds.
uint64_t RunCrowd() {
  Yard yard("Yard");
  std::vector<CapsuleMover*> movers;
  std::vector<RigidBody*> balls;
  const auto place = [&] {
    return Vector3{yard.random.Range(-9.0f, 9.0f), yard.random.Range(1.0f, 6.0f), yard.random.Range(-9.0f, 12.0f)};
  };
  for (int i = 0; i < 30; ++i) {
    GameObject &walker = CreateObject("Walker"), &ball = CreateObject("Ball");
    walker.transform.SetPosition(place());
    movers.push_back(&walker.AddComponent<CapsuleMover>());
    walker.AddComponent<Swimmer>();
    ball.transform.SetPosition(place());
    if (i % 2) ball.AddComponent<SphereCollider>();
    else ball.AddComponent<BoxCollider>();
    balls.push_back(&ball.AddComponent<RigidBody>());
  }
  Hash hash;
  for (int step = 0; step < 500; ++step) {
    if (step % 50 == 0) yard.scenes.FindByName("Door")->transform.Translate({0, step % 100 ? 3.0f : -3.0f, 0});
    for (CapsuleMover* mover : movers) {
      const Vector3 way = Quaternion::Euler(0, yard.random.Range(0.0f, 360.0f), 0) * Vector3{0, 0, 0.1f};
      mover->Move(way + Vector3{0, mover->IsGrounded() ? 0 : -0.1f, 0});
    }
    yard.Frame(0.02);
    for (const CapsuleMover* mover : movers) hash.Add(mover->transform->Position());
    for (const RigidBody* ball : balls)
      hash.Add(ball->transform->Position()), hash.Add(ball->transform->Rotation() * Vector3::One());
  }
  return hash.Value();
}

}  // namespace

TEST(YardTest, TheSameInputsGiveTheSameState) {
  const uint64_t first = RunCrowd();
  EXPECT_EQ(RunCrowd(), first);
  RecordProperty("state", Str(first));  // the same for other builds on this machine
}
