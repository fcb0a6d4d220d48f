// A benchmark does the same work twice in one run: our way and the plain way, and prints how they compare.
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

// Whether benchmarks only show that they run (bench/run --brief): what is measured is done once, and those that take
// long by themselves do less of it.
bool IsBrief();

// Microseconds one call takes: the fastest of many rounds, because other programs only ever make it slower.
double Measure(const std::function<void()>& work, double seconds = 0.3);
// Two ways in turns, so that a busy moment of the machine hits both.
struct Pair {
  double ours, plain;
};
Pair Measure(const std::function<void()>& ours, const std::function<void()>& plain, double seconds = 0.6);

void Report(const std::string& name, double ours, double plain, const std::string& unit);
inline void Report(const std::string& name, Pair times, const std::string& unit) {
  Report(name, times.ours, times.plain, unit);
}

// Keeps the compiler from leaving work out whose result nobody uses.
template <class T>
void Keep(const T& value) {
  asm volatile("" : : "r,m"(value) : "memory");
}
