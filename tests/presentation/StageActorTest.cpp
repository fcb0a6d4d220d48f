// Figures that act on a stage of their own, as those behind the first window do.
#include "engine/animation/ClipPlayer.h"
#include "engine/physics/Colliders3D.h"
#include "tests/engine/animation/AnimationKit.h"

using namespace engine;

TEST(StageActor, DoesOneStepAfterTheOtherAndBeginsAgain) {
  TestApp app({{"Guard", R"({ "StageActor": { "clips": "Moves", "steps": [
      { "clip": "walk", "to": [3, 0] }, { "clip": "bow", "facing": 180 }, { "clip": "walk", "to": [0, 0] } ] } })"}});
  MakeClip("Moves#walk", 1, {});
  MakeClip("Moves#bow", 2, {}, false);
  CreateObject("Ground").AddComponent<BoxCollider>().SetSize({20, 1, 20});
  GameObject& guard = Instantiate(*app.assets.Load<GameObject>("Guard"));
  const struct {
    double seconds;
    const char* clip;
    Vector3 ahead;
  } cases[] = {{1.8, "walk", {1, 0, 0}}, {1.8, "bow", {0, 0, -1}}, {1.5, "walk", {-1, 0, 0}}, {2.5, "walk", {1, 0, 0}}};
  for (const auto& [seconds, clip, ahead] : cases) {
    app.Seconds(seconds);
    EXPECT_TRUE(guard.GetComponent<ClipPlayer>()->IsPlaying(clip)) << clip;
    EXPECT_LT(Angle(guard.transform.Forward(), ahead), 5) << clip;
    EXPECT_NEAR(guard.transform.Position().y, 0.5f, 0.01f) << "on the ground";
  }
}
