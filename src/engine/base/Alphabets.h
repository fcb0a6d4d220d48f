// Letters of several alphabets that look alike: a name in Russian ones may read like somebody else's in Latin ones.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class Alphabet { Latin, Cyrillic, Greek };
inline constexpr Alphabet ALPHABETS[] = {Alphabet::Latin, Alphabet::Cyrillic, Alphabet::Greek};

// The same to the eye in the letters of another alphabet, as far as that has them; in small ones. What looks alike is
// the same in Latin ones.
std::string Respell(std::string_view text, Alphabet alphabet);
std::vector<std::string> Lookalikes(std::string_view name);  // itself, and how it is spelled in each alphabet
std::string AsRead(std::string_view name);                   // the same for all that look alike, also by their blanks
bool MixesAlphabets(std::string_view name);                  // within a word: only to look like another

}  // namespace engine
