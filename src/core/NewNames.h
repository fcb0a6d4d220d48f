// How new characters and guilds may be called. Who has a name keeps it.
#pragma once

#include <string_view>

namespace Kalvora {

// The key of the text that tells a player what to change; empty when nothing is wrong. How long it may be, and whether
// it is taken, others say.
std::string_view WhyNotCalled(std::string_view name);

}  // namespace Kalvora
