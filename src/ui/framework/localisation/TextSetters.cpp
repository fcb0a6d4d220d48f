/*
 * Writes the texts of a layout in the current language. TextSetter finds the wrapper, remembers
 * the language key of its last write and writes again when LanguageManager's key differs; the
 * derived classes supply the words through CurrentText. UILanguageText works the same way without
 * a wrapper. A new key or other game data alone brings no new write: that takes a change of
 * language, or Start, which clears the remembered key.
 */
#include "ui/framework/localisation/TextSetters.h"

#include "core/localisation/LanguageManager.h"
#include "engine/object/Assets.h"
#include "gamedata/MapInfo.h"

namespace Kalvora {

static const engine::Register<TextSetterByLocaleKey, TextSetterByLanguageKeys, TextSetterByGameDataTitle,
                              TextSetterByGameDataDescription, TextSetterByMapInfoTitle, UILanguageText>
    registered;
static const engine::ObjectKeys<TextSetterByLocaleKey> keys({"textKey"});

void TextSetter::Describe(ClassBuilder<TextSetter>& setter) { setter.Fields<&TextSetter::textWrapper>(); }

void TextSetterByLocaleKey::Describe(ClassBuilder<TextSetterByLocaleKey>& setter) {
  setter.Fields<&TextSetterByLocaleKey::defaultText, &TextSetterByLocaleKey::textByLanguageKeys,
                &TextSetterByLocaleKey::localeKeySetting, &TextSetterByLocaleKey::textKey>();
}

void TextSetterByGameDataTitle::Describe(ClassBuilder<TextSetterByGameDataTitle>& setter) {
  setter.Fields<&TextSetterByGameDataTitle::gameData>();
}
void TextSetterByGameDataDescription::Describe(ClassBuilder<TextSetterByGameDataDescription>& setter) {
  setter.Fields<&TextSetterByGameDataDescription::gameData>();
}
void TextSetterByMapInfoTitle::Describe(ClassBuilder<TextSetterByMapInfoTitle>& setter) {
  setter.Fields<&TextSetterByMapInfoTitle::mapInfo>();
}
void UILanguageText::Describe(ClassBuilder<UILanguageText>& text) {
  text.Fields<&UILanguageText::dataKey, &UILanguageText::defaultText, &UILanguageText::legacyText,
              &UILanguageText::advancedText>();
}

// What the language itself says: the built-in English texts don't answer, a layout has its own.
static const std::string* FindInCurrentLanguage(const std::string& key) {
  // Null for an empty key as well, so that callers go on to their own texts.
  const auto* texts = key.empty() ? nullptr : LanguageManager::Languages().Find(LanguageManager::CurrentLanguageKey());
  return texts ? texts->Find(key) : nullptr;
}

// A window may open in the middle of a frame, after the updates: its first picture speaks the right language too.
void TextSetter::OnEnable() {
  FindWrapper();
  // Shown again in the same language, it writes nothing, as the remembered key still matches.
  Update();
}
void TextSetter::Start() {  // only now all fields are set
  FindWrapper();
  // Makes the next Update write again, though OnEnable may already have written in this language.
  currentLanguageKey_.clear();
}

void TextSetter::FindWrapper() {
  // A wrapper on its own object goes first. With no text to be found either, the field stays null
  // and the setter writes nothing.
  if (!textWrapper) textWrapper = gameObject->GetComponent<TextWrapper>();
  if (textWrapper) return;
  if (const auto* text = gameObject->GetComponentInChildren<engine::BaseText>(true))
    textWrapper = &text->gameObject->GetOrAddComponent<TextWrapper>();
}

void TextSetter::Update() {
  // Without a wrapper the language isn't noted either, so one that is set later still gets its
  // text at the next Update.
  if (!textWrapper || currentLanguageKey_ == LanguageManager::CurrentLanguageKey()) return;
  currentLanguageKey_ = LanguageManager::CurrentLanguageKey();
  textWrapper->SetText(CurrentText());
}
void TextSetter::UpdateUI() {
  // Leaves the remembered key alone. For a setter by locale key this writes defaultText, whatever
  // the language.
  if (textWrapper) textWrapper->SetText(AuthoredText());
}

// ---------------------------------------------------------------- TextSetterByLocaleKey

void TextSetterByLocaleKey::OnEnable() {
  FindWrapper();
  // Must come before the base class writes over the layout's words. A default that is already
  // there is kept, since by the next showing the wrapper may hold a translation.
  if (defaultText.empty()) SetCurrentTextValueAsDefaultText();
  TextSetter::OnEnable();
}

std::string TextSetterByLocaleKey::Text() const {
  // With both set, only textKey is looked up: if the language lacks it, textByLanguageKeys comes
  // next, not localeKeySetting.
  if (const std::string* text = FindInCurrentLanguage(textKey.empty() ? localeKeySetting.ToString() : textKey))
    return *text;
  return Language::GetText(textByLanguageKeys, defaultText);
}

void TextSetterByLocaleKey::SetAttachedTextWrapperComponentToField() {
  textWrapper = gameObject->GetComponent<TextWrapper>();
}

void TextSetterByLocaleKey::SetCurrentTextValueAsDefaultText() {
  if (!textWrapper) return;
  defaultText = textWrapper->GetText();
  if (!defaultText.empty()) return;
  if (const auto* text = textWrapper->gameObject->GetComponent<engine::BaseText>())
    defaultText = text->GetText();  // not awake yet
}

// ---------------------------------------------------------------- of the game's data

std::string TextSetterByGameDataTitle::CurrentText() const { return gameData ? gameData->Title() : std::string(); }
// Without gameData the text becomes empty; the layout's words don't stay.
std::string TextSetterByGameDataDescription::CurrentText() const {
  return gameData ? gameData->Description() : std::string();
}
std::string TextSetterByMapInfoTitle::CurrentText() const { return mapInfo ? mapInfo->Title() : std::string(); }

// ---------------------------------------------------------------- UILanguageText

engine::Text* UILanguageText::LegacyText() {
  if (!legacyText) legacyText = gameObject->GetComponent<engine::Text>();
  return legacyText.Get();
}
engine::AdvancedText* UILanguageText::AdvancedText() {
  if (!advancedText) advancedText = gameObject->GetComponent<engine::AdvancedText>();
  return advancedText.Get();
}

void UILanguageText::Update() {
  if (languageKey_ == LanguageManager::CurrentLanguageKey()) return;
  languageKey_ = LanguageManager::CurrentLanguageKey();
  const std::string* found = FindInCurrentLanguage(dataKey);
  const std::string& text = found ? *found : defaultText;
  // The call fills legacyText if it can, so it must come before the field is used. An object with
  // both kinds of text gets both written.
  if (LegacyText()) legacyText->SetText(text);
  if (AdvancedText()) advancedText->SetText(text);
}

}  // namespace Kalvora
