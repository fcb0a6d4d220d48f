#include "core/DayNightTime.h"

#include "engine/view/Atmosphere.h"
#include "engine/view/Light.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

struct Clock : testing::Test {
  TestGame game;
  DefaultDayNightTimeUpdater& clock = game.Make<DefaultDayNightTimeUpdater>("Clock");

  void StartAt(int hour) {
    game.time.secondsEastOfUtc = 7200;
    game.time.SetUnixMilliseconds((int64_t{20000} * 24 + hour - 2) * 3600 * 1000);
    clock.InitTimeOfDay(nullptr);
  }
};

TEST_F(Clock, StartsByTheLocalTime) {
  for (const auto& [hour, startHourOfDay, shown] :
       {std::tuple{12, 12, 12.0f}, {0, 6, 6.0f}, {0, -6, 18.0f}, {0, 30, 6.0f}}) {
    clock.startHourOfDay = startHourOfDay;
    StartAt(hour);
    EXPECT_NEAR(clock.TimeOfDay(), shown, 1e-3) << hour << " " << startHourOfDay;
  }
}

TEST_F(Clock, GoesWithTheGamesOwnSteps) {
  game.time.deltaTime = 0.02f;  // as during a fixed step
  clock.UpdateTimeOfDay(1000);
  EXPECT_FLOAT_EQ(clock.TimeOfDay(), 0.02f / 37.5f);
  clock.SetTimeOfDay(23.9999f);
  clock.UpdateTimeOfDay(0);
  EXPECT_NEAR(clock.TimeOfDay(), 0.0004f, 1e-4);
  clock.SetTimeOfDay(7);
  for (int i = 0; i < 900 * 50; ++i) clock.UpdateTimeOfDay(0);
  EXPECT_NEAR(clock.TimeOfDay(), 7, 0.05);

  clock.secondsToOneDay = 24 * 3600;  // as long as a real one
  clock.SetTimeOfDay(12);
  for (int i = 0; i < 3600 * 50; ++i) clock.UpdateTimeOfDay(0);
  EXPECT_NEAR(clock.TimeOfDay(), 13, 0.005);
  clock.SetTimeOfDay(std::nextafter(24.0f, 0.0f));
  game.time.deltaTime = 0.005f;
  clock.UpdateTimeOfDay(0);
  EXPECT_LT(clock.TimeOfDay(), 24);
}

TEST_F(Clock, StandsStillWhenADayHasNoLength) {
  clock.secondsToOneDay = 0;
  StartAt(9);
  clock.UpdateTimeOfDay(0);
  EXPECT_EQ(clock.TimeOfDay(), 12);
}

TEST_F(Clock, TurnsTheSun) {
  auto& sky = engine::CreateObject("Sky").AddComponent<SampleDayNightTimeApplyer>();
  sky.ambientColor.keys = sky.directionalColor.keys = {{0, Color::Black()}, {1, Color::White()}};
  sky.directionalLight = &engine::CreateObject("Sun").AddComponent<engine::Light>();
  const auto height = [&] { return sky.directionalLight->transform->Forward().y; };
  game.Frame();
  EXPECT_NEAR(height(), -1, 1e-3);  // without a running game it is noon
  Host();
  game.instance.dayNightTimeUpdater->SetTimeOfDay(6);
  game.Frame();
  EXPECT_NEAR(height(), 0, 1e-3);
  EXPECT_NEAR(engine::Atmosphere::Current().ambient.r, 0.25f, 0.001f);
  EXPECT_NEAR(sky.directionalLight->color.r, 0.25f, 0.001f);
}
