// A character class, with what it has at level 1.
#pragma once

#include "ui/framework/GameDataWidgets.h"
#include "ui/framework/UISelectionManager.h"

namespace Kalvora {

class UIAttributeAmounts;
class UICharacterStats;
class UIResistanceAmounts;
class UISkillLevels;

class UICharacterClass : public Described<UICharacterClass, UISelectionEntry<BaseCharacter*>>, public GameDataWidgets {
 public:
  static void Describe(ClassBuilder<UICharacterClass>& entry);
  Ref<UICharacterStats> uiStats;
  Ref<UIAttributeAmounts> uiAttributes;
  Ref<UIResistanceAmounts> uiResistances;
  Ref<UISkillLevels> uiSkills;

 protected:
  void UpdateData() override;
};

class UICharacterClassSelectionManager
    : public Described<UICharacterClassSelectionManager, UISelectionManagerOf<UICharacterClass>> {};

}  // namespace Kalvora
