// Totals and damage aren't sent over the network: each program computes them from the same data and seeds. So every
// build must get exactly the same bits, however it was optimised.
#include <bit>

#include "character/CharacterDataCache.h"
#include "character/DefaultGameplayRule.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/Skill.h"
#include "gamedata/StatusEffect.h"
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

// All sources of stats together, with shares of the character's own stats and attributes: the order in which they are
// added counts.
TEST(SameNumbers, WhateverGivesThem) {
  TestGame game({
      {"Fire", R"({ "class": "DamageElement", "maxResistanceAmount": 0.7 })"},
      {"Ice", R"({ "class": "DamageElement", "maxResistanceAmount": 0.33 })"},
      {"Strength",
       R"({ "class": "Attribute", "maxAmount": 77, "statsIncreaseEachLevel": { "hp": 3.3, "criRate": 0.0013 } })"},
      {"Wit", R"({ "class": "Attribute", "statsIncreaseEachLevel": { "mp": 1.7, "criRate": 0.0007 } })"},
      {"Tough", R"({ "class": "Skill", "skillType": "Passive", "buff": {
          "increaseStats": { "baseStats": { "hp": 5.1, "criRate": 0.013 }, "statsIncreaseEachLevel": { "hp": 0.7 } },
          "increaseStatsRate": { "baseStats": { "hp": 0.0113, "mp": 0.017 } },
          "increaseAttributes": [ { "attribute": "Wit", "amount": { "baseAmount": 0.7 } } ],
          "increaseAttributesRate": [ { "attribute": "Strength", "amount": { "baseAmount": 0.037 } } ],
          "increaseDamages": [ { "damageElement": "Ice", "amount": { "baseAmount": { "min": 0.3, "max": 0.7 } } } ] } })"},
      {"Courage", R"({ "class": "StatusEffect", "buff": {
          "increaseStats": { "baseStats": { "hp": 7.3, "criRate": 0.0017 }, "statsIncreaseEachLevel": { "hp": 1.1 } },
          "increaseStatsRate": { "baseStats": { "hp": 0.0171 } },
          "increaseAttributes": [ { "attribute": "Strength", "amount": { "baseAmount": 1.3, "amountIncreaseEachLevel": 0.1 } } ],
          "increaseAttributesRate": [ { "attribute": "Wit", "amount": { "baseAmount": 0.071 } } ],
          "increaseResistances": [ { "damageElement": "Ice", "amount": { "baseAmount": 0.017 } } ],
          "increaseArmors": [ { "damageElement": "Fire", "amount": { "baseAmount": 0.37 } } ] } })"},
      {"Guard", R"({ "class": "EquipmentSet", "effects": [
          { "stats": { "hp": 1.7 }, "statsRate": { "hp": 0.013 }, "attributes": [ { "attribute": "Wit", "amount": 0.3 } ] },
          { "attributesRate": [ { "attribute": "Strength", "amount": 0.017 } ], "armors": [ { "damageElement": "Ice", "amount": 0.71 } ],
            "skills": [ { "skill": "Tough", "level": 1 } ] } ] })"},
      {"Ruby", R"({ "class": "SocketEnhancerItem", "socketEnhanceEffect": {
          "stats": { "hp": 0.77, "criRate": 0.0003 }, "statsRate": { "hp": 0.0033 },
          "attributes": [ { "attribute": "Strength", "amount": 0.31 }, { "attribute": "Strength", "amount": 0.17 } ],
          "attributesRate": [ { "attribute": "Wit", "amount": 0.013 } ],
          "resistances": [ { "damageElement": "Fire", "amount": 0.0171 } ], "damages": [ { "damageElement": "Fire", "amount": { "min": 0.1, "max": 0.3 } } ] } })"},
      {"Mail", R"({ "class": "ArmorItem", "maxDurability": 97, "equipmentSet": "Guard",
          "armorAmount": { "damageElement": "Fire", "amount": { "baseAmount": 3.1, "amountIncreaseEachLevel": 0.7 } },
          "increaseStats": { "baseStats": { "hp": 3.1, "criRate": 0.0011 } },
          "increaseStatsRate": { "baseStats": { "hp": 0.031 }, "statsIncreaseEachLevel": { "hp": 0.0017 } },
          "increaseAttributes": [ { "attribute": "Strength", "amount": { "baseAmount": 1.1, "amountIncreaseEachLevel": 0.3 } } ],
          "increaseAttributesRate": [ { "attribute": "Strength", "amount": { "baseAmount": 0.011 } } ],
          "increaseArmors": [ { "damageElement": "Ice", "amount": { "baseAmount": 0.13 } } ],
          "increaseSkillLevels": [ { "skill": "Tough", "level": 1 } ],
          "randomBonus": { "randomAttributeAmounts": [ { "attribute": "Wit", "minAmount": 0.1, "maxAmount": 7.7, "applyRate": 0.6 } ] } })"},
      {"Blade", R"({ "class": "WeaponItem", "equipmentSet": "Guard",
          "increaseStats": { "baseStats": { "hp": 0.37 } },
          "increaseArmors": [ { "damageElement": "Fire", "amount": { "baseAmount": 0.19 } } ],
          "increaseDamages": [ { "damageElement": "Fire", "amount": { "baseAmount": { "min": 1.3, "max": 1.7 } } } ] })"},
  });
  auto& mail = *game.assets.Load<ArmorItem>("Mail");
  auto& blade = *game.assets.Load<WeaponItem>("Blade");
  auto& ruby = *game.assets.Load<SocketEnhancerItem>("Ruby");
  auto& courage = *game.assets.Load<StatusEffect>("Courage");
  auto& strength = *game.assets.Load<Attribute>("Strength");
  auto& wit = *game.assets.Load<Attribute>("Wit");
  auto& tough = *game.assets.Load<Skill>("Tough");
  ASSERT_EQ(game.assets.ProblemCount(), 0);
  GameInstance::AddItems({&mail, &blade, &ruby});
  GameInstance::AddStatusEffects({&courage});
  GameInstance::AddAttributes({&strength, &wit});
  GameInstance::AddSkills({&tough});
  Fighter& hero = MakeFighter(game, "Hero", {.hp = 90.3f, .mp = 31.7f, .criRate = 0.071f});
  hero.Attributes().Add(CharacterAttribute::Create(wit, 7));
  hero.Attributes().Add(CharacterAttribute::Create(strength, 13));
  hero.Skills().Add(CharacterSkill::Create(tough, 2));

  Digest digest;
  for (int16_t round = 1; round <= 100; ++round) {
    hero.EquipItems().Clear();
    for (int piece = 0; piece < 4; ++piece) {
      const auto worn = CharacterItem::Create(piece == 2 ? static_cast<BaseItem&>(blade) : mail, round % 9 + 1);
      worn->randomSeed = static_cast<int16_t>(round * 79 + piece);
      worn->sockets.assign(static_cast<size_t>(round % 4), ruby.DataId());
      worn->durability = static_cast<float>(round);
      hero.EquipItems().Add(worn);
    }
    const auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = CharacterItem::Create(blade);
    hands->rightHand->sockets = {ruby.DataId()};
    hero.SetEquipWeapons(hands);
    if (round % 10 == 0) hero.Buffs().Add(CharacterBuff::Create(BuffType::StatusEffect, courage.DataId(), round));
    const CharacterDataCache& totals = CharacterDataCacheManager::GetCaches(hero);
    digest.Add(totals.stats);
    digest.Add(totals.attributes);
    digest.Add(totals.resistances);
    digest.Add(totals.armors);
    digest.Add(totals.increaseDamages);
    digest.Add(static_cast<float>(totals.skills.Get(&tough)));
  }
  EXPECT_EQ(digest.value, 1100289788066316512u);
}
