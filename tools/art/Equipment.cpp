// What hands can hold. A weapon stands upright: its grip at the origin, +y towards its end, +z where it strikes.
#include <algorithm>
#include <cmath>
#include <iterator>

#include "Armor.h"
#include "Studio.h"

namespace art {
namespace {
const Color STEEL = Rgb(0xC3CFDB), BRIGHT = Rgb(0xF4F8FC), DARK_STEEL = Rgb(0x7F8B9C), GOLD = Rgb(0xE2B04A),
            LEATHER = Rgb(0x7A4A2E), WOOD = Rgb(0xA8713F), DARK_WOOD = Rgb(0x6E4728), RED = Rgb(0xC2463A),
            BLUE = Rgb(0x3D78B4);

// A flat outline in z and y. The steel is brightest at its end.
Mesh Blade(const std::vector<vec2>& outline, float thickness, float inset, float edge = 0, Color color = STEEL) {
  // The outline is built flat, with its first number running across and its second upwards. The
  // quarter turn on return lays the first number along z, the direction in which a weapon strikes.
  // Painting reads only y, which a turn about the y axis leaves alone, so it can come before the
  // turn.
  Mesh blade = Plate(outline, thickness, color, edge, inset);
  // The lowest and highest points scale the shine: the share of BRIGHT is 0 at the lowest, 0.4
  // halfway and 0.8 at the highest. An outline needs some height, because high - low is the
  // divisor.
  float low = 1e9f, high = -1e9f;
  for (auto& p : blade.points) low = std::min(low, p.at.y), high = std::max(high, p.at.y);
  blade.Paint([=](vec3 p, Color c) { return Mix(c, BRIGHT, 0.8f * (p.y - low) / (high - low)); });
  return blade.Turn(-90, {0, 1, 0});
}
Mesh Shaft(float low, float high, float radius, Color color, int corners = 5) {
  // Each ring is a height, a radius and a colour. The given radius is the one at the top; the foot
  // is a tenth thicker and darker, so 0.017 becomes 0.0187 down there.
  return Lathe({{low, radius * 1.1f, Bright(color, 0.85f)}, {high, radius, Bright(color, 1.1f)}}, corners, BOTH);
}
Mesh Gem(vec3 at, float size, Color color) {
  // The radius is zero at both ends, so the stone closes in two points and needs no caps. It is
  // 2.8 times as high as size, which is its radius: 0.072 gives about 0.20. The white takes over
  // the colour's own w, so that lightening the upper part doesn't change w.
  return Lathe({{-size * 1.4f, 0, color},
                {0, size, Mix(color, Rgb(0xFFFFFF, color.w), 0.25f)},
                {size * 1.4f, 0, Mix(color, Rgb(0xFFFFFF, color.w), 0.7f)}},
               5, OPEN, 10)
      .Move(at);
}

Mesh Hilt(float guard, float grip, Color metal) {
  Mesh m = Chunk({0, 0.105f, 0}, {0.044f, 0.036f, guard}, metal, 0.012f);
  // Join changes the mesh it is called on and also hands it back. That is why it stands alone here
  // and ends a return statement below.
  m.Join(Lathe({{0.10f - grip, 0.017f, LEATHER}, {0.09f, 0.015f, Bright(LEATHER, 1.2f)}}, 6, OPEN));
  return m.Join(Ball({0, 0.085f - grip, 0}, vec3(0.027f), 5, 3, metal, Bright(metal, 1.15f)));
}
Mesh Sword() {
  return Blade({{-0.034f, 0.12f}, {0.034f, 0.12f}, {0.030f, 0.78f}, {0, 0.90f}, {-0.030f, 0.78f}}, 0.018f, 0.016f)
      .Join(Hilt(0.21f, 0.18f, GOLD));
}
// Its guard is a rising sun, and light runs along its edge.
Mesh Dawnbringer() {
  const Color dawn = Rgb(0xFFD27A, 0.2f), rose = Rgb(0xF79A7C, 0.3f);
  Mesh m = Blade({{-0.046f, 0.12f},
                  {0.046f, 0.12f},
                  {0.034f, 0.30f},
                  {0.050f, 0.66f},
                  {0, 0.98f},
                  {-0.050f, 0.66f},
                  {-0.034f, 0.30f}},
                 0.020f, 0.018f);
  // Blade has already turned the outline, so z is now the distance from the middle line. Outline
  // corners 0.034 to 0.050 out take the new colour, while the tip at z = 0 keeps its steel. The
  // height serves directly as the mixing share, as it stays between 0 and 1 here. Rays and hilt
  // join later and are not touched.
  m.Paint([=](vec3 p, Color c) { return std::abs(p.z) > 0.030f ? Mix(rose, dawn, p.y) : c; });
  // Each ray is made upright, tilted about the origin and only then lifted to the guard; lifting
  // first would swing it round in a wide arc. The middle ray is longer and ends at 0.09 + 0.20 =
  // 0.29. The flat gold replaces the shine that Blade paints.
  for (const float ray : {-64.f, -32.f, 0.f, 32.f, 64.f})
    m.Join(Blade({{-0.018f, 0.04f}, {0.018f, 0.04f}, {0, ray == 0 ? 0.20f : 0.15f}}, 0.034f, 0.004f, 0.6f, GOLD)
               .Paint([=](vec3, Color) { return GOLD; })
               .Turn(ray, {1, 0, 0})
               .Move({0, 0.09f, 0}));
  return m.Join(Hilt(0.13f, 0.18f, GOLD)).Join(Gem({0, -0.10f, 0}, 0.026f, rose));
}
Mesh Dagger() {
  // The outline is lopsided on purpose of shape: at y = 0.30 it reaches 0.030 towards +z, the
  // striking side, but only 0.022 to the back.
  return Blade({{-0.026f, 0.12f}, {0.026f, 0.12f}, {0.030f, 0.30f}, {0, 0.44f}, {-0.022f, 0.30f}}, 0.015f, 0.013f)
      .Join(Hilt(0.12f, 0.15f, DARK_STEEL));
}
Mesh GreatSword() {
  Mesh m = Blade({{-0.050f, 0.12f},
                  {0.050f, 0.12f},
                  {0.040f, 0.26f},
                  {0.052f, 0.34f},
                  {0.050f, 1.12f},
                  {0, 1.30f},
                  {-0.050f, 1.12f},
                  {-0.052f, 0.34f},
                  {-0.040f, 0.26f}},
                 0.024f, 0.024f);
  // The blade lies in the plane of y and z, so its flat sides face along x. One stone goes on each
  // side, at the height of the guard, to be seen from either.
  m.Join(Hilt(0.32f, 0.36f, GOLD)).Join(Gem({0.020f, 0.105f, 0}, 0.022f, RED));
  return m.Join(Gem({-0.020f, 0.105f, 0}, 0.022f, RED));
}
Mesh Axe() {
  Mesh m = Shaft(-0.16f, 0.62f, 0.017f, WOOD);
  m.Join(Blade({{-0.05f, 0.50f},
                {0.02f, 0.48f},
                {0.12f, 0.38f},
                {0.17f, 0.46f},
                {0.18f, 0.56f},
                {0.15f, 0.66f},
                {0.10f, 0.71f},
                {0.02f, 0.60f},
                {-0.05f, 0.58f}},
               0.034f, 0.022f));
  // The wrap has to be wider than the wood to show: 0.022 and 0.021 against at most 0.0187 for
  // this shaft. It spans the origin, where the hand holds the axe.
  return m.Join(Lathe({{-0.10f, 0.022f, LEATHER}, {0.08f, 0.021f, LEATHER}}, 5, BOTH));
}
Mesh Mace() {
  Mesh m = Shaft(-0.14f, 0.55f, 0.017f, DARK_WOOD)
               .Join(Lathe(
                   {{0.44f, 0.03f, DARK_STEEL}, {0.50f, 0.062f, STEEL}, {0.62f, 0.062f, STEEL}, {0.68f, 0.02f, BRIGHT}},
                   6, BOTH, 20));
  for (int i = 0; i < 6; i++) {
    // Six spikes stand 60 degrees apart. out points away from the shaft and side is level and at
    // right angles to it: for a = 0 they are +z and +x.
    const float a = float(i) * PI / 3;
    const vec3 out(std::sin(a), 0, std::cos(a)), side(out.z, 0, -out.x);
    // A spike runs from a diamond of four points to a single tip. The diamond lies 0.05 from the
    // axis, inside the six-sided head of radius 0.062, so its open base stays hidden and needs no
    // cap.
    m.Join(Loft({{{out * 0.05f + vec3(0, 0.50f, 0), out * 0.05f + side * 0.016f + vec3(0, 0.56f, 0),
                   out * 0.05f + vec3(0, 0.62f, 0), out * 0.05f - side * 0.016f + vec3(0, 0.56f, 0)},
                  GOLD},
                 {{out * 0.105f + vec3(0, 0.56f, 0)}, Bright(GOLD, 1.2f)}},
                OPEN, 10));
  }
  return m.Join(Ball({0, -0.15f, 0}, vec3(0.026f), 5, 3, GOLD, GOLD));
}
Mesh Hatchet() {
  Mesh m = Shaft(-0.12f, 0.40f, 0.016f, WOOD);
  return m.Join(Blade({{-0.045f, 0.31f},
                       {0.02f, 0.31f},
                       {0.11f, 0.26f},
                       {0.125f, 0.34f},
                       {0.115f, 0.42f},
                       {0.02f, 0.385f},
                       {-0.045f, 0.385f}},
                      0.032f, 0.018f));
}
Mesh Pickaxe() {
  Mesh m = Shaft(-0.18f, 0.62f, 0.018f, WOOD);
  return m.Join(Blade({{-0.02f, 0.53f},
                       {0.06f, 0.54f},
                       {0.18f, 0.49f},
                       {0.30f, 0.38f},
                       {0.20f, 0.56f},
                       {0.05f, 0.64f},
                       {-0.05f, 0.64f},
                       {-0.20f, 0.56f},
                       {-0.30f, 0.38f},
                       {-0.18f, 0.49f},
                       {-0.06f, 0.54f}},
                      0.04f, 0.012f, 0.6f));
}
Mesh Stave() {
  // All joints lie in the plane x = 0 and are listed from the lower tip to the upper one, the two
  // halves mirrored about the grip at the origin.
  const auto limb = [](float y, float z, float r, Color c) { return Joint{{0, y, z}, r, c}; };
  return Tube({limb(-0.66f, -0.18f, 0.008f, GOLD), limb(-0.56f, -0.085f, 0.013f, WOOD),
               limb(-0.30f, 0.03f, 0.018f, WOOD), limb(-0.07f, 0, 0.020f, DARK_WOOD), limb(0.07f, 0, 0.020f, DARK_WOOD),
               limb(0.30f, 0.03f, 0.018f, WOOD), limb(0.56f, -0.085f, 0.013f, WOOD), limb(0.66f, -0.18f, 0.008f, GOLD)},
              5);
}
// The string is at −z, where the other hand draws it.
Mesh Strung(Mesh stave) {
  const Color hemp = Rgb(0xF3EBD8);
  // The string needs its middle joint although it is straight: BowInHand ties the points there to
  // another bone, and the string bends at them. The ends at y = 0.64 meet the limbs, whose centre
  // line is at about z = -0.161 there in Stave and at -0.170 in Farsight. Another stave has to
  // pass close to the same two places.
  return stave.Join(
      Tube({{{0, -0.64f, -0.165f}, 0.004f, hemp}, {{0, 0, -0.165f}, 0.004f, hemp}, {{0, 0.64f, -0.165f}, 0.004f, hemp}},
           3, OPEN));
}
Mesh Bow() { return Strung(Stave()); }
// White limbs that curl forward, and a glass to see far with.
Mesh Farsight() {
  const Color ivory = Rgb(0xF1EBDC), blue = Rgb(0x3C78C8), sky = Rgb(0x8FE3FF, 0.1f);
  std::vector<Joint> limbs{{{0, -0.80f, -0.045f}, 0.004f, GOLD},
                           {{0, -0.74f, -0.125f}, 0.014f, GOLD},
                           {{0, -0.64f, -0.170f}, 0.017f, GOLD},
                           {{0, -0.48f, -0.060f}, 0.025f, ivory},
                           {{0, -0.26f, 0.040f}, 0.029f, ivory},
                           {{0, -0.10f, 0.010f}, 0.024f, GOLD},
                           {{0, 0, 0}, 0.022f, blue}};
  // Only the lower half is written out; this adds the upper half with y reversed. It starts at the
  // last joint but one, so the middle joint isn't doubled, and 7 joints become 13. The start index
  // is read once, before the list grows.
  for (int i = int(limbs.size()) - 2; i >= 0; i--) limbs.push_back(limbs[i]), limbs.back().at.y *= -1;
  Mesh m = Tube(limbs, 5);
  std::vector<Joint> ring;
  // Nine joints at steps of 45 degrees make a closed ring, as the last falls on the first again;
  // hence no caps. The glass in it has a radius of 0.052, just inside the ring's 0.055 by 0.060,
  // and is turned to face along z before it moves into place.
  for (int i = 0; i <= 8; i++) {
    const float a = float(i) * PI / 4;
    ring.push_back({{std::sin(a) * 0.055f, 0.19f - std::cos(a) * 0.060f, 0.085f}, 0.010f, GOLD});
  }
  m.Join(Tube(ring, 4, OPEN))
      .Join(Lathe({{-0.006f, 0, sky}, {0, 0.052f, sky}, {0.006f, 0, sky}}, 8, OPEN)
                .Turn(90, {1, 0, 0})
                .Move({0, 0.19f, 0.085f}));
  for (const float y : {-0.48f, 0.48f}) m.Join(Gem({0, y, -0.035f}, 0.024f, sky));
  return Strung(m);
}
// Flies towards +z; its tip is 0.72 m ahead of the string.
Mesh Arrow() {
  Mesh m = Tube({{{0, 0, 0}, 0.007f, WOOD}, {{0, 0, 0.64f}, 0.007f, WOOD}}, 4, OPEN);
  // The head is a pyramid that starts at z = 0.63, a centimetre before the shaft ends, so no gap
  // shows. Only its back needs a cap, since the front runs into a point.
  m.Join(Loft({{{{0, 0.022f, 0.63f}, {-0.022f, 0, 0.63f}, {0, -0.022f, 0.63f}, {0.022f, 0, 0.63f}}, STEEL},
               {{{0, 0, 0.72f}}, BRIGHT}},
              START, 10));
  for (int i = 0; i < 3; i++) {
    Mesh feather;
    const int a = feather.Add({0, 0.005f, 0.02f}), b = feather.Add({0, 0.036f, 0}), c = feather.Add({0, 0.036f, 0.10f}),
              d = feather.Add({0, 0.005f, 0.15f});
    // A feather is a sheet without thickness. The second quad has its corners in reverse order and
    // so gives the sheet a face on its other side. The first of the three feathers is red.
    feather.Quad(a, b, c, d, i ? Rgb(0xF2EAD8) : RED, 0), feather.Quad(d, c, b, a, i ? Rgb(0xF2EAD8) : RED, 0);
    m.Join(feather.Turn(float(i) * 120, {0, 0, 1}));
  }
  return m;
}
Mesh Staff() {
  Mesh m =
      Tube({{{0, -0.62f, 0}, 0.016f, DARK_WOOD}, {{0, 0.1f, 0.01f}, 0.020f, WOOD}, {{0, 0.62f, 0}, 0.024f, WOOD}}, 5);
  // Each horn starts at y = 0.60 inside the wood, bends out along z and closes with radius 0. The
  // stone at 0.77 reaches from about 0.70 to 0.84, between the two; the gold ring below hides
  // where they leave the staff.
  for (float s : {-1.f, 1.f})  // two horns hold the stone
    m.Join(
        Tube({{{0, 0.60f, 0}, 0.022f, WOOD}, {{0, 0.70f, 0.085f * s}, 0.017f, WOOD}, {{0, 0.86f, 0.055f * s}, 0, GOLD}},
             4, OPEN));
  return m.Join(Gem({0, 0.77f, 0}, 0.048f, Rgb(0x5FD4F2, 0.15f)))
      .Join(Lathe({{0.55f, 0.030f, GOLD}, {0.60f, 0.030f, GOLD}}, 5, BOTH));
}
// A heart of embers in claws of gold.
Mesh Emberheart() {
  const Color ember = Rgb(0xFF7A2A, 0.05f), coal = Rgb(0x4A2A2A);
  Mesh m = Tube({{{0, -0.62f, 0}, 0.018f, GOLD},
                 {{0, -0.54f, 0}, 0.020f, coal},
                 {{0, 0.1f, 0.012f}, 0.022f, coal},
                 {{0, 0.58f, 0}, 0.026f, Rgb(0x7A3A2A)}},
                5);
  for (int i = 0; i < 4; i++) {
    // The half step puts the four claws at 45, 135, 225 and 315 degrees. They leave the staff near
    // its axis, bulge to 0.115 and close in to 0.045 above, round a stone of radius 0.072 that
    // ends at about y = 0.90, below their tips at 0.97.
    const float a = (float(i) + 0.5f) * PI / 2;
    const auto at = [&](float y, float r) { return vec3(std::sin(a) * r, y, std::cos(a) * r); };
    m.Join(Tube({{at(0.58f, 0.01f), 0.018f, GOLD},
                 {at(0.70f, 0.115f), 0.019f, GOLD},
                 {at(0.86f, 0.105f), 0.013f, GOLD},
                 {at(0.97f, 0.045f), 0, Bright(GOLD, 1.2f)}},
                4, OPEN));
  }
  return m.Join(Gem({0, 0.80f, 0}, 0.072f, ember)).Join(Lathe({{0.53f, 0.034f, GOLD}, {0.59f, 0.036f, GOLD}}, 5, BOTH));
}
Mesh Wand() {
  Mesh m = Tube(
      {{{0, -0.10f, 0}, 0.016f, DARK_WOOD}, {{0, 0.08f, 0}, 0.013f, DARK_WOOD}, {{0, 0.34f, 0.01f}, 0.008f, WOOD}}, 5);
  return m.Join(Lathe({{0.05f, 0.020f, GOLD}, {0.08f, 0.020f, GOLD}}, 5, BOTH))
      .Join(Gem({0, 0.38f, 0.01f}, 0.026f, Rgb(0xF27AD0, 0.15f)));
}
// Held at the lock, the barrel along +z.
Mesh Musket() {
  // The stock is stretched over four rings from the butt to the front. The rings list their
  // corners in the same order, which keeps the sides from twisting; a new ring has to do so too.
  Mesh m = Loft(
      {{{{-0.02f, -0.13f, -0.40f}, {0.02f, -0.13f, -0.40f}, {0.02f, 0.01f, -0.42f}, {-0.02f, 0.01f, -0.42f}},
        DARK_WOOD},
       {{{-0.018f, -0.03f, -0.06f}, {0.018f, -0.03f, -0.06f}, {0.018f, 0.03f, -0.10f}, {-0.018f, 0.03f, -0.10f}}, WOOD},
       {{{-0.020f, 0.01f, 0.06f}, {0.020f, 0.01f, 0.06f}, {0.020f, 0.05f, 0.04f}, {-0.020f, 0.05f, 0.04f}}, WOOD},
       {{{-0.016f, 0.02f, 0.62f}, {0.016f, 0.02f, 0.62f}, {0.016f, 0.045f, 0.62f}, {-0.016f, 0.045f, 0.62f}}, WOOD}},
      BOTH, 30);
  m.Join(Tube({{{0, 0.055f, -0.02f}, 0.017f, DARK_STEEL}, {{0, 0.055f, 0.84f}, 0.014f, STEEL}}, 6))
      .Join(Tube({{{0, 0.055f, 0.80f}, 0.019f, GOLD}, {{0, 0.055f, 0.85f}, 0.021f, GOLD}}, 6));
  // The bands hold barrel and stock together, so their centre is lower than the barrel's: 0.045
  // with a radius of 0.026 reaches from 0.019, under the wood, to 0.071, the top of the barrel.
  for (float z : {0.25f, 0.5f})
    m.Join(Tube({{{0, 0.045f, z}, 0.026f, GOLD}, {{0, 0.045f, z + 0.025f}, 0.026f, GOLD}}, 5, BOTH));
  return m.Join(Box({-0.026f, 0.055f, 0.01f}, {0.016f, 0.03f, 0.09f}, GOLD))
      .Join(Box({-0.026f, 0.09f, -0.03f}, {0.012f, 0.05f, 0.02f}, DARK_STEEL));
}
// Its barrel ends in a bell, and a storm goes round and round in it.
Mesh ThunderMusket() {
  const Color storm = Rgb(0x2E4A7A), cloud = Rgb(0x4C70A8), spark = Rgb(0x9FE8FF, 0);
  Mesh m = Loft(
      {{{{-0.022f, -0.15f, -0.42f}, {0.022f, -0.15f, -0.42f}, {0.022f, 0.02f, -0.45f}, {-0.022f, 0.02f, -0.45f}}, GOLD},
       {{{-0.023f, -0.14f, -0.38f}, {0.023f, -0.14f, -0.38f}, {0.023f, 0.02f, -0.40f}, {-0.023f, 0.02f, -0.40f}},
        storm},
       {{{-0.020f, -0.03f, -0.06f}, {0.020f, -0.03f, -0.06f}, {0.020f, 0.03f, -0.10f}, {-0.020f, 0.03f, -0.10f}},
        cloud},
       {{{-0.022f, 0.00f, 0.06f}, {0.022f, 0.00f, 0.06f}, {0.022f, 0.05f, 0.04f}, {-0.022f, 0.05f, 0.04f}}, storm},
       {{{-0.016f, 0.02f, 0.50f}, {0.016f, 0.02f, 0.50f}, {0.016f, 0.045f, 0.50f}, {-0.016f, 0.045f, 0.50f}}, cloud}},
      BOTH, 30);
  // The path turns back on itself to make the bell hollow: it widens to the rim at z = 0.88, steps
  // inwards and runs back to z = 0.74, where radius 0 closes the bore. So only the rear end gets a
  // cap. The order of the joints matters; sorted by z they would make a solid lump.
  m.Join(Tube({{{0, 0.06f, -0.04f}, 0.026f, GOLD},
               {{0, 0.06f, 0.10f}, 0.022f, DARK_STEEL},
               {{0, 0.06f, 0.66f}, 0.020f, STEEL},
               {{0, 0.06f, 0.76f}, 0.030f, GOLD},
               {{0, 0.06f, 0.88f}, 0.066f, GOLD},
               {{0, 0.06f, 0.87f}, 0.046f, DARK_STEEL},
               {{0, 0.06f, 0.74f}, 0, storm}},
              7, START));
  for (const float z : {0.20f, 0.34f, 0.48f, 0.62f})
    m.Join(Tube({{{0, 0.058f, z}, 0.034f, spark}, {{0, 0.058f, z + 0.028f}, 0.034f, spark}}, 6, BOTH));
  return m.Join(Blade(
      {{-0.10f, 0.08f}, {0, 0.07f}, {-0.03f, 0.12f}, {0.03f, 0.12f}, {-0.09f, 0.22f}, {-0.05f, 0.14f}, {-0.11f, 0.14f}},
      0.024f, 0.004f, 0.6f, GOLD));
}
// Wider than life, so that it can be seen from afar.
Mesh Stout(Mesh mesh) { return mesh.Scale({1.3f, 1, 1.15f}); }

// The bow in an archer's hand. It hangs on bones of the hand, so that clips can draw the string and show an arrow.
Mesh BowInHand(const Mesh& strung) {
  // The bow is modelled about its grip, so the resting socket of the left hand carries it into
  // place. First the whole bow follows the hand, then the points near the string's middle are
  // given to their own bone.
  const auto rest = Matrices(HumanoidSkeleton(), Rest(HumanoidSkeleton()));
  Mesh bow = Stout(strung).Place(rest[HAND_L_SOCKET]).Bones({HAND_L});
  // The fourth column of a bone's matrix is its position. The string's middle, already widened and
  // placed, must rest within 2 cm of this bone, or no point would follow the drawing hand. The
  // arrow joins only afterwards, so none of its points can be caught by this test.
  const vec3 string = rest[BOW_STRING][3];
  for (auto& p : bow.points)
    if (glm::distance(p.at, string) < 0.02f) p.skin = {BOW_STRING};
  return bow.Join(Stout(Arrow()).Place(rest[BOW_ARROW]).Bones({BOW_ARROW}));
}
}  // namespace

Mesh Quiver() {
  Mesh m = Lathe({{-0.32f, 0.045f, Bright(LEATHER, 0.8f)}, {0.18f, 0.062f, LEATHER}}, 6, START, 40);
  m.Join(Lathe({{0.13f, 0.066f, GOLD}, {0.19f, 0.068f, GOLD}}, 6, OPEN, 40));
  // A dark disc, 2 cm below the golden rim, closes the top and looks like the depth of the quiver.
  // The feathers start at 0.16, just under it.
  m.Join(Lathe({{0.17f, 0.060f, Rgb(0x2E1D16)}, {0.171f, 0, Rgb(0x2E1D16)}}, 6, OPEN));
  for (vec2 p : {vec2(0.02f, 0.02f), vec2(-0.025f, 0.01f), vec2(0.005f, -0.03f)}) {
    // This only picks a colour: the x values give about 20, -25 and 5, so the first bundle alone
    // is red.
    const int i = int(p.x * 1000);
    m.Join(Loft({{{{p.x - 0.018f, 0.16f, p.y}, {p.x, 0.16f, p.y + 0.018f}, {p.x + 0.018f, 0.16f, p.y}},
                  i > 10 ? RED : Rgb(0xF2EAD8)},
                 {{{p.x - 0.022f, 0.32f, p.y}, {p.x, 0.32f, p.y + 0.022f}, {p.x + 0.022f, 0.32f, p.y}},
                  i > 10 ? RED : Rgb(0xF2EAD8)}},
                BOTH, 10));
  }
  return m;
}

void MakeEquipment(Studio& studio) {
  std::vector<std::pair<std::string, Mesh>> all{{"sword", Sword()},
                                                {"dagger", Dagger()},
                                                {"axe", Axe()},
                                                {"mace", Mace()},
                                                {"sword_two_hand", GreatSword()},
                                                {"bow", Bow()},
                                                {"arrow", Arrow()},
                                                {"staff", Staff()},
                                                {"wand", Wand()},
                                                {"pickaxe", Pickaxe()},
                                                {"hatchet", Hatchet()},
                                                {"musket", Musket()},
                                                {"dawnbringer", Dawnbringer()},
                                                {"farsight", Farsight()},
                                                {"emberheart", Emberheart()},
                                                {"thunder_musket", ThunderMusket()}};
  // Widening comes before the quiver and the shields are added, so those two keep the size they
  // were built with.
  for (auto& [name, mesh] : all) mesh = Stout(mesh);
  all.emplace_back("quiver", Quiver());
  std::ranges::move(Shields(), std::back_inserter(all));
  std::vector<std::string> names;
  for (const auto& [name, mesh] : all) studio.Keep(name, mesh, {0.6f, 0.12f, false}), names.push_back(name);
  // These bows are built afresh, because BowInHand widens its mesh itself. Taken from the list
  // above they would be widened twice, to 1.3 * 1.3 = 1.69 in x. They are left out of names and so
  // don't appear on the sheet.
  for (const auto& [name, mesh] : {std::pair{"bow_in_hand", Bow()}, {"farsight_in_hand", Farsight()}}) {
    const Model bow{HumanoidSkeleton(), {{"bow", BowInHand(mesh)}}, {}};
    WriteGlb(bow, studio.Path("models/" + std::string(name) +
                              ".glb"));  // without checks: a resting arrow is too small for them
    studio.Show(name, bow);
  }
  studio.Sheet("equipment", names, 266, {1, 0.25f, 0.5f});
}
}  // namespace art
