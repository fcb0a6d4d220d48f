// What the classes of players and the kinds of monsters have in common: stats and resistances by level, and skills.
#pragma once

#include "core/Amounts.h"
#include "core/BaseGameData.h"
#include "core/CharacterStats.h"

namespace Kalvora {

class BaseCharacter : public Described<BaseCharacter, BaseGameData> {
 public:
  static void Describe(ClassBuilder<BaseCharacter>& character);
  CharacterStatsIncremental stats;
  std::vector<AttributeIncremental> attributes;
  std::vector<ResistanceIncremental> resistances;
  std::vector<ArmorIncremental> armors;

  // As the designer wrote them, or adjusted to the level they were written for.
  virtual const CharacterStatsIncremental& Stats() const { return stats; }
  virtual const std::vector<AttributeIncremental>& Attributes() const { return attributes; }
  virtual const std::vector<ResistanceIncremental>& Resistances() const { return resistances; }
  virtual const std::vector<ArmorIncremental>& Armors() const { return armors; }
  virtual const SkillMap& CacheSkillLevels() const = 0;

  CharacterStats GetCharacterStats(int16_t level) const { return Stats().GetCharacterStats(level); }
  AttributeMap GetCharacterAttributes(int16_t level) const;
  ElementMap GetCharacterResistances(int16_t level) const;
  ElementMap GetCharacterArmors(int16_t level) const;
  void PrepareRelatesData() override;
};

}  // namespace Kalvora
