#include "character/CharacterTotals.h"

#include "character/CharacterStats.h"
#include "core/Unbuilt.h"

namespace Kalvora::CharacterDataExtension {

CharacterStats GetBuffStats(const ICharacterData& character, const CharacterStats& baseStats,
                            const AttributeMap& baseAttributes) {
  return Unbuilt();
}
AttributeMap GetBuffAttributes(const ICharacterData& character, const AttributeMap& baseAttributes) {
  return Unbuilt();
}
ElementMap GetBuffResistances(const ICharacterData& character) { return Unbuilt(); }
ElementMap GetBuffArmors(const ICharacterData& character) { return Unbuilt(); }
DamageMap GetBuffIncreaseDamages(const ICharacterData& character) { return Unbuilt(); }

}  // namespace Kalvora::CharacterDataExtension
