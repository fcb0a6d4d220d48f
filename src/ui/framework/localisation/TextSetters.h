// Texts of a layout that follow the player's language. Each writes when it comes into sight and again after every
// change of language; in between it costs one comparison a frame. The shortest way to one is a key beside the text:
//
//   { "template": "ui/Button", "text": "Settings", "textKey": "UI_LABEL_SETTINGS" }
#pragma once

#include "core/localisation/LanguageManager.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

class TextSetter : public Described<TextSetter, Component> {
 public:
  static void Describe(ClassBuilder<TextSetter>& setter);
  Ref<TextWrapper> textWrapper;  // not set: that of the first text on its own object or below

  void UpdateUI();  // for tools: writes at once

  void OnEnable() override;
  void Start() override;
  void Update() override;

 protected:
  virtual std::string CurrentText() const = 0;
  virtual std::string AuthoredText() const { return CurrentText(); }
  void FindWrapper();

 private:
  std::string currentLanguageKey_;  // of the last write
};

// What the current language says under the key, else what it finds in the setter's own list, else the default text.
class TextSetterByLocaleKey : public Described<TextSetterByLocaleKey, TextSetter> {
 public:
  static void Describe(ClassBuilder<TextSetterByLocaleKey>& setter);
  std::string defaultText;  // empty: what the layout wrote
  std::vector<LanguageData> textByLanguageKeys;
  UILocaleKeySetting localeKeySetting;
  std::string textKey;  // goes before localeKeySetting: any key, in one word

  std::string Text() const;
  void SetAttachedTextWrapperComponentToField();
  void SetCurrentTextValueAsDefaultText();

  void OnEnable() override;

 protected:
  std::string CurrentText() const override { return Text(); }
  std::string AuthoredText() const override { return defaultText; }
};

// For layouts that have no key and bring all their texts themselves.
class TextSetterByLanguageKeys : public Described<TextSetterByLanguageKeys, TextSetterByLocaleKey> {};

// ---------------------------------------------------------------- of the game's data

class TextSetterByGameDataTitle : public Described<TextSetterByGameDataTitle, TextSetter> {
 public:
  static void Describe(ClassBuilder<TextSetterByGameDataTitle>& setter);
  BaseGameData* gameData = nullptr;

 protected:
  std::string CurrentText() const override;
};

class TextSetterByGameDataDescription : public Described<TextSetterByGameDataDescription, TextSetter> {
 public:
  static void Describe(ClassBuilder<TextSetterByGameDataDescription>& setter);
  BaseGameData* gameData = nullptr;

 protected:
  std::string CurrentText() const override;
};

class TextSetterByMapInfoTitle : public Described<TextSetterByMapInfoTitle, TextSetter> {
 public:
  static void Describe(ClassBuilder<TextSetterByMapInfoTitle>& setter);
  BaseMapInfo* mapInfo = nullptr;

 protected:
  std::string CurrentText() const override;
};

// ---------------------------------------------------------------- without a wrapper

// Writes straight to the texts on its own object.
class UILanguageText : public Described<UILanguageText, Component> {
 public:
  static void Describe(ClassBuilder<UILanguageText>& text);
  std::string dataKey;
  std::string defaultText;  // when the current language lacks the key
  Ref<engine::Text> legacyText;
  Ref<engine::AdvancedText> advancedText;

  engine::Text* LegacyText();
  engine::AdvancedText* AdvancedText();

  void OnEnable() override { Update(); }
  void Start() override { languageKey_.clear(); }
  void Update() override;

 private:
  std::string languageKey_;  // of the last write
};

}  // namespace Kalvora
