#include "ui/character/UICharacterStats.h"

namespace Kalvora {

static const engine::Register<UICharacterStats> registered;

void UICharacterStats::Describe(ClassBuilder<UICharacterStats>& view) {
  DescribeStatsFormats(view);
  view.Fields<&UICharacterStats::displayType, &UICharacterStats::isBonus, &UICharacterStats::uiTextStats>();
#define STAT(stat, name, ...) view.Fields<&UICharacterStats::uiText##name>();
#include "ui/character/ShownStats.def"
#undef STAT
}

void UICharacterStats::UpdateData() {
  const Widgets widgets{
#define STAT(stat, name, ...) uiText##name,
#include "ui/character/ShownStats.def"
#undef STAT
  };
  WriteTextOrHide(uiTextStats, GetText(Data(), displayType == DisplayType::Rate, isBonus, widgets));
}

}  // namespace Kalvora
