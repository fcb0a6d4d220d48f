#include "tests/kit/TestApp.h"
#include "ui/framework/localisation/LanguageManager.h"

using namespace Kalvora;

TEST(LanguageManager, AnswersInEnglishWithoutAnyLanguage) {
  TestApp app;
  EXPECT_EQ(LanguageManager::GetText("UI_LABEL_SUCCESS", "mine"), "Success");
  EXPECT_EQ(LanguageManager::GetText(UIFormatKeys::UI_FORMAT_SIMPLE_MIN_BY_MAX), "{0}/{1}");
  EXPECT_EQ(LanguageManager::GetText(UIFormatKeys::UI_FORMAT_WEIGHT_RATE, "mine"), "mine");
  EXPECT_EQ(LanguageManager::GetText(UIFormatKeys::UI_FORMAT_CORPSE_TITLE), "{0}'s corpse");
  EXPECT_EQ(LanguageManager::GetText("", "mine"), "mine");
}

TEST(LanguageManager, RemembersTheChosenLanguage) {
  TestApp app;
  const auto wake = [&] {
    auto& object = engine::CreateObject("Languages");
    object.SetActive(false);
    auto& manager = object.AddComponent<LanguageManager>();
    manager.languageList = {{"ENG", {{"UI_LABEL_SUCCESS", ""}}}, {"THA", {{"UI_LABEL_SUCCESS", "สำเร็จ"}}}};
    object.SetActive(true);
  };
  wake();
  EXPECT_EQ(LanguageManager::CurrentLanguageKey(), "ENG");
  EXPECT_EQ(LanguageManager::GetText(UITextKeys::UI_LABEL_SUCCESS, "mine"), "");  // an empty text is an answer
  LanguageManager::ChangeLanguage("THA");
  LanguageManager::ChangeLanguage("XYZ");  // nobody has written it
  wake();
  EXPECT_EQ(LanguageManager::GetText(UITextKeys::UI_LABEL_SUCCESS), "สำเร็จ");
  EXPECT_EQ(Language::GetText({{"ENG", "Sword"}, {"THA", "ดาบ"}}, "none"), "ดาบ");
}
