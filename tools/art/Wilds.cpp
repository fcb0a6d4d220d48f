// What there is to find beyond the village, and what the village works and cooks with.
#include <cmath>

#include "Joints.h"
#include "Studio.h"
#include "Wood.h"

namespace art {
namespace {
// The snow colours are shared by Snowman and SnowDrift, so that they match when they stand
// together.
const Color STRAW = Rgb(0xE3C169), SNOW = Rgb(0xCFDBEB), SNOW_SHADE = Rgb(0xA9BAD4);

// A pot on a tripod, to stand over a campfire.
Mesh Kettle() {
  const vec3 top{0, 1.62f, 0};
  Mesh m;
  // Legs at 30, 150 and 270 degrees.
  for (int i = 0; i < 3; i++) {
    const float a = (float(i) + 0.25f) * 2 * PI / 3;
    const vec3 out(std::sin(a), 0, std::cos(a));
    // Each leg ends 0.1 beyond the middle, on the far side, so the three cross. They do so at a
    // height of about 1.59, within the binding that reaches from 1.54 to 1.66; move the feet or
    // the top and the binding must follow.
    m.Join(Tube({{out * 0.82f, 0.04f, DARK_WOOD}, {top - out * 0.1f + UP * 0.16f, 0.03f, WOOD}}, 5));
  }
  m.Join(Lathe({{1.54f, 0.07f, CANVAS}, {1.66f, 0.06f, CANVAS}}, 6, BOTH, 30))
      .Join(Beam({0, 1.03f, 0}, {0, 1.6f, 0}, 0.02f, IRON));
  // The outline climbs the outside, turns inwards over the rim at 0.95 and goes down to 0.90
  // within, where the soup closes it. So one lathe makes pot, rim and filling.
  m.Join(Lathe({{0.52f, 0.12f, NIGHT},
                {0.60f, 0.27f, Bright(IRON, 0.7f)},
                {0.76f, 0.33f, IRON},
                {0.90f, 0.28f, IRON},
                {0.95f, 0.32f, Bright(IRON, 1.2f)},
                {0.95f, 0.26f, Bright(IRON, 1.2f)},
                {0.90f, 0.25f, Rgb(0xC9762E)},
                {0.905f, 0, Rgb(0xEDA048)}},
               10, START, 40));
  // The seed comes from x. The 20 keeps it above zero, as a negative float must not be turned into
  // unsigned: -0.13 gives 8.
  for (vec2 p : {vec2(0.10f, 0.08f), vec2(-0.13f, 0.02f), vec2(0.03f, -0.14f), vec2(-0.05f, 0.15f)})  // carrots, peas
    m.Join(Rock(vec3(0.04f), 0, Rgb(0xE2682A), Rgb(0x9CC456), unsigned(p.x * 90 + 20), 0.2f).Move({p.x, 0.905f, p.y}));
  // Both halves of the handle end at the same point in the middle, 1.08, where the iron from
  // above, which ends at 1.03, runs past them.
  for (float side : {-1.f, 1.f})
    m.Join(Tube({{{side * 0.30f, 0.93f, 0}, 0.014f, IRON},
                 {{side * 0.16f, 1.05f, 0}, 0.014f, IRON},
                 {{0, 1.08f, 0}, 0.014f, IRON}},
                4));
  return m.Join(Tube({{{0.12f, 0.86f, -0.06f}, 0.018f, WOOD}, {{0.36f, 1.28f, -0.2f}, 0.022f, WOOD}}, 5));
}

// A wheel of stone that runs through water, with a crank.
Mesh Grindstone() {
  const Color light = Rgb(0xC9C3B8);
  // The wheel is built around the origin, from -0.08 to 0.08, so that turning its axis from y to x
  // leaves the centre in place. Only then is it lifted to the axle at 0.86.
  Mesh m = Lathe({{-0.08f, 0.40f, STONE}, {-0.06f, 0.44f, light}, {0.06f, 0.44f, light}, {0.08f, 0.40f, STONE}}, 14,
                 BOTH, 30)
               .Turn(90, FRONT)
               .Move({0, 0.86f, 0});
  m.Join(Tube({{{-0.30f, 0.86f, 0}, 0.035f, IRON}, {{0.42f, 0.86f, 0}, 0.035f, IRON}}, 6))
      .Join(Beam({0.42f, 0.86f, 0}, {0.42f, 0.66f, 0.16f}, 0.04f, IRON))
      .Join(Tube({{{0.40f, 0.66f, 0.16f}, 0.03f, WOOD}, {{0.62f, 0.66f, 0.16f}, 0.03f, WOOD}}, 6));
  // The slanting posts nearly meet at 0.92, just above the axle that rests between them.
  for (float x : {-0.24f, 0.24f}) {
    m.Join(Beam({x, 0, 0.46f}, {x, 0.92f, 0.03f}, 0.09f)).Join(Beam({x, 0, -0.46f}, {x, 0.92f, -0.03f}, 0.09f));
    m.Join(Beam({x, 0.34f, -0.62f}, {x, 0.34f, 0.62f}, 0.08f, WOOD));
  }
  // The water ends at 0.54 and the wheel reaches down to 0.42, so it dips in by 0.12. Keep this in
  // mind when you change its radius or the trough.
  return m.Join(Boards({-0.20f, 0.36f, -0.5f}, {0.20f, 0.42f, 0.5f}, 2, WOOD, 4))
      .Join(Box({0, 0.47f, 0}, {0.30f, 0.12f, 0.70f}, DARK_WOOD, {1.1f, 1.1f}))
      .Join(Box({0, 0.525f, 0}, {0.26f, 0.03f, 0.66f}, Rgb(0x5AA9D0)));
}

// A smith's hearth below its hood, and the bellows that make it roar.
Mesh Forge() {
  const Color brick = Rgb(0xA8654A);
  Mesh m;
  // Blocks for the front and the back only. Rows are shifted by 0.03 to and fro, so the joints do
  // not line up. Adding 50 for the front keeps its noise indices, 50 to 71, apart from 0 to 21 of
  // the back.
  for (int row = 0; row < 3; row++)
    for (int i = 0; i < 4; i++)
      for (float z : {-0.42f, 0.42f})
        m.Join(Box({-0.60f + 0.40f * float(i) + (row % 2 ? 0.03f : -0.03f), 0.12f + 0.25f * float(row), z},
                   {0.385f, 0.235f, 0.30f},
                   Mix(DARK_STONE, STONE, 0.3f + 0.7f * Noise(31, unsigned(row * 9 + i + (z > 0 ? 50 : 0))))));
  // The solid core behind the blocks, which stand out 0.12 in front of it, so no light falls
  // through the joints.
  m.Join(Box({0, 0.38f, 0}, {1.52f, 0.74f, 0.9f}, DARK_STONE));
  m.Join(Box({0, 0.79f, 0}, {1.66f, 0.10f, 1.20f}, STONE, {0.97f, 0.96f}));
  m.Join(Lathe({{0.83f, 0.42f, NIGHT}, {0.90f, 0.34f, Rgb(0x6A2A1A, 0.4f)}, {0.93f, 0, Rgb(0xFF8A30, 0)}}, 9, OPEN, 20)
             .Jitter(0.02f, 5));
  // A step of 2.4 radians, about 137 degrees, spreads the coals in a spiral without rows. The last
  // lies 0.334 out, still within the bed's 0.34.
  for (int i = 0; i < 9; i++) {
    const float a = float(i) * 2.4f, out = 0.07f + 0.033f * float(i);
    m.Join(Rock(vec3(0.06f), 0, i % 2 ? NIGHT : Rgb(0xFF6A20, 0), i % 3 ? Rgb(0xFFB040, 0) : Rgb(0x4A4048),
                unsigned(i) + 3, 0.4f)
               .Move({std::sin(a) * out, 0.93f, std::cos(a) * out}));
  }
  m.Join(Flame({0.02f, 0.92f, 0.04f}, 0.34f, 0.09f, 4)).Join(Flame({-0.12f, 0.92f, -0.05f}, 0.26f, 0.08f, 6));
  // The hood stands on two stone cheeks.
  for (float x : {-0.70f, 0.70f})
    m.Join(Box({x, 1.15f, -0.35f}, {0.22f, 0.65f, 0.40f}, STONE))
        .Join(Beam({x, 0.84f, 0.48f}, {x, 1.5f, 0.48f}, 0.07f));
  // The hood begins at 1.45 and the cheeks end at 1.475, so they reach a little into it and no gap
  // is left. The rings have four corners each and shrink to a narrow chimney.
  m.Join(Loft({{Flat({0, 1.45f, 0}, 0.90f, 0.62f, 4, 0.5f, 1), brick},
               {Flat({0, 1.58f, 0}, 0.90f, 0.62f, 4, 0.5f, 1), Bright(brick, 1.1f)},
               {Flat({0, 2.15f, -0.12f}, 0.30f, 0.28f, 4, 0.5f, 1), brick},
               {Flat({0, 2.95f, -0.12f}, 0.26f, 0.24f, 4, 0.5f, 1), Bright(brick, 1.15f)}},
              BOTH, 20));
  m.Join(Box({0, 2.98f, -0.12f}, {0.66f, 0.10f, 0.62f}, DARK_STONE));
  // Bellows
  m.Join(Loft({{Flat({1.28f, 0.62f, 0}, 0.38f, 0.26f, 8), WOOD},
               {Flat({1.28f, 0.66f, 0}, 0.36f, 0.24f, 8), Rgb(0x7A4A2E)},
               {Flat({1.30f, 0.84f, 0}, 0.36f, 0.24f, 8), Rgb(0x8A5A36)},
               {Flat({1.30f, 0.88f, 0}, 0.38f, 0.26f, 8), WOOD}},
              BOTH, 25))
      .Join(Beam({1.05f, 0.68f, 0}, {0.75f, 0.74f, 0}, 0.06f, IRON))
      .Join(Beam({1.5f, 0.89f, 0}, {1.86f, 0.98f, 0}, 0.05f));
  for (float z : {-0.2f, 0.2f}) m.Join(Beam({1.28f, 0, z}, {1.28f, 0.62f, z}, 0.07f));
  return m;
}

// Somebody small lives in it: a hollow stump with a door, lit windows, and a roof of bark.
Mesh StumpHouse() {
  const Color bark = Rgb(0x7A573A), dark = Rgb(0x5A3C26), moss = Rgb(0x7FA84A), light = Rgb(0xFFD27A, 0),
              door = Rgb(0x3F8A8F);
  // Starts below the ground, so no edge shows on a slope. Jitter is done before door and windows
  // are joined, which keeps those round.
  Mesh m = Lathe({{-0.1f, 0.98f, dark}, {0.12f, 0.82f, dark}, {0.5f, 0.68f, bark}, {1.25f, 0.64f, Bright(bark, 1.1f)}},
                 11, OPEN, 25)
               .Jitter(0.04f, 12);
  // The half step puts the roots at 30, 90, 150 degrees and so on. The door looks to 0 degrees,
  // along +z, and stays free between two of them.
  for (int i = 0; i < 6; i++) {  // roots
    const float a = (float(i) + 0.5f) * PI / 3;
    const vec3 out(std::sin(a), 0, std::cos(a));
    m.Join(Tube({{out * 0.62f + UP * 0.30f, 0.16f, bark},
                 {out * 1.0f + UP * 0.07f, 0.10f, dark},
                 {out * 1.35f - UP * 0.06f, 0.04f, dark}},
                5, END, 30));
  }
  for (int row = 0; row < 3; row++) {  // the roof, in three layers with ragged edges
    // The layers start at 1.12, 1.46 and 1.80 with radii 1.02, 0.72 and 0.42. A layer's tip is
    // 0.62 above its start, so the next one covers it.
    const float y = 1.12f + 0.34f * float(row), r = 1.02f - 0.30f * float(row);
    std::vector<vec3> edge;
    for (int k = 0; k < 14; k++) {
      // Odd corners are drawn in and raised, even ones stick out and hang down, which makes the
      // ragged edge. Half a step of shift per row keeps the teeth from lying above each other.
      const float a = (float(k) + float(row) * 0.5f) * PI / 7, out = r * (k % 2 ? 0.93f : 1.04f);
      edge.push_back({std::sin(a) * out, y + (k % 2 ? 0.05f : -0.03f), std::cos(a) * out});
    }
    // The second loft goes from the point to the edge, the reverse of the first, so its faces look
    // down: it is the underside of the layer. Both use the same edge and meet without a gap.
    m.Join(Loft({{edge, row == 1 ? Rgb(0xA8492F) : ROOF}, {{{0.04f * float(row), y + 0.62f, 0}}, Bright(ROOF, 1.25f)}},
                OPEN, 15))
        .Join(Loft({{{{0, y + 0.15f, 0}}, dark}, {edge, dark}}, OPEN, 15));
  }
  // A round door, and its step
  m.Join(Lathe({{0, 0.245f, WOOD}, {0.06f, 0.235f, Bright(WOOD, 1.2f)}}, 10, END, 20)
             .Turn(90, SIDE)
             .Move({0, 0.33f, 0.735f}))
      .Join(Lathe({{0, 0.185f, door}, {0.075f, 0.18f, Bright(door, 1.15f)}}, 10, END, 20)
                .Turn(90, SIDE)
                .Move({0, 0.33f, 0.735f}))
      .Join(Ball({0.10f, 0.33f, 0.82f}, vec3(0.022f), 5, 3, GOLD, GOLD))
      .Join(Rock({0.26f, 0.08f, 0.18f}, 0, DARK_STONE, STONE, 4, 0.3f).Move({0, 0.02f, 1.08f}));
  // The order matters: a window is laid to face +z, moved out to the wall, and only then turned
  // around the trunk to its place, at 48, -48 and 165 degrees.
  for (float turn : {48.f, -48.f, 165.f})  // windows
    m.Join(Lathe({{0, 0.15f, WOOD}, {0.05f, 0.145f, Bright(WOOD, 1.2f)}}, 8, END, 20)
               .Join(Lathe({{0.02f, 0.105f, light}, {0.06f, 0.10f, light}}, 8, END, 20))
               .Join(Box({0, 0.065f, 0}, {0.21f, 0.02f, 0.022f}, WOOD))
               .Join(Box({0, 0.065f, 0}, {0.022f, 0.02f, 0.21f}, WOOD))
               .Turn(90, SIDE)
               .Move({0, 0.74f, 0.64f})
               .Turn(turn, UP));
  m.Join(Tube({{{0.34f, 1.5f, -0.1f}, 0.075f, DARK_STONE},
               {{0.36f, 1.95f, -0.1f}, 0.07f, STONE},
               {{0.44f, 2.12f, -0.1f}, 0.08f, DARK_STONE}},
              6, END, 30));
  // Moss grows near the ground, but not at the front, where door and step are. The test of w
  // leaves out the colours of light, which have 0 there.
  return m.Paint([=](vec3 p, Color c) { return c.w > 0.5f && p.y < 0.2f && p.z < 0.4f ? Mix(c, moss, 0.5f) : c; });
}

// Ought to frighten whoever comes for the cabbages.
Mesh Scarecrow() {
  const Color shirt = Rgb(0x5E7FA8), patch = Rgb(0xC9503E), hat = Rgb(0x8A5A36);
  Mesh m = Beam({0, -0.2f, 0}, {0, 1.75f, 0}, 0.08f).Join(Beam({-0.78f, 1.36f, 0}, {0.78f, 1.30f, 0}, 0.06f));
  // Only the body is flattened to 0.7 in depth; arms and head are joined afterwards and stay
  // round.
  m.Join(
      Lathe({{0.74f, 0.30f, Bright(shirt, 0.8f)}, {1.05f, 0.22f, shirt}, {1.38f, 0.24f, shirt}, {1.46f, 0.10f, shirt}},
            7, BOTH, 30)
          .Scale({1, 1, 0.7f}));
  for (float side : {-1.f, 1.f}) {
    m.Join(
        Tube({{{side * 0.15f, 1.36f, 0}, 0.11f, shirt}, {{side * 0.60f, 1.30f, 0}, 0.12f, Bright(shirt, 0.85f)}}, 6));
    // Five straws fan out in height and depth: i - 2 runs from -2 to 2, so z goes from -0.14 to
    // 0.14. i % 3 varies their length.
    for (int i = 0; i < 5; i++)  // straw in place of hands
      m.Join(Tube(
          {{{side * 0.58f, 1.31f, 0}, 0.02f, STRAW},
           {{side * (0.78f + 0.03f * float(i % 3)), 1.24f + 0.05f * float(i), 0.07f * float(i - 2)}, 0.008f, STRAW}},
          3));
  }
  // The shirt is about 0.163 deep at this height, so the patch at 0.165 lies on the cloth. It must
  // move if the body gets another shape.
  m.Join(Box({0.08f, 1.0f, 0.165f}, {0.13f, 0.14f, 0.02f}, patch).Turn(6, FRONT));
  m.Join(Ball({0, 1.64f, 0}, {0.17f, 0.19f, 0.16f}, 8, 5, Rgb(0xC9A45E), Rgb(0xE8CE8C)));
  for (float x : {-0.06f, 0.06f}) m.Join(Ball({x, 1.68f, 0.145f}, vec3(0.026f, 0.03f, 0.02f), 5, 3, NIGHT, NIGHT));
  m.Join(Tube({{{-0.07f, 1.58f, 0.135f}, 0.012f, NIGHT},
               {{0, 1.555f, 0.155f}, 0.012f, NIGHT},
               {{0.07f, 1.58f, 0.135f}, 0.012f, NIGHT}},
              3));
  // The turn is about the origin at the feet, not about the hat. Minus 9 degrees at a height of
  // 1.75 carries it about 0.27 towards +x, and the move by -0.26 brings it back onto the head.
  m.Join(Lathe({{1.75f, 0.36f, hat},
                {1.79f, 0.34f, Bright(hat, 1.15f)},
                {1.80f, 0.18f, patch},
                {1.85f, 0.175f, patch},
                {1.86f, 0.17f, hat},
                {2.06f, 0.06f, Bright(hat, 1.2f)},
                {2.08f, 0, hat}},
               9, START, 30)
             .Turn(-9, FRONT)
             .Move({-0.26f, 0.02f, 0}));
  return m;
}

// A checked cloth, a basket, and what the boars have left of a feast.
Mesh Picnic() {
  const Color red = Rgb(0xC9443A), white = Rgb(0xF6EEDC), cane = Rgb(0xC08A4E);
  Mesh m;
  // Twenty squares around the middle make a cloth of 2.0 by 1.6. The parity of x + z gives
  // neighbours different colours.
  for (int x = 0; x < 5; x++)
    for (int z = 0; z < 4; z++)
      m.Join(
          Box({0.4f * float(x) - 0.8f, 0.02f, 0.4f * float(z) - 0.6f}, {0.4f, 0.04f, 0.4f}, (x + z) % 2 ? red : white));
  // As with the kettle, the outline goes up outside, over the rim and down within, here to a floor
  // at 0.22. It is stretched before it is moved, or its place would be stretched too.
  m.Join(Lathe({{0.04f, 0.24f, Bright(cane, 0.8f)},
                {0.30f, 0.30f, cane},
                {0.32f, 0.31f, Bright(cane, 1.2f)},
                {0.30f, 0.27f, Bright(cane, 0.7f)},
                {0.22f, 0, Bright(cane, 0.6f)}},
               10, START, 40)
             .Scale({1.2f, 1, 0.85f})
             .Move({-0.42f, 0, -0.2f}));
  // Half a circle of seven joints from rim to rim, 0.60 high at the top. It has the basket's place
  // already in its numbers, so move both together.
  std::vector<Joint> handle;
  for (int i = 0; i <= 6; i++)
    handle.push_back(
        {{-0.42f + 0.34f * std::cos(float(i) * PI / 6), 0.30f + 0.30f * std::sin(float(i) * PI / 6), -0.2f},
         0.022f,
         cane});
  m.Join(Tube(handle, 4));
  m.Join(Rock({0.20f, 0.09f, 0.09f}, 1, Rgb(0xB4712E), Rgb(0xE0A658), 8, 0.1f)
             .Turn(28, FRONT)
             .Move({-0.36f, 0.34f, -0.16f}));
  // Two apples lie on the cloth, the third in the basket.
  for (vec3 p : {vec3(0.15f, 0.09f, 0.32f), vec3(0.30f, 0.09f, 0.22f), vec3(-0.52f, 0.33f, -0.12f)})
    m.Join(Ball(p, vec3(0.055f), 6, 4, Rgb(0xA82C28), Rgb(0xE8584A)));
  for (vec2 p : {vec2(0.45f, -0.25f), vec2(0.05f, -0.35f)})
    m.Join(Lathe({{0.04f, 0.09f, white}, {0.065f, 0.15f, white}, {0.055f, 0, Bright(white, 0.9f)}}, 9, OPEN, 30)
               .Move({p.x, 0, p.y}));
  return m.Join(Ball({0.45f, 0.08f, -0.25f}, {0.08f, 0.05f, 0.06f}, 6, 3, Rgb(0x8A4A24), Rgb(0xC98A4A)));
}

Mesh Snowman() {
  const Color coal = Rgb(0x2B2830), carrot = Rgb(0xF08A2E), scarf = Rgb(0xC9443A);
  Mesh m = Rock({0.56f, 0.50f, 0.54f}, 1, SNOW_SHADE, SNOW, 3, 0.07f).Move({0, 0.40f, 0});
  m.Join(Rock({0.40f, 0.36f, 0.38f}, 1, SNOW_SHADE, SNOW, 4, 0.06f).Move({0, 1.06f, 0}))
      .Join(Rock({0.27f, 0.26f, 0.26f}, 1, SNOW_SHADE, SNOW, 5, 0.05f).Move({0, 1.56f, 0}));
  // Comes before scarf, face and hat are joined, so it only touches the three balls of snow.
  m.Crease(40);
  // The scarf hides the seam where head and body run into each other, between 1.30 and 1.42.
  m.Join(Lathe({{1.31f, 0.27f, scarf}, {1.36f, 0.30f, scarf}, {1.43f, 0.26f, Bright(scarf, 1.2f)}}, 9, BOTH, 40))
      .Join(Box({0.20f, 1.14f, 0.31f}, {0.13f, 0.42f, 0.05f}, scarf).Turn(5, FRONT));
  for (float x : {-0.09f, 0.09f}) m.Join(Ball({x, 1.63f, 0.23f}, vec3(0.034f), 5, 3, coal, coal));
  // i * i lifts the ends of the mouth: the outer coals are at 1.488, the middle one at 1.44, which
  // makes a smile.
  for (int i = -2; i <= 2; i++)
    m.Join(Ball({0.055f * float(i), 1.44f + 0.012f * float(i * i), 0.245f}, vec3(0.02f), 4, 3, coal, coal));
  for (float y : {0.92f, 1.08f}) m.Join(Ball({0, y, 0.385f - 0.01f * y}, vec3(0.035f), 5, 3, coal, coal));
  m.Join(Tube({{{0, 1.56f, 0.23f}, 0.045f, carrot}, {{0.01f, 1.55f, 0.52f}, 0, Bright(carrot, 1.1f)}}, 6));
  for (float side : {-1.f, 1.f})
    m.Join(Tube({{{side * 0.32f, 1.12f, 0}, 0.028f, DARK_WOOD}, {{side * 0.82f, 1.42f, 0.08f}, 0.018f, DARK_WOOD}}, 4))
        .Join(Tube(
            {{{side * 0.68f, 1.33f, 0.05f}, 0.016f, DARK_WOOD}, {{side * 0.74f, 1.52f, 0.12f}, 0.01f, DARK_WOOD}}, 4));
  // Turned about the origin as well: 7 degrees at this height carry the hat about 0.21 towards -x,
  // and the move by 0.22 sets it back.
  return m.Join(Lathe({{1.74f, 0.24f, IRON},
                       {1.77f, 0.24f, IRON},
                       {1.78f, 0.19f, Bright(IRON, 1.2f)},
                       {2.02f, 0.16f, Bright(IRON, 1.4f)},
                       {2.03f, 0, IRON}},
                      9, START, 30)
                    .Turn(7, FRONT)
                    .Move({0.22f, 0, 0}));
}
// Shines a little, as if some daylight were left in it.
Mesh IceShards() {
  const Color low = Rgb(0x5FA8DC, 0.6f), high = Rgb(0xD8F4FF, 0.35f);
  Mesh m;
  // From the middle outwards the shards get shorter, 1.5 to 0.54, thinner, and lean more, from 4
  // to 37 degrees.
  for (int i = 0; i < 7; i++) {
    const float a = float(i) * 2.4f, tall = 1.5f - 0.16f * float(i), wide = 0.20f - 0.014f * float(i);
    // The axis is level and square to the way out, so a shard tips outwards, away from the others.
    // The foot starts at -0.2 and stays in the ground when tilted.
    m.Join(Lathe({{-0.2f, wide * 0.8f, low}, {tall * 0.72f, wide, Mix(low, high, 0.6f)}, {tall, 0, high}}, 5, OPEN, 10,
                 0.3f * float(i))
               .Turn(4 + 5.5f * float(i), {std::cos(a), 0, -std::sin(a)})
               .Move(vec3(std::sin(a), 0, std::cos(a)) * (0.09f * float(i))));
  }
  return m;
}
Mesh SnowDrift() {
  // Flattens the underside at -0.1, so that the drift does not reach half a metre into the ground.
  return Rock({1.5f, 0.5f, 1.0f}, 1, SNOW_SHADE, SNOW, 14, 0.25f).Crease(60).Bend([](vec3 p) {
    return vec3(p.x, std::max(p.y, -0.1f), p.z);
  });
}

// 11 m along z, to walk on over shallow water: its ends lie on land. Mind the third plank, and the fourth.
Mesh Boardwalk() {
  const Color old = Rgb(0xA98B66);
  Mesh m;
  for (float x : {-0.8f, 0.8f}) m.Join(Beam({x, -0.06f, -5.4f}, {x, -0.06f, 5.4f}, 0.12f));
  // Planks 0.44 wide at steps of 0.5 leave gaps of 0.06. They run from z -5.25 to 5.25, the length
  // of the beams below.
  for (int i = 0; i < 22; i++) {
    // Counted from the end at +z, where 21 is the first plank, 19 is the third and 18 the fourth.
    const bool isLoose = i == 18 || i == 19;
    // The first number of Noise differs for length, shade, turn and shift, so these vary
    // independently of each other. The result depends on i alone, so the walk comes out the same
    // in every run.
    m.Join(Box({}, {2.1f + 0.14f * Noise(61, unsigned(i)), 0.07f, 0.44f},
               Bright(old, 0.84f + 0.26f * Noise(62, unsigned(i))))
               .Turn(isLoose ? (i == 18 ? 7.f : -5.f) : 0, FRONT)
               .Turn((Noise(63, unsigned(i)) - 0.5f) * (isLoose ? 22.f : 5.f), UP)
               .Move({(Noise(64, unsigned(i)) - 0.5f) * 0.12f, isLoose ? 0.07f : 0.045f, 0.5f * float(i) - 5.25f}));
  }
  for (int i = 0; i < 4; i++)
    for (float x : {-0.98f, 0.98f}) {
      // i * 2 + (x > 0) counts the posts from 0 to 7, so the two of a pair get heights of their
      // own.
      const float z = 2.7f * float(i) - 4.05f, tall = 0.34f + 0.3f * Noise(65, unsigned(i * 2 + (x > 0)));
      m.Join(
          Tube({{{x, -2.2f, z}, 0.09f, DARK_WOOD}, {{x, tall, z}, 0.075f, DARK_WOOD}, {{x, tall + 0.02f, z}, 0, WOOD}},
               6, OPEN, 30));
    }
  return m;
}

// The surface of a puddle, to lie in a hollow. The fourth part of its colour says how deep it is.
Mesh Puddle() {
  std::vector<vec3> shore;
  // Eighteen corners, 20 degrees apart, whose distance varies from 1 upwards, so the shore is
  // uneven but does not cross itself.
  for (int i = 0; i < 18; i++) {
    const float a = float(i) * PI / 9, out = 1 + 0.12f * Noise(77, unsigned(i));
    shore.push_back({std::sin(a) * out, 0, std::cos(a) * out});
  }
  // The fourth part is 0 along the shore and grows towards the middle, where Rgb's default stands,
  // so the puddle thins out to nothing at its edge.
  return Loft({{shore, Rgb(0x5A4330, 0)}, {{{0, 0, 0}}, Rgb(0x6A513A)}}, OPEN, 60);
}
}  // namespace

void MakeWilds(Studio& studio) {
  const std::pair<const char*, Mesh> all[]{
      {"kettle", Kettle()},          {"grindstone", Grindstone()}, {"forge", Forge()},
      {"stump_house", StumpHouse()}, {"scarecrow", Scarecrow()},   {"picnic", Picnic()},
      {"snowman", Snowman()},        {"ice_shards", IceShards()},  {"snow_drift", SnowDrift()},
      {"puddle", Puddle()},          {"boardwalk", Boardwalk()}};
  std::vector<std::string> names;
  // The name is a plain char pointer; the std::string makes the comparison look at the letters and
  // not at addresses. Only the boardwalk is kept with ground off: its posts go down to -2.2, and
  // its height is measured from the water.
  for (const auto& [name, mesh] : all)
    studio.Keep(name, mesh, {.ground = name != std::string("boardwalk")}), names.emplace_back(name);
  // Needs the meshes kept above, since it is given only their names.
  studio.Sheet("wilds", names, 320);
}
}  // namespace art
