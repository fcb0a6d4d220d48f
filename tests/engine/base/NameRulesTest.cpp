#include "engine/base/NameRules.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(NameRules, NamesThatLookAlike) {
  const struct {
    const char *known, *other;
    bool lookAlike;
  } CASES[] = {{"Will", "WiII", true},  // capital I's
               {"Isabella", "lsabeIla", true},
               {"KILLER", "KlLLER", true},
               {"will", "WILL", true},
               {"Oscar", "0scar", true},
               {"Max2000", "Max2OOO", true},
               {"Oca", "\u041E\u0441\u0430", true},                       // Russian letters
               {"TOBIKO", "\u03A4\u039F\u0392\u0399\u039A\u039F", true},  // Greek letters
               {"Will", "Wi\u217C\u217C", true},                          // Roman numerals for fifty
               {"Ada", "\uA4EE\uA4D3\uA4EE", true},                       // Lisu letters
               {"Jos\u00E9", "Jose\u0301", true},                         // é as one letter and as two
               {"Dark Ice", "Dark_Ice", true},
               {"O'Brien", "O\u2019Brien", true},
               {"Maud", "Maud\u02BC", true},
               {"Eve", "E\u200Dve", true},
               {"Ivan", "\u0418\u0432\u0430\u043D", false},  // Иван: looks different
               {"Lara", "Iara", false},                      // Iara is a Brazilian name
               {"Lan", "Ian", false},
               {"Elia", "Ella", false},
               {"Jose", "Jos\u00E9", false},
               {"Bob 1", "Bob 2", false}};
  for (const auto& each : CASES) {
    EXPECT_EQ(AreConfusable(each.known, each.other), each.lookAlike) << each.known << ' ' << each.other;
    EXPECT_EQ(AreConfusable(each.other, each.known), each.lookAlike) << each.other << ' ' << each.known;
  }
}
