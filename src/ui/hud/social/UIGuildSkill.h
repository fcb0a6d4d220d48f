// One guild skill at a level: in the list of all, in full, and as the next lesson would make it. The leader learns more
// of it with the guild's points; any member uses it.
#pragma once

#include "ui/framework/GameDataWidgets.h"
#include "ui/framework/UISelectionManager.h"
#include "ui/items/CoolDownWidgets.h"

namespace Kalvora {

class GuildSkill;
class UIBuff;

struct UIGuildSkillData {
  class GuildSkill* guildSkill = nullptr;
  int16_t targetLevel = 0;  // 0: not learnt
};

class UIGuildSkill : public Described<UIGuildSkill, UISelectionEntry<UIGuildSkillData>>,
                     public GameDataWidgets,
                     public CoolDownWidgets {
 public:
  static void Describe(ClassBuilder<UIGuildSkill>& view);
  UILocaleKeySetting formatKeyLevel = UIFormatKeys::UI_FORMAT_LEVEL;
  UILocaleKeySetting formatKeySkillType = UIFormatKeys::UI_FORMAT_SKILL_TYPE;
  Ref<TextWrapper> uiTextLevel, uiTextSkillType;
  // What it gives; hidden while that is nothing.
  Ref<TextWrapper> uiTextIncreaseMaxMember, uiTextIncreaseExpGainPercentage, uiTextIncreaseGoldGainPercentage,
      uiTextIncreaseShareExpGainPercentage, uiTextIncreaseShareGoldGainPercentage, uiTextDecreaseExpLostPercentage;
  Ref<UIBuff> uiSkillBuff;
  Ref<UIGuildSkill> uiNextLevelSkill;

  // With new data, and again and again what the player can do with it now.
  Event<> onSetLevelZeroData, onSetNonLevelZeroData;
  Event<> onAbleToLevelUp, onUnableToLevelUp, onAbleToUse, onUnableToUse;

  class GuildSkill* GuildSkill() const { return Data().guildSkill; }
  int16_t Level() const { return Data().targetLevel; }

  void OnClickAdd();
  void OnClickUse();

  void Update() override;
  void OnDisable() override;

 protected:
  void UpdateData() override;
  void UpdateUI() override;

 private:
  void ShowBonuses();
  bool CanLevelUp() const;
};

class UIGuildSkillSelectionManager
    : public Described<UIGuildSkillSelectionManager, UISelectionManagerOf<UIGuildSkill>> {};

}  // namespace Kalvora
