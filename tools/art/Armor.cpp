// Sets of armour. The three great ones have a part for every place of the body, which takes that part's place; the
// `head` part takes the place of the hair.
#include "Armor.h"

#include <algorithm>

namespace art {
namespace {
const Color GOLD = Rgb(0xE2B04A), STEEL = Rgb(0xB9C5D3), BRIGHT = Rgb(0xE3EAF2), DARK_STEEL = Rgb(0x7C8899),
            LEATHER = Rgb(0x9A6238), DARK_LEATHER = Rgb(0x63402A);

Ring Above(Ring ring, Color above) {
  ring.above = above;
  return ring;
}
// The inner side of the same surface.
Mesh Lining(Mesh mesh, Color color) {
  mesh.Flip();
  return mesh.Paint([=](vec3, Color) { return color; });
}
Ring Girdle(float y, float width, float depth, Color color, Skin skin) {
  return {Flat({0, y, 0}, width, depth, 8, 0.5f, 0.3f), color, skin};
}

// A cap over the left shoulder: rings around the arm that grow towards the neck.
Mesh ShoulderCap(float size, float flare, Color low, Color rim, Color high) {
  const vec3 d = ArmDirection(), up = -glm::cross(d, vec3(0, 0, 1)), at = RestAt(UPPER_ARM_L);
  const auto ring = [&](float along, float lift, float r, Color c) {
    return Ring{Oval(at + d * along + up * lift, glm::cross(up, vec3(0, 0, 1)) * r, vec3(0, 0, r * 1.05f), 6, 0.5f),
                c,
                {UPPER_ARM_L, SHOULDER_L, 0.4f}};
  };
  return Loft({ring(0.035f, -0.030f, size * flare, low),
               Above(ring(0.030f, 0.005f, size * flare * 0.98f, rim), high),
               ring(0.020f, 0.062f, size * 0.66f, high),
               {{at + d * 0.012f + up * 0.088f}, Bright(high, 1.1f), {UPPER_ARM_L, SHOULDER_L, 0.4f}}},
              START, 40);
}
Mesh Cuff(float from, float to, float wide, Color color, Color rim) {
  return Loft({Above(ArmRing(from, wide * 1.15f, wide * 1.2f, rim, {LOWER_ARM_L}), color),
               ArmRing(to, wide * 0.85f, wide * 0.9f, color, {LOWER_ARM_L})},
              START, 40);
}

// Removes the faces that the armour's plates cover.
void Uncover(Mesh& mesh, const std::function<bool(vec3)>& covered) {
  std::erase_if(mesh.faces, [&](const Mesh::Face& f) {
    return covered(mesh.points[f.point[0]].at) && covered(mesh.points[f.point[1]].at) &&
           covered(mesh.points[f.point[2]].at);
  });
}
bool UnderBreastPlate(vec3 p) {
  return p.y > 1.0f && p.y < 1.38f && std::abs(p.x) < 0.9f * (0.2f - 0.3f * std::max(0.f, p.y - 1.23f)) + 0.01f;
}

// A skirt down to the ankles that covers the knees in every run. Each half follows its own leg: the heel pushes its
// back, and its front hangs from the knee.
Mesh Skirt(Color high, Color low, Color rim) {
  const auto ring = [](float y, float wide, float deep, Color color) {
    constexpr float BETWEEN = 0.035f;  // the legs, where the halves meet
    return Ring{{{BETWEEN, y, deep},
                 {wide, y, deep * 0.55f},
                 {wide, y, -deep * 0.55f},
                 {BETWEEN, y, -deep},
                 {-BETWEEN, y, -deep},
                 {-wide, y, -deep * 0.55f},
                 {-wide, y, deep * 0.55f},
                 {-BETWEEN, y, deep}},
                color,
                {HIPS}};
  };
  Mesh skirt =
      Loft({Above(ring(0.24f, 0.250f, 0.245f, rim), rim), Above(ring(0.28f, 0.245f, 0.240f, rim), low),
            ring(0.52f, 0.225f, 0.215f, high), ring(0.72f, 0.200f, 0.180f, high), ring(0.98f, 0.142f, 0.122f, high)},
           OPEN, 50);
  for (auto& p : skirt.points) {
    const int upper = p.at.x > 0 ? UPPER_LEG_L : UPPER_LEG_R, lower = upper + 1;
    if (p.at.y < 0.4f) p.skin = {upper, lower, p.at.z < 0 ? 0.85f : 0.4f};
    else if (p.at.y < 0.6f) p.skin = {upper, lower, 0.15f};
    else if (p.at.y < 0.8f) p.skin = {upper, HIPS, 0.3f};
  }
  return skirt;
}

std::vector<Part> Cloth() {
  Body b = Man();
  const Color violet = Rgb(0x6657B8), deep = Rgb(0x463C86), lining = Rgb(0x2E2750);
  b.top = violet, b.forearm = deep, b.trim = GOLD, b.shoes = deep, b.skin = Rgb(0xE9DDC4);
  Mesh torso = TorsoOf(b);
  // Sleeves that widen towards the hand.
  Mesh bell = Loft({ArmRing(0.22f, 0.058f, 0.062f, violet, {LOWER_ARM_L, UPPER_ARM_L, 0.4f}),
                    Above(ArmRing(0.435f, 0.082f, 0.105f, violet, {LOWER_ARM_L}), GOLD),
                    ArmRing(0.465f, 0.086f, 0.112f, GOLD, {LOWER_ARM_L})},
                   OPEN, 60);
  torso.Join(BothSides(Mesh(bell).Join(Lining(bell, lining))));
  const Mesh skirt = Skirt(violet, deep, GOLD);
  Mesh legs = Mesh(skirt).Join(Lining(skirt, lining));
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
  head.Bend([&](vec3 p) { return Grow(p, b); });
  return {{"head", head}, {"torso", torso}, {"legs", legs}, {"hands", HandsOf(b)}, {"feet", FeetOf(b)}};
}

std::vector<Part> Leather() {
  Body b = Man();
  const Color green = Rgb(0x5F8045), dark = Rgb(0x3F5A34);
  b.top = green, b.forearm = green, b.trim = DARK_LEATHER, b.trousers = Rgb(0x6A5440), b.shoes = DARK_LEATHER,
  b.skin = Rgb(0x7A4C2E);
  Mesh torso = TorsoOf(b);
  Uncover(torso, UnderBreastPlate);
  // A jerkin over the shirt, shoulder caps, a belt with a buckle.
  torso.Join(Loft({Girdle(0.965f, 0.166f, 0.130f, DARK_LEATHER, {HIPS}),
                   Above(Girdle(1.02f, 0.160f, 0.126f, DARK_LEATHER, {HIPS, SPINE, 0.35f}), LEATHER),
                   {Flat({0, 1.225f, 0.006f}, 0.208f, 0.152f, 8, 0.5f, 0.35f), LEATHER, {UPPER_CHEST, SPINE, 0.2f}},
                   {Flat({0, 1.385f, -0.010f}, 0.162f, 0.114f, 8, 0.5f, 0.2f), Bright(LEATHER, 1.15f), {UPPER_CHEST}}},
                  OPEN, 50));
  torso.Join(BothSides(ShoulderCap(0.085f, 1.18f, DARK_LEATHER, DARK_LEATHER, LEATHER)));
  torso.Join(Chunk({0, 0.99f, 0.132f}, {0.065f, 0.055f, 0.022f}, GOLD, 0.010f).Bones({HIPS, SPINE, 0.35f}));
  Mesh legs = LegsOf(b);
  Mesh hands = HandsOf(b).Join(BothSides(Cuff(0.35f, 0.50f, 0.060f, LEATHER, DARK_LEATHER)));
  Mesh feet = FeetOf(b);
  // A hood with a point behind, open at the face.
  Mesh head = Loft({{{{0.088f, 1.545f, 0.095f},
                      {0.140f, 1.56f, 0.040f},
                      {0.150f, 1.54f, -0.06f},
                      {0.080f, 1.46f, -0.150f},
                      {-0.080f, 1.46f, -0.150f},
                      {-0.150f, 1.54f, -0.06f},
                      {-0.140f, 1.56f, 0.040f},
                      {-0.088f, 1.545f, 0.095f}},
                     dark,
                     {HEAD}},
                    {{{0.100f, 1.68f, 0.128f},
                      {0.152f, 1.67f, 0.060f},
                      {0.158f, 1.67f, -0.07f},
                      {0.085f, 1.66f, -0.185f},
                      {-0.085f, 1.66f, -0.185f},
                      {-0.158f, 1.67f, -0.07f},
                      {-0.152f, 1.67f, 0.060f},
                      {-0.100f, 1.68f, 0.128f}},
                     green,
                     {HEAD}},
                    {{{0.055f, 1.775f, 0.142f},
                      {0.118f, 1.79f, 0.055f},
                      {0.115f, 1.80f, -0.07f},
                      {0.055f, 1.80f, -0.170f},
                      {-0.055f, 1.80f, -0.170f},
                      {-0.115f, 1.80f, -0.07f},
                      {-0.118f, 1.79f, 0.055f},
                      {-0.055f, 1.775f, 0.142f}},
                     green,
                     {HEAD}},
                    {{{0, 1.865f, -0.05f}}, Bright(green, 1.25f), {HEAD}}},
                   OPEN, 30);
  // The opening: the lower two faces in front of the eyes and mouth are left out.
  std::erase_if(head.faces, [&](const Mesh::Face& f) {
    int face = 0, low = 0;
    for (int p : f.point) face += p % 8 == 0 || p % 8 == 7, low += p < 16;
    return face == 3 && low == 3;
  });
  head.Join(Lining(head, Bright(dark, 0.6f)));
  head.Join(Loft({{{{0.06f, 1.82f, -0.12f}, {0, 1.72f, -0.19f}, {-0.06f, 1.82f, -0.12f}}, green},
                  {{{0, 1.74f, -0.30f}}, dark}},
                 OPEN, 30)
                .Bones({HEAD}));
  head.Bend([&](vec3 p) { return Grow(p, b); });
  return {{"head", head}, {"torso", torso}, {"legs", legs}, {"hands", hands}, {"feet", feet}};
}

std::vector<Part> PlateArmor() {
  Body b = Man();
  const Color red = Rgb(0xC2463A);
  b.top = Rgb(0x6B7686), b.forearm = Rgb(0x6B7686), b.trim = DARK_LEATHER, b.trousers = Rgb(0x5E6877), b.shoes = STEEL,
  b.skin = STEEL;
  Mesh torso = TorsoOf(b);
  Uncover(torso, UnderBreastPlate);
  // The breast plate, with a golden edge; below it a red skirt of cloth.
  torso.Paint([&](vec3 p, Color c) { return p.y < 0.96f && std::abs(p.x) < 0.25f ? red : c; });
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
  // The helmet leaves the face free; a red plume runs over it.
  Mesh head = Loft({{{{0.082f, 1.515f, 0.105f},
                      {0.132f, 1.52f, 0.050f},
                      {0.148f, 1.54f, -0.06f},
                      {0.080f, 1.50f, -0.150f},
                      {-0.080f, 1.50f, -0.150f},
                      {-0.148f, 1.54f, -0.06f},
                      {-0.132f, 1.52f, 0.050f},
                      {-0.082f, 1.515f, 0.105f}},
                     DARK_STEEL,
                     {HEAD}},
                    Above({{{0.086f, 1.695f, 0.142f},
                            {0.148f, 1.69f, 0.065f},
                            {0.156f, 1.69f, -0.07f},
                            {0.085f, 1.69f, -0.170f},
                            {-0.085f, 1.69f, -0.170f},
                            {-0.156f, 1.69f, -0.07f},
                            {-0.148f, 1.69f, 0.065f},
                            {-0.086f, 1.695f, 0.142f}},
                           STEEL,
                           {HEAD}},
                          GOLD),
                    Above({{{0.082f, 1.725f, 0.140f},
                            {0.146f, 1.72f, 0.065f},
                            {0.153f, 1.72f, -0.07f},
                            {0.083f, 1.72f, -0.167f},
                            {-0.083f, 1.72f, -0.167f},
                            {-0.153f, 1.72f, -0.07f},
                            {-0.146f, 1.72f, 0.065f},
                            {-0.082f, 1.725f, 0.140f}},
                           GOLD,
                           {HEAD}},
                          STEEL),
                    {{{0.050f, 1.83f, 0.085f},
                      {0.090f, 1.83f, 0.035f},
                      {0.092f, 1.83f, -0.055f},
                      {0.050f, 1.83f, -0.110f},
                      {-0.050f, 1.83f, -0.110f},
                      {-0.092f, 1.83f, -0.055f},
                      {-0.090f, 1.83f, 0.035f},
                      {-0.050f, 1.83f, 0.085f}},
                     BRIGHT,
                     {HEAD}}},
                   END, 40);
  std::erase_if(head.faces, [&](const Mesh::Face& f) {
    int face = 0, low = 0;
    for (int p : f.point) face += p % 8 == 0 || p % 8 == 7, low += p < 16;
    return face == 3 && low == 3;
  });
  head.Join(Lining(head, Bright(DARK_STEEL, 0.5f)));
  head.Join(Box({0, 1.655f, 0.150f}, {0.024f, 0.10f, 0.018f}, GOLD));  // over the nose
  head.Join(Plate({{0.12f, 1.80f},
                   {0.04f, 1.93f},
                   {-0.10f, 1.96f},
                   {-0.22f, 1.86f},
                   {-0.25f, 1.70f},
                   {-0.17f, 1.72f},
                   {-0.12f, 1.80f},
                   {0, 1.835f}},
                  0.05f, red, 0.5f, 0.012f)
                .Turn(-90, {0, 1, 0}));
  head.Bones({HEAD}).Bend([&](vec3 p) { return Grow(p, b); });
  return {{"head", head}, {"torso", torso}, {"legs", legs}, {"hands", hands}, {"feet", FeetOf(b)}};
}

// ---- the first clothes of each class: easy to tell apart from behind, from afar, and for colour-blind players

// Red over a pale shirt, with pads on the shoulders.
std::vector<Part> Tunic() {
  Body b = Man();
  const Color red = Rgb(0xC2463A), linen = Rgb(0xF0E4C8);
  b.top = red, b.forearm = linen, b.trim = DARK_LEATHER;
  Mesh torso = TorsoOf(b);
  for (auto& face : torso.faces)
    for (int p : face.point)
      if (const int bone = torso.points[p].skin.bone; bone >= UPPER_ARM_L && bone <= HAND_R)
        face.color = {linen, linen, linen};
  torso.Join(BothSides(ShoulderCap(0.085f, 1.18f, DARK_LEATHER, DARK_LEATHER, LEATHER)));
  return {{"torso", torso}};
}

// Green, with a long cloak.
std::vector<Part> Cloak() {
  Body b = Man();
  const Color green = Rgb(0x4E8A3C), dark = Rgb(0x35602F), shirt = Rgb(0x8FAE5C);
  b.top = shirt, b.forearm = shirt, b.trim = DARK_LEATHER;
  const auto hem = [&](float y, float wide, float back, float front, Color color, Skin skin) {
    return Ring{{{wide, y, front},
                 {wide * 0.95f, y, back * 0.7f},
                 {wide * 0.4f, y, back},
                 {-wide * 0.4f, y, back},
                 {-wide * 0.95f, y, back * 0.7f},
                 {-wide, y, front}},
                color,
                skin};
  };
  Mesh cloak = Loft({hem(0.58f, 0.285f, -0.290f, -0.10f, dark, {HIPS}),
                     hem(1.00f, 0.235f, -0.205f, -0.06f, green, {HIPS, SPINE, 0.5f}),
                     hem(1.30f, 0.225f, -0.150f, 0.02f, green, {UPPER_CHEST}),
                     hem(1.42f, 0.115f, -0.100f, 0.06f, Bright(green, 1.15f), {UPPER_CHEST})},
                    OPEN, 50);
  std::erase_if(cloak.faces, [](const Mesh::Face& f) {  // open in front
    return std::all_of(f.point.begin(), f.point.end(), [](int p) { return p % 6 == 0 || p % 6 == 5; });
  });
  cloak.Join(Lining(cloak, dark));
  return {{"torso", TorsoOf(b).Join(cloak)}};
}

// A robe down to the ankles.
std::vector<Part> Robe() {
  std::vector<Part> cloth = Cloth();
  Mesh &shirt = cloth[1].mesh, &skirt = cloth[2].mesh;
  std::erase_if(shirt.faces, [&](const Mesh::Face& f) {  // below the belt only the faces that close it are kept
    const auto low = std::ranges::count_if(
        f.point, [&](int p) { return shirt.points[p].skin.bone == HIPS && shirt.points[p].at.y < 0.9f; });
    return low == 1 || low == 2;
  });
  shirt.Bend([](vec3 p) { return p.y < 0.81f && std::abs(p.x) < 0.22f ? p * vec3(0.88f, 1, 0.88f) : p; });
  return {{"torso", shirt.Join(skirt)}};
}
}  // namespace

std::vector<std::pair<std::string, std::vector<Part>>> ArmorSets() {
  return {{"cloth", Cloth()}, {"leather", Leather()}, {"plate", PlateArmor()},
          {"tunic", Tunic()}, {"cloak", Cloak()},     {"robe", Robe()}};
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
