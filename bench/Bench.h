// A benchmark does the same work in our way and in a plain way, in the same run, and prints how they compare.
//
//   static const Benchmark objects("objects", [] {
//     const double ours = Measure([&] { app.Step(0.016); });
//     const double plain = Measure([&] { for (auto& thing : things) thing->Update(); });
//     Report("objects", ours, plain, "µs a frame");
//   });
#pragma once

#include <functional>
#include <string>

struct Benchmark {
  Benchmark(std::string name, std::function<void()> run);
};

// Whether benchmarks only have to show that they run (bench/run --brief). Each measured call is then made once, and
// long benchmarks do less work.
bool IsBrief();

// Microseconds for one call: the fastest of many rounds, since other programs only make it slower.
double Measure(const std::function<void()>& work, double seconds = 0.3);
// Measures two ways in turns, so that a busy moment of the machine affects both.
struct Pair {
  double ours, plain;
};
Pair Measure(const std::function<void()>& ours, const std::function<void()>& plain, double seconds = 0.6);

void Report(const std::string& name, double ours, double plain, const std::string& unit);
inline void Report(const std::string& name, Pair times, const std::string& unit) {
  Report(name, times.ours, times.plain, unit);
}

// Keeps the compiler from removing work whose result isn't used.
template <class T>
void Keep(const T& value) {
  asm volatile("" : : "r,m"(value) : "memory");
}
