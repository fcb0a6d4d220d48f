#include "engine/data/Utf8.h"

#include <clocale>
#include <cstdint>
#include <cstring>
#include <cwctype>

#include "engine/base/Text.h"

namespace engine {
namespace {

// Looks at the character that starts the text: the bytes it has, or 0 and in `malformed` the bytes to skip.
size_t CharacterLength(std::string_view text, size_t& malformed) {
  const auto byte = [&](size_t i) { return static_cast<uint8_t>(text[i]); };
  const uint8_t first = byte(0);
  if (first < 0x80) return 1;
  malformed = 1;
  const size_t length = first < 0xC2 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : first < 0xF5 ? 4 : 0;
  if (length == 0 || text.size() < 2) return 0;

  // The second byte's range keeps out long forms, surrogates and what lies above U+10FFFF.
  const uint8_t least = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
  const uint8_t most = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
  if (byte(1) < least || byte(1) > most) return 0;
  for (malformed = 2; malformed < length; ++malformed)
    if (malformed == text.size() || (byte(malformed) & 0xC0) != 0x80) return 0;
  return length;
}

}  // namespace

std::string FoldCase(std::string_view text) {
  static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::u16string units = ToUtf16(text);
  for (char16_t& unit : units) {  // up first: some letters have two small forms
    const wint_t letter = unit;
    unit = static_cast<char16_t>(letters ? towlower_l(towupper_l(letter, letters), letters) : towlower(letter));
  }
  return FromUtf16(units);
}

size_t ValidUtf8Length(std::string_view text) {
  size_t at = 0, malformed = 0;
  while (at < text.size()) {
    // Most texts are ASCII: eight characters at a time.
    uint64_t eight = 0;
    while (text.size() - at >= sizeof eight) {
      std::memcpy(&eight, text.data() + at, sizeof eight);
      if (eight & 0x8080808080808080u) break;
      at += sizeof eight;
    }
    if (at == text.size()) break;
    const size_t length = CharacterLength(text.substr(at), malformed);
    if (length == 0) return at;
    at += length;
  }
  return at;
}

std::string MendUtf8(std::string_view text) {
  std::string out;
  out.reserve(text.size());
  for (;;) {
    const size_t valid = ValidUtf8Length(text);
    out += text.substr(0, valid);
    text.remove_prefix(valid);
    if (text.empty()) return out;
    size_t malformed = 0;
    CharacterLength(text, malformed);
    out += "\uFFFD";
    text.remove_prefix(malformed);
  }
}

void AppendUtf8(std::string& out, char32_t c) {
  if (c < 0x80) {
    out += static_cast<char>(c);
  } else if (c < 0x800) {
    out += static_cast<char>(0xC0 | (c >> 6));
    out += static_cast<char>(0x80 | (c & 0x3F));
  } else if (c < 0x10000) {
    out += static_cast<char>(0xE0 | (c >> 12));
    out += static_cast<char>(0x80 | ((c >> 6) & 0x3F));
    out += static_cast<char>(0x80 | (c & 0x3F));
  } else {
    out += static_cast<char>(0xF0 | (c >> 18));
    out += static_cast<char>(0x80 | ((c >> 12) & 0x3F));
    out += static_cast<char>(0x80 | ((c >> 6) & 0x3F));
    out += static_cast<char>(0x80 | (c & 0x3F));
  }
}

}  // namespace engine
