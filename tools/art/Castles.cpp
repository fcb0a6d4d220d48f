// Castles, what guilds leave in front of them, and the gear of a quarry. Walls are 6 m long, 4.4 m high and a metre
// thick, with their middle at the origin; the outside of gates and halls is ahead.
#include <cmath>

#include "Joints.h"
#include "Studio.h"
#include "Wood.h"

namespace art {
namespace {
const Color LAMPLIGHT = Rgb(0xFFC766, 0), SLATE = Rgb(0x4C6A78), MOONSTONE = Rgb(0x9EA2C4),
            DARK_MOONSTONE = Rgb(0x6A6C92), EARTH = Rgb(0x6F5338), CLOTH = Rgb(0xE4E0D8), CLOTH_SHADE = Rgb(0xBDB6AC);

// ---- masonry
struct Stones {
  Color dark = DARK_STONE, light = STONE;
  Color Of(float shade) const { return Mix(dark, light, shade); }
};
const Stones GREY, MOONLIT{DARK_MOONSTONE, MOONSTONE};

Mesh Masonry(float from, float to, float low, float high, unsigned seed, Stones stones = GREY, float block = 1.5f,
             float row = 0.73f) {  // rows of blocks, each row shifted by half
  Mesh m;
  const int rows = std::max(1, int(std::lround((high - low) / row)));
  const float tall = (high - low) / float(rows);
  for (int i = 0; i < rows; i++)
    for (float x = i % 2 ? from - block / 2 : from; x < to - 0.01f; x += block) {
      // At its ends it has no seams: the sun would shine between it and the next wall.
      const float a = x > from ? x + 0.015f : from, b = x + block < to ? x + block - 0.015f : to;
      const unsigned n = unsigned(i * 31) + unsigned((x + 9) * 4);
      m.Join(Box({(a + b) / 2, low + tall * (float(i) + 0.5f), 0}, {b - a, tall - 0.03f, 0.94f + 0.1f * Noise(seed, n)},
                 stones.Of(0.3f + 0.7f * Noise(seed, n + 7))));
    }
  return m;
}
Mesh RoundMasonry(float radius, float high, int rows, int stones, unsigned seed) {  // each row shifted by half, too
  Mesh m;
  const float tall = high / float(rows), wide = 2 * radius * std::tan(PI / float(stones)) - 0.03f;
  for (int row = 0; row < rows; row++)
    for (int i = 0; i < stones; i++) {
      const unsigned n = unsigned(row * stones + i);
      m.Join(Box({0, tall * (float(row) + 0.5f), radius - 0.3f}, {wide, tall - 0.03f, 0.56f + 0.08f * Noise(seed, n)},
                 GREY.Of(0.3f + 0.7f * Noise(seed + 1, n)))
                 .Turn((float(i) + (row % 2 ? 0.5f : 0.f)) * 360 / float(stones), UP));
    }
  return m;
}
Mesh Battlement(float from, float to, float y, unsigned seed) {
  Mesh m = Box({(from + to) / 2, y + 0.1f, 0}, {to - from, 0.2f, 1.2f}, DARK_STONE);
  for (float x = from + 0.5f; x < to; x += 1.25f)
    m.Join(Box({x, y + 0.55f, 0.4f}, {0.7f, 0.7f, 0.36f},
               Mix(DARK_STONE, STONE, 0.4f + 0.6f * Noise(seed, unsigned(x + 9))), {0.94f, 0.94f}));
  return m;
}
Mesh Block(const std::vector<vec2>& outline, float back, float front, Color color) {  // counter-clockwise in x, y
  return Plate(outline, front - back, color, 1, 0).Move({0, 0, (back + front) / 2});
}

// An arch from its right foot to its left one: round, or pointed like a flame.
std::vector<vec2> Arch(float width, float foot, bool pointed, int steps) {
  std::vector<vec2> line;
  const float w = width / 2;
  for (int i = 0; i <= steps; i++) {
    const float t = float(i) / float(steps);
    if (!pointed) {
      line.push_back({std::cos(t * PI) * w, foot + std::sin(t * PI) * w});
    } else {
      const float side = t < 0.5f ? 1.f : -1.f, a = (t < 0.5f ? t : 1 - t) * 2 * PI / 3;
      line.push_back({side * (std::cos(a) * width - w), foot + std::sin(a) * width});
    }
  }
  return line;
}
// Its stones, as thick as that. They stand so far apart: those of a magic one needn't touch.
Mesh ArchStones(const std::vector<vec2>& line, float thick, float back, float front, unsigned seed,
                Stones stones = GREY, float apart = 0.04f) {
  Mesh m;
  for (size_t i = 0; i + 1 < line.size(); i++) {
    const vec2 along = line[i + 1] - line[i], unit = glm::normalize(along), out(unit.y, -unit.x);
    const vec2 inside = line[i] - out * 0.03f;  // or else they would flicker with the wall above them
    const vec2 a = inside + unit * apart / 2.f, b = inside + along - unit * apart / 2.f;
    const vec2 wide = unit * thick * 0.5f * glm::length(along) / std::max(glm::length(line[0] - line.back()), 1.f);
    m.Join(Block({a, a + out * thick - wide, b + out * thick + wide, b}, back, front,
                 stones.Of(0.3f + 0.7f * Noise(seed, unsigned(i)))));
  }
  return m;
}
// A wall above an arch, up to that height.
Mesh Above(std::vector<vec2> arch, float width, float high, float back, float front, Color color) {
  std::vector<vec2> line{{width / 2, arch[0].y}, {width / 2, high}, {-width / 2, high}, {-width / 2, arch[0].y}};
  line.insert(line.end(), arch.rbegin(), arch.rend());
  return Block(line, back, front, color);
}
// A window as an arch is, filled with light.
Mesh Window(float width, float low, float foot, bool pointed, float z, Color light, Color rim) {
  std::vector<vec2> line = Arch(width, foot, pointed, 6);
  Mesh m = ArchStones(line, 0.16f, z - 0.05f, z + 0.12f, 5, {rim, rim}, 0);
  line.push_back({-width / 2, low}), line.push_back({width / 2, low});
  return m.Join(Block(line, z, z + 0.05f, light))
      .Join(Box({0, low - 0.06f, z + 0.06f}, {width + 0.3f, 0.12f, 0.2f}, rim))
      .Join(Box({0, (low + foot + width / 2) / 2, z + 0.07f}, {0.06f, foot + width / 2 - low, 0.05f}, rim))
      .Join(Box({0, foot, z + 0.07f}, {width, 0.06f, 0.05f}, rim));
}
Mesh Column(float high, float radius, Stones stones, bool hasHead = true) {
  const Color low = stones.Of(0.35f), middle = stones.Of(0.85f);
  std::vector<Turned> rings{{0, radius * 1.5f, low}, {0.3f, radius * 1.5f, low}, {0.42f, radius, middle}};
  if (hasHead)
    rings.insert(
        rings.end(),
        {{high - 0.5f, radius * 0.92f, middle}, {high - 0.2f, radius * 1.45f, low}, {high, radius * 1.45f, low}});
  else rings.push_back({high, radius, middle});
  return Lathe(rings, 8, BOTH, 25, 0.5f);
}
// One side of a roof along x: rows of slates from the ridge down to the eaves, ahead.
Mesh Slates(float wide, vec2 ridge, vec2 eaves, int rows, Color color, unsigned seed) {  // {z, y}
  Mesh m;
  for (int row = 0; row < rows; row++) {
    const float a = float(row) / float(rows), b = float(row + 1) / float(rows) + 0.04f;
    const vec2 high = glm::mix(ridge, eaves, a), low = glm::mix(ridge, eaves, b) + vec2(0, 0.09f);
    const auto end = [&](float x) {
      return std::vector<vec3>{
          {x, high.y, high.x}, {x, high.y - 0.2f, high.x}, {x, low.y - 0.2f, low.x}, {x, low.y, low.x}};
    };
    const Color tone = Bright(color, 0.86f + 0.24f * Noise(seed, unsigned(row)));
    m.Join(Loft({{end(-wide / 2), tone}, {end(wide / 2), tone}}, BOTH, 15).Flip());
  }
  return m;
}

// ---- walls
// Or else the sky would shine through the seams. It is a part of its own: DropHidden would take it away.
Mesh Mortar(float from, float to, float low, float high) {
  return Box({(from + to) / 2, (low + high) / 2, 0}, {to - from - 0.01f, high - low, 0.7f}, GREY.Of(-0.4f));
}
Model CastleWall() {
  const Mesh wall = Masonry(-3, 3, 0, 4.4f, 71).Join(Battlement(-3, 3, 4.4f, 72));
  return {{}, {{"castle_wall", wall}, {"mortar", Mortar(-3, 3, 0.05f, 4.45f)}}, {}};
}
Model CastleGate() {  // open, 3 m wide
  Mesh m =
      Masonry(-3, -1.5f, 0, 4.4f, 73).Join(Masonry(1.5f, 3, 0, 4.4f, 74)).Join(Masonry(-1.5f, 1.5f, 3.6f, 4.4f, 75));
  for (float x : {-1.15f, -0.4f, 0.4f, 1.15f})  // the portcullis is up
    m.Join(Box({x, 3.35f, 0}, {0.1f, 0.7f, 0.1f}, IRON, {1, 1})).Join(Box({x, 2.95f, 0}, {0.1f, 0.14f, 0.1f}, IRON));
  m.Join(Box({0, 3.4f, 0}, {3, 0.1f, 0.1f}, IRON)).Join(Battlement(-3, 3, 4.4f, 76));
  Mesh mortar = Mortar(-1.55f, 1.55f, 3.65f, 4.45f);
  mortar.Join(Mortar(-3, -1.55f, 0.05f, 4.45f)).Join(Mortar(1.55f, 3, 0.05f, 4.45f));
  return {{}, {{"castle_gate", m}, {"mortar", mortar}}, {}};
}
Mesh CastleTower() {  // round, 2 m across its middle to its wall
  Mesh m = RoundMasonry(2.05f, 6.4f, 7, 9, 80);
  m.Join(Lathe({{6.3f, 2.1f, DARK_STONE}, {6.65f, 2.35f, DARK_STONE}, {6.66f, 0, STONE}}, 10, START, 20));
  for (int i = 0; i < 7; i++)
    m.Join(Box({0, 7.0f, 2.1f}, {0.9f, 0.75f, 0.4f}, STONE, {0.94f, 0.94f}).Turn(float(i) * 360 / 7, {0, 1, 0}));
  for (int i = 0; i < 4; i++)  // lit windows
    m.Join(Box({0, 4.6f, 2.13f}, {0.4f, 0.95f, 0.16f}, LAMPLIGHT).Turn(float(i) * 90 + 45, {0, 1, 0}));
  return m;
}
// A wall that a catapult has met. What fell out of it lies before it.
Mesh CastleBreach() {
  Mesh m;
  constexpr float GAP[] = {0, 0, 0.5f, 1.1f, 1.7f, 2.3f};  // from the middle to each side, for each row
  for (int row = 0; row < 6; row++) {
    const float low = 0.733f * float(row), high = low + 0.733f, gap = GAP[row];
    if (gap == 0) m.Join(Masonry(-3, 3, low, high, 171 + unsigned(row)));
    else
      m.Join(Masonry(-3, -gap - 0.2f * Noise(9, unsigned(row)), low, high, 171 + unsigned(row)))
          .Join(Masonry(gap - 0.3f * Noise(8, unsigned(row)), 3, low, high, 181 + unsigned(row)));
  }
  for (int i = 0; i < 13; i++) {
    const float x = (Noise(11, unsigned(i)) - 0.5f) * 4.2f, z = 0.7f + Noise(12, unsigned(i)) * 1.7f;
    const float size = 0.35f + 0.45f * Noise(13, unsigned(i));
    m.Join(Box({0, 0, 0}, vec3(1.3f, 0.9f, 1) * size, GREY.Of(Noise(14, unsigned(i))))
               .Turn(Noise(15, unsigned(i)) * 60 - 30, FRONT)
               .Turn(Noise(16, unsigned(i)) * 180, UP)
               .Move({x, std::max(0.1f, size * 0.4f + 0.5f - 0.3f * z), z}));
  }
  return m;
}

// ---- the gatehouse: 14 m wide, with a way of 4 m through it
Mesh Gatehouse() {
  constexpr float FRONT_SIDE = 1.9f, HIGH = 7.6f;
  const std::vector<vec2> arch = Arch(4, 2.5f, false, 9);
  Mesh m = Above(arch, 5.2f, HIGH, -FRONT_SIDE, FRONT_SIDE, GREY.Of(0.72f));
  for (float side : {-1.f, 1.f}) m.Join(Box({side * 2.3f, 1.25f, 0}, {0.6f, 2.5f, FRONT_SIDE * 2}, GREY.Of(0.6f)));
  for (float side : {1.f, -1.f})
    m.Join(ArchStones(arch, 0.55f, FRONT_SIDE - 0.1f, FRONT_SIDE + 0.16f, 31).Turn(side > 0 ? 0 : 180, UP));
  // its portcullis, pulled up
  for (int i = -3; i <= 3; i++)
    m.Join(Lathe({{2.7f, 0, Bright(IRON, 1.3f)}, {3, 0.085f, IRON}, {4.5f, 0.085f, IRON}}, 4, OPEN, 20, PI / 4)
               .Move({0.55f * float(i), 0, FRONT_SIDE - 0.45f}));
  for (float y : {3.2f, 3.85f}) m.Join(Box({0, y, FRONT_SIDE - 0.45f}, {3.9f, 0.13f, 0.16f}, IRON));
  // a gallery on corbels, with arrow slits
  for (int i = 0; i < 5; i++)
    m.Join(Box({-2 + float(i), HIGH - 0.75f, FRONT_SIDE + 0.25f}, {0.4f, 0.6f, 0.6f}, GREY.Of(0.3f), {1, 1}));
  m.Join(Box({0, HIGH - 0.1f, 0}, {5.4f, 0.7f, FRONT_SIDE * 2 + 1.1f}, GREY.Of(0.45f)));
  for (float z : {-1.f, 1.f})
    for (int i = 0; i < 4; i++)
      m.Join(Box({-1.65f + 1.1f * float(i), HIGH + 0.6f, z * (FRONT_SIDE + 0.35f)}, {0.68f, 0.8f, 0.36f},
                 GREY.Of(0.5f + 0.5f * Noise(33, unsigned(i))), {0.94f, 0.94f}));
  // two towers
  for (float side : {-1.f, 1.f}) {
    Mesh tower = RoundMasonry(2.45f, 9.45f, 9, 11, side > 0 ? 60 : 40);
    tower.Join(
        Lathe({{9.2f, 2.45f, DARK_STONE}, {9.75f, 2.9f, DARK_STONE}, {10.1f, 2.9f, GREY.Of(0.6f)}, {10.11f, 0, STONE}},
              12, START, 20));
    for (int i = 0; i < 8; i++)
      tower.Join(
          Box({0, 10.5f, 2.65f}, {1.05f, 0.85f, 0.42f}, GREY.Of(0.5f + 0.5f * Noise(34, unsigned(i))), {0.94f, 0.94f})
              .Turn(float(i) * 45, UP));
    for (float turn : {0.f, 180.f}) tower.Join(Box({0, 7.6f, 2.52f}, {0.34f, 1.3f, 0.18f}, LAMPLIGHT).Turn(turn, UP));
    m.Join(tower.Move({side * 4.6f, 0, 0}));
  }
  return m;
}

// ---- the hall of a keep: 21 m wide, 8 m deep, open to the yard. One walks in between its pillars.
Model CastleHall() {
  constexpr float W = 10.5f, D = 4, EAVES = 8.4f, RIDGE = 14;
  // Its room is a part of its own: DropHidden would take away what is seen through the arches alone.
  Mesh m, room = Masonry(-W, W, 0, EAVES, 51, GREY, 2.1f, 1.09f).Move({0, 0, -D});
  for (float side : {-1.f, 1.f}) {
    room.Join(Masonry(-D, D, 0, EAVES, 52, GREY, 2, 1.09f).Turn(90, UP).Move({side * (W - 0.45f), 0, 0}));
    const float x = side * (W - 0.3f);
    m.Join(Block({{D, 0}, {0, RIDGE - EAVES - 0.2f}, {-D, 0}}, -0.3f, 0.3f, GREY.Of(0.8f))
               .Turn(90, UP)
               .Move({x, EAVES, 0}));
    m.Join(Window(1.2f, 9, 10.3f, false, 0.3f, LAMPLIGHT, DARK_STONE).Turn(side * 90, UP).Move({x, 0, 0}));
  }
  // five arches on pillars, and a storey above them
  constexpr float BAY = 4.08f;
  const std::vector<vec2> arch = Arch(3.1f, 3.3f, false, 7);
  for (int i = -2; i <= 2; i++) {
    const float x = float(i) * BAY;
    m.Join(Above(arch, BAY, EAVES, D - 0.4f, D + 0.4f, GREY.Of(0.66f + 0.2f * Noise(53, unsigned(i + 2))))
               .Move({x, 0, 0}));
    m.Join(ArchStones(arch, 0.4f, D - 0.5f, D + 0.52f, 54 + unsigned(i + 2)).Move({x, 0, 0}));
    if (i) m.Join(Window(1.1f, 5.75f, 6.75f, false, D + 0.4f, LAMPLIGHT, DARK_STONE).Move({x, 0, 0}));
  }
  for (int i = 0; i < 6; i++) m.Join(Column(3.35f, 0.42f, GREY).Move({(float(i) - 2.5f) * BAY, 0, D}));
  m.Join(Box({0, 5.3f, D + 0.1f}, {W * 2, 0.22f, 1.1f}, DARK_STONE));
  // ceiling and roof
  room.Join(Boards({-W + 0.4f, 5.25f, -D}, {W - 0.4f, 5.4f, D - 0.3f}, 5, WOOD, 55));
  for (int i = 0; i < 6; i++)
    room.Join(Box({(float(i) - 2.5f) * BAY, 5.1f, 0}, {0.34f, 0.4f, D * 2 - 0.5f}, DARK_WOOD));
  for (float side : {1.f, -1.f})
    m.Join(Slates(W * 2 + 0.9f, {0, RIDGE}, {D + 1.1f, EAVES - 0.9f}, 7, SLATE, side > 0 ? 56 : 57)
               .Turn(side > 0 ? 0 : 180, UP));
  m.Join(Beam({-W - 0.6f, RIDGE, 0}, {W + 0.6f, RIDGE, 0}, 0.4f, Bright(SLATE, 0.7f)));
  for (float x : {-6.1f, 6.1f})
    m.Join(Box({x, 13, -1.6f}, {1.3f, 4.4f, 1.3f}, GREY.Of(0.6f), {0.9f, 0.9f}))
        .Join(Box({x, 15.2f, -1.6f}, {1.5f, 0.3f, 1.5f}, DARK_STONE));
  // two fireplaces at its back
  for (float x : {-BAY * 1.5f, BAY * 1.5f})
    room.Join(Box({x, 1.25f, -D + 0.8f}, {2.6f, 2.5f, 0.8f}, GREY.Of(0.3f)))
        .Join(Box({x, 3.6f, -D + 0.7f}, {1.9f, 2.3f, 0.6f}, GREY.Of(0.45f), {0.7f, 1}))
        .Join(Box({x, 0.85f, -D + 1.19f}, {1.7f, 1.5f, 0.06f}, NIGHT))
        .Join(Flame({x - 0.3f, 0.15f, -D + 1.25f}, 0.9f, 0.24f, 3))
        .Join(Flame({x + 0.3f, 0.15f, -D + 1.25f}, 1.1f, 0.26f, 4));
  // Mortar, or else the sky would shine through the seams. DropHidden would take it away, too.
  const Color dark = GREY.Of(-0.4f);
  Mesh mortar = Box({0, EAVES / 2, -D}, {W * 2 - 0.2f, EAVES - 0.1f, 0.7f}, dark);
  for (float x : {-W + 0.45f, W - 0.45f}) mortar.Join(Box({x, EAVES / 2, 0}, {0.7f, EAVES - 0.1f, D * 2 - 0.1f}, dark));
  return {{}, {{"castle_hall", m}, {"room", room}, {"mortar", mortar}}, {}};
}
Mesh CastleKeep() {  // the tower that is seen from everywhere: 7 m square and 14 high
  constexpr float HIGH = 12;
  Mesh m;
  for (int side = 0; side < 4; side++) {
    Mesh wall = Masonry(-3.5f, 3.5f, 0, HIGH, 141 + unsigned(side), GREY, 2.3f, 1.5f).Move({0, 0, 3.1f});
    wall.Join(Window(0.9f, 8.6f, 10, false, 3.58f, LAMPLIGHT, DARK_STONE));
    wall.Join(Box({-2, 5, 3.6f}, {0.3f, 1.2f, 0.1f}, LAMPLIGHT));
    for (int i = 0; i < 5; i++) {
      wall.Join(Box({-3.4f + 1.7f * float(i), HIGH - 0.3f, 3.8f}, {0.5f, 0.9f, 0.7f}, DARK_STONE));
      if (i < 4)
        wall.Join(Box({-3 + 2 * float(i), HIGH + 1.55f, 4}, {1.1f, 1.2f, 0.5f},
                      GREY.Of(Noise(145, unsigned(side * 5 + i))), {0.94f, 0.94f}));
    }
    m.Join(wall.Turn(float(side) * 90, UP));
  }
  return m.Join(Box({0, HIGH + 0.55f, 0}, {8.6f, 0.9f, 8.6f}, GREY.Of(0.4f)));
}
Mesh FeastTable() {  // 6 m along x, with what is left of a meal
  Mesh m = Boards({-3, 0.80f, -0.5f}, {3, 0.88f, 0.5f}, 4, Bright(WOOD, 0.85f), 61);
  for (float x : {-2.3f, 0.f, 2.3f})
    m.Join(Box({x, 0.4f, 0}, {0.14f, 0.8f, 0.8f}, DARK_WOOD)).Join(Box({x, 0.08f, 0}, {0.2f, 0.14f, 1}, DARK_WOOD));
  for (float z : {-0.95f, 0.95f}) {
    m.Join(Boards({-2.8f, 0.42f, z - 0.17f}, {2.8f, 0.48f, z + 0.17f}, 2, WOOD, 62));
    for (float x : {-2.2f, 2.2f}) m.Join(Box({x, 0.21f, z}, {0.1f, 0.42f, 0.28f}, DARK_WOOD));
  }
  for (int i = 0; i < 8; i++) {
    const float x = -2.5f + 0.72f * float(i), z = i % 2 ? 0.3f : -0.3f;
    m.Join(Lathe({{0, 0.07f, DARK_WOOD}, {0.19f, 0.075f, WOOD}, {0.2f, 0, Rgb(0xF4E7C0)}}, 6, OPEN, 30)
               .Move({x, 0.88f, z}));
    if (i % 2)
      m.Join(Lathe({{0, 0.09f, IRON}, {0.03f, 0.17f, Rgb(0xB9BEC8)}, {0.02f, 0, IRON}}, 7, OPEN, 30)
                 .Move({x + 0.3f, 0.88f, -z}));
  }
  m.Join(Ball({-0.6f, 1.02f, 0}, {0.3f, 0.17f, 0.2f}, 7, 4, Rgb(0x8A4A24), Rgb(0xD0914C)));
  return m.Join(Ball({1.6f, 0.98f, 0.05f}, {0.17f, 0.13f, 0.17f}, 7, 4, Rgb(0xC79A3A), Rgb(0xF2CE62)));
}

// ---- colours of a guild. "cloth" is white, and dyed by the game; the sign on it is everybody's: a key that goes
// round.
Mesh Cloth(float wide, float high) {  // hangs in folds, from the origin down
  Mesh m;
  constexpr int FOLDS = 6;
  const auto at = [&](int i, float y) {
    const float x = (float(i) / FOLDS - 0.5f) * wide;
    return vec3(x, y, 0.05f + (i % 2 ? 0.07f : -0.03f) * std::min(1.f, 0.3f - y / high));
  };
  for (int i = 0; i < FOLDS; i++) {
    const float tail = high * 0.16f;  // swallow-tailed
    const auto low = [&](int k) { return -high + tail * (1 - std::abs(float(k) / FOLDS - 0.5f) * 2); };
    const Color tone = i % 2 ? CLOTH : CLOTH_SHADE;
    const int a = m.Add(at(i, 0)), b = m.Add(at(i + 1, 0)), c = m.Add(at(i + 1, low(i + 1))), d = m.Add(at(i, low(i)));
    m.Quad(a, d, c, b, tone, 60), m.Quad(a, b, c, d, tone, 60);
  }
  return m;
}
Mesh Sign(float size) {  // a ring with two points that chase each other
  Mesh m;
  const Color gold = Rgb(0xF3D27A);
  for (float turn : {0.f, 180.f}) {
    std::vector<vec2> line;
    for (int i = 0; i <= 5; i++) line.push_back(vec2(std::cos(float(i) * 0.44f), std::sin(float(i) * 0.44f)));
    line.push_back({-1.02f, 0.62f}), line.push_back({-0.98f, 0.05f}), line.push_back({-0.42f, 0.28f});
    for (int i = 5; i >= 0; i--) line.push_back(0.68f * vec2(std::cos(float(i) * 0.44f), std::sin(float(i) * 0.44f)));
    m.Join(Plate(line, 0.04f, gold, 1, 0).Turn(turn, FRONT));
  }
  return m.Scale({size, size, 1});
}
Model Banner() {  // on a wall, its rod at the origin
  Mesh rod = Beam({-0.95f, 0, 0.08f}, {0.95f, 0, 0.08f}, 0.1f, DARK_WOOD);
  for (float x : {-0.95f, 0.95f}) rod.Join(Ball({x, 0, 0.08f}, vec3(0.1f), 6, 4, GOLD, Rgb(0xFFE08A)));
  rod.Join(Sign(0.46f).Move({0, -1.35f, 0.17f}));
  return {{}, {{"banner", rod}, {"cloth", Cloth(1.6f, 3.6f)}}, {}};
}
Model Standard() {  // in the ground or on a tower: a long flag on a pole of 5 m
  Mesh pole = Tube({{{0, -0.3f, 0}, 0.07f, DARK_WOOD}, {{0, 5, 0}, 0.045f, WOOD}}, 6)
                  .Join(Lathe({{4.95f, 0.05f, GOLD}, {5.1f, 0.11f, GOLD}, {5.35f, 0, Rgb(0xFFE08A)}}, 5, OPEN, 30));
  Mesh flag;
  constexpr int PARTS = 6;
  const auto at = [](int i, float side) {  // in the wind
    const float x = 0.04f + 0.42f * float(i), t = float(i) / PARTS;
    return vec3(x, 4.25f - 0.12f * t + side * glm::mix(0.6f, 0.12f, t),
                0.16f * std::sin(float(i) * 1.25f) * (0.3f + t));
  };
  for (int i = 0; i < PARTS; i++) {
    const int a = flag.Add(at(i, 1)), b = flag.Add(at(i + 1, 1)), c = flag.Add(at(i + 1, -1)), d = flag.Add(at(i, -1));
    const Color tone = i % 3 == 1 ? CLOTH_SHADE : CLOTH;
    flag.Quad(a, d, c, b, tone, 60), flag.Quad(a, b, c, d, tone, 60);
  }
  return {{}, {{"standard", pole}, {"cloth", flag}}, {}};
}

// ---- what a siege leaves
Mesh Catapult() {  // it throws ahead; its arm has broken
  const Color wood = Bright(WOOD, 0.8f);
  Mesh m;
  for (float x : {-0.8f, 0.8f}) {
    m.Join(Beam({x, 0.55f, -2}, {x, 0.55f, 2}, 0.3f, wood))
        .Join(Beam({x, 0.6f, 1.2f}, {x, 2.6f, 0.35f}, 0.24f, wood))
        .Join(Beam({x, 0.6f, -1.1f}, {x, 2.4f, 0.35f}, 0.2f, DARK_WOOD));
    for (float z : {-1.5f, 1.5f})
      m.Join(Lathe({{-0.09f, 0.55f, DARK_WOOD}, {0.09f, 0.55f, WOOD}}, 10, BOTH, 30)
                 .Turn(90, FRONT)
                 .Move({x * 1.35f, 0.53f, z}))
          .Join(Lathe({{-0.13f, 0.16f, IRON}, {0.13f, 0.16f, IRON}}, 6, BOTH, 30)
                    .Turn(90, FRONT)
                    .Move({x * 1.35f, 0.53f, z}));
  }
  for (float z : {-1.85f, 0.f, 1.85f}) m.Join(Beam({-0.9f, 0.55f, z}, {0.9f, 0.55f, z}, 0.24f, DARK_WOOD));
  m.Join(Beam({-1, 2.5f, 0.35f}, {1, 2.5f, 0.35f}, 0.32f, DARK_WOOD))
      .Join(Lathe({{-0.6f, 0.22f, CANVAS}, {0.6f, 0.22f, CANVAS}}, 8, BOTH, 30).Turn(90, FRONT).Move({0, 0.9f, 0.1f}));
  m.Join(Beam({0, 0.9f, 0.1f}, {0.1f, 2.3f, -0.55f}, 0.22f, WOOD));  // the arm's stump, and the rest of it
  return m.Join(Beam({0.5f, 0.85f, -0.6f}, {1.3f, 0.2f, -3}, 0.2f, WOOD))
      .Join(Lathe({{0, 0.2f, IRON}, {0.22f, 0.42f, IRON}, {0.2f, 0.34f, NIGHT}, {0.1f, 0, NIGHT}}, 8, OPEN, 30)
                .Turn(-20, SIDE)
                .Move({1.38f, 0.12f, -3.2f}));
}
Mesh SiegeTower() {  // 7 m high, its bridge let down ahead; somebody has been at it with fire
  const Color wood = Bright(WOOD, 0.85f), burnt = Rgb(0x4A3A34);
  Mesh m;
  for (float x : {-1.25f, 1.25f})
    for (float z : {-1.25f, 1.25f}) {
      m.Join(Beam({x, 0.5f, z}, {x * 0.88f, x < 0 && z < 0 ? 5.7f : 7.1f, z * 0.88f}, 0.26f, DARK_WOOD));
      m.Join(Lathe({{-0.13f, 0.6f, DARK_WOOD}, {0.13f, 0.6f, WOOD}}, 9, BOTH, 30)
                 .Turn(90, FRONT)
                 .Move({x * 1.25f, 0.58f, z * 0.85f}));
    }
  for (float y : {0.62f, 2.9f, 5.1f}) {  // its floors
    const float half = 1.32f - 0.02f * y;
    m.Join(Boards({-half, y, -half}, {half, y + 0.1f, half}, 3, wood, unsigned(y * 9)));
  }
  for (int row = 0; row < 8; row++)  // planks around it, from which some are missing
    for (int side = 0; side < 3; side++) {
      const unsigned n = unsigned(row * 3 + side);
      if (Noise(151, n) < 0.14f || (side == 0 && row == 6)) continue;
      const float half = 1.36f - 0.02f * float(row), wide = half * 2 * (Noise(152, n) < 0.2f ? 0.62f : 1.06f);
      m.Join(Box({half - wide / 2, 0, 0}, {wide, 0.68f, 0.09f},
                 Mix(wood, burnt, std::max(0.f, Noise(153, n) * 1.6f - 0.8f)))
                 .Turn((Noise(154, n) - 0.5f) * 4, FRONT)
                 .Move({0, 1.1f + 0.72f * float(row), half})
                 .Turn(float(side) * 90 - (side == 2 ? 270 : 0), UP));
    }
  m.Join(Boards({-0.85f, 5.16f, 1.2f}, {0.85f, 5.26f, 3.3f}, 4, WOOD, 155));  // the bridge
  for (float x : {-0.8f, 0.8f}) m.Join(Beam({x, 5.25f, 3.1f}, {x * 1.35f, 6.9f, 1.15f}, 0.05f, CANVAS));
  for (float x : {-0.4f, 0.4f}) m.Join(Beam({x, 0.2f, -1.75f}, {x, 5.3f, -1.3f}, 0.1f, WOOD));  // its ladder
  for (int i = 1; i < 10; i++)
    m.Join(Box({0, 0.2f + 0.5f * float(i), -1.75f + 0.044f * float(i)}, {0.8f, 0.07f, 0.07f}, DARK_WOOD));
  return m;
}
Mesh CatapultStone() {  // where it fell
  Mesh m = Rock({0.62f, 0.6f, 0.6f}, 1, DARK_STONE, Rgb(0xC9C3B4), 91, 0.12f).Move({0, 0.3f, 0});
  for (int i = 0; i < 9; i++) {
    const float a = float(i) * 0.7f, out = 0.85f + 0.2f * Noise(92, unsigned(i));
    m.Join(Rock({0.34f, 0.16f + 0.1f * Noise(93, unsigned(i)), 0.26f}, 0, Bright(EARTH, 0.8f), Bright(EARTH, 1.2f),
                94 + unsigned(i), 0.3f)
               .Turn(glm::degrees(a), UP)
               .Move({std::sin(a) * out, 0.03f, std::cos(a) * out}));
  }
  return m;
}
Mesh Stake(vec3 foot, vec3 way, float length, unsigned seed, bool isBroken) {
  const vec3 top = foot + glm::normalize(way) * length;
  const Color bark = Bright(DARK_WOOD, 0.9f + 0.3f * Noise(seed, 1)), cut = Rgb(0xD9A468);
  std::vector<Joint> line{{foot, 0.15f, bark}, {top, 0.13f, bark}};
  if (isBroken) line.push_back({top + vec3(0.05f, 0.12f, 0.04f), 0.05f, cut});
  else line.push_back({top + glm::normalize(way) * 0.35f, 0.015f, cut});
  return Tube(line, 6, END, 25);
}
Mesh Palisade(bool isBroken) {  // 3 m along x
  Mesh m;
  for (int i = 0; i < 9; i++) {
    const unsigned n = unsigned(i) + (isBroken ? 100 : 0);
    const bool snapped = isBroken && i > 2 && i < 7;
    if (isBroken && i == 5) continue;
    const vec3 lean((Noise(95, n) - 0.5f) * 0.12f, 1, (Noise(96, n) - 0.5f) * (isBroken ? 0.45f : 0.1f));
    m.Join(Stake({-1.34f + 0.335f * float(i), -0.2f, 0}, lean,
                 snapped ? 0.5f + 0.7f * Noise(97, n) : 2 + 0.3f * Noise(97, n), n, snapped));
  }
  m.Join(Beam({-1.45f, 1.35f, -0.16f}, {isBroken ? -0.35f : 1.45f, isBroken ? 1.2f : 1.35f, -0.16f}, 0.13f, WOOD));
  if (isBroken)
    m.Join(Stake({0.1f, 0.12f, 0.4f}, {0.8f, 0.02f, 0.9f}, 1.6f, 7, false))
        .Join(Stake({-0.3f, 0.1f, 0.7f}, {-0.2f, 0.05f, 1}, 1.2f, 8, true));
  return m;
}
Mesh Spikes() {  // a beam with points to both sides, 3 m along x
  Mesh m = Beam({-1.5f, 0.62f, 0}, {1.5f, 0.62f, 0}, 0.2f, WOOD);
  for (int i = 0; i < 7; i++) {
    const float x = -1.35f + 0.45f * float(i), side = i % 2 ? 1.f : -1.f;
    m.Join(Stake({x, -0.05f, -0.62f * side}, {0, 1, 0.95f * side}, 1.5f, unsigned(i), false));
  }
  return m;
}
Mesh Arrows() {  // a shower of them, in the ground
  Mesh m;
  for (int i = 0; i < 7; i++) {
    const vec3 foot((Noise(98, unsigned(i)) - 0.5f) * 2.4f, -0.1f, (Noise(99, unsigned(i)) - 0.5f) * 2.4f);
    const vec3 way = glm::normalize(vec3(0.25f * Noise(100, unsigned(i)), 1, 0.7f + 0.3f * Noise(101, unsigned(i))));
    const vec3 end = foot + way * 0.72f;
    const Color feather = i % 3 ? Rgb(0xC9503E) : CANVAS;
    m.Join(Tube({{foot, 0.014f, DARK_WOOD}, {end, 0.014f, WOOD}}, 3))
        .Join(Tube({{end - way * 0.2f, 0.015f, feather}, {end - way * 0.14f, 0.042f, feather}, {end, 0.036f, feather}},
                   3, BOTH, 10));
  }
  return m;
}
Model Brazier() {  // an iron basket on three legs
  Mesh m = Lathe({{0.85f, 0.2f, IRON}, {1.2f, 0.42f, IRON}, {1.19f, 0.36f, NIGHT}, {1.08f, 0, Rgb(0xE2571F, 0)}}, 8,
                 OPEN, 25);
  for (int i = 0; i < 3; i++) {
    const float a = float(i) * 2 * PI / 3;
    m.Join(
        Beam({std::sin(a) * 0.42f, 0, std::cos(a) * 0.42f}, {std::sin(a) * 0.2f, 1, std::cos(a) * 0.2f}, 0.09f, IRON));
  }
  return {{},
          {{"brazier", m},
           {"flame", Flame({0, 1.1f, 0}, 0.95f, 0.26f, 4)
                         .Join(Flame({0.15f, 1.1f, 0.08f}, 0.6f, 0.16f, 5))
                         .Join(Flame({-0.14f, 1.1f, -0.1f}, 0.65f, 0.16f, 6))}},
          {}};
}

// ---- a hall that fell down long ago and hasn't heard of it: its stones hang where they were. 12 m wide inside.
const Color MOONGLASS = Rgb(0xA9D8FF, 0), CANDLELIGHT = Rgb(0xFFCF7A, 0), VIOLET = Rgb(0xC79BFF, 0);

Mesh MoonRib() {  // two pillars and the arch between them, which comes apart towards its top
  constexpr float WIDE = 12.6f, FOOT = 5.2f, FLAT = 0.55f;
  Mesh m;
  for (float side : {-1.f, 1.f}) {
    const unsigned seed = side > 0 ? 125 : 126;
    Mesh pillar = Column(1.5f, 0.5f, MOONLIT, false);
    for (int i = 0; i < 3; i++) {  // its drums
      const float low = 1.62f + 1.05f * float(i), wide = 0.5f - 0.02f * float(i);
      const Color tone = MOONLIT.Of(0.5f + 0.5f * Noise(seed, unsigned(i)));
      pillar.Join(Lathe({{0, wide, tone}, {0.9f, wide, tone}}, 8, BOTH, 25, 0.5f)
                      .Turn(8 * (Noise(seed, unsigned(i) + 5) - 0.5f) * float(i), FRONT)
                      .Move({0.24f * (Noise(seed, unsigned(i) + 9) - 0.5f) * float(i), low, 0}));
    }
    pillar.Join(
        Lathe({{4.8f, 0.5f, MOONLIT.Of(0.3f)}, {5.05f, 0.75f, MOONLIT.Of(0.4f)}, {FOOT, 0.75f, MOONLIT.Of(0.4f)}}, 8,
              BOTH, 25, 0.5f));
    m.Join(pillar.Move({side * (WIDE / 2 + 0.3f), 0, 0}));
  }
  std::vector<vec2> line = Arch(WIDE, 0, true, 16);
  for (vec2& at : line) at.y = FOOT + at.y * FLAT;
  for (size_t i = 0; i + 1 < line.size(); i++) {
    const float up = 1 - std::abs(float(i) - 7.5f) / 7.5f;
    Mesh stone =
        ArchStones({line[i], line[i + 1]}, 0.75f, -0.42f, 0.42f, 110 + unsigned(i), MOONLIT, 0.05f + 0.3f * up);
    const vec3 middle((line[i] + line[i + 1]) / 2.f, 0);
    stone.Move(-middle)
        .Turn((Noise(111, unsigned(i)) - 0.5f) * 34 * up, glm::normalize(vec3(0.3f, 1, 0.4f)))
        .Move(middle);
    m.Join(stone.Move(vec3(Noise(112, unsigned(i)) - 0.5f, Noise(113, unsigned(i)), Noise(114, unsigned(i)) - 0.5f) *
                      up * 0.7f));
  }
  return m;
}
Mesh MoonArcade() {  // between two pillars at its sides: 4.5 m along x
  constexpr float BAY = 4.5f;
  const std::vector<vec2> arch = Arch(3.3f, 2, true, 8);
  return Above(arch, BAY - 0.8f, 5.2f, -0.22f, 0.22f, MOONLIT.Of(0.75f))
      .Join(ArchStones(arch, 0.26f, -0.34f, 0.34f, 115, MOONLIT))
      .Join(Box({-1.84f, 1.86f, 0}, {0.62f, 0.28f, 0.78f}, MOONLIT.Of(0.3f)))  // its feet, built into the pillars
      .Join(Box({1.84f, 1.86f, 0}, {0.62f, 0.28f, 0.78f}, MOONLIT.Of(0.3f)))
      .Join(Box({0, 5.33f, 0}, {BAY + 0.02f, 0.26f, 0.8f}, MOONLIT.Of(0.3f)));
}
Mesh MoonFront() {  // a gable over three doors, 15 m wide and 10 high
  constexpr float W = 7.4f, LOW = 1.6f, ROSE = 6.9f;
  const std::vector<vec2> door = Arch(4.4f, LOW, true, 10), side = Arch(2.5f, LOW + 0.3f, true, 6);
  // One plate, cut out for the doors. Its right shoulder has come off, and hangs where it was.
  std::vector<vec2> line{{W, LOW},     {W, 3.9f},  {6.1f, 4.4f}, {5.6f, 5.3f}, {4.1f, 5.6f},
                         {3.9f, 6.9f}, {0, 10.2f}, {-W, 5},      {-W, LOW}};
  const auto cut = [&](const std::vector<vec2>& arch, float x) {
    line.push_back({arch.back().x + x, LOW});
    for (auto at = arch.rbegin(); at != arch.rend(); ++at)
      if (at->y > LOW) line.push_back(*at + vec2(x, 0));
    line.push_back({arch[0].x + x, LOW});
  };
  cut(side, -4.7f), cut(door, 0), cut(side, 4.7f);
  Mesh m = Block(line, -0.35f, 0.35f, MOONLIT.Of(0.7f));
  m.Join(Block({{W, 4}, {W, 5}, {4, 6.9f}, {4.2f, 5.7f}, {5.7f, 5.4f}, {6.2f, 4.5f}}, -0.35f, 0.35f, MOONLIT.Of(0.8f))
             .Move({-5.8f, -5.2f, 0})
             .Turn(-9, FRONT)
             .Move({6.35f, 5.85f, 0.1f}));
  for (int i = 0; i < 5; i++)
    m.Join(Box({0, 0, 0}, vec3(0.55f, 0.4f, 0.5f) * (0.5f + 0.7f * Noise(118, unsigned(i))),
               MOONLIT.Of(Noise(119, unsigned(i))))
               .Turn(80 * Noise(120, unsigned(i)), FRONT)
               .Move({7.3f + 0.5f * Noise(123, unsigned(i)), 3.9f + 0.75f * float(i), 0.3f * Noise(124, unsigned(i))}));
  for (float turn : {0.f, 180.f}) {
    m.Join(ArchStones(door, 0.45f, 0.3f, 0.56f, 116, MOONLIT).Turn(turn, UP));
    for (float x : {-4.7f, 4.7f})
      m.Join(ArchStones(side, 0.28f, 0.3f, 0.5f, 117, MOONLIT).Move({x, 0, 0}).Turn(turn, UP));
    // a rose of light
    Mesh rose =
        Lathe({{0, 1.75f, MOONLIT.Of(0.2f)}, {0.25f, 1.75f, MOONLIT.Of(0.3f)}, {0.26f, 1.45f, MOONLIT.Of(0.3f)}}, 16,
              OPEN, 20)
            .Turn(90, SIDE);
    for (int i = 0; i < 8; i++)
      rose.Join(Plate({{0.42f, -0.1f},
                       {0.95f, -0.36f},
                       {1.36f, -0.22f},
                       {1.42f, 0},
                       {1.36f, 0.22f},
                       {0.95f, 0.36f},
                       {0.42f, 0.1f}},
                      0.05f, i % 2 ? VIOLET : MOONGLASS, 1, 0)
                    .Turn(float(i) * 45, FRONT)
                    .Move({0, 0, 0.12f}));
    rose.Join(Lathe({{0.1f, 0.38f, CANDLELIGHT}, {0.16f, 0, CANDLELIGHT}}, 8, START, 20).Turn(90, SIDE));
    m.Join(rose.Scale({0.78f, 0.78f, 1}).Move({0, ROSE, 0.33f}).Turn(turn, UP));
  }
  for (float x : {-W + 0.1f, -2.8f, 2.8f, W - 0.1f}) {
    const bool isOuter = std::abs(x) > 5;
    const float high = isOuter ? 5.6f : LOW + 0.1f;
    if (x < 5) m.Join(Box({x, high / 2, 0}, {isOuter ? 1.1f : 0.8f, high, 1.2f}, MOONLIT.Of(0.45f), {0.9f, 0.9f}));
    else m.Join(Box({x, 1.75f, 0}, {1.1f, 3.5f, 1.2f}, MOONLIT.Of(0.45f), {0.94f, 0.94f}));
    if (x < -5)
      m.Join(Lathe({{high, 0.75f, MOONLIT.Of(0.3f)}, {high + 2.6f, 0, MOONLIT.Of(1)}}, 4, START, 20, PI / 4)
                 .Move({x, 0, 0}));
  }
  return m;
}
Mesh MoonApse() {  // the wall at the hall's end, with a seat before it: three windows as high as trees
  constexpr float W = 7.4f;
  Mesh m = Block({{W, 0}, {W, 6.6f}, {0, 12.4f}, {-W, 6.6f}, {-W, 0}}, -0.35f, 0.35f, MOONLIT.Of(0.6f));
  for (float x : {-4.2f, 0.f, 4.2f}) {
    const float foot = x == 0 ? 7.2f : 4.6f;
    m.Join(Window(2.1f, 2.4f, foot, true, 0.33f, x == 0 ? CANDLELIGHT : MOONGLASS, MOONLIT.Of(0.1f)).Move({x, 0, 0}));
    for (float y = 3.6f; y < foot; y += 1.3f) m.Join(Box({x, y, 0.4f}, {2.1f, 0.1f, 0.08f}, MOONLIT.Of(0.1f)));
  }
  for (float x : {-W + 0.1f, -2.1f, 2.1f, W - 0.1f})
    m.Join(Box({x, 3.3f, 0.3f}, {0.8f, 6.6f, 1}, MOONLIT.Of(0.45f), {0.8f, 0.7f}));
  // a throne on two steps
  m.Join(Box({0, 0.12f, 2.2f}, {5, 0.24f, 3}, MOONLIT.Of(0.35f)))
      .Join(Box({0, 0.36f, 1.7f}, {3.4f, 0.24f, 2}, MOONLIT.Of(0.5f)));
  m.Join(Box({0, 0.85f, 1.5f}, {1.4f, 0.75f, 1}, Rgb(0x7A4A8A)))
      .Join(Block({{0.85f, 0}, {0.85f, 2.6f}, {0.5f, 3.1f}, {0, 3.7f}, {-0.5f, 3.1f}, {-0.85f, 2.6f}, {-0.85f, 0}},
                  0.85f, 1.05f, DARK_WOOD)
                .Move({0, 0.48f, 0}))
      .Join(Block({{0.55f, 0.8f}, {0.55f, 2.5f}, {0, 3.1f}, {-0.55f, 2.5f}, {-0.55f, 0.8f}}, 1.04f, 1.1f, Rgb(0x8A559C))
                .Move({0, 0.48f, 0}));
  for (float x : {-0.8f, 0.8f}) m.Join(Box({x, 1.15f, 1.5f}, {0.18f, 0.5f, 1.1f}, GOLD));
  return m;
}
Mesh Chandelier() {  // hangs on nothing
  Mesh m = Lathe({{0, 1.25f, IRON}, {0.14f, 1.3f, GOLD}, {0.14f, 1.12f, GOLD}, {0, 1.16f, IRON}}, 10, OPEN, 30);
  for (float turn : {0.f, 90.f}) m.Join(Box({0, 0.06f, 0}, {2.4f, 0.08f, 0.1f}, GOLD).Turn(turn, UP));
  for (int i = 0; i < 8; i++) {
    const float a = float(i) * PI / 4;
    m.Join(Lathe({{0.12f, 0.06f, Rgb(0xF8F2E0)}, {0.42f, 0.05f, Rgb(0xF8F2E0)}}, 5, END, 20)
               .Move({std::sin(a) * 1.2f, 0, std::cos(a) * 1.2f}))
        .Join(Lathe({{0.42f, 0.03f, CANDLELIGHT}, {0.5f, 0.06f, CANDLELIGHT}, {0.68f, 0, CANDLELIGHT}}, 5, OPEN)
                  .Move({std::sin(a) * 1.2f, 0, std::cos(a) * 1.2f}));
  }
  return m;
}
Mesh Spire() {  // a roof for a tower
  return Lathe({{-0.1f, 2.75f, Rgb(0x3E4A86)},
                {0.5f, 2.2f, Rgb(0x4A589A)},
                {2.6f, 1.05f, Rgb(0x5566AE)},
                {5.6f, 0, Rgb(0x7486C8)}},
               9, START, 20)
      .Join(Lathe({{5.3f, 0.05f, GOLD}, {5.9f, 0.16f, GOLD}, {6.6f, 0, Rgb(0xFFE08A)}}, 4, OPEN, 20));
}

// ---- the old quarry
Mesh Crane() {  // for blocks, with its last one on the rope
  const Color wood = Bright(WOOD, 0.85f);
  Mesh m = Beam({0, -0.2f, 0}, {0, 6.6f, 0}, 0.4f, wood).Join(Beam({0, 3.4f, 0}, {0, 7.2f, 4.4f}, 0.3f, wood));
  for (int i = 0; i < 3; i++) {
    const float a = float(i) * 2 * PI / 3 + PI / 3;
    m.Join(Beam({std::sin(a) * 2, 0, std::cos(a) * 2}, {0, 3.2f, 0}, 0.22f, DARK_WOOD));
  }
  m.Join(Beam({0, 6.5f, 0}, {0, 7.15f, 4.3f}, 0.05f, CANVAS))
      .Join(Beam({0, 7.1f, 4.3f}, {0, 3.4f, 4.3f}, 0.05f, CANVAS));
  m.Join(
      Lathe({{-0.4f, 0.34f, DARK_WOOD}, {0.4f, 0.34f, DARK_WOOD}}, 8, BOTH, 30).Turn(90, FRONT).Move({0, 1.2f, 0.45f}));
  return m.Join(Chunk({0, 2.9f, 4.3f}, {1.3f, 0.9f, 1}, STONE, 0.08f))
      .Join(Box({0, 2.9f, 4.3f}, {1.34f, 0.94f, 0.1f}, CANVAS));
}
Mesh QuarryFace() {  // steps from which blocks were cut, 10 m wide; each is higher than one can climb
  const Stones fresh{Rgb(0xC4AA7A), Rgb(0xF6E8BE)};
  Mesh m;
  for (int step = 0; step < 3; step++) {
    const float high = 1.9f, back = -1.7f * float(step);
    float x = -5 + 1.7f * float(step);  // the cliffs beside it lean over its upper steps
    for (int i = 0; x < 4.2f - 1.7f * float(step); i++) {
      const unsigned n = unsigned(step * 10 + i);
      const float wide = 1.3f + 1.1f * Noise(131, n), out = 0.5f * Noise(132, n);
      m.Join(Box({x + wide / 2, high * (float(step) + 0.5f), back - 1.5f + out}, {wide - 0.05f, high - 0.05f, 3},
                 fresh.Of(Noise(133, n))));
      x += wide;
    }
  }
  // wedges, which will split one more
  for (int i = 0; i < 5; i++) m.Join(Box({-3.6f + 0.42f * float(i), 1.96f, 0.1f}, {0.1f, 0.22f, 0.14f}, IRON));
  for (float x : {-0.3f, 0.3f}) m.Join(Beam({x, 0, 1.5f}, {x, 4.3f, -1.2f}, 0.11f, WOOD));  // a ladder
  for (int i = 1; i < 9; i++)
    m.Join(Box({0, 0.46f * float(i), 1.5f - 0.288f * float(i)}, {0.7f, 0.07f, 0.07f}, DARK_WOOD));
  return m;
}
Mesh QuarryBlock() {  // cut, and left
  return Chunk({0, 0.55f, 0}, {1.7f, 1.2f, 1.2f}, Rgb(0xEEDDB0), 0.06f)
      .Join(Box({0, 1.1f, 0}, {0.12f, 0.14f, 1.22f}, Rgb(0x8A7654)));
}
Mesh Glowcracks() {  // the ground is open there, and warm
  Mesh m;
  const Color hot = Rgb(0xFFD25A, 0), warm = Rgb(0xFF6A1E, 0), crust = Rgb(0x3A2C2C);
  for (int arm = 0; arm < 5; arm++) {
    vec3 at(0);
    float way = float(arm) * 1.26f + Noise(121, unsigned(arm));
    for (int i = 0; i < 4; i++) {
      way += (Noise(122 + unsigned(arm), unsigned(i)) - 0.5f) * 1.5f;
      const float wide = 0.26f - 0.06f * float(i), next = wide - 0.06f;
      const vec3 to = at + vec3(std::sin(way), 0, std::cos(way)) * (0.95f - 0.1f * float(i)),
                 side = vec3(std::cos(way), 0, -std::sin(way));
      const auto strip = [&](float grow, float y, Color color, Color end) {
        const int a = m.Add(at - side * (wide + grow) + UP * y), b = m.Add(at + side * (wide + grow) + UP * y),
                  c = m.Add(to + side * (next + grow) + UP * y), d = m.Add(to - side * (next + grow) + UP * y);
        m.faces.push_back({{a, d, b}, {color, end, color}, AS_GROUND}),
            m.faces.push_back({{b, d, c}, {color, end, end}, AS_GROUND});
      };
      strip(0.22f, 0.03f, crust, crust), strip(0, 0.05f, i ? warm : hot, warm);
      at = to;
    }
  }
  return m;
}
}  // namespace

void MakeCastles(Studio& studio) {
  const auto plain = [](const char* name, Mesh mesh) {
    return std::pair<const char*, Model>{name, Model{{}, {{name, std::move(mesh)}}, {}}};
  };
  const std::vector<std::pair<const char*, Model>> all{{"castle_wall", CastleWall()},
                                                       {"castle_gate", CastleGate()},
                                                       plain("castle_tower", CastleTower()),
                                                       plain("castle_breach", CastleBreach()),
                                                       plain("gatehouse", Gatehouse()),
                                                       {"castle_hall", CastleHall()},
                                                       plain("castle_keep", CastleKeep()),
                                                       plain("feast_table", FeastTable()),
                                                       {"banner", Banner()},
                                                       {"standard", Standard()},
                                                       plain("catapult", Catapult()),
                                                       plain("catapult_stone", CatapultStone()),
                                                       plain("siege_tower", SiegeTower()),
                                                       plain("palisade", Palisade(false)),
                                                       plain("palisade_broken", Palisade(true)),
                                                       plain("spikes", Spikes()),
                                                       plain("arrows", Arrows()),
                                                       {"brazier", Brazier()},
                                                       plain("moon_rib", MoonRib()),
                                                       plain("moon_arcade", MoonArcade()),
                                                       plain("moon_front", MoonFront()),
                                                       plain("moon_apse", MoonApse()),
                                                       plain("chandelier", Chandelier()),
                                                       plain("spire", Spire()),
                                                       plain("crane", Crane()),
                                                       plain("quarry_face", QuarryFace()),
                                                       plain("quarry_block", QuarryBlock()),
                                                       plain("glowcracks", Glowcracks())};
  std::vector<std::string> names;
  for (const auto& [name, model] : all) studio.Keep(name, model, {0.7f, 0.8f, true}), names.push_back(name);
  studio.Sheet("castles", names, 400);
}
}  // namespace art
