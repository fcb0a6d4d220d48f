// What it takes to wear something, and whether the player's character has it: a level, a class, attributes.
#pragma once

#include "ui/framework/FillWidgets.h"
#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

class UIAttributeAmounts;

// The level that something asks for, in other words while the player's character is below it. Hidden when it is 0.
void WriteRequiredLevel(const Ref<TextWrapper>& widget, const UILocaleKeySetting& enough,
                        const UILocaleKeySetting& notEnough, int16_t required);

class UIEquipmentItemRequirement : public Described<UIEquipmentItemRequirement, UISelectionEntry<IEquipmentItem*>> {
 public:
  static void Describe(ClassBuilder<UIEquipmentItemRequirement>& view);
  UILocaleKeySetting formatKeyRequireLevel = UIFormatKeys::UI_FORMAT_REQUIRE_LEVEL;
  UILocaleKeySetting formatKeyRequireLevelNotEnough = UIFormatKeys::UI_FORMAT_REQUIRE_LEVEL_NOT_ENOUGH;
  UILocaleKeySetting formatKeyRequireClasses = UIFormatKeys::UI_FORMAT_REQUIRE_CLASS;
  UILocaleKeySetting formatKeyInvalidRequireClasses = UIFormatKeys::UI_FORMAT_INVALID_REQUIRE_CLASS;
  Ref<TextWrapper> uiTextRequireLevel, uiTextRequireClasses;
  Ref<UIAttributeAmounts> uiRequireAttributeAmounts;

 protected:
  void UpdateData() override;
};

}  // namespace Kalvora
