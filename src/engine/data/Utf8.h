// Texts from outside: are their bytes UTF-8 at all?
#pragma once

#include <string>
#include <string_view>

namespace engine {

// How many bytes from the start are well-formed: the whole size when all is well.
size_t ValidUtf8Length(std::string_view text);

// The text with each malformed stretch replaced by U+FFFD. Costs a copy when there is none.
std::string MendUtf8(std::string_view text);

// Texts that differ only in the case of their letters, of whatever alphabet, become the same.
std::string FoldCase(std::string_view text);

void AppendUtf8(std::string& out, char32_t character);

}  // namespace engine
