#include "core/Amounts.h"

#include "core/Ranges.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/StatusEffect.h"

namespace Kalvora {

void AttributeAmount::Describe(ClassBuilder<AttributeAmount>& amount) {
  amount.Fields<&AttributeAmount::attribute, &AttributeAmount::amount>();
}
void AttributeIncremental::Describe(ClassBuilder<AttributeIncremental>& amount) {
  amount.Fields<&AttributeIncremental::attribute, &AttributeIncremental::amount>();
}
void AttributeRandomAmount::Describe(ClassBuilder<AttributeRandomAmount>& amount) {
  amount.Fields<&AttributeRandomAmount::attribute, &AttributeRandomAmount::minAmount, &AttributeRandomAmount::maxAmount,
                &AttributeRandomAmount::applyRate>();
}
void DamageEffectivenessAttribute::Describe(ClassBuilder<DamageEffectivenessAttribute>& amount) {
  amount.Fields<&DamageEffectivenessAttribute::attribute, &DamageEffectivenessAttribute::effectiveness>();
}
void ResistanceAmount::Describe(ClassBuilder<ResistanceAmount>& amount) {
  amount.Fields<&ResistanceAmount::damageElement, &ResistanceAmount::amount>();
}
void ResistanceIncremental::Describe(ClassBuilder<ResistanceIncremental>& amount) {
  amount.Fields<&ResistanceIncremental::damageElement, &ResistanceIncremental::amount>();
}
void ResistanceRandomAmount::Describe(ClassBuilder<ResistanceRandomAmount>& amount) {
  amount.Fields<&ResistanceRandomAmount::damageElement, &ResistanceRandomAmount::minAmount,
                &ResistanceRandomAmount::maxAmount, &ResistanceRandomAmount::applyRate>();
}
void ArmorAmount::Describe(ClassBuilder<ArmorAmount>& amount) {
  amount.Fields<&ArmorAmount::damageElement, &ArmorAmount::amount>();
}
void ArmorIncremental::Describe(ClassBuilder<ArmorIncremental>& amount) {
  amount.Fields<&ArmorIncremental::damageElement, &ArmorIncremental::amount>();
}
void ArmorRandomAmount::Describe(ClassBuilder<ArmorRandomAmount>& amount) {
  amount.Fields<&ArmorRandomAmount::damageElement, &ArmorRandomAmount::minAmount, &ArmorRandomAmount::maxAmount,
                &ArmorRandomAmount::applyRate>();
}
void DamageAmount::Describe(ClassBuilder<DamageAmount>& amount) {
  amount.Fields<&DamageAmount::damageElement, &DamageAmount::amount>();
}
void DamageIncremental::Describe(ClassBuilder<DamageIncremental>& amount) {
  amount.Fields<&DamageIncremental::damageElement, &DamageIncremental::amount>();
}
void DamageRandomAmount::Describe(ClassBuilder<DamageRandomAmount>& amount) {
  amount.Fields<&DamageRandomAmount::damageElement, &DamageRandomAmount::minAmount, &DamageRandomAmount::maxAmount,
                &DamageRandomAmount::applyRate>();
}
void DamageInflictionAmount::Describe(ClassBuilder<DamageInflictionAmount>& amount) {
  amount.Fields<&DamageInflictionAmount::damageElement, &DamageInflictionAmount::rate>();
}
void DamageInflictionIncremental::Describe(ClassBuilder<DamageInflictionIncremental>& amount) {
  amount.Fields<&DamageInflictionIncremental::damageElement, &DamageInflictionIncremental::rate>();
}
void SkillLevel::Describe(ClassBuilder<SkillLevel>& amount) { amount.Fields<&SkillLevel::skill, &SkillLevel::level>(); }
void SkillRandomLevel::Describe(ClassBuilder<SkillRandomLevel>& amount) {
  amount.Fields<&SkillRandomLevel::skill, &SkillRandomLevel::minLevel, &SkillRandomLevel::maxLevel,
                &SkillRandomLevel::applyRate>();
}
void MonsterSkill::Describe(ClassBuilder<MonsterSkill>& amount) {
  amount.Fields<&MonsterSkill::skill, &MonsterSkill::level, &MonsterSkill::useRate, &MonsterSkill::useWhenHpRate>();
}
void StatusEffectApplying::Describe(ClassBuilder<StatusEffectApplying>& amount) {
  amount.Fields<&StatusEffectApplying::statusEffect, &StatusEffectApplying::buffLevel, &StatusEffectApplying::chance>();
}
void CurrencyAmount::Describe(ClassBuilder<CurrencyAmount>& amount) {
  amount.Fields<&CurrencyAmount::currency, &CurrencyAmount::amount>();
}
void CurrencyRandomAmount::Describe(ClassBuilder<CurrencyRandomAmount>& amount) {
  amount.Fields<&CurrencyRandomAmount::currency, &CurrencyRandomAmount::minAmount, &CurrencyRandomAmount::maxAmount>();
}
void ItemAmount::Describe(ClassBuilder<ItemAmount>& amount) { amount.Fields<&ItemAmount::item, &ItemAmount::amount>(); }
void ItemDrop::Describe(ClassBuilder<ItemDrop>& drop) {
  drop.Fields<&ItemDrop::item, &ItemDrop::minAmount, &ItemDrop::maxAmount, &ItemDrop::dropRate>();
}
void ItemDropByWeight::Describe(ClassBuilder<ItemDropByWeight>& drop) {
  drop.Fields<&ItemDropByWeight::item, &ItemDropByWeight::amountPerDamage, &ItemDropByWeight::randomWeight>();
}
void ItemRandomByWeight::Describe(ClassBuilder<ItemRandomByWeight>& amount) {
  amount.Fields<&ItemRandomByWeight::item, &ItemRandomByWeight::amount, &ItemRandomByWeight::randomWeight>();
}
void AmmoTypeAmount::Describe(ClassBuilder<AmmoTypeAmount>& amount) {
  amount.Fields<&AmmoTypeAmount::ammoType, &AmmoTypeAmount::amount>();
}

}  // namespace Kalvora
