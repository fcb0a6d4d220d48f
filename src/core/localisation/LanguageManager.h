// Texts in the player's language. Every text shown is looked up by a key: in the current language, else in the built-in
// English texts, else the caller's own. The manager is a component of the first scene, and reads all that translators
// have written (LanguageTexts.h); without one the lookup works all the same.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/Names.h"
#include "core/localisation/LanguageData.h"
#include "core/localisation/UIFormatKeys.h"
#include "engine/object/Component.h"

namespace Kalvora {

enum class UISkillTypeKeys : uint8_t;
enum class UIItemTypeKeys : uint8_t;

class LanguageManager : public Described<LanguageManager, Component> {
 public:
  static void Describe(ClassBuilder<LanguageManager>& manager);
  std::string defaultLanguageKey = "ENG";
  std::string playerPrefsKey = "USER_LANG";  // where the player's choice is remembered
  std::vector<Language> languageList;
  std::string newLanguageKey;  // for AddNewLanguage

  void Awake() override;
  const Language* GetLanguageFromList(std::string_view languageKey) const;
  void AddNewLanguage();  // for translators: a language with every default text in it, to be edited

  using Texts = OrderedMap<std::string, std::string>;

  static std::string GetText(std::string_view key, std::string_view defaultValue = {});
  static std::string GetText(UITextKeys key, std::string_view defaultValue = {});
  static std::string GetText(UIFormatKeys key, std::string_view defaultValue = {});
  static std::string GetText(UISkillTypeKeys key, std::string_view defaultValue = {});
  static std::string GetText(UIItemTypeKeys key, std::string_view defaultValue = {});
  static std::string GetTextByLanguage(std::string_view languageKey, std::string_view key,
                                       std::string_view defaultValue = {});
  static std::string GetUnknowTitle();
  static std::string GetUnknowDescription();

  // What servers and new guilds say in the game's English words: "UI_SAID_Master", "UI_SAID_{0} has won." with a name.
  static std::string Translate(std::string_view words);
  // A number as FormatNumber writes it, with the marks that the language puts into it: 1,234.5 is 1.234,5 in German.
  static std::string WithMarks(std::string number);

  static const std::string& CurrentLanguageKey();
  static const OrderedMap<std::string, Texts>& Languages();
  static void ChangeLanguage(const std::string& languageKey);  // does nothing for an unknown language

 private:
  struct State;
  static State& Current();
};

// Which format a view uses: one of the game's, or a key the designer typed.
struct UILocaleKeySetting {
  UIFormatKeys localeKey = UIFormatKeys::UI_CUSTOM;
  std::string customKey;
  static void Describe(ClassBuilder<UILocaleKeySetting>& setting);

  UILocaleKeySetting() = default;
  UILocaleKeySetting(UIFormatKeys key) : localeKey(key) {}  // NOLINT: views write their default as the key alone
  std::string ToString() const;
  std::string ToFormat() const;  // the format in the player's language
};

}  // namespace Kalvora
