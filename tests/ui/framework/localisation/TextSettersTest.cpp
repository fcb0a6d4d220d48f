#include "ui/framework/localisation/TextSetters.h"

#include <gtest/gtest.h>

#include "core/BaseGameData.h"
#include "core/localisation/LanguageManager.h"
#include "engine/ui/Button.h"
#include "tests/kit/TestWindow.h"
#include "tests/ui/framework/localisation/Speak.h"

using namespace Kalvora;

namespace {

std::string Shown(const TestWindow& window, const char* name) {
  return window.Get<engine::Rectangle>(name).gameObject->GetComponentInChildren<engine::BaseText>(true)->GetText();
}
void Change(TestWindow& window, const char* language) {
  LanguageManager::ChangeLanguage(language);
  window.Frame();
}

}  // namespace

TEST(TextSetters, AKeyBesideATextTranslatesIt) {
  TestWindow window(R"(
      { "name": "Title", "template": "ui/Label", "text": "Settings", "textKey": "UI_LABEL_SETTINGS" },
      { "name": "Open", "template": "ui/Button", "text": "Settings", "textKey": "UI_LABEL_SETTINGS" },
      { "name": "Search", "template": "ui/InputField", "hint": "Settings", "textKey": "UI_LABEL_SETTINGS" },
      { "name": "Else", "template": "ui/Button", "text": "Not translated", "textKey": "UI_NOBODY_KNOWS" })");
  EXPECT_EQ(Shown(window, "Open"), "Settings");  // no languages are loaded

  Speak({{"ENG", {}}, {"DEU", {{"UI_LABEL_SETTINGS", "Einstellungen"}}}});
  Change(window, "DEU");
  EXPECT_EQ(Shown(window, "Title"), "Einstellungen");
  EXPECT_EQ(Shown(window, "Open"), "Einstellungen");
  EXPECT_EQ(Shown(window, "Search"), "Einstellungen");
  EXPECT_EQ(Shown(window, "Else"), "Not translated");

  Change(window, "ENG");  // has no text for the key: shows the layout's own
  EXPECT_EQ(Shown(window, "Open"), "Settings");
}

TEST(TextSetters, AWindowOpensInTheLanguageThatWasChosenMeanwhile) {
  TestWindow window(
      R"({ "name": "Later", "active": false, "template": "ui/Button", "text": "Yes", "textKey": "UI_LABEL_YES" })");
  Speak({{"ENG", {}}, {"DEU", {{"UI_LABEL_YES", "Ja"}}}});
  LanguageManager::ChangeLanguage("DEU");
  engine::GameObject& button = *window.Get<engine::Button>("Later").gameObject;
  button.SetActive(true);
  EXPECT_EQ(Shown(window, "Later"), "Ja");  // already in its first frame
  button.SetActive(false);
  LanguageManager::ChangeLanguage("ENG");
  button.SetActive(true);
  EXPECT_EQ(Shown(window, "Later"), "Yes");
}

TEST(TextSetters, TheLanguageAnswersFirstThenTheSettersOwnListThenItsDefault) {
  TestWindow window(
      R"({ "name": "Text", "template": "ui/Label", "TextSetterByLocaleKey": { "defaultText": "default" } })");
  Speak({{"ENG", {{"UI_LABEL_SUCCESS", "from the language"}}}, {"DEU", {}}, {"THA", {}}});
  auto& setter = window.Get<TextSetterByLocaleKey>("Text");
  setter.textByLanguageKeys = {{"ENG", "own English"}, {"DEU", "own German"}};
  setter.localeKeySetting.customKey = "UI_LABEL_SUCCESS";
  const std::pair<const char*, const char*> cases[] = {{"ENG", "from the language"},
                                                       {"DEU", "own German"},
                                                       {"THA", "default"} /* though built-in English has the key */};
  for (const auto& [language, text] : cases) {
    Change(window, language);
    EXPECT_EQ(Shown(window, "Text"), text) << language;
  }
}

TEST(TextSetters, TitlesOfTheGamesDataAreWrittenOnceForEachLanguage) {
  TestWindow window(R"(
      { "name": "Title", "template": "ui/Label", "TextSetterByGameDataTitle": {} },
      { "name": "Description", "template": "ui/Label", "TextSetterByGameDataDescription": {} },
      { "name": "Nothing", "TextSetterByGameDataTitle": {} })");
  class Sword : public BaseGameData {
  } sword;
  sword.defaultTitle = "Sword";
  sword.defaultDescription = "Cuts.";
  sword.languageSpecificTitles = {{"DEU", "Schwert"}};
  for (auto* setter : window.canvas->GetComponentsInChildren<TextSetterByGameDataTitle>()) setter->gameData = &sword;
  window.Get<TextSetterByGameDataDescription>("Description").gameData = &sword;

  Speak({{"ENG", {}}, {"DEU", {}}});
  window.Frame();
  EXPECT_EQ(Shown(window, "Title"), "Sword");
  window.Get<TextWrapper>("Title").SetText("Another one");
  window.Frame();
  EXPECT_EQ(Shown(window, "Title"), "Another one");
  Change(window, "DEU");
  EXPECT_EQ(Shown(window, "Title"), "Schwert");
  EXPECT_EQ(Shown(window, "Description"), "Cuts.");
}

TEST(TextSetters, ATextWithoutWrapperFollowsItsKey) {
  TestWindow window(
      R"({ "name": "Text", "Text": {}, "UILanguageText": { "dataKey": "HELLO", "defaultText": "Hello" } })");
  Speak({{"ENG", {}}, {"DEU", {{"HELLO", "Hallo"}}}});
  window.Frame();
  EXPECT_EQ(Shown(window, "Text"), "Hello");
  Change(window, "DEU");
  EXPECT_EQ(Shown(window, "Text"), "Hallo");
}
