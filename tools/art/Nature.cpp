// Trees, stones and all that grows.
#include <cmath>

#include "Studio.h"

namespace art {
namespace {
const Color BARK = Rgb(0x8A6242), DARK_BARK = Rgb(0x634228), STONE = Rgb(0xA9A49C), DARK_STONE = Rgb(0x77737A);

// A cloud of leaves: warm where the sun falls, cool below.
Mesh Leaves(vec3 at, vec3 radius, Color low, Color high, unsigned seed) {
  return Rock(radius, 1, low, high, seed, 0.28f).Crease(30).Move(at);
}

Mesh Oak(float size) {
  const Color low = Rgb(0x4E8A3A), high = Rgb(0xA9CF52);
  Mesh m = Tube({{{0, -0.1f, 0}, 0.34f, DARK_BARK},
                 {{0.02f, 0.35f, 0}, 0.19f, BARK},
                 {{0.05f, 1.3f, 0.02f}, 0.14f, BARK},
                 {{-0.02f, 2.3f, 0}, 0.09f, BARK}},
                6, OPEN, 25);
  m.Join(Tube({{{0.05f, 1.25f, 0}, 0.08f, BARK}, {{0.7f, 2.0f, 0.1f}, 0.04f, BARK}}, 4, OPEN, 25));
  m.Join(Leaves({0, 3.0f, 0}, {1.25f, 1.0f, 1.2f}, low, high, 3))
      .Join(Leaves({0.85f, 2.35f, 0.25f}, {0.75f, 0.6f, 0.7f}, low, Mix(low, high, 0.8f), 5));
  m.Join(Leaves({-0.75f, 2.45f, -0.2f}, {0.8f, 0.62f, 0.75f}, low, Mix(low, high, 0.8f), 9));
  return m.Scale(vec3(size));
}
Mesh Pine(float size) {
  const Color low = Rgb(0x2F6B52), high = Rgb(0x5FA566);
  Mesh m = Lathe({{-0.1f, 0.20f, DARK_BARK}, {0.3f, 0.13f, BARK}, {1.2f, 0.10f, BARK}}, 5, OPEN, 25);
  for (int i = 0; i < 4; i++) {
    const float y = 0.75f + 0.78f * float(i), r = 1.15f - 0.24f * float(i);
    std::vector<vec3> star;
    for (int k = 0; k < 12; k++) {  // the lower edge hangs in points
      const float a = (float(k) + float(i) * 0.7f) * PI / 6, out = k % 2 ? r * 0.78f : r;
      star.push_back({std::sin(a) * out, y + (k % 2 ? 0.10f : -0.02f), std::cos(a) * out});
    }
    m.Join(Loft({{star, low}, {{{0, y + 1.25f - 0.05f * float(i), 0}}, high}}, OPEN, 15));
    m.Join(Loft({{{{0, y + 0.25f, 0}}, Bright(low, 0.7f)}, {star, Bright(low, 0.7f)}}, OPEN, 15));
  }
  return m.Scale(vec3(size));
}
Mesh Birch(float size) {
  const Color white = Rgb(0xECE6DA), low = Rgb(0xC98B2E), high = Rgb(0xF4CE5A);
  Mesh m = Tube({{{0, -0.1f, 0}, 0.16f, Rgb(0x9C9088)},
                 {{0, 0.3f, 0}, 0.10f, white},
                 {{0.08f, 1.7f, 0}, 0.08f, white},
                 {{0, 3.0f, 0}, 0.04f, white}},
                5, OPEN, 25);
  for (float y : {0.7f, 1.15f, 1.5f})  // dark marks in the bark
    m.Join(Box({0.03f + y * 0.02f, y, 0.085f - y * 0.005f}, {0.07f, 0.03f, 0.02f}, Rgb(0x4A4240)));
  m.Join(Leaves({0, 3.1f, 0}, {0.75f, 1.05f, 0.75f}, low, high, 13))
      .Join(Leaves({0.45f, 2.35f, 0.15f}, {0.5f, 0.5f, 0.5f}, low, high, 14));
  m.Join(Leaves({-0.4f, 2.55f, -0.1f}, {0.5f, 0.5f, 0.5f}, low, high, 15));
  return m.Scale(vec3(size));
}
Mesh Stone(vec3 radius, unsigned seed, int detail = 1) {
  Mesh m = Rock(radius, detail, DARK_STONE, Rgb(0xC9C3B4), seed, 0.45f).Bend([=](vec3 p) {
    // Sunk into the ground, where it is widest.
    const float y = p.y - radius.y * 0.12f;
    return y < 0 ? vec3(p.x * 1.12f, std::max(y, -0.08f), p.z * 1.12f) : vec3(p.x, y, p.z);
  });
  // Moss where rain stays.
  return m.Paint([=](vec3 p, Color c) { return p.y > radius.y * 0.62f ? Mix(c, Rgb(0x8FAE5A), 0.45f) : c; });
}
Mesh GrassTuft(int blades, float height, unsigned seed, Color low, Color high) {
  Mesh m;
  for (int i = 0; i < blades; i++) {
    const unsigned n = unsigned(i) * 4;
    const float a = (float(i) + Noise(seed, n)) * 2 * PI / float(blades), r = 0.10f * Noise(seed, n + 1),
                tall = height * (0.65f + 0.35f * Noise(seed, n + 2));
    const vec3 out(std::sin(a), 0, std::cos(a)), side(out.z, 0, -out.x), foot = out * r;
    const vec3 tip = foot + out * (0.25f + 0.3f * Noise(seed, n + 3)) * tall + vec3(0, tall, 0);
    // Both faces, for it is thin as paper.
    const int x = m.Add(foot - side * 0.022f), y = m.Add(foot + side * 0.022f), z = m.Add(tip);
    for (auto t : {std::array{x, y, z}, std::array{y, x, z}}) m.faces.push_back({t, {low, low, high}, 0});
  }
  return m;
}
}  // namespace

void MakeNature(Studio& studio) {
  const Shade tree{0.8f, 1.2f, true};
  studio.Keep("tree_oak_large", Oak(1.25f), tree), studio.Keep("tree_oak_small", Oak(0.8f), tree);
  studio.Keep("tree_pine_large", Pine(1.35f), tree), studio.Keep("tree_pine_small", Pine(0.8f), tree);
  studio.Keep("tree_birch_large", Birch(1.25f), tree), studio.Keep("tree_birch_small", Birch(0.8f), tree);
  studio.Keep("rock_1", Stone({0.55f, 0.45f, 0.5f}, 21)), studio.Keep("rock_2", Stone({0.9f, 0.55f, 0.65f}, 22));
  studio.Keep("rock_3", Stone({0.8f, 1.25f, 0.7f}, 23)), studio.Keep("rock_4", Stone({0.22f, 0.15f, 0.2f}, 24, 0));
  studio.Keep("grass", GrassTuft(9, 0.34f, 31, Rgb(0x4F8A3C), Rgb(0xB7D76A)), {0});
  studio.Sheet("nature",
               {"tree_oak_large", "tree_oak_small", "tree_pine_large", "tree_pine_small", "tree_birch_large",
                "tree_birch_small", "rock_1", "rock_2", "rock_3", "rock_4", "grass"},
               266);
}
}  // namespace art
