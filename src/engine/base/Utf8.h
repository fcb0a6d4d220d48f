// UTF-8. Texts come from players and files, so malformed bytes are expected: each stretch of them that might have been
// one character counts and reads as one U+FFFD, as browsers and other programs show it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

constexpr char32_t BROKEN_CHARACTER = 0xFFFD;

// Takes the first character off a text that isn't empty; none where its bytes are malformed.
std::optional<char32_t> TakeUtf8(std::string_view& text);
void AppendUtf8(std::string& out, char32_t character);

// Whether a byte belongs to the character before it.
constexpr bool IsInsideCharacter(char byte) { return (static_cast<uint8_t>(byte) & 0xC0) == 0x80; }

// How many bytes from the start are well-formed: the whole size when all is well.
size_t ValidUtf8Length(std::string_view text);

// The text with each malformed stretch replaced by U+FFFD. Costs a copy when there is none.
std::string MendUtf8(std::string_view text);

// Texts that differ only in the case of their letters, of whatever alphabet, become the same.
std::string FoldCase(std::string_view text);

}  // namespace engine
