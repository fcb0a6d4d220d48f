// Houses and what players build. Building parts stand on a grid of 3 m and are 3 m high; a wall lies along x, its
// middle at the origin, a floor's upper side is at 0.
#include <cmath>

#include "Joints.h"
#include "Studio.h"
#include "Wood.h"

namespace art {
namespace {
// Builds houses, camp and market pieces and the parts players build with, then hands them to the
// studio. Shapes are put together from boxes, beams, boards and swept rings, with sizes in metres
// written straight into the code, so pieces that touch share numbers that must be changed
// together. Surfaces have one visible side, which is why cloth and light are joined twice, once
// turned round. Door and Portal bring their own bones and clips; MakeBuildings wraps the plain
// meshes in models without either, keeps them all and draws one sheet. Glass turns two opposite
// corners into the middle and size that Box takes.
Mesh Glass(vec3 low, vec3 high) { return Box((low + high) / 2.f, high - low, Rgb(0xFFD98A, 0.25f)); }

Mesh House() {
  // w and d are half sizes, so the house is 5.2 by 4.2 m; h is the height of the eaves and top
  // that of the ridge.
  const float w = 2.6f, d = 2.1f, h = 2.7f, top = 4.6f;
  // Stone foot, plaster, and a frame of dark beams.
  Mesh m = Box({0, 0.2f, 0}, {w * 2 + 0.2f, 0.5f, d * 2 + 0.2f}, STONE, {0.98f, 0.98f})
               .Join(Box({0, 1.55f, 0}, {w * 2, 2.4f, d * 2}, PLASTER));
  for (float x : {-w, w}) {
    Mesh gable;
    const int a = gable.Add({x, h, -d}), b = gable.Add({x, h, d}), c = gable.Add({x, top - 0.1f, 0});
    // The two ends need opposite corner orders for their faces to look away from the house.
    x > 0 ? gable.Triangle(b, a, c, PLASTER) : gable.Triangle(a, b, c, PLASTER);
    m.Join(gable);
    // Beams are centred 2 cm outside the plaster, so they stand out from it and never share its
    // plane.
    const float o = x > 0 ? x + 0.02f : x - 0.02f;
    // The middle post goes on up the gable to 4.4, the corner posts stop at the eaves. The exact
    // comparison holds because the 0 comes straight from the list.
    for (float z : {-d, 0.f, d}) m.Join(Beam({o, 0.4f, z}, {o, z == 0 ? top - 0.2f : h, z}, 0.17f));
    m.Join(Beam({o, h, -d}, {o, h, d}, 0.17f)).Join(Beam({o, 1.5f, -d}, {o, 1.5f, d}, 0.13f));
  }
  for (float z : {-d, d}) {
    const float o = z > 0 ? z + 0.02f : z - 0.02f;
    m.Join(Beam({-w, h - 0.05f, o}, {w, h - 0.05f, o}, 0.17f));
    for (float x : {-0.75f, 0.75f}) m.Join(Beam({x, 0.4f, o}, {x, h, o}, 0.15f));
    // Two braces, mirrored by hand, from the feet of the corner posts to the heads of the posts
    // beside the door.
    m.Join(Beam({-w, 0.5f, o}, {-0.75f, h - 0.1f, o}, 0.11f)).Join(Beam({w, 0.5f, o}, {0.75f, h - 0.1f, o}, 0.11f));
  }
  // Door, warm windows, a lantern.
  m.Join(Boards({-0.52f, 0.2f, d - 0.02f}, {0.52f, 2.25f, d + 0.09f}, 4, WOOD, 3))
      .Join(Beam({-0.7f, 2.33f, d + 0.03f}, {0.7f, 2.33f, d + 0.03f}, 0.16f))
      .Join(Box({0.36f, 1.2f, d + 0.12f}, {0.07f, 0.07f, 0.07f}, GOLD));
  m.Join(Box({0, 0.08f, d + 0.35f}, {1.5f, 0.2f, 0.6f}, STONE, {0.94f, 0.9f}));
  // No hole is cut in the wall: the pane reaches 6 cm out of the plaster, and sill and bars lie a
  // little further out.
  for (float x : {-1.68f, 1.68f})
    m.Join(Glass({x - 0.34f, 1.35f, d - 0.02f}, {x + 0.34f, 2.05f, d + 0.06f}))
        .Join(Box({x, 1.28f, d + 0.08f}, {0.90f, 0.09f, 0.2f}, DARK_WOOD))
        .Join(Box({x, 1.70f, d + 0.07f}, {0.05f, 0.7f, 0.03f}, DARK_WOOD))
        .Join(Box({x, 1.70f, d + 0.07f}, {0.68f, 0.05f, 0.03f}, DARK_WOOD));
  // One box pokes out of the wall by 5 cm, so the same code serves both ends.
  for (float x : {-w, w}) m.Join(Glass({x - 0.05f, 1.75f, -0.95f}, {x + 0.05f, 2.35f, -0.35f}));
  // The roof: rows of tiles, each a little lower than the next.
  for (float s : {1.f, -1.f})
    for (int row = 0; row < 4; row++) {
      // Each row covers a quarter of the slope and 0.04 more, and its lower edge is lifted by
      // 0.07. Row 0 is thus about 6 cm above the start of row 1 at z = 0.66, and the rows lap
      // without cutting into each other.
      const float a = float(row) / 4, b = float(row + 1) / 4 + 0.04f, z0 = 0, z1 = d + 0.55f, y0 = top, y1 = h - 0.35f;
      const vec3 high{0, glm::mix(y0, y1, a), glm::mix(z0, z1, a)},
          low{0, glm::mix(y0, y1, b) + 0.07f, glm::mix(z0, z1, b)};
      // The offset of 9 keeps the seeds of the two slopes apart (0 to 3 and 9 to 12), so their
      // tones do not mirror each other.
      const Color tone = Bright(ROOF, 0.9f + 0.16f * Noise(5, unsigned(row) + (s > 0 ? 0 : 9)));
      Mesh tiles = Loft({{{{-w - 0.45f, high.y, high.z},
                           {-w - 0.45f, high.y - 0.16f, high.z},
                           {-w - 0.45f, low.y - 0.14f, low.z},
                           {-w - 0.45f, low.y, low.z}},
                          tone},
                         {{{w + 0.45f, high.y, high.z},
                           {w + 0.45f, high.y - 0.16f, high.z},
                           {w + 0.45f, low.y - 0.14f, low.z},
                           {w + 0.45f, low.y, low.z}},
                          tone}},
                        BOTH, 15);
      // The rows are built towards +z; a scale of −1 lays them on the other slope.
      m.Join(tiles.Flip().Scale({1, 1, s}));
    }
  // Covers the seam where the two slopes meet.
  m.Join(Beam({-w - 0.5f, top + 0.02f, 0}, {w + 0.5f, top + 0.02f, 0}, 0.24f, Bright(ROOF, 0.75f)));
  // The chimney starts at 3.35, below the roof even at its outer edge, where the slope is at about
  // 3.58, so no gap shows.
  return m.Join(Box({-1.5f, 4.3f, -0.9f}, {0.6f, 1.9f, 0.6f}, STONE, {0.92f, 0.92f}))
      .Join(Box({-1.5f, 5.3f, -0.9f}, {0.7f, 0.16f, 0.7f}, DARK_STONE));
}
Mesh Tent() {
  const Color stripe = Rgb(0xC2554A);
  Mesh m;
  // Two sides of cloth in broad stripes, sagging a little; open in front.
  for (float s : {1.f, -1.f})
    for (int i = 0; i < 4; i++) {
      const float z0 = -1.5f + 0.75f * float(i), z1 = z0 + 0.75f;
      // t runs from 0 at the ridge to 1 on the ground. Halfway down the cloth hangs 0.09 inwards,
      // at 0.585 instead of 0.675. The ridge dips from 1.95 at the ends to 1.89 in the middle, and
      // the hem stays at 0.
      const auto sag = [&](float z, float t) {
        return vec3(s * (t * 1.35f - 0.09f * std::sin(PI * t)), 1.95f * (1 - t) - 0.06f * (1 - z * z / 2.25f) * (1 - t),
                    z);
      };
      Mesh side;
      // Two strips, split at t = 0.5, are the fewest that can show the inward sag.
      const int a = side.Add(sag(z0, 0)), b = side.Add(sag(z1, 0)), c = side.Add(sag(z1, 0.5f)),
                d = side.Add(sag(z0, 0.5f)), e = side.Add(sag(z1, 1)), f = side.Add(sag(z0, 1));
      const Color color = i % 2 ? CANVAS : stripe;
      side.Quad(a, b, c, d, color, 40), side.Quad(d, c, e, f, color, 40);
      // The cloth has no thickness: a copy turned round and darkened to 0.62 serves as the inside.
      m.Join(s > 0 ? side : side.Flip()).Join(Mesh(side).Flip().Paint([](vec3, Color k) { return Bright(k, 0.62f); }));
    }
  Mesh back;
  // Set 5 cm in from the end of the cloth. Of its two faces the one looking into the tent is the
  // darker.
  const int a = back.Add({-1.35f, 0, -1.45f}), b = back.Add({1.35f, 0, -1.45f}), c = back.Add({0, 1.93f, -1.45f});
  back.Triangle(b, a, c, CANVAS), back.Triangle(a, b, c, Bright(CANVAS, 0.6f));
  m.Join(back)
      .Join(Beam({0, 0, 1.52f}, {0, 2.15f, 1.52f}, 0.08f))
      .Join(Beam({0, 1.90f, -1.6f}, {0, 1.90f, 1.65f}, 0.06f))
      .Join(Beam({0, 2.1f, 1.52f}, {0, 0, 2.5f}, 0.025f, CANVAS));
  m.Join(Boards({-0.85f, 0.02f, -1.2f}, {0.85f, 0.10f, 0.7f}, 1, Rgb(0x6F8F5A)))
      .Join(Chunk({0, 0.16f, -0.95f}, {0.8f, 0.16f, 0.34f}, CANVAS, 0.05f));
  return m;
}
Mesh Stall() {
  Mesh m = Boards({-1.3f, 0.86f, 0.15f}, {1.3f, 0.94f, 0.95f}, 3, WOOD, 5)
               .Join(Boards({-1.25f, 0.10f, 0.80f}, {1.25f, 0.86f, 0.86f}, 4, DARK_WOOD, 6));
  // The posts end some 3 cm below the sloping awning: it is at 2.29 above the front pair and 2.69
  // above the rear pair. Change its slope and these heights have to follow.
  for (float x : {-1.25f, 1.25f})
    m.Join(Beam({x, 0, 0.86f}, {x, 2.25f, 0.86f}, 0.10f)).Join(Beam({x, 0, -0.85f}, {x, 2.65f, -0.85f}, 0.10f));
  for (int i = 0; i < 6; i++) {  // the awning ends in scallops
    const float x0 = -1.5f + 0.5f * float(i), x1 = x0 + 0.5f;
    const Color color = i % 2 ? Rgb(0xF6EBD0) : Rgb(0x3F8F7A);
    Mesh cloth;
    // Corners c and d are the front edge; e hangs 0.26 below their middle and makes the scallop.
    const int a = cloth.Add({x0, 2.72f, -1.0f}), b = cloth.Add({x1, 2.72f, -1.0f}), c = cloth.Add({x1, 2.22f, 1.15f}),
              d = cloth.Add({x0, 2.22f, 1.15f}), e = cloth.Add({(x0 + x1) / 2, 1.96f, 1.17f});
    cloth.Quad(d, c, b, a, color), cloth.Triangle(d, e, c, Bright(color, 0.92f));
    m.Join(cloth).Join(Mesh(cloth).Flip().Paint([](vec3, Color k) { return Bright(k, 0.65f); }));
  }
  // Goods: apples, bread, a cheese, cloth.
  for (int i = 0; i < 5; i++)
    m.Join(Lathe({{0, 0.03f, Rgb(0xB8283A)}, {0.05f, 0.065f, Rgb(0xD83A35)}, {0.11f, 0, Rgb(0xF08A4A)}}, 5, OPEN, 60)
               .Move({-0.95f + 0.14f * float(i % 3), 0.95f + 0.08f * float(i / 3), 0.42f + 0.13f * float(i % 2)}));
  m.Join(Box({-0.80f, 0.965f, 0.48f}, {0.62f, 0.05f, 0.46f}, DARK_WOOD));
  for (float z : {0.38f, 0.60f})
    m.Join(Ball({-0.05f, 1.00f, z}, {0.17f, 0.08f, 0.09f}, 6, 3, Rgb(0xB87333), Rgb(0xE0A458)));
  // The profile holds real heights, starting at 0.94, the top of the counter, so the move leaves y
  // at 0.
  m.Join(Lathe({{0.94f, 0.17f, Rgb(0xE8B93A)}, {1.08f, 0.17f, Rgb(0xF7D668)}}, 8, END, 30).Move({0.50f, 0, 0.5f}))
      .Join(Chunk({0.98f, 1.01f, 0.5f}, {0.34f, 0.14f, 0.44f}, Rgb(0x5A7FB8), 0.03f));
  return m;
}
Mesh Fence() {
  Mesh m;
  // End posts stand right on the edges of a 3 m piece, so those of neighbouring fences coincide.
  for (float x : {-1.5f, 0.f, 1.5f}) m.Join(Box({x, 0.52f, 0}, {0.13f, 1.10f, 0.13f}, DARK_WOOD, {0.85f, 0.85f}));
  // Rails are fixed to the +z side of the posts, so the fence has a front and a back.
  for (float y : {0.42f, 0.80f})
    m.Join(Boards({-1.5f, y - 0.055f, 0.05f}, {1.5f, y + 0.055f, 0.10f}, 1, WOOD, unsigned(y * 10)));
  return m;
}

// ---- building parts
Mesh Frame(float from, float to) {  // the beams around a piece of wall
  // Centred 6 cm inside the storey but 18 cm thick, the beams reach 3 cm past it and overlap those
  // of the storey above.
  return Beam({from, 0.06f, 0}, {to, 0.06f, 0}, 0.18f).Join(Beam({from, 2.94f, 0}, {to, 2.94f, 0}, 0.18f));
}
// The posts reach x = ±1.52, just past the edge of the cell at 1.5, so walls set side by side
// overlap instead of leaving a slit.
Mesh Posts() { return Beam({-1.42f, 0, 0}, {-1.42f, 3, 0}, 0.20f).Join(Beam({1.42f, 0, 0}, {1.42f, 3, 0}, 0.20f)); }
Mesh Wall() {
  return Boards({-1.4f, 0.05f, -0.05f}, {1.4f, 2.95f, 0.05f}, 7, WOOD, 11)
      .Join(Frame(-1.4f, 1.4f))
      .Join(Posts())
      .Join(Beam({-1.35f, 1.5f, 0}, {1.35f, 1.5f, 0}, 0.15f));
}
// Four panels leave an opening from −0.55 to 0.55 and from 1.05 to 2.15. The beams around it cover
// the cut ends of the boards.
Mesh WindowWall() {
  Mesh m = Boards({-1.4f, 0.05f, -0.05f}, {1.4f, 1.05f, 0.05f}, 3, WOOD, 12)
               .Join(Boards({-1.4f, 2.15f, -0.05f}, {1.4f, 2.95f, 0.05f}, 2, WOOD, 13));
  m.Join(Boards({-1.4f, 1.05f, -0.05f}, {-0.55f, 2.15f, 0.05f}, 3, WOOD, 14))
      .Join(Boards({0.55f, 1.05f, -0.05f}, {1.4f, 2.15f, 0.05f}, 3, WOOD, 15));
  for (float y : {1.05f, 2.15f}) m.Join(Beam({-0.65f, y, 0}, {0.65f, y, 0}, 0.14f));
  for (float x : {-0.56f, 0.56f}) m.Join(Beam({x, 1.05f, 0}, {x, 2.15f, 0}, 0.12f));
  return m.Join(Beam({0, 1.05f, 0}, {0, 2.15f, 0}, 0.05f))
      .Join(Beam({-0.55f, 1.6f, 0}, {0.55f, 1.6f, 0}, 0.05f))
      .Join(Frame(-1.4f, 1.4f))
      .Join(Posts());
}
// Frame is not used here, because its lower beam would lie across the doorway. Between the jambs
// 1.08 m stay free, up to 2.28; the leaf in Door is 1.06 wide and ends at 2.26, so these sizes
// belong together.
Mesh DoorWall() {
  Mesh m = Boards({-1.4f, 0.05f, -0.05f}, {-0.6f, 2.95f, 0.05f}, 2, WOOD, 16)
               .Join(Boards({0.6f, 0.05f, -0.05f}, {1.4f, 2.95f, 0.05f}, 2, WOOD, 17))
               .Join(Boards({-0.6f, 2.3f, -0.05f}, {0.6f, 2.95f, 0.05f}, 2, WOOD, 18));
  for (float x : {-0.62f, 0.62f}) m.Join(Beam({x, 0, 0}, {x, 2.36f, 0}, 0.16f));
  return m.Join(Beam({-0.7f, 2.36f, 0}, {0.7f, 2.36f, 0}, 0.16f))
      .Join(Beam({-1.4f, 2.94f, 0}, {1.4f, 2.94f, 0}, 0.18f))
      .Join(Posts());
}
Model Door() {  // its hinge is at the origin: x from 0 to 1.1 m
  Mesh m = Boards({0.01f, 0.04f, -0.035f}, {1.07f, 2.26f, 0.035f}, 4, Rgb(0x9A5F38), 19);
  for (float y : {0.42f, 1.85f}) m.Join(Box({0.50f, y, 0}, {0.98f, 0.11f, 0.10f}, IRON));
  // A knob on either face, both near the edge away from the hinge.
  for (float z : {-0.07f, 0.07f})
    m.Join(
        Lathe({{-0.035f, 0, GOLD}, {0, 0.05f, GOLD}, {0.035f, 0, Rgb(0xFFE08A)}}, 5, OPEN, 30).Move({0.94f, 1.12f, z}));
  // The mesh hangs on bone 1, whose place is the hinge, so a turn of that bone swings the leaf.
  // The root stays still.
  Model model{{{"root"}, {"leaf", 0, {0, 0, 0}}}, {{"door", m, 1}}, {}};
  const auto turned = [&](float t) {
    Pose pose = Rest(model.skeleton);
    // The argument is a share of the full swing: 1 is 100 degrees. Index 1 is the leaf and depends
    // on the order of bones above.
    pose[1].turn = Turn({0, 100 * t, 0});
    return pose;
  };
  // Swings past its end to 103 degrees at 85 % of the time, then settles at 100.
  model.clips.push_back(
      Film("open", 0.6f, false, [&](float t) { return turned(Along({{0, 0}, {0.85f, 1.03f}, {1, 1}}, t)); }));
  // Starts at the angle where the opening ends and finishes at rest, so the two clips follow on
  // without a jump.
  model.clips.push_back(Film("close", 0.5f, false, [&](float t) { return turned(Along({{0, 1}, {1, 0}}, t)); }));
  return model;
}
Mesh Floor() {
  return Boards({-1.5f, -0.08f, -1.5f}, {1.5f, 0, 1.5f}, 7, WOOD, 21)
      .Join(Boards({-1.5f, -0.18f, -1.45f}, {1.5f, -0.08f, -1.25f}, 1, DARK_WOOD))
      .Join(Boards({-1.5f, -0.18f, 1.25f}, {1.5f, -0.08f, 1.45f}, 1, DARK_WOOD));
}
// Posts below a floor, for sloping ground or as a support of an upper floor. They reach one storey down.
Mesh Stilts() {
  // Centred at −1.54 and 2.92 long, the posts run from −3.00, the floor one storey down, to −0.08,
  // the underside of the boards.
  Mesh stilts;
  for (const float x : {-1.42f, 1.42f})
    for (const float z : {-1.42f, 1.42f}) stilts.Join(Box({x, -1.54f, z}, {0.15f, 2.92f, 0.15f}, DARK_WOOD));
  return stilts;
}
// Rises from z = 1.5 to 3/2 m at z = −1.5; two of them back to back make a gable. Boards close it, so that it never
// hangs in the air above a house of one room.
Mesh Roof() {
  Mesh m;
  // Closes the high end at z = −1.5; the strips below close the two sloping sides.
  m.Join(Boards({-1.45f, 0, -1.48f}, {1.45f, 1.42f, -1.4f}, 6, WOOD, 21));
  for (int i = 0; i < 6; i++) {
    const float from = -1.5f + 0.5f * float(i), to = from + 0.5f;
    // The strips follow the line (1.5 − z) / 2 and stay a little under it, so that they do not
    // come through the tiles. The first goes from 1.46 down to 1.23.
    const float high = (1.5f - from) / 2 - 0.04f, low = (1.5f - to) / 2 - 0.02f;
    const Color board = Bright(WOOD, 0.9f + 0.2f * Noise(5, unsigned(i)));
    const auto ring = [&](float x) {
      // The last strip would end at −0.02, below the wall it stands on, so it is held at 0.
      return std::vector<vec3>{{x, high, from}, {x, 0, from}, {x, 0, to}, {x, std::max(low, 0.0f), to}};
    };
    for (const float x : {-1.45f, 1.37f}) m.Join(Loft({{ring(x), board}, {ring(x + 0.08f), board}}, BOTH, 15).Flip());
  }
  for (int i = 0; i < 5; i++) {
    // Rows lap as on the house. The lowest reaches z = 1.86 and so hangs over the edge of the
    // cell, while the top row starts exactly at −1.5, where a second roof can meet it back to
    // back.
    const float a = float(i) / 5, b = float(i + 1) / 5 + 0.035f;
    const vec3 high{0, 1.55f * (1 - a), -1.5f + 3.25f * a}, low{0, 1.55f * (1 - b) + 0.05f, -1.5f + 3.25f * b};
    m.Join(Loft({{{{-1.5f, high.y, high.z},
                   {-1.5f, high.y - 0.09f, high.z},
                   {-1.5f, low.y - 0.09f, low.z},
                   {-1.5f, low.y, low.z}},
                  ROOF},
                 {{{1.5f, high.y, high.z},
                   {1.5f, high.y - 0.09f, high.z},
                   {1.5f, low.y - 0.09f, low.z},
                   {1.5f, low.y, low.z}},
                  ROOF}},
                BOTH, 15)
               .Flip()
               .Tint(Color(vec3(0.9f + 0.2f * Noise(3, unsigned(i))), 1)));
  }
  return m;
}
Mesh Stairs() {  // from z = 1.5 on the ground to z = −1.5, 3 m up
  Mesh m;
  // The tops of the treads are at 0.15, 0.45 and so on up to 2.85. A tread is 0.36 deep for a step
  // of 0.30, so from above no gap can be seen.
  for (int i = 0; i < 10; i++)
    m.Join(Box({0, 0.3f * float(i) + 0.11f, 1.35f - 0.3f * float(i)}, {2.5f, 0.08f, 0.36f},
               Bright(WOOD, 0.9f + 0.2f * Noise(8, unsigned(i)))));
  for (float x : {-1.3f, 1.3f}) m.Join(Beam({x, 0.05f, 1.5f}, {x, 2.9f, -1.4f}, 0.14f, DARK_WOOD, 0.32f));
  return m;
}

Mesh Ramp() {  // through the middles of the stairs' treads: what feet and pointers meet
  Mesh m = Box({0, -0.2f, 0}, {2.6f, 0.4f, 3}, WOOD);
  // Shears the box into a slope. At z = 1.35 its top is at 0.149 and the first tread at 0.15; at
  // the high end it reaches 2.98. The underside would start at −0.4 and is held at 0, so the ramp
  // thins out to an edge that feet do not catch on.
  for (Mesh::Point& point : m.points) point.at.y = std::max(point.at.y + (1.5f - point.at.z) * 0.994f, 0.0f);
  return m;
}

Mesh Bridge() {  // 6 m along z
  Mesh m;
  // Highest at the middle with 0.55, and about 0.03 at z = ±3, so the ends are nearly level with
  // the ground. Planks, beams and posts all take their height from here.
  const auto arch = [](float z) { return 0.55f * std::cos(z / 3.1f * PI / 2); };
  for (int i = 0; i < 12; i++) {
    // Planks lie 0.5 apart and are 0.46 deep, which leaves gaps of 4 cm. They stay level and
    // follow the arch as shallow steps.
    const float z = -2.75f + 0.5f * float(i);
    m.Join(Box({0, arch(z) - 0.04f, z}, {2.2f + 0.14f * Noise(4, unsigned(i)), 0.09f, 0.46f},
               Bright(WOOD, 0.88f + 0.24f * Noise(9, unsigned(i)))));
  }
  for (float x : {-1.05f, 1.05f}) {
    for (int i = 0; i < 4; i++) {
      // Straight pieces stand in for the curve. Both ends are taken from arch, so a piece meets
      // the next exactly.
      const float z = -2.8f + 1.4f * float(i);
      m.Join(Beam({x, arch(z) - 0.12f, z}, {x, arch(z + 1.4f) - 0.12f, z + 1.4f}, 0.16f))
          .Join(Beam({x, arch(z) + 0.92f, z}, {x, arch(z + 1.4f) + 0.92f, z + 1.4f}, 0.08f, WOOD));
    }
    // Posts stand where the pieces join and hide the kinks. They rise 12 cm above the middle of
    // the handrail.
    for (int i = 0; i < 5; i++)
      m.Join(Beam({x, arch(-2.8f + 1.4f * float(i)) - 0.35f, -2.8f + 1.4f * float(i)},
                  {x, arch(-2.8f + 1.4f * float(i)) + 1.04f, -2.8f + 1.4f * float(i)}, 0.13f));
  }
  return m;
}
Model Portal() {
  Mesh m;
  const int count = 11;
  for (int i = 0; i < count; i++) {  // stones of an arch
    // The half step centres the stones: with 11 of them the first is at 8.2 degrees, the sixth at
    // exactly 90 and the last at 171.8.
    const float a = PI * (float(i) + 0.5f) / float(count);
    // Both turns add up to the stone's own angle, so its 0.52 side points away from the centre.
    // Along the arch a stone takes 0.46 where the spacing is about 0.39, so neighbours overlap.
    m.Join(Box({0, 0, 0}, {0.52f, 0.46f, 0.60f}, Mix(DARK_STONE, STONE, 0.3f + 0.7f * Noise(6, unsigned(i))),
               {0.86f, 0.92f})
               .Turn(90, FRONT)
               .Turn(glm::degrees(a) - 90, FRONT)

               .Move({std::cos(a) * 1.35f, 1.75f + std::sin(a) * 1.35f, 0}));
  }
  // Three blocks end at 1.745, where the arch begins at 1.75 with the same 1.35 to either side.
  for (float x : {-1.35f, 1.35f})
    for (int i = 0; i < 3; i++)
      m.Join(Box({x, 0.30f + 0.58f * float(i), 0}, {0.56f, 0.57f, 0.62f},
                 Mix(DARK_STONE, STONE, 0.3f + 0.7f * Noise(7, unsigned(i) + (x > 0 ? 0 : 5))), {0.93f, 0.93f}));
  const Color rune = Rgb(0x9A7BFF, 0);
  for (float x : {-1.35f, 1.35f})
    for (int i = 0; i < 3; i++)
      m.Join(Lathe({{-0.10f, 0, rune}, {0, 0.06f, rune}, {0.10f, 0, rune}}, 4, OPEN)
                 .Scale({1, 1, 0.5f})
                 .Move({x, 0.32f + 0.58f * float(i), 0.315f}));
  m.Join(Box({0, 0.04f, 0}, {3.6f, 0.14f, 1.3f}, DARK_STONE, {0.95f, 0.9f}))
      .Join(Lathe({{-0.17f, 0, rune}, {0, 0.10f, rune}, {0.17f, 0, rune}}, 4, OPEN).Move({0, 3.10f, 0.30f}));
  // The light in it turns slowly: a spiral of bright and deep arms.
  Mesh light;
  const int middle = light.Add({0, 0, 0});
  // The rim is wider than the 1.07 that the pillars leave free, so its edge is hidden in the
  // stone.
  for (int i = 0; i < 16; i++) light.Add({std::sin(float(i) * PI / 8) * 1.16f, std::cos(float(i) * PI / 8) * 1.5f, 0});
  for (int i = 0; i < 16; i++) {
    // The last slice wraps round to rim point 1, since point 0 is the middle.
    const int a = 1 + i, b = 1 + (i + 1) % 16;
    // next is the colour that slice i + 1 has as its arm, so slices agree along their common edge.
    // At i = 1 the arm is bright and next is deep, and slice 2 begins deep.
    const Color core = Rgb(0xF0E6FF, 0), arm = i % 4 < 2 ? Rgb(0xA88BFF, 0) : Rgb(0x5A3FD0, 0),
                next = i % 4 < 1 || i % 4 > 2 ? Rgb(0xA88BFF, 0) : Rgb(0x5A3FD0, 0);
    // Each slice is added in both orders to be seen from either side; the rim colours change
    // places along with the corners.
    light.faces.push_back({{middle, b, a}, {core, next, arm}, 0}),
        light.faces.push_back({{middle, a, b}, {core, arm, next}, 0});
  }
  // The light is modelled around its own middle and placed by its bone, so scaling leaves it
  // centred in the arch.
  Model model{{{"root"}, {"light", 0, {0, 1.65f, 0}}}, {{"portal", m, 0}, {"light_shape", light, 1}}, {}};
  // Width and height swell by 2 %, one radian apart, so they do not peak together. A whole sine
  // period per round makes the loop seamless.
  model.clips.push_back(Film("idle", 4, true, [&](float t) {
    Pose pose = Rest(model.skeleton);
    pose[1].scale = vec3(1 + 0.02f * std::sin(2 * PI * t), 1 + 0.02f * std::sin(2 * PI * t + 1), 1);
    return pose;
  }));
  return model;
}
}  // namespace

void MakeBuildings(Studio& studio) {
  // For pieces that never move: no bones and no clips. The mesh is moved in, not copied.
  const auto plain = [](const char* name, Mesh mesh) {
    return std::pair<const char*, Model>{name, Model{{}, {{name, std::move(mesh)}}, {}}};
  };
  const std::vector<std::pair<const char*, Model>> all{plain("house", House()),
                                                       plain("tent", Tent()),
                                                       plain("market_stall", Stall()),
                                                       plain("fence", Fence()),
                                                       plain("bridge", Bridge()),
                                                       {"portal", Portal()},
                                                       plain("build_wall", Wall()),
                                                       plain("build_wall_window", WindowWall()),
                                                       plain("build_wall_door", DoorWall()),
                                                       {"build_door", Door()},
                                                       plain("build_floor", Floor()),
                                                       plain("build_stilts", Stilts()),
                                                       plain("build_roof", Roof()),
                                                       plain("build_stairs", Stairs()),
                                                       plain("build_ramp", Ramp())};
  std::vector<std::string> names;
  for (const auto& [name, model] : all) {
    // Building parts are also seen from below and behind, so faces near the ground are kept.
    const bool part = std::string(name).starts_with("build");
    // The name alone decides this, so a new building part has to begin with "build" or it loses
    // its lowest faces.
    studio.Keep(name, model, {0.7f, 0.8f, !part}), names.push_back(name);
  }
  studio.Sheet("buildings", names, 266);
}
}  // namespace art
