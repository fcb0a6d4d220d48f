/*
 * Builds the bones, leg meshes and clips of four-legged beasts from the measures in a Plan.
 * BeastClips describes each movement as Gestures, computed from the time or eased between Marks,
 * and Solve turns each one into the Pose of a frame. Leg bones are found by index arithmetic,
 * three to a leg, so the order of BeastSkeleton has to match BeastBone.
 */
#include "Quadruped.h"

#include <array>
#include <cmath>

#include "Gait.h"

namespace art {
// Steps over the three bones of one leg: 9, the left hind lower bone, gives 12, and 12 gives 9.
// Other bones, B_SOCKET too, give themselves.
int BeastOtherSide(int bone) {
  if (bone >= B_HIND_L && bone < B_HIND_R) return bone + 3;
  if (bone >= B_FRONT_L && bone < B_FRONT_R) return bone + 3;
  if (bone >= B_HIND_R && bone < B_SOCKET) return bone - 3;
  return bone;
}

Skeleton BeastSkeleton(const Plan& p) {
  const vec3 hips{0, p.hips + 0.06f, p.rear}, chest{0, p.shoulders + 0.06f, p.front * 0.35f + p.rear * 0.3f};
  Skeleton s;
  std::vector<vec3> at;
  // Takes places in the model and stores them relative to the parent, so a parent has to be added
  // before its children.
  const auto add = [&](const std::string& name, int parent, vec3 place) {
    at.push_back(place);
    s.push_back({name, parent, parent < 0 ? place : place - at[parent]});
  };
  add("root", -1, {0, 0, 0}), add("hips", B_ROOT, hips), add("chest", B_HIPS, chest), add("neck", B_CHEST, p.neck),
      add("head", B_NECK, p.head), add("jaw", B_HEAD, p.jaw);
  add("tail", B_HIPS, p.tail), add("tail_end", B_TAIL, p.tailEnd);
  for (bool hind : {true, false})
    for (float side : {1.f, -1.f}) {
      const std::string name = hind ? "hind" : "front", end = side > 0 ? "_l" : "_r";
      const float high = hind ? p.hips : p.shoulders, z = hind ? p.rear : p.front, x = p.apart * side,
                  bend = high * 0.13f;
      const int first = int(s.size());
      add(name + "_upper" + end, hind ? B_HIPS : B_CHEST, {x, high, z});
      // The middle joint lies ahead of the upper one in hind legs and behind it in front legs,
      // which agrees with the poles in Solve.
      add(name + "_lower" + end, first,
          {x, p.ankle + (high - p.ankle) * 0.52f, hind ? z + bend * 0.6f : z - bend * 0.7f});
      add(name + "_foot" + end, first + 1, {x, p.ankle, hind ? z - bend * 0.7f : z});
    }
  return s;
}

Ring Girth(float z, float y, float wide, float high, Color color, Skin skin, int corners) {
  return {Oval({0, y, z}, {-wide, 0, 0}, {0, high, 0}, corners, 0.5f, 0.15f), color, skin};
}

Mesh BeastLeg(const Plan& plan, bool hind, float thigh, float shin, float paw, Color high, Color low, Color foot) {
  const Skeleton s = BeastSkeleton(plan);
  const Joints joints(s);
  const int first = hind ? B_HIND_L : B_FRONT_L;
  const vec3 a = joints.RestAt(first), b = joints.RestAt(first + 1), c = joints.RestAt(first + 2);
  const auto ring = [](vec3 at, float x, float z, Color color, Skin skin) {
    return Ring{Oval(at, {x, 0, 0}, {0, 0, z}, 5, 0.5f), color, skin};
  };
  const vec3 toe(0, 0, paw * 0.45f);
  // From the sole up to the thigh. The rings at the two lower joints hang on both neighbouring
  // bones, so that the skin bends there. The top ring moves by 15% of apart towards -x, which is
  // inwards only for the left leg.
  return Loft({ring({c.x, 0, c.z + toe.z}, paw * 0.62f, paw * 1.05f, foot, {first + 2}),
               ring({c.x, plan.ankle * 0.45f, c.z + toe.z * 0.5f}, paw * 0.60f, paw * 0.85f, foot, {first + 2}),
               ring(c, shin, shin * 1.1f, low, {first + 2, first + 1, 0.5f}),
               ring(b, shin * 1.25f, shin * 1.5f, high, {first + 1, first, 0.5f}),
               ring(a + vec3(-plan.apart * 0.15f, 0.02f, 0), thigh * 0.8f, thigh * 1.25f, high, {first})},
              START, 50);
}

namespace {
// All zero is the beast standing at rest. Between reads this as a plain row of 39 floats, so a
// field of another type would break it.
struct Gesture {
  vec3 hips{0}, hipsTurn{0}, chest{0}, neck{0}, head{0}, tail{0}, tailEnd{0};  // turns are lean, turn, tilt
  float jaw = 0;
  std::array<vec3, 4> foot{};  // hind left, hind right, front left, front right: from where it rests
  std::array<float, 4> roll{};
  float limp = 0;  // 1: the legs follow the body, not the ground
};

// Goes from the hips outwards, since each turn is built on its parent's. The legs come last,
// because they need the final place and turn of the hips or chest.
Pose Solve(const Skeleton& skeleton, const Gesture& g, float ankle) {
  Joints s(skeleton);
  s.pose[B_HIPS].at += g.hips;
  s.Set(B_HIPS, Turn(g.hipsTurn));
  s.Set(B_CHEST, s.turn[B_HIPS] * Turn(g.chest));
  s.Set(B_NECK, s.turn[B_CHEST] * Turn(g.neck)), s.Set(B_HEAD, s.turn[B_NECK] * Turn(g.head)),
      s.Set(B_JAW, s.turn[B_HEAD] * Turn({g.jaw, 0, 0}));
  s.Set(B_TAIL, s.turn[B_HIPS] * Turn(g.tail)), s.Set(B_TAIL_END, s.turn[B_TAIL] * Turn(g.tailEnd));
  for (int leg = 0; leg < 4; leg++) {
    const int upper = B_HIND_L + leg * 3, end = upper + 2, body = leg < 2 ? B_HIPS : B_CHEST;
    const vec3 rest = s.RestAt(end), toe = rest + vec3(0, -ankle, 0.05f);
    const quat rolled = Turn({g.roll[leg], 0, 0});
    // The foot rolls about a point on the ground 0.05 ahead of the ankle, which lifts the ankle
    // but not that point. Without roll this is just rest + foot.
    const vec3 ground = toe + g.foot[leg] + rolled * (rest - toe);
    // Where the foot would be if it were fixed to the body; limp blends from the ground target to
    // this one.
    const vec3 stiff = s.place[body] + s.turn[body] * (rest + g.foot[leg] - s.RestAt(body));
    const vec3 pole = leg < 2 ? FRONT : -FRONT;
    s.Reach(upper, upper + 1, end, glm::mix(ground, stiff, g.limp), s.turn[body] * pole, pole);
    s.Set(end, glm::slerp(rolled, s.turn[body] * rolled, g.limp));
  }
  return s.pose;
}

Gesture Between(const Gesture& a, const Gesture& b, float t) {
  Gesture g;
  const auto* x = reinterpret_cast<const float*>(&a);
  const auto* y = reinterpret_cast<const float*>(&b);
  auto* out = reinterpret_cast<float*>(&g);
  for (size_t i = 0; i < sizeof(Gesture) / sizeof(float); i++) out[i] = x[i] + (y[i] - x[i]) * t;
  return g;
}
struct Mark {
  float time;
  Gesture gesture;
};
// Eased from mark to mark.
Gesture At(const std::vector<Mark>& marks, float time) {
  // Needs at least two marks with rising times. Stopping at the last but one keeps i + 1 valid,
  // and times outside the marks are clamped to the ends.
  size_t i = 0;
  while (i + 2 < marks.size() && marks[i + 1].time < time) i++;
  const float t = glm::clamp((time - marks[i].time) / (marks[i + 1].time - marks[i].time), 0.f, 1.f);
  // The speed is zero at every mark, so two equal marks in a row make a hold. A quarter of the way
  // gives 0.0625 * 2.5 = 0.156.
  return Between(marks[i].gesture, marks[i + 1].gesture, t * t * (3 - 2 * t));
}
}  // namespace

std::vector<Clip> BeastClips(const Plan& p) {
  const Skeleton skeleton = BeastSkeleton(p);
  std::vector<Clip> clips;
  // A loop's last frame is the pose at time 0 again, so that the seam closes exactly. The length
  // has to round to at least one step.
  const auto record = [&](const std::string& name, float length, bool loop, const std::function<Gesture(float)>& at) {
    clips.push_back({name, {}, loop});
    const int count = int(std::lround(length * FRAMES_PER_SECOND));
    for (int i = 0; i <= count; i++)
      clips.back().frames.push_back(
          Solve(skeleton, at(loop && i == count ? 0 : length * float(i) / float(count)), p.ankle));
  };
  // hit is in seconds and is kept as a share of the length: 0.74 in a clip of 1.05 gives 0.70.
  // Below 0 leaves hitTime as it is.
  const auto play = [&](const std::string& name, const std::vector<Mark>& marks, float hit = -1) {
    record(name, marks.back().time, false, [&](float t) { return At(marks, t); });
    if (hit >= 0) clips.back().hitTime = hit / marks.back().time;
  };
  const float size = p.hips;  // movements are as large as the beast

  record("idle", 2.4f, true, [&](float t) {
    // One full circle per loop. Swings have to use whole multiples of w, or the loop would jump at
    // its seam.
    const float w = 2 * PI * t / 2.4f;
    Gesture g;
    g.hips.y = size * 0.008f * std::sin(w), g.chest.x = 0.8f * std::sin(w + 0.4f),
    g.neck = {2 * std::sin(w - 0.5f), 5 * std::sin(w), 0},
    g.head = {-1.5f * std::sin(w - 0.9f), 6 * std::sin(w - 0.4f), 2 * std::sin(w)};
    g.tail = {0, 14 * std::sin(2 * w), 0}, g.tailEnd = {0, 16 * std::sin(2 * w - 0.8f), 0};
    return g;
  });
  // Hind left, front left, hind right, front right, a quarter apart.
  record("walk", p.walkPeriod, true, [&](float t) {
    const float phase = t / p.walkPeriod, w = 2 * PI * phase;
    Gesture g;
    const float starts[] = {0, 0.5f, 0.25f, 0.75f};
    for (int leg = 0; leg < 4; leg++) {
      // The stride is the way covered in one period, by default 1.1 * 0.95 = 1.045. The phase goes
      // down to -0.75 here.
      const vec2 tread = Tread(phase - starts[leg], 0.64f, p.walkSpeed * p.walkPeriod, p.lift);
      g.foot[leg] = {0, tread.y, tread.x}, g.roll[leg] = 220 * tread.y;
    }
    g.hips = {0, -size * 0.035f + p.bounce * 0.5f * std::cos(2 * w), 0};
    g.hipsTurn = {1.2f * std::sin(2 * w), -3 * std::cos(w), 3 * std::sin(w)},
    g.chest = {-1.5f * std::sin(2 * w + 0.5f), 6 * std::cos(w), -5 * std::sin(w)};
    g.neck = {p.headSwing * std::sin(2 * w + 1), -3 * std::cos(w), 0},
    g.head = {-p.headSwing * 0.8f * std::sin(2 * w + 0.6f), 0, 0};
    g.tail = {0, 10 * std::sin(w), 0}, g.tailEnd = {0, 12 * std::sin(w - 0.8f), 0};
    return g;
  });
  // This has to follow its record call directly, as it changes whichever clip was added last.
  clips.back().speed = p.walkSpeed;
  // A gallop: the hind legs push, the front legs catch, the back bends and stretches.
  record("run", p.runPeriod, true, [&](float t) {
    const float phase = t / p.runPeriod, w = 2 * PI * phase;
    Gesture g;
    const float starts[] = {0, 0.12f, 0.52f, 0.40f};
    for (int leg = 0; leg < 4; leg++) {
      const vec2 tread = Tread(phase - starts[leg], 0.28f, p.runSpeed * p.runPeriod, p.lift * 2.2f);
      g.foot[leg] = {0, tread.y, tread.x + (leg < 2 ? size * 0.12f : 0)},
      g.roll[leg] = 200 * tread.y + (std::abs(tread.x) > 0.2f * size && tread.x < 0 ? 20.f : 0.f);
    }
    const float arch = std::sin(w + 0.5f);
    g.hips = {0, -size * 0.07f + p.bounce * 2 * std::sin(w - 1.2f), 0};
    // The chest bends against the hips: at arch 9 the hips lean by up to 8.1 degrees and the chest
    // by 13.5 the other way.
    g.hipsTurn = {p.arch * 0.9f * arch, 0, 0}, g.chest = {-p.arch * 1.5f * arch, 0, 0};
    g.neck = {6 + p.arch * 0.9f * std::sin(w + 0.1f), 0, 0}, g.head = {-4 - p.arch * 0.5f * std::sin(w - 0.3f), 0, 0},
    g.jaw = 6;
    g.tail = {-24 + 12 * std::sin(w), 0, 0}, g.tailEnd = {14 * std::sin(w - 0.8f), 0, 0};
    return g;
  });
  clips.back().speed = p.runSpeed;

  Gesture still, back, strike, after;
  if (p.rears) {
    back.hips = {0, -size * 0.08f, -size * 0.05f}, back.hipsTurn.x = 6, back.neck.x = 14;
    // The hind feet stay on the ground, as limp is 0, while the body leans back. The hit at 0.74
    // comes on the way down, when the lean has eased from -34 to about -4 degrees.
    strike.hips = {0, -size * 0.02f, -size * 0.10f}, strike.hipsTurn.x = -34, strike.chest.x = -8, strike.neck.x = 22,
    strike.head.x = 10, strike.jaw = 16, strike.tail.x = 26;
    strike.foot[2] = {0, size * 0.62f, size * 0.45f}, strike.foot[3] = {0, size * 0.78f, size * 0.30f},
    strike.roll[2] = 40, strike.roll[3] = 60;
    after = back, after.hips.y = -size * 0.12f;
    play("attack", {{0, still}, {0.18f, back}, {0.46f, strike}, {0.62f, strike}, {0.80f, after}, {1.05f, still}},
         0.74f);
  } else if (p.tusks > 0) {
    back.hips = {0, -size * 0.08f, -size * 0.16f}, back.hipsTurn.x = 4, back.neck.x = 24, back.head.x = 14;
    strike.hips = {0, 0.02f * size, size * 0.28f}, strike.hipsTurn.x = -6, strike.neck.x = -30, strike.head.x = -22,
    strike.tail.x = 30;
    strike.foot[2].z = strike.foot[3].z = size * 0.28f, strike.foot[2].y = size * 0.06f,
    strike.roll[0] = strike.roll[1] = 24;
    play("attack", {{0, still}, {0.28f, back}, {0.36f, back}, {0.48f, strike}, {0.62f, strike}, {0.9f, still}}, 0.46f);
  } else {
    back.hips = {0, -size * 0.16f, -size * 0.18f}, back.hipsTurn.x = -2, back.neck.x = 10, back.head.x = -8,
    back.jaw = 12, back.tail.x = -10;
    strike.hips = {0, 0.05f * size, size * 0.34f}, strike.hipsTurn.x = -12, strike.neck.x = -4, strike.head.x = 10,
    strike.jaw = 38, strike.tail.x = 16;
    strike.foot[2] = {0, size * 0.16f, size * 0.42f}, strike.foot[3] = {0, size * 0.10f, size * 0.36f},
    strike.roll[0] = strike.roll[1] = 32;
    // Copied from strike to keep the lunge while the jaw shuts. At the hit, 0.5, the jaw has
    // closed from 38 to about 6 degrees.
    after = strike, after.jaw = 0, after.hips.y = -0.04f * size, after.hipsTurn.x = 0, after.head = {4, 0, 16},
    after.foot[2].y = after.foot[3].y = 0;
    play("attack",
         {{0, still}, {0.24f, back}, {0.32f, back}, {0.44f, strike}, {0.52f, after}, {0.62f, after}, {0.9f, still}},
         0.5f);
  }

  // The game lifts it; here it rears, stretches, and stays so until it lands.
  Gesture crouch, leap, glide;
  crouch.hips = {0, -size * 0.14f, -size * 0.06f}, crouch.neck.x = 8;
  leap.limp = 1, leap.hipsTurn.x = -16, leap.neck.x = 10, leap.tail.x = -20;
  for (int leg = 0; leg < 4; leg++)
    leap.foot[leg] = leg < 2 ? vec3(0, size * 0.06f, -size * 0.42f) : vec3(0, size * 0.34f, size * 0.20f),
    leap.roll[leg] = leg < 2 ? 60.f : 50.f;
  // Limp, roll, neck and tail come from leap, so the copy has to follow their setting. The fall
  // clip then sways around glide.
  glide = leap, glide.hipsTurn.x = 2;
  for (int leg = 0; leg < 4; leg++)
    glide.foot[leg] = leg < 2 ? vec3(0, size * 0.24f, -size * 0.12f) : vec3(0, size * 0.12f, size * 0.26f);
  play("jump", {{0, still}, {0.08f, crouch}, {0.22f, leap}, {0.45f, glide}});
  record("fall", 0.6f, true, [&](float t) {
    Gesture g = glide;
    const float w = 2 * PI * t / 0.6f;
    for (int leg = 0; leg < 4; leg++) g.foot[leg].z += size * 0.05f * std::sin(w + float(leg));
    g.neck.x += 2 * std::sin(w), g.tail.x += 6 * std::sin(w + 1);
    return g;
  });

  Gesture hurt;
  hurt.hips = {size * 0.05f, -size * 0.08f, -size * 0.12f}, hurt.hipsTurn = {-4, 8, 6}, hurt.chest = {4, 10, 4},
  hurt.neck = {-16, 14, 0}, hurt.head = {-10, 8, 14}, hurt.jaw = 24, hurt.tail.x = 26;
  play("hurt", {{0, still}, {0.09f, hurt}, {0.18f, hurt}, {0.42f, still}});

  // The legs give way and it rolls onto its side.
  Gesture sink = hurt, down, last;
  // The feet are still held to the ground here, so the legs fold as the hips sink; down sets limp
  // and lets them go with the body.
  sink.hips.y = -size * 0.34f, sink.neck.x = 12, sink.hipsTurn.z = 18;
  // The hip joint rests at size + 0.06, so this leaves it apart * 1.35 above the ground, 0.135 by
  // default.
  down.limp = 1, down.hips = {size * 0.20f, -(size + 0.06f) + p.apart * 1.35f, 0}, down.hipsTurn = {0, 0, 84},
  down.neck = {10, 0, 6}, down.head = {8, 0, 8}, down.jaw = 14, down.tail = {0, 0, 0};
  for (int leg = 0; leg < 4; leg++)
    down.foot[leg] = {leg % 2 ? 0.02f : -0.02f, size * 0.10f,
                      (leg < 2 ? -0.10f : 0.14f) * size + (leg % 2 ? 0.08f * size : 0.f)};
  last = down;
  // A small bounce: up by 3% of size at 0.76, then back to down, which is held to the end.
  last.hips.y += size * 0.03f, last.neck.z = -6;
  play("dead", {{0, still}, {0.12f, hurt}, {0.36f, sink}, {0.66f, down}, {0.76f, last}, {0.88f, down}, {1.1f, down}});
  return clips;
}
}  // namespace art
