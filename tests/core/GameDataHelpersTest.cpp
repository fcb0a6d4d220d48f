#include "core/GameDataHelpers.h"

#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(GameDataHelpers, AResistanceIsCutAfterEveryAddition) {
  TestGame game;
  auto& fire = game.Make<DamageElement>("Fire");
  fire.maxResistanceAmount = 1;
  ElementMap sum;
  GameDataHelpers::CombineResistances(sum, std::vector<ResistanceAmount>{{&fire, 0.6f}, {&fire, 0.6f}, {&fire, -0.3f}});
  EXPECT_FLOAT_EQ(sum.Get(&fire), 0.7f);
}

TEST(GameDataHelpers, DamageWithoutAnElementIsOfTheDefaultOne) {
  TestGame game;
  DamageMap sum;
  const DamageIncremental sword{nullptr, {{10, 20}, {2, 4}}};
  GameDataHelpers::CombineDamages(sum, std::vector{sword, sword}, 3, 0.5f);
  ASSERT_EQ(sum.Count(), 1u);
  EXPECT_EQ(sum.Get(game.instance.defaultDamageElement), (MinMaxFloat{14, 28}));
  const DamageIncremental club{nullptr, {{2, 4}, {1, 1}}};
  EXPECT_EQ(GameDataHelpers::ToKeyValuePair(club, 3, 0.5f, 1).second, (MinMaxFloat{3, 4}))
      << "effectiveness comes on top";
}

TEST(GameDataHelpers, SumsOfItemsNeverOverflow) {
  TestGame game;
  auto& stone = game.Make<JunkItem>("Stone");
  ItemMap sum;
  GameDataHelpers::CombineItems(sum, std::vector<ItemAmount>{{&stone, 30000}, {&stone, 30000}, {nullptr, 5}});
  EXPECT_EQ(sum.Get(&stone), 60000);
  EXPECT_EQ(sum.Count(), 1u);
}

TEST(GameDataHelpers, RatesLeaveOnlyTheAttributesTheyName) {
  TestGame game;
  auto& strength = game.Make<Attribute>("Strength");
  auto& agility = game.Make<Attribute>("Agility");
  AttributeMap amounts{{&strength, 3}, {&agility, 4}};
  GameDataHelpers::MultiplyAttributes(amounts, AttributeMap{{&strength, 2}});
  EXPECT_EQ(amounts, (AttributeMap{{&strength, 6}}));
  GameDataHelpers::MultiplyAttributes(amounts, AttributeMap{});
  EXPECT_TRUE(amounts.Empty());
}
