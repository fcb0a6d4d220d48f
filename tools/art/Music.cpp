// One piece for each place, without end. The first screen's is the loudest; blows and cries shall be heard above all
// others.
#include <algorithm>
#include <map>
#include <sstream>

#include "Studio.h"
#include "Synth.h"

namespace art {
namespace {
struct Note {
  float beat, length;
  int pitch;
};
// "D5 1.5 B4 .5 - 2 |": a name and its beats; "-" rests, bars are only for the reader.
std::vector<Note> Read(const std::string& text, float start = 0) {
  std::vector<Note> notes;
  std::istringstream in(text);
  std::string name;
  for (float at = start, length; in >> name;) {
    if (name == "|") continue;
    in >> length;
    if (name != "-") {
      static const std::map<char, int> STEPS{{'C', 0}, {'D', 2}, {'E', 4}, {'F', 5}, {'G', 7}, {'A', 9}, {'B', 11}};
      const int sharp = name[1] == '#' ? 1 : name[1] == 'b' ? -1 : 0;
      notes.push_back({at, length, 12 + STEPS.at(name[0]) + sharp + 12 * (name.back() - '0')});
    }
    at += length;
  }
  return notes;
}

// ---- instruments
Track Flute(float pitch, float seconds, unsigned seed) {
  Track out(seconds + 0.18f);
  Hiss hiss(seed);
  Band breath;
  float phase = 0;
  return out
      .Add(0, seconds + 0.18f,
           [&](float t) {
             const float loud = Rise(t, 0.07f) * (t > seconds ? Fall(t - seconds, 0.035f) : 1.f) *
                                (0.86f + 0.14f * std::min(1.f, t / 0.5f));
             const float sway = std::min(1.f, std::max(0.f, t - 0.25f) * 2.5f);  // the tremble comes only on long notes
             phase += pitch * (1 + 0.0045f * sway * Sine(t * 5.1f)) / RATE;
             breath.Run(hiss(), pitch * 2, 2.5f);
             return loud *
                    (Sine(phase) + 0.30f * Sine(phase * 2) + 0.11f * Sine(phase * 3) + 0.04f * Sine(phase * 4) +
                     breath.mid * (0.10f + 0.25f * Fall(t, 0.03f))) *
                    (1 + 0.06f * sway * Sine(t * 5.1f + 0.2f));
           })
      .Fade(0, 0.03f);
}
// Many bows: slightly untuned saws behind a soft filter.
Track Strings(float pitch, float seconds, float attack, float bright, float release) {
  Track out(seconds + release * 4);
  Band soft;
  const float tunes[] = {-0.0042f, -0.0016f, 0.0019f, 0.0047f};
  float phases[] = {0.1f, 0.37f, 0.61f, 0.83f};
  return out
      .Add(0, seconds + release * 4,
           [&](float t) {
             float sum = 0;
             for (int i = 0; i < 4; i++) {
               const float step = pitch * (1 + tunes[i] + 0.002f * Sine(t * (4.6f + 0.3f * float(i)))) / RATE;
               phases[i] += step, sum += Saw(phases[i], step);
             }
             const float loud = Rise(t, attack) * (t > seconds ? Fall(t - seconds, release) : 1.f);
             soft.Run(sum * 0.25f, std::min(9000.f, pitch * 1.5f + bright * (0.5f + 0.5f * loud)), 0.6f);
             return soft.low * loud;
           })
      .Fade(0, release);
}
Track Horn(float pitch, float seconds) {  // its brightness follows its strength
  Track out(seconds + 0.2f);
  Band soft;
  float one = 0, two = 0.4f;
  return out
      .Add(0, seconds + 0.2f,
           [&](float t) {
             const float loud = Rise(t, 0.035f) * (t > seconds ? Fall(t - seconds, 0.03f) : 1.f) *
                                (0.78f + 0.22f * Fall(t, 0.15f)),
                         p = pitch * (1 + 0.004f * std::min(1.f, t * 2) * Sine(t * 5.3f));
             one += p / RATE, two += p * 1.0035f / RATE;
             soft.Run(Saw(one, p / RATE) + Saw(two, p / RATE), 300 + pitch * (0.8f + 3.4f * loud * loud), 0.8f);
             return soft.low * loud * 0.5f;
           })
      .Fade(0, 0.05f);
}
Track Reed(float pitch, float seconds) {  // hollow and round, as low clarinets are
  Track out(seconds + 0.25f);
  float phase = 0;
  return out
      .Add(0, seconds + 0.25f,
           [&](float t) {
             const float loud = Rise(t, 0.09f) * (t > seconds ? Fall(t - seconds, 0.05f) : 1.f) *
                                (0.8f + 0.2f * Swell(std::min(t, seconds), seconds));
             phase += pitch * (1 + 0.003f * std::min(1.f, t) * Sine(t * 4.6f)) / RATE;
             return loud * (Sine(phase) + 0.30f * loud * Sine(phase * 3) + 0.12f * loud * Sine(phase * 5) +
                            0.04f * Sine(phase * 2));
           })
      .Fade(0, 0.05f);
}
Track Drum(float pitch, float seconds, float skin, unsigned seed) {
  Track out(seconds);
  Hiss hiss(seed);
  Band band;
  float phase = 0;
  return out
      .Add(0, seconds,
           [&](float t) {
             phase += pitch * (1 + 0.9f * Fall(t, 0.018f)) / RATE;
             band.Run(hiss(), 900 + 1600 * skin, 0.7f);
             return Sine(phase) * Fall(t, seconds * 0.15f) + band.mid * skin * Fall(t, 0.012f + 0.03f * skin);
           })
      .Fade(0.0008f, seconds / 4);
}
Track Shaker(unsigned seed) {
  Track out(0.09f);
  Hiss hiss(seed);
  Band band;
  return out.Add(0, 0.09f, [&](float t) { return band.Run(hiss(), 6500, 0.8f), band.high * Swell(t, 0.09f); });
}

using Instrument = std::function<Track(const Note&, float seconds, unsigned seed)>;
Instrument Plucked(float soft) {
  return
      [=](const Note& n, float s, unsigned seed) { return Pluck(Pitch(n.pitch), std::min(s * 1.6f, 3.f), soft, seed); };
}
Instrument Bowed(float attack, float bright, float release) {
  return [=](const Note& n, float s, unsigned) { return Strings(Pitch(n.pitch), s, attack, bright, release); };
}
Instrument Rung(float seconds, float bright) {
  return [=](const Note& n, float, unsigned) { return Bell(Pitch(n.pitch), seconds, bright); };
}
Track Blown(const Note& n, float s, unsigned seed) { return Flute(Pitch(n.pitch), s * 0.96f, seed); }
Track Hummed(const Note& n, float s, unsigned) { return Reed(Pitch(n.pitch), s * 0.97f); }
Track Bass(const Note& n, float s, unsigned seed) {
  return Pluck(Pitch(n.pitch), s * 1.1f, 0.85f, seed).Add(0, s, [&](float t) {
    return 0.35f * Sine(Pitch(n.pitch) * t) * Fall(t, s * 0.3f) * Rise(t, 0.02f) * Rise(s - t, 0.1f);
  });
}

// ---- a desk with two channels and one room
class Desk {
 public:
  Desk(float beatsAMinute, float beats) : second(60 / beatsAMinute), length(beats * 60 / beatsAMinute) {}
  const float second;  // of a beat

  // side: −1 left, 1 right; far: how much of it is heard through the room.
  void Play(const std::vector<Note>& notes, float loud, float side, float far, const Instrument& instrument) {
    const float l = std::sqrt(0.5f - side * 0.5f), r = std::sqrt(0.5f + side * 0.5f);
    unsigned seed = 1;
    for (const Note& n : notes) {
      Hiss human(++seed * 77);  // small differences in time and loudness, as if people played
      const float at = std::max(0.f, n.beat * second + 0.006f * human()), strong = loud * (1 + 0.10f * human());
      const Track sound = instrument(n, n.length * second, seed);
      left.Add(at, sound, strong * l), right.Add(at, sound, strong * r);
      leftRoom.Add(at, sound, strong * l * far), rightRoom.Add(at, sound, strong * r * far);
    }
  }
  void Save(const std::filesystem::path& file, float loud) {
    Track l = Mixed(left, leftRoom, 0), r = Mixed(right, rightRoom, 1);
    float most = 0;
    for (const Track* t : {&l, &r})
      for (float s : t->samples) most = std::max(most, std::abs(s));
    for (Track* t : {&l, &r}) t->Filter([=](float s) { return std::tanh(s / most * 1.2f) / std::tanh(1.2f) * loud; });
    WriteOgg(file, l, &r, 0.05f);
    mixed = l;
  }
  Track mixed;

 private:
  const float length;
  Track left, right, leftRoom, rightRoom;

  // What rings on past the end is heard at the beginning: the piece closes into a ring.
  Track Mixed(const Track& dry, const Track& far, float shift) const {
    Track wet = Room(far, 0.6f, 1, 2.5f, shift);
    for (size_t i = 0; i < far.samples.size(); i++) wet.samples[i] -= far.samples[i];
    Track all = dry;
    all.Add(0, wet, 0.9f);
    const auto n = size_t(length * RATE);
    Track out;
    out.samples.resize(n);
    for (size_t i = 0; i < all.samples.size(); i++) out.samples[i % n] += all.samples[i];
    return out;
  }
};

struct Chord {
  float beats;
  int bass;                // MIDI
  std::vector<int> notes;  // from below, near the middle of the keyboard
};
const std::map<std::string, Chord> CHORDS{
    {"G", {4, 43, {55, 59, 62, 67}}},  {"G/B", {4, 47, {55, 59, 62, 67}}}, {"D/F#", {4, 42, {57, 62, 66, 69}}},
    {"D", {4, 38, {57, 62, 66, 69}}},  {"Em", {4, 40, {55, 59, 64, 67}}},  {"C", {4, 36, {55, 60, 64, 67}}},
    {"Am", {4, 45, {57, 60, 64, 69}}}, {"Bm", {4, 47, {54, 59, 62, 66}}},  {"Dm", {4, 38, {57, 62, 65, 69}}},
    {"Bb", {4, 46, {58, 62, 65, 70}}}, {"F", {4, 41, {57, 60, 65, 69}}},   {"Gm", {4, 43, {58, 62, 67, 70}}},
    {"A", {4, 45, {57, 61, 64, 69}}},  {"C/E", {4, 40, {55, 60, 64, 67}}}, {"F/A", {4, 45, {57, 60, 65, 69}}},
    {"E", {4, 40, {56, 59, 64, 68}}}};
std::vector<std::pair<float, Chord>> Chords(const std::string& text, float beats = 4) {  // "Am:2" lasts two beats
  std::vector<std::pair<float, Chord>> all;
  std::istringstream in(text);
  float at = 0;
  for (std::string name; in >> name;) {
    const size_t colon = name.find(':');
    Chord chord = CHORDS.at(name.substr(0, colon));
    chord.beats = beats;
    if (colon != std::string::npos) chord.beats = std::stof(name.substr(colon + 1));
    all.push_back({at, chord}), at += chord.beats;
  }
  return all;
}

// A second voice, a third below; the scale is counted from C.
std::vector<Note> Below(std::vector<Note> notes, const std::vector<int>& scale) {
  for (Note& n : notes) {
    const long i = std::find(scale.begin(), scale.end(), n.pitch % 12) - scale.begin() - 2;
    n.pitch = n.pitch / 12 * 12 + (i < 0 ? scale[size_t(i + 7)] - 12 : scale[size_t(i)]);
  }
  return notes;
}

// Morning over a quiet village: a harp, a flute, strings far away. 28 bars at 84 beats, 80 seconds.
Track Home(const std::filesystem::path& file) {
  Desk desk(84, 112);
  const std::string verse = "G D/F# Em C G/B C Am:2 D:2 G ", middle = "Em Bm C G Em Bm Am D ";
  const auto chords = Chords("G C Em D " + verse + middle + verse);
  std::vector<Note> harp, bass, pad;
  for (const auto& [at, chord] : chords) {
    const std::vector<int>& c = chord.notes;
    const int walk[] = {c[0], c[1], c[2], c[3], c[1] + 12, c[3], c[2], c[1]};
    for (int i = 0; i < int(chord.beats * 2); i++) harp.push_back({at + float(i) / 2, 2, walk[i]});
    bass.push_back({at, chord.beats, chord.bass});
    if (at >= 16)
      for (int n : {c[0], c[1], c[2]}) pad.push_back({at, chord.beats, n});
  }
  const std::string first =
      "D5 1.5 B4 .5 D5 1 G5 1 | F#5 1.5 E5 .5 D5 2 | E5 1.5 D5 .5 B4 1 E5 1 | D5 .5 C5 .5 G4 1 E5 2 | "
      "D5 1.5 B4 .5 D5 1 G5 1 | A5 1 G5 1 E5 2 | C5 .5 D5 .5 E5 1 D5 .5 C5 .5 A4 1 | ";
  const std::string second =
      "G5 2 F#5 1 E5 1 | D5 1.5 E5 .5 F#5 2 | E5 2 D5 1 C5 1 | B4 1 D5 1 G5 2 | B5 2 A5 1 G5 1 | F#5 1.5 G5 .5 A5 2 | "
      "G5 1 E5 1 C5 1 E5 1 | D5 3 - 1 | ";
  const std::vector<Note> tune = Read(first + "B4 3 - 1 | " + second + first + "G4 3 - 1", 16);
  const std::vector<Note> under = Below(Read(first + "B4 3 - 1", 80), {0, 2, 4, 6, 7, 9, 11});  // a clarinet-like voice
  desk.Play(harp, 0.42f, -0.25f, 0.38f, Plucked(0.62f));
  desk.Play(bass, 0.38f, 0, 0.25f, Bass);
  desk.Play(pad, 0.115f, 0.35f, 1.2f, Bowed(0.7f, 900, 0.35f));
  desk.Play(tune, 0.15f, 0.12f, 0.9f, Blown);
  desk.Play(under, 0.065f, -0.35f, 1, Blown);
  desk.Play(Read("D6 4 | G6 4 | B5 4 | A5 4 | - 64 | G5 1 B5 1 D6 2 | - 4 | E6 4 | C6 4 | B5 4 | E6 4 | - 4 | D6 4"),
            0.09f, 0.5f, 1.6f, Rung(2.5f, 0.25f));
  desk.Save(file, 0.2f);
  return desk.mixed;
}

// A valley with an inn, for hours of walking: a guitar in three, a flute, and strings in the middle. 72 bars at 108
// beats, two minutes.
Track Valley(const std::filesystem::path& file) {
  Desk desk(108, 216);
  const std::string verse = "F F Dm Dm Bb F/A Gm C F C/E Dm Am Bb C F F ";
  const auto chords =
      Chords("F Bb F C " + verse + verse + "Bb Bb F/A F/A Gm C F F Bb C Am Dm Gm Gm C C " + verse + "Bb F/A C F", 3);
  std::vector<Note> guitar, bass, pad;
  for (const auto& [at, chord] : chords) {
    const std::vector<int>& c = chord.notes;
    const bool calm = at < 12 || at >= 204, middle = at >= 108 && at < 156;
    const int walk[] = {c[0], c[1], c[2], c[3], c[2], c[1]}, slow[] = {c[1], c[3], c[2]};
    if (calm || middle)
      for (int i = 0; i < 3; i++) guitar.push_back({at + float(i), 2.5f, slow[i]});
    else
      for (int i = 0; i < 6; i++) guitar.push_back({at + float(i) / 2, 2, walk[i]});
    bass.push_back({at, 3, chord.bass});
    if (at >= 60 && !calm)
      for (int n : {c[0], c[1], c[2]}) pad.push_back({at, 3, n});
  }
  const std::string first =
      "A4 1.5 Bb4 .5 C5 1 | F5 2 C5 1 | D5 1.5 C5 .5 A4 1 | F4 2 A4 1 | Bb4 1.5 C5 .5 D5 1 | C5 2 A4 1 | "
      "Bb4 1 A4 1 G4 1 | G4 2 - 1 | A4 1.5 Bb4 .5 C5 1 | G5 2 E5 1 | F5 1.5 E5 .5 D5 1 | C5 2 A4 1 | "
      "D5 1.5 C5 .5 Bb4 1 | G4 1.5 A4 .5 Bb4 1 | ";
  const std::string second =
      "D5 2 F5 1 | D5 1.5 C5 .5 Bb4 1 | C5 3 | A4 2 C5 1 | Bb4 2 D5 1 | E5 1.5 D5 .5 C5 1 | F5 3 | F5 2 - 1 | "
      "D5 2 F5 1 | G5 2 E5 1 | E5 1.5 D5 .5 C5 1 | F5 2 A5 1 | G5 1.5 F5 .5 D5 1 | Bb4 2 D5 1 | C5 3 | "
      "E5 1 D5 1 Bb4 1 | ";
  const std::string end = "A4 1.5 G4 .5 F4 1 | F4 2 - 1 | ";
  const std::vector<int> key{0, 2, 4, 5, 7, 9, 10};
  desk.Play(guitar, 0.36f, -0.3f, 0.35f, Plucked(0.72f));
  desk.Play(bass, 0.36f, 0, 0.25f, Bass);
  desk.Play(pad, 0.085f, 0.35f, 1.2f, Bowed(0.8f, 800, 0.4f));
  desk.Play(Read(first + end + first + end, 12), 0.145f, 0.12f, 0.9f, Blown);
  desk.Play(Below(Read(first + "A4 3", 60), key), 0.075f, -0.35f, 1, Hummed);
  desk.Play(Read(second, 108), 0.44f, 0.2f, 1, Bowed(0.16f, 1800, 0.12f));
  desk.Play(Read(first + end, 156), 0.12f, -0.1f, 0.9f, Hummed);
  desk.Play(Below(Read(first + "A4 3", 156), key), 0.06f, 0.3f, 1, Blown);
  desk.Play(Read("C6 3 | D6 3 | C6 3 | G5 3 | - 138 | F5 1 A5 1 C6 1 | - 21 | G5 1 C6 1 E6 1 | - 33 | D6 3 | C6 3 | G5 "
                 "3 | F5 3"),
            0.06f, 0.5f, 1.6f, Rung(2.5f, 0.25f));
  desk.Save(file, 0.12f);
  return desk.mixed;
}

// Among mushrooms as tall as trees: lights that go on one by one, and somebody who hums. 28 bars at 66 beats, 102
// seconds.
Track Fen(const std::filesystem::path& file) {
  Desk desk(66, 112);
  const auto chords = Chords("Dm Dm G Dm Dm G Dm Am F C G Dm F G Am Am F G C A Dm G Dm Am F C Am Dm");
  std::vector<Note> lights, bass, pad, drops;
  int bar = 0;
  for (const auto& [at, chord] : chords) {
    const std::vector<int>& c = chord.notes;
    // four bars, each in a way of its own
    const float when[][3] = {{0.5f, 1.75f, 3}, {1, 2.5f, 3.25f}, {0, 1.5f, 2.75f}, {0.75f, 2, 3.5f}};
    for (int i = 0; i < 3; i++) lights.push_back({at + when[bar % 4][i], 2, c[size_t((i * 2 + bar) % 4)] + 12});
    for (int i = 0; i < 4; i++) drops.push_back({at + float(i), 2, c[size_t((i * 3 + bar / 2) % 4)]});
    bass.push_back({at, 4, chord.bass});
    for (int n : {c[0], c[1], c[2]}) pad.push_back({at, 4, n});
    bar++;
  }
  const std::string first = "D4 1 F4 1 A4 2 | B4 3 A4 1 | A4 1.5 G4 .5 F4 2 | E4 3 - 1 | ";
  desk.Play(lights, 0.12f, 0.45f, 1.3f, Rung(2.2f, 0.2f));
  desk.Play(drops, 0.24f, -0.35f, 0.6f, Plucked(0.8f));
  desk.Play(bass, 0.36f, 0, 0.3f, Bass);
  desk.Play(pad, 0.11f, 0.2f, 1.3f, Bowed(1.1f, 600, 0.5f));
  desk.Play(Read(first + "F4 1 A4 1 C5 2 | E5 2 D5 1 C5 1 | B4 2 G4 1 B4 1 | A4 3 - 1", 16), 0.19f, -0.1f, 1, Hummed);
  desk.Play(Read("C5 2 F5 2 | D5 2 B4 1 D5 1 | E5 3 C5 1 | A4 3 - 1 | A4 1 C5 1 F5 2 | G5 2 D5 2 | E5 2 G4 1 C5 1 | "
                 "C#5 3 - 1",
                 48),
            0.12f, 0.15f, 1.1f, Blown);
  desk.Play(Read(first + "A4 1 C5 1 F5 2 | E5 1.5 D5 .5 C5 2 | C5 1 B4 1 A4 1 E4 1 | D4 3 - 1", 80), 0.19f, -0.1f, 1,
            Hummed);
  desk.Save(file, 0.102f);
  return desk.mixed;
}

// A waltz for guests who have been dead for long: a music box, and a band that fades in and out. 68 bars at 120 beats,
// 102 seconds.
Track Ghosts(const std::filesystem::path& file) {
  Desk desk(120, 204);
  const std::string verse = "Am Am Dm Dm E E Am E Am A Dm F E E Am Am ";
  const auto chords = Chords("Am Am E E " + verse + verse + "C C G G G G C E F F C Am Dm Dm E E " + verse, 3);
  std::vector<Note> band, bass, pad;
  for (const auto& [at, chord] : chords) {
    const std::vector<int>& c = chord.notes;
    bass.push_back({at, 2, chord.bass});
    for (float beat : {1.f, 2.f})
      for (int n : {c[1], c[2]}) band.push_back({at + beat, 1, n});
    if (at >= 60)
      for (int n : {c[0], c[1], c[2]}) pad.push_back({at, 3, n});
  }
  const std::string first =
      "E5 2 D#5 1 | E5 2 C5 1 | D5 2 A4 1 | F5 2 D5 1 | E5 2 D5 1 | B4 2 G#4 1 | A4 2 C5 1 | B4 3 | "
      "E5 2 D#5 1 | E5 2 C#5 1 | D5 1 F5 1 A5 1 | A5 2 F5 1 | G#5 2 E5 1 | D5 1 B4 1 G#4 1 | A4 3 | A4 2 - 1 | ";
  const std::string second =
      "G4 1 C5 1 E5 1 | G5 2 E5 1 | D5 1 G5 1 F5 1 | D5 3 | B4 1 D5 1 G5 1 | F5 2 D5 1 | E5 3 | D5 1 B4 1 G#4 1 | "
      "A4 1 C5 1 F5 1 | A5 2 F5 1 | G5 2 E5 1 | C5 3 | D5 1 F5 1 D5 1 | A4 2 D5 1 | B4 3 | E5 1 D5 1 B4 1 | ";
  desk.Play(band, 0.16f, -0.3f, 0.6f, Plucked(0.7f));
  desk.Play(bass, 0.36f, 0, 0.4f, Bass);
  desk.Play(pad, 0.10f, 0.3f, 1.5f, Bowed(0.9f, 700, 0.5f));
  desk.Play(Read(first + first, 12), 0.16f, 0.2f, 1.2f, Rung(1.8f, 0.3f));
  desk.Play(Read(first, 60), 0.10f, -0.2f, 1.4f, Hummed);
  desk.Play(Read(second, 108), 0.13f, -0.15f, 1.3f, Blown);
  desk.Play(Read(first, 156), 0.42f, 0.2f, 1.3f, Bowed(0.14f, 1800, 0.12f));
  desk.Play(Read(first, 156), 0.10f, -0.3f, 1.2f, Rung(1.8f, 0.3f));
  desk.Save(file, 0.135f);
  return desk.mixed;
}

// Swords out: drums, running strings, a horn that calls. 40 bars at 138 beats, 70 seconds.
Track Battle(const std::filesystem::path& file) {
  Desk desk(138, 160);
  const std::string verse = "Dm Dm Bb C Dm F Gm A ", middle = "Bb C Dm Dm Bb C F A ";
  const auto chords = Chords("Dm Dm Bb A " + verse + verse + middle + verse + "Dm Bb Gm A");
  std::vector<Note> run, bass, pad, low, snare, shaker, high;
  for (const auto& [at, chord] : chords) {
    const std::vector<int>& c = chord.notes;
    const bool full = at >= 16, calm = at >= 80 && at < 112;
    const int steps[] = {c[0], c[0], c[1], c[0], c[2], c[0], c[1], c[2]};
    for (int i = 0; i < 8; i++) run.push_back({at + float(i) / 2, 0.5f, steps[i]});
    for (float beat : {0.f, 1.5f, 2.f, 3.5f})
      bass.push_back({at + beat, beat == 0.f || beat == 2.f ? 1.4f : 0.45f, chord.bass});
    if (full)
      for (int n : {c[1], c[2], c[3]}) pad.push_back({at, 4, n});
    for (float beat : {0.f, 1.5f, 2.f, 3.f}) low.push_back({at + beat, 1, beat == 2.f ? 50 : 45});
    if (full && !calm)
      for (float beat : {1.f, 3.f, 3.5f, 3.75f}) snare.push_back({at + beat, beat > 3.2f ? 0.4f : 1.f, 60});
    for (int i = 0; i < 8; i++) shaker.push_back({at + float(i) / 2, i % 2 ? 0.5f : 1.f, 60});
    if (int(at) % 32 == 28)
      for (int i = 0; i < 6; i++) high.push_back({at + 2.5f + float(i) / 4, 1, 62 - i * 2});
  }
  const std::string call =
      "A4 1 D5 1.5 E5 .5 F5 1 | E5 1 D5 1 A4 2 | Bb4 1 D5 1.5 F5 .5 D5 1 | G5 1.5 F5 .5 E5 2 | "
      "F5 1.5 E5 .5 D5 1 A5 1 | A5 2 F5 1 C5 1 | Bb5 1 A5 1 G5 1 F5 1 | ";
  const std::string song =
      "F5 2 D5 2 | G5 2 E5 2 | A5 3 G5 1 | F5 2 D5 2 | Bb5 2 A5 1 G5 1 | G5 1 A5 1 Bb5 1 C6 1 | A5 3 F5 1 | E5 2 C#5 2 "
      "| ";
  const std::string open = "E5 3 - 1 | ", home = "E5 2 C#5 2 | ";
  const auto horn =
      Read(call + open + call + home + "- 32 " + call + home + "D5 3 - 1 | D5 2 F5 2 | G5 2 Bb4 2 | A4 3 - 1", 16);
  desk.Play(run, 0.30f, -0.4f, 0.35f,
            [](const Note& n, float s, unsigned) { return Strings(Pitch(n.pitch), s * 0.55f, 0.012f, 2600, 0.03f); });
  desk.Play(run, 0.15f, 0.45f, 0.35f, [](const Note& n, float s, unsigned) {
    return Strings(Pitch(n.pitch + 12), s * 0.5f, 0.012f, 2400, 0.03f);
  });
  desk.Play(bass, 0.42f, 0, 0.15f,
            [](const Note& n, float s, unsigned) { return Strings(Pitch(n.pitch), s * 0.9f, 0.015f, 700, 0.05f); });
  desk.Play(pad, 0.10f, 0.3f, 0.8f,
            [](const Note& n, float s, unsigned) { return Strings(Pitch(n.pitch), s, 0.25f, 1300, 0.2f); });
  desk.Play(horn, 0.27f, 0.1f, 0.7f, [](const Note& n, float s, unsigned) { return Horn(Pitch(n.pitch), s * 0.9f); });
  desk.Play(horn, 0.15f, -0.2f, 0.7f,
            [](const Note& n, float s, unsigned) { return Horn(Pitch(n.pitch - 12), s * 0.9f); });
  desk.Play(Read(song, 80), 0.27f, 0.25f, 0.9f,
            [](const Note& n, float s, unsigned) { return Strings(Pitch(n.pitch), s * 0.97f, 0.09f, 3000, 0.08f); });
  desk.Play(Read(song, 80), 0.055f, -0.3f, 0.9f,
            [](const Note& n, float s, unsigned seed) { return Flute(Pitch(n.pitch), s * 0.97f, seed); });
  desk.Play(low, 0.42f, -0.1f, 0.45f,
            [](const Note& n, float, unsigned seed) { return Drum(Pitch(n.pitch) * 0.62f, 0.7f, 0.25f, seed); });
  desk.Play(high, 0.40f, 0.3f, 0.5f,
            [](const Note& n, float, unsigned seed) { return Drum(Pitch(n.pitch) * 0.55f, 0.4f, 0.3f, seed); });
  desk.Play(snare, 0.20f, 0.15f, 0.4f,
            [](const Note& n, float, unsigned seed) { return Track().Add(0, Drum(185, 0.22f, 1.6f, seed), n.length); });
  desk.Play(shaker, 0.050f, 0.5f, 0.2f,
            [](const Note& n, float, unsigned seed) { return Track().Add(0, Shaker(seed), n.length); });
  desk.Save(file, 0.144f);
  return desk.mixed;
}
}  // namespace

void MakeMusic(Studio& studio) {
  const std::pair<const char*, Track (*)(const std::filesystem::path&)> pieces[] = {
      {"home", Home}, {"valley", Valley}, {"fen", Fen}, {"ghosts", Ghosts}, {"battle", Battle}};
  std::vector<std::pair<std::string, Picture>> portraits;
  for (const auto& [name, play] : pieces) {
    Track track = play(studio.Path(std::string("music/") + name + ".ogg"));
    if (studio.Sheets()) portraits.push_back({name, Portrait(track.Loud(0.6f), 1380, 400)});
  }
  studio.Board("music", portraits);
}
}  // namespace art
