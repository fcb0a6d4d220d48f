// How stats read: "Hp: 250", as a bonus "Hp: +250", as a rate "Hp: 12.5%". A view that shows stats derives from this,
// and its designers may change any of the formats.
#pragma once

#include <array>

#include "core/CharacterStats.h"
#include "ui/framework/FillWidgets.h"

namespace Kalvora {

class StatsFormats {
 public:
  // formatKeyHpStats for the value, formatKeyHpRateStats for the rate, and so on for every stat in ShownStats.def.
#define STAT(stat, name, scale, valueForm, rateForm, valueKey, rateKey) \
  UILocaleKeySetting formatKey##name##Stats = UIFormatKeys::valueKey;   \
  UILocaleKeySetting formatKey##name##RateStats = UIFormatKeys::rateKey;
#include "ui/character/ShownStats.def"
#undef STAT

  template <class View>
  static void DescribeStatsFormats(ClassBuilder<View>& view) {
#define STAT(stat, name, ...) view.template Fields<&View::formatKey##name##Stats, &View::formatKey##name##RateStats>();
#include "ui/character/ShownStats.def"
#undef STAT
  }

  // One text for each stat, in their order; any may be missing.
#define STAT(...) +1
  static constexpr size_t SHOWN_STATS = 0
#include "ui/character/ShownStats.def"
      ;
#undef STAT
  using Widgets = std::array<Ref<TextWrapper>, SHOWN_STATS>;

  // A line for each stat that isn't 0. The widgets get theirs in any case.
  std::string GetText(const CharacterStats& stats, bool isRate, bool isBonus, const Widgets& widgets = {}) const;
};

}  // namespace Kalvora
