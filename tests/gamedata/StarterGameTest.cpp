// The starter game in assets/data: every file is sound.
#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(StarterGame, LoadsWithoutAProblem) {
  TestApp app({}, {.assets = KALVORA_SOURCE_DIR "/assets"});
  EXPECT_GT(app.assets.LoadAll<BaseGameData>("data").size(), 150u);
  EXPECT_GT(app.assets.LoadAll<engine::GameObject>("entities").size(), 20u);
  EXPECT_EQ(app.assets.ProblemCount(), 0);
}
