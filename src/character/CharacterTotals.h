// A character's effective numbers, summed from their sources: its class and own points, its equipment, its buffs and
// summons, its passive skills and its equipment sets. Rates are always taken of the base (class and own points), never
// of a running total. Most code reads the finished totals from CharacterDataCacheManager; these are for partial ones.
#pragma once

#include "character/ICharacterData.h"
#include "core/GameDataHelpers.h"

namespace Kalvora {

// Every total of a character.
struct CharacterTotals {
  CharacterStats stats;
  AttributeMap attributes;
  ElementMap resistances;
  ElementMap armors;
  DamageMap increaseDamages;
  SkillMap skills;
  EquipmentSetMap equipmentSets;  // worn pieces of each, less one
  int32_t maxHp = 0, maxMp = 0, maxStamina = 0, maxFood = 0, maxWater = 0;
  float atkSpeed = 0, moveSpeed = 0;
};

namespace CharacterDataExtension {

BaseCharacter* GetDatabase(const ICharacterData& character);  // its class; a line in the log when it is unknown

// ---- all in one pass: CharacterTotals_All.cpp
CharacterTotals GetAllStats(const ICharacterData& character);
void GetEquipmentSetBonus(const ICharacterData& character, CharacterTotals& bonus);

// ---- the character itself: CharacterTotals_Character.cpp
CharacterStats GetCharacterStats(const ICharacterData& character);
AttributeMap GetCharacterAttributes(const ICharacterData& character);
ElementMap GetCharacterResistances(const ICharacterData& character);
ElementMap GetCharacterArmors(const ICharacterData& character);
SkillMap GetCharacterSkills(const ICharacterData& character);

// ---- its equipment: CharacterTotals_Equipment.cpp
CharacterStats GetEquipmentStats(const ICharacterData& character, const CharacterStats& baseStats,
                                 const AttributeMap& baseAttributes);
AttributeMap GetEquipmentAttributes(const ICharacterData& character, const AttributeMap& baseAttributes);
ElementMap GetEquipmentResistances(const ICharacterData& character);
ElementMap GetEquipmentArmors(const ICharacterData& character);
DamageMap GetEquipmentIncreaseDamages(const ICharacterData& character);
SkillMap GetEquipmentSkills(const ICharacterData& character);

// ---- its buffs and summons: CharacterTotals_Buffs.cpp
CharacterStats GetBuffStats(const ICharacterData& character, const CharacterStats& baseStats,
                            const AttributeMap& baseAttributes);
AttributeMap GetBuffAttributes(const ICharacterData& character, const AttributeMap& baseAttributes);
ElementMap GetBuffResistances(const ICharacterData& character);
ElementMap GetBuffArmors(const ICharacterData& character);
DamageMap GetBuffIncreaseDamages(const ICharacterData& character);

// ---- its passive skills: CharacterTotals_Skills.cpp
CharacterStats GetPassiveSkillStats(const SkillMap& skills, const CharacterStats& baseStats,
                                    const AttributeMap& baseAttributes);
AttributeMap GetPassiveSkillAttributes(const SkillMap& skills, const AttributeMap& baseAttributes);
ElementMap GetPassiveSkillResistances(const SkillMap& skills);
ElementMap GetPassiveSkillArmors(const SkillMap& skills);
DamageMap GetPassiveSkillIncreaseDamages(const SkillMap& skills);

// ---- several of them together: CharacterTotals.cpp. Passive skills count when a map of skills is given.
CharacterStats GetStats(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                        const SkillMap* skills);
AttributeMap GetAttributes(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                           const SkillMap* skills);
ElementMap GetResistances(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                          const SkillMap* skills);
ElementMap GetArmors(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                     const SkillMap* skills);
DamageMap GetIncreaseDamages(const ICharacterData& character, bool sumWithEquipments, bool sumWithBuffs,
                             const SkillMap* skills);
SkillMap GetSkills(const ICharacterData& character, bool sumWithEquipments);

}  // namespace CharacterDataExtension

}  // namespace Kalvora
