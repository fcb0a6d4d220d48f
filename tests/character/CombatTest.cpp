// Hits under the stock gameplay rule: chance, damage, wear, leech and status effects.
#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/DamageInfo.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/Skill.h"
#include "gamedata/StatusEffect.h"
#include "tests/character/Fighter.h"
#include "world/buildings/BuildingEntity.h"

using namespace Kalvora;

namespace {

// An attacker and a receiver under the stock rule.
class Combat : public testing::Test {
 protected:
  TestGame game;
  DefaultGameplayRule& rule = static_cast<DefaultGameplayRule&>(*game.instance.gameplayRule);
  Fighter& attacker = MakeFighter(game, "Attacker", {.hp = 100, .mp = 50});
  Fighter& receiver = MakeFighter(game, "Receiver", {.hp = 100, .mp = 50});

  bool Hits(bool* isCritical = nullptr, bool* isBlocked = nullptr) {
    bool critical = false, blocked = false;
    const bool hits = rule.RandomAttackHitOccurs({}, &attacker, receiver, {}, {}, 0, critical, blocked);
    if (isCritical) *isCritical = critical;
    if (isBlocked) *isBlocked = blocked;
    return hits;
  }
  void Hit(CombatAmountType type = CombatAmountType::NormalDamage, int32_t damage = 10) {
    rule.OnCharacterReceivedDamage(&attacker, receiver, type, damage, {});
  }
  static void GiveRightHand(ICharacterData& character, const CharacterItemPtr& item) {
    auto hands = std::make_shared<EquipWeapons>();
    hands->rightHand = item;
    character.SetEquipWeapons(hands);
  }
};

}  // namespace

TEST_F(Combat, HitChance) {
  const struct {
    float accuracy, evasion, chance;
  } cases[] = {{0, 50, 2}, {50, 0, 2}, {10, 100, 0.15f}, {90, 30, 0.6f}};
  for (const auto& each : cases) {
    attacker.SetStats({.accuracy = each.accuracy});
    receiver.SetStats({.evasion = each.evasion});
    EXPECT_EQ(rule.GetHitChance(attacker, receiver), each.chance);
  }
}

TEST_F(Combat, ACriticalHitNeverMissesUnlessTheRuleSaysSo) {
  attacker.SetStats({.accuracy = 1, .criRate = 1});
  receiver.SetStats({.evasion = 100, .blockRate = 1});
  int hits = 0;
  for (int i = 0; i < 50; ++i) hits += Hits();
  EXPECT_EQ(hits, 50);
  rule.alwaysHitWhenCriticalOccurs = false;
  hits = 0;
  for (int i = 0; i < 50; ++i) {
    bool isCritical = false, isBlocked = false;
    hits += Hits(&isCritical, &isBlocked);
    EXPECT_TRUE(isCritical && isBlocked);
  }
  EXPECT_TRUE(hits > 0 && hits < 25) << hits;
  bool isCritical = true, isBlocked = true;
  EXPECT_TRUE(rule.RandomAttackHitOccurs({}, nullptr, receiver, {}, {}, 0, isCritical, isBlocked));
  EXPECT_FALSE(isCritical || isBlocked);
}

TEST_F(Combat, DamageIsRaisedAndBlockedWithinLimits) {
  const struct {
    float criticalRate, blockRate;
    int32_t damage;
  } cases[] = {{0, 0, 100}, {1, 0, 375}, {0, 1, 20}};
  for (const auto& [criticalRate, blockRate, damage] : cases) {
    attacker.SetStats({.criRate = criticalRate, .criDmgRate = 5});
    receiver.SetStats({.hp = 1000, .blockRate = blockRate, .blockDmgRate = 1});
    receiver.SetCurrentHp(1000);
    receiver.ApplyDamage({}, attacker.GetInfo(), {{game.instance.defaultDamageElement, {100, 100}}}, {}, 0);
    EXPECT_EQ(1000 - receiver.CurrentHp(), damage);
  }
}

TEST_F(Combat, ResistanceThenArmour) {
  auto& fire = game.Make<DamageElement>("Fire");
  fire.maxResistanceAmount = 0.75f;
  const struct {
    ElementMap resistances, armors;
    float damage;
  } cases[] = {
      {{}, {}, 100},
      {{{&fire, 0.9f}}, {}, 25},
      {{{&fire, 0.9f}}, {{&fire, 100}}, 12.5f},
      {{{&fire, -0.5f}}, {}, 150},
      {{}, {{&fire, -50}}, 200},
      {{}, {{&fire, -100}}, 10000},  // not endless
      {{}, {{&fire, -300}}, 10000},  // and no healing
  };
  for (const auto& each : cases)
    EXPECT_EQ(rule.GetDamageReducedByResistance(each.resistances, each.armors, 100, &fire), each.damage);
  EXPECT_EQ(rule.GetDamageReducedByResistance({{game.instance.defaultDamageElement, 0.5f}}, {}, 100, nullptr), 50);
}

// ---------------------------------------------------------------- wear

TEST_F(Combat, HitsWearWhatIsHeldAndWorn) {
  auto& sword = game.Make<WeaponItem>("Sword");
  auto& shield = game.Make<ShieldItem>("Shield");
  auto& mail = game.Make<ArmorItem>("Mail");
  sword.maxDurability = shield.maxDurability = mail.maxDurability = 10;
  sword.destroyIfBroken = shield.destroyIfBroken = mail.destroyIfBroken = true;  // worn isn't broken
  GameInstance::AddItems({&sword, &shield, &mail});
  const struct {
    CombatAmountType type;
    float sword, shield, mail;
  } cases[] = {{CombatAmountType::NormalDamage, 9.5f, 9.5f, 9.9f},
               {CombatAmountType::BlockedDamage, 9.5f, 9.25f, 9.85f},
               {CombatAmountType::CriticalDamage, 9.25f, 9.5f, 9.85f},
               {CombatAmountType::Miss, 10, 10, 10}};
  int told = 0;  // to other players
  for (auto* list : {&attacker.onSelectableWeaponSetsOperation, &receiver.onSelectableWeaponSetsOperation,
                     &receiver.onEquipItemsOperation})
    list->Add(nullptr, [&](engine::ListOperation, int) { ++told; });
  for (const auto& each : cases) {
    GiveRightHand(attacker, CharacterItem::Create(sword));
    GiveRightHand(receiver, CharacterItem::Create(shield));
    receiver.EquipItems().Assign({CharacterItem::Create(mail)});
    game.Frame();
    told = 0;
    Hit(each.type);
    game.Frame();
    EXPECT_EQ(told, each.type == CombatAmountType::Miss ? 0 : 3);
    EXPECT_EQ(attacker.EquipWeapons()->rightHand->durability, each.sword);
    EXPECT_EQ(receiver.EquipWeapons()->rightHand->durability, each.shield);
    EXPECT_EQ(receiver.EquipItems()[0]->durability, each.mail);
  }
}

TEST_F(Combat, WhatBreaksIsGoneWhenItIsMadeThatWay) {
  auto &glass = game.Make<WeaponItem>("Glass"), &steel = game.Make<WeaponItem>("Steel");
  auto &paper = game.Make<ArmorItem>("Paper"), &plate = game.Make<ArmorItem>("Plate");
  for (BaseEquipmentItem* item : std::initializer_list<BaseEquipmentItem*>{&glass, &steel, &paper, &plate})
    item->maxDurability = 0.05f;
  glass.destroyIfBroken = paper.destroyIfBroken = true;
  GameInstance::AddItems({&glass, &steel, &paper, &plate});
  receiver.EquipItems().Assign(
      {CharacterItem::Create(paper), CharacterItem::Create(plate), CharacterItem::Create(paper)});
  GiveRightHand(attacker, CharacterItem::Create(glass));
  Hit();
  EXPECT_EQ(attacker.EquipWeapons()->rightHand->dataId, 0);
  EXPECT_NE(attacker.EquipWeapons()->rightHand, CharacterItem::Empty);
  ASSERT_EQ(receiver.EquipItems().Count(), 1);
  EXPECT_EQ(receiver.EquipItems()[0]->GetItem(), &plate);
  EXPECT_EQ(receiver.EquipItems()[0]->durability, 0);
  GiveRightHand(attacker, CharacterItem::Create(steel));
  Hit();
  EXPECT_TRUE(attacker.EquipWeapons()->rightHand->IsBroken());
}

TEST_F(Combat, WornEquipmentGivesLess) {
  auto& sword = game.Make<WeaponItem>("Sword");
  GameInstance::AddItems({&sword});
  const auto piece = CharacterItem::Create(sword);
  EXPECT_EQ(rule.GetEquipmentStatsRate(*piece), 1);  // it never wears out
  sword.maxDurability = 100;
  const std::pair<float, float> cases[] = {{100, 1}, {51, 1}, {50, 0.75f}, {30, 0.5f}, {15, 0.25f}, {5, 0}, {0, 0}};
  for (const auto& [durability, rate] : cases) {
    piece->durability = durability;
    EXPECT_EQ(rule.GetEquipmentStatsRate(*piece), rate) << durability;
  }
}

// ---------------------------------------------------------------- leech

TEST_F(Combat, LeechGainsHitPointsAndTakesManaAndStamina) {
  attacker.SetStats(
      {.hp = 100, .hpLeechRate = 0.25f, .mp = 50, .mpLeechRate = 0.5f, .stamina = 50, .staminaLeechRate = 0.2f});
  receiver.SetStats({.hp = 100, .mp = 50, .stamina = 50});
  attacker.SetCurrentHp(98);
  attacker.SetCurrentMp(10);
  attacker.SetCurrentStamina(49);
  receiver.SetCurrentMp(3);
  receiver.SetCurrentStamina(20);
  Hit(CombatAmountType::NormalDamage, 10);
  EXPECT_EQ(attacker.CurrentHp(), 100);  // 2.5 is rounded to 3, up to the maximum
  EXPECT_EQ(receiver.CurrentHp(), 100);
  EXPECT_EQ(attacker.CurrentMp(), 15);
  EXPECT_EQ(receiver.CurrentMp(), 0);
  EXPECT_EQ(attacker.CurrentStamina(), 50);
  EXPECT_EQ(receiver.CurrentStamina(), 18);
}

TEST_F(Combat, TheDeadsLastArrowDoesNotRaiseThem) {
  attacker.SetStats({.hp = 100, .hpLeechRate = 1});
  attacker.SetCurrentHp(0);
  Hit();
  EXPECT_TRUE(attacker.IsDead());
}

TEST_F(Combat, AnEvilBladeMayCostItsOwnersLife) {
  attacker.SetStats({.hp = 100, .hpLeechRate = -1});
  int deaths = 0;
  attacker.onDead.Add(nullptr, [&] { ++deaths; });
  Hit(CombatAmountType::NormalDamage, 150);
  EXPECT_EQ(deaths, 1);
}

// ---------------------------------------------------------------- status effects

TEST_F(Combat, StatusEffectsGoToTheSideTheyAreMeantFor) {
  constexpr int COUNT = 16;
  StatusEffect* effects[COUNT];
  for (int i = 0; i < COUNT; ++i) effects[i] = &game.Make<StatusEffect>("Effect" + std::to_string(i));
  const auto surely = [&](int i) { return std::vector<StatusEffectApplying>{{effects[i], {1}, {1}}}; };
  const auto fill = [&](auto& source, int first) {
    source.selfStatusEffectsWhenAttacking = surely(first);
    source.enemyStatusEffectsWhenAttacking = surely(first + 1);
    source.selfStatusEffectsWhenAttacked = surely(first + 2);
    source.enemyStatusEffectsWhenAttacked = surely(first + 3);
  };
  auto& ring = game.Make<ArmorItem>("Ring");
  fill(ring, 0);
  auto& rage = game.Make<StatusEffect>("Rage");
  fill(rage.buff, 4);
  auto& ruby = game.Make<SocketEnhancerItem>("Ruby");
  fill(ruby, 8);
  auto& thorns = game.Make<Skill>("Thorns");
  thorns.skillType = SkillType::Passive;
  fill(thorns.buff, 12);
  GameInstance::AddItems({&ring, &ruby});
  GameInstance::AddSkills({&thorns});
  GameInstance::AddStatusEffects({&rage});
  std::string given;
  attacker.onBuff = [&](int32_t dataId) {
    for (int i = 0; i < COUNT; ++i)
      if (effects[i]->DataId() == dataId) given += engine::Str("a", i, " ");
  };
  receiver.onBuff = [&](int32_t dataId) {
    for (int i = 0; i < COUNT; ++i)
      if (effects[i]->DataId() == dataId) given += engine::Str("r", i, " ");
  };
  for (Fighter* each : {&attacker, &receiver}) {
    each->EquipItems().Add(CharacterItem::Create(ring));
    each->EquipItems()[0]->sockets = {0, ruby.DataId()};
    each->Skills().Add(CharacterSkill::Create(thorns, 1));
    each->Buffs().Add(CharacterBuff::Create(BuffType::StatusEffect, rage.DataId(), 1));
  }
  Hit();
  EXPECT_EQ(given, "a0 r1 a8 r9 a4 r5 a12 r13 r2 a3 r10 a11 r6 a7 r14 a15 ");
}

// A status effect may remove the buff or item that gave it.
TEST_F(Combat, StatusEffectsMayChangeWhatGivesThem) {
  auto& rage = game.Make<StatusEffect>("Rage");
  rage.buff.selfStatusEffectsWhenAttacking = {{&rage, {1}, {1}}, {&rage, {1}, {1}}};
  GameInstance::AddStatusEffects({&rage});
  const auto rageBuff = [&](int16_t level) {
    return CharacterBuff::Create(BuffType::StatusEffect, rage.DataId(), level);
  };
  for (int i = 0; i < 3; ++i) attacker.Buffs().Add(rageBuff(1));
  int given = 0;
  attacker.onBuff = [&](int32_t) {
    ++given;
    for (const CharacterBuffPtr& buff : attacker.Buffs()) buff->level = 2, buff->MakeCache();
    attacker.Buffs().Clear();
    attacker.Buffs().Add(rageBuff(1));
  };
  Hit();
  EXPECT_EQ(given, 6);
  EXPECT_EQ(attacker.Buffs().Count(), 1);
}

// ---------------------------------------------------------------- falling

TEST_F(Combat, FallsHurtByTheirHeight) {
  const struct {
    float min, max, height;
    int32_t hp;
  } cases[] = {{5, 20, 4.99f, 1000}, {5, 20, 12.5f, 500}, {5, 20, 12.51f, 499},
               {5, 20, 40, 0},       {5, 20, -40, 1000},  {5, 5, 6, 0},  // equal limits: deadly beyond them
               {5, 5, 4, 1000},      {0, 0, 6, 1000}};                   // no depth kills: no fall hurts
  for (const auto& each : cases) {
    receiver.SetStats({.hp = 1000});
    receiver.SetCurrentHp(1000);
    rule.fallDamageMinDistance = each.min;
    rule.fallDamageMaxDistance = each.max;
    rule.ApplyFallDamage(receiver, Vector3(0, each.height, 0));
    EXPECT_EQ(receiver.CurrentHp(), each.hp) << each.height;
  }
}

// ---------------------------------------------------------------- reaching, summoning

TEST_F(Combat, BuildingsStandInTheWay) {
  receiver.transform->SetPosition({0, 0, 10});
  engine::GameObject& wall = engine::CreateObject("Wall");
  wall.layer = game.instance.buildingLayer;
  wall.AddComponent<engine::BoxCollider>();
  wall.transform.SetPosition({0, 0, 5});
  EXPECT_TRUE(rule.CanInteractEntity(attacker, receiver.ObjectId()));  // a wall that is no building
  wall.AddComponent<BuildingEntity>();
  EXPECT_FALSE(rule.CanInteractEntity(attacker, receiver.ObjectId()));
  wall.transform.SetPosition({0, 0, 15});
  EXPECT_TRUE(rule.CanInteractEntity(attacker, receiver.ObjectId()));
  EXPECT_FALSE(rule.CanInteractEntity(attacker, 99));

  game.instance.dimensionType = DimensionType::Dimension2D;
  receiver.transform->SetPosition({0, 10, 0});
  engine::GameObject& door = engine::CreateObject("Door");
  door.layer = game.instance.buildingLayer;
  door.transform.SetPosition({0, 5, 0});
  auto& leaf = door.AddComponent<engine::BoxCollider2D>();
  door.AddComponent<BuildingEntity>();
  for (const bool isOpen : {false, true}) {
    leaf.SetTrigger(isOpen);
    EXPECT_EQ(rule.CanInteractEntity(attacker, receiver.ObjectId()), isOpen);
  }
  attacker.SetCurrentHp(0);
  EXPECT_FALSE(rule.CanInteractEntity(attacker, receiver.ObjectId()));
}

TEST_F(Combat, SummonsStandAtTheCornersAroundTheirSummoner) {
  attacker.transform->SetPosition({10, 1, 20});
  for (int i = 0; i < 20; ++i) {
    const Vector3 offset = rule.GetSummonPosition(attacker) - Vector3(10, 1, 20);
    EXPECT_EQ(Vector3(std::abs(offset.x), offset.y, std::abs(offset.z)), Vector3(2.5f, 0, 2.5f));
  }
}
