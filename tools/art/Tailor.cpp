/*
 * Cuts clothes and headgear as meshes. A piece is lofted from a stack of rings that carry points,
 * a colour and the bones they follow; small helpers make or recolour rings, others work on a
 * finished mesh: they drop faces, add an inner side or bind it to the head. Nothing is kept
 * between calls: pieces are returned by value, and only the helpers that remove faces change the
 * caller's mesh in place. Faces must be cut before a lining is made, because the lining copies
 * whatever faces are there at that moment.
 */
#include "Tailor.h"

#include <algorithm>

namespace art {
// Works on its own copy, so the caller's ring keeps its colours.
Ring Above(Ring ring, Color above) {
  ring.above = above;
  return ring;
}
// The inner side of the same surface.
Mesh Lining(Mesh mesh, Color color) {
  mesh.Flip();
  // The painter ignores place and former colour, so trims and shades of the outer side do not
  // carry over to the inner one.
  return mesh.Paint([=](vec3, Color) { return color; });
}
Ring Girdle(float y, float width, float depth, Color color, Skin skin) {
  return {Flat({0, y, 0}, width, depth, 8, 0.5f, 0.3f), color, skin};
}

// A cap over the left shoulder: rings around the arm that grow towards the neck.
Mesh ShoulderCap(float size, float flare, Color low, Color rim, Color high) {
  // up is square to the arm: for d = (1, 0, 0) the cross product is (0, -1, 0), and its negative
  // points straight up. An arm along z would give a zero vector here.
  const vec3 d = ArmDirection(), up = -glm::cross(d, vec3(0, 0, 1)), at = RestAt(UPPER_ARM_L);
  // A ring spans the arm's direction and z, so the rings are stacked along up: lift is the height
  // in that stack, along slides the ring down the arm.
  const auto ring = [&](float along, float lift, float r, Color c) {
    return Ring{Oval(at + d * along + up * lift, glm::cross(up, vec3(0, 0, 1)) * r, vec3(0, 0, r * 1.05f), 6, 0.5f),
                c,
                {UPPER_ARM_L, SHOULDER_L, 0.4f}};
  };
  // With size 0.1 and flare 1.2 the radii run 0.12, 0.118, 0.066 and then a single point, while
  // lift climbs from -0.030 to 0.088.
  return Loft({ring(0.035f, -0.030f, size * flare, low),
               Above(ring(0.030f, 0.005f, size * flare * 0.98f, rim), high),
               ring(0.020f, 0.062f, size * 0.66f, high),
               {{at + d * 0.012f + up * 0.088f}, Bright(high, 1.1f), {UPPER_ARM_L, SHOULDER_L, 0.4f}}},
              START, 40);
}
// For wide 0.05 the first radius falls from 0.0575 to 0.0425. It hangs on the lower arm alone, so
// it stays stiff when the elbow bends.
Mesh Cuff(float from, float to, float wide, Color color, Color rim) {
  return Loft({Above(ArmRing(from, wide * 1.15f, wide * 1.2f, rim, {LOWER_ARM_L}), color),
               ArmRing(to, wide * 0.85f, wide * 0.9f, color, {LOWER_ARM_L})},
              START, 40);
}

// A face goes only if all three corners are covered, so faces across the edge of the plate stay
// and leave no gap there. The points are kept, which leaves the indices of the other faces valid.
void Uncover(Mesh& mesh, const std::function<bool(vec3)>& covered) {
  std::erase_if(mesh.faces, [&](const Mesh::Face& f) {
    return covered(mesh.points[f.point[0]].at) && covered(mesh.points[f.point[1]].at) &&
           covered(mesh.points[f.point[2]].at);
  });
}
Mesh Undershirt(const Body& body) {
  Mesh torso = TorsoOf(body);
  // The half width is 0.19 up to y 1.23 and shrinks to 0.1495 at 1.38. Depth is not tested, so
  // front and back both go. The heights lie within those of Jerkin, 0.965 to 1.385; widen one only
  // with the other.
  Uncover(torso, [](vec3 p) {
    return p.y > 1.0f && p.y < 1.38f && std::abs(p.x) < 0.9f * (0.2f - 0.3f * std::max(0.f, p.y - 1.23f)) + 0.01f;
  });
  return torso;
}

// Above on the second ring ends the hem at a sharp line at 1.02. The bones pass from hips over
// spine to chest, so the piece bends with the back.
Mesh Jerkin(Color hem, Color leather) {
  return Loft({Girdle(0.965f, 0.166f, 0.130f, hem, {HIPS}),
               Above(Girdle(1.02f, 0.160f, 0.126f, hem, {HIPS, SPINE, 0.35f}), leather),
               {Flat({0, 1.225f, 0.006f}, 0.208f, 0.152f, 8, 0.5f, 0.35f), leather, {UPPER_CHEST, SPINE, 0.2f}},
               {Flat({0, 1.385f, -0.010f}, 0.162f, 0.114f, 8, 0.5f, 0.2f), Bright(leather, 1.15f), {UPPER_CHEST}}},
              OPEN, 50);
}

Mesh WideSleeves(const Dye& dye, float width) {
  // width scales all three rings, the one near the elbow as well as those at the hand.
  const auto ring = [&](float along, float palm, float front, Color color, Skin skin) {
    return ArmRing(along, palm * width, front * width, color, skin);
  };
  const Mesh sleeve = Loft({ring(0.22f, 0.058f, 0.062f, dye.color, {LOWER_ARM_L, UPPER_ARM_L, 0.4f}),
                            Above(ring(0.435f, 0.082f, 0.105f, dye.color, {LOWER_ARM_L}), dye.trim),
                            ring(0.465f, 0.086f, 0.112f, dye.trim, {LOWER_ARM_L})},
                           OPEN, 60);
  // Sleeve and lining are joined first, so that BothSides treats them as one.
  return BothSides(Mesh(sleeve).Join(Lining(sleeve, dye.lining)));
}

// It covers the knees in every run. Each half follows its own leg: the heel pushes its back, and its front hangs from
// the knee.
Mesh Skirt(const Dye& dye, float width) {
  // Four corners lie on either side of the middle and none at x = 0, so the sign of x tells later
  // which leg a corner belongs to.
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
  Mesh skirt = Loft({Above(ring(0.24f, 0.250f, 0.245f, dye.trim), dye.trim),
                     Above(ring(0.28f, 0.245f, 0.240f, dye.trim), dye.deep), ring(0.52f, 0.225f, 0.215f, dye.color),
                     ring(0.72f, 0.200f, 0.180f, dye.color), ring(0.98f, 0.142f, 0.122f, dye.color)},
                    OPEN, 50);
  skirt.Bend([=](vec3 p) {
    // 0.74 is the height from hem to waist, 0.98 - 0.24. The factor is 1 at the waist and width at
    // the hem: for width 1.2 it is about 1.124 at y 0.52.
    const float wider = 1 + (width - 1) * (0.98f - p.y) / 0.74f;
    return p * vec3(wider, 1, wider);
  });
  for (auto& p : skirt.points) {
    // Relies on the lower leg's bone coming directly after the upper one on both sides.
    const int upper = p.at.x > 0 ? UPPER_LEG_L : UPPER_LEG_R, lower = upper + 1;
    // The limits fall between the rings: 0.24 and 0.28 take this case, 0.52 the next, 0.72 the
    // last, and 0.98 stays with the hips.
    if (p.at.y < 0.4f) p.skin = {upper, lower, p.at.z < 0 ? 0.85f : 0.4f};
    else if (p.at.y < 0.6f) p.skin = {upper, lower, 0.15f};
    else if (p.at.y < 0.8f) p.skin = {upper, HIPS, 0.3f};
  }
  // The lining is made after the bones are set, so both layers move alike and neither pokes
  // through the other.
  return Mesh(skirt).Join(Lining(skirt, dye.lining));
}

// Leaves out the lower two faces before the eyes and the mouth, of rings with eight corners.
static void OpenFace(Mesh& head) {
  // Counts on points lying ring by ring from the lowest. Corners 0 and 7 of a ring are the front
  // ones, and indices below 16 are the first two rings: 0, 7, 15 is removed, while 8, 15, 16 stays
  // because 16 is in the third.
  std::erase_if(head.faces, [](const Mesh::Face& f) {
    int face = 0, low = 0;
    for (int p : f.point) face += p % 8 == 0 || p % 8 == 7, low += p < 16;
    return face == 3 && low == 3;
  });
}
// Keep eight corners to a ring, beginning and ending at the front, or OpenFace cuts elsewhere.
Mesh Hood(Color color, Color dark) {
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
                     color,
                     {HEAD}},
                    {{{0.055f, 1.775f, 0.142f},
                      {0.118f, 1.79f, 0.055f},
                      {0.115f, 1.80f, -0.07f},
                      {0.055f, 1.80f, -0.170f},
                      {-0.055f, 1.80f, -0.170f},
                      {-0.115f, 1.80f, -0.07f},
                      {-0.118f, 1.79f, 0.055f},
                      {-0.055f, 1.775f, 0.142f}},
                     color,
                     {HEAD}},
                    {{{0, 1.865f, -0.05f}}, Bright(color, 1.25f), {HEAD}}},
                   OPEN, 30);
  // Must come before the lining, which would otherwise close the opening from within.
  OpenFace(head);
  head.Join(Lining(head, Bright(dark, 0.6f)));
  // The point behind is joined after the lining and gets none. Its rings name no bone, hence Bones
  // at the end.
  return head.Join(Loft({{{{0.06f, 1.82f, -0.12f}, {0, 1.72f, -0.19f}, {-0.06f, 1.82f, -0.12f}}, color},
                         {{{0, 1.74f, -0.30f}}, dark}},
                        OPEN, 30)
                       .Bones({HEAD}));
}
// The second and third ring bound a rim 0.03 high, from 1.695 to 1.725 at the front. The top ring
// is no single point, so the loft has to close it with END.
Mesh Helmet(Color low, Color shell, Color rim, Color highest) {
  Mesh head = Loft({{{{0.082f, 1.515f, 0.105f},
                      {0.132f, 1.52f, 0.050f},
                      {0.148f, 1.54f, -0.06f},
                      {0.080f, 1.50f, -0.150f},
                      {-0.080f, 1.50f, -0.150f},
                      {-0.148f, 1.54f, -0.06f},
                      {-0.132f, 1.52f, 0.050f},
                      {-0.082f, 1.515f, 0.105f}},
                     low,
                     {HEAD}},
                    Above({{{0.086f, 1.695f, 0.142f},
                            {0.148f, 1.69f, 0.065f},
                            {0.156f, 1.69f, -0.07f},
                            {0.085f, 1.69f, -0.170f},
                            {-0.085f, 1.69f, -0.170f},
                            {-0.156f, 1.69f, -0.07f},
                            {-0.148f, 1.69f, 0.065f},
                            {-0.086f, 1.695f, 0.142f}},
                           shell,
                           {HEAD}},
                          rim),
                    Above({{{0.082f, 1.725f, 0.140f},
                            {0.146f, 1.72f, 0.065f},
                            {0.153f, 1.72f, -0.07f},
                            {0.083f, 1.72f, -0.167f},
                            {-0.083f, 1.72f, -0.167f},
                            {-0.153f, 1.72f, -0.07f},
                            {-0.146f, 1.72f, 0.065f},
                            {-0.082f, 1.725f, 0.140f}},
                           rim,
                           {HEAD}},
                          shell),
                    {{{0.050f, 1.83f, 0.085f},
                      {0.090f, 1.83f, 0.035f},
                      {0.092f, 1.83f, -0.055f},
                      {0.050f, 1.83f, -0.110f},
                      {-0.050f, 1.83f, -0.110f},
                      {-0.092f, 1.83f, -0.055f},
                      {-0.090f, 1.83f, 0.035f},
                      {-0.050f, 1.83f, 0.085f}},
                     highest,
                     {HEAD}}},
                   END, 40);
  OpenFace(head);
  return head.Join(Lining(head, Bright(low, 0.5f)));
}
Mesh Feather(Color quill, Color vane) {
  const vec3 out(0.012f, 0, 0);
  // Two corners in front and two behind, 0.024 apart in x, give the flat vane its thickness.
  const auto ring = [&](vec3 front, vec3 back, Color color) {
    return Ring{{front - out, front + out, back + out, back - out}, color, {HEAD}};
  };
  return Loft({ring({0.135f, 1.715f, 0.045f}, {0.135f, 1.70f, 0.020f}, quill),
               Above(ring({0.165f, 1.790f, 0.015f}, {0.160f, 1.765f, -0.015f}, quill), vane),
               ring({0.190f, 1.910f, -0.010f}, {0.180f, 1.830f, -0.100f}, vane),
               ring({0.195f, 1.980f, -0.110f}, {0.185f, 1.900f, -0.185f}, vane),
               {{{0.185f, 1.985f, -0.235f}}, vane, {HEAD}}},
              START, 20);
}
// Join hood and feather before this call: both are drawn for the small head and must grow together
// to keep their fit.
Mesh OnHead(Mesh mesh) {
  return mesh.Bones({HEAD}).Bend([](vec3 p) { return Grow(p, Man()); });
}
}  // namespace art
