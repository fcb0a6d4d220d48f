#include "gamedata/ItemRandomBonus.h"

#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/Skill.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

// Each program computes an item's random bonuses from its seed, so these numbers must never change.
TEST(ItemRandomBonus, TheSameSeedGivesTheSameBonusesForEver) {
  TestGame game;
  auto& strength = game.Make<Attribute>("Strength");
  auto& agility = game.Make<Attribute>("Agility");
  auto& ring = game.Make<ArmorItem>("Ring");
  ring.randomBonus.randomAttributeAmounts = {{&strength, 1, 9, 0.5f}, {&agility, 1, 9, 1}};
  ring.randomBonus.randomDamageAmounts = {{nullptr, {2, 4}, {6, 8}, 1}};
  ring.randomBonus.randomCharacterStats.minHp = 10;
  ring.randomBonus.randomCharacterStats.maxHp = 20;
  ring.randomBonus.randomCharacterStats.hpApplyRate = 1;
  struct {
    int32_t seed;
    AttributeMap attributes;
    MinMaxFloat damage;
    float hp;
  } const cases[] = {
      {1, {{&agility, 6.139644622802734f}}, {3.496058225631714f, 7.6402201652526855f}, 16.821231842041016f},
      {-12345, {{&agility, 5.048038959503174f}}, {4.861329078674316f, 7.353884696960449f}, 13.871404647827148f},
      {32766,
       {{&strength, 3.1926004886627197f}, {&agility, 6.612771034240723f}},
       {4.357911109924316f, 8.544340133666992f},
       18.29477310180664f},
  };
  for (const auto& [seed, attributes, damage, hp] : cases) {
    SCOPED_TRACE(seed);
    const Bonus& bonus = ItemRandomBonusCacheManager::GetCaches(ring, seed);
    EXPECT_EQ(bonus.attributes, attributes);
    EXPECT_EQ(bonus.increaseDamages.Get(game.instance.defaultDamageElement), damage);
    EXPECT_EQ(bonus.stats.hp, hp);
    EXPECT_EQ(bonus.statsRate, CharacterStats::Empty);
    EXPECT_EQ(&ItemRandomBonusCacheManager::GetCaches(ring, seed), &bonus);
  }
}

TEST(ItemRandomBonus, PlainPiecesShareOneRecord) {
  TestGame game;
  auto& plain = game.Make<ArmorItem>("Plain");
  auto& lucky = game.Make<ArmorItem>("Lucky");
  lucky.randomBonus.randomCharacterStatsRate.hpApplyRate = 0.1f;
  const auto record = &ItemRandomBonusCacheManager::GetCaches;
  EXPECT_EQ(&record(plain, 1), &record(plain, 2));
  EXPECT_NE(&record(lucky, 1), &record(lucky, 2));
}

TEST(ItemRandomBonus, TheCapEndsTheDrawsInTheSeedsOrderOfTables) {
  TestGame game;
  auto& strength = game.Make<Attribute>("Strength");
  auto& stab = game.Make<Skill>("Stab");
  std::string order;
  for (int32_t cap = 1; cap <= 8; ++cap) {
    auto& ring = game.Make<ArmorItem>(engine::Str("Ring", cap));
    ItemRandomBonus& bonus = ring.randomBonus;  // one certain entry in every table
    bonus.maxRandomStatsAmount = cap;
    bonus.randomAttributeAmounts = bonus.randomAttributeAmountRates = {{&strength, 1, 1, 1}};
    bonus.randomResistanceAmounts = {{nullptr, 1, 1, 1}};
    bonus.randomArmorAmounts = {{nullptr, 1, 1, 1}};
    bonus.randomDamageAmounts = {{nullptr, {1, 1}, {1, 1}, 1}};
    bonus.randomSkillLevels = {{&stab, 1, 1, 1}};
    bonus.randomCharacterStats.minMp = bonus.randomCharacterStats.maxMp = bonus.randomCharacterStats.mpApplyRate = 1;
    bonus.randomCharacterStatsRate = bonus.randomCharacterStats;

    const Bonus& drawn = ItemRandomBonusCacheManager::GetCaches(ring, 1);
    const bool filled[] = {!drawn.attributes.Empty(), !drawn.attributesRate.Empty(),  !drawn.resistances.Empty(),
                           !drawn.armors.Empty(),     !drawn.increaseDamages.Empty(), !drawn.skills.Empty(),
                           drawn.stats.mp == 1,       drawn.statsRate.mp == 1};
    EXPECT_EQ(std::ranges::count(filled, true), cap);
    for (int table = 0; table < 8; ++table)
      if (filled[table] && !order.contains(static_cast<char>('0' + table))) order += static_cast<char>('0' + table);
  }
  EXPECT_EQ(order, "10463257");
}

TEST(ItemRandomBonus, ValuesKeepToTheirRules) {
  TestGame game;
  auto& fire = game.Make<DamageElement>("Fire");
  auto& stab = game.Make<Skill>("Stab");
  auto& roar = game.Make<Skill>("Roar");
  auto& ring = game.Make<ArmorItem>("Ring");
  ring.randomBonus.randomDamageAmounts = {{&fire, {5, 5}, {10, 10}, 1}};
  ring.randomBonus.randomResistanceAmounts = {{&fire, 0.7f, 0.7f, 1}, {&fire, 0.7f, 0.7f, 1}};
  ring.randomBonus.randomSkillLevels = {{&stab, 1, 3, 1}, {&roar, 5, 2, 1}, {nullptr, 1, 1, 1}};
  for (int32_t seed = 0; seed < 50; ++seed) {
    const Bonus& drawn = ItemRandomBonusCacheManager::GetCaches(ring, seed);
    EXPECT_EQ(drawn.increaseDamages.Get(&fire), (MinMaxFloat{6, 11}));
    EXPECT_EQ(drawn.resistances.Get(&fire), 1);
    EXPECT_TRUE(drawn.skills.Get(&stab) == 1 || drawn.skills.Get(&stab) == 2);
    EXPECT_EQ(drawn.skills.Get(&roar), 5) << "ends the wrong way round: the first one holds";
    EXPECT_EQ(drawn.skills.Count(), 2u);
  }
}
