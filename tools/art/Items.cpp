/*
 * Builds small meshes in code and lists each with a name, an eye position and a roll. A builder
 * starts from one shape of Mesh.h and joins further parts to it. Join only collects triangles and
 * merges no surfaces, so parts reach a little into each other or stand out a few millimetres to
 * cover open ends and seams. Colours sit on the corners of triangles, so the shades of
 * neighbouring rings blend. Turn and Scale work about the origin, which is why a part is turned or
 * scaled first and moved afterwards.
 */
#include "Items.h"

#include <cmath>

#include "Wood.h"

namespace art {
namespace {
// Rgb is not constexpr, so these may be set only when the program starts: no initializer of a
// global in another file may call Items.
const Color WHITE = Rgb(0xFFFFFF), GLASS = Rgb(0xDDEBF2), CORK = Rgb(0xA9713F), PAPER = Rgb(0xF3E3BC),
            RED = Rgb(0xC2463A);

// Both bottle shapes share the collar, the cork and the glint. The body is capped only at the
// bottom, because its open neck ends inside the collar, which has both caps.
Mesh Potion(Color liquid, bool tall) {
  const Color deep = Bright(liquid, 0.75f), light = Mix(liquid, WHITE, 0.35f);
  Mesh m = tall ? Lathe({{0, 0.16f, deep},
                         {0.05f, 0.22f, deep},
                         {0.42f, 0.20f, liquid},
                         {0.50f, 0.17f, light},
                         {0.58f, 0.09f, GLASS},
                         {0.70f, 0.075f, GLASS}},
                        10, START, 50)
                : Lathe({{0, 0.13f, deep},
                         {0.08f, 0.25f, deep},
                         {0.24f, 0.31f, liquid},
                         {0.40f, 0.25f, light},
                         {0.50f, 0.10f, GLASS},
                         {0.64f, 0.085f, GLASS}},
                        10, START, 50);
  // The height of the last body ring, which has to follow the lists above or the collar and cork
  // leave the neck. For the tall bottle the collar runs from 0.69 to 0.735.
  const float y = tall ? 0.70f : 0.64f;
  m.Join(Lathe({{y - 0.01f, 0.115f, WHITE}, {y + 0.035f, 0.115f, WHITE}}, 8, BOTH))
      .Join(Lathe({{y, 0.07f, CORK}, {y + 0.13f, 0.085f, Bright(CORK, 1.2f)}}, 7, BOTH));
  return m.Join(Ball({-0.10f, tall ? 0.36f : 0.32f, tall ? 0.185f : 0.255f}, {0.035f, 0.07f, 0.03f}, 5, 3, WHITE,
                     WHITE));  // light on the glass
}
Mesh Gem(Color color) {
  const Color high = Mix(color, WHITE, 0.55f), deep = Bright(color, 0.65f);
  Mesh m;
  // Radius 0 makes the lower end a tip, so only the flat top needs a cap. Half a corner of turn
  // puts a flat side to the front instead of an edge.
  Mesh cut = Lathe({{-0.34f, 0, deep}, {0.05f, 0.30f, color}, {0.17f, 0.20f, high}}, 8, END, 5, 0.5f);
  for (size_t i = 0; i < cut.faces.size(); i++) {  // every facet catches the light in its own way
    // Halving i relies on the order of faces in Loft: 8 triangles at the tip, 16 in the band, 6 in
    // the cap. Band triangles 8 and 9 both give 4, so the two halves of a side share one glint,
    // between 0.78 and 1.28.
    const float glint = 0.78f + 0.5f * Noise(3, unsigned(i / 2));
    for (Color& c : cut.faces[i].color) c = Bright(c, glint);
  }
  return m.Join(cut);
}
Mesh Ore(Color metal) {
  Mesh m = Rock({0.32f, 0.25f, 0.28f}, 1, DARK_STONE, STONE, 17, 0.5f);
  for (int i = 0; i < 8; i++) {
    // Eight steps of 0.8 end at 5.6 radians, short of a full circle of 6.28, so the last lump
    // doesn't land on the first.
    const float a = float(i) * 0.8f;
    // The height is above 0 before normalizing, so lumps sit on the upper half only; the added 0.4
    // crowds them towards the front.
    const vec3 out = glm::normalize(vec3(std::sin(a), 0.15f + 0.9f * Noise(4, unsigned(i)), std::cos(a) + 0.4f));
    // The factors are slightly smaller than the radii of the stone (0.29 against 0.32), which
    // sinks the lumps into it. Each takes its own seed and so its own shape.
    m.Join(
        Rock(vec3(0.085f), 0, metal, Mix(metal, WHITE, 0.5f), unsigned(i), 0.3f).Move(out * vec3(0.29f, 0.23f, 0.26f)));
  }
  return m;
}
Mesh Ingot(Color metal) {
  // The bar is centred on the y axis, so turning it before the move spins it in place. The lambda
  // returns a copy, as its type is deduced without the reference, so nothing points to the
  // temporary Chunk.
  const auto bar = [&](vec3 at, float turn) {
    return Chunk({0, 0.06f, 0}, {0.50f, 0.14f, 0.20f}, metal, 0.03f).Turn(turn, {0, 1, 0}).Move(at);
  };
  // A bar reaches from -0.01 to 0.13 in height. Lifted by 0.14, the third starts at 0.13, exactly
  // on top of the other two.
  return bar({0, 0, 0.14f}, 0).Join(bar({0.02f, 0, -0.12f}, 3)).Join(bar({0, 0.14f, 0}, 12));
}
Mesh Log() {
  Mesh m;
  // Twice the radius is 0.26. The lower logs lie 0.28 apart and the upper one about 0.261 from
  // each, so they touch without cutting into each other.
  for (vec3 at : {vec3(0, 0.12f, 0.14f), vec3(0, 0.12f, -0.14f), vec3(0, 0.34f, 0)}) {
    Mesh log = Tube({{{-0.42f, 0, 0}, 0.13f, DARK_WOOD}, {{0.42f, 0, 0}, 0.13f, DARK_WOOD}}, 8, OPEN, 30);
    // The cut face starts 0.005 inside the log and closes to a tip just beyond its end. Only the
    // end at +x gets one: Items puts the eye on that side.
    log.Join(Tube({{{0.415f, 0, 0}, 0.125f, Rgb(0xE0B070)},
                   {{0.425f, 0, 0}, 0.06f, Rgb(0xC98F50)},
                   {{0.426f, 0, 0}, 0, Rgb(0xE0B070)}},
                  8, OPEN, 30));
    m.Join(log.Move(at));
  }
  return m;
}
Mesh Leather() {
  // Runs counter-clockwise, as Plate needs to tell inside from outside. The line may turn inwards,
  // since Plate cuts ears.
  std::vector<vec2> hide{{-0.12f, -0.36f}, {-0.05f, -0.28f}, {0.06f, -0.29f}, {0.14f, -0.36f}, {0.26f, -0.31f},
                         {0.22f, -0.14f},  {0.25f, 0.08f},   {0.38f, 0.22f},  {0.28f, 0.34f},  {0.12f, 0.25f},
                         {0.08f, 0.38f},   {-0.08f, 0.38f},  {-0.12f, 0.25f}, {-0.28f, 0.34f}, {-0.38f, 0.22f},
                         {-0.25f, 0.08f},  {-0.22f, -0.14f}, {-0.26f, -0.31f}};
  Mesh m = Plate(hide, 0.05f, Rgb(0xB0713F), 0.6f, 0.03f);
  // Paint sees only corners, and none lies in the middle. The one at (0.22, -0.14) is 0.26 away
  // and takes about 0.18 of the light tone; from 0.35 outwards nothing changes.
  return m.Paint(
      [](vec3 p, Color c) { return Mix(c, Rgb(0xD9A468), glm::clamp(0.7f - glm::length(vec2(p)) * 2, 0.f, 1.f)); });
}
Mesh Cloth() {
  Mesh m = Tube({{{-0.36f, 0.18f, 0}, 0.17f, Rgb(0x4F86C0)}, {{0.36f, 0.18f, 0}, 0.17f, Rgb(0x4F86C0)}}, 9, BOTH, 40);
  // Reaches 0.005 beyond the roll at both ends, so its caps show as a pale core instead of lying
  // in the same plane.
  m.Join(Tube({{{-0.365f, 0.18f, 0}, 0.06f, PAPER}, {{0.365f, 0.18f, 0}, 0.06f, PAPER}}, 6));
  return m.Join(Boards({-0.36f, -0.01f, 0.02f}, {0.36f, 0.015f, 0.48f}, 1, Rgb(0x6FA3D8), 4))
      .Join(Boards({-0.36f, 0.016f, 0.40f}, {0.36f, 0.02f, 0.44f}, 1, GOLD, 4));
}
Mesh Key() {
  Mesh m = Tube({{{0, -0.34f, 0}, 0.034f, GOLD}, {{0, 0.12f, 0}, 0.034f, GOLD}}, 6);
  std::vector<Joint> ring;
  // Nine joints for eight steps: the last repeats the first and closes the ring without caps. That
  // seam is at y 0.12, where the shaft ends and the collar below covers it.
  for (int i = 0; i <= 8; i++)
    ring.push_back({{std::sin(float(i) * PI / 4) * 0.13f, 0.25f - std::cos(float(i) * PI / 4) * 0.13f, 0},
                    0.036f,
                    Bright(GOLD, 1.1f)});
  return m.Join(Tube(ring, 5, OPEN))
      .Join(Chunk({0.08f, -0.30f, 0}, {0.14f, 0.05f, 0.05f}, GOLD, 0.01f))
      .Join(Chunk({0.065f, -0.20f, 0}, {0.11f, 0.05f, 0.05f}, GOLD, 0.01f))
      .Join(Chunk({0, 0.11f, 0}, {0.11f, 0.05f, 0.09f}, GOLD, 0.015f));
}
Mesh Scroll() {
  Mesh m = Boards({-0.26f, -0.28f, -0.015f}, {0.26f, 0.28f, 0.015f}, 1, PAPER, 2);
  for (float y : {-0.30f, 0.30f})
    m.Join(Tube({{{-0.30f, y, 0.02f}, 0.065f, Bright(PAPER, 0.9f)}, {{0.30f, y, 0.02f}, 0.065f, Bright(PAPER, 0.9f)}},
                8, BOTH, 40))
        .Join(Tube({{{-0.37f, y, 0.02f}, 0.035f, RED}, {{0.37f, y, 0.02f}, 0.035f, RED}}, 6));
  // The first line is shorter but starts at the same left edge: -0.03 - 0.15 and 0 - 0.18 both
  // give -0.18.
  for (float y : {0.14f, 0.06f, -0.02f})
    m.Join(Box({y > 0.1f ? -0.03f : 0, y, 0.02f}, {y > 0.1f ? 0.30f : 0.36f, 0.025f, 0.012f}, Rgb(0x8A6242)));
  // A lathe grows along y; a quarter turn about x points it to the front. Its uncapped back lies
  // on the sheet at z 0.015.
  return m.Join(Lathe({{0, 0.06f, RED}, {0.03f, 0.045f, Bright(RED, 1.3f)}}, 7, END)
                    .Turn(90, {1, 0, 0})
                    .Move({0.14f, -0.16f, 0.015f}));
}
Mesh Book() {
  const Color cover = Rgb(0x7B3FA0);
  // The covers begin at z 0.05 on either side and the pages reach to 0.055, so no gap shows
  // between them.
  Mesh m = Chunk({0, 0, 0.075f}, {0.46f, 0.60f, 0.05f}, cover, 0.012f)
               .Join(Chunk({0, 0, -0.075f}, {0.46f, 0.60f, 0.05f}, cover, 0.012f))
               .Join(Box({0.015f, 0, 0}, {0.40f, 0.54f, 0.11f}, PAPER));
  m.Join(
      Tube({{{-0.22f, -0.30f, 0}, 0.10f, Bright(cover, 0.8f)}, {{-0.22f, 0.30f, 0}, 0.10f, Bright(cover, 0.8f)}}, 7));
  for (float y : {-0.25f, 0.25f}) m.Join(Chunk({0.17f, y, 0.10f}, {0.12f, 0.10f, 0.02f}, GOLD, 0.008f));
  // Four corners and two tips make a diamond, pressed flat in z before it moves to the cover.
  return m.Join(Lathe({{-0.13f, 0, GOLD}, {0, 0.09f, GOLD}, {0.13f, 0, Rgb(0xFFE9A8)}}, 4, OPEN, 5)
                    .Scale({1, 1, 0.25f})
                    .Move({0.01f, 0, 0.11f}));
}
Mesh Bread() {
  // This loft grows along +x. For the faces to look outwards, front cross side must point that
  // way: here y cross z gives x.
  Mesh m = Loft({{Oval({-0.40f, 0.14f, 0}, {0, 0, 0.10f}, {0, 0.07f, 0}, 8), Rgb(0xA9652E)},
                 {Oval({-0.24f, 0.15f, 0}, {0, 0, 0.19f}, {0, 0.14f, 0}, 8), Rgb(0xC98240)},
                 {Oval({0.24f, 0.15f, 0}, {0, 0, 0.19f}, {0, 0.14f, 0}, 8), Rgb(0xC98240)},
                 {Oval({0.40f, 0.14f, 0}, {0, 0, 0.10f}, {0, 0.07f, 0}, 8), Rgb(0xA9652E)}},
                BOTH, 60);
  // Turn goes about the origin and not about the cut itself, so the outer cuts also slide along z.
  // The one at 0.19 ends near z -0.04, its counterpart near 0.08.
  for (float x : {-0.19f, 0.f, 0.19f})
    m.Join(Box({x, 0.285f, 0.02f}, {0.055f, 0.03f, 0.24f}, Rgb(0xF6DDA8)).Turn(18, {0, 1, 0}).Move({x * 0.05f, 0, 0}));
  return m;
}
Mesh Meat(Color low, Color high) {
  Mesh m = Ball({0, 0.10f, 0}, {0.24f, 0.27f, 0.20f}, 8, 5, low, high);
  // Starts at -0.12, inside the ball that reaches down to -0.17, so the upper cap stays hidden.
  m.Join(Tube({{{0, -0.12f, 0}, 0.045f, PAPER}, {{0, -0.36f, 0}, 0.045f, WHITE}}, 6));
  for (float x : {-0.05f, 0.05f}) m.Join(Ball({x, -0.38f, 0}, vec3(0.065f), 6, 3, PAPER, WHITE));
  return m;
}
Mesh Bone() {
  Mesh m = Tube({{{0, -0.30f, 0}, 0.06f, PAPER}, {{0, 0.30f, 0}, 0.06f, WHITE}}, 7);
  for (float y : {-0.33f, 0.33f})
    for (float x : {-0.08f, 0.08f}) m.Join(Ball({x, y, 0}, vec3(0.10f), 7, 4, PAPER, WHITE));
  return m;
}
Mesh Fang() {  // white at the root, ice at the tip
  const Color ice = Rgb(0x7CC8F2);
  // The tip keeps a small radius, so it is still a ring of eight corners and the end cap closes
  // it.
  return Tube({{{-0.14f, 0.34f, 0}, 0.15f, Bright(PAPER, 0.85f)},
               {{-0.12f, 0.20f, 0}, 0.16f, WHITE},
               {{-0.03f, -0.04f, 0}, 0.12f, Mix(WHITE, ice, 0.5f)},
               {{0.10f, -0.24f, 0}, 0.06f, ice},
               {{0.22f, -0.38f, 0}, 0.008f, ice}},
              8, BOTH, 60);
}
Mesh Jelly() {
  const Color deep = Rgb(0x2F8F5A), light = Rgb(0x7FE0A0);
  Mesh m = Ball({0, 0.16f, 0}, {0.34f, 0.24f, 0.30f}, 10, 6, deep, light);
  m.Join(Ball({0.30f, 0.06f, 0.16f}, {0.12f, 0.09f, 0.11f}, 8, 4, deep, light));
  return m.Join(Ball({-0.12f, 0.28f, 0.22f}, {0.06f, 0.05f, 0.03f}, 5, 3, WHITE, WHITE));
}
Mesh Bullets() {
  Mesh m;
  // With a radius of 0.16 balls touch at a distance of 0.32. The lower three are 0.33 to 0.34
  // apart, and the fourth rests in the hollow between them.
  for (vec3 at : {vec3(-0.17f, 0.15f, 0.08f), vec3(0.17f, 0.15f, 0.08f), vec3(0, 0.15f, -0.20f), vec3(0, 0.40f, 0)})
    m.Join(Ball(at, vec3(0.16f), 9, 6, Rgb(0x3E4450), Rgb(0xA7B0BE)));
  return m;
}
Mesh Bell() {
  Mesh m = Lathe({{0, 0.30f, Bright(GOLD, 0.7f)},
                  {0.06f, 0.27f, GOLD},
                  {0.26f, 0.18f, GOLD},
                  {0.42f, 0.14f, Bright(GOLD, 1.2f)},
                  {0.50f, 0, Rgb(0xFFE9A8)}},
                 10, START, 50);
  return m.Join(Ball({0, 0, 0}, vec3(0.08f), 7, 4, DARK_WOOD, DARK_WOOD))
      .Join(Ball({0, 0.54f, 0}, vec3(0.06f), 7, 4, GOLD, WHITE));
}
Mesh WaterSkin() {
  Mesh m = Lathe({{-0.30f, 0.10f, Rgb(0x6E4728)},
                  {-0.18f, 0.25f, Rgb(0x8A5A36)},
                  {0.05f, 0.23f, Rgb(0xA9713F)},
                  {0.22f, 0.08f, Rgb(0xA9713F)},
                  {0.28f, 0.07f, Rgb(0x8A5A36)}},
                 8, BOTH, 50)
               .Scale({1, 1, 0.7f});
  // The drop is flattened and set at z 0.165, about where the narrowed skin has its surface (0.24
  // * 0.7), so its front half stands out.
  m.Join(Lathe({{0.26f, 0.055f, PAPER}, {0.38f, 0.05f, WHITE}}, 6, BOTH))
      .Join(Lathe({{-0.14f, 0, Rgb(0x3D9BE0)}, {-0.06f, 0.085f, Rgb(0x4FB0F0)}, {0.10f, 0, Rgb(0xBFE6FF)}}, 6, OPEN, 50)
                .Scale({1, 1, 0.3f})
                .Move({0, 0, 0.165f}));
  return m;
}
Mesh Cash() {  // the rare money: a heap of crystals
  Mesh m;
  for (int i = 0; i < 6; i++) {
    // The first crystal stands upright in the middle at 0.48; the other five are 0.26 to 0.36 tall
    // and stand 0.17 away from it.
    const float a = float(i) * 1.1f, r = i ? 0.17f : 0, tall = i ? 0.26f + 0.10f * Noise(2, unsigned(i)) : 0.48f;
    const Color c = i % 2 ? Rgb(0xD95AE0) : Rgb(0x8F5AF0);
    // The axis lies level and at a right angle to the direction (sin a, cos a), so each crystal
    // leans away from the middle. Turning before the move keeps its foot in place.
    m.Join(Lathe({{0, 0.065f, Bright(c, 0.8f)}, {tall * 0.7f, 0.095f, c}, {tall, 0, Mix(c, WHITE, 0.7f)}}, 5, OPEN, 5)
               .Turn(i ? 24.f : 0.f, {std::cos(a), 0, -std::sin(a)})
               .Move({std::sin(a) * r, 0, std::cos(a) * r}));
  }
  return m;
}
Mesh Apple() {
  // The heights turn back at both ends (0.02 before 0, 0.36 after 0.39), which presses a hollow
  // into bottom and top. The stem starts in the upper one.
  Mesh m = Lathe({{0.02f, 0, Rgb(0x9C2430)},
                  {0, 0.09f, Rgb(0x9C2430)},
                  {0.10f, 0.23f, Rgb(0xC8303A)},
                  {0.27f, 0.25f, Rgb(0xE0483F)},
                  {0.39f, 0.15f, Rgb(0xF08A4A)},
                  {0.36f, 0, Rgb(0xC98A3A)}},
                 9, OPEN, 60);
  m.Join(Tube({{{0, 0.36f, 0}, 0.015f, DARK_WOOD}, {{0.04f, 0.50f, 0}, 0.020f, DARK_WOOD}}, 4));
  return m.Join(Plate({{0, 0}, {0.10f, -0.03f}, {0.22f, 0.04f}, {0.10f, 0.08f}}, 0.03f, Rgb(0x7FC04A), 0, 0.02f)
                    .Turn(12, {0, 0, 1})
                    .Move({0.03f, 0.44f, 0}));
}
}  // namespace

std::vector<Item> Items() {
  // Eye positions that several items share: the second looks down more steeply and suits flat or
  // heaped things.
  const vec3 front{0.35f, 0.30f, 1}, above{0.55f, 0.85f, 1};
  // Entries that leave out the roll stay level. Meat, bone and key are built upright along y, and
  // their -40 degrees lay them aslant in the picture.
  return {{"potion_hp", Potion(Rgb(0xE03A3F), false), front, 10},
          {"potion_mp", Potion(Rgb(0x3A78E8), false), front, 10},
          {"potion_stamina", Potion(Rgb(0x5CC24A), true), front, 10},
          {"potion_hp_great", Potion(Rgb(0xC01F4A), true), front, 10},
          {"potion_giant", Potion(Rgb(0xF0862A), true), front, 10},
          {"potion_lantern", Potion(Rgb(0xF5D03A), false), front, 10},
          {"potion_stone", Potion(Rgb(0x8E8A84), true), front, 10},
          {"bread", Bread(), above, 18},
          {"meat", Meat(Rgb(0x8E3F24), Rgb(0xD07A42)), front, -40},
          {"meat_raw", Meat(Rgb(0xC8405A), Rgb(0xF7A0A8)), front, -40},
          {"bone", Bone(), front, -40},
          {"fang", Fang(), front, 10},
          {"jelly", Jelly(), {0.2f, 0.45f, 1}},
          {"bullets", Bullets(), {0.2f, 0.45f, 1}},
          {"bell", Bell(), {0.2f, 0.1f, 1}, 14},
          {"apple", Apple(), front, 0},
          {"water", WaterSkin(), front, 12},
          {"ore_iron", Ore(Rgb(0xC98A6A)), above},
          {"ore_gold", Ore(Rgb(0xF2B632)), above},
          {"golem_core", Ore(Rgb(0x4FD0F0)), above},
          {"ingot_iron", Ingot(Rgb(0xB9C5D3)), above},
          {"ingot_gold", Ingot(GOLD), above},
          {"wood", Log(), {0.9f, 0.6f, 1}, 0},
          {"stone", Rock({0.32f, 0.25f, 0.28f}, 1, DARK_STONE, Rgb(0xC9C3B4), 5, 0.5f), above},
          {"leather", Leather(), {0.25f, 0.1f, 1}, 8},
          {"cloth", Cloth(), {0.6f, 0.9f, 1}},
          {"gem_red", Gem(Rgb(0xE8344A)), {0.2f, 0.55f, 1}},
          {"gem_blue", Gem(Rgb(0x3F86F0)), {0.2f, 0.55f, 1}},
          {"gem_green", Gem(Rgb(0x38C46A)), {0.2f, 0.55f, 1}},
          {"gem_yellow", Gem(Rgb(0xF5B92E)), {0.2f, 0.55f, 1}},
          {"cash", Cash(), above},
          {"key", Key(), {0.3f, 0.15f, 1}, -40},
          {"scroll", Scroll(), {0.3f, 0.2f, 1}, 14},
          {"book", Book(), {0.55f, 0.3f, 1}, 10}};
}
}  // namespace art
