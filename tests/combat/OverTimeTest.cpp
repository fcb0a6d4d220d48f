// Changes over time: recovery, buffs, cooldowns and summoned creatures.

#include "combat/BaseMonsterCharacterEntity.h"
#include "combat/CharacterRecoveryData.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/Skill.h"
#include "gamedata/StatusEffect.h"
#include "gamedata/UsableItems.h"
#include "net/client/ClientGenericActions.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

class OverTime : public testing::Test {
 protected:
  OverTime() {
    rule.hpRecoveryRatePerSeconds = rule.mpRecoveryRatePerSeconds = rule.foodDecreasePerSeconds =
        rule.waterDecreasePerSeconds = 0;
    rule.hpDecreaseRatePerSecondsWhenHungry = rule.hpDecreaseRatePerSecondsWhenThirsty = 0;
  }
  // Makes a status effect of this duration; `fill` sets the rest of its buff.
  StatusEffect& MakeEffect(const char* name, float duration, const std::function<void(Buff&)>& fill) {
    auto& effect = game.Make<StatusEffect>(name);
    effect.buff.duration.baseAmount = duration;
    fill(effect.buff);
    GameInstance::AddStatusEffects({&effect});
    return effect;
  }
  static void Give(BaseCharacterEntity& who, const StatusEffect& effect, const EntityInfo& from = {},
                   int16_t level = 1) {
    who.ApplyBuff(effect.DataId(), BuffType::StatusEffect, level, from);
  }
  DamageIncremental Damage(float amount) const {
    return {.damageElement = game.instance.defaultDamageElement, .amount = {.baseAmount = {amount, amount}}};
  }
  // Hit points after each tick. Ticks come once a second.
  std::vector<int> Watch(const BaseCharacterEntity& who, int seconds) {
    std::vector<int> hp;
    for (; seconds > 0; --seconds) {
      game.Seconds(1.05);
      hp.push_back(who.CurrentHp());
    }
    return hp;
  }

  void SetHalfFull() {
    hero.SetStats({.hp = 100, .mp = 100, .stamina = 100, .food = 100, .water = 100});
    for (const auto set :
         {&ICharacterData::SetCurrentHp, &ICharacterData::SetCurrentMp, &ICharacterData::SetCurrentStamina,
          &ICharacterData::SetCurrentFood, &ICharacterData::SetCurrentWater})
      (hero.*set)(50);
  }
  std::vector<int> Vitals() const {
    return {hero.CurrentHp(), hero.CurrentMp(), hero.CurrentStamina(), hero.CurrentFood(), hero.CurrentWater()};
  }

  TestGame game;
  DefaultGameplayRule& rule = dynamic_cast<DefaultGameplayRule&>(*game.instance.gameplayRule);
  Fighter& hero = MakeFighter(game, "Hero", {.hp = 1000, .mp = 100});
  Fighter& enemy = MakeFighter(game, "Enemy", {.hp = 1000});
};

TEST_F(OverTime, PartsOfAPointAreKept) {
  hero.SetCurrentHp(500);
  CharacterRecoveryData data(hero, {});
  data.recoveryingHp = 0.4f;
  data.totalDamageOverTime = 5.5f;
  std::vector<int> hp;
  for (int i = 0; i < 5; ++i) {
    data.Apply(1);
    hp.push_back(hero.CurrentHp());
  }
  EXPECT_THAT(hp, ElementsAre(495, 489, 485, 479, 475));  // -5, -6, +1 -5, -6, +1 -5
}

TEST_F(OverTime, ACurseOnRecoveryEndsWithTheCurse) {
  hero.SetCurrentHp(500);
  CharacterRecoveryData data(hero, {});
  data.recoveryingHp = -10;
  for (int i = 0; i < 60; ++i) data.Apply(1);
  EXPECT_EQ(hero.CurrentHp(), 500);
  data.recoveryingHp = 1;
  data.Apply(1);
  EXPECT_EQ(hero.CurrentHp(), 501);
}

TEST_F(OverTime, NothingGathersWhileAVitalIsFull) {
  CharacterRecoveryData data(hero, {});
  data.recoveryingHp = 0.9f;
  for (int i = 0; i < 20; ++i) data.Apply(1);
  hero.SetCurrentHp(999);
  data.Apply(1);
  EXPECT_EQ(hero.CurrentHp(), 999);
  data.Apply(1);
  EXPECT_EQ(hero.CurrentHp(), 1000);
}

TEST_F(OverTime, NobodyStarvesWhileTheProgramStandsStill) {
  rule.foodDecreasePerSeconds = 0.02f;
  rule.hungryWhenFoodLowerThan = 20;
  rule.hpDecreaseRatePerSecondsWhenHungry = 0.005f;
  hero.SetCurrentFood(10);
  Give(hero, MakeEffect("Tonic", 60, [](Buff&) {}));
  game.Frame(600);
  EXPECT_GE(hero.CurrentHp(), 980);
  EXPECT_EQ(hero.Buffs().Count(), 1);
}

TEST_F(OverTime, ABuffGivesAllOfItAndNoMore) {
  hero.SetCurrentHp(500);
  struct Case {
    float duration;
    int hp;
  };
  int i = 0;
  for (const Case& each : std::vector<Case>{{10, 100}, {0.5f, 50}, {3.3f, 33}, {0, 70}}) {
    const int before = hero.CurrentHp();
    Give(hero, MakeEffect(engine::Str("Heal", ++i).c_str(), each.duration,
                          [&](Buff& buff) { buff.recoveryHp.baseAmount = each.hp; }));
    EXPECT_EQ(hero.Buffs().Count(), 1);
    game.Seconds(15);
    EXPECT_EQ(hero.CurrentHp(), before + each.hp) << each.duration;
    EXPECT_TRUE(hero.Buffs().Empty());
  }
}

TEST_F(OverTime, AFeastGivesSomeOfEverything) {
  rule.staminaRecoveryPerSeconds = 0;
  SetHalfFull();
  int shown = 0;
  ClientGenericActions::OnCombatText().Add(
      nullptr, [&](DamageableEntity&, CombatAmountType, int32_t amount) { shown += amount; });
  Give(hero, MakeEffect("Feast", 4, [](Buff& buff) {
         buff.recoveryHp.baseAmount = 1;
         buff.recoveryMp.baseAmount = 2;
         buff.recoveryStamina.baseAmount = 3;
         buff.recoveryFood.baseAmount = 4;
         buff.recoveryWater.baseAmount = 5;
       }));
  game.Seconds(6);
  EXPECT_THAT(Vitals(), ElementsAre(51, 52, 53, 54, 55));
  EXPECT_EQ(shown, 1 + 2 + 3 + 4 + 5);
}

TEST_F(OverTime, AHeroRecoversTiresAndGetsHungry) {
  SetHalfFull();
  rule.hpRecoveryRatePerSeconds = 0.01f;
  rule.mpRecoveryRatePerSeconds = 0.02f;
  rule.staminaRecoveryPerSeconds = 3;
  rule.foodDecreasePerSeconds = 1;
  rule.waterDecreasePerSeconds = 2;
  game.Seconds(5.5);
  EXPECT_THAT(Vitals(), ElementsAre(55, 60, 65, 45, 40));
  rule.staminaRecoveryPerSeconds = 0;
  rule.staminaDecreasePerSeconds = 5;
  hero.Legs().state = MovementState::IsGrounded | MovementState::Forward;
  hero.Legs().extraState = ExtraMovementState::IsSprinting;
  game.Seconds(3);
  EXPECT_EQ(hero.CurrentStamina(), 65 - 3 * 5);
}

TEST_F(OverTime, APoisonKillsForWhoGaveIt) {
  hero.SetCurrentHp(25);
  const StatusEffect& poison = MakeEffect("Poison", 10, [&](Buff& buff) { buff.damageOverTimes = {Damage(100)}; });
  const StatusEffect& heal = MakeEffect("Heal", 10, [&](Buff& buff) { buff.recoveryHp.baseAmount = 10; });
  Give(hero, heal);  // later buffs are handled first
  Give(hero, poison, enemy.GetInfo());
  const IGameEntity* killer = nullptr;
  hero.onReceivedDamage.Add(
      nullptr, [&](const Vector3&, IGameEntity* who, CombatAmountType, int32_t, const HitWith&) { killer = who; });
  int deaths = 0;
  hero.onDead.Add(nullptr, [&] { ++deaths; });
  EXPECT_THAT(Watch(hero, 5), ElementsAre(16, 7, 0, 0, 0));
  EXPECT_EQ(killer, &enemy);
  EXPECT_EQ(deaths, 1);
}

TEST_F(OverTime, WhatOutlivesDeathDoesNotMakeUpForIt) {
  const StatusEffect& curse = MakeEffect("Curse", 10, [&](Buff& buff) {
    buff.damageOverTimes = {Damage(100)};
    buff.doNotRemoveOnDead = true;
  });
  Give(hero, curse);
  game.Seconds(5.5);
  hero.SetCurrentHp(0);
  hero.ValidateRecovery({});
  game.Seconds(60);
  hero.SetCurrentHp(1000);
  hero.OnRespawn();
  const StatusEffect& blessing = MakeEffect("Blessing", 10, [](Buff&) {});
  Give(hero, blessing);
  game.Seconds(3);
  EXPECT_EQ(hero.CurrentHp(), 950);
  ASSERT_EQ(hero.Buffs().Count(), 1);
  EXPECT_EQ(hero.Buffs()[0]->dataId, blessing.DataId()) << "nor does what it gets afterwards";
}

TEST_F(OverTime, AnExtendedBuffWorksAsItsNewLevelDoes) {
  hero.SetCurrentHp(100);
  const StatusEffect& heal = MakeEffect("Heal", 10, [&](Buff& buff) {
    buff.recoveryHp = {.baseAmount = 10, .amountIncreaseEachLevel = 90};
    buff.isExtendDuration = true;
  });
  Give(hero, heal, {}, 1);
  game.Seconds(2.1);
  EXPECT_EQ(hero.CurrentHp(), 102);
  Give(hero, heal, {}, 2);
  game.Seconds(2);
  EXPECT_EQ(hero.CurrentHp(), 122);
}

// The poison of a weapon hurts over time. Its ticks aren't blows, so they don't poison again.
TEST_F(OverTime, OneBlowPoisonsOnce) {
  for (const float duration : {0.0f, 5.0f}) {
    StatusEffect& poison = MakeEffect(engine::Str("Poison", duration).c_str(), duration,
                                      [&](Buff& buff) { buff.damageOverTimes = {Damage(50)}; });
    auto& blade = game.Make<WeaponItem>(engine::Str("Blade", duration));
    blade.maxDurability = 100;
    blade.enemyStatusEffectsWhenAttacking = {{&poison, {1}, {1}}};
    GameInstance::AddItems({&blade});
    const CharacterItemPtr held = CharacterItem::Create(blade);
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = held;
    enemy.SetEquipWeapons(hands);
    hero.SetCurrentHp(1000);
    hero.ReceivedDamage({}, enemy.GetInfo(), nullptr, CombatAmountType::NormalDamage, 1, {.weapon = held});
    const float worn = held->durability;
    EXPECT_LT(worn, 100);
    game.Seconds(20);
    EXPECT_EQ(hero.CurrentHp(), 950) << duration;
    EXPECT_TRUE(hero.Buffs().Empty());
    EXPECT_EQ(held->durability, worn);
  }
}

TEST_F(OverTime, ASpellThatHitsLeavesItsCurse) {
  auto& frost = game.Make<Skill>("Frost");
  frost.skillAttackType = Skill::SkillAttackType::Normal;
  frost.isDebuff = true;
  frost.debuff.duration.baseAmount = 5;
  GameInstance::AddSkills({&frost});
  const HitWith with{.skill = &frost, .skillLevel = 2};
  std::vector<CombatAmountType> shown;
  ClientGenericActions::OnCombatText().Add(
      nullptr, [&](DamageableEntity&, CombatAmountType type, int32_t) { shown.push_back(type); });
  hero.ReceivedDamage({}, enemy.GetInfo(), nullptr, CombatAmountType::Miss, 0, with);
  EXPECT_TRUE(hero.Buffs().Empty());
  hero.ReceivedDamage({}, enemy.GetInfo(), nullptr, CombatAmountType::NormalDamage, 1, with);
  ASSERT_EQ(hero.Buffs().Count(), 1);
  EXPECT_EQ(hero.Buffs()[0]->level, 2);
  EXPECT_THAT(shown, ElementsAre(CombatAmountType::Miss, CombatAmountType::NormalDamage));
}

TEST_F(OverTime, OneDeathIsOneDeath) {
  StatusEffect& bleeding = MakeEffect("Bleeding", 0, [&](Buff& buff) { buff.damageOverTimes = {Damage(1000)}; });
  Give(hero, MakeEffect("ThinSkin", 100, [&](Buff& buff) {
         buff.selfStatusEffectsWhenAttacked = {
             {.statusEffect = &bleeding, .buffLevel = {.baseAmount = 1}, .chance = {.baseAmount = 1}}};
       }));
  int deaths = 0;
  hero.onDead.Add(nullptr, [&] { ++deaths; });
  hero.ReceivedDamage({}, enemy.GetInfo(), nullptr, CombatAmountType::NormalDamage, 1, {});
  EXPECT_EQ(deaths, 1);
  hero.SetCurrentHp(10);
  hero.SetCurrentHp(0);
  hero.ValidateRecovery({});
  EXPECT_EQ(deaths, 2);
}

TEST_F(OverTime, CooldownsEndWithTheTickAfter) {
  const auto usage = CharacterSkillUsage::Create(SkillUsageType::Skill, 1);
  usage->coolDownRemainsDuration = 1.5f;
  hero.SkillUsages().Add(usage);
  game.Seconds(1.1);
  EXPECT_NEAR(usage->coolDownRemainsDuration, 0.5f, 0.05);
  game.Seconds(1);
  EXPECT_EQ(hero.SkillUsages().Count(), 1);
  game.Seconds(1);
  EXPECT_TRUE(hero.SkillUsages().Empty());
}

TEST_F(OverTime, ACharacterRecoversByItself) {
  rule.hpRecoveryRatePerSeconds = 0.01f;
  hero.SetCurrentHp(500);
  EXPECT_THAT(Watch(hero, 2), ElementsAre(testing::AllOf(testing::Ge(500), testing::Le(511)),
                                          testing::AllOf(testing::Ge(510), testing::Le(521))));
  hero.SetCurrentHp(0);
  game.Seconds(3);
  EXPECT_EQ(hero.CurrentHp(), 0);
}

TEST_F(OverTime, WhoIsHitAllTheTimeRecoversAllTheSame) {
  rule.hpRecoveryRatePerSeconds = 0.01f;
  auto& plate = game.Make<ArmorItem>("Plate");
  plate.maxDurability = 100000;
  GameInstance::AddItems({&plate});
  hero.EquipItems().Add(CharacterItem::Create(plate));
  Give(hero, MakeEffect("Short", 2, [](Buff&) {}));
  hero.SetCurrentHp(500);
  for (int frame = 0; frame < 300; ++frame) {
    hero.ReceivedDamage({}, enemy.GetInfo(), nullptr, CombatAmountType::NormalDamage, 0, {});
    game.Frame();
  }
  EXPECT_GE(hero.CurrentHp(), 540);
  EXPECT_TRUE(hero.Buffs().Empty());
}

// ---------------------------------------------------------------- summoned creatures

class Summons : public OverTime {
 protected:
  Summons() {
    wolf.stats = {.baseStats = {.hp = 80, .mp = 20}, .statsIncreaseEachLevel = {.hp = 10}};
    auto& entity = game.assets.CreateTemplate("WolfEntity").AddComponent<BaseMonsterCharacterEntity>();
    entity.characterDatabase = &wolf;
    whistle.petEntity = &entity;
    call.skillType = SkillType::Active;
    call.summon = {.monsterEntity = &entity,
                   .duration = {.baseAmount = 5},
                   .amountEachTime = {.baseAmount = 2},
                   .maxStack = {.baseAmount = 3},
                   .level = {.baseAmount = 4}};
    GameInstance::AddItems({&whistle});
    GameInstance::AddSkills({&call});
    GameInstance::AddCharacters({&wolf});
  }
  // Calls the pet of the first item in the bag.
  BaseMonsterCharacterEntity& CallPet() {
    whistle.UseItem(hero, 0, hero.NonEquipItems()[0]);
    return *hero.Summons()[0]->CacheEntity();
  }

  MonsterCharacter& wolf = game.Make<MonsterCharacter>("Wolf");
  PetItem& whistle = game.Make<PetItem>("Whistle");
  Skill& call = game.Make<Skill>("Call");
};

TEST_F(Summons, APetKeepsWhatItHasLearned) {
  const CharacterItemPtr item = CharacterItem::Create(whistle, 3);
  item->exp = 7;
  hero.NonEquipItems().Add(item);
  BaseMonsterCharacterEntity& pet = CallPet();
  EXPECT_TRUE(hero.NonEquipItems().Empty());
  EXPECT_EQ(pet.Level(), 3);
  EXPECT_EQ(pet.Exp(), 7);
  EXPECT_EQ(pet.CurrentHp(), 100);
  EXPECT_EQ(pet.Summoner(), &hero);
  pet.SetLevel(5);
  pet.SetExp(1);

  hero.CallServerUnSummon(pet.ObjectId());
  game.Frame();
  EXPECT_TRUE(hero.Summons().Empty());
  ASSERT_EQ(hero.NonEquipItems().Count(), 1);
  const CharacterItem& back = *hero.NonEquipItems()[0];
  EXPECT_EQ(back.dataId, whistle.DataId());
  EXPECT_EQ(back.level, 5);
  EXPECT_EQ(back.exp, 1);
  EXPECT_EQ(back.lockRemainsDuration, 30);
}

TEST_F(Summons, ADeadPetComesBackForLonger) {
  hero.NonEquipItems().Add(CharacterItem::Create(whistle));
  CallPet().SetCurrentHp(0);
  game.Seconds(1.1);
  EXPECT_TRUE(hero.Summons().Empty());
  ASSERT_EQ(hero.NonEquipItems().Count(), 1);
  EXPECT_NEAR(hero.NonEquipItems()[0]->lockRemainsDuration, 60, 1.1f) << "and it counts already";
}

TEST_F(Summons, APetComesBackWhenAnotherIsCalledAndWhenItsOwnerDies) {
  for (const int16_t level : {int16_t{3}, int16_t{4}}) hero.NonEquipItems().Add(CharacterItem::Create(whistle, level));
  CallPet();
  CallPet();
  ASSERT_EQ(hero.NonEquipItems().Count(), 1);
  EXPECT_EQ(hero.NonEquipItems()[0]->level, 3);
  hero.SetCurrentHp(0);
  hero.ValidateRecovery({});
  ASSERT_EQ(hero.NonEquipItems().Count(), 2);
  EXPECT_EQ(hero.NonEquipItems()[1]->level, 4);
}

TEST_F(Summons, APetThatNeverCameIsNotLost) {
  whistle.petEntity = nullptr;
  hero.NonEquipItems().Add(CharacterItem::Create(whistle, 8));
  whistle.UseItem(hero, 0, hero.NonEquipItems()[0]);
  hero.CallServerUnSummon(0);
  game.Frame();
  ASSERT_EQ(hero.NonEquipItems().Count(), 1);
  EXPECT_EQ(hero.NonEquipItems()[0]->level, 8);
}

TEST_F(Summons, OfASkillMakeRoomAndLeave) {
  call.ApplySkillImplement({.user = hero, .level = 1});
  const uint32_t first = hero.Summons()[0]->objectId;
  call.ApplySkillImplement({.user = hero, .level = 1});
  EXPECT_EQ(hero.Summons().Count(), 3);
  EXPECT_EQ(hero.Summons()[0]->Level(), 4);
  game.Frame();
  EXPECT_EQ(BaseGameEntity::FindByObjectId(first), nullptr);
  hero.CallServerUnSummon(hero.Summons()[0]->objectId);
  EXPECT_EQ(hero.Summons().Count(), 3) << "only pets can be sent away";
  game.Seconds(7.2);
  EXPECT_TRUE(hero.Summons().Empty());
  EXPECT_EQ(Host().SpawnedObjects().size(), 2u);
}

}  // namespace
