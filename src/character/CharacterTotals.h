// A character's effective numbers, summed from their sources: its class and own points, its equipment, its buffs and
// summons, its passive skills and its equipment sets. Rates are always taken of the base (class and own points), never
// of a running total. Most code reads the finished totals from CharacterDataCacheManager; these are for partial ones.
#pragma once

#include "character/ICharacterData.h"
#include "gamedata/Bonus.h"

namespace Kalvora {

// Every total of a character. Its rates are empty: they are in its stats and attributes.
struct CharacterTotals : Bonus {
  EquipmentSetMap equipmentSets;  // worn pieces of each, less one
  int32_t maxHp = 0, maxMp = 0, maxStamina = 0, maxFood = 0, maxWater = 0;
  float atkSpeed = 0, moveSpeed = 0;
  float baseMoveSpeed = 0;  // of the class at level 1
};

// What counts besides the character itself.
struct TotalSources {
  bool equipment = false, buffs = false, passiveSkills = false;
  bool equipmentSets = false;  // together with equipment
};

namespace CharacterDataExtension {

BaseCharacter* GetDatabase(const ICharacterData& character);  // its class; a line in the log when it is unknown

// Every total from every source, attributes cut to their limits. Totals are made anew all the time: they keep their
// memory.
void GetAllStats(const ICharacterData& character, CharacterTotals& totals);
// Some sources alone, nothing cut, and no maxima.
CharacterTotals GetStats(const ICharacterData& character, const TotalSources& sources);

// All that totals depend on, in one number: they are the same as long as it is. A piece's wear is in it only as far as
// it weakens the piece.
uint64_t GetStatsKey(const ICharacterData& character);

}  // namespace CharacterDataExtension

}  // namespace Kalvora
