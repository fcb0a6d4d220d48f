// The clothes of each class, for levels 1, 7 and 14. A class keeps its shape and its colours, so that it is told from
// behind, from afar and by colour-blind players: warriors have broad shoulders, rangers a cloak, mages a long robe.
#include <algorithm>
#include <cmath>

#include "Armor.h"
#include "Tailor.h"

namespace art {
namespace {
// ---------------------------------------------------------------- warriors: red, with pads on the shoulders
std::vector<Part> Tunic() {
  Body b = Man();
  const Color linen = Rgb(0xF0E4C8);
  b.top = RED, b.forearm = linen, b.trim = DARK_LEATHER;
  Mesh torso = TorsoOf(b);
  // One corner on an arm bone is enough to turn a whole face to linen. The test is a range, so it
  // needs the arm bones to stand together in the bone list, from UPPER_ARM_L to HAND_R. The
  // shoulder caps are joined afterwards and so keep their leather.
  for (auto& face : torso.faces)
    for (int p : face.point)
      if (const int bone = torso.points[p].skin.bone; bone >= UPPER_ARM_L && bone <= HAND_R)
        face.color = {linen, linen, linen};
  torso.Join(BothSides(ShoulderCap(0.085f, 1.18f, DARK_LEATHER, DARK_LEATHER, LEATHER)));
  return {{"torso", torso}};
}

// An iron cap with the horns of a cow.
std::vector<Part> HornedHelmet() {
  const Color horn = Rgb(0xEFE3C6), tip = Rgb(0x6B5138);
  Mesh head = Helmet(DARK_STEEL, Rgb(0x98A2B0), LEATHER, STEEL);
  head.Join(BothSides(Tube({{{0.125f, 1.735f, 0}, 0.036f, Bright(horn, 0.85f)},
                            {{0.205f, 1.765f, 0.005f}, 0.030f, horn},
                            {{0.250f, 1.840f, 0.015f}, 0.019f, horn},
                            {{0.240f, 1.925f, 0.030f}, 0, tip}},
                           5, OPEN, 50)));
  return {{"head", OnHead(head)}};
}

// ---------------------------------------------------------------- rangers: green, with a cloak
struct Hem {
  // One level of a cape: its front edges lie at x = wide and -wide, z = front, and its middle at z
  // = back, which is negative because the wearer's back is towards negative z.
  float y, wide, back, front;
  Color color;
  Skin skin;
  float tail = 0;  // how much lower its middle hangs
};
// Hangs from the shoulders, open in front.
Mesh Cape(const std::vector<Hem>& hems, Color lining) {
  // Every level gives seven points, from one front edge round the back to the other, so point p of
  // the mesh sits in column p % 7. The callers list the levels from the bottom up.
  std::vector<Ring> rings;
  for (const Hem& h : hems)
    rings.push_back({{{h.wide, h.y, h.front},
                      {h.wide * 0.95f, h.y, h.back * 0.7f},
                      {h.wide * 0.4f, h.y - h.tail * 0.5f, h.back},
                      {0, h.y - h.tail, h.back},
                      {-h.wide * 0.4f, h.y - h.tail * 0.5f, h.back},
                      {-h.wide * 0.95f, h.y, h.back * 0.7f},
                      {-h.wide, h.y, h.front}},
                     h.color,
                     h.skin});
  Mesh cape = Loft(rings, OPEN, 50);
  // Loft closes each ring and so also spans the open front, between the last and the first point.
  // Only faces there have all their corners in columns 0 and 6; the cloth beside them touches
  // column 1 or 5 and stays. Another number of points per level needs other remainders here.
  std::erase_if(cape.faces, [](const Mesh::Face& f) {
    return std::ranges::all_of(f.point, [](int p) { return p % 7 == 0 || p % 7 == 6; });
  });
  // The lining is taken from the cape after the front is cut; made earlier, it would close the
  // front again.
  return cape.Join(Lining(cape, lining));
}
// On the back, its mouth behind the right shoulder.
Mesh CarriedQuiver() { return Quiver().Turn(30, {0, 0, 1}).Move({-0.05f, 1.27f, -0.27f}).Bones({UPPER_CHEST}); }

std::vector<Part> Cloak() {
  Body b = Man();
  const Color green = Rgb(0x4E8A3C), dark = Rgb(0x35602F), shirt = Rgb(0x8FAE5C);
  b.top = shirt, b.forearm = shirt, b.trim = DARK_LEATHER;
  return {{"torso", TorsoOf(b).Join(Cape({{0.58f, 0.285f, -0.290f, -0.10f, dark, {HIPS}},
                                          {1.00f, 0.235f, -0.205f, -0.06f, green, {HIPS, SPINE, 0.5f}},
                                          {1.30f, 0.225f, -0.150f, 0.02f, green, {UPPER_CHEST}},
                                          {1.42f, 0.115f, -0.100f, 0.06f, Bright(green, 1.15f), {UPPER_CHEST}}},
                                         dark))}};
}

// Two layers, cut like leaves, and a quiver.
std::vector<Part> LeafCloak() {
  Body b = Man();
  const Color green = Rgb(0x4C7A38), dark = Rgb(0x2F5230), leaf = Rgb(0x86A94A);
  b.top = Rgb(0x9CA25A), b.forearm = b.top, b.trim = DARK_LEATHER;
  Mesh torso = TorsoOf(b);
  torso.Join(Cape({{0.62f, 0.290f, -0.290f, -0.10f, dark, {HIPS}, 0.16f},
                   {1.00f, 0.240f, -0.210f, -0.06f, green, {HIPS, SPINE, 0.5f}},
                   {1.30f, 0.225f, -0.150f, 0.02f, green, {UPPER_CHEST}},
                   {1.42f, 0.115f, -0.100f, 0.06f, green, {UPPER_CHEST}}},
                  dark));
  // The upper layer must stay outside the lower one at every height. At 1.16 the lower cape is
  // about 0.232 wide and 0.178 deep at the back, against 0.270 and 0.235 here; at the collar the
  // gap shrinks to 0.005.
  torso.Join(Cape({{1.16f, 0.270f, -0.235f, -0.04f, Bright(leaf, 0.8f), {UPPER_CHEST}, 0.14f},
                   {1.32f, 0.240f, -0.165f, 0.03f, leaf, {UPPER_CHEST}},
                   {1.44f, 0.120f, -0.105f, 0.07f, Bright(leaf, 1.15f), {UPPER_CHEST}}},
                  dark));
  return {{"torso", torso.Join(CarriedQuiver())}};
}

// A collar of fur, two tails with a golden edge, and a quiver.
std::vector<Part> FurCloak() {
  Body b = Man();
  const Color pine = Rgb(0x23663F), dark = Rgb(0x173F2C), fur = Rgb(0xEDE3CE);
  b.top = Rgb(0x3E5A3A), b.forearm = Rgb(0x3E5A3A), b.trim = GOLD;
  Mesh torso = Undershirt(b).Join(Jerkin(GOLD, DARK_LEATHER));
  const auto hem = [](float y, float tail, Color color) {
    return Hem{y, 0.315f, -0.305f, -0.11f, color, {HIPS}, tail};
  };
  // A negative tail lifts the middle instead of lowering it: the sides hang at 0.56, the points
  // next to the middle at 0.66 and the middle at 0.76, which leaves one tail on either side.
  Hem edge = hem(0.56f, -0.20f, GOLD);
  // The golden edge ends in two levels only 0.001 apart, one gold and one pine, so the colours
  // change in a sharp line rather than fading up the cloak. All three lower levels share one tail,
  // so the edge is equally high all along.
  torso.Join(Cape({edge,
                   hem(0.60f, -0.20f, GOLD),
                   hem(0.601f, -0.20f, pine),
                   {1.00f, 0.250f, -0.215f, -0.06f, pine, {HIPS, SPINE, 0.5f}},
                   {1.30f, 0.230f, -0.155f, 0.02f, pine, {UPPER_CHEST}},
                   {1.42f, 0.115f, -0.100f, 0.06f, pine, {UPPER_CHEST}}},
                  dark));
  const auto ruff = [&](float y, float wide, float deep, Color color) {
    return Ring{Flat({0, y, -0.02f}, wide, deep, 10, 0.5f), color, {UPPER_CHEST}};
  };
  torso.Join(Loft({ruff(1.325f, 0.215f, 0.150f, Bright(fur, 0.8f)), ruff(1.370f, 0.262f, 0.190f, fur),
                   ruff(1.435f, 0.215f, 0.160f, fur), ruff(1.455f, 0.085f, 0.085f, Bright(fur, 0.85f))},
                  OPEN, 20)
                 .Jitter(0.012f, 3));
  return {{"torso", torso.Join(CarriedQuiver())}, {"head", OnHead(Hood(pine, dark).Join(Feather(GOLD, fur)))}};
}

// ---------------------------------------------------------------- mages: violet, with a robe down to the ankles
Mesh Gown(const Dye& dye, float sleeves = 1, float hem = 1) {
  Body b = Man();
  b.top = dye.color, b.forearm = dye.deep, b.trim = dye.trim;
  Mesh shirt = TorsoOf(b).Join(WideSleeves(dye, sleeves));
  // A face from the belt down to the lower edge has one or two low corners and goes, since the
  // skirt takes its place. A face with three low corners closes the bottom and stays. Only faces
  // are erased, not points, so the indices in the other faces still hold.
  std::erase_if(shirt.faces, [&](const Mesh::Face& f) {  // below the belt only the faces that close it are kept
    const auto low = std::ranges::count_if(
        f.point, [&](int p) { return shirt.points[p].skin.bone == HIPS && shirt.points[p].at.y < 0.9f; });
    return low == 1 || low == 2;
  });
  // Draws what is left near the axis in by 12 percent, so (0.15, 0.80, 0.10) becomes (0.132, 0.80,
  // 0.088). Points farther out than 0.22 keep their place. This has to come before the skirt is
  // joined, or the skirt would shrink too.
  shirt.Bend([](vec3 p) { return p.y < 0.81f && std::abs(p.x) < 0.22f ? p * vec3(0.88f, 1, 0.88f) : p; });
  return shirt.Join(Skirt(dye, hem));
}
std::vector<Part> Robe() { return {{"torso", Gown({Rgb(0x6657B8), Rgb(0x463C86), Rgb(0x2E2750)})}}; }

// Its tip leans back. It sits on the wearer's own hair.
Mesh PointedHat(Color felt, Color band, float tall) {
  const Color deep = Bright(felt, 0.7f);
  const auto ring = [&](float y, float z, float r, Color c) {
    return Ring{Flat({0, y, -0.02f + z}, r, r * 1.05f, 8, 0.5f), c, {HEAD}};
  };
  // Brim and band have fixed heights, and tall stretches only the cone above 1.795: with 0.27 its
  // rings lie at about 1.89 and 2.00 and its tip at 2.065. The last ring is a single point, which
  // closes the cone.
  return Loft({ring(1.715f, 0, 0.150f, Bright(deep, 0.7f)),
               Above(ring(1.728f, 0, 0.310f, deep), felt),
               Above(ring(1.750f, 0, 0.174f, felt), band),
               Above(ring(1.795f, 0, 0.158f, band), felt),
               ring(1.795f + tall * 0.35f, -0.005f, 0.110f, felt),
               ring(1.795f + tall * 0.75f, -0.045f, 0.055f, felt),
               {{{0, 1.795f + tall, -0.150f}}, Bright(felt, 1.2f), {HEAD}}},
              OPEN, 35);
}

// With a book on its back.
std::vector<Part> ScholarRobe() {
  const Dye plum{Rgb(0x8A4BA6), Rgb(0x5E2F7A), Rgb(0x35204A), Rgb(0xA9C96A)};
  const Color cover = Rgb(0x2F6F6A), paper = Rgb(0xF3E3BC);
  // The paper is as wide as the cover but shifted by 0.012, so it shows along one side only, and
  // being lower and thinner it stays inside the cover elsewhere.
  Mesh book = Box({0, 0, 0}, {0.25f, 0.32f, 0.075f}, cover).Join(Box({0.012f, 0, 0}, {0.25f, 0.28f, 0.045f}, paper));
  book.Join(Box({0, 0, -0.04f}, {0.10f, 0.10f, 0.012f}, GOLD).Turn(45, {0, 0, 1}));
  return {{"torso", Gown(plum).Join(book.Turn(12, {0, 0, 1}).Move({0, 1.20f, -0.20f}).Bones({UPPER_CHEST}))},
          {"head", OnHead(PointedHat(plum.deep, plum.trim, 0.27f))}};
}

// Midnight blue, with a white cape and stars that shine.
std::vector<Part> StarRobe() {
  const Dye night{Rgb(0x4A3FB4), Rgb(0x2B2575), Rgb(0x1B1848)};
  const Color white = Rgb(0xF4EFE4), light = Rgb(0xBFF2FF, 0);
  // Eight points at alternating distances make four rays: a size of 0.075 puts the tips at 0.075
  // and the notches at 0.0285. The single points before and behind the flat ring close it on both
  // sides.
  const auto star = [&](float size) {
    Ring rays{{}, light};
    for (int i = 0; i < 8; i++) {
      const float a = float(i) * PI / 4, r = i % 2 ? size * 0.38f : size;
      rays.at.push_back({std::sin(a) * r, -std::cos(a) * r, 0});
    }
    return Loft({{{{0, 0, -0.012f}}, light}, rays, {{{0, 0, 0.012f}}, light}}, OPEN, 5);
  };
  Mesh torso = Gown(night, 1.3f, 1.14f);
  torso.Join(Cape({{1.13f, 0.215f, -0.225f, -0.06f, GOLD, {UPPER_CHEST}, 0.12f},
                   {1.165f, 0.215f, -0.220f, -0.06f, GOLD, {UPPER_CHEST}, 0.12f},
                   {1.166f, 0.215f, -0.220f, -0.06f, white, {UPPER_CHEST}, 0.12f},
                   {1.32f, 0.205f, -0.165f, 0.00f, white, {UPPER_CHEST}},
                   {1.45f, 0.125f, -0.110f, 0.075f, white, {UPPER_CHEST}}},
                  night.lining));
  // The star floats just behind the cloth: at this height the middle of the cape lies near z
  // -0.18, and the star, 0.012 deep to each side, sits at -0.215.
  torso.Join(star(0.075f).Move({0, 1.24f, -0.215f}).Bones({UPPER_CHEST}));
  return {{"torso", torso},
          {"head", OnHead(PointedHat(night.deep, GOLD, 0.36f).Join(star(0.05f).Move({0, 1.80f, 0.16f})))}};
}
}  // namespace

std::vector<std::pair<std::string, std::vector<Part>>> ClassClothes() {
  return {{"tunic", Tunic()},
          {"cloak", Cloak()},
          {"robe", Robe()},
          {"horned_helmet", HornedHelmet()},
          {"leaf_cloak", LeafCloak()},
          {"scholar_robe", ScholarRobe()},
          {"fur_cloak", FurCloak()},
          {"star_robe", StarRobe()}};
}
}  // namespace art
