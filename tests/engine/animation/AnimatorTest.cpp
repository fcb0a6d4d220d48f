#include "engine/animation/Animator.h"

#include "engine/base/Log.h"
#include "tests/engine/animation/AnimationKit.h"

using namespace engine;

namespace {

constexpr const char* CONTROLLER = R"({ "class": "AnimatorController",
  "parameters": [ { "name": "IsDead", "kind": "Bool" }, { "name": "Hurt", "kind": "Trigger" }, { "name": "Side" }, { "name": "Speed" },
                  { "name": "Rate", "value": 1 }, { "name": "Act", "kind": "Bool" }, { "name": "Kind", "kind": "Integer" } ],
  "layers": [
    { "name": "Base",
      "states": [ { "name": "Move", "x": "Side", "y": "Speed", "speedFrom": "Rate",
                    "blend": [ { "clip": "Idle" }, { "clip": "Ahead", "at": [0, 1] }, { "clip": "Right", "at": [1, 0] } ] },
                  { "name": "Hurt", "clip": "Ouch" }, { "name": "Dead", "clip": "Fall" }, { "name": "Crouch", "clip": "Crouch" } ],
      "transitions": [ { "to": "Dead", "when": ["IsDead"], "seconds": 0.5 }, { "from": "Dead", "to": "Move", "when": ["!IsDead"], "seconds": 0 },
                       { "to": "Hurt", "when": ["Hurt"], "seconds": 0 }, { "from": "Hurt", "to": "Move", "seconds": 0 },
                       { "from": "Move", "to": "Crouch", "when": ["Kind == 1", "Speed < 0.5"], "seconds": 0 },
                       { "from": "Crouch", "to": "Move", "when": ["Speed > 0.5"], "after": 0.5, "seconds": 0 } ] },
    { "name": "Arms", "mask": "UpperBody", "states": [ { "name": "None" }, { "name": "Act", "clip": "Action", "fadeIn": 0.5 } ],
      "transitions": [ { "from": "Act", "to": "None", "when": ["!Act"], "seconds": 0 } ] } ] })";

struct AnimatorStage {
  TestApp app{{{"Figure", CONTROLLER}, {"UpperBody", R"({ "class": "AvatarMask", "bones": ["spine"] })"}}};
  GameObject& hero = MakeFigure();
  AnimatorOverrideController controller{app.assets.Load<AnimatorController>("Figure")};
  Animator& animator = hero.AddComponent<Animator>();

  explicit AnimatorStage() {
    controller.SetClip("Idle", &MakeClip("idle", 1, {{"hips", 0, 0}}));
    controller.SetClip("Ahead", &MakeClip("ahead", 1, {{"hips", 10, 10}}));
    controller.SetClip("Right", &MakeClip("right", 1, {{"hips", 20, 20}}));
    controller.SetClip("Fall", &MakeClip("fall", 1, {{"hips", 100, 200}}, false));
    controller.SetClip("Ouch", &MakeClip("ouch", 1, {{"leg", 5, 5}}, false));
    controller.SetClip("Crouch", &MakeClip("crouch", 1, {}));
    controller.SetClip("Action", &MakeClip("action", 1, {{"spine", 7, 7}, {"leg", 7, 7}}));
    animator.SetController(&controller);
  }
  int32_t State(int layer = 0) { return animator.CurrentState(layer); }
};

TEST(Animator, MixesClipsByParameters) {
  AnimatorStage stage;
  const struct {
    float side, speed, hips;
  } cases[] = {{0, 0, 0}, {0, 1, 10}, {1, 0, 20}, {0, 0.5f, 5}, {0, 7, 10}, {0.5f, 0.5f, 10}, {-3, 0, 0}};
  for (const auto& [side, speed, hips] : cases) {
    stage.animator.SetFloat(AnimatorId("Side"), side);
    stage.animator.SetFloat(AnimatorId("Speed"), speed);
    stage.app.Frame();
    EXPECT_NEAR(X(stage.hero, "hips"), hips, 1e-4) << side << " " << speed;
  }
  stage.controller.SetClip("Ahead", nullptr);  // the other clips take over its weight
  stage.animator.SetFloat(AnimatorId("Side"), 0);
  stage.app.Frame();
  EXPECT_NEAR(X(stage.hero, "hips"), 0, 1e-4);
}

TEST(Animator, FollowsTransitionsAndFades) {
  AnimatorStage stage;
  stage.animator.SetBool(AnimatorId("IsDead"), true);
  stage.app.Frame(0.25);  // the fade to Dead takes half a second
  EXPECT_EQ(stage.State(), AnimatorId("Dead"));
  EXPECT_NEAR(X(stage.hero, "hips"), 50, 1e-3);
  stage.app.Frame(0.25);
  EXPECT_NEAR(X(stage.hero, "hips"), 125, 1e-3);
  stage.app.Seconds(5);  // it stays dead, and the state doesn't begin again
  EXPECT_NEAR(X(stage.hero, "hips"), 200, 1e-3);
  stage.animator.SetBool(AnimatorId("IsDead"), false);
  stage.app.Frame();
  EXPECT_NEAR(X(stage.hero, "hips"), 0, 1e-3);

  // A transition uses up its trigger. The hit ends by itself, and the bone that only it has moved goes back.
  stage.animator.SetTrigger(AnimatorId("Hurt"));
  stage.app.Frame(0.1);
  EXPECT_EQ(stage.State(), AnimatorId("Hurt"));
  EXPECT_FALSE(stage.animator.Bool(AnimatorId("Hurt")));
  EXPECT_EQ(X(stage.hero, "leg"), 5);
  stage.app.Frames(4, 0.21);
  EXPECT_EQ(stage.State(), AnimatorId("Hurt"));
  stage.app.Frame(0.21);
  EXPECT_EQ(stage.State(), AnimatorId("Move"));
  EXPECT_EQ(X(stage.hero, "leg"), 0);

  stage.animator.SetInteger(AnimatorId("Kind"), 1);
  stage.animator.SetFloat(AnimatorId("Speed"), 1);
  stage.app.Frame();
  EXPECT_EQ(stage.State(), AnimatorId("Move"));  // both conditions must hold
  stage.animator.SetFloat(AnimatorId("Speed"), 0);
  stage.app.Frames(2);
  EXPECT_EQ(stage.State(), AnimatorId("Crouch"));
  stage.animator.SetFloat(AnimatorId("Speed"), 1);
  stage.app.Frame();
  EXPECT_EQ(stage.State(), AnimatorId("Crouch")) << "half of it must have been played";
  stage.app.Seconds(0.5);
  EXPECT_EQ(stage.State(), AnimatorId("Move"));
}

TEST(Animator, ALayerMovesOnlyWhatItsMaskAllows) {
  AnimatorStage stage;
  EXPECT_EQ(stage.animator.LayerCount(), 2);
  stage.animator.SetBool(AnimatorId("Act"), true);
  EXPECT_TRUE(stage.animator.Play(AnimatorId("Act"), 1));
  EXPECT_FALSE(stage.animator.Play(AnimatorId("Act"), 0));
  EXPECT_FALSE(stage.animator.Play(AnimatorId("Act"), 2));
  stage.app.Frame(0.25);  // half faded in
  EXPECT_NEAR(X(stage.hero, "spine"), 3.5, 1e-4);
  stage.app.Frame(0.25);
  EXPECT_NEAR(X(stage.hero, "spine"), 7, 1e-4);
  EXPECT_EQ(X(stage.hero, "leg"), 0);
  stage.animator.SetBool(AnimatorId("Act"), false);
  stage.app.Frame();
  EXPECT_EQ(X(stage.hero, "spine"), 0);
}

TEST(Animator, LayersLieUponEachOther) {
  for (const auto& [weight, spine] : {std::pair{1.0f, 7.0f}, {0.5f, 10.5f}, {0.0f, 14.0f}}) {
    AnimatorStage stage;
    auto& controller = stage.app.assets.Create<AnimatorController>("Layers");
    controller.clips = {{"stand", &MakeClip("stand", 1, {{"hips", 10, 10}, {"spine", 10, 10}})},
                        {"lean", &MakeClip("lean", 1, {{"spine", 1, 5}}, false)},
                        {"wave", &MakeClip("wave", 1, {{"spine", 7, 7}, {"leg", 7, 7}})}};
    controller.layers = {{.states = {{.name = "Stand", .clip = "stand"}}},
                         {.states = {{.name = "Lean", .clip = "lean"}}, .additive = true},
                         {.states = {{.name = "Wave", .clip = "wave"}},
                          .mask = stage.app.assets.Load<AvatarMask>("UpperBody"),
                          .weight = weight}};
    stage.animator.SetController(&controller);
    stage.app.Seconds(2);
    EXPECT_NEAR(X(stage.hero, "spine"), spine, 1e-4) << weight;
    EXPECT_NEAR(X(stage.hero, "hips"), 10, 1e-4) << weight;
    EXPECT_EQ(X(stage.hero, "leg"), 0) << weight;
  }
}

TEST(Animator, SpeedComesFromParameterStateAndComponent) {
  AnimatorStage stage;
  stage.animator.SetFloat(AnimatorId("Rate"), 2);
  stage.app.Frame(0.25);
  EXPECT_NEAR(stage.animator.CurrentTime(), 0.5, 1e-6);
  stage.animator.speed = 0;
  stage.app.Seconds(1);
  EXPECT_NEAR(stage.animator.CurrentTime(), 0.5, 1e-6);
  stage.animator.speed = 1;
  stage.animator.SetEnabled(false);
  stage.app.Seconds(1);
  EXPECT_NEAR(stage.animator.CurrentTime(), 0.5, 1e-6);

  stage.animator.SetFloat(AnimatorId("Speed"), 1, 0.1f, 0.1f);
  EXPECT_NEAR(stage.animator.Float(AnimatorId("Speed")), 0.632, 1e-3);
  for (int i = 0; i < 20; ++i) stage.animator.SetFloat(AnimatorId("Speed"), 1, 0.1f, 0.1f);
  EXPECT_EQ(stage.animator.Float(AnimatorId("Speed")), 1);
}

TEST(Animator, StepsWithPhysicsOnRequest) {
  AnimatorStage stage;
  stage.animator.clock = AnimatorClock::Physics;
  stage.app.Frame(0.03);  // one fixed step of 0.02
  EXPECT_NEAR(stage.animator.CurrentTime(), 0.02, 1e-6);
}

// Code in LateUpdate can change the pose after the animator.
class Bender : public Described<Bender, Component> {
 public:
  void LateUpdate() override { gameObject->FindChild("hips")->transform.SetLocalPosition({-1, 0, 0}); }
};
TEST(Animator, LateUpdatesHaveTheLastWord) {
  AnimatorStage stage;
  Bender& bender = stage.hero.AddComponent<Bender>();
  stage.animator.SetFloat(AnimatorId("Speed"), 1);
  stage.app.Frames(2);
  EXPECT_EQ(X(stage.hero, "hips"), -1);
  bender.SetEnabled(false);
  stage.app.Frame();
  EXPECT_EQ(X(stage.hero, "hips"), 10);

  auto other = std::make_unique<AnimatorOverrideController>(stage.app.assets.Load<AnimatorController>("Figure"));
  stage.animator.SetController(other.get());
  other.reset();
  stage.app.Frame();
  stage.animator.SetBool(AnimatorId("IsDead"), true);
  EXPECT_FALSE(stage.animator.Bool(AnimatorId("IsDead")));
  EXPECT_FALSE(stage.animator.Play(AnimatorId("Move")));
}

class Listener : public Described<Listener, Component> {
 public:
  static void Describe(ClassBuilder<Listener>& listener) { listener.Methods<&Listener::Step, &Listener::Vanish>(); }
  void Step() { ++steps; }
  void Vanish() { DestroyNow(*gameObject); }
  int steps = 0;
};

TEST(Animator, ClipsCallMethodsByName) {
  AnimatorStage stage;
  Listener& listener = stage.hero.AddComponent<Listener>();
  AnimationClip& walk = MakeClip("walk", 1, {{"hips", 0, 0}});
  walk.events = {{0, "Step"}, {0.5f, "Step"}, {0.7f, "NobodyHasThis"}};
  stage.controller.SetClip("Idle", &walk);
  const int expected[] = {1, 1, 2, 2, 3, 3, 4};  // each step is 0.25 s; events at 0, 0.5, 1 and 1.5
  for (const int steps : expected) {
    stage.app.Frame(0.25);
    EXPECT_EQ(listener.steps, steps);
  }
  AnimationClip& fall = MakeClip("fall2", 0.5, {{"hips", 0, 0}}, false);
  fall.events = {{1, "Step"}};
  stage.controller.SetClip("Fall", &fall);
  stage.animator.SetBool(AnimatorId("IsDead"), true);
  stage.app.Frames(8, 0.25);
  EXPECT_EQ(listener.steps, 5);  // once, at its end; a clip that fades out raises no events

  stage.controller.SetClip("Action", &fall);
  for (const int layer : {0, 1}) stage.animator.Play(AnimatorId(layer == 0 ? "Dead" : "Act"), layer);
  stage.app.Frames(8, 0.25);
  EXPECT_EQ(listener.steps, 6) << "on all layers it is one clip";

  walk.events = {{0, "Vanish"}};
  stage.animator.SetBool(AnimatorId("IsDead"), false);
  stage.app.Frames(2);
  EXPECT_FALSE(stage.app.scenes.FindByName("Hero"));
}

// Moves with its clips, by calling ApplyRootMotion in OnAnimatorMove.
class Walker : public Described<Walker, Component> {
 public:
  void OnAnimatorMove() override { gameObject->GetComponent<Animator>()->ApplyRootMotion(*transform); }
};

TEST(Animator, CarriesTheFigureWhenAsked) {
  for (const AnimatorClock clock : {AnimatorClock::Frames, AnimatorClock::Physics}) {
    AnimatorStage stage;
    stage.hero.AddComponent<Walker>();
    stage.hero.transform.SetRotation(Quaternion::Euler(0, 90, 0));
    stage.animator.clock = clock;
    AnimationClip& inPlace = MakeClip("in place", 1, {{"hips", 3, 3}});
    inPlace.speed = 2;
    stage.controller.SetClip("Idle", &inPlace);
    stage.app.Frames(100, 0.025);
    EXPECT_NEAR(stage.hero.transform.Position().x, 5, 1e-3);

    stage.hero.transform.SetPosition({});
    stage.controller.SetClip("Idle", &MakeClip("with root", 1, {{"hips", 3, 3}, {"root", 1, 4}}));
    stage.app.Frames(100, 0.025);  // two and a half rounds of three metres
    EXPECT_NEAR(stage.hero.transform.Position().z, -7.5, 1e-2);
  }
}

// A figure that is made late in a frame is still drawn in its first pose.
class Maker : public Described<Maker, Component> {
 public:
  void LateUpdate() override {
    if (made) return;
    made = &MakeFigure();
    made->AddComponent<Animator>().SetController(controller);
  }
  AnimatorController* controller = nullptr;
  GameObject* made = nullptr;
};
TEST(Animator, IsPosedBeforeItIsFirstDrawn) {
  AnimatorStage stage;
  stage.controller.SetClip("Idle", &MakeClip("late", 1, {{"hips", 3, 3}}));
  Maker& maker = CreateObject("maker").AddComponent<Maker>();
  maker.controller = &stage.controller;
  stage.app.Frame();
  EXPECT_EQ(X(*maker.made, "hips"), 3);
}

TEST(Animator, TellsWhatIsWrongWithAController) {
  TestApp app(
      {{"Bad",
        R"({ "class": "AnimatorController", "parameters": [{ "name": "Go" }], "layers": [{ "states": [{ "name": "A", "speedFrom": "No" }],
                "transitions": [{ "from": "A", "to": "B", "when": ["Go"] }, { "to": "A", "when": ["Go ~ 3"] }] }] })"}});
  LogCapture log;
  Animator& animator = MakeFigure().AddComponent<Animator>();
  animator.SetController(app.assets.Load<AnimatorController>("Bad"));
  app.Frames(2);
  EXPECT_TRUE(log.Has("Bad.json:2: AnimatorController.layers: a condition reads like"));
  EXPECT_TRUE(log.Has("Bad: there is no parameter No"));
  EXPECT_TRUE(log.Has("Bad: there is no state B"));
  EXPECT_EQ(animator.CurrentState(), AnimatorId("A"));
}

// The same inputs must give exactly the same results.
TEST(Animator, RepeatsItselfToTheBit) {
  const auto run = [] {
    AnimatorStage stage;
    Random random(5);
    std::vector<float> places;
    for (int frame = 0; frame < 300; ++frame) {
      stage.animator.SetFloat(AnimatorId("Side"), random.Range(-1.0f, 1.0f), 0.1f, 0.02f);
      stage.animator.SetFloat(AnimatorId("Speed"), random.Range(-1.0f, 1.0f), 0.1f, 0.02f);
      if (frame % 50 == 0) stage.animator.SetTrigger(AnimatorId("Hurt"));
      if (frame % 70 == 0) stage.animator.Play(AnimatorId("Act"), 1);
      stage.animator.SetBool(AnimatorId("IsDead"), frame % 100 > 80);
      stage.app.Frame(static_cast<double>(random.Range(0.005f, 0.05f)));
      for (const char* bone : {"hips", "spine", "leg"}) places.push_back(X(stage.hero, bone));
    }
    return places;
  };
  EXPECT_EQ(run(), run());
}

// The models of people have all human bones, and an attack moves the hand.
TEST(Animator, MovesThePeopleOfTheGame) {
  TestApp app({}, {.assets = KALVORA_SOURCE_DIR "/assets"});
  for (const char* model : {"art/models/human_male", "art/models/human_female"}) {
    GameObject& person = Instantiate(*app.assets.Load<GameObject>(model));
    Animator& animator = person.AddComponent<Animator>();
    for (size_t bone = 0; bone < EnumNames<HumanBone>().size() && !EnumNames<HumanBone>()[bone].empty(); ++bone)
      EXPECT_TRUE(animator.FindBone(static_cast<HumanBone>(bone))) << EnumNames<HumanBone>()[bone];
    // Their right is at positive x.
    EXPECT_GT(animator.FindBone(HumanBone::RightHand)->transform.Position().x, 0.1f);

    auto& controller = app.assets.Create<AnimatorController>(model);
    controller.clips = {{"hit", app.assets.Load<AnimationClip>("art/models/humanoid_animations#attack_sword_1")}};
    controller.layers = {{.states = {{.name = "Hit", .clip = "hit"}}}};
    animator.SetController(&controller);
    const GameObject* sword = animator.FindBone("hand_r_socket");
    app.Frame(0.01);
    const Vector3 before = sword->transform.Position();
    app.Frame(static_cast<double>(controller.clips[0].clip->hitTime * controller.clips[0].clip->Length()));
    EXPECT_GT(Distance(before, sword->transform.Position()), 0.2f);
  }
}

}  // namespace
