#include "gamedata/BaseCharacter.h"

#include "core/Amounts.h"
#include "core/CharacterStats.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"

namespace Kalvora {

void BaseCharacter::Describe(ClassBuilder<BaseCharacter>& character) {
  character
      .Fields<&BaseCharacter::stats, &BaseCharacter::attributes, &BaseCharacter::resistances, &BaseCharacter::armors>();
}

AttributeMap BaseCharacter::GetCharacterAttributes(int16_t level) const {
  AttributeMap amounts;
  return GameDataHelpers::CombineAttributes(amounts, Attributes(), level);
}
ElementMap BaseCharacter::GetCharacterResistances(int16_t level) const {
  ElementMap amounts;
  return GameDataHelpers::CombineResistances(amounts, Resistances(), level);
}
ElementMap BaseCharacter::GetCharacterArmors(int16_t level) const {
  ElementMap amounts;
  return GameDataHelpers::CombineArmors(amounts, Armors(), level);
}
void BaseCharacter::PrepareRelatesData() {
  BaseGameData::PrepareRelatesData();
  GameInstance::AddAttributes(Attributes());
  GameInstance::AddDamageElements(Resistances());
  GameInstance::AddDamageElements(Armors());
  for (const auto& [skill, level] : CacheSkillLevels()) GameInstance::AddSkills({skill});
}

}  // namespace Kalvora
