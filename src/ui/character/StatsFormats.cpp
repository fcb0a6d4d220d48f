/*
 * Builds the text of the stats by including ShownStats.def with a STAT that passes each stat to
 * one shared lambda.
 */
#include "ui/character/StatsFormats.h"

namespace Kalvora {

std::string StatsFormats::GetText(const CharacterStats& stats, bool isRate, bool isBonus,
                                  const Widgets& widgets) const {
  std::string text;
  auto widget = widgets.begin();
  const auto add = [&](float value, float scale, std::string_view form, const UILocaleKeySetting& format) {
    // Steps on before the return below, so a stat that is skipped still uses up its widget and the
    // later ones stay matched.
    const Ref<TextWrapper>& own = *widget++;
    if (value == 0 && !own) return;
    const std::string line = FormatText(format, AmountText(value * scale, form, isBonus));
    if (value != 0) AddLine(text, line);
    WriteText(own, line);
  };
#define STAT(stat, name, scale, valueForm, rateForm, ...)                 \
  if (isRate) add(stats.stat, 100, rateForm, formatKey##name##RateStats); \
  else add(stats.stat, scale, valueForm, formatKey##name##Stats);
#include "ui/character/ShownStats.def"
#undef STAT
  return text;
}

}  // namespace Kalvora
