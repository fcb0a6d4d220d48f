#include "core/localisation/LanguageData.h"

#include "core/localisation/LanguageManager.h"
#include "engine/object/ClassInfo.h"

namespace Kalvora {

void Language::Describe(ClassBuilder<Language>& language) {
  language.Fields<&Language::languageKey, &Language::dataList>();
}

bool Language::ContainKey(std::string_view key) const {
  for (const LanguageData& data : dataList)
    if (!data.key.empty() && data.key == key) return true;
  return false;
}

std::string Language::GetText(const std::vector<LanguageData>& texts, std::string_view defaultValue) {
  if (texts.empty()) return std::string(defaultValue);
  return GetTextByLanguageKey(texts, LanguageManager::CurrentLanguageKey(), defaultValue);
}

std::string Language::GetTextByLanguageKey(const std::vector<LanguageData>& texts, std::string_view languageKey,
                                           std::string_view defaultValue) {
  for (const LanguageData& data : texts)
    if (!data.key.empty() && data.key == languageKey) return data.value;
  return std::string(defaultValue);
}

}  // namespace Kalvora

namespace engine {

using Texts = std::vector<Kalvora::LanguageData>;

bool ValueTraits<Texts>::Read(Texts& texts, const Json& json, ValueReader& reader) {
  const Json::Object* members = json.AsObject();
  if (!members) return reader.Mismatch(json, NAME);
  texts.clear();
  for (const auto& [key, value] : *members)
    if (std::string text; ValueTraits<std::string>::Read(text, value, reader)) texts.push_back({key, std::move(text)});
  return true;
}

}  // namespace engine
