#include "tests/kit/HeroWindow.h"

using namespace Kalvora;

TEST(UINeeds, SayWhatAHungryOrThirstyHeroShouldDo) {
  HeroWindow screen("ui/hud/Portrait");
  screen.Open();
  const auto isSaid = [&](const char* need) {
    screen.Frames(2);
    return screen.Get<engine::Rectangle>(need).gameObject->IsActiveInHierarchy();
  };
  screen.hero.SetCurrentFood(100);
  screen.hero.SetCurrentWater(100);
  EXPECT_FALSE(isSaid("Hungry") || isSaid("Thirsty"));
  screen.hero.SetCurrentWater(5);
  EXPECT_TRUE(!isSaid("Hungry") && isSaid("Thirsty"));
  screen.hero.SetCurrentFood(5);
  EXPECT_TRUE(isSaid("Hungry") && isSaid("Thirsty"));
  screen.hero.SetCurrentHp(0);
  EXPECT_FALSE(isSaid("Hungry") || isSaid("Thirsty"));
}
