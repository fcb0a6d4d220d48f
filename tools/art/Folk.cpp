// Heroes of the hills, and those whom heroes meet: traders, villagers, goblins and the restless dead. All move as
// people do.
#include "Folk.h"

#include <algorithm>
#include <cmath>

namespace art {
namespace {
const Color GOLD = Rgb(0xE2B04A), LEATHER = Rgb(0x8A5A36), DARK_LEATHER = Rgb(0x54382A), BONE = Rgb(0xE9E0C6),
            OLD_BONE = Rgb(0xBFB08C), DARK = Rgb(0x2A2024), RUST = Rgb(0x9A6B4C);

vec3 Face(float x, float y) { return {x, y, 0.1275f - std::abs(y - 1.63f) * 0.06f - std::max(0.f, x - 0.060f) * 0.9f}; }

// A beard and a moustache, for the face of that body.
Mesh BeardOf(const Body& b) {
  Mesh whole;
  Mesh beard = Loft({{{{0.070f, 1.565f, 0.118f},
                       {0.112f, 1.600f, 0.050f},
                       {0.085f, 1.50f, 0.030f},
                       {-0.085f, 1.50f, 0.030f},
                       {-0.112f, 1.600f, 0.050f},
                       {-0.070f, 1.565f, 0.118f}},
                      b.hair},
                     {{{0, 1.415f, 0.135f}}, Bright(b.hair, 1.25f)}},
                    OPEN, 30);
  beard.Flip();
  for (float s : {1.f, -1.f}) {
    Mesh half = Loft({{{{0, 1.575f, 0.126f}, {0.002f, 1.558f, 0.142f}, {0, 1.588f, 0.142f}}, Bright(b.hair, 1.2f)},
                      {{{0.062f, 1.553f, 0.126f}}, b.hair}},
                     OPEN, 30);
    whole.Join(s > 0 ? half : Mirrored(half));
  }
  return whole.Join(beard).Bones({HEAD}).Bend([&](vec3 p) { return Grow(p, b); });
}

// The people of the windy hills: tanned by the sun, which bleached their hair. Men have beards, women two braids.
Body OfTheHills(Body b) {
  b.skin = b.forearm = Rgb(0xCB8C5E), b.hair = Rgb(0xE2AE45), b.brows = Rgb(0xA5762A);
  return b;
}
Model HillMan() {
  const Body b = OfTheHills(Man());
  Model m = HumanModel(b);
  m.parts[0].mesh.Join(BeardOf(b));
  return m;
}
Model HillWoman() {
  Body b = OfTheHills(Woman());
  Model m = HumanModel(b);
  b.woman = false;  // no pony tail
  const Mesh braid = Tube({{{0.105f, 1.62f, -0.09f}, 0.030f, b.hair},
                           {{0.150f, 1.52f, -0.10f}, 0.040f, Bright(b.hair, 1.1f)},
                           {{0.150f, 1.38f, -0.10f}, 0.034f, b.hair},
                           {{0.145f, 1.33f, -0.10f}, 0.022f, Rgb(0xC2463A)},
                           {{0.140f, 1.25f, -0.09f}, 0, b.hair}},
                          5, OPEN, 30)
                         .Bones({HEAD})
                         .Bend([&](vec3 p) { return Grow(p, b); });
  m.parts[1].mesh = HairOf(b).Join(braid).Join(Mirrored(braid));
  return m;
}

// A stout man with a beard, a feathered cap and a pack on his back.
Model Merchant() {
  Body b = Man();
  b.waist = 1.30f, b.chest = 1.05f, b.hips = 1.10f, b.limbs = 1.08f, b.hair = Rgb(0x9A8270), b.brows = Rgb(0x7A6456);
  b.top = Rgb(0xB8493A), b.forearm = b.top, b.trousers = Rgb(0x4F4A63), b.trim = DARK_LEATHER, b.shoes = Rgb(0x5A3B2A);
  Model m = HumanModel(b);
  Mesh &hair = m.parts[1].mesh, &torso = m.parts[2].mesh;
  hair.Join(BeardOf(b));
  const auto cap = [&](float y, float x, float r, Color c) {
    return Ring{Flat({x, y, -0.02f}, r, r * 1.1f, 8, 0.5f), c, {HEAD}};
  };
  Mesh hat = Loft({cap(1.745f, 0, 0.142f, Rgb(0x31566B)), cap(1.785f, 0.02f, 0.195f, Rgb(0x3F7590)),
                   cap(1.835f, 0.03f, 0.120f, Rgb(0x5A9AB5))},
                  BOTH, 35);
  hat.Join(Loft({{{{-0.12f, 1.78f, 0.06f}, {-0.15f, 1.78f, 0.02f}, {-0.11f, 1.80f, 0.02f}}, Rgb(0xF4E6B8)},
                 {{{-0.21f, 1.97f, -0.10f}}, Rgb(0xFFF8E0)}},
                OPEN, 20));
  hair.Join(hat.Bones({HEAD}).Bend([&](vec3 p) { return Grow(p, b); }));
  // An apron of leather in front, the pack behind.
  torso.Join(Loft({{{{0.10f, 0.72f, 0.185f}, {0.10f, 0.72f, 0.165f}, {-0.10f, 0.72f, 0.165f}, {-0.10f, 0.72f, 0.185f}},
                    DARK_LEATHER,
                    {HIPS}},
                   {{{0.13f, 0.99f, 0.160f}, {0.13f, 0.99f, 0.12f}, {-0.13f, 0.99f, 0.12f}, {-0.13f, 0.99f, 0.160f}},
                    LEATHER,
                    {HIPS, SPINE, 0.35f}},
                   {{{0.10f, 1.27f, 0.158f}, {0.10f, 1.27f, 0.12f}, {-0.10f, 1.27f, 0.12f}, {-0.10f, 1.27f, 0.158f}},
                    LEATHER,
                    {UPPER_CHEST}}},
                  BOTH, 30));
  torso.Join(Chunk({0, 1.18f, -0.245f}, {0.34f, 0.40f, 0.20f}, LEATHER, 0.04f).Bones({UPPER_CHEST}));
  torso.Join(
      Tube({{{-0.25f, 1.43f, -0.25f}, 0.062f, Rgb(0x6F8F5A)}, {{0.25f, 1.43f, -0.25f}, 0.062f, Rgb(0x87A86B)}}, 6)
          .Bones({UPPER_CHEST}));
  return m;
}

Model Villager() {
  Body b = Woman();
  b.hair = Rgb(0xD9A441), b.brows = Rgb(0xA97A2C), b.top = Rgb(0xF0E6D0), b.trim = Rgb(0x5C7F4F),
  b.trousers = Rgb(0x5C7F4F), b.shoes = Rgb(0x6E4429);
  Model m = HumanModel(b);
  // A long dress with an apron.
  const Color dress = Rgb(0x6F9660), deep = Rgb(0x55784B), apron = Rgb(0xF3EAD6);
  Mesh skirt = Loft({{Flat({0, 0.27f, 0}, 0.235f, 0.215f, 8, 0.5f, 0.3f), deep},
                     {Flat({0, 0.64f, 0}, 0.212f, 0.185f, 8, 0.5f, 0.3f), dress},
                     {Flat({0, 1.00f, 0}, 0.132f, 0.104f, 8, 0.5f, 0.3f), dress, {HIPS, SPINE, 0.3f}}},
                    OPEN, 50);
  for (auto& p : skirt.points) {
    const bool left = p.at.x > 0;
    if (p.at.y < 0.4f) p.skin = {left ? UPPER_LEG_L : UPPER_LEG_R, left ? LOWER_LEG_L : LOWER_LEG_R, 0.45f};
    else if (p.at.y < 0.7f) p.skin = {left ? UPPER_LEG_L : UPPER_LEG_R, HIPS, 0.35f};
  }
  // The front face, between the two foremost corners, is the apron.
  for (auto& f : skirt.faces) {
    int front = 0;
    for (int p : f.point) front += p % 8 == 0 || p % 8 == 7;
    if (front == 3) f.color = {apron, apron, apron};
  }
  Mesh inside = skirt;
  inside.Flip();
  m.parts[3].mesh = skirt.Join(inside.Paint([=](vec3, Color) { return Bright(deep, 0.5f); }));
  // The blouse has no hem of its own.
  std::erase_if(m.parts[2].mesh.faces, [&](const Mesh::Face& f) {
    for (int p : f.point)
      if (m.parts[2].mesh.points[p].at.y < 0.9f && std::abs(m.parts[2].mesh.points[p].at.x) < 0.3f) return true;
    return false;
  });
  return m;
}

// Small, green and sly: the head of a big one on the body of a boy.
Model Goblin() {
  constexpr float SIZE = 0.72f;
  Body b = Man();
  b.skin = b.forearm = Rgb(0x86B84C), b.top = Rgb(0x7C5236), b.trim = DARK_LEATHER, b.trousers = Rgb(0x5C4636),
  b.shoes = Rgb(0x6F9C40), b.eyes = Rgb(0x3A1A12);
  b.head = 1.5f, b.limbs = 0.92f, b.hands = 1.35f, b.shoulders = 0.95f, b.waist = 1.12f, b.jaw = 1.1f;
  const Color skin = b.skin, dark = Bright(skin, 0.72f), eye = Rgb(0xFFD84A, 0.5f);
  Mesh head = Loft({{Flat({0, 1.37f, -0.015f}, 0.060f, 0.06f, 6, 0.5f), dark, {NECK}},
                    {Flat({0, 1.54f, -0.01f}, 0.060f, 0.056f, 6, 0.5f), dark, {HEAD, NECK, 0.4f}}},
                   OPEN, 70);
  Mesh skull = Loft({HeadRing(1.495f, 0.030f, 0.120f, 0.055f, 0.045f, -0.03f, 0.045f, -0.062f, dark),
                     HeadRing(1.560f, 0.066f, 0.125f, 0.118f, 0.052f, -0.055f, 0.06f, -0.105f, skin),
                     HeadRing(1.640f, 0.070f, 0.112f, 0.128f, 0.052f, -0.065f, 0.07f, -0.125f, skin),
                     HeadRing(1.715f, 0.055f, 0.070f, 0.085f, 0.035f, -0.060f, 0.05f, -0.095f, Bright(skin, 1.1f))},
                    BOTH, 50);
  skull.Join(
      Loft({{{{0.022f, 1.600f, 0.110f}, {0, 1.575f, 0.115f}, {-0.022f, 1.600f, 0.110f}, {0, 1.635f, 0.110f}}, skin},
            {{{0, 1.555f, 0.225f}}, Rgb(0xA9C95A)}},
           OPEN, 30));  // a nose to be proud of
  for (auto& f : skull.faces)
    if (f.point[0] >= 32) std::swap(f.point[1], f.point[2]);
  Mesh side = Loft({{{{0.110f, 1.665f, 0.02f}, {0.112f, 1.62f, -0.045f}, {0.112f, 1.58f, 0.015f}}, skin},
                    {{{0.315f, 1.735f, -0.07f}}, Rgb(0xC98F5A)}},
                   OPEN, 30);  // ear
  side.Flip();
  const auto at = [&](float x, float y, float out) { return side.Add(Face(x, y) + vec3(0, 0, out - 0.006f)); };
  side.Quad(at(0.024f, 1.622f, 0), at(0.050f, 1.608f, 0), at(0.078f, 1.632f, 0.002f), at(0.048f, 1.648f, 0), eye),
      side.Quad(at(0.040f, 1.615f, 0.003f), at(0.052f, 1.615f, 0.003f), at(0.052f, 1.638f, 0.003f),
                at(0.040f, 1.638f, 0.003f), b.eyes);
  side.Quad(at(0.018f, 1.636f, 0.004f), at(0.084f, 1.650f, 0.005f), at(0.080f, 1.668f, 0.002f),
            at(0.018f, 1.654f, 0.004f), dark);
  side.Quad(side.Add({0, 1.532f, 0.1245f}), side.Add({0.052f, 1.547f, 0.1245f}), side.Add({0.056f, 1.554f, 0.1250f}),
            side.Add({0, 1.541f, 0.1255f}), DARK);
  side.Triangle(side.Add({0.026f, 1.541f, 0.127f}), side.Add({0.044f, 1.546f, 0.127f}),
                side.Add({0.036f, 1.568f, 0.130f}), BONE);
  head.Join(skull.Join(side).Join(Mirrored(side)).Bones({HEAD})).Bend([&](vec3 p) {
    return p.y < 1.48f ? p : Grow(p, b) + vec3(0, -0.03f, 0.05f);
  });
  Mesh hair = Loft({{{{0.03f, 1.70f, 0.02f}, {0.0f, 1.70f, -0.05f}, {-0.03f, 1.70f, 0.02f}}, DARK},
                    {{{0, 1.83f, -0.07f}}, Rgb(0x7A3B2E)}},
                   OPEN, 20)
                  .Bones({HEAD});
  hair.Bend([&](vec3 p) { return Grow(p, b) + vec3(0, -0.03f, 0.05f); });
  Model m{HumanoidSkeleton(),
          {{"head", head},
           {"hair", hair},
           {"torso", TorsoOf(b)},
           {"legs", LegsOf(b)},
           {"hands", HandsOf(b)},
           {"feet", FeetOf(b)}},
          {}};
  // One shoulder is armoured with whatever was found.
  m.parts[2].mesh.Join(
      Loft({{Oval(RestAt(UPPER_ARM_R) + vec3(-0.02f, 0.01f, 0), {0, 0, 0.10f}, {-0.10f, 0.02f, 0}, 5), RUST},
            {{RestAt(UPPER_ARM_R) + vec3(-0.05f, 0.12f, 0)}, Bright(RUST, 1.3f)}},
           OPEN, 20)
          .Bones({UPPER_ARM_R, SHOULDER_R, 0.4f}));
  for (auto& face : m.parts[3].mesh.faces)  // short trousers
    if (std::all_of(face.point.begin(), face.point.end(), [&](int p) { return m.parts[3].mesh.points[p].at.y < 0.5f; }))
      face.color = {skin, skin, skin};
  m.skeleton[ROOT].scale = SIZE;
  for (Part& part : m.parts) part.mesh.Scale(vec3(SIZE));
  return m;
}

Model Skeleton_() {
  const auto limb = [](vec3 from, vec3 to, float r, Skin skin) {
    // Thick at both ends, as bones are.
    return Tube({{from, r * 1.5f, BONE},
                 {glm::mix(from, to, 0.2f), r, OLD_BONE},
                 {glm::mix(from, to, 0.8f), r, OLD_BONE},
                 {to, r * 1.5f, BONE}},
                4, BOTH, 40)
        .Bones(skin);
  };
  const Body b = Man();
  Mesh skull = Loft({HeadRing(1.505f, 0.034f, 0.108f, 0.060f, 0.050f, 0.01f, 0.040f, -0.01f, OLD_BONE),
                     HeadRing(1.560f, 0.052f, 0.118f, 0.078f, 0.050f, -0.01f, 0.055f, -0.07f, BONE),
                     HeadRing(1.595f, 0.060f, 0.118f, 0.106f, 0.052f, -0.06f, 0.06f, -0.11f, BONE),
                     HeadRing(1.680f, 0.070f, 0.118f, 0.124f, 0.052f, -0.065f, 0.07f, -0.135f, BONE),
                     HeadRing(1.775f, 0.055f, 0.080f, 0.095f, 0.035f, -0.060f, 0.06f, -0.105f, Bright(BONE, 1.05f)),
                     {{{0, 1.83f, -0.012f}}, Bright(BONE, 1.1f)}},
                    BOTH, 45);
  Mesh side;
  const auto at = [&](float x, float y, float out = 0) { return side.Add(Face(x, y) + vec3(0, 0, out)); };
  const int e[6] = {at(0.022f, 1.625f), at(0.044f, 1.600f), at(0.072f, 1.612f),
                    at(0.076f, 1.642f), at(0.050f, 1.662f), at(0.024f, 1.650f)};
  side.Quad(e[0], e[1], e[2], e[3], DARK), side.Quad(e[0], e[3], e[4], e[5], DARK);
  const Color glow = Rgb(0x7FE8FF, 0);
  side.Quad(at(0.040f, 1.622f, 0.003f), at(0.056f, 1.622f, 0.003f), at(0.056f, 1.640f, 0.003f),
            at(0.040f, 1.640f, 0.003f), glow);
  side.Triangle(at(0.002f, 1.578f), at(0.014f, 1.578f), at(0.004f, 1.604f), DARK);
  for (float x : {0.006f, 0.026f})
    side.Quad(side.Add({x, 1.532f, 0.120f}), side.Add({x + 0.006f, 1.532f, 0.120f}),
              side.Add({x + 0.006f, 1.556f, 0.122f}), side.Add({x, 1.556f, 0.122f}), DARK);
  Mesh head = Mesh(skull).Join(side).Join(Mirrored(side)).Bones({HEAD}).Bend([&](vec3 p) { return Grow(p, b); });
  // What is left of a helmet.
  Mesh hat = Loft({HeadRing(1.700f, 0.078f, 0.128f, 0.134f, 0.060f, -0.075f, 0.078f, -0.148f, RUST),
                   HeadRing(1.800f, 0.055f, 0.085f, 0.095f, 0.035f, -0.060f, 0.06f, -0.110f, Bright(RUST, 1.25f)),
                   {{{0, 1.90f, -0.01f}}, Bright(RUST, 1.4f), {HEAD}}},
                  OPEN, 25)
                 .Bend([&](vec3 p) { return Grow(p, b); });

  // The chest: ribs are rings that stand out from the dark between them.
  std::vector<Ring> ribs;
  const float heights[] = {1.10f, 1.14f, 1.19f, 1.23f, 1.28f, 1.32f, 1.37f};
  for (int i = 0; i < 7; i++) {
    const float w = (i % 2 ? 0.136f : 0.158f) - 0.02f * std::abs(float(i) - 3) / 3;
    ribs.push_back({Flat({0, heights[i], -0.005f}, w, w * 0.70f, 8, 0.5f, 0.2f), i % 2 ? DARK : BONE, {UPPER_CHEST}});
  }
  Mesh torso = Loft(ribs, BOTH, 60);
  torso.Join(limb({0, 0.92f, -0.02f}, {0, 1.14f, -0.02f}, 0.030f, {SPINE}))
      .Join(limb({0, 1.36f, -0.015f}, {0, 1.52f, -0.01f}, 0.026f, {NECK}));
  torso.Join(limb({-0.17f, 1.385f, 0}, {0.17f, 1.385f, 0}, 0.024f, {UPPER_CHEST}));
  torso.Join(BothSides(limb(RestAt(UPPER_ARM_L), RestAt(LOWER_ARM_L), 0.024f, {UPPER_ARM_L})
                           .Join(limb(RestAt(LOWER_ARM_L), RestAt(HAND_L), 0.022f, {LOWER_ARM_L}))));
  // Hip bone and a torn cloth.
  Mesh legs = Loft({{Flat({0, 0.86f, 0}, 0.085f, 0.070f, 8, 0.5f), OLD_BONE, {HIPS}},
                    {Flat({0, 0.97f, 0}, 0.140f, 0.095f, 8, 0.5f), BONE, {HIPS}}},
                   BOTH, 30);
  Mesh cloth;
  const Color red = Rgb(0x8C3B38);
  for (float s : {1.f, -1.f}) {
    const int a = cloth.Add({-0.09f, 0.95f, 0.105f * s}, {HIPS}), c = cloth.Add({0.09f, 0.95f, 0.105f * s}, {HIPS}),
              d = cloth.Add({0.075f, 0.62f, 0.135f * s}, {HIPS, UPPER_LEG_L, 0.5f}),
              f = cloth.Add({0, 0.70f, 0.135f * s}, {HIPS}),
              g = cloth.Add({-0.08f, 0.56f, 0.135f * s}, {HIPS, UPPER_LEG_R, 0.5f});
    for (auto t : {std::array{a, f, c}, std::array{a, g, f}, std::array{f, d, c}})
      cloth.Triangle(t[0], t[1], t[2], red, 10), cloth.Triangle(t[0], t[2], t[1], Bright(red, 0.7f), 10);
  }
  legs.Join(cloth).Join(BothSides(limb(RestAt(UPPER_LEG_L), RestAt(LOWER_LEG_L), 0.030f, {UPPER_LEG_L})
                                      .Join(limb(RestAt(LOWER_LEG_L), RestAt(FOOT_L), 0.027f, {LOWER_LEG_L}))));
  Body bare = b;
  bare.skin = BONE, bare.shoes = OLD_BONE, bare.hands = 1.0f, bare.limbs = 0.75f;
  Mesh feet = FeetOf(bare);
  std::erase_if(feet.faces, [&](const Mesh::Face& f) {
    for (int p : f.point)
      if (feet.points[p].at.y > 0.15f) return true;
    return false;
  });
  return {HumanoidSkeleton(),
          {{"head", head}, {"hair", hat}, {"torso", torso}, {"legs", legs}, {"hands", HandsOf(bare)}, {"feet", feet}},
          {}};
}
}  // namespace

std::vector<std::pair<std::string, Model>> Folk() {
  const auto hands = [](const Body& body) { return Model{HumanoidSkeleton(), OwnHands(body), {}}; };
  return {{"own_hands", hands(Man())},  {"own_hands_hillfolk", hands(OfTheHills(Man()))},
          {"hillfolk_male", HillMan()}, {"hillfolk_female", HillWoman()},
          {"merchant", Merchant()},     {"villager", Villager()},
          {"goblin", Goblin()},         {"skeleton", Skeleton_()}};
}
}  // namespace art
