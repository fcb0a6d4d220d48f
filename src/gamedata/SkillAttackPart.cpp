#include "gamedata/SkillAttackPart.h"

#include "core/GameDataHelpers.h"

namespace Kalvora {

const AttributeMap& SkillAttackPart::CacheEffectivenessAttributes() const {
  if (!effectiveness_)
    GameDataHelpers::CombineDamageEffectivenessAttributes(effectiveness_.emplace(), effectivenessAttributes);
  return *effectiveness_;
}
std::pair<DamageElement*, MinMaxFloat> SkillAttackPart::OwnDamageAmount(const ICharacterData& skillUser,
                                                                        int16_t level) const {
  const float effectiveness = GameDataHelpers::GetEffectivenessDamage(CacheEffectivenessAttributes(), skillUser);
  return GameDataHelpers::ToKeyValuePair(damageAmount, level, 1, effectiveness);
}
ElementMap SkillAttackPart::WeaponDamageInflictions(int16_t level) const {
  ElementMap inflictions;
  return GameDataHelpers::CombineDamageInflictions(inflictions, weaponDamageInflictions, level);
}
DamageMap SkillAttackPart::AdditionalDamageAmounts(int16_t level) const {
  DamageMap damages;
  return GameDataHelpers::CombineDamages(damages, additionalDamageAmounts, level);
}

}  // namespace Kalvora
