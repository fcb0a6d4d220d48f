// How long ago something was, in words: "3 hours ago".
#pragma once

#include <cstdint>
#include <string>

namespace Kalvora {

std::string TimeSince(int64_t unixSeconds);

}  // namespace Kalvora
