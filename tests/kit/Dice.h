// Random numbers for tests: the same seed draws the same numbers.
#pragma once

#include <cstdlib>

#include "engine/base/Random.h"

// A setting of the test run, from the environment: SEED=3
inline int Setting(const char* name, int otherwise) {
  const char* value = std::getenv(name);
  return value ? std::atoi(value) : otherwise;
}

class Dice {
 public:
  explicit Dice(int32_t seed) : random_(seed) {}
  int Any(int from, int to) { return random_.Next(from, to + 1); }  // both included
  bool OneIn(int count) { return Any(1, count) == 1; }
  template <class List>
  auto AnyOf(const List& list) {
    return list[static_cast<size_t>(Any(0, static_cast<int>(std::size(list)) - 1))];
  }

 private:
  engine::SeededRandom random_;
};
