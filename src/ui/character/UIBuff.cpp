/*
 * Shows what a buff does at its level: how long it lasts, what it restores and raises, the damage
 * it deals over time and what it forbids meanwhile. UpdateData reads the numbers through
 * BuffExtension and hands the maps of amounts to nested views, which word them; those with nothing
 * to show are hidden.
 */
#include "ui/character/UIBuff.h"

#include "character/CharacterDataCache.h"
#include "ui/character/UIAmountLists.h"
#include "ui/character/UICharacterStats.h"

namespace Kalvora {

static const engine::Register<UIBuff> registered;

void UIBuff::Describe(ClassBuilder<UIBuff>& view) {
  view.Fields<&UIBuff::formatKeyDuration, &UIBuff::formatKeyRecoveryHp, &UIBuff::formatKeyRecoveryMp,
              &UIBuff::formatKeyRecoveryStamina, &UIBuff::formatKeyRecoveryFood, &UIBuff::formatKeyRecoveryWater,
              &UIBuff::uiTextDuration, &UIBuff::uiTextRecoveryHp, &UIBuff::uiTextRecoveryMp,
              &UIBuff::uiTextRecoveryStamina, &UIBuff::uiTextRecoveryFood, &UIBuff::uiTextRecoveryWater,
              &UIBuff::uiBuffStats, &UIBuff::uiBuffStatsRate, &UIBuff::uiBuffAttributes, &UIBuff::uiBuffAttributesRate,
              &UIBuff::uiBuffResistances, &UIBuff::uiBuffArmors, &UIBuff::uiBuffDamages, &UIBuff::uiDamageOverTimes,
              &UIBuff::disallowMoveObject, &UIBuff::disallowAttackObject, &UIBuff::disallowUseSkillObject,
              &UIBuff::disallowUseItemObject>();
}

void UIBuff::UpdateData() {
  // The member function Buff hides the type of the same name, so the type needs the word struct.
  const struct Buff& buff = Buff();
  const int16_t level = Level();
  const auto showNumber = [](const Ref<TextWrapper>& widget, const UILocaleKeySetting& format, auto number) {
    WriteTextOrHide(widget, number == 0 ? "" : FormatText(format, FormatNumber(number, "N0")));
  };
  showNumber(uiTextDuration, formatKeyDuration, BuffExtension::GetDuration(buff, level));
  showNumber(uiTextRecoveryHp, formatKeyRecoveryHp, BuffExtension::GetRecoveryHp(buff, level));
  showNumber(uiTextRecoveryMp, formatKeyRecoveryMp, BuffExtension::GetRecoveryMp(buff, level));
  showNumber(uiTextRecoveryStamina, formatKeyRecoveryStamina, BuffExtension::GetRecoveryStamina(buff, level));
  showNumber(uiTextRecoveryFood, formatKeyRecoveryFood, BuffExtension::GetRecoveryFood(buff, level));
  showNumber(uiTextRecoveryWater, formatKeyRecoveryWater, BuffExtension::GetRecoveryWater(buff, level));

  const Bonus increases = BuffExtension::GetIncreases(buff, level);
  // isBonus goes in before SetData, so that text made from the new data already heeds it. A view
  // with nothing to show is hidden and isn't given the new data.
  const auto show = [](const auto& view, bool isAny, bool isBonus, const auto& data) {
    if (!view) return;
    view->SetVisible(isAny);
    if (!isAny) return;
    view->isBonus = isBonus;
    view->SetData(data);
  };
  // Set before the data as well, and whatever the designer chose, since these two views are given
  // rates.
  if (uiBuffStatsRate) uiBuffStatsRate->displayType = UICharacterStats::DisplayType::Rate;
  if (uiBuffAttributesRate) uiBuffAttributesRate->displayType = UIAttributeAmounts::DisplayType::Rate;
  show(uiBuffStats, increases.stats != CharacterStats::Empty, true, increases.stats);
  show(uiBuffStatsRate, increases.statsRate != CharacterStats::Empty, true, increases.statsRate);
  // From here on the buff's settings decide, not the amounts: an increase that comes to 0 at this
  // level still leaves its list visible.
  show(uiBuffAttributes, !buff.increaseAttributes.empty(), true, increases.attributes);
  show(uiBuffAttributesRate, !buff.increaseAttributesRate.empty(), true, increases.attributesRate);
  show(uiBuffResistances, !buff.increaseResistances.empty(), true, increases.resistances);
  show(uiBuffArmors, !buff.increaseArmors.empty(), true, increases.armors);
  show(uiBuffDamages, !buff.increaseDamages.empty(), true, increases.increaseDamages);
  // Damage over time is no increase, so it gets no plus.
  show(uiDamageOverTimes, !buff.damageOverTimes.empty(), false, BuffExtension::GetDamageOverTimes(buff, level));

  CharacterDataCache ailments;  // a stun forbids all of these, whatever the buff's settings say
  // The cache is new, so it tells of this buff alone and not of others that the character is
  // under.
  ailments.UpdateAppliedAilments(buff);
  ShowWhen(ailments.disallowMove, disallowMoveObject);
  ShowWhen(ailments.disallowAttack, disallowAttackObject);
  ShowWhen(ailments.disallowUseSkill, disallowUseSkillObject);
  ShowWhen(ailments.disallowUseItem, disallowUseItemObject);
}

}  // namespace Kalvora
