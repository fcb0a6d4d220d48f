// How people stand, walk, run, creep, swim, jump and fall.
#include "Moves.h"

#include <cmath>

#include "Gait.h"

namespace art {
// The stance that most others copy before changing what differs: crouching, jumping, landing,
// being hurt and picking up all begin here. A change here therefore moves them too, along with the
// first and last key of the clips that start and end upright.
Stance Standing() {
  Stance s;
  s.hips = {0, -0.018f, 0};
  s.left = Hang(4, 13, 20), s.right = Hang(4, 13, 22);
  s.leftFoot = {{0.035f, 0, 0.03f}, 0, 14, 4}, s.rightFoot = {{0.03f, 0, -0.03f}, 0, 16, 4};
  return s;
}

namespace {
// One foot stands ahead and the other behind with its heel raised by the roll. That suits the
// resting clip; Gaits() puts both feet level again before it walks this stance.
Stance Crouched() {
  Stance s = Standing();
  s.hips = {0, -0.30f, -0.04f}, s.hipsTurn = {24, 0, 0}, s.spine = {16, 0, 0}, s.head = {4, 0, 0}, s.gaze = 0.9f;
  s.left = Hang(20, 18, 62), s.right = Hang(12, 18, 66);
  s.leftFoot = {{0.05f, 0, 0.13f}, 0, 10, 8}, s.rightFoot = {{0.05f, 0, -0.16f}, 26, 14, 10};
  return s;
}
// On hands and knees.
Stance Crawling() {
  Stance s;
  // With the trunk pitched this far, the axes of the hands pitch too: their y runs ahead along the
  // ground and their z points down to it. Crawl() relies on this when it moves them.
  s.hips = {0, -0.43f, -0.12f}, s.hipsTurn = {74, 0, 0}, s.spine = {6, 0, 0}, s.head = {-6, 0, 0}, s.gaze = 0.75f;
  s.left.at = s.right.at = {0.03f, -0.02f, 0.44f};
  s.left.elbow = s.right.elbow = {0.6f, -1, 0}, s.left.along = s.right.along = {0, 1, 0.1f},
  s.left.strike = s.right.strike = {0, 0.2f, 1};
  s.leftFoot = s.rightFoot = {{0.02f, 0.02f, -0.60f}, 145, 0, 0};
  return s;
}
Stance Afloat() {  // upright in the water
  Stance s;
  s.hipsTurn = {8, 0, 0}, s.spine = {-4, 0, 0};
  s.left = s.right = Hand{{0.26f, -0.20f, 0.22f}, {0.4f, -1, -0.5f}, {0, 0.2f, 1}, {0.9f, -0.3f, 0.5f}};
  s.leftFoot = s.rightFoot = {{0.05f, 0.10f, -0.02f}, 40, 10, 10};
  return s;
}
// Flat in the water, the back at the surface: as high as the shoulders of a standing figure.
Stance Swimming() {
  Stance s;
  s.hips = {0, 0.36f, -0.1f}, s.hipsTurn = {86, 0, 0}, s.spine = {-6, 0, 0}, s.head = {-14, 0, 0}, s.gaze = 0.45f;
  // As the body lies flat, y is the way ahead for the hands, so 0.48 means stretched out past the
  // head. swim_move reaches the same 0.48 at the far end of its stroke.
  s.left = s.right = Hand{{0.02f, 0.48f, 0.05f}, {1, 0.2f, 0}, {0.5f, 0.2f, 1}, {0, 1, 0}};
  s.leftFoot = s.rightFoot = {{-0.02f, 1.08f, -0.93f}, 150, 0, 0};
  return s;
}

// A gait ahead, and the same to every other side: the hips turn half into the way, the chest stays ahead. Going back is
// slower, as it is in the game.
void EveryWay(std::vector<Clip>& clips, const Gait& ahead) {
  clips.push_back(Walk(ahead));
  constexpr float BACK = 0.75f;
  struct Way {
    const char* name;
    float left;  // degrees from ahead
  };
  for (const auto& [name, left] : {Way{"_forward_left", 45},
                                   {"_left", 90},
                                   {"_back_left", 135},
                                   {"_back", 180},
                                   {"_back_right", -135},
                                   {"_right", -90},
                                   {"_forward_right", -45}}) {
    // A fresh copy for each direction, so the scaling below doesn't pile up from one to the next.
    Gait g = ahead;
    g.name += name, g.way = {std::sin(glm::radians(left)), std::cos(glm::radians(left))};
    const bool isBack = std::abs(left) > 100;
    // Going back, the hips turn by what is left from straight behind, so they don't swing round.
    // Left (90) gives 54 degrees, back left (135) gives (135 - 180) * 0.6 = -27, and straight back
    // gives 0.
    const float turn = (isBack ? left - std::copysign(180.f, left) : left) * 0.6f, aside = std::abs(g.way.x);
    if (isBack) {
      // For the run this makes 4.2 into 3.15 and a lean of 12 into -2.4, a little backwards. Tuck
      // and both rolls are replaced or dropped, not scaled from the gait ahead.
      g.speed *= BACK, g.ahead = -0.02f, g.lift *= 0.8f, g.tuck = 0, g.strikeRoll = 16, g.pushRoll = -12;
      g.lean = -0.2f * ahead.lean, g.turn *= 0.6f;
    } else {
      // The more sideways the way, the less of the forward stride stays. Straight to the side a
      // run keeps a tuck of 0.12, a push of 30 and a lean of 6; ahead, where aside would be 0,
      // nothing would change.
      g.tuck *= 1 - 0.6f * aside, g.pushRoll *= 1 - 0.4f * aside, g.lean *= 1 - 0.5f * aside;
    }
    g.armSwing *= 0.55f, g.armOut += 6;
    // The spine takes back 0.95 of what the hips turn, so at 54 degrees 2.7 remain. This is added
    // to the base stance, so a crouch or a carried staff keeps its own pose beneath.
    g.base.hipsTurn.y += turn, g.base.spine.y -= turn * 0.95f;
    g.base.leftFoot.yaw += turn, g.base.rightFoot.yaw -= turn;
    // Moves one foot back and the other ahead to go with the turned hips. Straight left gives 0.11
    // * sin(54) + 0.03, about 0.12; straight right gives the same with the sign reversed, and
    // straight back gives practically nothing.
    const float apart = 0.11f * std::sin(glm::radians(turn)) + 0.03f * std::copysign(aside, turn);
    g.base.leftFoot.at.z -= apart, g.base.rightFoot.at.z += apart;
    clips.push_back(Walk(g));
  }
}

// Walk and run are made in eight directions and sprint only ahead, 17 clips in all. The same 17
// follow with a staff, then eight for the crouched walk, 42 together.
void Gaits(std::vector<Clip>& clips) {
  const Gait walk{.name = "walk", .drop = 0.052f};
  const Gait run{.name = "run",
                 .speed = 4.2f,
                 .period = 0.6f,
                 .stand = 0.3f,
                 .ahead = -0.04f,
                 .lift = 0.10f,
                 .tuck = 0.30f,
                 .strikeRoll = -8,
                 .pushRoll = 50,
                 .drop = 0.10f,
                 .bounce = 0.035f,
                 .sway = 0.01f,
                 .lean = 12,
                 .turn = 10,
                 .tilt = 3,
                 .armSwing = 42,
                 .armAhead = -8,
                 .armOut = 12,
                 .elbow = 80,
                 .elbowSwing = 16};
  const Gait sprint{.name = "sprint",
                    .speed = 6.2f,
                    .period = 0.5f,
                    .stand = 0.24f,
                    .ahead = -0.07f,
                    .lift = 0.16f,
                    .tuck = 0.42f,
                    .strikeRoll = 4,
                    .pushRoll = 56,
                    .drop = 0.115f,
                    .bounce = 0.04f,
                    .sway = 0.008f,
                    .lean = 24,
                    .turn = 13,
                    .tilt = 3,
                    .armSwing = 62,
                    .armAhead = -4,
                    .armOut = 10,
                    .elbow = 92,
                    .elbowSwing = 18};
  EveryWay(clips, walk), EveryWay(clips, run);
  clips.push_back(Walk(sprint));
  // A staff or great sword is carried in both hands, up past the right shoulder, its foot clear of the knees.
  const auto withStaff = [](Gait gait) {
    // gait is a copy, so the plain gaits stay as they are. The suffix goes on before EveryWay()
    // adds the direction, which gives names such as "walk_staff_back_left".
    gait.name += "_staff";
    gait.carried = Hand{{-0.04f, -0.24f, 0.28f}, {0.9f, -0.8f, -0.4f}, {0.3f, 1, -0.3f}, {0, 0.2f, 1}};
    gait.base.hold = 1, gait.base.grip = -0.15f;
    return gait;
  };
  EveryWay(clips, withStaff(walk)), EveryWay(clips, withStaff(run));
  clips.push_back(Walk(withStaff(sprint)));

  Stance low = Crouched();
  // Both feet begin from the same place under the body, since the split of Crouched() would make
  // one step reach further than the other. The hips also ride higher here, at -0.24 instead of
  // -0.30.
  low.leftFoot = {{0.04f, 0, 0}, 0, 10, 8}, low.rightFoot = {{0.04f, 0, 0}, 0, 10, 8};
  low.hips.y = -0.24f;
  EveryWay(clips, {.name = "crouch_walk",
                   .speed = 1.1f,
                   .period = 0.95f,
                   .stand = 0.6f,
                   .ahead = 0.03f,
                   .lift = 0.08f,
                   .strikeRoll = -6,
                   .pushRoll = 34,
                   .drop = 0.02f,
                   .bounce = 0.012f,
                   .sway = 0.025f,
                   .lean = 0,
                   .turn = 8,
                   .armSwing = 16,
                   .armAhead = 14,
                   .armOut = 16,
                   .elbow = 60,
                   .elbowSwing = 10,
                   .base = low});
}

void Crawl(std::vector<Clip>& clips) {
  // in has to be copied after still is complete. The first and last keys are the same stance, so
  // the loop closes.
  Stance still = Crawling(), in = still;
  in.hips.y -= 0.012f, in.spine.x -= 2, in.head.x += 3;
  clips.push_back(Play("crawl_idle", {{0, still}, {1.1f, in}, {2.3f, still}}, true));
  // A hand and the knee across from it go together.
  constexpr float PERIOD = 0.9f, SPEED = 0.62f;
  Clip move = Record("crawl_move", PERIOD, true, [&](float time) {
    const float w = 2 * PI * time / PERIOD;
    Stance s = still;
    const auto step = [&](float phase) {  // along, up
      // p is the part of the cycle that has passed, 0 to 1, and floor keeps it there when the
      // second phase runs past a full turn. half is half the way covered on the ground: 0.62 * 0.9
      // * 0.3, about 0.167.
      const float p = phase / (2 * PI) - std::floor(phase / (2 * PI)), half = SPEED * PERIOD * 0.3f;
      // On the ground for 0.6 of the cycle, the limb slides back from +half to -half at exactly
      // SPEED, so it seems fixed to the ground while the figure moves on. The 0.3 above is half of
      // this 0.6; change them together.
      if (p < 0.6f) return vec2(half - SPEED * PERIOD * p, 0);
      const float t = (p - 0.6f) / 0.4f;
      // In the air it returns from -half to +half, so both ends meet the ground part without a
      // jump. Midway, at p = 0.8, it is at 0 along and 0.06 up.
      return vec2(-half * std::cos(PI * t), 0.06f * std::sin(PI * t));
    };
    // The second pair runs half a cycle behind. As each is down for 0.6 of the time, both are down
    // together for a tenth of the cycle at each change.
    const vec2 one = step(w), two = step(w + PI);
    s.leftFoot.at += vec3(0, one.y * 0.4f, one.x), s.rightFoot.at += vec3(0, two.y * 0.4f, two.x);
    // Along goes into y and up into negative z, because the hands' axes are pitched with the
    // trunk. The right hand takes the phase of the left foot, and the left hand that of the right.
    s.right.at += vec3(0, one.x * 0.8f, -one.y), s.left.at += vec3(0, two.x * 0.8f, -two.y);
    s.hipsTurn.z = 4 * std::cos(w - 1), s.hipsTurn.y = -5 * std::cos(w), s.spine.z = -6 * std::cos(w - 1);
    s.hips.x = 0.02f * std::cos(w - 1);
    return s;
  });
  // Must stay the speed that step() slides the limbs back with, or hands and knees would skate.
  move.speed = SPEED;
  clips.push_back(move);
}

void Swim(std::vector<Clip>& clips) {
  clips.push_back(Record("swim_idle", 1.6f, true, [](float time) {
    // One full turn over the clip. Everything below uses w or 2 * w, whole turns in a loop, so the
    // end meets the beginning.
    const float w = 2 * PI * time / 1.6f;
    Stance s = Afloat();
    s.hips = {0.01f * std::sin(w), 0.025f * std::sin(2 * w), 0};
    s.spine.z = 2 * std::sin(w);
    for (float side : {1.f, -1.f}) {
      Hand& hand = side > 0 ? s.left : s.right;
      Foot& foot = side > 0 ? s.leftFoot : s.rightFoot;
      // Both hands share one phase and scull twice in each loop, while the feet go round once.
      hand.at += vec3(0.09f * std::cos(2 * w), 0.02f * std::sin(2 * w + 0.6f), 0.05f * std::sin(2 * w));
      hand.strike += vec3(0, 0.25f * std::sin(2 * w), 0);
      // The feet circle half a turn apart: when one is at its highest the other is at its lowest.
      // The factor side changes nothing in the cosine of the height.
      foot.at += vec3(0, 0.07f * std::cos(w * side + (side > 0 ? 0 : PI)), 0.15f * std::sin(w + (side > 0 ? 0 : PI)));
      foot.roll += 16 * std::cos(w + (side > 0 ? 0 : PI));
    }
    return s;
  }));
  // One arm reaches while the other pulls; the feet flutter three times as fast.
  Clip swim = Record("swim_move", 1.4f, true, [](float time) {
    const float w = 2 * PI * time / 1.4f;
    Stance s = Swimming();
    s.spine.y = 16 * std::sin(w), s.hipsTurn.y = 0, s.hipsTurn.z = 0, s.head.y = 8 * std::sin(w);
    s.hips.y += 0.015f * std::sin(2 * w);
    for (float side : {1.f, -1.f}) {
      const float p = w + (side > 0 ? 0 : PI);
      Hand& hand = side > 0 ? s.left : s.right;
      // Ahead (over the head), down through the water, back, and over it again.
      const float up = std::cos(p), deep = std::sin(p);
      // The pull goes down by 0.34 but the return only 0.20 the other way. Both factors meet where
      // deep is 0, so the hand's path has no jump when they switch.
      hand.at = {0.10f + 0.06f * std::abs(deep), 0.06f + 0.42f * up, 0.06f + (deep > 0 ? 0.34f : 0.20f) * deep};
      hand.elbow = {1, 0.2f, deep > 0 ? -0.2f : -1.2f};
      hand.strike = glm::normalize(vec3(0, up + 0.2f, deep + 0.05f)), hand.along = {0.4f, -deep, up};
      Foot& foot = side > 0 ? s.leftFoot : s.rightFoot;
      // Three whole beats in a loop, left and right opposed. A number that isn't whole would break
      // the seam.
      foot.at.y += 0.09f * std::sin(3 * w + (side > 0 ? 0 : PI));
    }
    return s;
  });
  swim.speed = 1.6f;
  clips.push_back(swim);
}

void Air(std::vector<Clip>& clips) {
  // The game lifts the figure; the clips only show how the body does it. The right arm hardly swings: it may hold a
  // blade.
  Stance dip = Standing(), up = Standing(), top = Standing();
  // The first number of the left arm goes from -42 here to 96 in the next stance, that of the
  // right only from -4 to 20.
  dip.hips.y = -0.17f, dip.hipsTurn.x = 18, dip.spine.x = 10, dip.left = Hang(-42, 16, 24),
  dip.right = Hang(-4, 18, 30);
  up.hips.y = 0.02f, up.hipsTurn.x = -2, up.spine.x = -6, up.left = Hang(96, 32, 34), up.right = Hang(20, 30, 40);
  up.leftFoot = {{0.02f, 0.06f, 0.02f}, 52, 6, 0}, up.rightFoot = {{0.02f, 0.05f, -0.06f}, 56, 6, 0};
  top.hipsTurn.x = 8, top.spine.x = 6, top.left = Hang(62, 46, 40), top.right = Hang(48, 48, 44);
  top.leftFoot = {{0.03f, 0.34f, 0.12f}, 28, 6, 6}, top.rightFoot = {{0.03f, 0.17f, -0.20f}, 52, 6, 4};
  // Ends in top, not standing, and fall starts from the same stance, so the one can run on into
  // the other.
  clips.push_back(Play("jump", {{0, Standing()}, {0.10f, dip}, {0.22f, up}, {0.5f, top}}));

  clips.push_back(Record("fall", 0.8f, true, [&](float time) {
    const float w = 2 * PI * time / 0.8f;
    Stance s = top;
    // Each arm circles about a middle value, with the two numbers a quarter turn apart. The right
    // side runs 2 radians from the left, so that the limbs don't move as mirror images.
    s.left = Hang(58 + 12 * std::sin(w), 66 + 10 * std::cos(w), 34),
    s.right = Hang(52 + 12 * std::sin(w + 2), 68 + 10 * std::cos(w + 2), 36);
    s.leftFoot.at += vec3(0, -0.06f + 0.04f * std::sin(w), 0.05f * std::cos(w)),
        s.rightFoot.at += vec3(0, 0.04f * std::sin(w + 2), 0.05f * std::cos(w + 2));
    s.spine.z = 3 * std::sin(w);
    return s;
  }));

  Stance touch = Standing(), deep = Standing(), rise = Standing();
  touch.hips.y = -0.06f, touch.left = Hang(48, 52, 30), touch.right = Hang(40, 54, 30), touch.leftFoot.roll = 16,
  touch.rightFoot.roll = 16;
  deep.hips = {0, -0.31f, -0.05f}, deep.hipsTurn.x = 30, deep.spine.x = 20, deep.head.x = 8,
  deep.left = Hang(28, 30, 34), deep.right = Hang(18, 34, 30);
  deep.leftFoot = {{0.06f, 0, 0.06f}, 6, 16, 12}, deep.rightFoot = {{0.05f, 0, -0.05f}, 16, 16, 12};
  rise.hips.y = -0.05f, rise.hipsTurn.x = 5, rise.spine.x = -2;
  // The hips sink from -0.06 at the touch to -0.31 within 0.11 s, then take more than three times
  // as long to come up. The quick drop carries the weight of the landing.
  clips.push_back(Play("land", {{0, touch}, {0.11f, deep}, {0.36f, rise}, {0.5f, Standing()}}));
}

void Fate(std::vector<Clip>& clips) {
  Stance hit = Standing(), back = Standing();
  hit.hips = {0.02f, -0.07f, -0.09f}, hit.hipsTurn = {-8, 10, 4}, hit.spine = {-14, 16, 8}, hit.head = {20, -8, -10},
  hit.gaze = 0.4f;
  hit.left = Hang(38, 42, 52), hit.right = Hang(24, 50, 48);
  hit.rightFoot = {{0.05f, 0, -0.13f}, 14, 18, 6}, hit.leftFoot = {{0.05f, 0, 0.05f}, -10, 14, 6};
  back.hips = {0, -0.05f, -0.02f}, back.spine = {8, -3, 0}, back.head = {4, 0, 0};
  clips.push_back(Play("hurt", {{0, Standing()}, {0.09f, hit}, {0.28f, back}, {0.45f, Standing()}}, false, -1, 0.03f));

  // Struck, knees give way, on the back, a last small bounce.
  Stance reel = hit, knees = hit, lie = hit, bounce;
  reel.spine = {-20, 10, 4}, reel.hips = {0, -0.05f, -0.10f};
  knees.hips = {0.03f, -0.46f, -0.26f}, knees.hipsTurn = {-34, 8, 4}, knees.spine = {16, 6, 4}, knees.head = {20, 0, 0},
  knees.gaze = 0.2f;
  knees.left = Hang(52, 52, 44), knees.right = Hang(40, 56, 40);
  knees.leftFoot = {{0.06f, 0, 0.12f}, -6, 20, 16}, knees.rightFoot = {{0.06f, 0, 0.05f}, 8, 22, 16};
  lie.hips = {0, -0.765f, -0.50f}, lie.hipsTurn = {-86, 4, 0}, lie.spine = {10, 0, 0}, lie.head = {4, 14, 0},
  lie.gaze = 0;
  lie.left = Hand{{0.30f, -0.36f, -0.07f}, {0.6f, 0.3f, -1}, {-0.4f, 0.2f, 1}, {0.6f, -0.8f, 0}};
  lie.right = Hand{{0.42f, 0.02f, -0.07f}, {0.2f, -1, -0.4f}, {0.3f, 1, -0.06f}, {0.9f, 0.4f, 0}};
  lie.leftFoot = {{0.09f, 0.01f, 0.27f}, -62, 28, 20}, lie.rightFoot = {{0.07f, 0, 0.10f}, -22, 26, 10};
  // Copied only once lie is complete, so that the bounce differs by just the few changes below and
  // settles back into the same stance.
  bounce = lie;
  bounce.hips.y += 0.05f, bounce.spine.x = 8, bounce.head.x = 12, bounce.left.at.z += 0.16f, bounce.right.at.z += 0.16f,
                          bounce.leftFoot.at.y += 0.06f;
  clips.push_back(
      Play("dead",
           {{0, Standing()}, {0.12f, reel}, {0.42f, knees}, {0.68f, lie}, {0.80f, bounce}, {0.96f, lie}, {1.2f, lie}},
           false, -1, 0.05f));
}

void Work(std::vector<Clip>& clips) {
  Stance bend = Standing(), grab, lift = Standing();
  bend.hips = {0, -0.40f, -0.08f}, bend.hipsTurn = {38, -8, 0}, bend.spine = {34, -14, 0}, bend.head = {14, 0, 0},
  bend.gaze = 0.55f;
  bend.right = Hand{{0.0f, -0.30f, 0.38f}, {0.8f, 0.2f, -0.8f}, {-0.6f, 0.3f, 0.8f}, {0, -1, 0.5f}},
  bend.left = Hang(4, 20, 50);
  bend.leftFoot = {{0.05f, 0, 0.14f}, 0, 12, 10}, bend.rightFoot = {{0.05f, 0, -0.14f}, 30, 14, 12};
  // Copied after bend is finished, so this is a small push further down: the hips go from -0.40 to
  // -0.43 and the right hand from -0.30 to -0.35.
  grab = bend;
  grab.hips.y -= 0.03f, grab.spine.x += 4, grab.right.at += vec3(-0.02f, -0.05f, 0.02f);
  lift.right = Hand{{-0.06f, -0.22f, 0.26f}, {0.8f, -0.6f, -0.6f}, {-0.5f, 0.4f, 0.8f}, {-0.3f, 0.2f, 1}},
  lift.hips.y = -0.05f, lift.spine.x = 5, lift.head.x = 14;
  // The 0.42 passed as the hit is also the time of the grab key. If that key moves, move both.
  clips.push_back(Play("pickup", {{0, Standing()}, {0.30f, bend}, {0.42f, grab}, {0.72f, lift}, {0.95f, Standing()}},
                       false, 0.42f, 0.03f));

  // On one knee, both hands at work on the ground ahead.
  Stance kneel;
  kneel.hips = {0, -0.47f, -0.10f}, kneel.hipsTurn = {22, 0, 0}, kneel.spine = {26, 0, 0}, kneel.head = {18, 0, 0},
  kneel.gaze = 0.6f;
  kneel.leftFoot = {{0.06f, 0, 0.24f}, 0, 12, 14}, kneel.rightFoot = {{0.03f, 0, -0.36f}, 62, 4, 0};
  kneel.left = kneel.right =
      Hand{{-0.08f, -0.28f, 0.34f}, {0.9f, -0.2f, -0.6f}, {-0.4f, 0.5f, 0.8f}, {-0.1f, -1, 0.7f}};
  Stance pull = kneel, reach = kneel;
  // pull and reach are each other's opposite: as one hand is drawn back and up, the other goes
  // ahead and down, and the spine turns 10 degrees to either side. The loop goes from pull to
  // reach and back.
  pull.left.at += vec3(0, 0.12f, -0.08f), pull.right.at += vec3(0.02f, -0.06f, 0.06f), pull.spine = {18, 10, 0};
  reach.left.at += vec3(0, -0.06f, 0.06f), reach.right.at += vec3(0.02f, 0.12f, -0.08f), reach.spine = {30, -10, 0};
  clips.push_back(Play("gather", {{0, pull}, {0.7f, reach}, {1.4f, pull}}, true, -1, 0.06f));

  // On the ground, leaning back a little, one knee up.
  Stance sit, breathe;
  sit.hips = {0, -0.78f, -0.12f}, sit.hipsTurn = {-14, 0, 0}, sit.spine = {24, 0, 0}, sit.head = {4, 0, 0};
  sit.leftFoot = {{0.06f, 0, 0.32f}, 0, 16, 12}, sit.rightFoot = {{0.10f, 0, 0.40f}, -8, 24, 26};
  sit.left = Hand{{-0.02f, -0.18f, 0.38f}, {0.9f, -0.5f, -0.2f}, {-0.9f, 0.2f, 0.3f}, {0, -0.7f, 0.8f}},
  sit.right = Hand{{-0.0f, -0.22f, 0.34f}, {0.9f, -0.5f, -0.2f}, {-0.9f, 0.2f, 0.3f}, {0, -0.7f, 0.8f}};
  breathe = sit;
  breathe.spine.x -= 3, breathe.head = {2, 6, 0};
  clips.push_back(Play("sit", {{0, sit}, {1.4f, breathe}, {2.8f, sit}}, true));

  // Astride a mount: the root sits where the saddle is.
  clips.push_back(Record("ride", 0.7f, true, [](float time) {
    const float w = 2 * PI * time / 0.7f;
    Stance s;
    // The spine leans against the rocking of the hips, half a radian apart: the hips go between 0
    // and 4 degrees, the spine between 0 and 8. This keeps the chest steadier than the seat.
    s.hips = {0, -0.86f + 0.018f * std::sin(w), 0}, s.hipsTurn = {2 + 2 * std::sin(w), 0, 0},
    s.spine = {4 - 4 * std::sin(w + 0.5f), 0, 0};
    s.leftFoot = s.rightFoot = {{0.17f, -0.60f, 0.12f}, -8, 16, 22};
    s.left = s.right = Hand{
        {-0.10f, -0.20f + 0.012f * std::sin(w + 1), 0.30f}, {0.8f, -0.9f, -0.5f}, {-0.2f, 1, 0.4f}, {-0.4f, -0.2f, 1}};
    return s;
  }));
}
}  // namespace

// Gives 57 clips in a fixed order, the two resting ones first. The helpers only add to the end of
// the list and don't read what is there, so their order decides nothing but the order of the
// clips.
std::vector<Clip> Movement() {
  std::vector<Clip> clips;
  Stance out = Standing(), in = Standing();
  in.hips += vec3(0.008f, -0.006f, 0), in.spine = {-2.5f, 1.5f, 0}, in.head = {1.5f, -3, 0}, in.left = Hang(5, 16, 24),
                                       in.right = Hang(6, 16, 27);
  clips.push_back(Play("idle", {{0, out}, {1.15f, in}, {2.4f, out}}, true, -1, 0.12f));
  Stance low = Crouched(), lower = Crouched();
  // Breathing in a crouch: a sink of 0.012 and slightly wider arms. The feet are left alone, so
  // they stay planted through the loop.
  lower.hips.y -= 0.012f, lower.spine.x += 2, lower.left = Hang(22, 20, 66), lower.right = Hang(14, 20, 70);
  clips.push_back(Play("crouch_idle", {{0, low}, {1, lower}, {2.1f, low}}, true, -1, 0.1f));
  Gaits(clips), Crawl(clips), Swim(clips), Air(clips), Fate(clips), Work(clips);
  return clips;
}
}  // namespace art
