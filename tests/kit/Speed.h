// Tests of speed. A busy machine makes work slower now and then, a fault does each time: so there are several tries.
//
//   EXPECT_TRUE(StaysBelow(0.1, [&] { return SecondsOf([&] { inventory.Sort(); }); }));
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>

#include "engine/base/Clock.h"

// The processor time that this thread needs for it.
template <class Work>
double SecondsOf(const Work& work) {
  const double start = engine::ThreadSeconds();
  work();
  return engine::ThreadSeconds() - start;
}

template <class Measure>
testing::AssertionResult StaysBelow(double limit, const Measure& measure) {
  double least = std::numeric_limits<double>::max();
  for (int tries = 3; tries > 0 && least >= limit; --tries) least = std::min<double>(least, measure());
  if (least < limit) return testing::AssertionSuccess();
  return testing::AssertionFailure() << least << " at best";
}
