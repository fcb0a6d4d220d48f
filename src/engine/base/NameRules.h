// How people may be called, in all languages, and which names look alike. ICU knows that, and newer versions of it know
// more: so neither answer is ever kept on a disk.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

enum class NameFault : uint8_t {
  None,
  Sign,       // something in it is no letter or digit, and doesn't stand between them in names either
  Alphabets,  // its letters come from several: one may be there only to look like another
  Ends        // it begins or ends with something else than a letter or digit
};
NameFault FindNameFault(std::string_view name);

std::string ConfusableSkeleton(std::string_view name);  // "Will" and "WiII" have the same, "Will" and "WILL" may not
bool AreConfusable(std::string_view a, std::string_view b);  // or are the same but for small and capital letters

}  // namespace engine
