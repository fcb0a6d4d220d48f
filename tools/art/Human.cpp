// The human body in its everyday clothes, one part for each place that armour can cover.
#include "Body.h"

#include <algorithm>

namespace art {
// Works on a copy, so the caller's mesh stays as it is. The mirrored half gets its bones through
// OtherSide, which leaves bones in the middle, such as HEAD, unchanged.
Mesh BothSides(const Mesh& left) { return Mesh(left).Join(Mirrored(left, OtherSide)); }

// A ring across the left arm, `along` metres from the shoulder joint. The elbow is at 0.26 and the
// wrist at 0.50. The cross product points inwards to the body, so `palm` is the size in that
// direction and `front` the size from front to back.
Ring ArmRing(float along, float palm, float front, Color color, Skin skin, int corners) {
  const vec3 d = ArmDirection();
  return {Oval(RestAt(UPPER_ARM_L) + d * along, glm::cross(d, vec3(0, 0, 1)) * palm, vec3(0, 0, front), corners, 0.5f),
          color, skin};
}
// Eight corners, from the left of the face round the back to the right, symmetrical about x = 0.
// Rings that are lofted together keep this order, and the hair line in HairOf is written out in
// the same one.
Ring HeadRing(float y, float face, float front, float side, float cheek, float ear, float nape, float back,
              Color color) {
  return {{{face, y, front},
           {side, y, cheek},
           {side, y, ear},
           {nape, y, back},
           {-nape, y, back},
           {-side, y, ear},
           {-side, y, cheek},
           {-face, y, front}},
          color,
          {HEAD}};
}
Ring LegRing(float y, float x, float z, float wide, float deep, Color color, Skin skin) {
  return {Flat({x, y, z}, wide, deep, 6, 0.5f), color, skin};
}
// Scales about the head bone. Head and hair both go through here, so the hair keeps fitting when
// b.head changes.
vec3 Grow(vec3 p, const Body& b) { return RestAt(HEAD) + (p - RestAt(HEAD)) * b.head; }

// Sets colours and leaves the proportions at the defaults of Body. The forearm gets the colour of
// the skin, which reads as a short sleeve in TorsoOf.
Body Man() {
  Body b;
  b.skin = b.forearm = Rgb(0xEDB488), b.hair = Rgb(0x7B4526), b.eyes = Rgb(0x33241F), b.brows = Rgb(0x5E3520);
  b.top = Rgb(0xE8D9B5), b.trim = Rgb(0x8A5A33), b.trousers = Rgb(0x6F7F5A), b.shoes = Rgb(0x6E4429);
  return b;
}
// Starts from Man, so whatever isn't set here, such as the colour of the eyes, is shared with him.
Body Woman() {
  Body b = Man();
  b.woman = true;
  b.shoulders = 0.87f, b.chest = 0.92f, b.waist = 0.84f, b.hips = 1.04f, b.limbs = 0.97f, b.hands = 1.08f,
  b.jaw = 0.86f;
  b.skin = b.forearm = Rgb(0xF2C19A), b.hair = Rgb(0xB5522B), b.brows = Rgb(0x8C3F22);
  b.top = Rgb(0xDCE3D0), b.trim = Rgb(0x7C4B3A), b.trousers = Rgb(0x59728A), b.shoes = Rgb(0x7A4A30);
  return b;
}

Mesh HeadOf(const Body& b) {
  const Color skin = b.skin, warm = Mix(b.skin, Rgb(0xD9825F), 0.22f);
  // Thin limbs make the neck thinner, but limbs above 1 don't make it thicker. The jaw narrows
  // just the two lowest rings of the face, so that the hair still fits above them.
  const float j = b.jaw, slim = std::min(b.limbs, 1.f);
  Mesh head = Loft({{Flat({0, 1.37f, -0.015f}, 0.050f * slim, 0.048f, 6, 0.5f), warm, {NECK}},
                    {Flat({0, 1.53f, -0.01f}, 0.058f * slim, 0.056f, 6, 0.5f), warm, {HEAD, NECK, 0.4f}}},
                   OPEN, 70);
  head.Join(Loft({HeadRing(1.500f, 0.036f * j, 0.100f, 0.066f * j, 0.045f, -0.03f, 0.045f, -0.062f, warm),
                  HeadRing(1.565f, 0.058f * j, 0.123f, 0.106f * j, 0.052f, -0.055f, 0.06f, -0.112f, skin),
                  HeadRing(1.665f, 0.072f, 0.120f, 0.126f, 0.052f, -0.065f, 0.07f, -0.135f, skin),
                  HeadRing(1.765f, 0.058f, 0.088f, 0.100f, 0.035f, -0.060f, 0.06f, -0.110f, skin)},
                 START, 70));
  // Nose: a small wedge.
  const int n = head.Add({0, 1.592f, 0.147f}, {HEAD}), l = head.Add({0.016f, 1.585f, 0.119f}, {HEAD}),
            r = head.Add({-0.016f, 1.585f, 0.119f}, {HEAD}), t = head.Add({0, 1.63f, 0.117f}, {HEAD});
  // Two sides in the colour of the skin, and the underside in the warmer one, which reads as
  // shade.
  head.Triangle(n, l, t, skin, 20), head.Triangle(n, t, r, skin, 20), head.Triangle(n, r, l, warm, 20);
  // The left ear, eye, brow and half of a smile; the right ones mirror them.
  Mesh side;
  // The ear has three faces; the side towards the head is left open, as it can't be seen.
  const int a = side.Add({0.116f, 1.59f, 0.018f}), c = side.Add({0.120f, 1.660f, 0.012f}),
            d = side.Add({0.150f, 1.650f, -0.028f}), e = side.Add({0.116f, 1.59f, -0.025f});
  side.Triangle(a, d, c, warm, 20), side.Triangle(a, e, d, warm, 20), side.Triangle(c, d, e, warm, 20);
  // Gives the depth of the face at a place, so that flat features follow its curve. It falls
  // slowly away from the height of the eyes, and steeply beyond x = 0.060. The outer end of a
  // man's brow, at 0.074 and 1.662, gets 0.1265 - 0.0019 - 0.0126 = 0.112.
  const auto face = [](float x, float y) {
    return vec3(x, y, 0.1265f - std::abs(y - 1.63f) * 0.06f - std::max(0.f, x - 0.060f) * 0.9f);
  };
  const float w = b.woman ? 0.0175f : 0.016f, h = b.woman ? 0.028f : 0.0245f;
  std::vector<int> eye;
  for (vec2 p :
       {vec2(-w, -h * 0.5f), vec2(0, -h), vec2(w, -h * 0.5f), vec2(w, h * 0.5f), vec2(0, h), vec2(-w, h * 0.5f)})
    eye.push_back(side.Add(face(0.047f + p.x, 1.626f + p.y)));
  // Six points around the eye, split into two quads along the line from point 0 to point 3.
  side.Quad(eye[0], eye[1], eye[2], eye[3], b.eyes), side.Quad(eye[0], eye[3], eye[4], eye[5], b.eyes);
  // Lifts the glint 2 mm off the eye, as two faces in the same plane would flicker.
  const vec3 before(0, 0, 0.002f);
  side.Triangle(side.Add(face(0.043f, 1.632f) + before), side.Add(face(0.058f, 1.632f) + before),
                side.Add(face(0.052f, 1.647f) + before), Rgb(0xFFFFFF));
  const float lift = b.woman ? 0.008f : 0.004f;
  side.Quad(side.Add(face(0.026f, 1.664f + lift)), side.Add(face(0.074f, 1.658f + lift)),
            side.Add(face(0.068f, 1.672f + lift)), side.Add(face(0.028f, 1.680f + lift)), b.brows);
  // Two of the corners lie at x = 0, where the mirrored half meets them and closes the mouth.
  side.Triangle(side.Add({0, 1.547f, 0.1235f}), side.Add({0.026f, 1.555f, 0.1225f}), side.Add({0, 1.553f, 0.1240f}),
                Mix(warm, Rgb(0x8A2F2A), 0.7f));
  // The features get their bone in one go here, which is why the calls of Add for them name none.
  // Growing comes last so that it takes in the mirrored half too.
  return head.Join(BothSides(side.Bones({HEAD}))).Bend([&](vec3 p) { return Grow(p, b); });
}

Mesh HairOf(const Body& b) {
  const Color low = Bright(b.hair, 0.82f), high = Bright(b.hair, 1.2f);
  // The lowest ring is the hair line: high over the face, low at the nape.
  const float nape = b.woman ? 1.50f : 1.535f;
  Mesh hair = Loft({{{{0.050f, 1.738f, 0.112f},
                      {0.122f, 1.685f, 0.068f},
                      {0.131f, 1.60f, -0.035f},
                      {0.075f, nape, -0.128f},
                      {-0.075f, nape, -0.128f},
                      {-0.131f, 1.60f, -0.035f},
                      {-0.122f, 1.685f, 0.068f},
                      {-0.050f, 1.738f, 0.112f}},
                     low},
                    HeadRing(1.755f, 0.066f, 0.134f, 0.134f, 0.062f, -0.080f, 0.082f, -0.168f, b.hair),
                    HeadRing(1.828f, 0.050f, 0.088f, 0.090f, 0.030f, -0.065f, 0.055f, -0.110f, high),
                    {{{0, 1.850f, -0.02f}}, high}},
                   OPEN, 25);
  Mesh inside = hair;  // seen from below, under the ears
  // The lining is copied before any locks or tail are joined, so it covers the inside of the cap
  // alone. It is flipped because faces are seen from one side.
  hair.Join(inside.Flip().Tint(Bright(b.hair, 0.6f)));
  // A lock is a triangle on the scalp drawn out to one point: the first three places are its root,
  // the fourth its tip.
  const auto lock = [&](vec3 a, vec3 c, vec3 d, vec3 tip, Color color) {
    hair.Join(Loft({{{a, c, d}, high}, {{tip}, color}}, OPEN, 25));
  };
  if (b.woman) {
    // A pony tail, and a fringe combed to one side.
    hair.Join(Tube({{{0, 1.74f, -0.13f}, 0.030f, b.hair},
                    {{0, 1.71f, -0.215f}, 0.058f, high},
                    {{0, 1.56f, -0.245f}, 0.050f, b.hair},
                    {{0, 1.38f, -0.19f}, 0, low}},
                   5, OPEN, 30));
    lock({0.075f, 1.79f, 0.085f}, {-0.01f, 1.81f, 0.08f}, {0.03f, 1.745f, 0.135f}, {0.122f, 1.655f, 0.098f}, b.hair);
    lock({0.02f, 1.81f, 0.08f}, {-0.085f, 1.79f, 0.085f}, {-0.04f, 1.745f, 0.135f}, {-0.128f, 1.63f, 0.090f}, b.hair);
  } else {
    // Tousled: three locks that point where they like.
    lock({0.090f, 1.775f, 0.085f}, {0.00f, 1.815f, 0.07f}, {0.02f, 1.745f, 0.125f}, {0.080f, 1.690f, 0.152f}, b.hair);
    lock({0.045f, 1.795f, 0.085f}, {-0.070f, 1.795f, 0.08f}, {-0.025f, 1.74f, 0.130f}, {-0.020f, 1.695f, 0.165f},
         b.hair);
    lock({-0.020f, 1.80f, 0.08f}, {-0.110f, 1.765f, 0.065f}, {-0.075f, 1.73f, 0.120f}, {-0.108f, 1.675f, 0.125f},
         b.hair);
    lock({0.05f, 1.83f, -0.04f}, {0.0f, 1.82f, -0.11f}, {-0.05f, 1.83f, -0.03f}, {0.01f, 1.885f, -0.105f}, high);
  }
  // The tail is bound to the head as well, so it turns stiffly with it.
  return hair.Bones({HEAD}).Bend([&](vec3 p) { return Grow(p, b); });
}

Mesh TorsoOf(const Body& b) {
  const Color shade = Bright(b.top, 0.88f);
  const auto ring = [&](float y, float w, float d, float z, Color c, Skin skin) {
    return Ring{Flat({0, y, z}, w, d, 8, 0.5f, 0.35f), c, skin};
  };
  // `above` gives the faces after a ring another colour than those before it. The belt is the
  // strip from 0.955 to 1.005: the hem is shade below and trim above, the belt ring trim below and
  // top above, so neither edge blurs.
  Ring belt = ring(1.005f, 0.146f * b.waist, 0.112f * b.waist, 0, b.trim, {HIPS, SPINE, 0.35f});
  belt.above = b.top;
  Ring hem = ring(0.955f, 0.154f * b.waist, 0.118f * b.waist, 0, shade, {HIPS});
  hem.above = b.trim;
  const float s = b.shoulders;
  Mesh torso = Loft({ring(0.800f, 0.200f * b.hips, 0.160f * b.hips, 0, shade, {HIPS}), hem, belt,
                     ring(1.225f, 0.194f * b.chest, 0.136f * (b.woman ? 1.05f : 1.f), b.woman ? 0.018f : 0.006f, b.top,
                          {UPPER_CHEST, SPINE, 0.2f}),
                     ring(1.375f, 0.158f * s, 0.098f, -0.010f, b.top, {UPPER_CHEST}),
                     ring(1.440f, 0.070f, 0.064f, -0.015f, b.top, {UPPER_CHEST, NECK, 0.4f})},
                    START, 50);
  // The lowest ring lies at 0.800 and the next at 0.955, so the limit of 0.85 picks the bottom cap
  // here and the lowest ring's points in the next loop. Moving either ring across it would change
  // both.
  for (auto& face : torso.faces)  // the faces under the hem are seen when the figure sits or lies
    if (std::ranges::all_of(face.point, [&](int p) { return torso.points[p].at.y < 0.85f; }))
      face.color.fill(Bright(b.trousers, 0.6f));
  for (auto& p : torso.points)  // the hem moves partly with the legs
    if (p.at.y < 0.85f) p.skin = {HIPS, p.at.x > 0 ? UPPER_LEG_L : UPPER_LEG_R, 0.4f};
  // Limbs change the thickness of the arm but not its length, which has to fit the bones.
  const float l = b.limbs;
  // The sleeve ends at this ring: cloth before it, and the colour of the forearm after it. The
  // equal share of both bones lets the elbow bend softly.
  Ring elbow = ArmRing(0.255f, 0.056f * l, 0.060f * l, b.top, {UPPER_ARM_L, LOWER_ARM_L, 0.5f});
  elbow.above = b.forearm;
  // The sleeve begins inside the chest, so that no gap opens however the arm turns.
  Ring root{Oval({0.09f * s, 1.32f, -0.01f}, {0, -0.055f * l, 0}, {0, 0, 0.055f * l}, 6, 0.5f),
            b.top,
            {UPPER_CHEST, SHOULDER_L, 0.5f}};
  const Mesh arm = Loft({root, ArmRing(0.000f, 0.058f * l, 0.064f * l, b.top, {UPPER_ARM_L, SHOULDER_L, 0.5f}),
                         ArmRing(0.075f, 0.070f * l, 0.076f * l, Bright(b.top, 1.04f), {UPPER_ARM_L}), elbow,
                         ArmRing(0.505f, 0.036f * l, 0.040f * l, b.forearm, {LOWER_ARM_L, HAND_L, 0.3f})},
                        OPEN, 60);
  return torso.Join(BothSides(arm));
}

Mesh LegsOf(const Body& b) {
  const float l = b.limbs, h = b.hips;
  const Color c = b.trousers, dark = Bright(c, 0.88f);
  // The legs begin at 0.170, inside the shaft of the shoes that reaches 0.215, and end at 0.850,
  // under the hem of the torso at 0.800. These overlaps hide the open ends when the joints bend.
  return BothSides(Loft({LegRing(0.170f, 0.110f, -0.015f, 0.052f * l, 0.056f * l, dark, {LOWER_LEG_L}),
                         LegRing(0.420f, 0.106f, 0.004f, 0.066f * l, 0.070f * l, c, {LOWER_LEG_L, UPPER_LEG_L, 0.2f}),
                         LegRing(0.540f, 0.103f, 0.010f, 0.073f * l, 0.078f * l, c, {UPPER_LEG_L, LOWER_LEG_L, 0.2f}),
                         LegRing(0.850f, 0.078f * h, 0.002f, 0.078f * h, 0.098f * h, c, {HIPS, UPPER_LEG_L, 0.5f})},
                        OPEN, 60));
}

Mesh HandsOf(const Body& b) {
  const vec3 d = ArmDirection(), palm = glm::cross(d, vec3(0, 0, 1)), front(0, 0, 1), wrist = RestAt(HAND_L);
  // All distances are multiplied by this from the wrist outwards, so a larger hand stays joined to
  // the arm. The first ring starts 0.025 before the wrist, inside the forearm.
  const float s = b.hands;
  const auto ring = [&](float along, float in, float thick, float wide) {
    return Ring{
        Oval(wrist + (d * along + palm * in) * s, palm * (thick * s), front * (wide * s), 4, 0.5f), b.skin, {HAND_L}};
  };
  // A loose fist: whatever the hand holds goes through it.
  Mesh hand =
      Loft({ring(-0.025f, 0, 0.052f, 0.052f), ring(0.045f, 0, 0.060f, 0.078f), ring(0.108f, 0.018f, 0.058f, 0.066f)},
           BOTH, 35);
  Mesh thumb = Loft(
      {{Oval(wrist + (d * 0.015f + palm * 0.016f + front * 0.040f) * s, palm * (0.024f * s), front * (0.024f * s), 3),
        b.skin,
        {HAND_L}},
       {{wrist + (d * 0.095f + palm * 0.038f + front * 0.058f) * s}, b.skin, {HAND_L}}},
      OPEN, 35);
  return BothSides(hand.Join(thumb));
}

Mesh FeetOf(const Body& b) {
  // Feet follow the limbs by 60 percent: limbs of 0.97 give 0.982.
  const float l = 0.4f + b.limbs * 0.6f;
  const vec3 ankle = RestAt(FOOT_L);
  // Six corners, toes in front and heel behind, to match the six of the shaft. The place across
  // the ground comes from the ankle, but y is a height in the model, with the sole at 0.
  const auto ring = [&](float y, float w, float heel, float toe, Color c, Skin skin) {
    const float z = ankle.z, x = ankle.x;
    return Ring{{{x + 0.55f * w, y, z + toe},
                 {x + w, y, z + toe * 0.45f},
                 {x + w * 0.75f, y, z - heel},
                 {x - w * 0.75f, y, z - heel},
                 {x - w, y, z + toe * 0.45f},
                 {x - 0.55f * w, y, z + toe}},
                c,
                skin};
  };
  const Color sole = Bright(b.shoes, 0.7f);
  const auto shaft = [&](float y, float w, Skin skin) {
    return Ring{Flat({ankle.x, y, ankle.z}, w * l, w * l * 1.08f, 6, 0.5f), b.shoes, skin};
  };
  return BothSides(Loft({ring(0, 0.064f * l, 0.078f, 0.200f * l, sole, {FOOT_L}),
                         ring(0.070f, 0.058f * l, 0.074f, 0.155f * l, b.shoes, {FOOT_L}),
                         shaft(0.125f, 0.062f, {FOOT_L, LOWER_LEG_L, 0.4f}), shaft(0.215f, 0.072f, {LOWER_LEG_L})},
                        START, 40));
}

// The parts are kept apart under their own names, so that one can be exchanged without the others.
// The list of clips is left empty.
Model HumanModel(const Body& b) {
  Model m{HumanoidSkeleton(),
          {{"head", HeadOf(b)},
           {"hair", HairOf(b)},
           {"torso", TorsoOf(b)},
           {"legs", LegsOf(b)},
           {"hands", HandsOf(b)},
           {"feet", FeetOf(b)}},
          {}};
  return m;
}
}  // namespace art
