// Letters of several alphabets that look alike: a name in Russian ones may read like somebody else's in Latin ones.
#pragma once

#include <string>
#include <string_view>

namespace engine {

enum class Alphabet { Latin, Cyrillic, Greek };
inline constexpr Alphabet ALPHABETS[] = {Alphabet::Latin, Alphabet::Cyrillic, Alphabet::Greek};

// The same to the eye in the letters of another alphabet, as far as that has them; in small ones. What looks alike is
// the same in Latin ones.
std::string Respell(std::string_view text, Alphabet alphabet);

}  // namespace engine
