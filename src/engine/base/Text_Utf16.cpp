// UTF-8 and UTF-16. Texts come from players and files, so malformed bytes are expected: each broken character counts
// and reads as one U+FFFD, as browsers and other programs show it.
#include "engine/base/Text.h"

namespace engine {
namespace {

constexpr char32_t BROKEN = 0xFFFD;

// Takes the first character off a text that isn't empty.
char32_t TakeCharacter(std::string_view& text) {
  const auto byte = [&text](size_t i) { return i < text.size() ? static_cast<uint8_t>(text[i]) : uint8_t{0}; };
  const uint8_t first = byte(0);
  size_t size = 1;
  char32_t character = BROKEN;
  if (first < 0x80) {
    character = first;
  } else if (first >= 0xC2 && first <= 0xF4) {
    const size_t wanted = first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    // The second byte's range keeps out long forms, surrogates and what lies above U+10FFFF.
    const uint8_t least = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
    const uint8_t most = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
    char32_t bits = first & (0xFF >> (wanted + 1));
    while (size < wanted && byte(size) >= (size == 1 ? least : 0x80) && byte(size) <= (size == 1 ? most : 0xBF))
      bits = bits << 6 | (byte(size++) & 0x3F);
    if (size == wanted) character = bits;
  }
  text.remove_prefix(size);
  return character;
}

size_t UnitsOf(char32_t character) { return character > 0xFFFF ? 2 : 1; }

void AppendUtf8(std::string& out, char32_t c) {
  const auto add = [&out](char32_t byte) { out += static_cast<char>(byte); };
  const auto rest = [&](int shift) { add(0x80 | (c >> shift & 0x3F)); };
  if (c < 0x80) {
    add(c);
  } else if (c < 0x800) {
    add(0xC0 | c >> 6), rest(0);
  } else if (c < 0x10000) {
    add(0xE0 | c >> 12), rest(6), rest(0);
  } else {
    add(0xF0 | c >> 18), rest(12), rest(6), rest(0);
  }
}

}  // namespace

std::u16string ToUtf16(std::string_view text) {
  std::u16string units;
  units.reserve(text.size());
  while (!text.empty()) {
    const char32_t character = TakeCharacter(text);
    if (UnitsOf(character) == 2) {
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
      const char32_t next = i + 1 < units.size() ? units[i + 1] : 0;
      const bool pair = character < 0xDC00 && next >= 0xDC00 && next <= 0xDFFF;
      character = pair ? ((character - 0xD7C0) << 10 | (next & 0x3FF)) : BROKEN;
      i += pair;
    }
    AppendUtf8(text, character);
  }
  return text;
}

size_t Utf16Length(std::string_view text) {
  size_t length = 0;
  while (!text.empty()) length += UnitsOf(TakeCharacter(text));
  return length;
}

std::string TruncateUtf16(std::string_view text, size_t maxUnits) {
  std::string_view rest = text;
  while (!rest.empty()) {
    std::string_view after = rest;
    const size_t units = UnitsOf(TakeCharacter(after));
    if (units > maxUnits) break;
    maxUnits -= units;
    rest = after;
  }
  return std::string(text.substr(0, text.size() - rest.size()));
}

}  // namespace engine
