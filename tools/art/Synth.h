// Sound from numbers: small instruments, filters, a room that echoes, and the writer of OGG files.
#pragma once
#include <cmath>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace art {
constexpr float RATE = 44100, TAU = 6.2831853f;

// One channel of samples; adding beyond its end makes it longer.
class Track {
 public:
  std::vector<float> samples;

  Track() = default;
  explicit Track(float seconds) : samples(size_t(seconds * RATE)) {}
  float Seconds() const { return float(samples.size()) / RATE; }
  // Adds `sound(seconds since its start)` from `at` on, for `length` seconds.
  Track& Add(float at, float length, const std::function<float(float)>& sound);
  Track& Add(float at, const Track& other, float gain = 1);
  Track& Filter(const std::function<float(float)>& change);  // sample by sample, in order
  Track& Loud(float peak);                                   // as loud as this at its loudest
  Track& Fade(float in, float out);
  Track& Loop(float overlap);  // its end flows into its beginning
};

// Keeps or takes away what is above, around or below a pitch. The pitch may change with each sample.
class Band {
 public:
  float low = 0, mid = 0, high = 0;
  void Run(float in, float pitch, float sharp = 0.7f);  // sharp: from 0.5 (wide) to 20 (rings)
 private:
  float a = 0, b = 0;
};
class Hiss {  // white noise, the same in every run
 public:
  explicit Hiss(unsigned seed) : state(seed * 2654435761u + 12345u) {}
  float operator()() { return float(int(state = state * 1664525u + 1013904223u)) / 2147483648.f; }
  float Part() { return (*this)() * 0.5f + 0.5f; }  // 0..1
 private:
  unsigned state;
};

float Sine(float phase);             // phase in turns
float Saw(float phase, float step);  // without the harshness of a plain one; step: turns per sample
inline float Fall(float t, float half) { return std::exp2(-t / half); }  // halves every `half` seconds
inline float Rise(float t, float length) { return t < length ? t / length : 1.f; }
inline float Swell(float t, float length) { return t < 0 || t > length ? 0 : std::sin(3.1415927f * t / length); }
float Pitch(int note);                                               // 69 is A at 440 Hz
Track Pluck(float pitch, float seconds, float soft, unsigned seed);  // a string: soft 0 (bright) to 1 (dull)
Track Bell(float pitch, float seconds, float bright = 1);
Track Knock(float pitch, float seconds, std::initializer_list<float> modes, float noise,
            unsigned seed);  // a struck solid body

Track Room(const Track& dry, float size, float wet, float tail, float shift = 0);  // size 0..1
// What a sound looks like: its loudness below, its pitches (50 Hz to 12 kHz) over time above.
class Picture;
Picture Portrait(const Track& track, int width, int height);
void WriteOgg(const std::filesystem::path& file, const Track& left, const Track* right, float quality);
}  // namespace art
