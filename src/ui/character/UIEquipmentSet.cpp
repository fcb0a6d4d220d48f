/*
 * Writes the effects of an equipment set as lines of one text, worded by whether enough pieces are
 * worn. Without a set or any bonus text it is hidden.
 */
#include "ui/character/UIEquipmentSet.h"

#include "gamedata/EquipmentTypes.h"

namespace Kalvora {

static const engine::Register<UIEquipmentSet> registered;

void UIEquipmentSet::Describe(ClassBuilder<UIEquipmentSet>& view) {
  view.Fields<&UIEquipmentSet::formatKeySet, &UIEquipmentSet::formatKeyAppliedEffect,
              &UIEquipmentSet::formatKeyUnappliedEffect>();
}

void UIEquipmentSet::UpdateData() {
  const auto& [set, equippedCount] = Data();
  std::string lines;
  for (int32_t i = 0; set && std::cmp_less(i, set->effects.size()); ++i) {
    const std::string bonus = GetEquipmentBonusText(set->effects[static_cast<size_t>(i)]);
    if (bonus.empty()) continue;
    // The first effect takes 2 pieces. With 3 worn, equippedCount is 2: the effects at 0 and 1
    // apply, the one at 2 needs 4.
    const int32_t piecesNeeded = i + 2;
    AddLine(lines, FormatText(i < equippedCount ? formatKeyAppliedEffect : formatKeyUnappliedEffect,
                              FormatNumber(piecesNeeded, "N0"), Marked{bonus}));
  }
  WriteTextOrHide(uiTextAllBonus, lines.empty() ? "" : FormatText(formatKeySet, TitleOf(set), Marked{lines}));
}

}  // namespace Kalvora
