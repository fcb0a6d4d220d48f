/*
 * Draws a sound as a picture: how strong each pitch is over time in the upper three quarters, with
 * the waveform below. Each column stands for an equal slice of the samples and is finished on its
 * own, first the wave, then the pitches.
 */
#include <algorithm>

#include "Picture.h"
#include "Synth.h"

namespace art {
Picture Portrait(const Track& track, int width, int height) {
  Picture p(width, height, Rgb(0x14121C));
  const int wave = height / 4, bands = height - wave;
  const size_t n = track.samples.size();
  for (int x = 0; x < width; x++) {
    const size_t from = n * size_t(x) / size_t(width), to = std::max(from + 1, n * size_t(x + 1) / size_t(width));
    float low = 0, high = 0;
    for (size_t i = from; i < to; i++) low = std::min(low, track.samples[i]), high = std::max(high, track.samples[i]);
    for (int y = 0; y < wave; y++) {
      const float v = 1 - 2 * (float(y) + 0.5f) / float(wave);
      if (v >= low - 0.03f && v <= high + 0.03f)
        p.At(x, bands + y) = high > 0.99f || low < -0.99f ? Rgb(0xFF4040) : Rgb(0x7FD69A);
    }
    for (int y = 0; y < bands; y++) {
      // Pitch falls by equal ratios, from nearly 12000 at the top to about 50 at the bottom; the
      // middle is 50 * sqrt(240), about 775.
      const float pitch = 50 * std::pow(240.f, 1 - (float(y) + 0.5f) / float(bands)),
                  turn = 2 * std::cos(TAU * pitch / RATE);
      const int size = int(std::clamp(RATE * 8 / pitch, 256.f, 4096.f));
      float a = 0, b = 0;
      for (int i = 0; i < size; i++) {
        const long at = long(from) + i - size / 2;
        const float in = at < 0 || at >= long(n)
                             ? 0
                             : track.samples[size_t(at)] * (0.5f - 0.5f * std::cos(TAU * float(i) / float(size)));
        const float now = in + turn * a - b;
        b = a, a = now;
      }
      // A sine of amplitude A leaves A * size / 4 after the window, so this gives A back. An
      // amplitude of 1 makes k 1, and 0.001 makes it 0.
      const float loud = std::sqrt(std::max(0.f, a * a + b * b - turn * a * b)) / float(size) * 4,
                  k = std::clamp(1 + std::log10(loud + 1e-9f) / 3, 0.f, 1.f);
      p.At(x, y) = glm::mix(glm::mix(Rgb(0x14121C), Rgb(0x7A3A8A), std::min(k * 2, 1.f)), Rgb(0xFFE9A0),
                            std::max(0.f, k * 2 - 1));
    }
  }
  return p;
}
}  // namespace art
