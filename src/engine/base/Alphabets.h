// Letters of several alphabets that look alike: a name in Russian ones may read like somebody else's in Latin ones.
#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

namespace engine {

struct Letters {  // or halves of those beyond the first 65,536
  char16_t first, last;
};
inline bool IsOne(char16_t letter, std::span<const Letters> all) {
  return std::ranges::any_of(all, [&](const Letters& each) { return each.first <= letter && letter <= each.last; });
}

std::string AsRead(std::string_view name);  // in small Latin letters, as far as they look alike, without blanks and "_"
// The same for "DarkIce" and "Darklce": a capital I and a small l are one stroke. Each becomes what names have there;
// capitals begin a word, or are all of it.
std::string AsSeen(std::string_view name);
bool LookAlike(std::string_view a, std::string_view b);
bool MixesAlphabets(std::string_view name);  // within a word: only to look like another

}  // namespace engine
