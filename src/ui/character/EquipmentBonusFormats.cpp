#include "ui/character/EquipmentBonusFormats.h"

#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "ui/character/UIDamageElementAmount.h"

namespace Kalvora {

std::string EquipmentBonusFormats::GetEquipmentBonusText(const EquipmentBonus& bonus) const {
  std::string text;
  for (const std::string& lines : {GetText(bonus.stats, false, true), GetText(bonus.statsRate, true, true)})
    if (!lines.empty()) AddLine(text, lines);

  const auto add = [&](const UILocaleKeySetting& format, const BaseGameData* of, const auto&... values) {
    AddLine(text, FormatText(format, TitleOf(of), values...));
  };
  for (const auto& [attribute, amount] : bonus.attributes)
    if (attribute && amount != 0) add(formatKeyAttributeAmount, attribute, AmountText(amount, "N0", true));
  for (const auto& [attribute, rate] : bonus.attributesRate)
    if (attribute && rate != 0) add(formatKeyAttributeAmountRate, attribute, AmountText(rate * 100, "N2", true));
  for (const auto& [element, amount] : bonus.resistances)
    if (amount != 0) add(formatKeyResistanceAmount, ElementOrDefault(element), AmountText(amount * 100, "N1", true));
  for (const auto& [element, amount] : bonus.damages)
    if (amount != MinMaxFloat())
      add(formatKeyDamageAmount, ElementOrDefault(element), AmountText(amount.min, "N0", true),
          FormatNumber(amount.max, "N0"));
  for (const auto& [element, amount] : bonus.armors)
    if (amount != 0) add(formatKeyArmorAmount, ElementOrDefault(element), AmountText(amount, "N0", true));
  for (const auto& [skill, level] : bonus.skills)
    if (skill && level != 0) add(formatKeySkillLevel, skill, AmountText(level, "N0", true));
  return text;
}

}  // namespace Kalvora
