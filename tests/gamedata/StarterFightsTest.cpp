// Is the starter game fair? Each class meets each monster in a fight of plain blows, worked out with the game's own
// rule. docs/starter-game.md tells what a fight should feel like, and shows this table.
#include <iomanip>
#include <map>
#include <sstream>

#include "character/BaseGameplayRule.h"
#include "character/CharacterBuff.h"
#include "character/CharacterDataCache.h"
#include "character/CharacterDataExtension.h"
#include "character/CharacterItem.h"
#include "character/CharacterRecords.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameDataHelpers.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/PlayerCharacter.h"
#include "tests/gamedata/StarterGame.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

struct Gear {
  int16_t fromLevel;
  std::string armour, shield;
  std::map<std::string, std::string> weapons;  // by class
};
const Gear GEAR[] = {
    {1, "Wayfarer", "PotLid", {{"Warrior", "TrainingSword"}, {"Ranger", "HuntingBow"}, {"Mage", "CrookedStaff"}}},
    {7, "Greenwood", "OakShield", {{"Warrior", "IronSword"}, {"Ranger", "WillowBow"}, {"Mage", "RiverStaff"}}},
    {14, "Oakguard", "OakShield", {{"Warrior", "Dawnbringer"}, {"Ranger", "Farsight"}, {"Mage", "Emberheart"}}},
};
const std::map<std::string, std::string> MAIN_ATTRIBUTE = {
    {"Warrior", "Strength"}, {"Ranger", "Agility"}, {"Mage", "Wisdom"}};
const std::map<std::string, float> SECONDS_PER_BLOW = {
    {"Warrior", 0.8f}, {"Ranger", 1.2f}, {"Mage", 0.97f}};  // their clips

struct Fight {
  float seconds = 0;
  float healthLeft = 0;  // of the hero, as a share
};

class StarterFights : public testing::Test {
 protected:
  StarterGame game;

  CharacterItemPtr Item(const std::string& name, int16_t level) {
    return CharacterItem::Create(game.Find<BaseItem>("data/items/" + name), level);
  }

  // A hero as players of this level are: two points of three in what the class lives by, equipment of its level,
  // refined now and then. A prepared one has refined everything to the end and drunk both elixirs.
  BasePlayerCharacterEntity& MakeHero(const std::string& className, int16_t level, bool isPrepared = false) {
    const Gear* gear = &GEAR[0];
    for (const Gear& each : GEAR)
      if (level >= each.fromLevel) gear = &each;
    const auto refined = static_cast<int16_t>(isPrepared ? 5 : std::min(1 + (level - gear->fromLevel) / 2, 3));

    auto& hero = SpawnEntity<BasePlayerCharacterEntity>(className);
    hero.SetDataId(game.Find<PlayerCharacter>("data/classes/" + className).DataId());
    hero.SetLevel(level);
    const auto points = static_cast<int16_t>(level - 1);
    const auto spend = [&](const std::string& attribute, int16_t amount) {
      hero.Attributes().Add(CharacterAttribute::Create(game.Find<Attribute>("data/attributes/" + attribute), amount));
    };
    spend(MAIN_ATTRIBUTE.at(className), static_cast<int16_t>(2 * points));
    spend("Vitality", points);
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = Item(gear->weapons.at(className), refined);
    if (className == "Warrior") hands->leftHand = Item(gear->shield, refined);
    hero.SetEquipWeapons(hands);
    for (const std::string part : {"Head", "Torso", "Hands", "Legs", "Feet"})
      hero.EquipItems().Add(Item(gear->armour + part, refined));
    if (isPrepared)
      for (const std::string drink : {"GiantsElixir", "StoneskinTonic"})
        hero.Buffs().Add(CharacterBuff::Create(BuffType::PotionBuff, Item(drink, 1)->dataId, 1));
    CharacterDataCacheManager::MarkToMakeCaches(hero);
    return hero;
  }

  BaseMonsterCharacterEntity& MakeMonster(MonsterCharacter& kind) {
    auto& monster = SpawnEntity<BaseMonsterCharacterEntity>(kind.Name());
    monster.characterDatabase = &kind;
    monster.SetLevel(kind.defaultLevel);
    CharacterDataCacheManager::MarkToMakeCaches(monster);
    return monster;
  }

  // What one blow takes away on average, misses, criticals and blocks included.
  static float AverageBlow(BaseCharacterEntity& attacker, BaseCharacterEntity& receiver) {
    BaseGameplayRule& rule = *GameInstance::Singleton()->gameplayRule;
    const CharacterDataCache& target = CharacterDataCacheManager::GetCaches(receiver);
    bool isLeftHand = false;
    DamageMap damages = CharacterDataCacheManager::GetCaches(attacker).increaseDamages;
    GameDataHelpers::CombineDamages(damages, CharacterDataExtension::GetWeaponDamages(attacker, isLeftHand));
    float blow = 0;
    for (const auto& [element, amount] : damages)
      blow +=
          rule.GetDamageReducedByResistance(target.resistances, target.armors, (amount.min + amount.max) / 2, element);
    const float critical = rule.GetCriticalChance(attacker, receiver), block = rule.GetBlockChance(attacker, receiver);
    blow += critical * (rule.GetCriticalDamage(attacker, receiver, blow) - blow);
    blow += block * (rule.GetBlockDamage(attacker, receiver, blow) - blow);
    return blow * std::min(rule.GetHitChance(attacker, receiver), 1.0f);
  }

  static float SecondsPerBlow(const MonsterCharacter& kind) {
    return kind.Name().find("Golem") != std::string::npos || kind.Name() == "OldGrumblestone" ? 1.9f : 0.9f;
  }

  Fight Meet(BasePlayerCharacterEntity& hero, MonsterCharacter& kind) {
    BaseMonsterCharacterEntity& monster = MakeMonster(kind);
    const float pace =
        SECONDS_PER_BLOW.at(hero.gameObject->Name()) / CharacterDataCacheManager::GetCaches(hero).atkSpeed;
    Fight fight;
    fight.seconds = std::ceil(static_cast<float>(monster.MaxHp()) / AverageBlow(hero, monster)) * pace;
    const float lost = AverageBlow(monster, hero) / SecondsPerBlow(kind) -
                       GameInstance::Singleton()->gameplayRule->GetRecoveryHpPerSeconds(hero);
    fight.healthLeft = 1 - std::max(lost, 0.0f) * fight.seconds / static_cast<float>(hero.MaxHp());
    return fight;
  }
};

}  // namespace

TEST_F(StarterFights, AreWonInTimeAndBossesNeedPreparation) {
  std::vector<MonsterCharacter*> kinds = game.assets.LoadAll<MonsterCharacter>("data/monsters");
  std::erase_if(kinds, [](const MonsterCharacter* kind) { return kind->randomExp.baseAmount.max == 0; });  // friends
  std::ranges::sort(kinds, {}, &MonsterCharacter::defaultLevel);
  std::ostringstream table;  // as the page shows it; to be copied there when it has changed
  table << std::fixed << std::setprecision(0);
  for (MonsterCharacter* kind : kinds) {
    const bool isBoss = !kind->randomCurrencies.empty();
    table << "| " << kind->defaultTitle << " | " << kind->defaultLevel << " |";
    for (const std::string className : {"Warrior", "Ranger", "Mage"}) {
      const Fight fight = Meet(MakeHero(className, kind->defaultLevel), *kind);
      table << " " << fight.seconds << " s, ";
      if (fight.healthLeft > 0) table << fight.healthLeft * 100 << " % |";
      else table << "lost |";
      const std::string who = className + " and " + kind->defaultTitle;
      if (isBoss) {
        EXPECT_LE(fight.healthLeft, 0) << who;
        const Fight prepared = Meet(MakeHero(className, kind->defaultLevel, true), *kind);
        EXPECT_GT(prepared.healthLeft, 0) << who;
        EXPECT_GT(prepared.seconds, 25) << who;
      } else {
        EXPECT_GE(fight.seconds, 6) << who;
        EXPECT_LE(fight.seconds, 16) << who;
        EXPECT_GE(fight.healthLeft, 0.4f) << who;
        EXPECT_LE(fight.healthLeft, 0.9f) << who;
      }
    }
    table << "\n";
  }
  if (HasFailure()) std::cout << table.str();
}

// The skill that a class begins with is worth its mana, and no more than that.
TEST_F(StarterFights, FirstSkillsBeatAPlainBlowByHalf) {
  const std::map<std::string, std::string> first = {
      {"Warrior", "MightyCleave"}, {"Ranger", "SureShot"}, {"Mage", "Fireball"}};
  for (const auto& [className, skill] : first) {
    const auto average = [](const DamageMap& damages) {
      float sum = 0;
      for (const auto& [element, amount] : damages) sum += (amount.min + amount.max) / 2;
      return sum;
    };
    const BasePlayerCharacterEntity& hero = MakeHero(className, 1);
    bool isLeftHand = false;
    DamageMap blow;
    GameDataHelpers::CombineDamages(blow, CharacterDataExtension::GetWeaponDamages(hero, isLeftHand));
    const float times =
        average(game.Find<BaseSkill>("data/skills/" + skill).GetAttackDamages(hero, 1, isLeftHand)) / average(blow);
    EXPECT_GE(times, 1.4f) << skill;
    EXPECT_LE(times, 1.8f) << skill;
  }
}
