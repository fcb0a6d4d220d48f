// The time outside the game, which goes on while a frame is computed: for work that has only so long.
#pragma once

#include <time.h>

#include <atomic>
#include <chrono>

namespace engine {

// While these stand, work has all the time it needs: so a test does the same again, however busy the machine is.
inline std::atomic<bool> clocksStand = false;

inline double Seconds() {
  if (clocksStand) return 0;
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// The processor time of this thread: while it waits, or others have the processor, this stands still.
inline double ThreadSeconds() {
  timespec worked;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &worked);
  return static_cast<double>(worked.tv_sec) + static_cast<double>(worked.tv_nsec) * 1e-9;
}

// What this thread has worked so far, for limits.
inline double WorkedSeconds() { return clocksStand ? 0 : ThreadSeconds(); }

}  // namespace engine
