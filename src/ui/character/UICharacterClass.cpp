#include "ui/character/UICharacterClass.h"

#include "gamedata/BaseCharacter.h"
#include "ui/character/UIAmountLists.h"
#include "ui/character/UICharacterStats.h"

namespace Kalvora {

static const engine::Register<UICharacterClass, UICharacterClassSelectionManager> registered;

void UICharacterClass::Describe(ClassBuilder<UICharacterClass>& entry) {
  DescribeGameData(entry);
  entry.Fields<&UICharacterClass::uiStats, &UICharacterClass::uiAttributes, &UICharacterClass::uiResistances,
               &UICharacterClass::uiSkills>();
}

void UICharacterClass::UpdateData() {
  const BaseCharacter* chosen = Data();
  ShowGameData(chosen);
  if (uiStats) {
    uiStats->displayType = UICharacterStats::DisplayType::Simple;
    uiStats->isBonus = false;
    uiStats->SetData(chosen ? chosen->GetCharacterStats(1) : CharacterStats());
  }
  if (uiAttributes) {
    uiAttributes->displayType = UIAttributeAmounts::DisplayType::Simple;
    uiAttributes->isBonus = false;
    uiAttributes->SetData(chosen ? chosen->GetCharacterAttributes(1) : AttributeMap());
  }
  if (uiResistances) {
    uiResistances->isBonus = false;
    uiResistances->SetData(chosen ? chosen->GetCharacterResistances(1) : ElementMap());
  }
  if (uiSkills) {
    uiSkills->displayType = UISkillLevels::DisplayType::Simple;
    uiSkills->isBonus = false;
    uiSkills->SetData(chosen ? chosen->CacheSkillLevels() : SkillMap());
  }
}

}  // namespace Kalvora
