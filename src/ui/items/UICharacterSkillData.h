// What a view of a skill shows: the skill as its character has learned it, and the level that the view describes. That
// may be higher, for classes and equipment lend levels, or the next one.
#pragma once

#include "core/Names.h"

namespace Kalvora {

struct UICharacterSkillData {
  CharacterSkillPtr characterSkill;
  int16_t targetLevel = 0;

  UICharacterSkillData() = default;
  UICharacterSkillData(CharacterSkillPtr characterSkill, int16_t targetLevel);
  explicit UICharacterSkillData(CharacterSkillPtr characterSkill);    // at its own level
  UICharacterSkillData(const BaseSkill& skill, int16_t targetLevel);  // learned up to there
};

}  // namespace Kalvora
