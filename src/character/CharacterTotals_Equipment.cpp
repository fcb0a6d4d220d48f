#include "character/CharacterTotals.h"

#include "character/CharacterStats.h"
#include "core/Unbuilt.h"

namespace Kalvora::CharacterDataExtension {

CharacterStats GetEquipmentStats(const ICharacterData& character, const CharacterStats& baseStats,
                                 const AttributeMap& baseAttributes) {
  return Unbuilt();
}
AttributeMap GetEquipmentAttributes(const ICharacterData& character, const AttributeMap& baseAttributes) {
  return Unbuilt();
}
ElementMap GetEquipmentResistances(const ICharacterData& character) { return Unbuilt(); }
ElementMap GetEquipmentArmors(const ICharacterData& character) { return Unbuilt(); }
DamageMap GetEquipmentIncreaseDamages(const ICharacterData& character) { return Unbuilt(); }
SkillMap GetEquipmentSkills(const ICharacterData& character) { return Unbuilt(); }

}  // namespace Kalvora::CharacterDataExtension
