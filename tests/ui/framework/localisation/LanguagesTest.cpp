// The game's own texts: every language has all of them, with the same placeholders.
#include "core/localisation/LanguageTexts.h"

#include <gtest/gtest.h>

#include <regex>
#include <set>

#include "core/localisation/DefaultLocale.h"
#include "core/localisation/LanguageManager.h"
#include "engine/ui/Text.h"
#include "gamedata/NpcDialog.h"
#include "net/guildwar/GuildWarMapInfo.h"
#include "presentation/control/input/InputSettingManager.h"
#include "tests/kit/TestApp.h"
#include "ui/framework/localisation/TextSetters.h"

using namespace Kalvora;

namespace {

struct Languages : TestApp {
  Languages() : TestApp({}, {.assets = KALVORA_SOURCE_DIR "/assets"}) {
    engine::CreateObject("Languages").AddComponent<LanguageManager>();
    for (const auto& [key, text] : DefaultLocale::Texts()) english[key] = text;
    for (const auto& [key, text] : LanguageManager::Languages().Get("ENG")) english[key] = text;
  }
  std::map<std::string, std::string> english;  // every other language must have these
};

// The placeholders and colour tags of a text, such as "{0}" and "{1:N0}", in any order.
std::multiset<std::string> Marks(const std::string& text) {
  static const std::regex mark(R"(\{\d+[^}]*\}|<[^>]*>)");
  return {std::sregex_token_iterator(text.begin(), text.end(), mark), {}};
}

}  // namespace

TEST(Languages, EachHasEveryTextWithTheSamePlaceholders) {
  Languages app;
  EXPECT_TRUE(LanguageManager::Languages().Has("DEU"));
  for (const auto& [language, texts] : LanguageManager::Languages()) {
    for (const auto& [key, text] : app.english) {
      if (language == "ENG") continue;
      const std::string* translated = texts.Find(key);
      EXPECT_TRUE(translated && !translated->empty()) << language << " has no text for " << key << ": " << text;
      if (translated) EXPECT_EQ(Marks(*translated), Marks(text)) << language << " fills in something else for " << key;
    }
    for (const auto& [key, text] : texts)
      EXPECT_TRUE(app.english.contains(key))
          << language << " has a text for " << key << ", which nothing in English is called";
  }
}

TEST(Languages, WhatServersSayIsReadInTheOwnOneWhateverNameStandsInIt) {
  Languages app;
  LanguageManager::ChangeLanguage("DEU");
  EXPECT_EQ(LanguageManager::Translate("Master"), "Meister");
  EXPECT_EQ(LanguageManager::Translate("Die {0} kept the hearth warm. Turnabout Keep stays theirs!"),
            "Die {0} hat den Herd warm gehalten und behält Burg Reihum!");
  for (const char* other : {" kept the hearth warm. Turnabout Keep stays theirs!", "Ada kept the hearth warm.", ""})
    EXPECT_EQ(LanguageManager::Translate(other), other);
}

TEST(Languages, FilesHaveATextForEachOfTheirLanguages) {
  Languages app;
  for (const LanguageTexts* file : app.assets.LoadAll<LanguageTexts>())
    for (const TranslatedText& text : file->texts)
      EXPECT_EQ(text.texts.size(), file->languages.size()) << file->Path() << ": " << text.key;
}

TEST(Languages, LayoutsNameTextsThatAreThere) {
  Languages app;
  for (const engine::GameObject* layout : app.assets.LoadAll<engine::GameObject>("ui"))
    for (const auto* setter : layout->GetComponentsInChildren<TextSetterByLocaleKey>(true)) {
      if (setter->textKey.empty()) continue;
      const auto* text = setter->gameObject->GetComponentInChildren<engine::BaseText>(true);
      EXPECT_TRUE(app.english.contains(setter->textKey))
          << layout->name << ": no language has a text for " << setter->textKey;
      EXPECT_TRUE(text && text->GetText() == app.english[setter->textKey])
          << layout->name << ": " << setter->textKey << " is \"" << app.english[setter->textKey] << "\" elsewhere";
    }
}

TEST(Languages, EverythingAKeyCanDoHasAName) {
  Languages app;
  const auto* keys = app.assets.Load<InputSettingManager>("InputSettings");
  ASSERT_TRUE(keys);
  for (const auto& setting : keys->settings)
    EXPECT_TRUE(app.english.contains("UI_ACTION_" + setting.keyName)) << setting.keyName;
}

TEST(Languages, TheGamesDataSpeaksThemAll) {
  Languages app;
  const auto expect = [&](const Asset& data, const std::string& text, const std::vector<LanguageData>& translations) {
    for (const auto& [language, texts] : LanguageManager::Languages())
      if (language != "ENG" && !text.empty())
        EXPECT_NE(Language::GetTextByLanguageKey(translations, language, ""), "")
            << data.Path() << " in " << language << ": " << text;
  };
  for (const BaseGameData* data : app.assets.LoadAll<BaseGameData>("data")) {
    expect(*data, data->defaultTitle, data->languageSpecificTitles);
    expect(*data, data->defaultDescription, data->languageSpecificDescriptions);
  }
  for (const NpcDialog* dialog : app.assets.LoadAll<NpcDialog>("data")) {
    expect(*dialog, dialog->description, dialog->descriptions);
    for (const auto& menu : dialog->menus) expect(*dialog, menu.title, menu.titles);
  }
  for (const auto* war : app.assets.LoadAll<MMO::GuildWar::GuildWarMapInfo>("data"))
    for (const std::string& said : {war->defenderWinMessage, war->attackerWinMessage})
      EXPECT_TRUE(app.english.contains("UI_SAID_" + said)) << war->Path() << ": " << said;
}
