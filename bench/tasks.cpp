// 20,000 waiting tasks, against callbacks with the same waits in a heap of timers and a list for the next frame.
#include <algorithm>
#include <functional>
#include <vector>

#include "bench/Bench.h"
#include "engine/object/App.h"

using namespace engine;

namespace {

constexpr int COUNT = 20'000;
constexpr double FRAME = 1.0 / 60;
// As in the game: most wait for some time, for cooldowns, buffs or respawns; some wait for the next frame.
int64_t WaitOf(int i) { return i % 10 == 0 ? 0 : 50 + i * 37 % 950; }

Task<> Wait(int64_t ms, int64_t* turns) {
  for (;;) {
    co_await Delay(ms);
    ++*turns;
  }
}

class Callbacks {
 public:
  void After(double seconds, std::function<void()> function) {
    if (seconds <= 0) return nextFrame_.push_back(std::move(function));
    timers_.push_back({now_ + seconds, std::move(function)});
    std::push_heap(timers_.begin(), timers_.end());
  }
  void Step(double seconds) {
    now_ += seconds;
    auto due = std::exchange(nextFrame_, {});
    while (!timers_.empty() && timers_.front().due <= now_) {
      std::pop_heap(timers_.begin(), timers_.end());
      due.push_back(std::move(timers_.back().function));
      timers_.pop_back();
    }
    for (auto& function : due) function();
  }

 private:
  struct Timer {
    double due;
    std::function<void()> function;
    bool operator<(const Timer& other) const { return due > other.due; }
  };
  std::vector<std::function<void()>> nextFrame_;
  std::vector<Timer> timers_;
  double now_ = 0;
};

struct Waiter {
  Callbacks& loop;
  double seconds;
  int64_t* turns;
  void operator()() const {
    ++*turns;
    loop.After(seconds, *this);
  }
};

const Benchmark tasks("tasks", [] {
  App app;
  Callbacks callbacks;
  int64_t ourTurns = 0, plainTurns = 0;
  for (int i = 0; i < COUNT; ++i) {
    Wait(WaitOf(i), &ourTurns).Forget();
    callbacks.After(static_cast<double>(WaitOf(i)) / 1000,
                    Waiter{callbacks, static_cast<double>(WaitOf(i)) / 1000, &plainTurns});
  }
  // Sixty frames for each call, so that every round contains the same mixture of waits.
  const auto second = [](auto& loop) {
    for (int i = 0; i < 60; ++i) loop.Step(FRAME);
  };
  const Pair times = Measure([&] { second(app); }, [&] { second(callbacks); }, 3);
  Report("tasks", times.ours / 60, times.plain / 60, "µs a frame");
});

}  // namespace
