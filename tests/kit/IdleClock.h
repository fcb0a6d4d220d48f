// Real time as an idle machine would show it: what this thread computes and sleeps. While other programs have the
// processor it stands still. For tests that wait for sockets, threads or other programs.
//
//   IdleClock clock;
//   while (!isDone() && clock.Seconds() < 10) app.Frame(), clock.Sleep(0.001);
#pragma once

#include <chrono>
#include <thread>

#include "engine/base/Clock.h"

class IdleClock {
 public:
  double Seconds() const { return engine::ThreadSeconds() - start_ + slept_; }
  void Sleep(double seconds) {
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
    slept_ += seconds;
  }

 private:
  double start_ = engine::ThreadSeconds(), slept_ = 0;
};
