#include "character/CharacterTotals.h"

#include "character/CharacterStats.h"
#include "core/Unbuilt.h"

namespace Kalvora::CharacterDataExtension {

CharacterStats GetCharacterStats(const ICharacterData& character) { return Unbuilt(); }
AttributeMap GetCharacterAttributes(const ICharacterData& character) { return Unbuilt(); }
ElementMap GetCharacterResistances(const ICharacterData& character) { return Unbuilt(); }
ElementMap GetCharacterArmors(const ICharacterData& character) { return Unbuilt(); }
SkillMap GetCharacterSkills(const ICharacterData& character) { return Unbuilt(); }

}  // namespace Kalvora::CharacterDataExtension
