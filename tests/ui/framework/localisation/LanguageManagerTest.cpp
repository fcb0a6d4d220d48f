#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "tests/kit/TestApp.h"
#include "tests/ui/framework/localisation/Speak.h"

using namespace Kalvora;

TEST(LanguageManager, AnswersInEnglishWithoutAnyLanguage) {
  TestApp app;
  EXPECT_EQ(LanguageManager::GetText("UI_LABEL_SUCCESS", "mine"), "Success");
  EXPECT_EQ(LanguageManager::GetText(UIFormatKeys::UI_FORMAT_SIMPLE_MIN_BY_MAX), "{0}/{1}");
  EXPECT_EQ(LanguageManager::GetText(UIFormatKeys::UI_FORMAT_WEIGHT_RATE, "mine"), "mine");
  EXPECT_EQ(LanguageManager::GetText(UIFormatKeys::UI_FORMAT_CORPSE_TITLE), "{0}'s corpse");
  EXPECT_EQ(LanguageManager::GetText("", "mine"), "mine");
}

TEST(LanguageManager, StartsWithTheLanguageThatIsRemembered) {
  const struct {
    const char *remembered, *current, *success, *rememberedNow;
  } cases[] = {
      {nullptr, "ENG", "Well done", "ENG"},
      {"DEU", "DEU", "Erfolg", "DEU"},
      {"XYZ", "XYZ", "Success", "XYZ"},  // an unknown language: titles still look for it, texts are built-in
  };
  for (const auto& expected : cases) {
    TestApp app;
    if (expected.remembered) app.preferences.SetText("USER_LANG", expected.remembered);
    Speak({{"ENG", {}},
           {"DEU", {{"UI_LABEL_SUCCESS", "Erfolg"}}},
           {"ENG", {{"UI_LABEL_SUCCESS", "Well done"}}}});  // the last one counts
    EXPECT_EQ(LanguageManager::CurrentLanguageKey(), expected.current);
    EXPECT_EQ(LanguageManager::GetText(UITextKeys::UI_LABEL_SUCCESS), expected.success);
    EXPECT_EQ(LanguageManager::GetUnknowTitle(), "Unknow");
    EXPECT_EQ(app.preferences.GetText("USER_LANG", ""), expected.rememberedNow);
  }
}

TEST(LanguageManager, RemembersTheChosenLanguage) {
  TestApp app;
  const auto wake = [] { Speak({{"ENG", {{"UI_LABEL_SUCCESS", ""}}}, {"THA", {{"UI_LABEL_SUCCESS", "สำเร็จ"}}}}); };
  wake();
  EXPECT_EQ(LanguageManager::CurrentLanguageKey(), "ENG");
  EXPECT_EQ(LanguageManager::GetText(UITextKeys::UI_LABEL_SUCCESS, "mine"), "");  // an empty text counts
  LanguageManager::ChangeLanguage("THA");
  LanguageManager::ChangeLanguage("XYZ");  // an unknown language is ignored
  wake();
  EXPECT_EQ(LanguageManager::GetText(UITextKeys::UI_LABEL_SUCCESS), "สำเร็จ");
  EXPECT_EQ(Language::GetText({{"ENG", "Sword"}, {"THA", "ดาบ"}}, "none"), "ดาบ");
}
