// Shields, and what serves as one. Their faces look to +z.
#include <cmath>

#include "Armor.h"
#include "Wood.h"

namespace art {
namespace {
const Color BLUE = Rgb(0x3D78B4), BRIGHT = Rgb(0xF4F8FC), SILVER = Rgb(0xD5DEE8), DARK_SILVER = Rgb(0x8E9BAD);

Ring Bold(Ring ring, Color above) {
  ring.above = above;
  return ring;
}
// The outline of a knight's shield, this large and this far ahead.
Ring Outline(float size, float z, Color color) {
  Ring ring{{}, color};
  for (vec2 p : {vec2(0, -0.36f), vec2(0.20f, -0.18f), vec2(0.26f, 0.05f), vec2(0.25f, 0.27f), vec2(0, 0.32f),
                 vec2(-0.25f, 0.27f), vec2(-0.26f, 0.05f), vec2(-0.20f, -0.18f)})
    ring.at.push_back({p.x * size, p.y * size, z - p.x * p.x * 0.7f * size});
  return ring;
}
Mesh Boss(float size, Color metal) {
  return Lathe({{0, 0.075f, metal}, {0.04f, 0.05f, Bright(metal, 1.15f)}, {0.055f, 0, BRIGHT}}, 6, OPEN, 20)
      .Scale(vec3(size))
      .Turn(90, {1, 0, 0})
      .Move({0, 0.01f, 0.07f});
}

Mesh Painted() {
  return Loft({Outline(0.98f, -0.02f, Rgb(0x6E4728)),
               Bold(Outline(1, 0.015f, GOLD), GOLD),
               Bold(Outline(0.86f, 0.045f, GOLD), BLUE),
               {{{0, 0.0f, 0.085f}}, Bright(BLUE, 1.25f)}},
              START, 25)
      .Join(Boss(1, GOLD));
}

// A lid, dented by soup and worse, with the knob that one lifts it by.
Mesh PotLid() {
  const Color tin = Rgb(0xA4ADB8), dull = Rgb(0x727C8A), knob = Rgb(0x8A4E2C);
  Mesh m = Lathe({{-0.02f, 0.225f, dull},
                  {0.005f, 0.245f, dull},
                  {0.022f, 0.235f, tin},
                  {0.026f, 0.190f, dull},
                  {0.070f, 0.135f, tin},
                  {0.092f, 0, BRIGHT}},
                 12, START, 25);
  return m
      .Join(Lathe({{0.085f, 0.024f, knob},
                   {0.115f, 0.022f, knob},
                   {0.135f, 0.045f, knob},
                   {0.160f, 0.030f, Bright(knob, 1.3f)}},
                  7, END, 30))
      .Turn(90, {1, 0, 0});
}

// Boards of the old village oak, round as the trunk was, held by iron.
Mesh OakShield() {
  const Color iron = Rgb(0x6F7884);
  Mesh m = Lathe({{-0.02f, 0.300f, DARK_WOOD}, {0.015f, 0.325f, iron}, {0.045f, 0.300f, iron}, {0.046f, 0.265f, iron}},
                 12, START, 25)
               .Turn(90, {1, 0, 0});
  constexpr int BOARDS = 5;
  constexpr float RADIUS = 0.275f, WIDE = 2 * RADIUS / BOARDS;
  for (int i = 0; i < BOARDS; i++) {
    const float x = (float(i) - (BOARDS - 1) * 0.5f) * WIDE,
                half = std::sqrt(RADIUS * RADIUS - std::pow(std::abs(x) + WIDE * 0.2f, 2.f));
    m.Join(Box({x, 0, 0.035f}, {WIDE * 0.94f, half * 2, 0.034f}, Bright(WOOD, i % 2 ? 0.92f : 1.12f)));
  }
  m.Join(Box({0, 0, 0.054f}, {0.54f, 0.045f, 0.014f}, iron));
  return m.Join(Boss(1.15f, Rgb(0x98A2B0)));
}

// An oval tray with a handle at each end, polished for four hundred years.
Mesh SilverTray() {
  Mesh m = Lathe({{-0.012f, 0.300f, DARK_SILVER},
                  {0.034f, 0.365f, SILVER},
                  {0.046f, 0.350f, BRIGHT},
                  {0.012f, 0.285f, DARK_SILVER},
                  {0.020f, 0.190f, SILVER},
                  {0.034f, 0, BRIGHT}},
                 14, START, 25, 0.5f)
               .Turn(90, {1, 0, 0})
               .Scale({0.76f, 1, 1});
  for (const float end : {1.f, -1.f})
    m.Join(Tube({{{-0.085f, 0.335f * end, 0.035f}, 0.013f, GOLD},
                 {{-0.060f, 0.415f * end, 0.045f}, 0.017f, GOLD},
                 {{0.060f, 0.415f * end, 0.045f}, 0.017f, GOLD},
                 {{0.085f, 0.335f * end, 0.035f}, 0.013f, GOLD}},
                5, OPEN));
  return m.Join(
      Lathe({{0.024f, 0.075f, GOLD}, {0.040f, 0.060f, GOLD}, {0.044f, 0, BRIGHT}}, 8, OPEN, 20).Turn(90, {1, 0, 0}));
}
}  // namespace

std::vector<std::pair<std::string, Mesh>> Shields() {
  return {{"shield", Painted()}, {"pot_lid", PotLid()}, {"oak_shield", OakShield()}, {"silver_tray", SilverTray()}};
}
}  // namespace art
