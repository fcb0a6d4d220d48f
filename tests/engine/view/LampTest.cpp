#include "engine/view/Lamp.h"

#include "engine/view/Light.h"
#include "engine/view/ReflectionProbe.h"
#include "engine/view/ViewWorld.h"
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

TEST(Lamps, AFlashFadesAndAFireLitBesideItShines) {
  TestApp app;
  const auto light = [](float seconds) -> Lamp& {
    GameObject& object = CreateObject("Light");
    object.SetActive(false);
    object.AddComponent<Lamp>().seconds = seconds;
    object.SetActive(true);
    return *object.GetComponent<Lamp>();
  };
  const Lamp& flash = light(2);
  app.Seconds(0.2);
  const Lamp& fire = light(0);
  app.Seconds(0.8);
  EXPECT_NEAR(flash.Brightness(), 0.5f, 0.01f);
  EXPECT_EQ(fire.Brightness(), 1);
}

TEST(Lamps, WhatIsGoneLightsNothing) {
  TestApp app;
  GameObject& room = CreateObject("Room");
  room.AddComponent<Light>();
  room.AddComponent<Lamp>();
  room.AddComponent<ReflectionProbe>();
  room.SetActive(false);
  EXPECT_FALSE(Light::Sun());
  EXPECT_FALSE(ReflectionProbe::Nearest({}));
  EXPECT_TRUE(ViewWorld::Current().lamps.empty());
}
