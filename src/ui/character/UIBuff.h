// What a buff does at a level: how long, what it restores, what it adds, what it forbids. Skills, potions and guild
// skills show theirs with this.
#pragma once

#include "gamedata/Buff.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

class UIArmorAmounts;
class UIAttributeAmounts;
class UICharacterStats;
class UIDamageElementAmounts;
class UIResistanceAmounts;

struct UIBuffData {
  const struct Buff* buff = &Buff::Empty;  // of designer data
  int16_t targetLevel = 0;

  UIBuffData() = default;
  UIBuffData(const struct Buff& buff, int16_t targetLevel) : buff(&buff), targetLevel(targetLevel) {}
  UIBuffData(struct Buff&&, int16_t) = delete;
};

class UIBuff : public Described<UIBuff, UISelectionEntry<UIBuffData>> {
 public:
  static void Describe(ClassBuilder<UIBuff>& view);
  UILocaleKeySetting formatKeyDuration = UIFormatKeys::UI_FORMAT_BUFF_DURATION;
  UILocaleKeySetting formatKeyRecoveryHp = UIFormatKeys::UI_FORMAT_BUFF_RECOVERY_HP;
  UILocaleKeySetting formatKeyRecoveryMp = UIFormatKeys::UI_FORMAT_BUFF_RECOVERY_MP;
  UILocaleKeySetting formatKeyRecoveryStamina = UIFormatKeys::UI_FORMAT_BUFF_RECOVERY_STAMINA;
  UILocaleKeySetting formatKeyRecoveryFood = UIFormatKeys::UI_FORMAT_BUFF_RECOVERY_FOOD;
  UILocaleKeySetting formatKeyRecoveryWater = UIFormatKeys::UI_FORMAT_BUFF_RECOVERY_WATER;
  Ref<TextWrapper> uiTextDuration;
  Ref<TextWrapper> uiTextRecoveryHp, uiTextRecoveryMp, uiTextRecoveryStamina, uiTextRecoveryFood, uiTextRecoveryWater;
  Ref<UICharacterStats> uiBuffStats, uiBuffStatsRate;
  Ref<UIAttributeAmounts> uiBuffAttributes, uiBuffAttributesRate;
  Ref<UIResistanceAmounts> uiBuffResistances;
  Ref<UIArmorAmounts> uiBuffArmors;
  Ref<UIDamageElementAmounts> uiBuffDamages, uiDamageOverTimes;
  Ref<GameObject> disallowMoveObject, disallowAttackObject, disallowUseSkillObject, disallowUseItemObject;

  const struct Buff& Buff() const { return *Data().buff; }
  int16_t Level() const { return Data().targetLevel; }

 protected:
  void UpdateData() override;
};

}  // namespace Kalvora
