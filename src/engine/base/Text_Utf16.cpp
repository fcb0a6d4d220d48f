// UTF-16, in which rules count. Malformed UTF-8 counts as one U+FFFD for each broken character.
#include "engine/base/Text.h"
#include "engine/base/Utf8.h"

namespace engine {

// Moves the text on by at least one byte even when it is malformed, so the loops below come to an
// end. The text must not be empty.
static char32_t Take(std::string_view& text) { return TakeUtf8(text).value_or(BROKEN_CHARACTER); }
static size_t UnitsOf(char32_t character) { return character > 0xFFFF ? 2 : 1; }

std::u16string ToUtf16(std::string_view text) {
  std::u16string units;
  // Enough for any text: no character has more units than it has bytes, and four bytes make at
  // most two units.
  units.reserve(text.size());
  while (!text.empty()) {
    const char32_t character = Take(text);
    if (UnitsOf(character) == 2) {
      // U+1F600 gives 0xD7C0 + 0x7D = 0xD83D, then 0xDC00 | 0x200 = 0xDE00.
      units += static_cast<char16_t>(0xD7C0 + (character >> 10));  // 0xD800 less the 0x10000 that pairs leave out
      units += static_cast<char16_t>(0xDC00 | (character & 0x3FF));
    } else {
      units += static_cast<char16_t>(character);
    }
  }
  return units;
}

std::string FromUtf16(std::u16string_view units) {
  std::string text;
  for (size_t i = 0; i < units.size(); ++i) {
    char32_t character = units[i];
    if (character >= 0xD800 && character <= 0xDFFF) {
      // The 0 past the end is no second half, so a first half at the very end counts as unpaired.
      const char32_t next = i + 1 < units.size() ? units[i + 1] : 0;
      const bool pair = character < 0xDC00 && next >= 0xDC00 && next <= 0xDFFF;
      character = pair ? ((character - 0xD7C0) << 10 | (next & 0x3FF)) : BROKEN_CHARACTER;
      // Skips the second half of a pair. After an unpaired unit the next one is read on its own.
      i += pair;
    }
    AppendUtf8(text, character);
  }
  return text;
}

size_t Utf16Length(std::string_view text) {
  size_t length = 0;
  while (!text.empty()) length += UnitsOf(Take(text));
  return length;
}

std::string TruncateUtf16(std::string_view text, size_t maxUnits) {
  std::string_view rest = text;
  while (!rest.empty()) {
    // Takes from a copy, so that a character that no longer fits stays in rest and is cut off
    // whole. Malformed bytes count as one unit but are kept as they are.
    std::string_view after = rest;
    const size_t units = UnitsOf(Take(after));
    if (units > maxUnits) break;
    maxUnits -= units;
    rest = after;
  }
  return std::string(text.substr(0, text.size() - rest.size()));
}

}  // namespace engine
