// A curve from a first to a last value over a range of levels: straight with growth 1, steeper towards the end above
// it.
#pragma once

#include "core/Names.h"

namespace Kalvora {

template <class T>
struct GraphCalculator {
  T minValue{}, maxValue{};
  float growth = 0;
};

struct Int32GraphCalculator : GraphCalculator<int32_t> {
  static void Describe(ClassBuilder<Int32GraphCalculator>& curve);
  int32_t Calculate(int16_t currentLevel, int16_t maxLevel) const;
  Int32GraphCalculator operator*(float multiplier) const;
};

struct SingleGraphCalculator : GraphCalculator<float> {
  static void Describe(ClassBuilder<SingleGraphCalculator>& curve);
  float Calculate(int16_t currentLevel, int16_t maxLevel) const;
  SingleGraphCalculator operator*(float multiplier) const;
};

}  // namespace Kalvora
