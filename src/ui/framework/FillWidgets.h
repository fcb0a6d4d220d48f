// Fills the widgets of a view. A layout leaves out what it doesn't want to show: where there is no widget, nothing is
// done. Gauges have their own helper, UIGageValue.
//
//   WriteText(uiTextTitle, formatKeyTitle, TitleOf(currency));
//   WriteText(uiTextAmount, formatKeyAmount, FormatNumber(Amount(), "N0"));
//   ShowIcon(imageIcon, currency ? currency->icon : nullptr);
//   ShowWhen(isLeader, memberIsLeaderObjects);
#pragma once

#include "engine/ui/Image.h"
#include "ui/framework/Wrappers.h"
#include "ui/framework/localisation/FormatText.h"

namespace Kalvora {

template <class T>
std::string AmountText(T amount, std::string_view format, bool isBonus) {  // "5"; of a bonus "+5" or "-5"
  return (isBonus && amount >= 0 ? "+" : "") + FormatNumber(amount, format);
}

inline void WriteText(const Ref<TextWrapper>& widget, std::string_view text) {
  if (widget) widget->SetText(text);
}
template <class... Args>
void WriteText(const Ref<TextWrapper>& widget, const UILocaleKeySetting& format, const Args&... args) {
  if (widget) widget->SetText(FormatText(format, args...));
}
void WriteTextOrHide(const Ref<TextWrapper>& widget, std::string_view text);  // hidden while there is nothing to say

void ShowIcon(const Ref<engine::Image>& widget, engine::Sprite* icon);  // undistorted; hidden without one

// Game objects, or the objects of whatever else is given: one, or a list of them.
template <class T>
void ShowWhen(bool isShown, const Ref<T>& part) {
  if (!part) return;
  if constexpr (std::same_as<T, GameObject>) part->SetActive(isShown);
  else part->gameObject->SetActive(isShown);
}
template <class T>
void ShowWhen(bool isShown, const std::vector<Ref<T>>& parts) {
  for (const Ref<T>& part : parts) ShowWhen(isShown, part);
}

// In the player's language, with the designer's colours; what stands for missing data when there is none.
Marked TitleOf(const BaseGameData* data);
Marked DescriptionOf(const BaseGameData* data);

void AddLine(std::string& text, std::string_view line);  // below what it has

}  // namespace Kalvora
