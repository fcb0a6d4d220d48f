/*
 * Builds sounds as lists of samples and encodes them as OGG files. The instruments each fill a
 * `Track` by mixing sines, filtered noise or a ringing delay line into it, then fade its end so
 * that it does not click. `Room` takes a finished track and returns a longer one with echoes.
 * Noise comes from seeded generators, so equal arguments repeat the same noise. Filters and delay
 * lines carry state from sample to sample, so samples must be made in order.
 */
#include "Synth.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <fstream>
#include <stdexcept>

namespace art {
// Mixes into what is there and fills any gap with silence: 0.25 s added at 0.5 s covers samples
// 22050 to 33074. `sound` is called once for each sample in rising order, so it may keep state, as
// the noise in `Knock` does.
Track& Track::Add(float at, float length, const std::function<float(float)>& sound) {
  const auto first = size_t(at * RATE), count = size_t(length * RATE);
  if (samples.size() < first + count) samples.resize(first + count);
  for (size_t i = 0; i < count; i++) samples[first + i] += sound(float(i) / RATE);
  return *this;
}
Track& Track::Add(float at, const Track& other, float gain) {
  const auto first = size_t(at * RATE);
  if (samples.size() < first + other.samples.size()) samples.resize(first + other.samples.size());
  for (size_t i = 0; i < other.samples.size(); i++) samples[first + i] += other.samples[i] * gain;
  return *this;
}
Track& Track::Filter(const std::function<float(float)>& change) {
  for (float& s : samples) s = change(s);
  return *this;
}
Track& Track::Loud(float peak) {
  // The tiny start value keeps a silent track from dividing by zero.
  float most = 1e-9f;
  for (float s : samples) most = std::max(most, std::abs(s));
  for (float& s : samples) s *= peak / most;
  return *this;
}
// A length of 0 leaves that end untouched. Where the two fades overlap, both apply.
Track& Track::Fade(float in, float out) {
  const auto a = size_t(in * RATE), b = size_t(out * RATE), n = samples.size();
  for (size_t i = 0; i < std::min(a, n); i++) samples[i] *= float(i) / float(a);
  for (size_t i = 0; i < std::min(b, n); i++) samples[n - 1 - i] *= float(i) / float(b);
  return *this;
}
// Blends the last `overlap` seconds into the first and cuts them off, so 10 s with an overlap of 2
// s become 8 s. The new first sample is the old one at `rest`, which followed the new last one.
// The overlap should be at most half the track, or the cut removes part of the blend.
Track& Track::Loop(float overlap) {
  const auto n = size_t(overlap * RATE), rest = samples.size() - n;
  for (size_t i = 0; i < n; i++) {  // fades that keep the power equal, since the two ends are different sounds
    const float t = float(i) / float(n) * TAU / 4;
    samples[i] = samples[i] * std::sin(t) + samples[rest + i] * std::cos(t);
  }
  samples.resize(rest);
  return *this;
}

// A state-variable filter: `a` and `b` hold its memory, so one Band serves one signal and runs
// once per sample. The three outputs add up to the input.
void Band::Run(float in, float pitch, float sharp) {
  // The cap at 0.45 of the rate, 19845 Hz, keeps the tangent away from its pole at half the rate.
  const float g = std::tan(3.1415927f * std::min(pitch, RATE * 0.45f) / RATE), k = 1 / sharp, d = 1 / (1 + g * (g + k));
  const float v3 = in - b, v1 = d * (a + g * v3), v2 = b + g * v1;
  a = 2 * v1 - a, b = 2 * v2 - b;
  low = v2, mid = v1 * k, high = in - k * v1 - v2;
}

float Sine(float phase) { return std::sin(phase * TAU); }
float Saw(float phase, float step) {
  const float t = phase - std::floor(phase);
  float v = 2 * t - 1;  // the jump is rounded over two samples
  // Bends both sides of the jump towards 0: at t = 0 the value is -1 + 1 = 0, and just before t =
  // 1 it nears 1 - 1 = 0.
  if (t < step) v -= -(t / step - 1) * (t / step - 1);
  else if (t > 1 - step) v -= ((t - 1) / step + 1) * ((t - 1) / step + 1);
  return v;
}
float Pitch(int note) { return 440 * std::exp2(float(note - 69) / 12); }

Track Pluck(float pitch, float seconds, float soft, unsigned seed) {
  Track out(seconds);
  Hiss hiss(seed);
  // A burst of noise runs round a delay line and loses its edges on the way: a string.
  const float period = RATE / pitch - 0.5f;
  // The averaging below delays by half a sample, already taken off `period`. At 440 Hz the period
  // is 99.73: 99 samples in the line, and `tune` = 0.27 / 1.73 = 0.158 for the rest.
  const auto n = size_t(period);
  const float part = period - float(n),
              tune = (1 - part) / (1 + part);  // an all-pass takes care of the rest of a sample
  std::vector<float> line(n);
  float smooth = 0, last = 0, passIn = 0, passOut = 0;
  float middle = 0, most = 1e-6f;
  for (float& s : line) smooth += (hiss() - smooth) * (1 - soft * 0.85f), s = smooth, middle += s / float(n);
  // A constant offset would pass the averaging unweakened and linger in the line, so it is removed
  // before scaling to a peak of 1.
  for (float& s : line) s -= middle, most = std::max(most, std::abs(s));
  for (float& s : line) s /= most;
  // The loss per round, chosen so that the level halves in 0.22 of the length, but no sooner than
  // 0.25 s. At 440 Hz and 2 s that is 0.44 s or 193.6 rounds, giving 0.9964.
  const float keep = std::pow(0.5f, 1 / (pitch * std::max(0.25f, seconds * 0.22f)));
  size_t at = 0;
  for (float& s : out.samples) {
    const float now = line[at], mean = (now + last) * 0.5f * keep;
    last = now;
    // `passOut` needs the previous `passIn`, so the order matters.
    passOut = tune * mean + passIn - tune * passOut, passIn = mean;
    s = line[at] = passOut;
    at = (at + 1) % n;
  }
  return out.Fade(0.001f, std::min(0.05f, seconds / 4));
}
Track Bell(float pitch, float seconds, float bright) {
  Track out(seconds);
  // Each row holds a multiple of the pitch, a loudness and a share of the ringing time; `bright`
  // scales all but the first.
  const float parts[][3] = {
      {1, 1, 1}, {2.0f, 0.55f, 0.7f}, {2.76f, 0.35f, 0.45f}, {4.07f, 0.22f, 0.3f}, {5.4f, 0.18f, 0.2f}};
  for (auto& p : parts) {
    // Stays well below half the sample rate, beyond which a sine would fold back as a wrong pitch.
    if (pitch * p[0] > 15000) continue;
    const float gain = p[1] * (p[0] > 1 ? bright : 1), half = seconds * 0.16f * p[2];
    out.Add(0, seconds, [=](float t) { return gain * Sine(pitch * p[0] * t) * Fall(t, half) * Rise(t, 0.002f); });
  }
  return out.Fade(0, seconds / 5);
}
Track Knock(float pitch, float seconds, std::initializer_list<float> modes, float noise, unsigned seed) {
  Track out(seconds);
  float n = 1;
  for (float mode : modes) {
    // Later modes are weaker and shorter: `n` runs 1, 1.8, 2.6, so the gains are 1, 0.56, 0.38.
    const float half = seconds * 0.13f / std::sqrt(n), gain = 1 / n;
    out.Add(0, seconds, [=](float t) { return gain * Sine(pitch * mode * t) * Fall(t, half); });
    n += 0.8f;
  }
  Hiss hiss(seed);
  Band band;
  out.Add(0, std::min(seconds, 0.06f), [&](float t) {
    band.Run(hiss(), pitch * 4, 0.8f);
    return noise * band.low * Fall(t, 0.008f);
  });
  return out.Fade(0.0005f, seconds / 4);
}

Track Room(const Track& dry, float size, float wet, float tail, float shift) {
  Track out = dry;
  out.samples.resize(dry.samples.size() + size_t(tail * RATE));
  std::vector<float> sum(out.samples.size());
  // Eight echoes of unlike lengths, each duller every time round; then two rounds of smearing.
  for (float base : {1116.f, 1188.f, 1277.f, 1356.f, 1422.f, 1491.f, 1557.f, 1617.f}) {
    // At size 0.5 and no shift the first line has 1116 * 1.1 = 1227 samples, about 28 ms. Another
    // `shift` gives other lengths and so a different echo.
    std::vector<float> line(size_t(base * (0.6f + size) + shift * 23));
    const float back = 0.70f + 0.27f * size;
    float dull = 0;
    size_t at = 0;
    for (size_t i = 0; i < sum.size(); i++) {
      const float echo = line[at];
      dull += (echo - dull) * 0.62f;
      // After the dry sound ends only the feedback goes in, which fills the tail. `back` is at
      // most 0.97 for sizes up to 1, so it dies away.
      line[at] = (i < dry.samples.size() ? dry.samples[i] : 0) + dull * back;
      sum[i] += echo * 0.125f;
      at = (at + 1) % line.size();
    }
  }
  for (int length : {556, 441, 225}) {
    std::vector<float> line(size_t(length) + size_t(shift * 7));
    size_t at = 0;
    for (float& s : sum) {
      // An all-pass: it spreads echoes in time but leaves the strength of each pitch alone.
      const float old = line[at], in = s + old * 0.5f;
      line[at] = in, s = old - in * 0.5f;
      at = (at + 1) % line.size();
    }
  }
  for (size_t i = 0; i < sum.size(); i++) out.samples[i] += sum[i] * wet;
  return out;
}

// Without `right` the file is mono. With it, `right` needs at least as many samples as `left`,
// whose length sets the count.
void WriteOgg(const std::filesystem::path& file, const Track& left, const Track* right, float quality) {
  std::ofstream out(file, std::ios::binary);
  vorbis_info info;
  vorbis_info_init(&info);
  if (vorbis_encode_init_vbr(&info, right ? 2 : 1, long(RATE), quality))
    throw std::runtime_error("the sound encoder refuses");
  vorbis_comment comment;
  vorbis_comment_init(&comment);
  vorbis_dsp_state state;
  vorbis_block block;
  vorbis_analysis_init(&state, &info), vorbis_block_init(&state, &block);
  ogg_stream_state stream;
  ogg_stream_init(&stream, 1);  // the same number each time, so the same sound is the same file
  ogg_page page;
  const auto write = [&] {
    out.write(reinterpret_cast<char*>(page.header), page.header_len),
        out.write(reinterpret_cast<char*>(page.body), page.body_len);
  };
  ogg_packet head, tags, code;
  vorbis_analysis_headerout(&state, &comment, &head, &tags, &code);
  // The three headers are flushed to pages of their own, as the format wants the sound to begin on
  // a fresh page.
  for (ogg_packet* p : {&head, &tags, &code}) ogg_stream_packetin(&stream, p);
  while (ogg_stream_flush(&stream, &page)) write();
  for (size_t at = 0;; at += 1024) {
    const size_t count = at < left.samples.size() ? std::min<size_t>(1024, left.samples.size() - at) : 0;
    if (count) {
      float** buffer = vorbis_analysis_buffer(&state, int(count));
      std::copy_n(left.samples.begin() + long(at), count, buffer[0]);
      if (right) std::copy_n(right->samples.begin() + long(at), count, buffer[1]);
    }
    // A count of 0 tells the encoder that the sound is over: 2500 samples go in as 1024, 1024,
    // 452, 0. The loop ends only after the last blocks are drained.
    vorbis_analysis_wrote(&state, int(count));
    while (vorbis_analysis_blockout(&state, &block) == 1) {
      vorbis_analysis(&block, nullptr), vorbis_bitrate_addblock(&block);
      ogg_packet packet;
      while (vorbis_bitrate_flushpacket(&state, &packet)) {
        ogg_stream_packetin(&stream, &packet);
        while (ogg_stream_pageout(&stream, &page)) write();
      }
    }
    if (!count) break;
  }
  while (ogg_stream_flush(&stream, &page)) write();
  // The info goes last, since the encoder state refers to it.
  ogg_stream_clear(&stream), vorbis_block_clear(&block), vorbis_dsp_clear(&state), vorbis_comment_clear(&comment),
      vorbis_info_clear(&info);
  // Also catches a file that could not be opened, as the stream stays failed.
  if (!out) throw std::runtime_error("cannot write " + file.string());
}
}  // namespace art
