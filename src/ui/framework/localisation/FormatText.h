// Fills a format of the game, in the player's language: FormatText(formatKeyLevel, character.Level()).
//
// Texts are shown just as they stand, so that no player can put colours or other tags into another one's window by a
// name or a message. A text that brings tags of the game's own says so: FormatText(formatKeySet, title,
// Marked{effects}).
#pragma once

#include "core/localisation/LanguageManager.h"
#include "engine/base/Text.h"
#include "engine/ui/TextLayout.h"

namespace Kalvora {

struct Marked {
  std::string text;
  operator const std::string&() const { return text; }  // NOLINT: it is a text like any other
  operator std::string_view() const { return text; }    // NOLINT
};

namespace detail {
template <class T>
auto AsShown(const T& value) {
  if constexpr (std::same_as<T, Marked>) return std::string_view(value.text);
  else if constexpr (std::convertible_to<const T&, std::string_view>) return engine::PlainText(value);
  else return value;
}
}  // namespace detail

// A number in the player's language. Input fields use engine::FormatNumber.
template <class T>
std::string FormatNumber(T value, std::string_view format) {
  return LanguageManager::WithMarks(engine::FormatNumber(value, format));
}

template <class... Args>
std::string FormatText(const UILocaleKeySetting& format, const Args&... args) {
  return engine::Format(format.ToFormat(), detail::AsShown(args)...);
}
template <class... Args>
std::string FormatText(UITextKeys message, const Args&... args) {  // those with a name: "Kick {0}?"
  return engine::Format(LanguageManager::GetText(message), detail::AsShown(args)...);
}

}  // namespace Kalvora
