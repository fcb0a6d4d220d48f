// The time outside the game, which goes on while a frame is computed: for work that has only so long.
#pragma once

#include <chrono>

namespace engine {

inline double Seconds() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

}  // namespace engine
