// Random numbers, of three kinds: Random for local decisions, SeededRandom for results that every peer must reproduce
// from a seed, and SecureText for ids and secrets that can't be guessed.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/base/Math.h"

namespace engine {

// The engine's random source; each App has one. Not reproducible between versions of the game.
class Random {
 public:
  explicit Random(uint64_t seed);
  float Value();                            // 0..1, both included
  float Range(float min, float max);        // both ends included
  int32_t Range(int32_t min, int32_t max);  // max excluded; equal ends give that value
  Vector2 InsideUnitCircle();
  uint64_t NextBits();

 private:
  uint64_t state_[2];
};

// Knuth's subtractive generator. Seeds are stored in items and travel in messages: its draws never change.
class SeededRandom {
 public:
  explicit SeededRandom(int32_t seed);
  int32_t NextRaw();                       // 0 .. 2147483646
  double NextFraction();                   // 0 included, 1 excluded
  int32_t Next(int32_t min, int32_t max);  // max excluded; equal ends give that value, min above max gives min

 private:
  int32_t state_[56];  // [0] is never used
  int next_ = 0, nextPast_ = 21;
};

// Chance that hangs together, for hills and meadows: 0..1 at each whole point, smoothly blended in between. The same
// everywhere.
float SmoothNoise(float x, float y, int32_t seed);

// Each character drawn uniformly from the alphabet by a cryptographically strong source.
std::string SecureText(int length, std::string_view alphabet);
uint64_t SecureBits();

}  // namespace engine
