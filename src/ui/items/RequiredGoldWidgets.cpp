#include "ui/items/RequiredGoldWidgets.h"

#include "character/IPlayerCharacterData.h"
#include "ui/character/PlayingCharacter.h"

namespace Kalvora {

void WriteRequiredGold(const Ref<TextWrapper>& widget, const UILocaleKeySetting& enough,
                       const UILocaleKeySetting& notEnough, std::optional<int64_t> requireGold) {
  if (!widget) return;
  if (!requireGold) return WriteText(widget, enough, "0", "0");
  const IPlayerCharacterData* player = PlayingCharacter();
  const int32_t gold = player ? player->Gold() : 0;
  WriteText(widget, gold < *requireGold ? notEnough : enough, FormatNumber(gold, "N0"),
            FormatNumber(*requireGold, "N0"));
}

void RequiredGoldWidgets::ShowRequiredGold(std::optional<int64_t> requireGold) {
  WriteRequiredGold(uiTextRequireGold, formatKeyRequireGold, formatKeyRequireGoldNotEnough, requireGold);
  WriteText(uiTextSimpleRequireGold, formatKeySimpleRequireGold, FormatNumber(requireGold.value_or(0), "N0"));
  if (!inactiveIfGoldZero) return;
  for (const auto& text : {uiTextRequireGold, uiTextSimpleRequireGold}) ShowWhen(requireGold.value_or(0) > 0, text);
}

}  // namespace Kalvora
