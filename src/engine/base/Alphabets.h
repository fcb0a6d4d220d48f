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

// A capital I and a small l are the same stroke. Each becomes what names have there: capitals begin a word, or are all
// of it.
std::string ReadStrokes(std::string_view name);

std::vector<std::string> Lookalikes(std::string_view name);  // itself, and other names that it can be taken for
bool LookAlike(std::string_view a, std::string_view b);
std::string AsRead(std::string_view name);   // without blanks, in Latin letters
bool MixesAlphabets(std::string_view name);  // within a word: only to look like another

}  // namespace engine
