#include "bench/Bench.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <vector>

namespace {

bool isBrief = false;

struct Entry {
  std::string name;
  std::function<void()> run;
};
std::vector<Entry>& Entries() {
  static std::vector<Entry> entries;
  return entries;
}

double Microseconds() {
  return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// How many calls take long enough to be measured well.
int CallsPerRound(const std::function<void()>& work) {
  if (IsBrief()) return 1;
  int calls = 1;
  for (;; calls *= 4) {
    const double start = Microseconds();
    for (int i = 0; i < calls; ++i) work();
    if (Microseconds() - start > 1000) return calls;
  }
}

double Round(const std::function<void()>& work, int calls) {
  const double start = Microseconds();
  for (int i = 0; i < calls; ++i) work();
  return (Microseconds() - start) / calls;
}

}  // namespace

bool IsBrief() { return isBrief; }

Benchmark::Benchmark(std::string name, std::function<void()> run) {
  Entries().push_back({std::move(name), std::move(run)});
}

double Measure(const std::function<void()>& work, double seconds) {
  const int calls = CallsPerRound(work);
  double best = Round(work, calls);
  for (const double end = Microseconds() + seconds * 1e6; !IsBrief() && Microseconds() < end;)
    best = std::min(best, Round(work, calls));
  return best;
}

Pair Measure(const std::function<void()>& ours, const std::function<void()>& plain, double seconds) {
  const int oursCalls = CallsPerRound(ours), plainCalls = CallsPerRound(plain);
  Pair best{Round(ours, oursCalls), Round(plain, plainCalls)};
  for (const double end = Microseconds() + seconds * 1e6; !IsBrief() && Microseconds() < end;) {
    best.ours = std::min(best.ours, Round(ours, oursCalls));
    best.plain = std::min(best.plain, Round(plain, plainCalls));
  }
  return best;
}

void Report(const std::string& name, double ours, double plain, const std::string& unit) {
  std::printf("%s: ours %.4g %s, plain %.4g %s, ratio %.2f\n", name.c_str(), ours, unit.c_str(), plain, unit.c_str(),
              ours / plain);
  std::fflush(stdout);
}

int main(int argc, char** argv) {
  if (argc > 1 && std::strcmp(argv[1], "--brief") == 0) isBrief = true, --argc, ++argv;
  std::sort(Entries().begin(), Entries().end(), [](const Entry& a, const Entry& b) { return a.name < b.name; });
  int ran = 0;
  bool hasFailed = false;
  for (const Entry& entry : Entries()) {
    const bool wanted =
        argc < 2 || std::any_of(argv + 1, argv + argc, [&](const char* name) { return entry.name == name; });
    if (!wanted) continue;
    ++ran;
    try {
      entry.run();
    } catch (const std::exception& error) {
      std::fprintf(stderr, "%s: %s\n", entry.name.c_str(), error.what());
      hasFailed = true;
    }
  }
  if (ran) return hasFailed ? 1 : 0;
  std::fprintf(stderr, "There is no such benchmark. There are:");
  for (const Entry& entry : Entries()) std::fprintf(stderr, " %s", entry.name.c_str());
  std::fprintf(stderr, "\n");
  return 1;
}
