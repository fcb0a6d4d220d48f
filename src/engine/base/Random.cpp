#include "engine/base/Random.h"

#include <sodium.h>

#include <array>
#include <bit>
#include <cassert>
#include <cstdlib>

#include "engine/base/Log.h"

namespace engine {

// ---------------------------------------------------------------- Random: xoroshiro128++

Random::Random(uint64_t seed) {
  for (uint64_t& word : state_) {  // SplitMix64: near seeds give unlike states, and never two zeros
    uint64_t bits = seed += 0x9E3779B97F4A7C15;
    bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9;
    bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EB;
    word = bits ^ (bits >> 31);
  }
}

uint64_t Random::NextBits() {
  const uint64_t a = state_[0], b = state_[1] ^ a;
  const uint64_t bits = std::rotl(a + state_[1], 17) + a;
  state_[0] = std::rotl(a, 49) ^ b ^ (b << 21);
  state_[1] = std::rotl(b, 28);
  return bits;
}

float Random::Value() { return static_cast<float>(NextBits() >> 40) / 16777215.0f; }

float Random::Range(float min, float max) { return std::lerp(min, max, Value()); }  // lerp never leaves the range

int32_t Random::Range(int32_t min, int32_t max) {
  if (min >= max) return min;
  const auto width = static_cast<uint64_t>(int64_t{max} - min);
  return static_cast<int32_t>(min + static_cast<int64_t>((NextBits() >> 32) * width >> 32));
}

Vector2 Random::InsideUnitCircle() {
  while (true) {  // points of the square around it, until one lies inside: about 1.3 tries
    const Vector2 point{Range(-1.0f, 1.0f), Range(-1.0f, 1.0f)};
    if (point.SqrMagnitude() <= 1) return point;
  }
}

// ---------------------------------------------------------------- SeededRandom

namespace {

constexpr int32_t M = 2147483647;

// Large seeds overflow on the way; every peer must wrap around alike.
int32_t WrapAdd(int32_t a, int32_t b) {
  return static_cast<int32_t>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b));
}
int32_t WrapSubtract(int32_t a, int32_t b) {
  return static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
}

}  // namespace

SeededRandom::SeededRandom(int32_t seed) {
  const int32_t size = seed == INT32_MIN ? M : std::abs(seed);
  int32_t last = WrapSubtract(161803398, size), next = 1;
  state_[0] = 0;
  state_[55] = last;
  for (int i = 1; i < 55; ++i) {
    const int at = 21 * i % 55;
    state_[at] = next;
    next = WrapSubtract(last, next);
    if (next < 0) next = WrapAdd(next, M);
    last = state_[at];
  }
  for (int pass = 0; pass < 4; ++pass)
    for (int i = 1; i < 56; ++i) {
      state_[i] = WrapSubtract(state_[i], state_[1 + (i + 30) % 55]);
      if (state_[i] < 0) state_[i] = WrapAdd(state_[i], M);
    }
}

int32_t SeededRandom::NextRaw() {
  if (++next_ == 56) next_ = 1;
  if (++nextPast_ == 56) nextPast_ = 1;
  int32_t drawn = WrapSubtract(state_[next_], state_[nextPast_]);
  if (drawn == M) --drawn;
  if (drawn < 0) drawn = WrapAdd(drawn, M);
  return state_[next_] = drawn;
}

double SeededRandom::NextFraction() { return NextRaw() * (1.0 / M); }

int32_t SeededRandom::Next(int32_t min, int32_t max) {
  if (min > max) return min;
  const int64_t range = int64_t{max} - min;
  if (range <= M) return min + static_cast<int32_t>(NextFraction() * static_cast<double>(range));
  // One draw has too few values for a range this wide; a second one gives the sign.
  double drawn = NextRaw();
  if (NextRaw() % 2 == 0) drawn = -drawn;
  const double fraction = (drawn + 2147483646.0) / 4294967293.0;
  return static_cast<int32_t>(min + static_cast<int64_t>(fraction * static_cast<double>(range)));
}

// ---------------------------------------------------------------- secrets

namespace {

void NeedSodium() {
  static const bool ready = sodium_init() >= 0;
  if (ready) return;
  Log(LogLevel::Critical, "Random", "this machine has no secure source of random numbers");
  std::abort();
}

}  // namespace

float SmoothNoise(float x, float y, int32_t seed) {
  const auto at = [&](int32_t column, int32_t row) {
    uint32_t bits = static_cast<uint32_t>(column) * 0x9e3779b1u ^ static_cast<uint32_t>(row) * 0x85ebca77u ^
                    static_cast<uint32_t>(seed) * 0xc2b2ae3du;
    bits = (bits ^ bits >> 15) * 0x2c1b3c6du;
    bits = (bits ^ bits >> 12) * 0x297a2d39u;
    return static_cast<float>((bits ^ bits >> 15) >> 8) / static_cast<float>(1 << 24);
  };
  const auto ease = [](float t) { return t * t * (3 - 2 * t); };
  const int32_t column = FloorToInt(x), row = FloorToInt(y);
  const float u = ease(x - static_cast<float>(column)), v = ease(y - static_cast<float>(row));
  return Lerp(Lerp(at(column, row), at(column + 1, row), u), Lerp(at(column, row + 1), at(column + 1, row + 1), u), v);
}

std::string SecureText(int length, std::string_view alphabet) {
  assert(!alphabet.empty() && alphabet.size() <= 256);
  NeedSodium();
  std::string text;
  std::array<uint8_t, 32> bytes;  // the system is asked for many letters at once: each question costs a microsecond
  const size_t fair = 256 - 256 % alphabet.size();  // higher bytes would favour the first letters
  for (size_t left = 0; static_cast<int>(text.size()) < length;) {
    if (left == 0) randombytes_buf(bytes.data(), left = bytes.size());
    if (const uint8_t byte = bytes[--left]; byte < fair) text += alphabet[byte % alphabet.size()];
  }
  return text;
}

uint64_t SecureBits() {
  NeedSodium();
  uint64_t bits;
  randombytes_buf(&bits, sizeof bits);
  return bits;
}

}  // namespace engine
