// A text in several languages, as the game's data brings its own along: { "ENG": "Sword", "DEU": "Schwert" }. And the
// texts of one language by their keys, written alike.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/Names.h"
#include "engine/object/ValueType.h"

namespace Kalvora {

struct LanguageData {
  std::string key;  // in a language's list the text's, in the titles of an item or a skill the language's
  std::string value;
};

struct Language {
  std::string languageKey;
  std::vector<LanguageData> dataList;
  static void Describe(ClassBuilder<Language>& language);

  bool ContainKey(std::string_view key) const;

  // The entry of the current, or of the named, language; the default text when there is none.
  static std::string GetText(const std::vector<LanguageData>& texts, std::string_view defaultValue);
  static std::string GetTextByLanguageKey(const std::vector<LanguageData>& texts, std::string_view languageKey,
                                          std::string_view defaultValue);
};

}  // namespace Kalvora

template <>
struct engine::ValueTraits<std::vector<Kalvora::LanguageData>> {
  static constexpr std::string_view NAME = "texts by their keys";
  static bool Read(std::vector<Kalvora::LanguageData>& texts, const Json& json, ValueReader& reader);
};
