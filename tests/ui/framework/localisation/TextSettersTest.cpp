#include "ui/framework/localisation/TextSetters.h"

#include <gtest/gtest.h>

#include "tests/kit/TestWindow.h"

using namespace Kalvora;

namespace {

// A manager with these languages, as the first scene has one.
LanguageManager& Speak(const std::vector<Language>& languages) {
  engine::GameObject& object = engine::CreateObject("Languages");
  object.SetActive(false);
  auto& manager = object.AddComponent<LanguageManager>();
  manager.languageList = languages;
  object.SetActive(true);
  return manager;
}

const std::vector<Language> ENGLISH_AND_GERMAN = {{"ENG", {{"UI_SETTINGS", "Settings"}}}, {"DEU", {{"UI_SETTINGS", "Einstellungen"}}}};

}  // namespace

TEST(TextSetters, AKeyBesideATextTranslatesIt) {
  TestWindow window(R"(
      { "name": "Title", "template": "ui/Label", "text": "Settings", "textKey": "UI_SETTINGS" },
      { "name": "Open", "template": "ui/Button", "text": "Settings", "textKey": "UI_SETTINGS" },
      { "name": "Else", "template": "ui/Button", "text": "Not translated", "textKey": "UI_NOBODY_KNOWS" })");
  const auto shown = [&](const char* name) {
    return window.Get<engine::Rectangle>(name).gameObject->GetComponentInChildren<engine::Text>()->GetText();
  };
  EXPECT_EQ(shown("Open"), "Settings");  // without any language

  Speak(ENGLISH_AND_GERMAN);
  LanguageManager::ChangeLanguage("DEU");
  window.Frame();
  EXPECT_EQ(shown("Title"), "Einstellungen");
  EXPECT_EQ(shown("Open"), "Einstellungen");
  EXPECT_EQ(shown("Else"), "Not translated");

  LanguageManager::ChangeLanguage("ENG");
  window.Frame();
  EXPECT_EQ(shown("Open"), "Settings");
}
