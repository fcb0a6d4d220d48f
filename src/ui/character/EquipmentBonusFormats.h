// How all that a piece of equipment gives reads, kind by kind, each on its line.
#pragma once

#include "ui/character/StatsFormats.h"
#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

struct EquipmentBonus;

class EquipmentBonusFormats : public StatsFormats {
 public:
  UILocaleKeySetting formatKeyAttributeAmount = UIFormatKeys::UI_FORMAT_ATTRIBUTE_AMOUNT;
  UILocaleKeySetting formatKeyAttributeAmountRate = UIFormatKeys::UI_FORMAT_ATTRIBUTE_RATE;
  UILocaleKeySetting formatKeyResistanceAmount = UIFormatKeys::UI_FORMAT_RESISTANCE_AMOUNT;
  UILocaleKeySetting formatKeyDamageAmount = UIFormatKeys::UI_FORMAT_DAMAGE_WITH_ELEMENTAL;
  UILocaleKeySetting formatKeyArmorAmount = UIFormatKeys::UI_FORMAT_ARMOR_AMOUNT;
  UILocaleKeySetting formatKeySkillLevel = UIFormatKeys::UI_FORMAT_SKILL_LEVEL;

  template <class View>
  static void DescribeBonusFormats(ClassBuilder<View>& view) {
    StatsFormats::DescribeStatsFormats(view);
    view.template Fields<&View::formatKeyAttributeAmount, &View::formatKeyAttributeAmountRate,
                         &View::formatKeyResistanceAmount, &View::formatKeyDamageAmount, &View::formatKeyArmorAmount,
                         &View::formatKeySkillLevel>();
  }

  std::string GetEquipmentBonusText(const EquipmentBonus& bonus) const;  // empty when it gives nothing
};

// A view that lists such bonuses.
template <class T>
class UIBaseEquipmentBonus : public Described<UIBaseEquipmentBonus<T>, UISelectionEntry<T>>,
                             public EquipmentBonusFormats {
 public:
  static void Describe(ClassBuilder<UIBaseEquipmentBonus>& view) {
    DescribeBonusFormats(view);
    view.template Fields<&UIBaseEquipmentBonus::uiTextAllBonus>();
  }
  Ref<TextWrapper> uiTextAllBonus;
};

}  // namespace Kalvora
