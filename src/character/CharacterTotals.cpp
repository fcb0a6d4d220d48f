#include "character/CharacterTotals.h"

#include "core/Unbuilt.h"

namespace Kalvora::CharacterDataExtension {

BaseCharacter* GetDatabase(const ICharacterData& character) { return Unbuilt(); }
AttributeMap GetAttributes(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                           const SkillMap* skills) {
  return Unbuilt();
}
ElementMap GetResistances(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                          const SkillMap* skills) {
  return Unbuilt();
}
ElementMap GetArmors(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                     const SkillMap* skills) {
  return Unbuilt();
}
DamageMap GetIncreaseDamages(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                             const SkillMap* skills) {
  return Unbuilt();
}
SkillMap GetSkills(const ICharacterData& character, bool sumWithEquipments) { return Unbuilt(); }

}  // namespace Kalvora::CharacterDataExtension
