#include "ui/items/UICharacterSkillData.h"

#include "character/CharacterRecords.h"

namespace Kalvora {

UICharacterSkillData::UICharacterSkillData(CharacterSkillPtr characterSkill, int16_t targetLevel)
    : characterSkill(std::move(characterSkill)), targetLevel(targetLevel) {}
UICharacterSkillData::UICharacterSkillData(CharacterSkillPtr skill)
    : characterSkill(std::move(skill)), targetLevel(characterSkill ? characterSkill->level : int16_t{0}) {}
UICharacterSkillData::UICharacterSkillData(const BaseSkill& skill, int16_t targetLevel)
    : UICharacterSkillData(CharacterSkill::Create(skill, targetLevel), targetLevel) {}

}  // namespace Kalvora
