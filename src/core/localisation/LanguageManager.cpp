#include "core/localisation/LanguageManager.h"

#include <unordered_map>

#include "core/localisation/DefaultLocale.h"
#include "core/localisation/LanguageTexts.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<LanguageManager> registered;

void LanguageManager::Describe(ClassBuilder<LanguageManager>& manager) {
  manager
      .Fields<&LanguageManager::defaultLanguageKey, &LanguageManager::playerPrefsKey, &LanguageManager::languageList>();
}

void UILocaleKeySetting::Describe(ClassBuilder<UILocaleKeySetting>& setting) {
  setting.Fields<&UILocaleKeySetting::localeKey, &UILocaleKeySetting::customKey>();
}

// ---------------------------------------------------------------- LanguageManager

static constexpr std::string_view SAID = "UI_SAID_", NAME = "{0}";

struct LanguageManager::State {
  OrderedMap<std::string, Texts> languages;
  Texts texts;
  std::string currentLanguageKey, currentPlayerPrefsKey;
  // What every key says now, the built-in texts included: views ask for it whenever they redraw.
  std::unordered_map<std::string_view, std::string_view> answers;
  std::vector<std::pair<std::string_view, std::string_view>> saidWithNames;  // of them, those with a name in the key
  std::string_view thousandsMark, decimalMark;

  State() { SetTexts({}); }
  void SetTexts(Texts current) {
    texts = std::move(current);
    answers.clear();
    for (const auto& [key, text] : texts) answers.emplace(key, text);
    for (const auto& [key, text] : DefaultLocale::Texts()) answers.emplace(key, text);  // where the language has none
    saidWithNames.clear();
    for (const auto& [key, text] : answers)
      if (key.starts_with(SAID) && key.contains(NAME)) saidWithNames.emplace_back(key.substr(SAID.size()), text);
    thousandsMark = answers.emplace("UI_MARK_THOUSANDS", ",").first->second;
    decimalMark = answers.emplace("UI_MARK_DECIMALS", ".").first->second;
  }
};

LanguageManager::State& LanguageManager::Current() { return engine::App::Current().Shared<State>(); }
const std::string& LanguageManager::CurrentLanguageKey() { return Current().currentLanguageKey; }
const OrderedMap<std::string, LanguageManager::Texts>& LanguageManager::Languages() { return Current().languages; }

void LanguageManager::Awake() {
  State& state = Current();
  engine::App& app = engine::App::Current();
  state.currentPlayerPrefsKey = playerPrefsKey;
  state.currentLanguageKey = app.preferences.GetText(playerPrefsKey, defaultLanguageKey);
  state.languages.Clear();
  const auto add = [](Texts& texts, const std::string& languageKey, const std::string& key, const std::string& text) {
    if (!texts.TryAdd(key, text))
      engine::LogWarning("LanguageManager", engine::Str("Language ", languageKey, " already contains ", key));
  };
  for (const Language& language : languageList) {
    Texts texts;
    for (const LanguageData& data : language.dataList) add(texts, language.languageKey, data.key, data.value);
    state.languages[language.languageKey] = std::move(texts);
  }
  for (const LanguageTexts* file : app.assets.LoadAll<LanguageTexts>("languages"))
    for (size_t i = 0; i < file->languages.size(); ++i)
      for (const TranslatedText& text : file->texts)
        if (i < text.texts.size())
          add(state.languages[file->languages[i]], file->languages[i], text.key, text.texts[i]);
  ChangeLanguage(std::string(state.currentLanguageKey));
}

void LanguageManager::ChangeLanguage(const std::string& languageKey) {
  State& state = Current();
  const Texts* texts = state.languages.Find(languageKey);
  if (!texts) return;
  state.SetTexts(*texts);
  state.currentLanguageKey = languageKey;
  engine::App::Current().preferences.SetText(state.currentPlayerPrefsKey, languageKey);
  engine::App::Current().preferences.Flush();
}

std::string LanguageManager::GetText(std::string_view key, std::string_view defaultValue) {
  const auto& answers = Current().answers;
  const auto found = key.empty() ? answers.end() : answers.find(key);
  return std::string(found == answers.end() ? defaultValue : found->second);
}

std::string LanguageManager::GetTextByLanguage(std::string_view languageKey, std::string_view key,
                                               std::string_view defaultValue) {
  const std::string name(key);
  if (const Texts* texts = Current().languages.Find(std::string(languageKey)))
    if (const std::string* text = texts->Find(name)) return *text;
  const std::string* text = DefaultLocale::Texts().Find(name);
  return text ? *text : std::string(defaultValue);
}

std::string LanguageManager::GetText(UITextKeys key, std::string_view defaultValue) {
  return GetText(engine::EnumName(key), defaultValue);
}
std::string LanguageManager::GetText(UIFormatKeys key, std::string_view defaultValue) {
  return GetText(engine::EnumName(key), defaultValue);
}
std::string LanguageManager::GetText(UISkillTypeKeys key, std::string_view defaultValue) {
  return GetText(engine::EnumName(key), defaultValue);
}
std::string LanguageManager::GetText(UIItemTypeKeys key, std::string_view defaultValue) {
  return GetText(engine::EnumName(key), defaultValue);
}
std::string LanguageManager::GetUnknowTitle() { return GetText(UITextKeys::UI_UNKNOW_GAME_DATA_TITLE, "Unknow"); }
std::string LanguageManager::GetUnknowDescription() {
  return GetText(UITextKeys::UI_UNKNOW_GAME_DATA_DESCRIPTION, "N/A");
}

const Language* LanguageManager::GetLanguageFromList(std::string_view languageKey) const {
  for (const Language& language : languageList)
    if (language.languageKey == languageKey) return &language;
  return nullptr;
}

void LanguageManager::AddNewLanguage() {
  if (newLanguageKey.empty()) return engine::LogWarning("LanguageManager", "`New Language Key` is null or empty");
  auto* language = const_cast<Language*>(GetLanguageFromList(newLanguageKey));
  if (!language) language = &languageList.emplace_back(Language{newLanguageKey, {}});
  for (const auto& [key, text] : DefaultLocale::Texts())
    if (!language->ContainKey(key)) language->dataList.push_back({key, text});
}

std::string LanguageManager::Translate(std::string_view words) {
  const State& state = Current();
  if (const auto found = state.answers.find(engine::Str(SAID, words)); found != state.answers.end())
    return std::string(found->second);
  for (const auto& [said, text] : state.saidWithNames) {
    const size_t name = said.find(NAME);
    const std::string_view before = said.substr(0, name), after = said.substr(name + NAME.size());
    if (words.size() > before.size() + after.size() && words.starts_with(before) && words.ends_with(after))
      return engine::Format(text, words.substr(before.size(), words.size() - before.size() - after.size()));
  }
  return std::string(words);
}

std::string LanguageManager::WithMarks(std::string number) {
  const State& state = Current();
  if (state.thousandsMark == "," && state.decimalMark == ".") return number;
  std::string marked;
  for (const char c : number)
    if (c == ',') marked += state.thousandsMark;
    else if (c == '.') marked += state.decimalMark;
    else marked += c;
  return marked;
}

// ---------------------------------------------------------------- UILocaleKeySetting

std::string UILocaleKeySetting::ToString() const {
  return localeKey == UIFormatKeys::UI_CUSTOM ? customKey : std::string(engine::EnumName(localeKey));
}
std::string UILocaleKeySetting::ToFormat() const { return LanguageManager::GetText(ToString()); }

}  // namespace Kalvora
