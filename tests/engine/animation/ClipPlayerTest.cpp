#include "engine/animation/ClipPlayer.h"

#include "engine/base/Log.h"
#include "tests/engine/animation/AnimationKit.h"

using namespace engine;

TEST(AnimationClip, FindsItsPlaceBetweenKeys) {
  TestApp app;
  const struct {
    std::vector<float> times;  // of the keys with the values 0, 10 and 40
    bool stepped;
    float at, value;
  } cases[] = {{{1, 2, 3}, false, 0, 0},        {{1, 2, 3}, false, 1.5f, 5},      {{1, 2, 3}, false, 2, 10},
               {{1, 2, 3}, false, 2.5f, 25},    {{1, 2, 3}, false, 9, 40},        {{0, 0.5f, 2}, false, 0.25f, 5},
               {{0, 0.5f, 2}, false, 0.5f, 10}, {{0, 0.5f, 2}, false, 1.25f, 25}, {{0, 0.5f, 2}, false, 2, 40},
               {{0, 1, 2}, true, 0.99f, 0},     {{0, 1, 2}, true, 1, 10},         {{0, 0.5f, 2}, true, 1.9f, 10}};
  for (const auto& [times, stepped, at, value] : cases) {
    ModelFile model{.nodes = {{.name = "hips"}}};
    ModelClip keys{.length = times.back()};
    keys.tracks = {{0, ModelTrack::Target::Position, stepped, times, {{0, 0, 0, 0}, {10, 0, 0, 0}, {40, 0, 0, 0}}}};
    AnimationClip clip;
    clip.Read(model, keys);
    const KeyTable& table = clip.Tables()[0];
    const auto [row, next, between] = table.Find(at);
    EXPECT_NEAR(Lerp(table.values[row].x, table.values[next].x, between), value, 1e-4) << times[1] << " at " << at;
  }
}

TEST(AnimationClip, ThatWouldMoveAsItselfIsToldAndMovesNothing) {
  LogCapture log;
  TestApp app({{"Run", R"({ "class": "AnimationClip", "motion": "Run" })"},
               {"Walk", R"({ "class": "AnimationClip", "motion": "Stroll" })"},
               {"Stroll", R"({ "class": "AnimationClip", "motion": "Walk" })"}});
  for (const char* name : {"Run", "Walk"}) EXPECT_EQ(app.assets.Load<AnimationClip>(name)->Length(), 0) << name;
  EXPECT_EQ(app.assets.ProblemCount(), 2);
}

TEST(ClipPlayer, TurnsAndStretchesBones) {
  TestApp app;
  GameObject& hero = MakeFigure();
  const Quaternion turned = Quaternion::Euler(0, 90, 0);
  const ModelFile model{.nodes = {{.name = "hips"}}};
  const ModelClip keys{
      .length = 1,
      .tracks = {{0, ModelTrack::Target::Scale, false, {0, 1}, {{1, 1, 1, 0}, {1, 3, 1, 0}}},
                 {0, ModelTrack::Target::Rotation, false, {0, 1}, {{0, 0, 0, 1}, {0, -turned.y, 0, -turned.w}}}}};
  AnimationClip& clip = app.assets.Create<AnimationClip>("Jump");
  clip.Read(model, keys);
  ClipPlayer& player = hero.AddComponent<ClipPlayer>();
  player.AddClip(&clip, "Jump");
  player.CrossFade("Jump", 0);
  app.Frames(2, 0.25);
  const Transform& hips = hero.FindChild("hips")->transform;
  EXPECT_EQ(hips.LocalScale(), Vector3(1, 2, 1));
  EXPECT_NEAR(hips.Forward().x, std::sqrt(0.5f), 0.01f) << "the short way, however the file writes it";
}

TEST(ClipPlayer, FadesFromClipToClip) {
  TestApp app;
  GameObject& hero = MakeFigure();
  ClipPlayer& player = hero.AddComponent<ClipPlayer>();
  player.AddClip(&MakeClip("idle", 1, {{"hips", 0, 0}}), "Idle");
  player.AddClip(&MakeClip("run", 1, {{"hips", 10, 10}}), "Run");
  player.AddClip(&MakeClip("hit", 1, {{"hips", 20, 30}}), "Hit");
  player.CrossFade("Idle", 0);
  player.CrossFade("Run", 1);
  app.Frame(0.25);
  EXPECT_NEAR(X(hero, "hips"), 2.5, 1e-4);
  EXPECT_TRUE(player.IsPlaying("Run"));
  EXPECT_FALSE(player.IsPlaying("Idle"));
  player.CrossFade("Idle", 0.5);  // fades back from the middle of a fade, without a jump
  app.Frame(0.25);
  EXPECT_NEAR(X(hero, "hips"), 1.25, 1e-4);
  player.CrossFade("Nothing", 0);
  EXPECT_TRUE(player.IsPlaying("Idle"));

  // Played once at twice the speed, the clip ends and the figure keeps its last pose.
  player.wrapMode = ClipWrap::Once;
  player.SetSpeed("Hit", 2);
  player.CrossFade("Hit", 0);
  app.Frame(0.25);
  EXPECT_NEAR(X(hero, "hips"), 25, 1e-4);
  EXPECT_TRUE(player.IsPlaying("Hit"));
  app.Seconds(1);
  EXPECT_FALSE(player.IsPlaying("Hit"));
  EXPECT_NEAR(X(hero, "hips"), 30, 1e-4);
  player.CrossFade("Hit", 0);  // it can be played again
  EXPECT_TRUE(player.IsPlaying("Hit"));

  player.RemoveClip("Hit");
  EXPECT_FALSE(player.Clip("Hit"));
  EXPECT_FALSE(player.IsPlaying("Hit"));
  app.Frame();
  EXPECT_EQ(X(hero, "hips"), 0);

  player.AddClip(&MakeClip("limp", 1, {{"hips", 4, 4}}), "Run");  // in place of the other one
  player.CrossFade("Run", 0);
  app.Frame();
  EXPECT_EQ(X(hero, "hips"), 4);
}

// Shows a sprite, as a target for clips of pictures.
class Screen : public Described<Screen, Component>, public ISpriteTarget {
 public:
  static void Describe(ClassBuilder<Screen>& screen) { screen.Methods<&Screen::Click>(); }
  void SetSprite(Sprite* sprite) override { shown = sprite; }
  void Click() { ++clicks; }
  Sprite* shown = nullptr;
  int clicks = 0;
};

TEST(ClipPlayer, ShowsSpritesAndCallsMethods) {
  TestApp app(
      {{"One", R"({ "class": "Sprite" })"},
       {"Two", R"({ "class": "Sprite" })"},
       {"Blink", R"({ "class": "AnimationClip", "frames": ["One", "Two"], "framesPerSecond": 4, "loop": true,
                      "events": [{ "at": 0.5, "call": "Click" }] })"},
       {"Lamp", R"({ "ClipPlayer": { "clips": [{ "name": "Blink", "clip": "Blink" }], "playFirst": "Blink" } })"}});
  GameObject& lamp = Instantiate(*app.assets.Load<GameObject>("Lamp"));
  Screen& screen = lamp.AddComponent<Screen>();
  const std::pair<const char*, int> expected[] = {{"One", 0}, {"One", 0}, {"Two", 1}, {"Two", 1}, {"One", 1}};
  for (const auto& [name, clicks] : expected) {
    app.Frame(0.124999);
    ASSERT_TRUE(screen.shown);
    EXPECT_EQ(reinterpret_cast<Asset*>(screen.shown)->Name(), name);
    EXPECT_EQ(screen.clicks, clicks);
  }
}
