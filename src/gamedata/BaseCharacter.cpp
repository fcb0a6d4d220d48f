#include "gamedata/BaseCharacter.h"

#include "character/CharacterStats.h"
#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

void BaseCharacter::Describe(ClassBuilder<BaseCharacter>& character) {
  character
      .Fields<&BaseCharacter::stats, &BaseCharacter::attributes, &BaseCharacter::resistances, &BaseCharacter::armors>();
}

AttributeMap BaseCharacter::GetCharacterAttributes(int16_t level) const { return Unbuilt(); }
ElementMap BaseCharacter::GetCharacterResistances(int16_t level) const { return Unbuilt(); }
ElementMap BaseCharacter::GetCharacterArmors(int16_t level) const { return Unbuilt(); }
void BaseCharacter::PrepareRelatesData() { Unbuilt(); }

}  // namespace Kalvora
