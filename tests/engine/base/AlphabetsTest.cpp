#include "engine/base/Alphabets.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Alphabets, WhatLooksAlikeIsTheSameInLatinLetters) {
  const auto seen = [](const char* text) { return Respell(text, Alphabet::Latin); };
  EXPECT_EQ(seen("Oca"), seen("\u041E\u0441\u0430"));                       // in Russian letters
  EXPECT_EQ(seen("TOBIKO"), seen("\u03A4\u039F\u0392\u0399\u039A\u039F"));  // in Greek ones
  EXPECT_EQ(seen("Sir Dan 7"), "sir dan 7");
  EXPECT_NE(seen("\u0418\u0432\u0430\u043D"), seen("Ivan"));  // Ivan: nobody takes one for the other
  EXPECT_EQ(Respell("OCA", Alphabet::Cyrillic), "\u043E\u0441\u0430");
}
