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

Mesh Oak(bool large) {
  const Color low = Rgb(0x4E8A3A), high = Rgb(0xA9CF52);
  const float t = large ? 1.25f : 0.85f;
  Mesh m = Tube({{{0, -0.1f, 0}, 0.34f, DARK_BARK},
                 {{0.02f, 0.35f, 0}, 0.19f, BARK},
                 {{0.05f, 1.3f, 0.02f}, 0.14f, BARK},
                 {{-0.02f, 2.3f, 0}, 0.09f, BARK}},
                6, OPEN, 25);
  if (!large)
    return m.Join(Leaves({0.05f, 2.35f, 0}, {1.0f, 0.85f, 0.95f}, low, high, 43))
        .Join(Leaves({-0.6f, 1.95f, 0.25f}, {0.55f, 0.45f, 0.5f}, low, Mix(low, high, 0.8f), 45))
        .Scale(vec3(t));
  m.Join(Tube({{{0.05f, 1.25f, 0}, 0.08f, BARK}, {{0.7f, 2.0f, 0.1f}, 0.04f, BARK}}, 4, OPEN, 25));
  m.Join(Leaves({0, 3.0f, 0}, {1.25f, 1.0f, 1.2f}, low, high, 3))
      .Join(Leaves({0.85f, 2.35f, 0.25f}, {0.75f, 0.6f, 0.7f}, low, Mix(low, high, 0.8f), 5));
  m.Join(Leaves({-0.75f, 2.45f, -0.2f}, {0.8f, 0.62f, 0.75f}, low, Mix(low, high, 0.8f), 9));
  return m.Scale(vec3(t));
}
const Color SNOW = Rgb(0xCFDBEB);
// Covers whatever faces the sky.
Mesh Snowy(Mesh m) {
  for (Mesh::Face& f : m.faces) {
    const vec3 a = m.points[f.point[0]].at;
    const vec3 up = glm::cross(m.points[f.point[1]].at - a, m.points[f.point[2]].at - a);
    if (up.y > 0.3f * glm::length(up)) f.color.fill(SNOW);
  }
  return m;
}
// Its needles begin so high above the ground.
Mesh Pine(float size, int layers, float stem, bool isSnowy = false) {
  const Color low = Rgb(0x2F6B52), high = Rgb(0x5FA566);
  Mesh m = Lathe({{-0.1f, 0.20f, DARK_BARK}, {0.3f, 0.13f, BARK}, {stem + 0.45f, 0.10f, BARK}}, 5, OPEN, 25);
  for (int i = 4 - layers; i < 4; i++) {
    const float y = stem + 0.78f * float(i - 4 + layers), r = 1.15f - 0.24f * float(i);
    std::vector<vec3> star;
    for (int k = 0; k < 12; k++) {  // the lower edge hangs in points
      const float a = (float(k) + float(i) * 0.7f) * PI / 6, out = k % 2 ? r * 0.78f : r;
      star.push_back({std::sin(a) * out, y + (k % 2 ? 0.10f : -0.02f), std::cos(a) * out});
    }
    const vec3 tip{0, y + 1.25f - 0.05f * float(i), 0};
    if (!isSnowy) {
      m.Join(Loft({{star, low}, {{tip}, high}}, OPEN, 15));
    } else {  // only the points of its branches look out
      std::vector<vec3> rim;
      for (int k = 0; k < 12; k++) rim.push_back(glm::mix(star[size_t(k)], tip, k % 2 ? 0.12f : 0.42f));
      m.Join(Loft({{star, low}, {rim, Mix(low, high, 0.6f), {}, SNOW}, {{tip}, SNOW}}, OPEN, 15));
    }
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
  if (size > 1) m.Join(Leaves({-0.4f, 2.55f, -0.1f}, {0.5f, 0.5f, 0.5f}, low, high, 15));
  return m.Scale(vec3(size));
}
// Painted round a trunk that may be felled; as wide as 1, to be scaled to the tree.
Mesh PaintedRing() {
  const Color paint = Rgb(0xF6D743), edge = Rgb(0xD9B12E);
  return Lathe({{-0.08f, 1, edge}, {-0.05f, 1.02f, paint}, {0.05f, 1.02f, paint}, {0.08f, 0.98f, edge}}, 7, OPEN, 25)
      .Jitter(0.015f, 87);
}
Mesh Stone(vec3 radius, unsigned seed, int detail = 1) {
  Mesh m = Rock(radius, detail, DARK_STONE, Rgb(0xC9C3B4), seed, 0.45f).Bend([=](vec3 p) {
    // Sunk into the ground, where it is widest.
    const float y = p.y - radius.y * 0.12f, wide = glm::length(vec2(p.x / radius.x, p.z / radius.z));
    const float out = y < 0.05f && wide > 0.3f ? std::max(1.f, 1.04f / wide) : 1;
    return vec3(p.x * out, std::max(y, -0.08f), p.z * out);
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
    for (auto t : {std::array{x, y, z}, std::array{y, x, z}}) m.faces.push_back({t, {low, low, high}, AS_GROUND});
  }
  return m;
}
Mesh Bush(bool berries, unsigned seed) {
  const Color low = Rgb(0x3F7A3A), high = Rgb(0x92C255);
  Mesh m = Leaves({0, 0.32f, 0}, {0.52f, 0.42f, 0.48f}, low, high, seed)
               .Join(Rock({0.34f, 0.28f, 0.32f}, 0, low, high, seed + 1, 0.3f).Move({0.42f, 0.20f, 0.12f}));
  m.Join(Rock({0.30f, 0.24f, 0.30f}, 0, low, high, seed + 2, 0.3f).Move({-0.40f, 0.18f, 0.10f}));
  if (berries)
    for (vec3 p :
         {vec3(0.15f, 0.50f, 0.42f), vec3(-0.18f, 0.42f, 0.45f), vec3(0.35f, 0.36f, 0.36f), vec3(0.02f, 0.30f, 0.50f),
          vec3(-0.38f, 0.36f, 0.30f), vec3(0.25f, 0.62f, 0.22f), vec3(-0.1f, 0.66f, 0.25f)})
      m.Join(Lathe({{-0.04f, 0, Rgb(0xB8283A)}, {0, 0.042f, Rgb(0xD83A45)}, {0.04f, 0, Rgb(0xF0605A)}}, 4, OPEN, 60)
                 .Move(p));
  return m.Bend([](vec3 p) { return vec3(p.x, std::max(p.y, 0.f), p.z); });
}
// A boulder whose crystals or nuggets tell what is in it.
Mesh Ore(Color metal, unsigned seed) {
  Mesh m = Stone({0.62f, 0.55f, 0.55f}, seed);
  for (int i = 0; i < 7; i++) {
    const float a = float(i) * 0.9f + 0.3f, up = 0.25f + 0.35f * Noise(seed, unsigned(i));
    const vec3 out = glm::normalize(vec3(std::sin(a), up * 1.6f, std::cos(a)));
    m.Join(
        Lathe({{-0.1f, 0.06f, metal}, {0.10f, 0.07f, metal}, {0.17f, 0, Mix(metal, Rgb(0xFFFFFF), 0.6f)}}, 5, OPEN, 10)
            .Turn(glm::degrees(std::acos(out.y)), {out.z, 0, -out.x})
            .Move(out * vec3(0.56f, 0.47f, 0.50f)));
  }
  return m;
}
Mesh Leaf(vec3 foot, vec3 way, float length, float width, Color low, Color high) {
  Mesh m;  // folded along its middle, seen from both sides
  const vec3 side = glm::normalize(glm::cross(way, vec3(0, 1, 0))) * width,
             middle = foot + way * length * 0.5f + vec3(0, length * 0.2f, 0), tip = foot + way * length;
  const int a = m.Add(foot), b = m.Add(middle + side), c = m.Add(tip), d = m.Add(middle - side);
  for (auto t : {std::array{a, b, c}, std::array{a, c, d}, std::array{a, c, b}, std::array{a, d, c}})
    m.faces.push_back(
        {t, {low, t[1] == c ? high : Mix(low, high, 0.6f), t[2] == c ? high : Mix(low, high, 0.6f)}, AS_GROUND});
  return m;
}
Mesh Herb() {
  Mesh m;
  const Color low = Rgb(0x2F7F58), high = Rgb(0x7FD69A);
  for (int i = 0; i < 7; i++) {
    const float a = float(i) * 0.9f;
    m.Join(Leaf({0, 0.02f, 0}, glm::normalize(vec3(std::sin(a), 0.55f + 0.12f * float(i % 3), std::cos(a))), 0.30f,
                0.055f, low, high));
  }
  for (vec3 p : {vec3(0.05f, 0.34f, 0.02f), vec3(-0.06f, 0.30f, 0.05f), vec3(0, 0.38f, -0.05f)})
    m.Join(Tube({{{p.x * 0.3f, 0, p.z * 0.3f}, 0.008f, low}, {p, 0.006f, low}}, 3, OPEN))
        .Join(Rock(vec3(0.036f), 0, Rgb(0x7A5AE0, 0.6f), Rgb(0xC9B2FF, 0.6f), 2, 0.1f).Move(p));
  return m;
}
// A pale head in a wreath of open leaves.
Mesh Cabbage() {
  const Color low = Rgb(0x3E7F56), high = Rgb(0xA9D58C);
  Mesh m = Rock({0.17f, 0.15f, 0.17f}, 1, Rgb(0x86B866), Rgb(0xDDEFA8), 81, 0.12f).Move({0, 0.15f, 0});
  for (int ring = 0; ring < 2; ring++)
    for (int i = 0; i < 6; i++) {
      const float a = (float(i) + 0.5f * float(ring)) * PI / 3, up = ring == 0 ? 0.25f : 0.9f;
      m.Join(Leaf({0, 0.02f, 0}, glm::normalize(vec3(std::sin(a), up, std::cos(a))), ring == 0 ? 0.36f : 0.30f, 0.13f,
                  low, high));
    }
  return m;
}
Mesh Mushroom(float size, Color cap) {
  Mesh m = Lathe({{0, 0.040f, Rgb(0xD9CDB4)}, {0.13f, 0.030f, Rgb(0xF5ECD8)}}, 6, OPEN);
  m.Join(Lathe({{0.115f, 0.030f, Rgb(0xE0CFB0)},
                {0.105f, 0.115f, Rgb(0xE0CFB0)},
                {0.135f, 0.112f, cap},
                {0.185f, 0.070f, cap},
                {0.205f, 0, Bright(cap, 1.25f)}},
               8, OPEN, 50));
  for (vec3 p : {vec3(0.05f, 0.188f, 0.055f), vec3(-0.06f, 0.182f, 0.05f), vec3(0.01f, 0.19f, -0.07f),
                 vec3(0.095f, 0.152f, -0.01f), vec3(-0.09f, 0.156f, -0.02f)})
    m.Join(Lathe({{-0.01f, 0.024f, Rgb(0xFFF8E8)}, {0.012f, 0, Rgb(0xFFF8E8)}}, 5, OPEN)
               .Turn(glm::degrees(std::atan2(glm::length(vec2(p.x, p.z)), 0.12f)), {p.z, 0, -p.x})
               .Move(p));
  return m.Scale(vec3(size));
}
// As tall as a tree; its spots, and what falls from under the cap, shine.
Mesh GiantMushroom() {
  const Color stem = Rgb(0xCFC6B8), cap = Rgb(0x3F6F8C), glow = Rgb(0x9FF5D8, 0);
  Mesh m = Tube({{{0, -0.1f, 0}, 0.34f, Bright(stem, 0.7f)},
                 {{0.05f, 0.9f, 0}, 0.22f, stem},
                 {{0.16f, 2.2f, 0.03f}, 0.19f, stem},
                 {{0.12f, 3.0f, 0.04f}, 0.24f, Rgb(0xB8EBD8, 0.4f)}},
                8, OPEN, 60);
  Mesh top = Lathe({{-0.02f, 0.24f, Rgb(0x7FE0C4, 0.1f)},
                    {-0.22f, 1.35f, Rgb(0x4FA79A, 0.3f)},
                    {-0.08f, 1.42f, cap},
                    {0.36f, 1.08f, cap},
                    {0.66f, 0.52f, Bright(cap, 1.15f)},
                    {0.74f, 0, Bright(cap, 1.3f)}},
                   11, OPEN, 50);
  for (int i = 0; i < 9; i++) {
    const float a = float(i) * 2.4f, out = 0.35f + 0.78f * Noise(91, unsigned(i));
    const float y = out < 0.52f ? 0.70f - 0.08f * out : out < 1.08f ? 0.66f - 0.536f * (out - 0.52f) : 0.34f;
    m.Join(Lathe({{-0.03f, 0.10f + 0.07f * Noise(92, unsigned(i)), glow}, {0.05f, 0, glow}}, 6, OPEN)
               .Turn(out * 38, {std::sin(a), 0, -std::cos(a)})
               .Move({0.12f + std::cos(a) * out, 3.0f + y, 0.04f + std::sin(a) * out}));
  }
  return m.Join(top.Move({0.12f, 3.0f, 0.04f}));
}
Mesh Flower(vec3 at, float tall, Color petals) {
  const Color green = Rgb(0x4F8A3C);
  Mesh m = Tube({{at, 0.010f, green}, {at + vec3(0.02f, tall, 0), 0.007f, green}}, 3, OPEN);
  for (int i = 0; i < 5; i++) {
    const float a = float(i) * 2 * PI / 5;
    m.Join(Leaf(at + vec3(0.02f, tall, 0), glm::normalize(vec3(std::sin(a), 0.25f, std::cos(a))), 0.085f, 0.032f,
                petals, Bright(petals, 1.15f)));
  }
  return m.Join(
      Rock({0.022f, 0.018f, 0.022f}, 0, Rgb(0xF2B632), Rgb(0xFFD95A), 1, 0).Move(at + vec3(0.02f, tall + 0.015f, 0)));
}
Mesh Branches() {  // what the wind has left on the ground
  const Color bark = Rgb(0x7A5A3E), end = Rgb(0xD8B98A);
  Mesh m;
  for (int i = 0; i < 3; i++)
    m.Join(
        Tube({{{-0.34f, 0, 0}, 0.045f, bark}, {{0.02f, 0.03f, 0.02f}, 0.04f, bark}, {{0.36f, 0, -0.02f}, 0.03f, end}},
             5)
            .Turn(float(i) * 62 - 20, {0, 1, 0})
            .Move({0.04f * float(i), 0.04f + 0.055f * float(i), 0.03f * float(i)}));
  return m;
}
Mesh Flowers(Color one, Color two) {
  Mesh m = Flower({0, 0, 0}, 0.30f, one)
               .Join(Flower({0.16f, 0, 0.08f}, 0.22f, two))
               .Join(Flower({-0.13f, 0, 0.10f}, 0.25f, one));
  return m.Join(GrassTuft(5, 0.18f, 77, Rgb(0x4F8A3C), Rgb(0xA7CB62)));
}
// Lies in the ground, and only its worn top looks out.
Mesh PathStone() {
  const Color rim = Rgb(0x94825F), top = Rgb(0xB8A581);
  return Loft({{Flat({0, -0.04f, 0}, 0.24f, 0.18f, 7), rim}, {Flat({0, 0.02f, 0}, 0.20f, 0.145f, 7), top}}, END, 20)
      .Jitter(0.02f, 71);
}
}  // namespace

void MakeNature(Studio& studio) {
  const Shade tree{0.8f, 1.2f, true}, small{0.5f, 0.2f, true}, none{0};
  const Color green = Rgb(0x6A9F45), light = Rgb(0xB7D76A);
  const float leaves = 0.012f, twigs = 0.04f, stalks = 0.1f, blades = 0.16f;
  const struct {
    const char* name;
    Mesh mesh;
    Shade shade;
    float sway = 0;
  } all[]{{"tree_oak_large", Oak(true), tree, leaves},
          {"tree_oak_small", Oak(false), tree, leaves},
          {"tree_pine_large", Pine(1.35f, 4, 1.35f), tree, leaves},
          {"tree_pine_small", Pine(0.95f, 3, 0.75f), tree, leaves},
          {"tree_birch_large", Birch(1.25f), tree, leaves},
          {"tree_birch_small", Birch(0.8f), tree, leaves},
          {"tree_ring", PaintedRing(), none},
          {"bush", Bush(false, 51), tree, twigs},
          {"bush_berries", Bush(true, 57), tree, twigs},
          {"tree_oak_snow", Snowy(Oak(true)), tree, leaves},
          {"tree_pine_snow", Pine(1.35f, 4, 1.35f, true), tree, leaves},
          {"tree_birch_snow", Snowy(Birch(1.25f)), tree, leaves},
          {"bush_snow", Snowy(Bush(true, 57)), tree, twigs},
          {"rock_1", Stone({0.55f, 0.45f, 0.5f}, 21), {}},
          {"rock_2", Stone({0.9f, 0.55f, 0.65f}, 22), {}},
          {"rock_3", Stone({0.8f, 1.25f, 0.7f}, 23), {}},
          {"rock_4", Stone({0.22f, 0.15f, 0.2f}, 24, 0), {}},
          {"rock_2_snow", Snowy(Stone({0.9f, 0.55f, 0.65f}, 22)), {}},
          {"rock_3_snow", Snowy(Stone({0.8f, 1.25f, 0.7f}, 23)), {}},
          {"ore_iron", Ore(Rgb(0xC98A6A), 61), {}},
          {"ore_gold", Ore(Rgb(0xF2B632), 62), {}},
          {"ore_crystal", Ore(Rgb(0x58C8F0, 0.45f), 63), {}},
          {"herb", Herb(), none, stalks},
          {"cabbage", Cabbage(), small},
          {"mushroom",
           Mushroom(1, Rgb(0xD8412F)).Join(Mushroom(0.62f, Rgb(0xE0613F)).Turn(14, {0, 0, 1}).Move({0.15f, 0, 0.06f})),
           small},
          {"mushroom_brown", Mushroom(0.9f, Rgb(0xA9713F)).Join(Mushroom(0.6f, Rgb(0xB98450)).Move({-0.14f, 0, 0.07f})),
           small},
          {"glowcap",
           Mushroom(1, Rgb(0x5FF0D0, 0))
               .Join(Mushroom(0.62f, Rgb(0x9CF7DE, 0)).Turn(14, {0, 0, 1}).Move({0.15f, 0, 0.06f})),
           small},
          {"path_stone", PathStone(), none},
          {"branches", Branches(), small},
          {"mushroom_giant", GiantMushroom(), tree},
          {"grass", GrassTuft(9, 0.34f, 31, green, light), none, blades},
          {"grass_tall", GrassTuft(11, 0.62f, 33, green, Rgb(0xD9D67A)), none, blades},
          {"flowers_red", Flowers(Rgb(0xE0483F), Rgb(0xF6F0E4)), none, stalks},
          {"flowers_blue", Flowers(Rgb(0x5A7FE0), Rgb(0xF2C94A)), none, stalks}};
  std::vector<std::string> names;
  for (const auto& [name, mesh, shade, sway] : all) {
    studio.Keep(name, Model{.parts = {{name, mesh}}, .sway = sway}, shade);
    names.emplace_back(name);
  }
  studio.Sheet("nature", names, 200);
}
}  // namespace art
