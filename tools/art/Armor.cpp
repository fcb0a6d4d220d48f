// Sets of armour. The three great ones have a part for every place of the body, which takes that part's place; the
// `head` part takes the place of the hair.
#include "Armor.h"

#include <algorithm>
#include <iterator>

#include "Tailor.h"

namespace art {
namespace {
std::vector<Part> Cloth() {
  Body b = Man();
  const Dye violet{Rgb(0x6657B8), Rgb(0x463C86), Rgb(0x2E2750)};
  b.top = violet.color, b.forearm = b.shoes = violet.deep, b.trim = violet.trim, b.skin = Rgb(0xE9DDC4);
  // A felt hat with a wide brim, for whoever is on the road. It sits on the wearer's own hair.
  const Color felt = Rgb(0x9A7548), worn = Rgb(0x6E5030), shade = Rgb(0x4A3520);
  const auto hat = [&](float y, float x, float z, float r, Color c) {
    return Ring{Flat({x, y, z}, r, r * 1.05f, 8, 0.5f), c, {HEAD}};
  };
  Mesh head = Loft({hat(1.715f, 0, -0.02f, 0.150f, shade),
                    Above(hat(1.732f, 0, -0.02f, 0.285f, shade), felt),
                    Above(hat(1.748f, 0, -0.02f, 0.176f, felt), GOLD),
                    Above(hat(1.780f, 0, -0.02f, 0.168f, GOLD), worn),
                    hat(1.875f, 0, -0.02f, 0.138f, felt),
                    hat(1.905f, 0, -0.02f, 0.088f, felt),
                    {{{0, 1.886f, -0.02f}}, worn, {HEAD}}},
                   OPEN, 35);
  return {{"head", OnHead(head)},
          {"torso", TorsoOf(b).Join(WideSleeves(violet))},
          {"legs", Skirt(violet)},
          {"hands", HandsOf(b)},
          {"feet", FeetOf(b)}};
}

std::vector<Part> Leather() {
  Body b = Man();
  const Color green = Rgb(0x5F8045), dark = Rgb(0x3F5A34);
  b.top = RUST, b.forearm = RUST, b.trim = DARK_LEATHER, b.trousers = Rgb(0x6A5440), b.shoes = DARK_LEATHER,
  b.skin = Rgb(0x7A4C2E);
  Mesh torso = Undershirt(b);
  torso.Join(Jerkin(DARK_LEATHER, LEATHER));
  torso.Join(BothSides(ShoulderCap(0.102f, 1.20f, DARK_STEEL, DARK_LEATHER, STEEL)));
  torso.Join(Chunk({0, 0.99f, 0.132f}, {0.065f, 0.055f, 0.022f}, GOLD, 0.010f).Bones({HIPS, SPINE, 0.35f}));
  Mesh hands = HandsOf(b).Join(BothSides(Cuff(0.35f, 0.50f, 0.060f, LEATHER, DARK_LEATHER)));
  return {{"head", OnHead(Hood(green, dark).Join(Feather(RED, Rgb(0xF2EAD8))))},
          {"torso", torso},
          {"legs", LegsOf(b)},
          {"hands", hands},
          {"feet", FeetOf(b)}};
}

std::vector<Part> PlateArmor() {
  Body b = Man();
  b.top = Rgb(0x6B7686), b.forearm = Rgb(0x6B7686), b.trim = DARK_LEATHER, b.trousers = Rgb(0x5E6877), b.shoes = STEEL,
  b.skin = STEEL;
  Mesh torso = Undershirt(b);
  // The breast plate, with a golden edge; below it a red skirt of cloth.
  torso.Paint([&](vec3 p, Color c) { return p.y < 0.96f && std::abs(p.x) < 0.25f ? RED : c; });
  torso.Join(Loft({Above(Girdle(0.985f, 0.164f, 0.130f, GOLD, {HIPS, SPINE, 0.5f}), STEEL),
                   {Flat({0, 1.235f, 0.012f}, 0.216f, 0.166f, 8, 0.5f, 0.35f), BRIGHT, {UPPER_CHEST, SPINE, 0.2f}},
                   Above({Flat({0, 1.375f, -0.008f}, 0.152f, 0.114f, 8, 0.5f, 0.2f), STEEL, {UPPER_CHEST}}, GOLD),
                   {Flat({0, 1.415f, -0.010f}, 0.095f, 0.090f, 8, 0.5f, 0.2f), GOLD, {UPPER_CHEST}}},
                  OPEN, 40));
  torso.Join(BothSides(ShoulderCap(0.108f, 1.20f, DARK_STEEL, GOLD, BRIGHT)));
  Mesh legs = LegsOf(b);
  Uncover(legs, [](vec3 p) { return p.y < 0.45f; });
  legs.Join(BothSides(Loft({LegRing(0.13f, 0.110f, -0.012f, 0.062f, 0.068f, STEEL, {LOWER_LEG_L}),
                            Above(LegRing(0.43f, 0.106f, 0.010f, 0.078f, 0.086f, BRIGHT, {LOWER_LEG_L}), GOLD),
                            {{{0.106f, 0.53f, 0.075f}}, GOLD, {LOWER_LEG_L}}},
                           OPEN, 40)));
  Mesh hands = HandsOf(b).Join(BothSides(Cuff(0.33f, 0.50f, 0.066f, STEEL, GOLD)));
  // A red plume runs over the helmet.
  Mesh head = Helmet(DARK_STEEL, STEEL, GOLD, BRIGHT);
  head.Join(Box({0, 1.655f, 0.150f}, {0.024f, 0.10f, 0.018f}, GOLD));  // over the nose
  head.Join(Plate({{0.12f, 1.80f},
                   {0.04f, 1.93f},
                   {-0.10f, 1.96f},
                   {-0.22f, 1.86f},
                   {-0.25f, 1.70f},
                   {-0.17f, 1.72f},
                   {-0.12f, 1.80f},
                   {0, 1.835f}},
                  0.05f, RED, 0.5f, 0.012f)
                .Turn(-90, {0, 1, 0}));
  return {{"head", OnHead(head)}, {"torso", torso}, {"legs", legs}, {"hands", hands}, {"feet", FeetOf(b)}};
}

}  // namespace

std::vector<std::pair<std::string, std::vector<Part>>> ArmorSets() {
  std::vector<std::pair<std::string, std::vector<Part>>> sets{
      {"cloth", Cloth()}, {"leather", Leather()}, {"plate", PlateArmor()}};
  std::ranges::move(ClassClothes(), std::back_inserter(sets));
  return sets;
}

Model Dressed(const Model& figure, const std::vector<Part>& armor) {
  Model m = figure;
  m.clips.clear();
  for (const Part& part : armor)
    for (Part& p : m.parts)
      if (p.name == (part.name == "head" ? "hair" : part.name)) p.mesh = part.mesh;
  return m;
}
}  // namespace art
