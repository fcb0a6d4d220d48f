// The cached totals of a character: computed once after any number of changes. Ailments and weight forbid actions.
#include "character/CharacterDataCache.h"

#include "gamedata/EquipmentItems.h"
#include "gamedata/Skill.h"
#include "gamedata/StatusEffect.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;

namespace {

// Counts how often totals are computed. The test sets the character's weight.
class WeighingRule : public Described<WeighingRule, DefaultGameplayRule> {
 public:
  int rebuilds = 0;
  float weight = 0;
  int16_t slots = 0;
  float GetTotalWeight(const ICharacterData&, const CharacterStats&) override { return ++rebuilds, weight; }
  float GetLimitWeight(const ICharacterData&, const CharacterStats&) override { return 10; }
  int16_t GetTotalSlot(const ICharacterData&, const CharacterStats&) override { return slots; }
  int16_t GetLimitSlot(const ICharacterData&, const CharacterStats&) override { return 5; }
};

std::string Flags(const CharacterDataCache& cache) {
  std::string flags;
  if (cache.disallowMove) flags += "move ";
  if (cache.disallowAttack) flags += "attack ";
  if (cache.disallowUseSkill) flags += "skill ";
  if (cache.disallowUseItem) flags += "item ";
  if (cache.freezeAnimation) flags += "freeze ";
  if (cache.isHide) flags += "hide ";
  if (cache.muteFootstepSound) flags += "quiet ";
  return flags;
}

}  // namespace

TEST(CharacterDataCache, ManyChangesCostOneRebuild) {
  TestGame game;
  auto& rule = game.Make<WeighingRule>("Weighing");
  game.instance.gameplayRule = &rule;
  auto& knight = game.Make<PlayerCharacter>("Knight");
  knight.stats = {{.hp = 100, .moveSpeed = 3}, {.hp = 10}};
  GameInstance::AddCharacters({&knight});
  PlayerCharacterData hero;
  hero.SetDataId(knight.DataId());
  hero.SetLevel(1);
  const CharacterDataCache& cache = CharacterDataCacheManager::GetCaches(hero);
  EXPECT_EQ(cache.maxHp, 100);
  EXPECT_EQ(cache.baseMoveSpeed, 3);
  EXPECT_EQ(rule.rebuilds, 1);
  for (int16_t level = 2; level <= 11; ++level) hero.SetLevel(level);
  EXPECT_EQ(cache.maxHp, 100);  // computed only when asked for
  EXPECT_EQ(CharacterDataCacheManager::GetCaches(hero).maxHp, 200);
  EXPECT_EQ(rule.rebuilds, 2);
}

// A blow wears equipment, but totals are computed again only when a piece has become weaker. A changed class, which
// nobody announces, shows that by its higher number.
TEST(CharacterDataCache, WearCountsOnceItWeakensAPiece) {
  TestGame game;
  auto& hero = MakeFighter(game, "Hero", {.hp = 100});
  auto& mail = game.Make<ArmorItem>("Mail");
  mail.maxDurability = 100;
  mail.armorAmount = {game.instance.defaultDamageElement, {8}};
  GameInstance::AddItems({&mail});
  const CharacterItemPtr worn = CharacterItem::Create(mail);
  hero.EquipItems().Add(worn);
  const auto armor = [&] {
    return CharacterDataCacheManager::GetCaches(hero).armors.Get(game.instance.defaultDamageElement);
  };
  EXPECT_EQ(armor(), 8);
  game.Frames(2);
  EXPECT_EQ(armor(), 8);
  hero.characterClass->stats.baseStats.hp = 200;
  const struct {
    float durability, armor;
    int32_t maxHp;
  } cases[] = {{99, 8, 100}, {51, 8, 100}, {49, 6, 200}, {0, 0, 200}, {100, 8, 200}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.durability);
    worn->durability = each.durability;
    hero.EquipItems().Set(0, worn);
    EXPECT_EQ(armor(), each.armor);
    game.Frames(2);
    EXPECT_EQ(armor(), each.armor);
    EXPECT_EQ(hero.MaxHp(), each.maxHp);
  }
}

TEST(CharacterDataCache, AilmentsForbid) {
  const struct {
    Buff buff;
    const char* flags;
  } cases[] = {
      {{.ailment = AilmentPresets::Stun, .freezeAnimation = true},
       "move attack skill item "},  // a preset ignores the single flags
      {{.ailment = AilmentPresets::Mute, .disallowMove = true}, "skill "},
      {{.ailment = AilmentPresets::Freeze}, "move attack skill item freeze "},
      {{.disallowAttack = true}, "attack "},
      {{.ailment = AilmentPresets::Mute, .isHide = true, .muteFootstepSound = true}, "skill hide quiet "},
  };
  for (const auto& each : cases) {
    CharacterDataCache cache;
    cache.UpdateAppliedAilments(each.buff);
    EXPECT_EQ(Flags(cache), each.flags);
  }
}

// An ailment ends with the buff that brought it. A passive skill brings it for as long as it is known.
TEST(CharacterDataCache, AilmentsComeFromBuffsAndPassiveSkills) {
  TestGame game;
  auto& hero = MakeFighter(game, "Hero");
  auto& mute = game.Make<StatusEffect>("Mute");
  mute.buff.ailment = AilmentPresets::Mute;
  auto &shy = game.Make<Skill>("Shy"), &roar = game.Make<Skill>("Roar");
  shy.skillType = SkillType::Passive;
  shy.buff.disallowAttack = true;
  roar.skillBuffType = Skill::SkillBuffType::BuffToUser;
  roar.buff.ailment = AilmentPresets::Stun;
  GameInstance::AddStatusEffects({&mute});
  GameInstance::AddSkills({&shy, &roar});
  hero.Buffs().Add(CharacterBuff::Create(BuffType::StatusEffect, mute.DataId(), 1));
  hero.Skills().Add(CharacterSkill::Create(shy, 0));
  hero.Skills().Add(CharacterSkill::Create(roar, 1));
  EXPECT_EQ(Flags(CharacterDataCacheManager::GetCaches(hero)), "attack skill ");
  hero.Buffs().Clear();
  EXPECT_EQ(Flags(CharacterDataCacheManager::GetCaches(hero)), "attack ");
}

TEST(CharacterDataCache, OverweightIsMoreThanTheLimit) {
  TestGame game;
  auto& rule = game.Make<WeighingRule>("Weighing");
  game.instance.gameplayRule = &rule;
  const struct {
    InventorySystem system;
    float weight;
    int16_t slots;
    bool isOverweight;
  } cases[] = {{InventorySystem::Simple, 10, 10, false},
               {InventorySystem::Simple, 10.5f, 0, true},
               {InventorySystem::LimitSlots, 0, 5, false},
               {InventorySystem::LimitSlots, 0, 6, true}};
  for (const auto& each : cases) {
    game.instance.inventorySystem = each.system;
    rule.weight = each.weight;
    rule.slots = each.slots;
    PlayerCharacterData hero;
    EXPECT_EQ(CharacterDataCacheManager::GetCaches(hero).isOverweight, each.isOverweight)
        << each.weight << " " << each.slots;
  }
}

TEST(CharacterDataCache, AnswersByNumberAndByName) {
  TestGame game;
  auto& hero = MakeFighter(game, "Hero");
  auto& fire = game.Make<DamageElement>("Fire");
  auto& ice = game.Make<DamageElement>("Ice");
  GameInstance::AddDamageElements({&fire, &ice});
  hero.characterClass->armors = {{&fire, {7}}};
  CharacterDataCacheManager::MarkToMakeCaches(hero);
  const CharacterDataCache& cache = CharacterDataCacheManager::GetCaches(hero);
  EXPECT_EQ(cache.GetArmor(fire.DataId()), 7);
  EXPECT_EQ(cache.GetArmor("Fire"), 7);
  EXPECT_EQ(cache.GetArmor("Ice"), 0);
  EXPECT_EQ(cache.GetArmor("Nothing"), 0);
  EXPECT_EQ(cache.GetIncreaseDamage("Fire"), MinMaxFloat());
}
