#include "ui/framework/localisation/TextSetters.h"

#include "engine/object/Assets.h"

namespace Kalvora {

static const engine::Register<TextSetterByLocaleKey> registered;
static const engine::ObjectKeys<TextSetterByLocaleKey> keys({"textKey"});

void TextSetter::Describe(ClassBuilder<TextSetter>& setter) { setter.Fields<&TextSetter::textWrapper>(); }

void TextSetterByLocaleKey::Describe(ClassBuilder<TextSetterByLocaleKey>& setter) {
  setter.Fields<&TextSetterByLocaleKey::defaultText, &TextSetterByLocaleKey::textByLanguageKeys,
                &TextSetterByLocaleKey::localeKeySetting, &TextSetterByLocaleKey::textKey>();
}

void TextSetter::Start() {
  if (!textWrapper) textWrapper = gameObject->GetComponent<TextWrapper>();
  if (textWrapper) return;
  if (const auto* text = gameObject->GetComponentInChildren<engine::BaseText>(true))
    textWrapper = &text->gameObject->GetOrAddComponent<TextWrapper>();
}

void TextSetter::Update() {
  if (!textWrapper || currentLanguageKey_ == LanguageManager::CurrentLanguageKey()) return;
  currentLanguageKey_ = LanguageManager::CurrentLanguageKey();
  textWrapper->SetText(CurrentText());
}

// ---------------------------------------------------------------------------------------------- TextSetterByLocaleKey

void TextSetterByLocaleKey::Start() {
  TextSetter::Start();
  if (defaultText.empty()) SetCurrentTextValueAsDefaultText();
}

std::string TextSetterByLocaleKey::Text() const {
  const std::string key = textKey.empty() ? localeKeySetting.ToString() : textKey;
  const auto* texts = LanguageManager::Languages().Find(LanguageManager::CurrentLanguageKey());
  if (const std::string* text = texts && !key.empty() ? texts->Find(key) : nullptr) return *text;  // no built-in text answers
  return Language::GetText(textByLanguageKeys, defaultText);
}

void TextSetterByLocaleKey::SetAttachedTextWrapperComponentToField() { textWrapper = gameObject->GetComponent<TextWrapper>(); }

void TextSetterByLocaleKey::SetCurrentTextValueAsDefaultText() {
  if (!textWrapper) return;
  defaultText = textWrapper->GetText();
  if (!defaultText.empty()) return;
  if (const auto* text = textWrapper->gameObject->GetComponent<engine::BaseText>()) defaultText = text->GetText();  // not awake yet
}

}  // namespace Kalvora
