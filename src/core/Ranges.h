// The numbers designers give where a value varies: a range to draw from, and a value that grows with a level. Level 1
// gives the base. Single precision throughout, and a fraction is cut off, never rounded, so that every peer gets the
// same number.
#pragma once

#include "core/Names.h"

namespace Kalvora {

struct MinMaxFloat {
  float min = 0, max = 0;
  static void Describe(ClassBuilder<MinMaxFloat>& range);

  constexpr bool operator==(const MinMaxFloat&) const = default;
  float Random(int32_t seed) const;  // the same on every peer
  float Random() const;              // this machine's own luck; both ends included
};
constexpr MinMaxFloat operator+(MinMaxFloat a, MinMaxFloat b) { return {a.min + b.min, a.max + b.max}; }
constexpr MinMaxFloat operator-(MinMaxFloat a, MinMaxFloat b) { return {a.min - b.min, a.max - b.max}; }
constexpr MinMaxFloat operator+(MinMaxFloat a, float b) { return {a.min + b, a.max + b}; }
constexpr MinMaxFloat operator-(MinMaxFloat a, float b) { return {a.min - b, a.max - b}; }
constexpr MinMaxFloat operator*(MinMaxFloat a, float f) { return {a.min * f, a.max * f}; }
constexpr MinMaxFloat operator/(MinMaxFloat a, float f) { return {a.min / f, a.max / f}; }
constexpr MinMaxFloat& operator+=(MinMaxFloat& a, MinMaxFloat b) { return a = a + b; }

struct MinMaxInt {
  int32_t min = 0, max = 0;
  static void Describe(ClassBuilder<MinMaxInt>& range);

  constexpr bool operator==(const MinMaxInt&) const = default;
  int32_t Random(int32_t seed) const;  // max excluded, here and below
  int32_t Random() const;
};
constexpr MinMaxInt operator+(MinMaxInt a, MinMaxInt b) {
  return {engine::SaturateTo<int32_t>(int64_t{a.min} + b.min), engine::SaturateTo<int32_t>(int64_t{a.max} + b.max)};
}
constexpr MinMaxInt operator-(MinMaxInt a, MinMaxInt b) {
  return {engine::SaturateTo<int32_t>(int64_t{a.min} - b.min), engine::SaturateTo<int32_t>(int64_t{a.max} - b.max)};
}
constexpr MinMaxInt operator+(MinMaxInt a, int32_t b) { return a + MinMaxInt{b, b}; }
constexpr MinMaxInt operator-(MinMaxInt a, int32_t b) { return a - MinMaxInt{b, b}; }
constexpr MinMaxInt operator*(MinMaxInt a, float f) {
  return {engine::ToInt(static_cast<float>(a.min) * f), engine::ToInt(static_cast<float>(a.max) * f)};
}
constexpr MinMaxInt operator/(MinMaxInt a, int32_t by) {  // by 0 gives nothing rather than end the program
  return by == 0 ? MinMaxInt{}
                 : MinMaxInt{static_cast<int32_t>(int64_t{a.min} / by), static_cast<int32_t>(int64_t{a.max} / by)};
}

// ---------------------------------------------------------------- by level

struct IncrementalFloat {
  float baseAmount = 0;
  float amountIncreaseEachLevel = 0;
  static void Describe(ClassBuilder<IncrementalFloat>& amount);
  constexpr float GetAmount(int16_t level) const {
    return baseAmount + amountIncreaseEachLevel * static_cast<float>(level - 1);
  }
};

struct IncrementalInt {
  int32_t baseAmount = 0;
  float amountIncreaseEachLevel = 0;
  static void Describe(ClassBuilder<IncrementalInt>& amount);
  constexpr int32_t GetAmount(int16_t level) const {
    return engine::SaturateTo<int32_t>(int64_t{baseAmount} +
                                       engine::ToInt(amountIncreaseEachLevel * static_cast<float>(level - 1)));
  }
};

struct IncrementalShort {
  int16_t baseAmount = 0;
  float amountIncreaseEachLevel = 0;
  static void Describe(ClassBuilder<IncrementalShort>& amount);
  constexpr int16_t GetAmount(int16_t level) const {
    return engine::SaturateTo<int16_t>(int64_t{baseAmount} +
                                       engine::ToInt(amountIncreaseEachLevel * static_cast<float>(level - 1)));
  }
};

struct IncrementalMinMaxFloat {
  MinMaxFloat baseAmount;
  MinMaxFloat amountIncreaseEachLevel;
  static void Describe(ClassBuilder<IncrementalMinMaxFloat>& amount);
  constexpr MinMaxFloat GetAmount(int16_t level) const {
    return baseAmount + amountIncreaseEachLevel * static_cast<float>(level - 1);
  }
};

struct IncrementalMinMaxInt {
  MinMaxInt baseAmount;
  MinMaxInt amountIncreaseEachLevel;
  static void Describe(ClassBuilder<IncrementalMinMaxInt>& amount);
  constexpr MinMaxInt GetAmount(int16_t level) const {
    return baseAmount + amountIncreaseEachLevel * static_cast<float>(level - 1);
  }
};

}  // namespace Kalvora
