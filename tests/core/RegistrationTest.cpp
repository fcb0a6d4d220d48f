#include "core/GenericUtils.h"
#include "gamedata/Attributes.h"

#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(Registration, TheFirstUnderAnIdStays) {
  TestGame game;
  auto& first = game.Make<Currency>("Silver");
  auto& second = game.Make<Currency>("Coin");
  second.id = "Silver";
  GameInstance::AddCurrencies({&first, &second, nullptr, &first});
  EXPECT_EQ(GameInstance::Currencies().Count(), 1u);
  EXPECT_EQ(GameInstance::Currencies().Get(GenericUtils::GenerateHashId("Silver")), &first);
}
