#include "ui/items/UISkillRequirement.h"

#include "character/CharacterRecords.h"
#include "gamedata/BaseSkill.h"
#include "ui/character/UIAmountLists.h"
#include "ui/character/UIEquipmentItemRequirement.h"

namespace Kalvora {

static const engine::Register<UISkillRequirement> registered;

void UISkillRequirement::Describe(ClassBuilder<UISkillRequirement>& view) {
  view.Fields<&UISkillRequirement::formatKeyRequireLevel, &UISkillRequirement::formatKeyRequireLevelNotEnough,
              &UISkillRequirement::uiTextRequireLevel, &UISkillRequirement::uiRequireAttributeAmounts,
              &UISkillRequirement::uiRequireSkillLevels>();
}

void UISkillRequirement::UpdateData() {
  const BaseSkill* skill = Data().characterSkill ? Data().characterSkill->GetSkill() : nullptr;
  // Counts only learned levels: the shown level also has those that class and equipment add.
  const int learned = Data().characterSkill ? Data().characterSkill->level : 0;
  const auto levelBefore = static_cast<int16_t>(std::max(0, std::min(Data().targetLevel - 1, learned)));
  const int16_t required = skill ? skill->GetRequireCharacterLevel(levelBefore) : int16_t{0};
  WriteRequiredLevel(uiTextRequireLevel, formatKeyRequireLevel, formatKeyRequireLevelNotEnough, required);

  if (uiRequireAttributeAmounts) {
    uiRequireAttributeAmounts->SetVisible(skill != nullptr);
    uiRequireAttributeAmounts->displayType = UIAttributeAmounts::DisplayType::Requirement;
    uiRequireAttributeAmounts->includeEquipmentsForCurrentAmounts = false;
    uiRequireAttributeAmounts->includeBuffsForCurrentAmounts = false;
    uiRequireAttributeAmounts->includeSkillsForCurrentAmounts = true;
    uiRequireAttributeAmounts->isBonus = false;
    if (skill) uiRequireAttributeAmounts->SetData(skill->CacheRequireAttributeAmounts());
  }
  if (uiRequireSkillLevels) {
    uiRequireSkillLevels->SetVisible(skill != nullptr);
    uiRequireSkillLevels->displayType = UISkillLevels::DisplayType::Requirement;
    uiRequireSkillLevels->includeEquipmentsForCurrentLevels = false;
    uiRequireSkillLevels->isBonus = false;
    if (skill) uiRequireSkillLevels->SetData(skill->CacheRequireSkillLevels());
  }
}

}  // namespace Kalvora
