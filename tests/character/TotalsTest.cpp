// The totals of a character: class, points, equipment, sets, buffs and skills.
#include "character/CharacterTotals.h"

#include "engine/base/Log.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/Skill.h"
#include "gamedata/StatusEffect.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;
using namespace Kalvora::CharacterDataExtension;

static CharacterTotals AllStats(const ICharacterData& hero) {
  CharacterTotals totals;
  GetAllStats(hero, totals);
  return totals;
}
static CharacterBuffPtr BuffOf(const StatusEffect& effect) {
  return CharacterBuff::Create(BuffType::StatusEffect, effect.DataId(), 1);
}

TEST(Totals, RatesAreTakenOfTheBaseAlone) {
  TestGame game;
  auto& hero = MakeFighter(game, "Hero", {.hp = 100});
  auto& strength = game.Make<Attribute>("Strength");
  strength.statsIncreaseEachLevel.hp = 10;
  auto& helmet = game.Make<ArmorItem>("Helmet");
  helmet.increaseStats.baseStats.hp = 20;
  helmet.increaseStatsRate.baseStats.hp = 0.1f;
  auto& courage = game.Make<StatusEffect>("Courage");
  courage.buff.increaseStatsRate.baseStats.hp = 0.2f;
  GameInstance::AddAttributes({&strength});
  GameInstance::AddItems({&helmet});
  GameInstance::AddStatusEffects({&courage});
  hero.Attributes().Add(CharacterAttribute::Create(strength, 5));
  hero.EquipItems().Add(CharacterItem::Create(helmet));
  hero.Buffs().Add(BuffOf(courage));

  EXPECT_EQ(GetStats(hero, {}).stats.hp, 150);
  EXPECT_EQ(GetStats(hero, {.equipment = true}).stats.hp, 185);
  EXPECT_EQ(AllStats(hero).maxHp, 215);
}

TEST(Totals, AttributeRatesCountOnlyWhatTheBaseHas) {
  TestGame game;
  auto& hero = MakeFighter(game, "Hero");
  auto &strength = game.Make<Attribute>("Strength"), &wit = game.Make<Attribute>("Wit");
  strength.statsIncreaseEachLevel.hp = 1;
  wit.statsIncreaseEachLevel.mp = 1;
  auto& courage = game.Make<StatusEffect>("Courage");
  courage.buff.increaseAttributesRate = {{&strength, {0.5f}}, {&wit, {0.5f}}};
  GameInstance::AddAttributes({&strength, &wit});
  GameInstance::AddStatusEffects({&courage});
  hero.Attributes().Add(CharacterAttribute::Create(strength, 10));
  hero.Buffs().Add(BuffOf(courage));

  const CharacterTotals totals = AllStats(hero);
  EXPECT_EQ(totals.attributes, (AttributeMap{{&strength, 15}}));
  EXPECT_EQ(totals.stats.hp, 15);
  EXPECT_EQ(totals.stats.mp, 0);
}

// The limit holds for the attribute that is shown and required. Stats also count the points beyond it.
TEST(Totals, AttributesStopAtTheirLimitAndResistancesAtTheirs) {
  TestGame game;
  auto& hero = MakeFighter(game, "Hero", {.hp = 0.9f});
  auto &limited = game.Make<Attribute>("Limited"), &free = game.Make<Attribute>("Free");
  limited.statsIncreaseEachLevel.hp = 1;
  limited.maxAmount = 50;
  auto& fire = game.Make<DamageElement>("Fire");
  fire.maxResistanceAmount = 0.75f;
  auto& ward = game.Make<StatusEffect>("Ward");
  ward.buff.increaseResistances = {{&fire, {0.5f}}};
  GameInstance::AddAttributes({&limited, &free});
  GameInstance::AddStatusEffects({&ward});
  hero.Attributes().Add(CharacterAttribute::Create(limited, 62));
  hero.Attributes().Add(CharacterAttribute::Create(free, 62));
  hero.characterClass->resistances = {{&fire, {0.5f}}};
  hero.Buffs().Add(BuffOf(ward));

  const CharacterTotals totals = AllStats(hero);
  EXPECT_EQ(totals.attributes, (AttributeMap{{&limited, 50}, {&free, 62}}));
  EXPECT_EQ(totals.maxHp, 62);  // 62.9, rounded down
  EXPECT_EQ(totals.resistances, (ElementMap{{&fire, 0.75f}}));
}

TEST(Totals, SetsGiveTheirEffectsFromTheSecondPieceOn) {
  TestGame game;
  auto& set = game.Make<EquipmentSet>("Guard");
  set.effects.resize(3);
  for (size_t i = 0; i < 3; ++i) set.effects[i].stats.hp = i == 0 ? 1 : i == 1 ? 10 : 100;
  auto& piece = game.Make<ArmorItem>("Piece");
  auto& sword = game.Make<WeaponItem>("Sword");
  piece.equipmentSet = sword.equipmentSet = &set;
  GameInstance::AddItems({&piece, &sword});

  const struct {
    int worn, inHands;
    float hp;
  } cases[] = {{1, 0, 0}, {0, 1, 0}, {2, 0, 1}, {0, 2, 1}, {1, 2, 11}, {5, 0, 111}};
  for (const auto& each : cases) {
    PlayerCharacterData hero;
    for (int i = 0; i < each.worn; ++i) hero.EquipItems().Add(CharacterItem::Create(piece));
    auto hands = std::make_shared<EquipWeapons>();
    if (each.inHands > 0) hands->rightHand = CharacterItem::Create(sword);
    if (each.inHands > 1) hands->leftHand = CharacterItem::Create(sword);
    hero.SelectableWeaponSets().Add(hands);
    const CharacterTotals totals = AllStats(hero);
    EXPECT_EQ(totals.stats.hp, each.hp) << each.worn << " worn, " << each.inHands << " in hands";
    EXPECT_EQ(totals.equipmentSets, (EquipmentSetMap{{&set, each.worn + each.inHands - 1}}));
  }
}

TEST(Totals, OnlyLearnedPassiveSkillsCount) {
  TestGame game;
  auto& hero = MakeFighter(game, "Hero", {.hp = 100});
  auto &tough = game.Make<Skill>("Tough"), &roar = game.Make<Skill>("Roar");
  tough.skillType = SkillType::Passive;
  roar.skillBuffType = Skill::SkillBuffType::BuffToUser;
  for (Skill* skill : {&tough, &roar}) {
    skill->buff.increaseStats = {{.hp = 5}, {.hp = 2}};
    skill->buff.increaseStatsRate.baseStats.hp = 0.1f;
  }
  GameInstance::AddSkills({&tough, &roar});
  hero.Skills().Add(CharacterSkill::Create(tough, 0));
  hero.Skills().Add(CharacterSkill::Create(roar, 3));
  EXPECT_EQ(AllStats(hero).maxHp, 100);
  hero.Skills().Set(0, CharacterSkill::Create(tough, 3));
  EXPECT_EQ(AllStats(hero).maxHp, 119);  // 5 and twice 2, and a tenth of 100
}

TEST(Totals, WithoutItsClassACharacterKeepsItsPointsButNoSkills) {
  TestGame game;
  auto& strength = game.Make<Attribute>("Strength");
  auto& tough = game.Make<Skill>("Tough");
  GameInstance::AddAttributes({&strength});
  GameInstance::AddSkills({&tough});
  PlayerCharacterData hero;
  hero.Attributes().Add(CharacterAttribute::Create(strength, 5));
  hero.Skills().Add(CharacterSkill::Create(tough, 1));
  const engine::LogCapture log;
  AllStats(hero);
  EXPECT_TRUE(log.Lines().empty());
  hero.SetDataId(77);
  const CharacterTotals totals = AllStats(hero);
  EXPECT_TRUE(log.Has("[GetDatabase] Cannot find character database with id: 77"));
  EXPECT_EQ(totals.attributes.Get(&strength), 5);
  EXPECT_TRUE(totals.skills.Empty());
}

// Armour protects when it is worn; a weapon in a hand only if its data says so.
TEST(Totals, ArmourComesFromArmourAndFromHands) {
  TestGame game;
  auto& fire = game.Make<DamageElement>("Fire");
  auto& mail = game.Make<ArmorItem>("Mail");
  mail.armorAmount = {&fire, {10}};
  mail.increaseArmors = {{&fire, {1}}};
  auto& parryingBlade = game.Make<WeaponItem>("ParryingBlade");
  parryingBlade.increaseArmors = {{&fire, {100}}};
  GameInstance::AddItems({&mail, &parryingBlade});
  PlayerCharacterData hero;
  hero.EquipItems().Add(CharacterItem::Create(mail));
  hero.EquipItems().Add(CharacterItem::Create(parryingBlade));
  EXPECT_EQ(GetStats(hero, {.equipment = true}).armors.Get(&fire), 11);
  auto hands = std::make_shared<EquipWeapons>();
  hands->leftHand = CharacterItem::Create(parryingBlade);
  hero.SelectableWeaponSets().Add(hands);
  EXPECT_EQ(GetStats(hero, {.equipment = true}).armors.Get(&fire), 111);
}
