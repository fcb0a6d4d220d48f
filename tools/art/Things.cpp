// Things that stand about: camp, craft and trade. What moves by itself (a lid, a flame) is a part of its own.
#include <cmath>

#include "Joints.h"
#include "Studio.h"
#include "Wood.h"

namespace art {
namespace {
// A thing with one part that turns on a hinge, and the clips that open and close it.
Model Hinged(const std::string& name, Mesh fixed, const std::string& part, Mesh moving, vec3 hinge, vec3 open,
             float seconds) {
  // The moving part is given in place, shut, in the thing's own coordinates. Moving it by -hinge
  // puts the hinge at its origin, and joint 1, a child of the root, carries it back there. For the
  // chest a lid point at (0, 0.40, 0.265) becomes (0, 0, 0.515). Mesh and joint get different
  // names through the suffix.
  Model m{{{"root"}, {part, 0, hinge}}, {{name, std::move(fixed), 0}, {part + "_shape", moving.Move(-hinge), 1}}, {}};
  // Starts from the rest pose and sets the turn of joint 1 only: 0 is shut, 1 is open, and values
  // beyond 1 swing further.
  const auto turned = [&](float t) {
    Pose pose = Rest(m.skeleton);
    pose[1].turn = Turn(open * t);
    return pose;
  };
  // Swings a little too far and settles: with -105 degrees it reaches -110.25 at three quarters of
  // the time, then comes back.
  m.clips.push_back(
      Film("open", seconds, false, [&](float t) { return turned(Along({{0, 0}, {0.75f, 1.05f}, {1, 1}}, t)); }));
  // Shuts faster than it opens, in 0.56 s for 0.7 s. It lands at 0.8 of the clip, bounces up by
  // 0.03, about 3 degrees for the chest, and lies still at the end, just where the opening clip
  // begins.
  m.clips.push_back(Film("close", seconds * 0.8f, false,
                         [&](float t) { return turned(Along({{0, 1}, {0.8f, 0}, {0.9f, 0.03f}, {1, 0}}, t)); }));
  return m;
}

Model Campfire() {
  Mesh m;
  // Nine stones 40 degrees apart. The seed changes with i, so that no two need look alike.
  for (int i = 0; i < 9; i++) {
    const float a = float(i) * 2 * PI / 9;
    m.Join(Rock({0.13f, 0.10f, 0.11f}, 0, DARK_STONE, STONE, unsigned(i) + 3, 0.5f)
               .Move({std::sin(a) * 0.52f, 0.05f, std::cos(a) * 0.52f}));
  }
  // The logs stand 72 degrees apart and lean inwards, from 0.40 out at the ground to 0.05 out at a
  // height of 0.30, where they turn dark.
  for (int i = 0; i < 5; i++) {
    const float a = (float(i) + 0.3f) * 2 * PI / 5;
    const vec3 out(std::sin(a), 0, std::cos(a));
    m.Join(
        Tube({{out * 0.40f + vec3(0, 0.05f, 0), 0.055f, DARK_WOOD}, {out * 0.05f + vec3(0, 0.30f, 0), 0.045f, NIGHT}},
             5, BOTH, 30));
  }
  m.Join(Loft({{Flat({0, 0.03f, 0}, 0.36f, 0.36f, 7), Rgb(0xE2571F, 0.2f)}, {{{0, 0.07f, 0}}, Rgb(0xFFC04A, 0)}}, OPEN,
              30));
  // There is no skeleton and no clip; the three flames are joined to one part. Torch gives its
  // flame the same part name.
  return {{},
          {{"campfire", m},
           {"flame", Flame({0, 0.08f, 0}, 0.75f, 0.20f, 4)
                         .Join(Flame({0.12f, 0.08f, 0.06f}, 0.45f, 0.12f, 5))
                         .Join(Flame({-0.1f, 0.08f, -0.08f}, 0.5f, 0.12f, 6))}},
          {}};
}
Model Chest() {
  // The first parameter goes into x, although it is called z. The points run from the front edge
  // over the top to the back: i = 0 gives z 0.255 and i = 5 gives z -0.255, both at y 0.40. grow
  // lifts the whole arch outwards.
  const auto arch = [](float z, float grow, Color c) {  // half of the round lid, seen from the side
    std::vector<vec3> ring;
    for (int i = 0; i <= 5; i++)
      ring.push_back(
          {z, 0.40f + std::sin(float(i) * PI / 5) * (0.19f + grow), std::cos(float(i) * PI / 5) * (0.255f + grow)});
    return Ring{ring, c};
  };
  Mesh box = Boards({-0.42f, 0.02f, -0.25f}, {0.42f, 0.40f, 0.25f}, 3, WOOD, 4, 0.008f);
  // The bands are 0.535 deep against 0.50 of the box, so they stand out by 0.0175 in front and
  // behind.
  for (float x : {-0.36f, 0.36f}) box.Join(Box({x, 0.21f, 0}, {0.07f, 0.42f, 0.535f}, IRON));
  // The chest is not hollow. This dark sheet ends at 0.402, just above the boards, and looks like
  // the inside once the lid is up; the gold lies on it and stays below the arch.
  box.Join(Box({0, 0.392f, 0}, {0.80f, 0.02f, 0.46f}, Rgb(0x3A2618)));
  for (vec2 p : {vec2(-0.15f, 0.02f), vec2(0.12f, -0.05f), vec2(0.02f, 0.10f)})
    box.Join(Lathe({{0.40f, 0.12f, GOLD}, {0.45f, 0, Rgb(0xFFE08A)}}, 6, OPEN, 20).Move({p.x, 0, p.y}));
  // The arch runs round its axis the other way than the rings of the other lofts here, so the
  // faces have to be flipped to look outwards.
  Mesh lid = Loft({arch(-0.42f, 0, WOOD), arch(0.42f, 0, Bright(WOOD, 1.1f))}, BOTH, 40).Flip();
  // Placed at the same x as the bands of the box, so that they meet when the lid is shut, and
  // 0.012 outside the wood.
  for (float x : {-0.36f, 0.36f})
    lid.Join(Loft({arch(x - 0.035f, 0.012f, IRON), arch(x + 0.035f, 0.012f, IRON)}, BOTH, 40).Flip());
  // The lock belongs to the lid and goes up with it.
  lid.Join(Chunk({0, 0.40f, 0.265f}, {0.11f, 0.13f, 0.045f}, GOLD, 0.015f));
  // The hinge is the upper back edge of the box. Turning by -105 degrees about x lifts the front
  // and takes the lid 15 degrees past upright, so that it leans back.
  return Hinged("chest", box, "lid", lid, {0, 0.40f, -0.25f}, {-105, 0, 0}, 0.7f);
}
Mesh Workbench() {
  Mesh m = Boards({-0.85f, 0.82f, -0.38f}, {0.85f, 0.90f, 0.38f}, 4, WOOD, 7);
  // The legs end at 0.82, the underside of the top.
  for (float x : {-0.72f, 0.72f})
    for (float z : {-0.28f, 0.28f}) m.Join(Beam({x, 0, z}, {x, 0.82f, z}, 0.10f));
  m.Join(Beam({-0.72f, 0.25f, 0.28f}, {0.72f, 0.25f, 0.28f}, 0.07f))
      .Join(Beam({-0.72f, 0.25f, -0.28f}, {0.72f, 0.25f, -0.28f}, 0.07f))
      .Join(Boards({-0.70f, 0.28f, -0.26f}, {0.70f, 0.31f, 0.26f}, 2, DARK_WOOD, 8));
  // A vice, a hammer, a saw, a half-made board.
  m.Join(Chunk({-0.74f, 0.94f, 0.26f}, {0.14f, 0.13f, 0.12f}, IRON, 0.02f))
      .Join(Beam({-0.74f, 0.92f, 0.30f}, {-0.74f, 0.92f, 0.50f}, 0.03f, DARK_STONE));
  m.Join(Beam({0.05f, 0.92f, 0.12f}, {0.36f, 0.92f, 0.22f}, 0.028f, Rgb(0xD9A468)))
      .Join(Chunk({0.38f, 0.93f, 0.225f}, {0.06f, 0.06f, 0.15f}, IRON, 0.012f));
  // The board is turned when it already lies off the middle, so it also shifts a little around the
  // centre of the bench. Its underside is at 0.9025, clear of the top at 0.90.
  m.Join(Box({-0.25f, 0.925f, -0.12f}, {0.55f, 0.045f, 0.16f}, Rgb(0xE0B070)).Turn(8, UP))
      .Join(Box({0.55f, 1.02f, -0.25f}, {0.22f, 0.24f, 0.20f}, Rgb(0x7A5236), {1.08f, 1.08f}));
  return m;
}
Mesh Furnace() {
  // Jitter comes before the joins, so only the round body gets uneven and the mouth keeps its
  // straight edges.
  Mesh m = Lathe({{0, 0.78f, DARK_STONE},
                  {0.75f, 0.70f, STONE},
                  {1.15f, 0.48f, STONE},
                  {1.35f, 0.28f, DARK_STONE},
                  {1.95f, 0.25f, STONE},
                  {2.0f, 0.30f, DARK_STONE}},
                 8, END, 15, 0.5f)
               .Jitter(0.015f, 4);
  // The mouth is no hole but a dark box in front of the stone. The front faces lie at z 0.75 for
  // the stone, 0.765 for the dark and 0.775 for the embers; keep these steps, or faces in one
  // plane will flicker.
  m.Join(Chunk({0, 0.42f, 0.60f}, {0.74f, 0.74f, 0.30f}, STONE, 0.06f))
      .Join(Box({0, 0.37f, 0.74f}, {0.44f, 0.42f, 0.05f}, NIGHT));
  // These flames are part of the one mesh, unlike those of Campfire, and so cannot be moved on
  // their own.
  m.Join(Box({0, 0.22f, 0.755f}, {0.40f, 0.10f, 0.04f}, Rgb(0xFF7A2A, 0), {0.8f, 1}))
      .Join(Flame({-0.07f, 0.22f, 0.77f}, 0.26f, 0.07f, 3))
      .Join(Flame({0.08f, 0.22f, 0.77f}, 0.20f, 0.06f, 8));
  return m.Join(Boards({-0.30f, 0.62f, 0.76f}, {0.30f, 0.70f, 0.84f}, 1, DARK_WOOD))
      .Join(Rock({0.16f, 0.12f, 0.14f}, 0, NIGHT, Rgb(0x4A4650), 3, 0.4f).Move({0.72f, 0.06f, 0.55f}));
}
Mesh Barrel() {
  const Color light = Bright(WOOD, 1.08f);
  Mesh m =
      Lathe({{0, 0.25f, DARK_WOOD}, {0.28f, 0.325f, WOOD}, {0.62f, 0.325f, light}, {0.90f, 0.26f, WOOD}}, 9, OPEN, 25);
  // The lid lies 0.03 below the rim. The second ring has radius 0 and is only 0.001 higher, which
  // closes the disc almost flat.
  m.Join(Lathe({{0.87f, 0.24f, DARK_WOOD}, {0.871f, 0, Bright(DARK_WOOD, 1.2f)}}, 9, OPEN));
  // The hoops follow the belly: the lower one widens upwards from 0.297 to 0.314, the upper one
  // narrows again. At y 0.14 the wood has a radius of 0.2875, so the iron lies about 0.01 outside
  // it. A new shape of barrel needs new radii here.
  for (float y : {0.14f, 0.70f})
    m.Join(Lathe({{y, y < 0.4f ? 0.297f : 0.314f, IRON}, {y + 0.07f, y < 0.4f ? 0.314f : 0.298f, IRON}}, 9, OPEN, 40));
  return m;
}
Mesh Crate() {
  // The box reaches from 0.03 to 0.77, so the crate stands on its corner posts, which go from 0 to
  // 0.80.
  Mesh m = Box({0, 0.40f, 0}, {0.74f, 0.74f, 0.74f}, WOOD);
  for (float x : {-1.f, 1.f})
    for (float z : {-1.f, 1.f}) m.Join(Beam({0.36f * x, 0, 0.36f * z}, {0.36f * x, 0.80f, 0.36f * z}, 0.11f));
  // The frame boards end at 0 and 0.80, level with the posts, and reach 0.04 beyond the sides of
  // the box.
  for (float y : {0.055f, 0.745f}) {
    m.Join(Box({0, y, 0.36f}, {0.66f, 0.11f, 0.10f}, DARK_WOOD))
        .Join(Box({0, y, -0.36f}, {0.66f, 0.11f, 0.10f}, DARK_WOOD));
    m.Join(Box({0.36f, y, 0}, {0.10f, 0.11f, 0.66f}, DARK_WOOD))
        .Join(Box({-0.36f, y, 0}, {0.10f, 0.11f, 0.66f}, DARK_WOOD));
  }
  // Only the side towards +z has a brace.
  m.Join(Beam({-0.30f, 0.10f, 0.372f}, {0.30f, 0.70f, 0.372f}, 0.04f, DARK_WOOD, 0.10f));
  return m;
}
Mesh Cart() {  // pushed along x by its two handles
  Mesh m = Boards({-0.75f, 0.40f, -0.40f}, {0.75f, 0.46f, 0.40f}, 4, WOOD, 5);
  // The two sides get different seeds. The handles start under the bed, further in at z 0.28, and
  // rise to 0.78.
  for (float z : {-0.40f, 0.40f})
    m.Join(Boards({-0.78f, 0.46f, z - 0.03f}, {0.78f, 0.80f, z + 0.03f}, 2, Bright(WOOD, 1.1f), z > 0 ? 6 : 7))
        .Join(Beam({0.6f, 0.44f, z * 0.7f}, {1.35f, 0.78f, z * 0.7f}, 0.07f));
  for (float x : {-0.76f, 0.76f}) m.Join(Box({x, 0.60f, 0}, {0.06f, 0.30f, 0.78f}, DARK_WOOD));
  // The centre is as high as the radius, 0.38, so the wheels touch the ground. They are turned
  // about the origin and then moved; the other way round they would swing out of their place.
  for (float z : {-0.50f, 0.50f}) {
    m.Join(Lathe({{-0.04f, 0.38f, IRON}, {0.04f, 0.38f, IRON}}, 12, BOTH, 30).Turn(90, SIDE).Move({-0.1f, 0.38f, z}));
    // The wood is smaller than the iron but 0.01 thicker on either side, so the iron shows as a
    // tyre 0.07 wide.
    m.Join(Lathe({{-0.05f, 0.31f, WOOD}, {0.05f, 0.31f, WOOD}}, 12, BOTH, 30).Turn(90, SIDE).Move({-0.1f, 0.38f, z}));
    // Three bars through the hub make six spokes, 60 degrees apart. They are as long as the wooden
    // disc is wide, 0.62.
    for (float turn : {0.f, 60.f, 120.f})
      m.Join(Box({0, 0, 0}, {0.62f, 0.06f, 0.13f}, DARK_WOOD).Turn(turn, FRONT).Move({-0.1f, 0.38f, z}));
  }
  return m;
}
Mesh Signpost() {
  // Starts below the ground and leans by 0.03, so the post does not float on uneven land.
  Mesh m = Beam({0, -0.1f, 0}, {0.03f, 2.1f, 0}, 0.12f);
  m.Join(Plate({{-0.12f, 0}, {0.62f, 0}, {0.80f, 0.14f}, {0.62f, 0.28f}, {-0.12f, 0.28f}}, 0.06f, WOOD, 0.7f, 0.015f)
             .Turn(-4, FRONT)
             .Move({0, 1.62f, 0.06f}));
  // This arrow points the other way. Its corners are listed anew and not just mirrored, so that
  // the outline still runs counter-clockwise like the first.
  m.Join(Plate({{0.12f, 0}, {0.12f, 0.25f}, {-0.56f, 0.25f}, {-0.72f, 0.125f}, {-0.56f, 0}}, 0.06f, Bright(WOOD, 0.88f),
               0.7f, 0.015f)
             .Turn(3, FRONT)
             .Turn(-18, UP)
             .Move({0, 1.26f, 0.07f}));
  // Two strokes for writing: the lower is 0.42 long, the upper 0.30.
  for (float y : {1.72f, 1.78f}) m.Join(Box({0.25f, y, 0.095f}, {0.42f - (y - 1.72f) * 2, 0.022f, 0.01f}, DARK_WOOD));
  return m.Join(Rock({0.18f, 0.12f, 0.16f}, 0, DARK_STONE, STONE, 5, 0.4f).Move({0.12f, 0.03f, 0.1f}));
}
Model Torch() {
  // The disc at 1.51 closes the bowl with embers; the flame starts lower, at 1.46, so that no gap
  // shows beneath it.
  Mesh m =
      Tube({{{0, 0, 0}, 0.035f, DARK_WOOD}, {{0, 1.35f, 0}, 0.040f, WOOD}}, 5)
          .Join(Lathe({{1.30f, 0.06f, IRON}, {1.50f, 0.11f, IRON}, {1.51f, 0, Rgb(0xE2571F, 0.1f)}}, 6, START, 20));
  return {{}, {{"torch", m}, {"flame", Flame({0, 1.46f, 0}, 0.42f, 0.10f, 4)}}, {}};
}
Mesh Lantern() {
  const Color light = Rgb(0xFFE08A, 0);
  Mesh m = Beam({0, -0.2f, 0}, {0, 2.3f, 0}, 0.10f).Join(Beam({0, 2.2f, 0}, {0, 2.2f, 0.62f}, 0.07f));
  m.Join(Beam({0, 1.95f, 0}, {0, 2.2f, 0.3f}, 0.05f)).Join(Beam({0, 2.2f, 0.52f}, {0, 2.05f, 0.52f}, 0.02f, IRON));
  // The three pieces are turned on the y axis and then moved out to z 0.52, below the hook. Base,
  // glass and cap share the heights 1.68 and 1.94, so change them together.
  return m.Join(Lathe({{1.64f, 0.10f, IRON}, {1.68f, 0.11f, IRON}}, 6, BOTH, 20).Move({0, 0, 0.52f}))
      .Join(Lathe({{1.68f, 0.085f, light}, {1.94f, 0.10f, light}}, 6, OPEN, 20).Move({0, 0, 0.52f}))
      .Join(Lathe({{1.94f, 0.13f, IRON}, {2.06f, 0.03f, IRON}}, 6, BOTH, 20).Move({0, 0, 0.52f}));
}
Mesh DinnerTable() {  // 6 m along z, laid for ten
  const Color cloth = Rgb(0x8C4058), light = Rgb(0xFFE08A, 0);
  // The top of the table is at 0.85, the height at which plates and candles are set down. The
  // second box is the cloth that hangs 0.02 beyond the edge.
  Mesh m =
      Box({0, 0.82f, 0}, {1.5f, 0.06f, 6}, cloth).Join(Box({0, 0.68f, 0}, {1.54f, 0.24f, 6.04f}, Bright(cloth, 0.8f)));
  for (float z : {-2.7f, 0.f, 2.7f})
    for (float x : {-0.55f, 0.55f}) m.Join(Box({x, 0.3f, z}, {0.12f, 0.62f, 0.12f}, DARK_WOOD));
  // Odd and even plates lie on opposite sides, and i / 2 in whole numbers is the place along the
  // table: plate 7 lies at x 0.48, z 1.2.
  for (int i = 0; i < 10; i++)
    m.Join(Lathe({{0, 0.12f, Rgb(0xB4B9C4)}, {0.05f, 0.19f, Rgb(0xE4E6EC)}, {0.04f, 0, Rgb(0xCDD2DC)}}, 7, OPEN, 30)
               .Move({i % 2 ? 0.48f : -0.48f, 0.85f, -2.4f + 1.2f * float(i / 2)}));
  // x * 3 sets the two candles of a pair 0.6 apart along z, on a slant. The flames start at 1.11,
  // which is 0.85 plus the candle's 0.26.
  for (float z : {-1.8f, 0.f, 1.8f})  // candles
    for (float x : {-0.1f, 0.1f})
      m.Join(Lathe({{0, 0.03f, GOLD}, {0.06f, 0.03f, Rgb(0xF8F2E0)}, {0.26f, 0.025f, Rgb(0xF8F2E0)}}, 5, END, 20)
                 .Move({x, 0.85f, z + x * 3}))
          .Join(Lathe({{0, 0.012f, light}, {0.035f, 0.024f, light}, {0.10f, 0, light}}, 5, OPEN)
                    .Move({x, 1.11f, z + x * 3}));
  for (float z : {-2.9f, -0.9f, 0.9f, 2.9f})  // and a roast, and apples
    m.Join(Ball({0, 0.93f, z}, {0.13f, 0.09f, 0.17f}, 6, 3, Rgb(0x8A4A24), Rgb(0xC98A4A)));
  for (float x : {-1.15f, 1.15f})  // benches
    m.Join(Boards({x - 0.18f, 0.40f, -2.8f}, {x + 0.18f, 0.47f, 2.8f}, 2, WOOD, 9))
        .Join(Box({x, 0.2f, -2.2f}, {0.3f, 0.4f, 0.1f}, DARK_WOOD))
        .Join(Box({x, 0.2f, 2.2f}, {0.3f, 0.4f, 0.1f}, DARK_WOOD));
  return m;
}
Mesh Gravestone() {
  // The two lower corners come first, then the arch from right to left, so the outline runs once
  // round counter-clockwise. The last arch point must not repeat the first corner.
  std::vector<vec2> line{{-0.30f, 0}, {0.30f, 0}};
  for (int i = 0; i <= 5; i++)
    line.push_back({std::cos(float(i) * PI / 5) * 0.30f, 0.68f + std::sin(float(i) * PI / 5) * 0.27f});
  Mesh m = Plate(line, 0.17f, STONE, 0.7f, 0.03f).Turn(-4, SIDE).Turn(3, FRONT);
  m.Join(Box({0, 0.66f, 0.055f}, {0.055f, 0.34f, 0.04f}, DARK_STONE))
      .Join(Box({0, 0.72f, 0.055f}, {0.22f, 0.055f, 0.04f}, DARK_STONE));
  m.Join(Chunk({0, 0.05f, 0}, {0.80f, 0.13f, 0.34f}, DARK_STONE, 0.03f))
      .Join(Rock({0.34f, 0.07f, 0.50f}, 0, Rgb(0x6B4A32), Rgb(0x8A6242), 4, 0.2f).Move({0, 0.01f, 0.62f}));
  // Moss on whatever lies above 0.90. That is the crown of the arch, which rises to about 0.94;
  // the cross ends at 0.83 and keeps its colour.
  return m.Paint([](vec3 p, Color c) { return p.y > 0.90f ? Mix(c, Rgb(0x8FAE5A), 0.5f) : c; });
}
Mesh Well() {
  // The upper course is turned by 20 degrees, half of the 40 that one of nine stones takes, so the
  // joints do not lie above each other.
  Mesh m = StoneRing(0.62f, 0, 0.34f, 0.26f, 9, 3).Join(StoneRing(0.62f, 0.34f, 0.30f, 0.26f, 9, 8).Turn(20, UP));
  m.Join(Lathe({{0.30f, 0.60f, Rgb(0x2F6F9A)}, {0.301f, 0, Rgb(0x5AA9D0)}}, 9, OPEN));
  for (float x : {-0.62f, 0.62f}) m.Join(Beam({x, 0.3f, 0}, {x, 1.75f, 0}, 0.12f));
  m.Join(Tube({{{-0.75f, 1.40f, 0}, 0.05f, WOOD}, {{0.75f, 1.40f, 0}, 0.05f, WOOD}}, 5))
      .Join(Beam({0.22f, 0.95f, 0}, {0.22f, 1.38f, 0}, 0.02f, CANVAS));
  // The rim is at 0.98, so the rope, which ends at 0.95, dips into the bucket.
  m.Join(Lathe({{0.76f, 0.10f, WOOD}, {0.98f, 0.13f, WOOD}, {0.981f, 0, Rgb(0x5AA9D0)}}, 7, START).Move({0.22f, 0, 0}));
  // Half a roof is built flat from the ridge outwards, tilted down by 36 degrees and mirrored
  // through z for the other half. The move comes last, so both halves meet at the ridge at 2.08;
  // the eaves end near 1.68.
  for (float s : {1.f, -1.f})
    m.Join(Boards({-0.90f, -0.03f, 0}, {0.90f, 0.03f, 0.68f}, 3, ROOF, s > 0 ? 4 : 9, 0.01f)
               .Turn(36, SIDE)
               .Scale({1, 1, s})
               .Move({0, 2.08f, 0}));
  return m;
}
Mesh ItemBag() {
  Mesh m = Lathe({{0, 0.14f, Rgb(0x8A5A36)},
                  {0.09f, 0.19f, Rgb(0xA9713F)},
                  {0.20f, 0.15f, Rgb(0xB98450)},
                  {0.27f, 0.055f, Rgb(0xA9713F)}},
                 8, OPEN, 50);
  m.Join(Lathe({{0.255f, 0.068f, GOLD}, {0.285f, 0.068f, GOLD}}, 6, BOTH))
      .Join(Lathe({{0.28f, 0.05f, Rgb(0xA9713F)}, {0.36f, 0.10f, Rgb(0xC99A62)}, {0.34f, 0, Rgb(0x7A4A2E)}}, 6, OPEN,
                  30));
  // A flat lens turned to face +z. The bag is about 0.18 wide at this height, so the back of the
  // coin sinks in and only its front shows.
  return m.Join(Lathe({{0, 0, GOLD}, {0.01f, 0.05f, GOLD}, {0.02f, 0, Rgb(0xFFE08A)}}, 6, OPEN, 10)
                    .Turn(90, SIDE)
                    .Move({0, 0.12f, 0.175f}));
}
Mesh Coins() {
  Mesh m;
  // A coin is 0.022 thick: five lie on the ground, one on them and one on top of that. The loop
  // below counts to 7 and must agree with this list.
  const vec3 at[] = {{0, 0, 0},          {0.09f, 0, 0.05f},      {-0.08f, 0, 0.06f},
                     {0.02f, 0, -0.09f}, {0.01f, 0.022f, 0.02f}, {0.03f, 0.044f, 0.01f},
                     {-0.12f, 0, -0.05f}};
  for (int i = 0; i < 7; i++)
    m.Join(Lathe({{0, 0.055f, Bright(GOLD, 0.8f)}, {0.022f, 0.055f, Rgb(0xFFDF7E)}}, 8, END, 20, float(i) * 0.3f)
               .Move(at[i]));
  return m;
}
Mesh Anvil() {
  Mesh m = Lathe({{0, 0.27f, DARK_WOOD}, {0.50f, 0.24f, WOOD}}, 8, END, 30)
               .Join(Chunk({0, 0.555f, 0}, {0.30f, 0.12f, 0.22f}, IRON, 0.03f))
               .Join(Box({0, 0.65f, 0}, {0.18f, 0.12f, 0.14f}, IRON));
  m.Join(Chunk({-0.04f, 0.77f, 0}, {0.44f, 0.14f, 0.20f}, Bright(IRON, 1.3f), 0.02f));
  // The horn starts at x 0.17, just inside the block that ends at 0.18, so its open end is hidden.
  // Its top stays nearly level while the underside rises to the tip.
  return m.Join(Loft({{{{0.17f, 0.72f, 0.09f}, {0.17f, 0.72f, -0.09f}, {0.17f, 0.835f, -0.09f}, {0.17f, 0.835f, 0.09f}},
                       Bright(IRON, 1.2f)},
                      {{{0.42f, 0.825f, 0}}, Bright(IRON, 1.5f)}},
                     OPEN, 30));
}
// Regalia of King Nibble. Both are larger than a cook would like.
Mesh Colander() {
  const Color tin = Rgb(0xC9D2DA), hole = Rgb(0x2B3038);
  // Two radii at the height 0.03 make the flat step of the brim.
  Mesh m = Lathe({{0, 0.30f, Bright(tin, 0.8f)},
                  {0.03f, 0.30f, tin},
                  {0.03f, 0.25f, tin},
                  {0.13f, 0.225f, tin},
                  {0.21f, 0.14f, Bright(tin, 1.1f)},
                  {0.24f, 0, Bright(tin, 1.1f)}},
                 12, OPEN, 50);
  // The holes are small dark cubes set into the wall, in two rows of twelve. The bowl has twelve
  // sides too, so the holes sit alike on all of them; change both counts together.
  for (int i = 0; i < 12; i++)
    for (int row = 0; row < 2; row++) {
      const float a = (float(i) + 0.5f) * PI / 6, out = row ? 0.185f : 0.235f;
      m.Join(Box({std::sin(a) * out, row ? 0.175f : 0.09f, std::cos(a) * out}, vec3(0.022f), hole));
    }
  for (float side : {1.f, -1.f})
    m.Join(Tube({{{side * 0.28f, 0.02f, 0.09f}, 0.018f, GOLD},
                 {{side * 0.38f, 0.03f, 0.06f}, 0.018f, GOLD},
                 {{side * 0.38f, 0.03f, -0.06f}, 0.018f, GOLD},
                 {{side * 0.28f, 0.02f, -0.09f}, 0.018f, GOLD}},
                5, BOTH, 30));
  return m;
}
Mesh Spoon() {  // held as a mace is
  const Color iron = Rgb(0x9AA4B0);
  // The origin is where the hand holds it, with 0.20 of the handle below.
  Mesh m = Tube({{{0, -0.20f, 0}, 0.026f, IRON}, {{0, 0.1f, 0}, 0.018f, iron}, {{0, 0.62f, 0}, 0.022f, iron}}, 6);
  // The darker ball is smaller but set forward by 0.035. It reaches z 0.065 against 0.055 of the
  // bowl, and so looks like its hollow.
  return m.Join(Ball({}, vec3(0.15f, 0.20f, 0.055f), 10, 5, iron, Bright(iron, 1.25f)).Move({0, 0.78f, 0}))
      .Join(Ball({}, vec3(0.11f, 0.155f, 0.03f), 8, 4, IRON, IRON).Move({0, 0.78f, 0.035f}));
}
// Sits, and looks ahead.
Mesh Cat() {
  const Color low = Rgb(0xB8642A), fur = Rgb(0xE8A050), white = Rgb(0xFFF4E2), dark = Rgb(0x2A211C);
  Mesh m = Rock({0.13f, 0.17f, 0.15f}, 1, low, fur, 5, 0.05f).Move({0, 0.16f, -0.03f});
  m.Join(Rock({0.08f, 0.13f, 0.07f}, 1, white, white, 6, 0.05f).Move({0, 0.19f, 0.07f}));
  m.Join(Rock({0.10f, 0.085f, 0.085f}, 1, fur, fur, 7, 0.03f).Move({0, 0.38f, 0.08f}));
  m.Join(Rock({0.045f, 0.03f, 0.03f}, 0, white, white, 8, 0).Move({0, 0.355f, 0.15f}));
  // The tail starts behind, curls round the side of +x and ends in front of the paws.
  m.Join(Tube({{{0, 0.05f, -0.15f}, 0.03f, low},
               {{0.15f, 0.03f, -0.11f}, 0.026f, fur},
               {{0.20f, 0.03f, 0.03f}, 0.026f, fur},
               {{0.13f, 0.03f, 0.14f}, 0.022f, white}},
              5));
  // x is only a sign here: the leg, ear and eye of one side are mirrored to the other.
  for (float x : {-1.f, 1.f}) {
    m.Join(Tube({{{x * 0.05f, 0.2f, 0.1f}, 0.034f, fur}, {{x * 0.045f, 0, 0.14f}, 0.03f, white}}, 5));
    m.Join(Lathe({{0, 0.036f, fur}, {0.08f, 0, low}}, 4, OPEN).Move({x * 0.058f, 0.435f, 0.075f}));
    m.Join(Ball({x * 0.042f, 0.392f, 0.152f}, vec3(0.014f, 0.02f, 0.012f), 5, 3, dark, dark));
  }
  return m;
}
}  // namespace

void MakeThings(Studio& studio) {
  // A plain mesh is wrapped as a model without skeleton and clips, with one part that repeats the
  // name. Campfire, chest and torch come as models because they have a second part.
  const std::vector<std::pair<const char*, Model>> all{{"campfire", Campfire()},
                                                       {"chest", Chest()},
                                                       {"workbench", {{}, {{"workbench", Workbench()}}, {}}},
                                                       {"furnace", {{}, {{"furnace", Furnace()}}, {}}},
                                                       {"anvil", {{}, {{"anvil", Anvil()}}, {}}},
                                                       {"barrel", {{}, {{"barrel", Barrel()}}, {}}},
                                                       {"crate", {{}, {{"crate", Crate()}}, {}}},
                                                       {"cart", {{}, {{"cart", Cart()}}, {}}},
                                                       {"signpost", {{}, {{"signpost", Signpost()}}, {}}},
                                                       {"torch", Torch()},
                                                       {"dinner_table", {{}, {{"dinner_table", DinnerTable()}}, {}}},
                                                       {"lantern", {{}, {{"lantern", Lantern()}}, {}}},
                                                       {"gravestone", {{}, {{"gravestone", Gravestone()}}, {}}},
                                                       {"well", {{}, {{"well", Well()}}, {}}},
                                                       {"item_bag", {{}, {{"item_bag", ItemBag()}}, {}}},
                                                       {"gold_coins", {{}, {{"gold_coins", Coins()}}, {}}},
                                                       {"colander", {{}, {{"colander", Colander()}}, {}}},
                                                       {"spoon", {{}, {{"spoon", Spoon()}}, {}}},
                                                       {"cat", {{}, {{"cat", Cat()}}, {}}}};
  std::vector<std::string> names;
  // The comma keeps both calls in the loop. The sheet below gets names only, so the models have to
  // be kept before it, and it shows them in the order of the table.
  for (const auto& [name, model] : all) studio.Keep(name, model), names.push_back(name);
  studio.Sheet("things", names, 266);
}
}  // namespace art
