// What something costs in gold, beside what the player has of it: in red when that is too little. A view derives from
// this beside its own base, as with GameDataWidgets:
//
//   void UIRepairItem::Describe(ClassBuilder<UIRepairItem>& dialog) { DescribeRequiredGold(dialog); }
//   ShowRequiredGold(price.requireGold);
#pragma once

#include "core/localisation/LanguageManager.h"
#include "ui/framework/FillWidgets.h"

namespace Kalvora {

// "Gold: 120/50". None: nothing is for sale, "Gold: 0/0".
void WriteRequiredGold(const Ref<TextWrapper>& widget, const UILocaleKeySetting& enough,
                       const UILocaleKeySetting& notEnough, std::optional<int64_t> requireGold);

class RequiredGoldWidgets {
 public:
  UILocaleKeySetting formatKeyRequireGold = UIFormatKeys::UI_FORMAT_REQUIRE_GOLD;
  UILocaleKeySetting formatKeyRequireGoldNotEnough = UIFormatKeys::UI_FORMAT_REQUIRE_GOLD_NOT_ENOUGH;
  UILocaleKeySetting formatKeySimpleRequireGold = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiTextRequireGold, uiTextSimpleRequireGold;

  bool inactiveIfGoldZero = false;  // says nothing of gold when it costs none

  template <class View>
  static void DescribeRequiredGold(ClassBuilder<View>& view) {
    view.template Fields<&View::formatKeyRequireGold, &View::formatKeyRequireGoldNotEnough,
                         &View::formatKeySimpleRequireGold, &View::uiTextRequireGold, &View::uiTextSimpleRequireGold,
                         &View::inactiveIfGoldZero>();
  }

 protected:
  void ShowRequiredGold(std::optional<int64_t> requireGold);
};

}  // namespace Kalvora
