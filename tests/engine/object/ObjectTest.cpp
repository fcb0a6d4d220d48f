#include <gtest/gtest.h>

#include <ctime>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/object/GameObject.h"
#include "engine/object/Gradient.h"
#include "tests/kit/TestApp.h"

using namespace engine;
using testing::ElementsAre;

namespace {

std::vector<std::string> calls;  // the calls that the components below got

class IGreets {
 public:
  virtual ~IGreets() = default;
  virtual std::string Greet() const = 0;
};

// Notes every call that it gets.
class Witness : public Described<Witness, Component>, public virtual IGreets {
 public:
  void Awake() override {
    Note("Awake");
    if (onAwake) onAwake(*this);
  }
  void OnEnable() override { Note("OnEnable"); }
  void Start() override { Note("Start"); }
  void FixedUpdate() override { ++fixedSteps; }
  void Update() override {
    ++updates;
    if (throws) throw std::runtime_error("broken");
  }
  void OnDisable() override { Note("OnDisable"); }
  void OnDestroy() override { Note("OnDestroy"); }
  std::string Greet() const override { return "hello from " + Name(); }
  using Component::JoinFrames;
  using Component::LeaveFrames;

  std::function<void(Witness&)> onAwake;
  int updates = 0, fixedSteps = 0;
  bool throws = false;

 private:
  void Note(const char* call) { calls.push_back(Name() + "." + call); }
};

class Quiet : public Described<Quiet, Component> {};

class ObjectTest : public testing::Test {
 protected:
  void SetUp() override { calls.clear(); }
  TestApp app;
};

}  // namespace

TEST_F(ObjectTest, LivesInOrder) {
  GameObject& object = CreateObject("Door");
  auto& witness = object.AddComponent<Witness>();
  EXPECT_THAT(calls, ElementsAre("Door.Awake", "Door.OnEnable"));
  app.Frames(3);
  EXPECT_EQ(witness.updates, 3);
  object.SetActive(false);
  for (const bool enabled : {false, true}) witness.SetEnabled(enabled);  // that shows when the object is active again
  app.Frames(3);
  EXPECT_EQ(witness.updates, 3);
  object.SetActive(true);
  app.Frames(1);
  const Ref<Witness> ref(&witness);
  Destroy(object);
  EXPECT_FALSE(ref) << "a Ref reads none from the call on";
  EXPECT_EQ(witness.Greet(), "hello from Door") << "but the caller can finish with its pointer";
  app.Frame();
  EXPECT_THAT(calls, ElementsAre("Door.Awake", "Door.OnEnable", "Door.Start", "Door.OnDisable", "Door.OnEnable",
                                 "Door.OnDisable", "Door.OnDestroy"));
}

TEST_F(ObjectTest, APartEndsAsAWholeObjectDoes) {
  GameObject& object = CreateObject("Door");
  const Ref<Witness> lock(&object.AddComponent<Witness>());
  DestroyNow(*lock);
  EXPECT_FALSE(lock || object.GetComponent<Witness>());
  EXPECT_THAT(calls, ElementsAre("Door.Awake", "Door.OnEnable", "Door.OnDisable", "Door.OnDestroy"));
}

TEST_F(ObjectTest, GetsNoFramesWhileItRests) {
  auto& witness = CreateObject("Wall").AddComponent<Witness>();
  app.Frames(1);
  witness.LeaveFrames();
  app.Frames(3);
  EXPECT_EQ(witness.updates, 1);
  for (int i = 0; i < 2; ++i) witness.JoinFrames();
  app.Frames(1);
  EXPECT_EQ(witness.updates, 2) << "once a frame, however often it has joined";

  int updates = 0;
  app.At(Stage::NetworkOut).Add(nullptr, [&] { updates = witness.updates; });
  Destroy(*witness.gameObject);
  witness.JoinFrames();
  app.Frames(1);
  EXPECT_EQ(updates, 2) << "it is destroyed when this frame ends";
}

TEST_F(ObjectTest, WakesAWholeTreeBeforeItEnablesAny) {
  GameObject& root = CreateObject("Root");
  root.SetActive(false);
  root.AddComponent<Witness>();
  CreateObject("Child", &root).AddComponent<Witness>();
  EXPECT_TRUE(calls.empty()) << "nothing wakes in an inactive hierarchy";
  root.SetActive(true);
  EXPECT_THAT(calls, ElementsAre("Root.Awake", "Child.Awake", "Root.OnEnable", "Child.OnEnable"));
}

TEST_F(ObjectTest, DestroyedInAwakeNeverStarts) {
  GameObject& object = CreateObject("Second");
  object.SetActive(false);
  object.AddComponent<Witness>().onAwake = [](Witness& self) { Destroy(*self.gameObject); };
  object.SetActive(true);
  app.Frames(2);
  EXPECT_THAT(calls, ElementsAre("Second.Awake", "Second.OnDestroy"));
}

TEST_F(ObjectTest, DeactivatedInAwakeIsDisabledWithoutHavingBeenEnabled) {
  GameObject& object = CreateObject("Shy");
  object.SetActive(false);
  object.AddComponent<Witness>().onAwake = [](Witness& self) { self.gameObject->SetActive(false); };
  object.SetActive(true);
  EXPECT_THAT(calls, ElementsAre("Shy.Awake", "Shy.OnDisable"));
}

TEST_F(ObjectTest, AFailingCallStopsNeitherTheFrameNorTheOthers) {
  auto& broken = CreateObject("Broken").AddComponent<Witness>();
  auto& sound = CreateObject("Sound").AddComponent<Witness>();
  broken.throws = true;
  const LogCapture log;
  app.Frames(2);
  EXPECT_EQ(sound.updates, 2);
  EXPECT_EQ(broken.updates, 2);
  EXPECT_TRUE(log.Has("broken"));
}

TEST_F(ObjectTest, FixedStepsFollowTheClock) {
  auto& witness = CreateObject("Clock").AddComponent<Witness>();
  app.Seconds(2);
  EXPECT_EQ(witness.fixedSteps, 100);
  app.time.timeScale = 0;
  app.Seconds(1);
  EXPECT_EQ(witness.fixedSteps, 100);
  EXPECT_EQ(witness.updates, 180);
}

TEST(TimeTest, BeginsWithTheMachinesClockAndZone) {
  setenv("TZ", "EAST-3", 1);
  tzset();
  const Time time;
  EXPECT_NEAR(static_cast<double>(time.UnixSeconds()), static_cast<double>(std::time(nullptr)), 2);
  EXPECT_EQ(time.secondsEastOfUtc, 3 * 3600);
  unsetenv("TZ");
  tzset();
}

TEST_F(ObjectTest, FindsPartsByClassAndByInterface) {
  GameObject& root = CreateObject("Root");
  root.AddComponent<Quiet>();
  GameObject& child = CreateObject("Child", &root);
  auto& witness = child.AddComponent<Witness>();
  GameObject& hidden = CreateObject("Hidden", &root);
  hidden.SetActive(false);
  hidden.AddComponent<Witness>();

  EXPECT_EQ(root.GetComponentInChildren<IGreets>()->Greet(), "hello from Child");
  EXPECT_EQ(child.GetComponentInParent<Quiet>()->gameObject, &root);
  EXPECT_EQ(root.GetComponentsInChildren<Witness>().size(), 1u);
  EXPECT_EQ(root.GetComponentsInChildren<Witness>(true).size(), 2u);
  EXPECT_EQ(app.scenes.FindAll<IGreets>().size(), 1u);
  EXPECT_EQ(root.GetComponent<Witness>(), nullptr);
  const Ref<IGreets> greeter(&witness);
  DestroyNow(child);
  EXPECT_FALSE(greeter);
}

TEST_F(ObjectTest, KeepsTheWorldOrTheLocalPoseWhenItMoves) {
  GameObject& cart = CreateObject("Cart");
  cart.transform.SetPose({10, 0, 0}, Quaternion::Euler(0, 90, 0));
  cart.transform.SetLocalScale({2, 2, 2});
  GameObject& box = CreateObject("Box");
  box.transform.SetPosition({10, 0, 5});
  box.SetParent(&cart);
  EXPECT_NEAR(Distance(box.transform.Position(), {10, 0, 5}), 0, 1e-4);
  EXPECT_NEAR(Distance(box.transform.LocalPosition(), {-2.5f, 0, 0}), 0, 1e-4);
  EXPECT_NEAR(Distance(box.transform.LossyScale(), {1, 1, 1}), 0, 1e-4);
  cart.transform.SetPosition({0, 0, 0});
  EXPECT_NEAR(Distance(box.transform.Position(), {0, 0, 5}), 0, 1e-4);
  box.SetParent(nullptr, false);
  EXPECT_NEAR(Distance(box.transform.Position(), {-2.5f, 0, 0}), 0, 1e-4);
}

TEST_F(ObjectTest, ACopyStandsInTheWorldOrOnItsParentAsAsked) {
  GameObject &table = CreateObject("Table"), &cup = CreateObject("Cup");
  table.transform.SetPose({5, 0, 0}, Quaternion::Euler(0, 90, 0));
  for (const bool inWorld : {true, false}) {
    const Vector3 place{0, 0, 1};
    const Quaternion turn = Quaternion::Euler(0, 90, 0);
    const GameObject& copy =
        Instantiate(cup, {.position = place, .rotation = turn, .parent = &table, .worldPose = inWorld});
    const Transform& pose = copy.transform;
    EXPECT_NEAR(Distance(inWorld ? pose.Position() : pose.LocalPosition(), place), 0, 1e-4) << inWorld;
    EXPECT_NEAR(Angle(inWorld ? pose.Rotation() : pose.LocalRotation(), turn), 0, 0.1) << inWorld;
  }
}

TEST_F(ObjectTest, GoesToAnyPlaceAmongItsSiblings) {
  GameObject& row = CreateObject("Row");
  for (const char* name : {"a", "b", "c", "d"}) CreateObject(name, &row);
  for (const auto& [name, place, order] : {std::tuple{"a", 2, "bcad"}, {"d", 0, "dbca"}, {"b", 99, "dcab"}}) {
    row.FindChild(name)->SetSiblingIndex(place);
    std::string names;
    for (const auto& child : row.Children()) names += child->name;
    EXPECT_EQ(names, order);
  }
}

TEST_F(ObjectTest, RepeatsUntilDisabled) {
  auto& quiet = CreateObject("Timer").AddComponent<Quiet>();
  int times = 0;
  quiet.Repeat(0.5f, 1, [&] { ++times; });
  app.Seconds(2.75);
  EXPECT_EQ(times, 3);
  quiet.SetEnabled(false);
  app.Seconds(3);
  EXPECT_EQ(times, 3);
}

TEST_F(ObjectTest, SeveralAppsLiveSideBySide) {
  TestApp other;
  CreateObject("Theirs");
  {
    const App::Use use(app);
    CreateObject("Ours");
    EXPECT_NE(app.scenes.FindByName("Ours"), nullptr);
  }
  EXPECT_EQ(other.scenes.FindByName("Ours"), nullptr);
  EXPECT_NE(other.scenes.FindByName("Theirs"), nullptr);
}

TEST(EventTest, HandlersComeAndGoWhileItIsRaised) {
  TestApp app;
  Event<int> event;
  std::vector<int> heard;
  auto& listener = CreateObject("Listener").AddComponent<Quiet>();
  event.Add(&listener, [&](int value) {
    heard.push_back(value);
    event.Add(nullptr, [&](int late) { heard.push_back(late * 100); });
  });
  event.Raise(1);
  EXPECT_THAT(heard, ElementsAre(1)) << "one added during a raise waits for the next";
  Destroy(*listener.gameObject);
  event.Raise(2);
  EXPECT_THAT(heard, ElementsAre(1, 200)) << "a dead owner's handler is dropped";
  event.RemoveAll();
  EXPECT_FALSE(event.HasHandlers());
}

TEST(EventTest, KeepsTheSameMethodOnce) {
  TestApp app;
  Event<> event;
  auto& witness = CreateObject("Witness").AddComponent<Witness>();
  event.Add(&witness, &Witness::Update);
  event.Add(&witness, &Witness::Update);
  event.Raise();
  EXPECT_EQ(witness.updates, 1);
  event.Remove(&witness, &Witness::Update);
  event.Raise();
  EXPECT_EQ(witness.updates, 1);
  event.Add(&witness, &Witness::Update);
  event.RemoveAllOf(&witness);
  event.Raise();
  EXPECT_EQ(witness.updates, 1);
}

TEST(GradientTest, BlendsBetweenItsKeysAndHoldsItsEnds) {
  const Gradient gradient{{{0.2f, Color::Black()}, {0.6f, Color::White()}}};
  const std::pair<float, float> cases[] = {{0, 0}, {0.2f, 0}, {0.4f, 0.5f}, {0.6f, 1}, {1, 1}};
  for (const auto& [at, red] : cases) EXPECT_NEAR(gradient.Evaluate(at).r, red, 1e-6) << at;
  EXPECT_EQ(Gradient().Evaluate(0.5f), Color::White());
}
