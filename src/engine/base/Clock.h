// The time outside the game, which goes on while a frame is computed: for work that has only so long.
#pragma once

#include <time.h>

#include <chrono>

namespace engine {

inline double Seconds() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// What this thread has worked so far: while it waits, or others have the processor, this stands still.
inline double WorkedSeconds() {
  timespec worked;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &worked);
  return static_cast<double>(worked.tv_sec) + static_cast<double>(worked.tv_nsec) * 1e-9;
}

}  // namespace engine
