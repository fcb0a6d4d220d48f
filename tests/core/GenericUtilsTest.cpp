#include "core/GenericUtils.h"

#include "tests/kit/TestGame.h"

using namespace Kalvora;

// Save files and other peers name designer data by these numbers.
TEST(GenericUtils, HashesIdsInTwoLanes) {
  EXPECT_EQ(GenericUtils::GenerateHashId(""), 0);
  EXPECT_EQ(GenericUtils::GenerateHashId("a"), 372029373);
  EXPECT_EQ(GenericUtils::GenerateHashId("ab"), 1093630535);
  EXPECT_EQ(GenericUtils::GenerateHashId("abc"), 1099313834);
  EXPECT_EQ(GenericUtils::GenerateHashId(std::string_view("a\0b", 3)), 372029373);
}

TEST(GameInstance, MasksOfTheDefaultLayers) {
  const TestGame game;
  EXPECT_EQ(game.instance.GetTargetLayerMask(), -2071);
  EXPECT_EQ(game.instance.GetDamageableLayerMask(), 24832);
  EXPECT_EQ(game.instance.GetBuildLayerMask(), -17175);
  EXPECT_EQ(game.instance.GetItemDropGroundDetectionLayerMask(), -2839);
  EXPECT_EQ(game.instance.GetHarvestableSpawnGroundDetectionLayerMask(), -27415);
  EXPECT_EQ(game.instance.GetAreaSkillGroundDetectionLayerMask(), -19223);
}
