// Peers don't tell each other a character's totals or a hit's damage: each works them out from the same data and seeds.
// So every build must come to the same bits, whatever it was optimised for.
#include <bit>

#include "character/CharacterDataCache.h"
#include "character/DefaultGameplayRule.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MonsterCharacter.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;

namespace {

class Digest {
 public:
  void Add(float number) { value = (value ^ std::bit_cast<uint32_t>(number)) * 1099511628211u; }
  void Add(const MinMaxFloat& range) {
    Add(range.min);
    Add(range.max);
  }
  void Add(const CharacterStats& stats) {
    for (const auto& each : RandomCharacterStats::STATS) Add(stats.*each.stat);
  }
  void Add(const auto& totals) {
    for (const auto& [of, total] : totals) Add(total);
  }
  uint64_t value = 14695981039346656037u;
};

const TestFiles DATA = {
    {"Fire", R"({ "class": "DamageElement", "maxResistanceAmount": 0.7 })"},
    {"Strength",
     R"({ "class": "Attribute", "statsIncreaseEachLevel": { "hp": 3.3, "criRate": 0.0013, "atkSpeed": 0.007 } })"},
    {"Mail",
     R"({ "class": "ArmorItem", "maxDurability": 97, "armorAmount": { "damageElement": "Fire", "amount": { "baseAmount": 3.1, "amountIncreaseEachLevel": 0.7 } },
                  "increaseStatsRate": { "baseStats": { "hp": 0.031 }, "statsIncreaseEachLevel": { "hp": 0.0017 } },
                  "increaseAttributes": [ { "attribute": "Strength", "amount": { "baseAmount": 1.1, "amountIncreaseEachLevel": 0.3 } } ],
                  "randomBonus": { "randomAttributeAmounts": [ { "attribute": "Strength", "minAmount": 0.1, "maxAmount": 7.7, "applyRate": 0.6 } ],
                                   "randomResistanceAmounts": [ { "damageElement": "Fire", "minAmount": 0.01, "maxAmount": 0.3, "applyRate": 0.5 } ],
                                   "randomCharacterStats": { "minHp": 1, "maxHp": 77, "hpApplyRate": 0.8, "minMoveSpeed": 0.1, "maxMoveSpeed": 0.3, "moveSpeedApplyRate": 0.4 },
                                   "randomCharacterStatsRate": { "minHp": 0.01, "maxHp": 0.09, "hpApplyRate": 0.3 } } })"},
    {"Wolf", R"({ "class": "MonsterCharacter", "defaultLevel": 3, 
                  "stats": { "baseStats": { "hp": 51.7, "accuracy": 3.3 }, "statsIncreaseEachLevel": { "hp": 7.1, "accuracy": 0.37 } },
                  "damageAmount": { "damageElement": "Fire", "amount": { "baseAmount": { "min": 2.3, "max": 4.9 }, "amountIncreaseEachLevel": { "min": 0.3, "max": 0.77 } } } })"}};

}  // namespace

TEST(SameNumbers, InEveryBuild) {
  TestGame game(DATA);
  auto& mail = *game.assets.Load<ArmorItem>("Mail");
  auto& wolf = *game.assets.Load<MonsterCharacter>("Wolf");
  GameInstance::AddItems({&mail});
  ASSERT_EQ(game.assets.ProblemCount(), 0);
  Fighter& hero =
      MakeFighter(game, "Hero", {.hp = 90.3f, .accuracy = 97.1f, .criDmgRate = 1.37f, .blockDmgRate = 0.21f});
  Fighter& enemy = MakeFighter(game, "Enemy", {.hp = 110, .evasion = 13.7f, .blockDmgRate = 0.33f});
  BaseGameplayRule& rule = *game.instance.gameplayRule;

  Digest digest;
  for (int32_t seed = 1; seed <= 300; ++seed) {
    hero.EquipItems().Clear();
    for (int32_t piece = 0; piece < 5; ++piece) {
      const auto worn = CharacterItem::Create(mail, static_cast<int16_t>(seed % 9 + 1));
      worn->randomSeed = static_cast<int16_t>(seed * 79 + piece);
      hero.EquipItems().Add(worn);
    }
    const CharacterDataCache& totals = CharacterDataCacheManager::GetCaches(hero);
    digest.Add(totals.stats);
    digest.Add(totals.attributes);
    digest.Add(totals.resistances);
    digest.Add(totals.armors);
    const auto level = static_cast<int16_t>(seed % 40 + 1);
    const DamageIncremental& bite = wolf.DamageAmount();
    const float damage =
        rule.RandomAttackDamage({}, &enemy, hero, bite.damageElement, bite.amount.GetAmount(level), {}, seed);
    digest.Add(rule.GetDamageReducedByResistance(totals.resistances, totals.armors, damage, bite.damageElement));
    digest.Add(wolf.GetCharacterStats(level));
    digest.Add(rule.GetHitChance(hero, enemy));
    digest.Add(rule.GetCriticalDamage(hero, enemy, static_cast<float>(seed) * 1.1f));
    digest.Add(rule.GetBlockDamage(hero, enemy, static_cast<float>(seed) * 1.1f));
  }
  EXPECT_EQ(digest.value, 4586194079299096459u);
}
