// What it takes to learn a skill up to a level, and whether the player's character has it.
#pragma once

#include "ui/framework/FillWidgets.h"
#include "ui/framework/UISelectionEntry.h"
#include "ui/items/UICharacterSkillData.h"

namespace Kalvora {

class UIAttributeAmounts;
class UISkillLevels;

class UISkillRequirement : public Described<UISkillRequirement, UISelectionEntry<UICharacterSkillData>> {
 public:
  static void Describe(ClassBuilder<UISkillRequirement>& view);
  UILocaleKeySetting formatKeyRequireLevel = UIFormatKeys::UI_FORMAT_REQUIRE_LEVEL;
  UILocaleKeySetting formatKeyRequireLevelNotEnough = UIFormatKeys::UI_FORMAT_REQUIRE_LEVEL_NOT_ENOUGH;
  Ref<TextWrapper> uiTextRequireLevel;
  Ref<UIAttributeAmounts> uiRequireAttributeAmounts;
  Ref<UISkillLevels> uiRequireSkillLevels;

 protected:
  void UpdateData() override;
};

}  // namespace Kalvora
