// Rules for names of new characters and guilds: names in all languages are allowed, known tricks are refused.
#include "core/NewNames.h"

#include <gtest/gtest.h>

using namespace Kalvora;

TEST(NewNames, PeopleOfAllLanguagesHaveTheirOwn) {
  for (const char* name : {"Ada",
                           "Lady Ada",
                           "Bo",
                           "Max2000",
                           "007",
                           "xX_Ben_Xx",
                           "O'Brien",
                           "O’Brien",
                           "Anne-Marie",
                           "José",
                           "Łukasz",
                           "Þór",
                           "Çağla",
                           "Şebnem Işık",
                           "Nguyễn Văn Anh",
                           "Marcel·lí",
                           "Rəşad",
                           "Kɔjo",
                           "O‘ktam",
                           "Oʻktam",
                           "Иван",
                           "Анна-Мария 7",
                           "Лук’ян",
                           "Лукʼян",
                           "Ioniţă",
                           "Ђорђе",
                           "Αλέξανδρος",
                           "Գևորգ",
                           "გიორგი",
                           "محمد",
                           "عبد الله",
                           "نوشین‌زاده",
                           "خامه‌",
                           "שרה",
                           "ג'ון",
                           "דוד בן-גוריון",
                           "สมชาย",
                           "น้ำฝน",
                           "राजेश",
                           "अनिल कुमार",
                           "সুমন",
                           "முருகன்",
                           "ශ්‍රී",
                           "བསྟན་འཛིན",
                           "王小明",
                           "山田太郎",
                           "山﨑",
                           "山田　太郎",
                           "さくら",
                           "タロウ",
                           "佐々木 のぞみ",
                           "マリー・アン",
                           "김민수",
                           "金민수"})
    EXPECT_EQ(NameError(name), "") << name;
}

TEST(NewNames, ThoseThatDeceiveAreRefusedWithAReason) {
  constexpr const char *SIGN = "UI_LABEL_NAMES_HAVE_LETTERS_AND_DIGITS",
                       *ALPHABETS = "UI_LABEL_NAMES_HAVE_ONE_ALPHABET",
                       *ENDS = "UI_LABEL_NAMES_BEGIN_AND_END_WITH_LETTERS", *TAKEN = "UI_ERROR_CHARACTER_NAME_EXISTED";
  const struct {
    const char *name, *why;
  } CASES[] = {{"Rowan: yes", SIGN},  // chat lines would look like Rowan's
               {"Rowan\uFF1A", SIGN},
               {"[Party] Rowan", SIGN},
               {"<b>Ada</b>", SIGN},
               {"Ada\nBen", SIGN},
               {"\u202EadA", SIGN},  // written from right to left
               {"Ada\u00AD", SIGN},  // with an invisible letter
               {"Ad\u200Da", SIGN},
               {"Ada\u3000Ben", SIGN},
               {"Jose\u0301", SIGN},                      // looks the same as "José"
               {"\U0001D5A0\U0001D5BD\U0001D5BA", SIGN},  // letters for formulas
               {"Wi\u217C\u217C", SIGN},                  // Roman numerals for fifty
               {"\xFF\xFE", SIGN},
               {"Ad\u0430", ALPHABETS},  // with a Russian letter
               {"Sir Ad\u0430", ALPHABETS},
               {"R\u03BFwan", ALPHABETS},      // with a Greek letter
               {"Wi\u0627\u0627", ALPHABETS},  // with Arabic letters
               {"Maud-", ENDS},
               {"'Maud", ENDS},
               {"_Maud_", ENDS},
               {"System Announcer", TAKEN},
               {"SYSTEM_ANN0UNCER", TAKEN}};
  for (const auto& each : CASES) EXPECT_EQ(NameError(each.name), each.why) << each.name;
}
