/*
 * Decodes, checks and mends UTF-8, with TakeUtf8 as the one judge of what is well formed.
 * ValidUtf8Length asks it wherever a stride of eight ASCII bytes isn't possible. MendUtf8 takes
 * turns between the two: it copies the valid run, then lets TakeUtf8 drop the malformed stretch
 * and writes U+FFFD for it. FoldCase goes through UTF-16 and back.
 */
#include "engine/base/Utf8.h"

#include <clocale>
#include <cstring>
#include <cwctype>

#include "engine/base/Text.h"

namespace engine {

std::optional<char32_t> TakeUtf8(std::string_view& text) {
  // Past the end it gives 0, which continues no character, so a text cut off in the middle of one
  // ends the loop below.
  const auto byte = [&text](size_t i) { return i < text.size() ? static_cast<uint8_t>(text[i]) : uint8_t{0}; };
  const uint8_t first = byte(0);
  if (first < 0x80) {
    text.remove_prefix(1);
    return first;
  }
  // Length 0 marks bytes that can't begin a character; they are taken alone and give none.
  const size_t length = first < 0xC2 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : first < 0xF5 ? 4 : 0;
  // The second byte's range keeps out long forms, surrogates and what lies above U+10FFFF.
  const uint8_t least = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
  const uint8_t most = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
  // Keeps the payload bits of the first byte. E2 82 AC starts with 2, then grows to 0x82 and
  // 0x20AC.
  char32_t character = first & (0xFF >> (length + 1));
  size_t taken = 1;
  while (taken < length && byte(taken) >= (taken == 1 ? least : 0x80) && byte(taken) <= (taken == 1 ? most : 0xBF))
    character = character << 6 | (byte(taken++) & 0x3F);
  // Only the bytes that fitted go: E2 82 41 gives none for the first two and leaves the "A" for
  // the next call.
  text.remove_prefix(taken);
  return taken == length ? std::optional(character) : std::nullopt;
}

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

size_t ValidUtf8Length(std::string_view text) {
  std::string_view rest = text;
  while (!rest.empty()) {
    // Most texts are ASCII: eight characters at a time.
    uint64_t eight = 0;
    while (rest.size() >= sizeof eight) {
      std::memcpy(&eight, rest.data(), sizeof eight);
      // A byte outside ASCII has its top bit set.
      if (eight & 0x8080808080808080u) break;
      rest.remove_prefix(sizeof eight);
    }
    // Remembered because TakeUtf8 moves rest even when it fails, and the valid part ends before
    // that character.
    const size_t left = rest.size();
    if (left > 0 && !TakeUtf8(rest)) return text.size() - left;
  }
  return text.size();
}

std::string MendUtf8(std::string_view text) {
  std::string out;
  out.reserve(text.size());
  for (;;) {
    const size_t valid = ValidUtf8Length(text);
    out += text.substr(0, valid);
    text.remove_prefix(valid);
    if (text.empty()) return out;
    TakeUtf8(text);
    AppendUtf8(out, BROKEN_CHARACTER);
  }
}

std::string FoldCase(std::string_view text) {
  // Made once and kept, so that folding doesn't depend on the locale the process runs in. Only if
  // the system can't provide it does towlower of the current locale step in.
  static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::u16string units = ToUtf16(text);
  // The Greek σ and ς, for example, both become Σ and then σ.
  for (char16_t& unit : units) {  // up first: some letters have two small forms
    const wint_t letter = unit;
    unit = static_cast<char16_t>(letters ? towlower_l(towupper_l(letter, letters), letters) : towlower(letter));
  }
  return FromUtf16(units);
}

}  // namespace engine
