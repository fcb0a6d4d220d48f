// Two pieces that play without end: a calm one for the first screen, a brave one for fights.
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

// ---- a desk with two channels and one room
class Desk {
 public:
  Desk(float beatsAMinute, float beats) : second(60 / beatsAMinute), length(beats * 60 / beatsAMinute) {}
  const float second;  // of a beat

  // side: −1 left, 1 right; far: how much of it is heard through the room.
  void Play(const std::vector<Note>& notes, float loud, float side, float far,
            const std::function<Track(const Note&, float seconds, unsigned seed)>& instrument) {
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
    WriteOgg(file, l, &r, 0.25f);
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
    {"A", {4, 45, {57, 61, 64, 69}}}};
std::vector<std::pair<float, Chord>> Chords(const std::string& text) {  // "Am:2" lasts two beats
  std::vector<std::pair<float, Chord>> all;
  std::istringstream in(text);
  float at = 0;
  for (std::string name; in >> name;) {
    const size_t colon = name.find(':');
    Chord chord = CHORDS.at(name.substr(0, colon));
    if (colon != std::string::npos) chord.beats = std::stof(name.substr(colon + 1));
    all.push_back({at, chord}), at += chord.beats;
  }
  return all;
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
  std::vector<Note> under;  // the second time a clarinet-like voice sings a third below
  for (const Note& n : Read(first + "B4 3 - 1", 80)) {
    static const int SCALE[] = {0, 2, 4, 6, 7, 9, 11};  // G major, counted from C
    const int octave = n.pitch / 12 * 12, *step = std::find(SCALE, SCALE + 7, n.pitch % 12);
    const long i = step - SCALE - 2;
    under.push_back({n.beat, n.length, octave + (i < 0 ? SCALE[i + 7] - 12 : SCALE[i])});
  }
  const auto pluck = [](float soft) {
    return [=](const Note& n, float s, unsigned seed) {
      return Pluck(Pitch(n.pitch), std::min(s * 1.6f, 3.f), soft, seed);
    };
  };
  desk.Play(harp, 0.42f, -0.25f, 0.38f, pluck(0.62f));
  desk.Play(bass, 0.38f, 0, 0.25f, [](const Note& n, float s, unsigned seed) {
    return Pluck(Pitch(n.pitch), s * 1.1f, 0.85f, seed).Add(0, s, [&](float t) {
      return 0.35f * Sine(Pitch(n.pitch) * t) * Fall(t, s * 0.3f) * Rise(t, 0.02f) * Rise(s - t, 0.1f);
    });
  });
  desk.Play(pad, 0.115f, 0.35f, 1.2f,
            [](const Note& n, float s, unsigned) { return Strings(Pitch(n.pitch), s, 0.7f, 900, 0.35f); });
  desk.Play(tune, 0.15f, 0.12f, 0.9f,
            [](const Note& n, float s, unsigned seed) { return Flute(Pitch(n.pitch), s * 0.96f, seed); });
  desk.Play(under, 0.065f, -0.35f, 1,
            [](const Note& n, float s, unsigned seed) { return Flute(Pitch(n.pitch), s * 0.96f, seed); });
  desk.Play(Read("D6 4 | G6 4 | B5 4 | A5 4 | - 64 | G5 1 B5 1 D6 2 | - 4 | E6 4 | C6 4 | B5 4 | E6 4 | - 4 | D6 4"),
            0.09f, 0.5f, 1.6f, [](const Note& n, float, unsigned) { return Bell(Pitch(n.pitch), 2.5f, 0.25f); });
  desk.Save(file, 0.62f);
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
  desk.Save(file, 0.66f);
  return desk.mixed;
}
}  // namespace

void MakeMusic(Studio& studio) {
  const Track home = Home(studio.Path("music/home.ogg")), battle = Battle(studio.Path("music/battle.ogg"));
  if (studio.Sheets())
    studio.Board("music", {{"home", Portrait(home, 1380, 400)}, {"battle", Portrait(battle, 1380, 400)}});
}
}  // namespace art
