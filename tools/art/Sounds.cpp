// What is heard: short, soft at the edges, and never louder than needed.
#include <algorithm>

#include "Studio.h"
#include "Synth.h"

namespace art {
namespace {
// Air cut by something fast: noise around a pitch that rises and falls.
Track Whoosh(float seconds, float low, float high, float sharp, unsigned seed) {
  Track out(seconds);
  Hiss hiss(seed);
  Band band;
  return out.Add(0, seconds, [&](float t) {
    const float k = t / seconds, swell = std::pow(std::sin(3.1415927f * std::pow(k, 0.7f)), 2.f);
    band.Run(hiss(), low + (high - low) * swell, sharp);
    return band.mid * swell;
  });
}
// The dull part of a blow: a low tone that sinks.
Track Thump(float from, float to, float seconds) {
  Track out(seconds);
  float phase = 0;
  return out
      .Add(0, seconds,
           [&](float t) {
             phase += (to + (from - to) * Fall(t, seconds * 0.08f)) / RATE;
             return Sine(phase) * Fall(t, seconds * 0.14f) * Rise(t, 0.002f);
           })
      .Fade(0, seconds / 4);
}
Track Burst(float seconds, float pitch, float sharp, float half, unsigned seed) {
  Track out(seconds);
  Hiss hiss(seed);
  Band band;
  return out
      .Add(0, seconds,
           [&](float t) {
             band.Run(hiss(), pitch, sharp);
             return band.mid * Fall(t, half) * Rise(t, 0.001f);
           })
      .Fade(0, seconds / 4);
}
Track Notes(std::initializer_list<int> notes, float apart, float ring, float soft) {  // marimba: warm and short
  Track out;
  float at = 0;
  for (int n : notes) {
    const float pitch = Pitch(n);
    out.Add(at, ring, [=](float t) {
      return (Sine(pitch * t) + 0.22f * (1 - soft) * Sine(pitch * 3.93f * t) * Fall(t, 0.02f)) * Fall(t, ring * 0.16f) *
             Rise(t, 0.003f);
    });
    at += apart;
  }
  return out.Fade(0, ring / 4);
}
Track Crackles(float seconds, float perSecond, float low, float high, unsigned seed) {
  Track out(seconds);
  Hiss dice(seed);
  for (float at = 0.01f; at < seconds - 0.05f; at += -std::log(dice.Part() * 0.98f + 0.01f) / perSecond) {
    const float pitch = low + (high - low) * dice.Part(), loud = std::pow(dice.Part(), 3.f) + 0.06f;
    out.Add(at, Burst(0.03f, pitch, 2, 0.002f + 0.005f * dice.Part(), unsigned(at * 9999)), loud);
  }
  return out;
}
// A voice from a big throat: a rough buzz through two hollows.
Track Growl(float pitch, float seconds, float open, unsigned seed) {
  Track out(seconds);
  Hiss hiss(seed);
  Band one, two, breath;
  float phase = 0, wander = 0;
  return out.Add(0, seconds, [&](float t) {
    const float k = t / seconds, shape = std::pow(std::sin(3.1415927f * std::pow(k, 0.6f)), 1.2f);
    wander += (hiss() - wander) * 0.004f;
    const float p = pitch * (1.15f - 0.4f * k) * (1 + wander * 2.5f);
    phase += p / RATE;
    const float buzz = Saw(phase, p / RATE) * (0.65f + 0.35f * Sine(phase * 0.5f)) + hiss() * 0.22f;
    one.Run(buzz, (330 + 260 * open * shape), 3.5f), two.Run(buzz, (900 + 500 * open * shape), 4),
        breath.Run(hiss(), 1600, 0.8f);
    return (one.mid * 1.2f + two.mid * 0.5f + one.low * 0.3f + breath.mid * 0.06f) * shape;
  });
}

// A high voice that slides from one pitch to another, and shakes.
Track Cry(float from, float to, float seconds, float rough, unsigned seed) {
  Track out(seconds);
  Hiss hiss(seed);
  Band throat, nose;
  float phase = 0;
  return out.Add(0, seconds, [&](float t) {
    const float k = t / seconds, p = (from + (to - from) * k * k) * (1 + 0.03f * rough * Sine(28 * t));
    phase += p / RATE;
    const float tone = Sine(phase) * 0.6f + Saw(phase, p / RATE) * 0.35f + hiss() * 0.2f * rough;
    throat.Run(tone, p * 1.9f, 2.2f), nose.Run(tone, p * 3.4f, 3);
    return (throat.mid + 0.5f * nose.mid + 0.3f * throat.low) * std::pow(Swell(t, seconds), 0.6f);
  });
}
// Dry bones that knock against each other, more and more seldom.
Track Rattle(int bones, float seconds, unsigned seed) {
  Track out(seconds);
  Hiss dice(seed);
  for (int i = 0; i < bones; ++i) {
    const float late = float(i) / float(bones);
    out.Add(seconds * 0.8f * late * (0.4f + 0.6f * late) + 0.02f * dice.Part(),
            Knock(620 + 700 * dice.Part(), 0.09f, {1, 2.3f, 3.9f}, 0.5f, seed + unsigned(i)), 1 - 0.6f * late);
  }
  return out;
}

std::vector<std::pair<std::string, Track>> All() {
  std::vector<std::pair<std::string, Track>> all;
  const auto add = [&](const std::string& name, Track track, float loud) { all.push_back({name, track.Loud(loud)}); };
  // ---- windows
  add("click", Knock(620, 0.09f, {1, 2.1f}, 0.5f, 1), 0.45f);
  add("open", Room(Notes({67, 74}, 0.07f, 0.35f, 0.2f), 0.2f, 0.25f, 0.2f), 0.4f);
  add("close", Room(Notes({74, 67}, 0.07f, 0.35f, 0.2f), 0.2f, 0.25f, 0.2f), 0.4f);
  add("error", Notes({55, 51}, 0.13f, 0.35f, 0).Filter([](float s) { return std::tanh(s * 2); }), 0.4f);
  {
    Track t;
    float at = 0;
    for (int n : {60, 64, 67, 72, 76})
      t.Add(at, Pluck(Pitch(n + 12), 1.6f, 0.35f, unsigned(n)), 0.8f),
          t.Add(at, Bell(Pitch(n + 12), 1.2f, 0.4f), 0.25f), at += 0.085f;
    for (int n : {60, 67, 72, 76, 79, 84})
      t.Add(at, Bell(Pitch(n), 2.0f, 0.5f), 0.28f), t.Add(at, Pluck(Pitch(n), 2.0f, 0.3f, unsigned(n)), 0.5f);
    add("level_up", Room(t, 0.6f, 0.5f, 0.9f), 0.7f);
  }
  {
    Track t;
    Hiss dice(5);
    for (int i = 0; i < 6; i++)
      t.Add(0.045f * float(i) + 0.02f * dice.Part(), Bell(2300 + 1900 * dice.Part(), 0.32f, 1),
            0.4f + 0.5f * dice.Part());
    add("coins", Room(t, 0.1f, 0.15f, 0.1f), 0.45f);
  }
  add("pickup", Room(Notes({72, 79, 84}, 0.045f, 0.28f, 0.1f), 0.2f, 0.2f, 0.15f), 0.4f);
  add("equip",
      Track()
          .Add(0, Burst(0.14f, 1300, 0.9f, 0.03f, 3), 0.9f)
          .Add(0.07f, Bell(1870, 0.4f, 1), 0.22f)
          .Add(0.08f, Bell(2650, 0.3f, 1), 0.14f)
          .Add(0.06f, Thump(190, 90, 0.16f), 0.7f),
      0.5f);
  // ---- bodies
  for (int i = 0; i < 3; i++) {
    const unsigned n = unsigned(i) + 1;
    add("footstep_" + std::to_string(n),
        Track()
            .Add(0, Thump(150 - 14 * float(i), 62, 0.13f))
            .Add(0.004f, Burst(0.10f, 900 + 260 * float(i), 0.7f, 0.016f, n), 0.95f)
            .Add(0.045f, Burst(0.07f, 2300, 0.8f, 0.010f, n + 9), 0.16f),
        0.34f);
    add("hit_" + std::to_string(n),
        Track()
            .Add(0, Thump(240 - 25 * float(i), 58, 0.26f))
            .Add(0, Burst(0.12f, 1500 - 280 * float(i), 0.6f, 0.014f, n + 20), 1.2f)
            .Add(0.01f, Burst(0.16f, 420, 1.2f, 0.030f, n + 30), 0.8f)
            .Filter([](float s) { return std::tanh(s * 1.6f); }),
        0.7f);
  }
  add("swing_1", Whoosh(0.30f, 350, 1900, 1.3f, 4), 0.42f), add("swing_2", Whoosh(0.38f, 260, 1350, 1.4f, 6), 0.42f);
  {
    Track t;
    for (float f : {523.f, 1187.f, 1764.f, 2683.f, 3529.f, 4873.f})
      t.Add(0, 0.9f, [=](float s) { return Sine(f * s) * Fall(s, 60 / f) * 0.5f * Rise(s, 0.001f); });
    add("hit_metal",
        Room(t.Add(0, Burst(0.05f, 4200, 0.7f, 0.006f, 8), 1.4f).Add(0, Thump(260, 110, 0.10f), 0.6f).Fade(0, 0.3f),
             0.25f, 0.2f, 0.2f),
        0.55f);
  }
  add("land", Track().Add(0, Thump(170, 50, 0.22f)).Add(0, Burst(0.16f, 700, 0.6f, 0.026f, 12), 0.9f), 0.5f);
  {
    Track t;
    float at = 0;
    for (int n : {64, 60, 57, 52}) t.Add(at, Pluck(Pitch(n), 1.5f, 0.55f, unsigned(n)), 0.8f), at += 0.17f;
    add("death", Room(t.Add(0, Thump(150, 42, 0.7f), 0.9f).Add(at - 0.1f, Thump(90, 38, 0.9f), 0.9f), 0.6f, 0.5f, 0.8f),
        0.6f);
  }
  add("monster_growl", Room(Growl(88, 0.95f, 1, 3), 0.3f, 0.25f, 0.2f), 0.6f);
  const auto last = [&](const std::string& who, const Track& cry, float loud = 0.5f) {
    add(who, Room(cry, 0.3f, 0.25f, 0.25f), loud);
  };
  last("wolf_death", Cry(950, 520, 0.22f, 0.4f, 61).Add(0.26f, Cry(700, 330, 0.42f, 0.3f, 62), 0.6f));
  last("boar_death", Cry(760, 1250, 0.20f, 2.2f, 63).Add(0.18f, Cry(1250, 420, 0.45f, 2.6f, 64), 0.9f));
  last("bat_death", Cry(3100, 2200, 0.12f, 0.8f, 65).Add(0.13f, Cry(2600, 900, 0.30f, 0.8f, 66), 0.7f), 0.4f);
  last("spider_death", Burst(0.5f, 3200, 1.5f, 0.12f, 67).Add(0.05f, Crackles(0.5f, 40, 1500, 3500, 68), 1.4f), 0.45f);
  last("goblin_death_1", Cry(520, 820, 0.14f, 1.4f, 69).Add(0.13f, Cry(820, 260, 0.50f, 1.6f, 70), 0.9f));
  last("goblin_death_2", Cry(700, 430, 0.18f, 1.4f, 71).Add(0.22f, Cry(480, 210, 0.45f, 1.8f, 72), 0.9f));
  last("bones_1", Rattle(4, 0.25f, 73), 0.45f), last("bones_2", Rattle(5, 0.28f, 80), 0.45f);
  last("bones_fall", Rattle(16, 1.1f, 90).Add(0.15f, Thump(130, 60, 0.2f), 0.6f));
  for (int i = 0; i < 2; i++) {
    const unsigned n = unsigned(i) + 1;
    const float k = float(i);
    add("footstep_wood_" + std::to_string(n),
        Track().Add(0, Knock(190 - 22 * k, 0.16f, {1, 1.7f, 2.6f}, 0.8f, n + 40)).Add(0, Thump(140, 70, 0.1f), 0.7f),
        0.34f);
    add("footstep_stone_" + std::to_string(n),
        Track()
            .Add(0, Burst(0.06f, 2500 - 300 * k, 1.1f, 0.007f, n + 42))
            .Add(0.002f, Knock(720 - 70 * k, 0.06f, {1, 1.8f}, 0.5f, n + 44), 0.4f)
            .Add(0, Thump(170, 80, 0.08f), 0.6f),
        0.3f);
    Track splash(0.5f);  // a push through water, and the drops that fall back
    Hiss hiss(n + 46), dice(n + 48);
    Band band;
    splash.Add(0, 0.4f, [&](float t) {
      band.Run(hiss(), 700 + 900 * Swell(t, 0.4f), 0.7f);
      return band.mid * Swell(t, 0.4f) * 0.8f;
    });
    for (float at = 0.12f; at < 0.42f; at += 0.03f + 0.05f * dice.Part()) {
      const float pitch = 500 + 900 * dice.Part();
      splash.Add(at, 0.05f, [=](float t) { return 0.22f * Sine(pitch * t * (1 + 3 * t)) * Swell(t, 0.05f); });
    }
    add("splash_" + std::to_string(n), splash, 0.32f);
    Track squish(0.3f);  // a slime sets itself down
    float phase = 0;
    squish.Add(0, 0.26f, [&](float t) {
      phase += (150 + 260 * Swell(t, 0.26f) - 30 * k) / RATE;
      return (Sine(phase) + 0.4f * Sine(phase * 2.1f)) * Swell(t, 0.26f) * (0.6f + 0.4f * Sine(t * 37));
    });
    add("squish_" + std::to_string(n), squish.Add(0.02f, Burst(0.12f, 900, 1.5f, 0.03f, n + 50), 0.5f), 0.36f);
  }
  {
    Track t;  // three swallows and a breath of relief
    for (int i = 0; i < 3; i++)
      t.Add(0.17f * float(i), 0.12f,
            [i](float s) { return Sine((190 + 24 * float(i)) * s * (1 + 5.5f * s)) * Swell(s, 0.12f); });
    add("drink", t.Add(0.55f, Whoosh(0.3f, 700, 1500, 1.2f, 52), 0.35f), 0.45f);
  }
  add("eat",
      Track()
          .Add(0, Crackles(0.16f, 120, 900, 3200, 53), 1.f)
          .Add(0, Thump(210, 120, 0.08f), 0.3f)
          .Add(0.24f, Crackles(0.16f, 100, 700, 2600, 54), 0.8f)
          .Add(0.24f, Thump(190, 110, 0.08f), 0.3f),
      0.42f);
  // ---- weapons and magic
  add("arrow", Track().Add(0, Pluck(165, 0.25f, 0.3f, 3), 0.8f).Add(0.015f, Whoosh(0.30f, 900, 3600, 2.2f, 14), 0.7f),
      0.45f);
  {
    Track t;
    Hiss hiss(15);
    Band deep, air;
    t.Add(0, 1.1f,
          [&](float s) {
            const float swell = Rise(s, 0.07f) * Fall(std::max(0.f, s - 0.12f), 0.17f);
            deep.Run(hiss(), 220 + 900 * swell, 0.8f), air.Run(hiss(), 1500 + 1400 * swell, 0.9f);
            return (deep.low * 1.6f + air.mid * 0.35f * (0.7f + 0.3f * Sine(s * 23))) * swell;
          })
        .Add(0, Thump(180, 45, 0.5f), 0.8f)
        .Add(0.05f, Crackles(0.8f, 45, 900, 4000, 16), 0.35f);
    add("fireball", t.Fade(0.004f, 0.3f), 0.65f);
  }
  {
    Track t;
    float at = 0;
    for (int n : {67, 71, 74, 79, 83, 86})
      t.Add(at, Pluck(Pitch(n), 1.3f, 0.5f, unsigned(n)), 0.6f), t.Add(at, Bell(Pitch(n + 12), 0.9f, 0.2f), 0.16f),
          at += 0.07f;
    for (int n : {55, 62, 67, 71})
      t.Add(0.05f, 1.4f, [=](float s) {
        return 0.16f * (Sine(Pitch(n) * s) + 0.4f * Sine(Pitch(n) * 2.003f * s)) * Swell(s, 1.4f);
      });
    add("heal", Room(t, 0.6f, 0.5f, 0.7f), 0.5f);
  }
  {
    Track t = Whoosh(0.75f, 500, 3200, 2.5f, 18);
    float phase = 0;
    t.Add(0, 0.75f, [&](float s) {
      phase += (330 + 700 * s * s) / RATE;
      return 0.35f * (Sine(phase) + 0.5f * Sine(phase * 1.5f) + 0.3f * Sine(phase * 2.01f)) * Swell(s, 0.75f) *
             (0.8f + 0.2f * Sine(s * 14));
    });
    add("cast", Room(t.Add(0.55f, Bell(Pitch(88), 0.7f, 0.5f), 0.3f), 0.5f, 0.4f, 0.4f), 0.5f);
  }
  {
    Track t(2.4f);
    Hiss hiss(19);
    Band band;
    float phase = 0;
    t.Add(0, 2.4f, [&](float s) {
      const float swell = Swell(s, 2.4f);
      phase += (98 + 24 * swell) / RATE;
      band.Run(hiss(), 500 + 1500 * swell + 260 * Sine(s * 3), 4);
      float tone = 0;
      for (float k : {1.f, 1.5f, 2.01f, 3.02f, 4.f}) tone += Sine(phase * k + 0.1f * Sine(s * k * 1.3f)) / (k + 0.6f);
      return (tone * 0.5f + band.mid * 0.7f) * swell;
    });
    add("portal", Room(t, 0.7f, 0.6f, 0.8f), 0.55f);
  }
  add("zap",
      Track()
          .Add(0, 0.28f,
               [](float s) {
                 return (Sine(1500 * s - 2100 * s * s) + 0.4f * Sine(2260 * s - 3000 * s * s)) * Fall(s, 0.05f);
               })
          .Add(0, Burst(0.16f, 3400, 1.5f, 0.02f, 55), 0.6f)
          .Fade(0.002f, 0.05f),
      0.36f);
  add("musket",
      Room(Track()
               .Add(0, Burst(0.4f, 1100, 0.5f, 0.03f, 56), 2.2f)
               .Add(0, Thump(230, 38, 0.6f), 1.3f)
               .Add(0.04f, Burst(0.8f, 320, 0.6f, 0.14f, 57), 1.1f)
               .Filter([](float s) { return std::tanh(s * 1.8f); }),
           0.8f, 0.35f, 0.7f),
      0.75f);
  {
    Track t(1.6f);
    Hiss hiss(58), dice(59);
    Band band;
    t.Add(0, Burst(0.25f, 3800, 0.5f, 0.03f, 60), 2.f).Add(0, 1.6f, [&](float s) {
      const float roll = Fall(s, 0.3f) * (0.7f + 0.3f * Sine(s * 9 + 0.3f * Sine(s * 4)));
      band.Run(hiss(), 130 + 500 * Fall(s, 0.12f), 0.7f);
      return band.low * roll * 1.6f;
    });
    add("thunder", t.Filter([](float s) { return std::tanh(s * 1.5f); }).Fade(0.002f, 0.4f), 0.65f);
    Track ice;
    for (int i = 0; i < 9; i++)
      ice.Add(0.035f * float(i) * (0.6f + 0.8f * dice.Part()), Bell(2500 + 2600 * dice.Part(), 0.35f, 0.6f),
              0.3f + 0.5f * dice.Part());
    add("ice", Room(ice.Add(0, Burst(0.2f, 5200, 0.9f, 0.03f, 61), 0.5f), 0.4f, 0.3f, 0.4f), 0.42f);
    Track poison;
    for (float at = 0; at < 0.5f; at += 0.04f + 0.05f * dice.Part()) {
      const float pitch = 180 + 300 * dice.Part();
      poison.Add(at, 0.09f, [=](float s) { return Sine(pitch * s * (1 + 6 * s)) * Swell(s, 0.09f); });
    }
    add("bubbles", Room(poison, 0.2f, 0.2f, 0.2f), 0.42f);
  }
  add("buff",
      Room(Track().Add(0, Notes({67, 72, 76}, 0.06f, 0.6f, 0.3f)).Add(0.12f, Bell(Pitch(88), 0.8f, 0.4f), 0.3f), 0.5f,
           0.4f, 0.5f),
      0.4f);
  add("debuff", Room(Notes({64, 60, 57}, 0.08f, 0.6f, 0.6f), 0.5f, 0.35f, 0.4f), 0.4f);
  add("dizzy",
      Track()
          .Add(0, 0.6f, [](float s) { return Sine(620 * s + 3.2f * Sine(7 * s)) * Swell(s, 0.6f) * 0.7f; })
          .Add(0, Thump(260, 90, 0.16f)),
      0.34f);
  add("whistle",
      Room(Track()
               .Add(0, 0.22f, [](float s) { return Sine(1500 * s + 900 * s * s) * Swell(s, 0.22f); })
               .Add(0.27f, 0.4f, [](float s) { return Sine(1750 * s + 700 * s * s) * Swell(s, 0.4f); }),
           0.7f, 0.4f, 0.6f),
      0.36f);
  add("critical",
      Track()
          .Add(0, Thump(300, 46, 0.34f))
          .Add(0, Burst(0.18f, 1900, 0.6f, 0.02f, 62), 1.4f)
          .Add(0.01f, Bell(980, 0.35f, 1), 0.3f)
          .Filter([](float s) { return std::tanh(s * 1.9f); }),
      0.75f);
  // ---- work and doors
  add("timber",
      Room(Track()
               .Add(0, Crackles(0.5f, 45, 500, 1900, 65), 1.1f)
               .Add(0.42f, Thump(140, 40, 0.5f), 1.2f)
               .Add(0.42f, Crackles(0.4f, 90, 900, 3600, 66), 0.6f),
           0.4f, 0.3f, 0.4f),
      0.6f);
  add("wood_chop",
      Room(Track()
               .Add(0, Knock(310, 0.30f, {1, 1.62f, 2.45f, 3.9f}, 2.4f, 21))
               .Add(0, Thump(210, 80, 0.14f), 0.8f)
               .Add(0.03f, Burst(0.08f, 2600, 1, 0.012f, 22), 0.25f),
           0.15f, 0.15f, 0.1f),
      0.6f);
  {
    Track t = Knock(1150, 0.40f, {1, 1.83f, 2.71f, 3.64f}, 2, 23);
    t.Add(0, Thump(240, 90, 0.12f), 0.9f).Add(0.02f, Crackles(0.35f, 60, 700, 2600, 24), 0.8f);
    add("stone_hit", Room(t, 0.2f, 0.15f, 0.1f), 0.55f);
  }
  const auto creak = [](float seconds, float from, float to,
                        unsigned seed) {  // wood sticks and slips: pulses that ring
    Track t(seconds + 0.2f);
    Hiss dice(seed);
    for (float at = 0.01f; at < seconds;) {
      const float k = at / seconds, pace = from + (to - from) * k;
      t.Add(at, Knock(560 + 240 * k, 0.05f, {1, 1.9f, 3.1f}, 0.3f, seed),
            (0.5f + 0.5f * dice.Part()) * std::sin(3.1415927f * std::min(1.f, 0.1f + k)));
      at += (0.85f + 0.3f * dice.Part()) / pace;
    }
    return t;
  };
  add("door_open",
      Room(Track().Add(0, Knock(900, 0.06f, {1, 2.3f}, 1, 25), 0.8f).Add(0.08f, creak(0.55f, 46, 92, 26), 0.6f), 0.3f,
           0.25f, 0.2f),
      0.42f);
  add("door_close",
      Room(Track()
               .Add(0, creak(0.18f, 80, 50, 27), 0.35f)
               .Add(0.20f, Thump(150, 55, 0.28f), 1.1f)
               .Add(0.20f, Knock(240, 0.2f, {1, 1.7f, 2.6f}, 1.5f, 28), 0.8f)
               .Add(0.27f, Knock(1000, 0.05f, {1, 2.3f}, 1, 29), 0.4f),
           0.35f, 0.3f, 0.3f),
      0.55f);
  // ---- places, without end
  {
    Track t(7);
    Hiss hiss(31);
    Band deep, air;
    t.Add(0, 7, [&](float s) {
      deep.Run(hiss(), 170 + 50 * Sine(s * 0.9f), 0.6f), air.Run(hiss(), 900, 0.6f);
      return deep.low * 0.6f * (0.85f + 0.15f * Sine(s * 2.3f)) + air.mid * 0.035f;
    });
    add("campfire_loop", t.Add(0, Crackles(7, 13, 900, 4200, 32), 0.55f).Loop(1), 0.4f);
  }
  {
    Track t(12);
    Hiss hiss(33);
    Band one, two;
    t.Add(0, 12, [&](float s) {
      const float gust = 0.5f + 0.28f * Sine(s * 0.17f) + 0.18f * Sine(s * 0.31f + 0.3f);
      one.Run(hiss(), 260 + 420 * gust, 2.2f), two.Run(hiss(), 700 + 900 * gust, 5);
      return one.mid * (0.35f + gust) + two.mid * 0.22f * gust * gust;
    });
    add("wind_loop", t.Loop(2), 0.34f);
  }
  {
    Track t(9);
    Hiss hiss(35), dice(36);
    Band one, two;
    t.Add(0, 9, [&](float s) {
      one.Run(hiss(), 750 + 120 * Sine(s * 0.7f), 0.6f), two.Run(hiss(), 2600, 0.7f);
      return one.mid * 0.12f + two.mid * 0.05f;
    });
    for (float at = 0; at < 8.8f; at += 0.006f + 0.03f * dice.Part()) {  // bubbles: short tones that rise
      const float pitch = 350 + 1300 * dice.Part() * dice.Part(), length = 0.03f + 0.05f * dice.Part(),
                  loud = 0.05f + 0.16f * std::pow(dice.Part(), 3.f);
      t.Add(at, length, [=](float s) {
        return loud * Sine(pitch * s * (1 + 2.2f * s)) * Swell(s, length) * Fall(s, length * 0.4f);
      });
    }
    add("water_loop", t.Loop(1), 0.34f);
  }
  {
    Track t(14);
    Hiss hiss(37);
    Band one, two;
    t.Add(0, 14, [&](float s) {
      const float gust = 0.45f + 0.25f * Sine(s * 0.14f) + 0.2f * Sine(s * 0.37f + 0.2f);
      one.Run(hiss(), 1000 + 700 * gust, 0.8f), two.Run(hiss(), 3000, 0.8f);
      return (one.mid + 0.25f * two.mid) * gust * (0.3f + gust);
    });
    add("leaves_loop", t.Loop(2), 0.34f);
  }
  {
    Track t(17);  // frogs, near and far
    Hiss dice(38);
    for (float at = 0.2f; at < 15.5f; at += 0.3f + 1.5f * dice.Part()) {
      const float pitch = 230 + 280 * dice.Part(), pace = 14 + 12 * dice.Part(), length = 0.3f + 0.5f * dice.Part(),
                  loud = 0.15f + 0.85f * std::pow(dice.Part(), 2.f);
      t.Add(at, length, [=](float s) {
        const float pulse = s * pace - std::floor(s * pace);
        return loud * Swell(s, length) * Swell(pulse, 0.7f) * (Sine(pitch * s) + 0.45f * Sine(pitch * 2.02f * s));
      });
    }
    add("frogs_loop", Room(t, 0.7f, 0.6f, 0).Loop(1), 0.4f);
  }
  return all;
}
}  // namespace

void MakeSounds(Studio& studio) {
  const auto all = All();
  for (const auto& [name, track] : all) WriteOgg(studio.Path("sounds/" + name + ".ogg"), track, nullptr, 0.3f);
  std::vector<std::pair<std::string, Picture>> portraits;
  if (studio.Sheets())
    for (const auto& [name, track] : all) portraits.push_back({name, Portrait(track, 190, 150)});
  studio.Board("sounds", portraits);
}
}  // namespace art
