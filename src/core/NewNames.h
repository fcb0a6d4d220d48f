// How new characters and guilds may be called. Existing names stay as they are.
#pragma once

#include <string_view>

namespace Kalvora {

// The key of the text that tells a player what to change; empty when nothing is wrong. Length, and whether the name is
// taken, are checked elsewhere.
std::string_view NameError(std::string_view name);

}  // namespace Kalvora
