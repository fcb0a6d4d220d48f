#include "core/localisation/LanguageTexts.h"

namespace Kalvora {

static const engine::Register<LanguageTexts> registered;

void LanguageTexts::Describe(ClassBuilder<LanguageTexts>& file) {
  file.Fields<&LanguageTexts::languages, &LanguageTexts::texts>();
}

}  // namespace Kalvora

namespace engine {

using Texts = Kalvora::TranslatedTexts;

bool ValueTraits<Texts>::Read(Texts& texts, const Json& json, ValueReader& reader) {
  const Json::Object* members = json.AsObject();
  if (!members) return reader.Mismatch(json, NAME);
  texts.clear();
  texts.reserve(members->size());
  for (const auto& [key, value] : *members) {
    Kalvora::TranslatedText text{.key = key};
    if (const std::string* only = value.AsText()) text.texts = {*only};
    else if (!ValueTraits<std::vector<std::string>>::Read(text.texts, value, reader)) continue;
    texts.push_back(std::move(text));
  }
  return true;
}

}  // namespace engine
