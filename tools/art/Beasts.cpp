// Beasts of the woods and fields.
#include "Creatures.h"
#include "Quadruped.h"
#include "Studio.h"

namespace art {
namespace {
// Builds the wolf, the boar and the horse out of code, then stores them in the studio together
// with the creatures whose builders live elsewhere. A builder first fills a Plan with joints and
// gaits, then sweeps cross-sections into a body, joins details modelled on one side and mirrored,
// and at last derives skeleton and clips from that same Plan. Mesh and skeleton therefore agree
// only as long as the coordinates in a builder are changed together with its Plan. MakeBeasts
// keeps the models first and draws strips and a sheet from them afterwards.
const Color DARK = Rgb(0x2A2024), BONE = Rgb(0xF1E8D0), LEATHER = Rgb(0x8A5A36), GOLD = Rgb(0xE2B04A);

// Works on a copy, so the argument stays as it was. Give it a shape that lies wholly on one side:
// one that crosses x = 0 would overlap its own reflection.
Mesh Both(const Mesh& left) { return Mesh(left).Join(Mirrored(left, BeastOtherSide)); }
// A flat hexagon with no back, tied to the head bone. Since side × up = out, corners listed
// counterclockwise in (side, up) give faces that look along out.
Mesh Eye(vec3 at, float size, Color color) {
  // Looks ahead and outwards.
  const vec3 out = glm::normalize(vec3(0.8f, 0.15f, 0.55f)), side = glm::normalize(glm::cross(UP, out)),
             up = glm::cross(out, side);
  Mesh m;
  std::vector<int> p;
  for (vec2 c : {vec2(-1, -0.4f), vec2(0, -1), vec2(1, -0.4f), vec2(1, 0.5f), vec2(0, 1), vec2(-1, 0.5f)})
    p.push_back(m.Add(at + (side * c.x * 0.8f + up * c.y) * size, {B_HEAD}));
  // Both quads share the diagonal p[0]–p[3], which splits the hexagon without a gap.
  m.Quad(p[0], p[1], p[2], p[3], color), m.Quad(p[0], p[3], p[4], p[5], color);
  return m;
}
// A three-sided point for ears and tusks. With a = (0,0,0), b = (1,0,0), c = (0,0,1) the cross
// product is (0,−1,0); a tip at y = 1 gives −1, so b and c change places. Callers may thus list
// the base in either order.
Mesh Spike(vec3 a, vec3 b, vec3 c, vec3 tip, Color low, Color high, Skin skin) {
  // The corners are put in the order that makes the faces look outwards.
  if (glm::dot(glm::cross(b - a, c - a), tip - a) < 0) std::swap(b, c);
  // The last ring is a single point, which closes the sides at the tip. The base stays open, so it
  // has to sit inside the body.
  return Loft({{{a, b, c}, low}, {{tip}, high}}, OPEN, 20).Bones(skin);
}

Model Wolf() {
  Plan p;
  // Everything the plan needs is set before BeastLeg, BeastSkeleton and BeastClips read it; a
  // later change would reach some of them and not others.
  p.hips = 0.54f, p.shoulders = 0.54f, p.rear = -0.34f, p.front = 0.27f, p.apart = 0.115f, p.ankle = 0.11f;
  p.neck = {0, 0.72f, 0.36f}, p.head = {0, 0.86f, 0.50f}, p.jaw = {0, 0.80f, 0.60f}, p.tail = {0, 0.66f, -0.46f},
  p.tailEnd = {0, 0.66f, -0.68f};
  p.walkSpeed = 1.2f, p.walkPeriod = 0.80f, p.runSpeed = 5.4f, p.runPeriod = 0.42f;
  const Color fur = Rgb(0x8793A5), dark = Rgb(0x566071), light = Rgb(0xDDE1E4);
  // Rings run from rump to neck. Where two bones meet, a ring is shared between both, so the hide
  // bends there instead of folding at a hard edge.
  Mesh m =
      Loft({Girth(-0.50f, 0.62f, 0.080f, 0.095f, fur, {B_HIPS}), Girth(-0.36f, 0.60f, 0.155f, 0.170f, fur, {B_HIPS}),
            Girth(-0.06f, 0.59f, 0.145f, 0.155f, fur, {B_HIPS, B_CHEST, 0.5f}),
            Girth(0.18f, 0.61f, 0.185f, 0.215f, fur, {B_CHEST}),
            Girth(0.36f, 0.69f, 0.180f, 0.215f, fur, {B_CHEST, B_NECK, 0.5f}),
            Girth(0.48f, 0.84f, 0.125f, 0.130f, fur, {B_NECK, B_HEAD, 0.6f})},
           BOTH, 50);
  // Dark along the back, light below and at the throat.
  m.Paint([&](vec3 at, Color c) {
    // The first match wins. A point at y = 0.60 turns light at z = 0.36, the throat, but keeps its
    // fur colour at z = 0. Head, legs and tail are joined later and so escape this paint.
    return at.y > 0.72f && at.z < 0.3f                     ? Mix(c, dark, 0.75f)
           : at.y < 0.50f || (at.z > 0.3f && at.y < 0.68f) ? Mix(c, light, 0.8f)
                                                           : c;
  });
  Mesh head = Loft(
      {Girth(0.42f, 0.89f, 0.110f, 0.110f, fur, {B_HEAD}), Girth(0.55f, 0.90f, 0.155f, 0.125f, fur, {B_HEAD}),
       Girth(0.66f, 0.875f, 0.080f, 0.072f, light, {B_HEAD}), Girth(0.84f, 0.855f, 0.050f, 0.044f, light, {B_HEAD})},
      BOTH, 45);
  // Painted before nose, ears and eyes are joined, or the light muzzle would wash over them.
  head.Paint([&](vec3 at, Color c) { return at.y < 0.84f && at.z > 0.5f ? Mix(c, light, 0.7f) : c; });
  head.Join(Ball({0, 0.885f, 0.845f}, {0.032f, 0.026f, 0.026f}, 4, 2, DARK, DARK));
  head.Join(Both(Spike({0.035f, 1.00f, 0.52f}, {0.130f, 0.955f, 0.50f}, {0.085f, 0.97f, 0.58f}, {0.115f, 1.165f, 0.48f},
                       dark, fur, {B_HEAD})));
  // The pupil is a second, smaller eye moved about 3 mm outwards; in the same plane the two would
  // flicker.
  head.Join(Both(
      Eye({0.095f, 0.925f, 0.650f}, 0.024f, Rgb(0xFFC83A, 0.4f)).Join(Eye({0.0975f, 0.924f, 0.6515f}, 0.011f, DARK))));
  // Ties all of the head to one bone, including the nose, which was given none. The jaw must be
  // joined after this, or it would lose its own bone and could not open.
  m.Join(head.Bones({B_HEAD}));
  m.Join(Loft({Girth(0.56f, 0.805f, 0.062f, 0.032f, light, {B_JAW}, 4),
               Girth(0.80f, 0.805f, 0.034f, 0.020f, light, {B_JAW}, 4)},
              BOTH, 30));
  Mesh tail = Tube({{{0, 0.65f, -0.45f}, 0.045f, dark},
                    {{0, 0.67f, -0.60f}, 0.085f, fur},
                    {{0, 0.64f, -0.78f}, 0.070f, fur},
                    {{0, 0.58f, -0.94f}, 0, light}},
                   5, OPEN, 40);
  // The split at −0.7 lies next to the plan's tailEnd at z = −0.68: the rings at −0.45 and −0.60
  // follow the first tail bone, those at −0.78 and −0.94 the second.
  for (auto& q : tail.points) q.skin = {q.at.z < -0.7f ? B_TAIL_END : B_TAIL};
  m.Join(tail)
      .Join(Both(BeastLeg(p, true, 0.105f, 0.042f, 0.062f, fur, light, light)))
      .Join(Both(BeastLeg(p, false, 0.090f, 0.042f, 0.062f, fur, light, light)));
  return {BeastSkeleton(p), {{"wolf", m}}, BeastClips(p)};
}

// Unlike the wolf, body and head are one sweep up to the snout, so the bones are given ring by
// ring and no Bones call may follow on the whole mesh.
Model Boar() {
  Plan p;
  p.hips = 0.40f, p.shoulders = 0.44f, p.rear = -0.36f, p.front = 0.26f, p.apart = 0.13f, p.ankle = 0.09f;
  p.neck = {0, 0.56f, 0.38f}, p.head = {0, 0.55f, 0.50f}, p.jaw = {0, 0.46f, 0.60f}, p.tail = {0, 0.62f, -0.55f},
  p.tailEnd = {0, 0.55f, -0.62f};
  p.walkSpeed = 0.9f, p.walkPeriod = 0.70f, p.runSpeed = 4.4f, p.runPeriod = 0.36f, p.lift = 0.06f, p.tusks = 1,
  p.arch = 6;
  const Color hide = Rgb(0x8A5B3E), dark = Rgb(0x55382C), snout = Rgb(0xD99C82);
  Mesh m =
      Loft({Girth(-0.56f, 0.55f, 0.090f, 0.110f, hide, {B_HIPS}), Girth(-0.42f, 0.53f, 0.195f, 0.215f, hide, {B_HIPS}),
            Girth(-0.05f, 0.55f, 0.225f, 0.245f, hide, {B_HIPS, B_CHEST, 0.5f}),
            Girth(0.26f, 0.60f, 0.205f, 0.250f, hide, {B_CHEST}),
            Girth(0.46f, 0.58f, 0.155f, 0.185f, hide, {B_NECK, B_HEAD, 0.5f}),
            Girth(0.62f, 0.52f, 0.115f, 0.125f, hide, {B_HEAD}), Girth(0.80f, 0.46f, 0.068f, 0.070f, snout, {B_HEAD}),
            Girth(0.84f, 0.455f, 0.074f, 0.076f, snout, {B_HEAD})},
           BOTH, 50);
  // A mane of bristles along the back.
  Mesh mane = Plate({{0.46f, 0.72f},
                     {0.40f, 0.86f},
                     {0.33f, 0.83f},
                     {0.26f, 0.94f},
                     {0.18f, 0.86f},
                     {0.08f, 0.94f},
                     {0.01f, 0.84f},
                     {-0.10f, 0.90f},
                     {-0.16f, 0.81f},
                     {-0.27f, 0.83f},
                     {-0.34f, 0.70f}},
                    0.06f, dark, 0.3f, 0.012f)
                  .Turn(-90, UP);
  // The turn has carried the outline's x into z, so the bristles ahead of the middle move with the
  // chest and those behind it with the hips.
  for (auto& q : mane.points) q.skin = {q.at.z > 0 ? B_CHEST : B_HIPS};
  m.Join(mane);
  m.Join(Both(Spike({0.055f, 0.42f, 0.70f}, {0.080f, 0.42f, 0.74f}, {0.050f, 0.42f, 0.77f}, {0.118f, 0.58f, 0.80f},
                    BONE, Rgb(0xFFFFFF), {B_HEAD})));
  m.Join(Both(Spike({0.06f, 0.71f, 0.50f}, {0.135f, 0.66f, 0.48f}, {0.10f, 0.67f, 0.55f}, {0.155f, 0.83f, 0.46f}, dark,
                    hide, {B_HEAD})));
  m.Join(Both(Eye({0.112f, 0.585f, 0.640f}, 0.018f, DARK))),
      m.Join(Loft({Girth(0.60f, 0.415f, 0.060f, 0.030f, hide, {B_JAW}, 4),
                   Girth(0.78f, 0.40f, 0.040f, 0.018f, snout, {B_JAW}, 4)},
                  BOTH, 30));
  m.Join(Tube({{{0, 0.62f, -0.54f}, 0.018f, dark},
               {{0.02f, 0.55f, -0.62f}, 0.012f, dark},
               {{0, 0.48f, -0.60f}, 0.028f, DARK}},
              3, BOTH, 30)
             .Bones({B_TAIL}));
  // The snout ends at z = 0.84 and the nostrils reach 0.845, just enough to show.
  for (float x : {0.024f, -0.024f}) m.Join(Box({x, 0.458f, 0.842f}, {0.018f, 0.030f, 0.006f}, DARK).Bones({B_HEAD}));
  m.Join(Both(BeastLeg(p, true, 0.100f, 0.042f, 0.050f, hide, dark, DARK)))
      .Join(Both(BeastLeg(p, false, 0.090f, 0.042f, 0.050f, hide, dark, DARK)));
  return {BeastSkeleton(p), {{"boar", m}}, BeastClips(p)};
}

Model Horse() {
  Plan p;
  p.hips = 1.05f, p.shoulders = 1.05f, p.rear = -0.62f, p.front = 0.50f, p.apart = 0.17f, p.ankle = 0.17f;
  p.neck = {0, 1.32f, 0.62f}, p.head = {0, 1.78f, 0.96f}, p.jaw = {0, 1.66f, 1.02f}, p.tail = {0, 1.32f, -0.86f},
  p.tailEnd = {0, 1.0f, -1.0f};
  p.walkSpeed = 1.6f, p.walkPeriod = 1.05f, p.runSpeed = 8.5f, p.runPeriod = 0.52f, p.lift = 0.13f, p.bounce = 0.035f,
  p.arch = 5, p.rears = true;
  const Color coat = Rgb(0xB06B3B), light = Rgb(0xC98A52), mane = Rgb(0x4A2C20), sock = Rgb(0xF0E4D0);
  Mesh m =
      Loft({Girth(-0.88f, 1.18f, 0.120f, 0.140f, coat, {B_HIPS}), Girth(-0.66f, 1.15f, 0.240f, 0.265f, coat, {B_HIPS}),
            Girth(-0.05f, 1.12f, 0.250f, 0.255f, light, {B_HIPS, B_CHEST, 0.5f}),
            Girth(0.42f, 1.16f, 0.235f, 0.285f, coat, {B_CHEST}), Girth(0.62f, 1.18f, 0.150f, 0.190f, coat, {B_CHEST})},
           BOTH, 50);
  // Neck and head.
  const auto tilted = [](float z, float y, float wide, float high, float lean, Color c, Skin skin) {
    // A positive lean tips the ring's top backwards, a negative one forwards, which keeps rings
    // square to a rising neck or a drooping head. A lean of 30 with high 0.130 puts the top 0.113
    // up and 0.065 back.
    const float a = glm::radians(lean);
    return Ring{Oval({0, y, z}, {-wide, 0, 0}, vec3(0, std::cos(a), -std::sin(a)) * high, 8, 0.5f, 0.1f), c, skin};
  };
  m.Join(Loft({tilted(0.44f, 1.21f, 0.170f, 0.200f, 35, coat, {B_CHEST}),
               tilted(0.62f, 1.36f, 0.135f, 0.215f, 42, coat, {B_CHEST, B_NECK, 0.5f}),
               tilted(0.76f, 1.52f, 0.105f, 0.170f, 48, coat, {B_NECK}),
               tilted(0.93f, 1.80f, 0.085f, 0.130f, 30, light, {B_HEAD, B_NECK, 0.3f})},
              OPEN, 50));
  m.Join(Loft({tilted(0.86f, 1.84f, 0.088f, 0.110f, -20, coat, {B_HEAD}),
               tilted(1.00f, 1.80f, 0.098f, 0.120f, -28, coat, {B_HEAD}),
               tilted(1.20f, 1.66f, 0.062f, 0.078f, -28, coat, {B_HEAD}),
               tilted(1.32f, 1.58f, 0.058f, 0.066f, -28, Rgb(0x6A4433), {B_HEAD})},
              BOTH, 50));
  m.Join(Loft({tilted(1.04f, 1.665f, 0.050f, 0.040f, -28, coat, {B_JAW}),
               tilted(1.26f, 1.535f, 0.036f, 0.026f, -28, Rgb(0x6A4433), {B_JAW})},
              BOTH, 40));
  // The blaze on its face, eyes, ears.
  m.Join(Box({0, 0, 0}, {0.045f, 0.012f, 0.26f}, sock, {0.7f, 1})
             .Turn(33, SIDE)
             .Move({0, 1.826f, 1.115f})
             .Bones({B_HEAD}));
  m.Join(Both(Eye({0.096f, 1.825f, 1.035f}, 0.022f, DARK))),
      m.Join(Both(Spike({0.03f, 1.90f, 0.87f}, {0.08f, 1.88f, 0.86f}, {0.055f, 1.90f, 0.93f}, {0.07f, 2.06f, 0.89f},
                        coat, mane, {B_HEAD})));
  // Drawn as z and height. The first five points are the visible edge; the last three return
  // inside the neck, where the plate's lower edge is hidden.
  const std::vector<vec2> hair{{0.98f, 1.98f}, {0.82f, 2.00f}, {0.62f, 1.80f}, {0.44f, 1.55f},
                               {0.34f, 1.38f}, {0.52f, 1.40f}, {0.70f, 1.62f}, {0.86f, 1.86f}};
  Mesh crest = Plate(hair, 0.075f, mane, 0.6f, 0.02f).Turn(-90, UP);
  // The heights follow the bones of the neck's rings, so the crest stays on the neck when it
  // bends.
  for (auto& q : crest.points)
    q.skin = q.at.y > 1.8f ? Skin{B_HEAD} : q.at.y > 1.5f ? Skin{B_NECK} : Skin{B_CHEST, B_NECK, 0.5f};
  m.Join(crest);
  Mesh tail = Tube({{{0, 1.36f, -0.84f}, 0.045f, mane},
                    {{0, 1.26f, -1.00f}, 0.075f, mane},
                    {{0, 0.90f, -1.06f}, 0.085f, mane},
                    {{0, 0.55f, -1.02f}, 0, DARK}},
                   5, OPEN, 40);
  // Split by height here, because this tail hangs down and its z hardly changes.
  for (auto& q : tail.points) q.skin = q.at.y > 1.1f ? Skin{B_TAIL} : Skin{B_TAIL_END};
  m.Join(tail);
  m.Join(Both(BeastLeg(p, true, 0.150f, 0.052f, 0.075f, coat, sock, mane)))
      .Join(Both(BeastLeg(p, false, 0.125f, 0.050f, 0.075f, coat, sock, mane)));
  // Saddle, blanket and reins.
  const Color blanket = Rgb(0xB8423A);
  const Skin seat{B_HIPS, B_CHEST, 0.5f};
  Mesh tack = Loft({{{{0.285f, 1.02f, 0.20f},
                      {0.20f, 1.33f, 0.20f},
                      {0, 1.42f, 0.20f},
                      {-0.20f, 1.33f, 0.20f},
                      {-0.285f, 1.02f, 0.20f}},
                     blanket},
                    {{{0.285f, 1.02f, -0.38f},
                      {0.20f, 1.34f, -0.38f},
                      {0, 1.42f, -0.38f},
                      {-0.20f, 1.34f, -0.38f},
                      {-0.285f, 1.02f, -0.38f}},
                     blanket}},
                   OPEN, 30);
  // Loft joins the last point of a ring to the first, which would draw the blanket straight
  // through the belly. Only that strip has all three corners below 1.1; the side faces reach up to
  // 1.33 and stay. Points are not removed, so the indices of other faces hold.
  std::erase_if(tack.faces, [&](const Mesh::Face& f) {
    int low = 0;
    for (int q : f.point) low += tack.points[q].at.y < 1.1f;
    return low == 3;
  });
  tack.Join(Loft(
      {{{{0.16f, 1.38f, -0.34f}, {-0.16f, 1.38f, -0.34f}, {-0.10f, 1.53f, -0.36f}, {0.10f, 1.53f, -0.36f}}, LEATHER},
       {{{0.15f, 1.36f, -0.22f}, {-0.15f, 1.36f, -0.22f}, {-0.11f, 1.44f, -0.22f}, {0.11f, 1.44f, -0.22f}},
        Bright(LEATHER, 1.15f)},
       {{{0.12f, 1.37f, 0.06f}, {-0.12f, 1.37f, 0.06f}, {-0.08f, 1.44f, 0.06f}, {0.08f, 1.44f, 0.06f}},
        Bright(LEATHER, 1.15f)},
       {{{0.08f, 1.38f, 0.14f}, {-0.08f, 1.38f, 0.14f}, {-0.05f, 1.53f, 0.15f}, {0.05f, 1.53f, 0.15f}}, LEATHER}},
      BOTH, 30));
  // The rings of blanket and saddle both run the way that makes faces look inwards, so one Flip
  // serves the two. A part added to tack must run the same way.
  m.Join(tack.Flip().Bones(seat));
  m.Join(Loft({tilted(1.19f, 1.665f, 0.068f, 0.084f, -28, LEATHER, {B_HEAD}),
               tilted(1.215f, 1.652f, 0.067f, 0.083f, -28, LEATHER, {B_HEAD})},
              OPEN, 40));
  Model model{BeastSkeleton(p), {{"horse", m}}, BeastClips(p)};
  // Must equal the resting place of the hips bone, since a bone is placed relative to its parent:
  // the saddle ends up at (0, 0.34, 0.52) from the hips.
  const vec3 hips{0, p.hips + 0.06f, p.rear};
  model.skeleton.push_back({"saddle", B_HIPS, vec3(0, 1.45f, -0.10f) - hips, {1, 0, 0, 0}, 1, true});
  // The clips were made before this bone existed, and a pose needs an entry for each bone in
  // skeleton order. The saddle is appended last, so older indices stay valid, and it rests at its
  // own place in all frames.
  for (Clip& clip : model.clips)
    for (Pose& pose : clip.frames) pose.push_back({model.skeleton.back().at});
  return model;
}
}  // namespace

void MakeBeasts(Studio& studio) {
  const Shade shade{0.7f, 0.4f, true};
  std::vector<std::pair<std::string, Model>> all{{"wolf", Wolf()},   {"boar", Boar()},     {"horse", Horse()},
                                                 {"slime", Slime()}, {"spider", Spider()}, {"bat", Bat()},
                                                 {"golem", Golem()}};
  std::vector<std::string> names;
  for (auto& [name, model] : all) {
    // Strip is given the kept model, not the local one, so what is drawn is what was stored.
    const Model& kept = studio.Keep(name, model, shade);
    studio.Strip("beast_" + name, kept, kept.clips, "", 10);
    names.push_back(name);
  }
  // The same golem after some hundred years in a marsh. It moves by the clips of the first.
  Model mossy = Golem();
  // This works because both golems come from the same builder and so have equal skeletons.
  mossy.clips.clear();
  mossy.parts[0].mesh.Paint([](vec3 p, Color c) {
    // Height helps the moss along: with noise 0.5, a point at y = 2 gets 0.67 and the full 0.9 of
    // green, while one at y = 0 gets 0.35 and a mix of 0.8.
    const float grown = Noise(p * 2.2f, 77) * 0.9f + p.y * 0.16f - 0.1f;
    // Colours with a fourth component below 1 are left alone. Moss starts at a mix of 0.55, so its
    // patches have a clear edge.
    return c.w < 1 || grown < 0.1f ? c : Mix(c, Rgb(0x6E9A3C), std::min(0.9f, 0.45f + grown));
  });
  studio.Keep("golem_moss", mossy, shade);
  names.emplace_back("golem_moss");
  // Needs the names of models already kept, hence last. The mossy golem appears here though it has
  // no strip.
  studio.Sheet("beasts", names, 390, {0.9f, 0.3f, 0.8f});
}
}  // namespace art
