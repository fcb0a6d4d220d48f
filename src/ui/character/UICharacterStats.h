// Stats in words, each on its line: of a character, or what something adds to them.
#pragma once

#include "ui/character/StatsFormats.h"
#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

class UICharacterStats : public Described<UICharacterStats, UISelectionEntry<CharacterStats>>, public StatsFormats {
 public:
  static void Describe(ClassBuilder<UICharacterStats>& view);
  enum class DisplayType : int32_t { Simple, Rate };
  DisplayType displayType = DisplayType::Simple;
  bool isBonus = false;                                       // with a plus
  Ref<TextWrapper> uiTextStats;                               // all that aren't 0
#define STAT(stat, name, ...) Ref<TextWrapper> uiText##name;  // uiTextHp and so on: one stat, also when it is 0
#include "ui/character/ShownStats.def"
#undef STAT

 protected:
  void UpdateData() override;
};

}  // namespace Kalvora
