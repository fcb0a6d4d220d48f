#include "engine/base/Text.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace engine {
namespace {

TEST(Text, FormatsNumbersForReaders) {
  constexpr double INF = std::numeric_limits<double>::infinity();
  const struct {
    FormatArg value;
    const char *format, *text;
  } cases[] = {
      {0, "N0", "0"},
      {999, "N0", "999"},
      {1000, "N0", "1,000"},
      {-1234567, "N0", "-1,234,567"},
      {1234, "N2", "1,234.00"},
      {INT64_MIN, "N0", "-9,223,372,036,854,775,808"},
      {UINT64_MAX, "", "18446744073709551615"},
      {5, "D2", "05"},
      {-5, "D2", "-05"},
      {123, "D2", "123"},
      {1234, "F1", "1234.0"},
      // halves are rounded away from zero, by the digits that are shown
      {2.5, "N0", "3"},
      {-2.5, "N0", "-3"},
      {0.5, "N0", "1"},
      {0.125, "N2", "0.13"},
      {1.005, "N2", "1.01"},
      {2.675f, "N2", "2.68"},
      {0.05, "N1", "0.1"},
      {0.04, "N1", "0.0"},
      {0.0049, "N2", "0.00"},
      {0.006, "N2", "0.01"},
      {999.95, "N1", "1,000.0"},
      {999999.5, "N0", "1,000,000"},
      {9.99, "F1", "10.0"},
      {1234.5, "F2", "1234.50"},
      {-0.4, "N0", "0"},
      {-0.0, "N1", "0.0"},
      {-0.0, "", "0"},
      {std::nan(""), "N0", "NaN"},
      {INF, "N2", "Infinity"},
      {-INF, "", "-Infinity"},
      // the shortest form
      {0.1f, "", "0.1"},
      {0.1, "", "0.1"},
      {100000.0, "", "100000"},
      {16777216.0f, "", "16777216"},
      {1.5e-3, "", "0.0015"},
      {1e20, "", "1e+20"},
      {1e-9, "", "1e-09"},
      {1.5, "X?", "1.5"},
      {1.5, "D2", "1.5"},
      {7, "N", "7"},
  };
  for (const auto& [value, format, text] : cases) {
    std::string out;
    value.AppendTo(out, format);
    EXPECT_EQ(out, text) << format;
  }
  EXPECT_EQ(FormatNumber(uint8_t{7}, "D3"), "007");
  EXPECT_EQ(FormatNumber(1e300, "N0").size(), 301u + 100u);
}

TEST(Text, FillsPlaceholders) {
  EXPECT_EQ(Format("{1} of {0:N0}, {1:D2}", 12000, 7), "7 of 12,000, 07");
  EXPECT_EQ(Format("{0}{0}", "ab"), "abab");
  EXPECT_EQ(Format("{0} {1}", std::string("{1}"), true), "{1} true");  // filled-in texts aren't formatted again
  const char* const staying[] = {"{5}", "{", "}", "{}", "{x}", "{-1}", "{0,5}", "{0", "{99999999999}", "{:N0}"};
  for (const char* text : staying) EXPECT_EQ(Format(text, 1), text);
  EXPECT_EQ(Format("{{0}} {{{0}}}", 1), "{0} {1}");
  EXPECT_EQ(Format("{0 {0}", 1), "{0 1");
  EXPECT_EQ(Format("no arguments {0}"), "no arguments {0}");
}

TEST(Text, ReadsNumbersAndRefusesTheRest) {
  EXPECT_EQ(ParseNumber<int32_t>(" -1,234,567\n"), -1234567);
  EXPECT_EQ(ParseNumber<int32_t>("+5"), 5);
  EXPECT_EQ(ParseNumber<int32_t>("2147483647"), 2147483647);
  EXPECT_EQ(ParseNumber<int8_t>("-128"), -128);
  EXPECT_EQ(ParseNumber<uint64_t>("18446744073709551615"), UINT64_MAX);
  EXPECT_EQ(ParseNumber<float>("0.1"), 0.1f);
  EXPECT_EQ(ParseNumber<double>("-1,000.5e1"), -10005.0);
  EXPECT_EQ(ParseNumber<float>("1e-60"), 0.0f);
  for (const char* text :
       {"", " ", "-", "+", "+-5", "--5", "5.5", "5x", "1 2", ",1", "1,", "1,,2", "0x10", "2147483648"})
    EXPECT_EQ(ParseNumber<int32_t>(text), std::nullopt) << text;
  for (const char* text : {"", ".", "nan", "inf", "-Infinity", "1e400", "1.0,0", "1,.5", "1.5.2", "1e", "1e1,0"})
    EXPECT_EQ(ParseNumber<double>(text), std::nullopt) << text;
  EXPECT_EQ(ParseNumber<float>("1e39"), std::nullopt);
  EXPECT_EQ(ParseNumber<uint8_t>("-1"), std::nullopt);
  EXPECT_EQ(ParseNumber<uint8_t>("256"), std::nullopt);
}

TEST(Text, CountsAndCutsInUtf16Units) {
  const std::string sword = "\U0001F5E1";  // two units, four bytes
  const struct {
    std::string text;
    std::u16string units;
  } cases[] = {
      {"aé€", u"aé€"},
      {sword, u"\U0001F5E1"},
      {std::string("a\0b", 3), std::u16string(u"a\0b", 3)},
      {"\U0010FFFF", u"\U0010FFFF"},
  };
  for (const auto& [text, units] : cases) {
    EXPECT_EQ(ToUtf16(text), units);
    EXPECT_EQ(FromUtf16(units), text);
    EXPECT_EQ(Utf16Length(text), units.size());
  }
  EXPECT_EQ(TruncateUtf16("ab" + sword + "c", 3), "ab");
  EXPECT_EQ(TruncateUtf16("ab" + sword + "c", 4), "ab" + sword);
  EXPECT_EQ(TruncateUtf16("ab", 9), "ab");
}

TEST(Text, ReplacesMalformedCharacters) {
  const struct {
    std::string text;
    std::u16string units;
  } cases[] = {
      {"a\x80"
       "b",
       u"a\uFFFDb"},            // a lone continuation byte
      {"\xE2\x82", u"\uFFFD"},  // cut at the end: one replacement
      {"\xF0\x9F\x97x", u"\uFFFDx"},
      {"\xC0\xAF", u"\uFFFD\uFFFD"},                      // an overlong '/'
      {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"},            // a surrogate
      {"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"},  // beyond the last character
      {"\xFF", u"\uFFFD"},
  };
  for (const auto& [text, units] : cases) {
    EXPECT_EQ(ToUtf16(text), units);
    EXPECT_EQ(Utf16Length(text), units.size());
  }
  EXPECT_EQ(FromUtf16(std::u16string{u'a', 0xD83D, u'b', 0xDE00, 0xD83D}), "a\uFFFDb\uFFFD\uFFFD");
}

TEST(Text, Md5) {
  EXPECT_EQ(Md5(""), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(Md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
}

TEST(Text, JoinsCutsAndReplaces) {
  EXPECT_EQ(Str("slot ", 3, ' ', true, " ", 0.1f, " ", uint8_t{200}, std::string("!")), "slot 3 true 0.1 200!");
  EXPECT_EQ(Split("a,,b,", ','), (std::vector<std::string>{"a", "", "b", ""}));
  EXPECT_EQ(Split("", ','), std::vector<std::string>{""});
  EXPECT_EQ(Trim(" \t a b \r\n"), "a b");
  EXPECT_EQ(Trim("  "), "");
  EXPECT_EQ(Replace("aaa", "a", "aa"), "aaaaaa");
  EXPECT_EQ(Replace("aba", "", "x"), "aba");
  EXPECT_EQ(ToLower("ÄBC"), "Äbc");
}

}  // namespace
}  // namespace engine
