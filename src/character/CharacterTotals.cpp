#include "character/CharacterTotals.h"

#include "core/GameInstance.h"
#include "engine/base/Log.h"

namespace Kalvora::CharacterDataExtension {

BaseCharacter* GetDatabase(const ICharacterData& character) {
  if (character.DataId() == 0) return nullptr;
  BaseCharacter* database = GameInstance::Characters().Get(character.DataId());
  if (!database)
    engine::LogWarning("GetDatabase", engine::Str("Cannot find character database with id: ", character.DataId()));
  return database;
}

CharacterStats GetStats(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                        const SkillMap* skills) {
  const CharacterStats base = GetCharacterStats(character);
  if (!sumWithEquipments && !sumWithBuffs && !skills) return base;
  const AttributeMap baseAttributes = GetCharacterAttributes(character);
  CharacterStats sum = base;
  if (sumWithEquipments) sum += GetEquipmentStats(character, base, baseAttributes);
  if (sumWithBuffs) sum += GetBuffStats(character, base, baseAttributes);
  if (skills) sum += GetPassiveSkillStats(*skills, base, baseAttributes);
  return sum;
}

// Passive skills count here only together with another source.
AttributeMap GetAttributes(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                           const SkillMap* skills) {
  const AttributeMap base = GetCharacterAttributes(character);
  if (!sumWithEquipments && !sumWithBuffs) return base;
  AttributeMap sum = base;
  if (sumWithEquipments) GameDataHelpers::CombineAttributes(sum, GetEquipmentAttributes(character, base));
  if (sumWithBuffs) GameDataHelpers::CombineAttributes(sum, GetBuffAttributes(character, base));
  if (skills) GameDataHelpers::CombineAttributes(sum, GetPassiveSkillAttributes(*skills, base));
  return sum;
}

ElementMap GetResistances(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                          const SkillMap* skills) {
  ElementMap sum = GetCharacterResistances(character);
  if (sumWithEquipments) GameDataHelpers::CombineResistances(sum, GetEquipmentResistances(character));
  if (sumWithBuffs) GameDataHelpers::CombineResistances(sum, GetBuffResistances(character));
  if (skills) GameDataHelpers::CombineResistances(sum, GetPassiveSkillResistances(*skills));
  return sum;
}

ElementMap GetArmors(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                     const SkillMap* skills) {
  ElementMap sum = GetCharacterArmors(character);
  if (sumWithEquipments) GameDataHelpers::CombineArmors(sum, GetEquipmentArmors(character));
  if (sumWithBuffs) GameDataHelpers::CombineArmors(sum, GetBuffArmors(character));
  if (skills) GameDataHelpers::CombineArmors(sum, GetPassiveSkillArmors(*skills));
  return sum;
}

DamageMap GetIncreaseDamages(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                             const SkillMap* skills) {
  DamageMap sum;
  if (sumWithEquipments) GameDataHelpers::CombineDamages(sum, GetEquipmentIncreaseDamages(character));
  if (sumWithBuffs) GameDataHelpers::CombineDamages(sum, GetBuffIncreaseDamages(character));
  if (skills) GameDataHelpers::CombineDamages(sum, GetPassiveSkillIncreaseDamages(*skills));
  return sum;
}

SkillMap GetSkills(const ICharacterData& character, bool sumWithEquipments) {
  SkillMap sum = GetCharacterSkills(character);
  if (sumWithEquipments) GameDataHelpers::CombineSkills(sum, GetEquipmentSkills(character));
  return sum;
}

}  // namespace Kalvora::CharacterDataExtension
