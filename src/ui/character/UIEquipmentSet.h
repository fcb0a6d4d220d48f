// What the pieces of an equipment set give when they are worn together, with the steps that are reached marked.
#pragma once

#include "ui/character/EquipmentBonusFormats.h"

namespace Kalvora {

struct UIEquipmentSetData {
  class EquipmentSet* equipmentSet = nullptr;
  int32_t equippedCount = 0;  // worn pieces, less one: how many steps are reached
};

class UIEquipmentSet : public Described<UIEquipmentSet, UIBaseEquipmentBonus<UIEquipmentSetData>> {
 public:
  static void Describe(ClassBuilder<UIEquipmentSet>& view);
  UILocaleKeySetting formatKeySet = UIFormatKeys::UI_FORMAT_EQUIPMENT_SET;
  UILocaleKeySetting formatKeyAppliedEffect = UIFormatKeys::UI_FORMAT_EQUIPMENT_SET_APPLIED_EFFECT;
  UILocaleKeySetting formatKeyUnappliedEffect = UIFormatKeys::UI_FORMAT_EQUIPMENT_SET_UNAPPLIED_EFFECT;

 protected:
  void UpdateData() override;
};

}  // namespace Kalvora
