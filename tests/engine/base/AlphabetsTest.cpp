#include "engine/base/Alphabets.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Alphabets, WhatLooksAlikeIsTheSameInLatinLetters) {
  EXPECT_EQ(AsRead("Oca"), AsRead("\u041E\u0441\u0430"));                       // in Russian letters
  EXPECT_EQ(AsRead("TOBIKO"), AsRead("\u03A4\u039F\u0392\u0399\u039A\u039F"));  // in Greek ones
  EXPECT_EQ(AsRead("Sir Dan 7"), "sirdan7");
  EXPECT_NE(AsRead("\u0418\u0432\u0430\u043D"), AsRead("Ivan"));  // Ivan: nobody takes one for the other
}

TEST(Alphabets, NamesThatLookAlike) {
  const struct {
    const char *known, *other;
    bool lookAlike;
  } CASES[] = {{"Will", "WiII", true},  // capital I's
               {"Isabella", "lsabeIla", true},
               {"KILLER", "KlLLER", true},
               {"lilly", "Iilly", true},
               {"will", "WILL", true},
               {"Eve", "E v\u200De", true},
               {"Oscar", "0scar", true},
               {"Will", "Wi\u217C\u217C", true},     // Roman fifties
               {"Ada", "\uA4EE\uA4D3\uA4EE", true},  // of the Lisu
               {"DarkIce", "Darklce", true},
               {"Dark Ice", "Dark_Ice", true},
               {"Max2000", "Max2OOO", true},
               {"\u2764Ada", "\u2764\uFE0FAda", true},  // the same heart
               {"Maud", "Maud.", true},
               {"Maud", "Maud\u2024", true},
               {"OBrien", "O\u2019Brien", true},
               {"Lan", "Ian", false},
               {"Elia", "Ella", false},
               {"Lina", "Iina", false},
               {"Bob 1", "Bob 2", false}};
  for (const auto& each : CASES) {
    EXPECT_EQ(LookAlike(each.known, each.other), each.lookAlike) << each.known << ' ' << each.other;
    EXPECT_EQ(LookAlike(each.other, each.known), each.lookAlike) << each.other << ' ' << each.known;
  }
  EXPECT_EQ(AsSeen("Ian"), AsSeen(".Ian"));  // databases keep only this
  EXPECT_TRUE(MixesAlphabets("Sir Ad\u0430"));
  EXPECT_TRUE(MixesAlphabets("Wi\u0627\u0627"));    // Arabic ones
  EXPECT_FALSE(MixesAlphabets("R\u0259\u015Fad"));  // of Azerbaijan
  EXPECT_FALSE(MixesAlphabets("K\u0254jo"));        // of Ghana
  EXPECT_FALSE(MixesAlphabets("Sir \u0418\u0432\u0430\u043D 7"));
}
