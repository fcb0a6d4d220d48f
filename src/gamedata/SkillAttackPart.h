// The damage of a skill, as designers set it: shared by Skill and SimpleAreaAttackSkill.
#pragma once

#include <optional>

#include "gamedata/BaseSkill.h"

namespace Kalvora {

class SkillAttackPart {
 public:
  DamageIncremental damageAmount;  // when it doesn't go by the weapon
  std::vector<DamageEffectivenessAttribute> effectivenessAttributes;
  std::vector<DamageInflictionIncremental> weaponDamageInflictions;  // shares of the weapon's damage, by element
  std::vector<DamageIncremental> additionalDamageAmounts;
  bool increaseDamageAmountsWithBuffs = false;
  bool isDebuff = false;
  struct Buff debuff;
  HarvestType harvestType = HarvestType::None;
  IncrementalMinMaxFloat harvestDamageAmount;

  const AttributeMap& CacheEffectivenessAttributes() const;
  // Its own damage, with what the user's attributes add.
  std::pair<DamageElement*, MinMaxFloat> OwnDamageAmount(const ICharacterData& skillUser, int16_t level) const;
  ElementMap WeaponDamageInflictions(int16_t level) const;
  DamageMap AdditionalDamageAmounts(int16_t level) const;

  template <class T>
  static void DescribeAttack(ClassBuilder<T>& skill) {
    skill.template Fields<&T::damageAmount, &T::effectivenessAttributes, &T::weaponDamageInflictions,
                          &T::additionalDamageAmounts, &T::increaseDamageAmountsWithBuffs, &T::isDebuff, &T::debuff,
                          &T::harvestType, &T::harvestDamageAmount>();
  }

 private:
  mutable std::optional<AttributeMap> effectiveness_;
};

}  // namespace Kalvora
