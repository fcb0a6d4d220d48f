#include <gtest/gtest.h>

#include "engine/physics/CapsuleMover.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "tests/kit/TestApp.h"

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Notes the trigger events that it gets.
class Guard : public Described<Guard, Component> {
 public:
  void OnTriggerEnter(Collider& other) override { told.push_back("enter " + other.Name()); }
  void OnTriggerStay(Collider&) override { ++stays; }
  void OnTriggerExit(Collider& other) override { told.push_back("exit " + other.Name()); }
  std::vector<std::string> told;
  int stays = 0;
};

constexpr double STEP = 0.02;

class TriggersTest : public testing::Test {
 protected:
  template <class Shape>
  Collider& Make(const char* name, bool isTrigger, float x = 0) {
    GameObject& object = CreateObject(name);
    object.transform.SetPosition({x, 0, 0});
    auto& collider = object.AddComponent<Shape>();
    collider.SetTrigger(isTrigger);
    return collider;
  }
  TestApp app;
};

}  // namespace

TEST_F(TriggersTest, WhoBeginsToListenLaterHearsToo) {
  Collider& area = Make<BoxCollider>("Area", true);
  Collider& visitor = Make<SphereCollider>("Visitor", false);
  visitor.gameObject->AddComponent<RigidBody>().isKinematic = true;
  app.Frames(3, STEP);
  auto& guard = area.gameObject->AddComponent<Guard>();
  app.Frames(1, STEP);
  EXPECT_THAT(guard.told, ElementsAre("enter Visitor"));
  area.SetTrigger(false);
  app.Frames(1, STEP);
  EXPECT_THAT(guard.told, ElementsAre("enter Visitor", "exit Visitor"));
}

TEST_F(TriggersTest, TellOfEachVisitOnce) {
  Collider& area = Make<BoxCollider>("Area", true);
  auto& guard = area.gameObject->AddComponent<Guard>();
  Collider& visitor = Make<SphereCollider>("Visitor", false, 5);
  visitor.gameObject->AddComponent<RigidBody>().isKinematic = true;
  Guard& visitorsOwn = visitor.gameObject->AddComponent<Guard>();
  app.Frames(2, STEP);
  EXPECT_THAT(guard.told, IsEmpty());
  visitor.transform->SetPosition({0.9f, 0, 0});
  app.Frames(3, STEP);
  EXPECT_THAT(guard.told, ElementsAre("enter Visitor"));
  EXPECT_EQ(guard.stays, 3) << "one for each step";
  visitor.transform->SetPosition({1.1f, 0, 0});
  app.Frames(2, STEP);
  EXPECT_THAT(guard.told, ElementsAre("enter Visitor", "exit Visitor"));
  EXPECT_EQ(guard.stays, 3);
  EXPECT_THAT(visitorsOwn.told, ElementsAre("enter Area", "exit Area")) << "both sides hear of it";
}

TEST_F(TriggersTest, CharactersMayListenForWaterAlone) {
  Collider& diver = Make<CapsuleCollider>("Diver", false);
  diver.gameObject->AddComponent<CapsuleMover>().Capsule().SetHeardLayers({1 << Layers::WATER});
  auto& ears = diver.gameObject->AddComponent<Guard>();
  Make<BoxCollider>("Meadow", true);
  Collider& lake = Make<BoxCollider>("Lake", true, 5);
  lake.gameObject->layer = Layers::WATER;
  app.Frames(2, STEP);
  EXPECT_THAT(ears.told, IsEmpty());
  diver.transform->SetPosition({5, 0, 0});
  app.Frames(2, STEP);
  diver.transform->SetPosition({0, 0, 0});
  app.Frames(2, STEP);
  EXPECT_THAT(ears.told, ElementsAre("enter Lake", "exit Lake"));
  // Components that listen to all layers still notice it.
  Collider& area = Make<BoxCollider>("Area", true);
  auto& guard = area.gameObject->AddComponent<Guard>();
  app.Frames(1, STEP);
  EXPECT_THAT(guard.told, ElementsAre("enter Diver"));
}

TEST_F(TriggersTest, OneOfTheTwoMustBeATriggerAndOneMustMove) {
  const struct {
    bool triggerA, triggerB, bodyA, bodyB, told;
  } cases[] = {{true, false, false, false, false}, {true, false, true, false, true},
               {true, false, false, true, true},   {true, true, true, true, true},
               {true, true, false, false, false},  {false, false, true, true, false}};
  for (const auto& each : cases) {
    Collider &a = Make<BoxCollider>("A", each.triggerA), &b = Make<BoxCollider>("B", each.triggerB);
    if (each.bodyA) a.gameObject->AddComponent<RigidBody>().isKinematic = true;
    if (each.bodyB) b.gameObject->AddComponent<RigidBody>().isKinematic = true;
    const auto& guard = a.gameObject->AddComponent<Guard>();
    app.Frame(STEP);
    EXPECT_EQ(guard.told.size(), each.told ? 1u : 0u) << &each - cases;
    DestroyNow(*a.gameObject);
    DestroyNow(*b.gameObject);
  }
}

TEST_F(TriggersTest, TellTheBodyToo) {
  Collider& hull = Make<BoxCollider>("Hull", false);
  GameObject& ship = CreateObject("Ship");
  hull.gameObject->SetParent(&ship);
  const auto& guard = ship.AddComponent<Guard>();
  Make<BoxCollider>("Harbour", true);
  app.Frame(STEP);
  EXPECT_THAT(guard.told, IsEmpty());
  ship.AddComponent<RigidBody>().isKinematic = true;
  app.Frame(STEP);
  EXPECT_THAT(guard.told, ElementsAre("enter Harbour")) << "a body added later counts";
}

TEST_F(TriggersTest, SayNothingOfTheDestroyedAndTheDeactivated) {
  auto& guard = Make<BoxCollider>("Area", true).gameObject->AddComponent<Guard>();
  Collider &first = Make<SphereCollider>("First", false), &second = Make<SphereCollider>("Second", false);
  first.gameObject->AddComponent<RigidBody>().isKinematic = true;
  second.gameObject->AddComponent<RigidBody>().isKinematic = true;
  app.Frame(STEP);
  Destroy(*first.gameObject);
  second.gameObject->SetActive(false);
  app.Frames(2, STEP);
  EXPECT_THAT(guard.told, ElementsAre("enter First", "enter Second"));
  second.gameObject->SetActive(true);
  app.Frame(STEP);
  EXPECT_THAT(guard.told, ElementsAre("enter First", "enter Second", "enter Second"));
}

TEST_F(TriggersTest, IgnoreWhatIsMovedForAQueryAndPutBack) {
  Collider& area = Make<BoxCollider>("Area", true);
  auto& guard = area.gameObject->AddComponent<Guard>();
  Collider& box = Make<BoxCollider>("HitBox", true, 9);
  box.gameObject->AddComponent<RigidBody>().isKinematic = true;
  app.Frame(STEP);
  box.transform->SetPosition({});
  PhysicsHit hits[4];
  EXPECT_EQ(Physics3D().RaycastAll({0, 0, -5}, {0, 0, 1}, 9, hits), 2u);
  box.transform->SetPosition({9, 0, 0});
  app.Frames(2, STEP);
  EXPECT_THAT(guard.told, IsEmpty());
}

TEST_F(TriggersTest, ObeyTheLayerPairs) {
  Collider& area = Make<CircleCollider2D>("Area", true);
  auto& guard = area.gameObject->AddComponent<Guard>();
  Collider& visitor = Make<BoxCollider2D>("Visitor", false);
  visitor.gameObject->AddComponent<RigidBody2D>().isKinematic = true;
  visitor.gameObject->layer = 9;
  Physics2D().SetLayersCollide(9, 0, false);
  app.Frame(STEP);
  EXPECT_THAT(guard.told, IsEmpty());
  Physics2D().SetLayersCollide(0, 9, true);
  app.Frame(STEP);
  EXPECT_THAT(guard.told, ElementsAre("enter Visitor"));
}

// A listener may destroy whatever its events are about, also itself.
TEST_F(TriggersTest, ListenersMayEndWhatTheyHearOf) {
  class Mine : public Described<Mine, Component> {
   public:
    void OnTriggerEnter(Collider& other) override {
      ++hits;
      DestroyNow(*other.gameObject);
      DestroyNow(*gameObject);
    }
    int hits = 0;
  };
  Collider& box = Make<BoxCollider>("Mine", true);
  const auto& mine = box.gameObject->AddComponent<Mine>();
  for (int i = 0; i < 3; ++i)
    Make<BoxCollider>("Visitor", false).gameObject->AddComponent<RigidBody>().isKinematic = true;
  bool looked = false;
  app.At(Stage::NetworkOut).Add(nullptr, [&] {
    if (!looked) EXPECT_EQ(mine.hits, 1);
    looked = true;
  });
  app.Frame(STEP);
  EXPECT_TRUE(looked);
  app.Frame(STEP);
}
