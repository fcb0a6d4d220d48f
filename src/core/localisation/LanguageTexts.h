// What translators write: a file below assets/languages, with one text a line. The LanguageManager reads them all, so
// that a new language is a new file.
//
//   { "class": "LanguageTexts", "languages": ["DEU"], "texts": { "UI_LABEL_SUCCESS": "Erfolg", ... } }
//   { "class": "LanguageTexts", "languages": ["ENG", "DEU"], "texts": { "UI_LABEL_SETTINGS": ["Settings", "Einstellungen"], ... } }
#pragma once

#include "core/Names.h"
#include "engine/object/Assets.h"

namespace Kalvora {

struct TranslatedText {
  std::string key;
  std::vector<std::string> texts;  // one for each language of the file
};
struct TranslatedTexts : std::vector<TranslatedText> {};

class LanguageTexts : public Described<LanguageTexts, engine::Asset> {
 public:
  static void Describe(ClassBuilder<LanguageTexts>& file);
  std::vector<std::string> languages;
  TranslatedTexts texts;
};

}  // namespace Kalvora

template <>
struct engine::ValueTraits<Kalvora::TranslatedTexts> {
  static constexpr std::string_view NAME = "texts by their keys";
  static bool Read(Kalvora::TranslatedTexts& texts, const Json& json, ValueReader& reader);
};
