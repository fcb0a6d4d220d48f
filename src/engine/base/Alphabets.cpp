#include "engine/base/Alphabets.h"

#include "engine/base/Text.h"
#include "engine/base/Utf8.h"

namespace engine {

// Below each other stand letters whose small or large forms look alike; where an alphabet has none, the Latin one.
static constexpr std::u16string_view LETTERS[] = {
    u"abcehijkmnopstxyz",
    u"\u0430\u0432\u0441\u0435\u043D\u0456\u0458\u043A\u043Cn\u043E\u0440\u0455\u0442\u0445\u0443z",
    u"\u03B1\u03B2c\u03B5\u03B7\u03B9j\u03BA\u03BC\u03BD\u03BF\u03C1s\u03C4\u03C7\u03C5\u03B6"};
static_assert(LETTERS[0].size() == LETTERS[1].size() && LETTERS[0].size() == LETTERS[2].size());

std::string Respell(std::string_view text, Alphabet alphabet) {
  std::u16string letters = ToUtf16(FoldCase(text));
  for (char16_t& letter : letters)
    for (const std::u16string_view from : LETTERS)
      if (const size_t at = from.find(letter); at != from.npos) {
        letter = LETTERS[static_cast<size_t>(alphabet)][at];
        break;
      }
  return FromUtf16(letters);
}

}  // namespace engine
