#include "character/CharacterTotals.h"

#include "core/Unbuilt.h"

namespace Kalvora::CharacterDataExtension {

CharacterTotals GetAllStats(const ICharacterData& character) { return Unbuilt(); }
void GetEquipmentSetBonus(const ICharacterData& character, CharacterTotals& bonus) { Unbuilt(); }

}  // namespace Kalvora::CharacterDataExtension
