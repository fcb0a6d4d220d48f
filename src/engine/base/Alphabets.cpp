#include "engine/base/Alphabets.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "engine/base/Utf8.h"

namespace engine {

// Below each other stand letters whose small or large forms look alike; where an alphabet has none, the Latin one.
static constexpr std::u16string_view LETTERS[] = {
    u"abcehijkmnopstxyz",
    u"\u0430\u0432\u0441\u0435\u043D\u0456\u0458\u043A\u043Cn\u043E\u0440\u0455\u0442\u0445\u0443z",
    u"\u03B1\u03B2c\u03B5\u03B7\u03B9j\u03BA\u03BC\u03BD\u03BF\u03C1s\u03C4\u03C7\u03C5\u03B6"};
static_assert(LETTERS[0].size() == LETTERS[1].size() && LETTERS[0].size() == LETTERS[2].size());

// Few write with these, and they look like the Latin ones below them: signs, Cyrillic, Armenian, Lisu, Roman numbers.
static constexpr std::u16string_view RARE =
    u"0\u01C0\u0261"
    u"\u04BB\u0501\u04CF\u051B\u051D\u0475\u04AF"
    u"\u0585\u0578\u057D\u0570\u0581\u0575\u0566"
    u"\uA4D0\uA4D1\uA4D3\uA4D4\uA4D6\uA4D7\uA4D9\uA4DA\uA4DC\uA4DD"
    u"\uA4DF\uA4E0\uA4E1\uA4E2\uA4E3\uA4E6\uA4E7\uA4EA\uA4EB"
    u"\uA4EC\uA4EE\uA4F0\uA4F2\uA4F3\uA4F4"
    u"\u2170\u2174\u2179\u217C\u217D\u217E\u217F";
static constexpr std::u16string_view AS_LATIN = u"olghdlqwvyounhgjqbpdtgkjczfmnlsrvhwxyaeiouivxlcdm";
static_assert(RARE.size() == AS_LATIN.size());

// In small letters, and common ones.
static std::u16string Simplify(std::string_view text) {
  constexpr char16_t MATHS = 0xD835, FIRST = 0xDC00, COUNT = 13 * 52;  // whole alphabets, one after the other
  std::u16string simple;
  char16_t before = 0;
  for (const char16_t letter : ToUtf16(FoldCase(text))) {
    const size_t at = RARE.find(letter);
    const bool isMaths = before == MATHS && letter >= FIRST && letter < FIRST + COUNT;
    if (isMaths) simple.back() = static_cast<char16_t>('a' + (letter - FIRST) % 26);
    else simple += at == RARE.npos ? letter : AS_LATIN[at];
    before = letter;
  }
  return simple;
}

std::string Respell(std::string_view text, Alphabet alphabet) {
  std::u16string letters = Simplify(text);
  for (char16_t& letter : letters)
    for (const std::u16string_view from : LETTERS)
      if (const size_t at = from.find(letter); at != from.npos) {
        letter = LETTERS[static_cast<size_t>(alphabet)][at];
        break;
      }
  return FromUtf16(letters);
}

std::string ReadStrokes(std::string_view name) {
  constexpr std::u16string_view STROKES = u"Il\u01C0\u0399\u0406\u04C0\u04CF\u2160\u217C\uA4F2";
  const auto isStroke = [&](char16_t letter) { return STROKES.contains(letter); };
  std::string read;
  for (const std::string& word : Split(name, ' ')) {
    std::u16string letters = ToUtf16(word);
    const bool hasSmall =
        std::ranges::any_of(letters, [&](char16_t each) { return each >= 'a' && each <= 'z' && !isStroke(each); });
    for (size_t i = 0; i < letters.size(); ++i)
      if (isStroke(letters[i])) letters[i] = hasSmall && i > 0 ? 'l' : 'I';
    read += (read.empty() ? "" : " ") + FromUtf16(letters);
  }
  return read;
}

std::vector<std::string> Lookalikes(std::string_view name) {
  std::vector<std::string> all{std::string(name), Respell(ReadStrokes(name), Alphabet::Latin)};
  for (const Alphabet alphabet : ALPHABETS) all.push_back(Respell(name, alphabet));
  return all;
}

bool LookAlike(std::string_view a, std::string_view b) {
  return AsRead(a) == AsRead(b) || AsRead(ReadStrokes(a)) == AsRead(ReadStrokes(b));
}

std::string AsRead(std::string_view name) {
  std::string read(name);
  for (const char* unseen : {" ", "\u200C", "\u200D"}) read = Replace(read, unseen, "");
  return Respell(read, Alphabet::Latin);
}

bool MixesAlphabets(std::string_view name) {
  for (const std::string& word : Split(name, ' ')) {
    bool hasLatin = false, hasOther = false;
    for (const char16_t letter : ToUtf16(word)) {
      hasLatin |=
          (letter >= 'A' && letter <= 'Z') || (letter >= 'a' && letter <= 'z') || (letter >= 0xC0 && letter <= 0x24F);
      hasOther |= letter >= 0x370 && letter <= 0x58F;  // Greek, Cyrillic, Armenian
    }
    if (hasLatin && hasOther) return true;
  }
  return false;
}

}  // namespace engine
