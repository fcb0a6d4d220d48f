#include "ui/framework/localisation/LanguageSwitches.h"

#include <gtest/gtest.h>

#include "core/localisation/UITextKeys.h"
#include "tests/kit/TestWindow.h"
#include "tests/ui/framework/localisation/Speak.h"
#include "ui/framework/UISelectionEntry.h"
#include "ui/framework/localisation/FormatText.h"

using namespace Kalvora;

namespace {

class Greeting : public engine::Described<Greeting, UISelectionEntry<int32_t>> {
 public:
  std::string shown;

 protected:
  void UpdateData() override { shown = LanguageManager::GetText("HELLO"); }
};

const std::vector<Language> LANGUAGES = {{"ENG", {{"HELLO", "Hello"}}}, {"DEU", {{"HELLO", "Hallo"}}}};

}  // namespace

TEST(LanguageSwitches, ThePageShowsTheLanguageAndChangeItWithAllThatIsSeen) {
  TestWindow window(R"({ "name": "Page", "template": "ui/settings/Language" })");
  window.canvas->SetActive(false);
  Speak(LANGUAGES);
  auto& seen = engine::CreateObject("Seen", window.canvas).AddComponent<Greeting>();
  auto& hidden = engine::CreateObject("Hidden", window.canvas).AddComponent<Greeting>();
  window.canvas->SetActive(true);
  seen.SetData(1);
  hidden.SetData(1);
  hidden.Hide();
  window.Frames(2);
  EXPECT_EQ(seen.shown, "Hello");

  window.hand.Click("German");
  window.Frame();
  EXPECT_EQ(LanguageManager::CurrentLanguageKey(), "DEU");
  EXPECT_EQ(seen.shown, "Hallo");
  EXPECT_EQ(hidden.shown, "Hello");
  hidden.Show();
  EXPECT_EQ(hidden.shown, "Hallo");
  EXPECT_FALSE(window.Get<engine::Toggle>("English").IsOn());
}

TEST(LanguageSwitches, ThePageOpensWithTheLanguageThatWasChosenBefore) {
  TestWindow window(R"({ "name": "Page", "template": "ui/settings/Language", "active": false })");
  Speak(LANGUAGES);
  LanguageManager::ChangeLanguage("DEU");
  window.Get<engine::ToggleGroup>("Page").gameObject->SetActive(true);
  window.Frame();
  EXPECT_TRUE(window.Get<engine::Toggle>("German").IsOn());
  EXPECT_FALSE(window.Get<engine::Toggle>("English").IsOn());
  EXPECT_EQ(LanguageManager::CurrentLanguageKey(), "DEU");
}

TEST(FormatNumber, HasTheMarksOfTheLanguage) {
  TestApp app;
  EXPECT_EQ(FormatNumber(-1234567.5, "N2"), "-1,234,567.50");
  Speak({{"ENG", {{"UI_MARK_THOUSANDS", "."}, {"UI_MARK_DECIMALS", ","}}}});
  EXPECT_EQ(FormatNumber(-1234567.5, "N2"), "-1.234.567,50");
  EXPECT_EQ(FormatNumber(1000, "N0"), "1.000");
}

TEST(FormatText, ShowsWhatPlayersWriteAsItStands) {
  TestApp app;
  EXPECT_EQ(FormatText(UIFormatKeys::UI_FORMAT_LEVEL, 7), "Lv: 7");
  EXPECT_EQ(FormatText(UITextKeys::UI_PARTY_KICK_MEMBER_DESCRIPTION, "Mia"),
            "You sure you want to kick Mia from party?");
  const std::string tagged = "<color=red>gold</color>";
  EXPECT_EQ(FormatText(UIFormatKeys::UI_FORMAT_SIMPLE, tagged), engine::PlainText(tagged));
  EXPECT_EQ(FormatText(UIFormatKeys::UI_FORMAT_SIMPLE, Marked{tagged}), tagged);
}
