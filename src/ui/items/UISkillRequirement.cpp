#include "ui/items/UISkillRequirement.h"

#include "character/CharacterRecords.h"
#include "character/IPlayerCharacterData.h"
#include "gamedata/BaseSkill.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/character/UIAmountLists.h"

namespace Kalvora {

static const engine::Register<UISkillRequirement> registered;

void UISkillRequirement::Describe(ClassBuilder<UISkillRequirement>& view) {
  view.Fields<&UISkillRequirement::formatKeyRequireLevel, &UISkillRequirement::formatKeyRequireLevelNotEnough,
              &UISkillRequirement::uiTextRequireLevel, &UISkillRequirement::uiRequireAttributeAmounts,
              &UISkillRequirement::uiRequireSkillLevels>();
}

void UISkillRequirement::UpdateData() {
  const BaseSkill* skill = Data().characterSkill ? Data().characterSkill->GetSkill() : nullptr;

  std::string levelText;
  // What class and equipment add to the level that is shown, nobody has to learn.
  const int learned = Data().characterSkill ? Data().characterSkill->level : 0;
  const auto levelBefore = static_cast<int16_t>(std::max(0, std::min(Data().targetLevel - 1, learned)));
  const int16_t required = skill ? skill->GetRequireCharacterLevel(levelBefore) : int16_t{0};
  const IPlayerCharacterData* character = PlayingCharacter();
  const int16_t level = character ? character->Level() : int16_t{1};
  if (required > level) levelText = FormatText(formatKeyRequireLevelNotEnough, level, FormatNumber(required, "N0"));
  else if (required > 0) levelText = FormatText(formatKeyRequireLevel, FormatNumber(required, "N0"));
  WriteTextOrHide(uiTextRequireLevel, levelText);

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
