// "So much of that": the small records in which designers state requirements, bonuses, costs and drops. An Incremental
// amount grows with a level; a Random one is rolled for each item from its seed. GameDataHelpers adds them up.
#pragma once

#include "core/Ranges.h"

namespace Kalvora {

// ---- attributes
struct AttributeAmount {
  Attribute* attribute = nullptr;
  float amount = 0;
  static void Describe(ClassBuilder<AttributeAmount>& amount);
};
struct AttributeIncremental {
  Attribute* attribute = nullptr;
  IncrementalFloat amount;
  static void Describe(ClassBuilder<AttributeIncremental>& amount);
};
struct AttributeRandomAmount {
  Attribute* attribute = nullptr;
  float minAmount = 0, maxAmount = 0;
  float applyRate = 0;
  static void Describe(ClassBuilder<AttributeRandomAmount>& amount);
};
struct DamageEffectivenessAttribute {  // how much of an attribute's amount goes into the damage
  Attribute* attribute = nullptr;
  float effectiveness = 0;
  static void Describe(ClassBuilder<DamageEffectivenessAttribute>& amount);
};

// ---- by damage element; without one the game's default element is meant
struct ResistanceAmount {
  DamageElement* damageElement = nullptr;
  float amount = 0;
  static void Describe(ClassBuilder<ResistanceAmount>& amount);
};
struct ResistanceIncremental {
  DamageElement* damageElement = nullptr;
  IncrementalFloat amount;
  static void Describe(ClassBuilder<ResistanceIncremental>& amount);
};
struct ResistanceRandomAmount {
  DamageElement* damageElement = nullptr;
  float minAmount = 0, maxAmount = 0;
  float applyRate = 0;
  static void Describe(ClassBuilder<ResistanceRandomAmount>& amount);
};
struct ArmorAmount {
  DamageElement* damageElement = nullptr;
  float amount = 0;
  static void Describe(ClassBuilder<ArmorAmount>& amount);
};
struct ArmorIncremental {
  DamageElement* damageElement = nullptr;
  IncrementalFloat amount;
  static void Describe(ClassBuilder<ArmorIncremental>& amount);
};
struct ArmorRandomAmount {
  DamageElement* damageElement = nullptr;
  float minAmount = 0, maxAmount = 0;
  float applyRate = 0;
  static void Describe(ClassBuilder<ArmorRandomAmount>& amount);
};
struct DamageAmount {
  DamageElement* damageElement = nullptr;
  MinMaxFloat amount;
  static void Describe(ClassBuilder<DamageAmount>& amount);
};
struct DamageIncremental {
  DamageElement* damageElement = nullptr;
  IncrementalMinMaxFloat amount;
  static void Describe(ClassBuilder<DamageIncremental>& amount);
};
struct DamageRandomAmount {
  DamageElement* damageElement = nullptr;
  MinMaxFloat minAmount, maxAmount;
  float applyRate = 0;
  static void Describe(ClassBuilder<DamageRandomAmount>& amount);
};
struct DamageInflictionAmount {
  DamageElement* damageElement = nullptr;
  float rate = 0;
  static void Describe(ClassBuilder<DamageInflictionAmount>& amount);
};
struct DamageInflictionIncremental {
  DamageElement* damageElement = nullptr;
  IncrementalFloat rate;
  static void Describe(ClassBuilder<DamageInflictionIncremental>& amount);
};

// ---- skills and status effects
struct SkillLevel {
  BaseSkill* skill = nullptr;
  int16_t level = 0;
  static void Describe(ClassBuilder<SkillLevel>& amount);
};
struct SkillRandomLevel {
  BaseSkill* skill = nullptr;
  int16_t minLevel = 0, maxLevel = 0;
  float applyRate = 0;
  static void Describe(ClassBuilder<SkillRandomLevel>& amount);
};
struct MonsterSkill {
  BaseSkill* skill = nullptr;
  int16_t level = 0;
  float useRate = 0;
  float useWhenHpRate = 0;
  static void Describe(ClassBuilder<MonsterSkill>& amount);
};
struct StatusEffectApplying {  // a chance that a hit brings a status effect
  StatusEffect* statusEffect = nullptr;
  IncrementalShort buffLevel;
  IncrementalFloat chance;
  static void Describe(ClassBuilder<StatusEffectApplying>& amount);
};

// ---- currencies and items
struct CurrencyAmount {
  Currency* currency = nullptr;
  int32_t amount = 0;
  static void Describe(ClassBuilder<CurrencyAmount>& amount);
};
struct CurrencyRandomAmount {
  Currency* currency = nullptr;
  int32_t minAmount = 0, maxAmount = 0;
  static void Describe(ClassBuilder<CurrencyRandomAmount>& amount);
};
struct ItemAmount {
  BaseItem* item = nullptr;
  int16_t amount = 0;
  static void Describe(ClassBuilder<ItemAmount>& amount);
};
struct ItemDrop {
  BaseItem* item = nullptr;
  int16_t minAmount = 0, maxAmount = 0;
  float dropRate = 0;
  static void Describe(ClassBuilder<ItemDrop>& drop);
};
struct ItemDropByWeight {
  BaseItem* item = nullptr;
  float amountPerDamage = 0;
  int32_t randomWeight = 0;
  static void Describe(ClassBuilder<ItemDropByWeight>& drop);
};
struct ItemRandomByWeight {
  BaseItem* item = nullptr;
  int16_t amount = 0;
  int32_t randomWeight = 0;
  static void Describe(ClassBuilder<ItemRandomByWeight>& amount);
};
struct AmmoTypeAmount {
  AmmoType* ammoType = nullptr;
  int16_t amount = 0;
  static void Describe(ClassBuilder<AmmoTypeAmount>& amount);
};

}  // namespace Kalvora
