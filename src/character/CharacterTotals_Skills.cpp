#include "character/CharacterTotals.h"

#include "character/CharacterStats.h"
#include "core/Unbuilt.h"

namespace Kalvora::CharacterDataExtension {

CharacterStats GetPassiveSkillStats(const SkillMap& skills, const CharacterStats& baseStats,
                                    const AttributeMap& baseAttributes) {
  return Unbuilt();
}
AttributeMap GetPassiveSkillAttributes(const SkillMap& skills, const AttributeMap& baseAttributes) { return Unbuilt(); }
ElementMap GetPassiveSkillResistances(const SkillMap& skills) { return Unbuilt(); }
ElementMap GetPassiveSkillArmors(const SkillMap& skills) { return Unbuilt(); }
DamageMap GetPassiveSkillIncreaseDamages(const SkillMap& skills) { return Unbuilt(); }

}  // namespace Kalvora::CharacterDataExtension
