#include "engine/base/Alphabets.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "engine/base/Utf8.h"

namespace engine {

// Their small or large forms look like the Latin letters below them: Cyrillic, Greek, and those that few write with:
// signs, rare Cyrillic, Armenian, Lisu, Roman numbers.
static constexpr std::u16string_view OTHERS =
    u"\u0430\u0432\u0441\u0435\u043D\u0456\u0458\u043A\u043C\u043E\u0440\u0455\u0442\u0445\u0443"
    u"\u03B1\u03B2\u03B5\u03B7\u03B9\u03BA\u03BC\u03BD\u03BF\u03C1\u03C4\u03C7\u03C5\u03B6"
    u"0\u0185\u01C0\u0261"
    u"\u04BB\u0501\u04CF\u051B\u051D\u0475\u04AF"
    u"\u0585\u0578\u057D\u0570\u0581\u0575\u0566"
    u"\uA4D0\uA4D1\uA4D3\uA4D4\uA4D6\uA4D7\uA4D9\uA4DA\uA4DC\uA4DD"
    u"\uA4DF\uA4E0\uA4E1\uA4E2\uA4E3\uA4E6\uA4E7\uA4EA\uA4EB"
    u"\uA4EC\uA4EE\uA4F0\uA4F2\uA4F3\uA4F4"
    u"\u2170\u2174\u2179\u217C\u217D\u217E\u217F";
static constexpr std::u16string_view AS_LATIN =
    u"abcehijkmopstxyabehikmnoptxyzoblghdlqwvyounhgjqbpdtgkjczfmnlsrvhwxyaeiouivxlcdm";
static_assert(OTHERS.size() == AS_LATIN.size());

constexpr Letters LATIN[] = {{'A', 'Z'}, {'a', 'z'}, {0xC0, 0x24F}};
// Among Latin letters they are there for the eye alone. Thai and Japanese ones aren't: they look like no others.
constexpr Letters NOT_LATIN[] = {{0x250, 0x2AF},    // phonetics
                                 {0x370, 0x7FF},    // Greek, Cyrillic, Armenian, Hebrew, Arabic, N'Ko
                                 {0x13A0, 0x167F},  // Cherokee, Canadian
                                 {0x1D00, 0x1DBF},  // phonetics
                                 {0x1F00, 0x1FFF},  // Greek
                                 {0x2C60, 0x2DFF},  // Coptic, Tifinagh
                                 {0xA4D0, 0xABBF},  // Lisu, rare Latin
                                 {0xD800, 0xD83B},  // what nobody writes any more
                                 {0xFB00, 0xFDFF},  // Hebrew, Arabic
                                 {0xFE70, 0xFEFE}};
// But Azerbaijan and West Africa write with some of the phonetic ones.
constexpr std::u16string_view WRITTEN = u"\u0253\u0254\u0256\u0257\u0259\u025B\u0263\u0272\u028B";
// Nor does anybody notice a dot behind a name, and what is as small.
constexpr Letters UNSEEN[] = {{' ', ' '},       {'_', '_'},       {0x34F, 0x34F},   {0x180B, 0x180F}, {0x200C, 0x200D},
                              {0xFE00, 0xFE0F}, {'\'', '\''},     {',', ','},       {'.', '.'},       {';', ';'},
                              {'`', '`'},       {0xA8, 0xA8},     {0xB4, 0xB4},     {0xB7, 0xB8},     {0x2B9, 0x2FF},
                              {0x2018, 0x201B}, {0x2024, 0x2024}, {0x2027, 0x2027}, {0x2032, 0x2032}, {0x2035, 0x2035},
                              {0x2219, 0x2219}, {0x22C5, 0x22C5}};

std::string AsRead(std::string_view name) {
  std::u16string read;
  for (const char16_t letter : ToUtf16(FoldCase(name))) {
    if (IsOne(letter, UNSEEN)) continue;
    const size_t at = OTHERS.find(letter);
    read += at == OTHERS.npos ? letter : AS_LATIN[at];
  }
  return FromUtf16(read);
}

std::string AsSeen(std::string_view name) {
  constexpr std::u16string_view STROKES = u"Il\u01C0\u0399\u0406\u04C0\u04CF\u2160\u217C\uA4F2";
  const auto isStroke = [&](char16_t letter) { return STROKES.contains(letter); };
  std::string seen;
  for (const std::string& word : Split(Replace(name, "_", " "), ' ')) {
    std::u16string letters = ToUtf16(word);
    std::erase_if(letters, [](char16_t letter) { return IsOne(letter, UNSEEN); });
    const bool hasSmall =
        std::ranges::any_of(letters, [&](char16_t each) { return each >= 'a' && each <= 'z' && !isStroke(each); });
    for (size_t i = 0; i < letters.size(); ++i)
      if (isStroke(letters[i])) letters[i] = hasSmall && i > 0 ? 'l' : 'I';
    seen += FromUtf16(letters);
  }
  return AsRead(seen);
}

bool LookAlike(std::string_view a, std::string_view b) { return AsRead(a) == AsRead(b) || AsSeen(a) == AsSeen(b); }

bool MixesAlphabets(std::string_view name) {
  for (const std::string& word : Split(name, ' ')) {
    std::u16string letters = ToUtf16(word);
    std::erase_if(letters, [](char16_t letter) { return WRITTEN.contains(letter); });
    const auto has = [&](std::span<const Letters> some) {
      return std::ranges::any_of(letters, [&](char16_t letter) { return IsOne(letter, some); });
    };
    if (has(LATIN) && has(NOT_LATIN)) return true;
  }
  return false;
}

}  // namespace engine
