// The time outside the game, which goes on while a frame is computed: for work that has only so long.
#pragma once

#include <time.h>

#include <atomic>
#include <chrono>

namespace engine {

inline double Seconds() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// The processor time of this thread: while it waits, or others have the processor, this stands still.
inline double ThreadSeconds() {
  timespec worked;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &worked);
  return static_cast<double>(worked.tv_sec) + static_cast<double>(worked.tv_nsec) * 1e-9;
}

// Simulated processor time for tests: while one lives, limits count only what a test takes here. So the test does the
// same again, however busy the machine is.
class SimulatedWork {
 public:
  SimulatedWork() { ++count_; }
  ~SimulatedWork() { --count_; }
  SimulatedWork(const SimulatedWork&) = delete;
  static void Take(double seconds) { seconds_ = seconds_ + seconds; }

 private:
  friend double WorkedSeconds();
  static inline std::atomic<int> count_ = 0;
  static inline std::atomic<double> seconds_ = 0;
};

// What this thread has worked so far, for limits.
inline double WorkedSeconds() { return SimulatedWork::count_ > 0 ? SimulatedWork::seconds_.load() : ThreadSeconds(); }

}  // namespace engine
