#include "engine/view/Lamp.h"

#include "tests/kit/TestApp.h"

using namespace engine;

TEST(Lamps, NobodyMakesThemFlashByLightingAndPuttingThemOut) {
  TestApp app;
  auto& lamp = CreateObject("Campfire").AddComponent<Lamp>();
  EXPECT_EQ(lamp.Brightness(), 1) << "one that has always burnt needs no time";
  lamp.PutOut();
  app.Seconds(3);
  EXPECT_EQ(lamp.Brightness(), 0);
  lamp.Kindle();
  app.Seconds(1);
  const float half = lamp.Brightness();
  EXPECT_NEAR(half, 0.5f, 0.05f);
  constexpr float SEEN = 0.1f;
  for (int i = 0; i < 50; ++i) {
    i % 2 == 0 ? lamp.PutOut() : lamp.Kindle();
    app.Seconds(0.1);
    EXPECT_NEAR(lamp.Brightness(), half, SEEN);
  }
  app.Seconds(3);
  EXPECT_EQ(lamp.Brightness(), 1);
}
