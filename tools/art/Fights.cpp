// How people strike, shoot and work magic. Every blow draws back first, lands hard and comes to rest softly.
#include <cmath>

#include "Joints.h"
#include "Moves.h"

namespace art {
namespace {
// Left foot ahead, knees soft, hands up.
Stance Ready() {
  // Most fighting stances are copies of this one with a few changes, so a change here moves them
  // too. Positions of hands and feet count x outwards on their own side, for the left as for the
  // right; a negative x reaches across the body.
  Stance s;
  s.hips = {0, -0.075f, 0}, s.hipsTurn = {6, -18, 0}, s.spine = {6, 4, 0};
  s.left = Hand{{0.02f, -0.22f, 0.26f}, {0.7f, -0.8f, -0.4f}, {-0.3f, 1, 0.5f}, {-0.2f, -0.1f, 1}};
  s.right = Hand{{0.10f, -0.28f, 0.20f}, {0.6f, -0.7f, -0.8f}, {-0.15f, 0.75f, 0.7f}, {0, -0.5f, 1}};
  s.leftFoot = {{0.04f, 0, 0.15f}, 0, 6, 8}, s.rightFoot = {{0.06f, 0, -0.17f}, 8, 30, 10};
  return s;
}
Stance With(Stance s, const std::function<void(Stance&)>& change) {
  // The stance comes in by value, so the change touches a copy and the caller's stance stays as it
  // was. What the change doesn't set is kept from that stance.
  change(s);
  return s;
}
// Waits with something in its hands.
Clip Wait(const std::string& name, const Stance& still) {
  // One slow breath: the hips sink by 8 mm while both hands rise by as much. The clip starts and
  // ends with the same stance, so it can repeat without a jump.
  const Stance in = With(still, [](Stance& s) {
    s.hips.y -= 0.008f, s.spine.x -= 2, s.head.x += 1.5f, s.right.at.y += 0.008f, s.left.at.y += 0.008f;
  });
  return Play(name, {{0, still}, {1.2f, in}, {2.4f, still}}, true, -1, 0.1f);
}
// The same with the other hand.
std::vector<Key> Mirrored(std::vector<Key> keys) {
  for (Key& key : keys) {
    Stance& s = key.stance;
    // Hands and feet only change places, because their x already counts outwards on either side.
    // The hips have one x for the whole body, which must change its sign. Of the turns, y and z
    // are reversed, while x, the bend forwards or back, is the same for both sides.
    std::swap(s.left, s.right), std::swap(s.leftFoot, s.rightFoot);
    s.hips.x *= -1;
    for (vec3* turn : {&s.hipsTurn, &s.spine, &s.head}) turn->y *= -1, turn->z *= -1;
  }
  return keys;
}
// The weight goes onto the front foot.
void Lunge(Stance& s, float far) {
  // A far of 1 lowers the hips by 5 cm and brings them 13 cm forward. This is added to what the
  // stance has, but the roll of the rear foot is set anew: 8 for far = 0, 34 for 1. Call it before
  // smaller changes to the same values.
  s.hips += vec3(0, -0.05f * far, 0.13f * far);
  s.rightFoot.roll = 8 + 26 * far;
}

void Blades(std::vector<Clip>& clips) {
  const Stance ready = Ready();
  // From over the right shoulder down to the left hip.
  const Stance back = With(ready, [](Stance& s) {
    s.hips += vec3(0, 0.015f, -0.05f), s.hipsTurn.y = -34, s.spine = {-6, -34, -6}, s.head = {0, 0, 0};
    s.right = {{0.16f, 0.22f, -0.06f}, {1, 0.2f, -0.4f}, {-0.1f, 0.75f, -0.9f}, {0.2f, 1, 0.5f}};
    s.left = {{0.02f, -0.12f, 0.36f}, {0.8f, -0.7f, -0.2f}, {-0.3f, 1, 0.4f}, {-0.2f, 0, 1}};
  });
  const Stance land = With(ready, [](Stance& s) {
    Lunge(s, 1), s.hipsTurn.y = 8, s.hipsTurn.x = 12, s.spine = {14, 20, 6};
    s.right = {{-0.06f, -0.10f, 0.46f}, {0.9f, -0.8f, 0}, {-0.35f, 0.12f, 1}, {-0.6f, -0.8f, 0}};
    s.left = {{0.16f, -0.30f, -0.05f}, {0.6f, 0.2f, -1}, {0, 0.2f, 1}, {0.1f, -1, 0.2f}};
  });
  // Built on land instead of ready, so that the lunge and the feet stay as they were while the
  // arms and the chest swing on.
  const Stance through = With(land, [](Stance& s) {
    s.hipsTurn.y = 18, s.spine = {20, 36, 8};
    s.right = {{-0.34f, -0.32f, 0.20f}, {0.6f, -0.4f, 0.6f}, {-1, -0.35f, 0.25f}, {-0.3f, -0.4f, -1}};
    s.left = {{0.20f, -0.30f, -0.14f}, {0.6f, 0.2f, -1}, {0, 0.2f, 1}, {0.1f, -1, 0.2f}};
  });
  // Two keys with the same stance hold it for a while, as through does for a tenth of a second.
  // The stroke from back to land takes 0.12 s, against 0.22 s for drawing back and 0.28 s for the
  // return. Both ends are ready, so that blows can follow each other.
  const std::vector<Key> slash{{0, ready},       {0.22f, back},    {0.34f, land},
                               {0.42f, through}, {0.52f, through}, {0.8f, ready}};
  clips.push_back(Play("attack_sword_1", slash, false, 0.35f, 0.015f));
  clips.push_back(Play("attack_left_1", Mirrored(slash), false, 0.35f, 0.015f));

  // Backhand, from the left hip up to the right.
  const Stance coil = With(ready, [](Stance& s) {
    s.hips += vec3(0, -0.02f, -0.02f), s.hipsTurn.y = 10, s.spine = {10, 34, 6};
    s.right = {{-0.34f, -0.14f, 0.20f}, {0.7f, -0.3f, 0.7f}, {-0.8f, 0.2f, -0.7f}, {0.6f, 0, -0.8f}};
    s.left = {{0.10f, -0.26f, 0.18f}, {0.7f, -0.5f, -0.8f}, {0, 0.6f, 1}, {0, -0.6f, 1}};
  });
  const Stance cut = With(ready, [](Stance& s) {
    Lunge(s, 0.9f), s.hipsTurn.y = -14, s.spine = {6, -10, -4};
    s.right = {{0.04f, -0.02f, 0.47f}, {0.6f, -1, 0}, {-0.15f, 0.15f, 1}, {1, 0.3f, 0}};
    s.left = {{0.24f, -0.26f, -0.05f}, {0.5f, -0.2f, -1}, {0, 0.2f, 1}, {0.4f, -1, 0}};
  });
  // Only the right arm and the turn of the body go on from cut; the left hand keeps its place. The
  // chest goes from 44 degrees in coil over -24 to -68 here, the opposite way to the first blow.
  const Stance open = With(cut, [](Stance& s) {
    s.hipsTurn.y = -34, s.spine = {0, -34, -6};
    s.right = {{0.40f, 0.10f, 0.18f}, {0.2f, -1, -0.3f}, {0.9f, 0.5f, -0.2f}, {0.1f, 0.2f, -1}};
  });
  const std::vector<Key> backhand{{0, ready},    {0.20f, coil}, {0.32f, cut},
                                  {0.40f, open}, {0.50f, open}, {0.76f, ready}};
  clips.push_back(Play("attack_sword_2", backhand, false, 0.33f, 0.015f));
  clips.push_back(Play("attack_left_2", Mirrored(backhand), false, 0.33f, 0.015f));

  // Straight ahead from the hip, with the whole body behind the point.
  const Stance aim = With(ready, [](Stance& s) {
    s.hips += vec3(0, -0.02f, -0.07f), s.hipsTurn.y = -36, s.spine = {2, -26, 0};
    s.right = {{0.12f, -0.24f, -0.06f}, {0.3f, -0.2f, -1}, {-0.55f, 0.1f, 1}, {-0.2f, -1, 0}};
    s.left = {{-0.04f, -0.10f, 0.38f}, {0.8f, -0.8f, 0}, {-0.4f, 1, 0.2f}, {-0.2f, 0.3f, 1}};
  });
  // The hips add to the reach: aim holds them 7 cm back and this lunge brings them 0.13 * 1.3 =
  // 0.169 forward, about 24 cm in all. In the clip the stab takes a tenth of a second and is then
  // held for as long.
  const Stance stab = With(ready, [](Stance& s) {
    Lunge(s, 1.3f), s.hipsTurn.y = 12, s.spine = {16, 26, 0};
    s.right = {{0.18f, 0.02f, 0.45f}, {0.8f, -0.8f, 0}, {0.6f, 0.36f, 0.8f}, {0, -1, 0.4f}};
    s.left = {{0.18f, -0.26f, -0.08f}, {0.5f, 0, -1}, {0, 0.3f, 1}, {0.2f, -1, 0.2f}};
  });
  clips.push_back(Play("attack_stab", {{0, ready}, {0.20f, aim}, {0.30f, stab}, {0.40f, stab}, {0.7f, ready}}, false,
                       0.30f, 0.01f));

  // What is heavy at its end comes down from over the head: axes, maces, and tools on wood and stone.
  const Stance lift = With(ready, [](Stance& s) {
    s.hips += vec3(0, 0.03f, -0.06f), s.hipsTurn = {-6, -26, 0}, s.spine = {-14, -20, -4};
    s.right = {{0.08f, 0.32f, 0.02f}, {1, 0.2f, 0.1f}, {0.1f, 0.5f, -1}, {0, 1, 0.5f}};
    s.left = {{0.02f, -0.14f, 0.36f}, {0.8f, -0.7f, -0.2f}, {-0.3f, 1, 0.4f}, {-0.2f, 0, 1}};
  });
  const Stance chop = With(ready, [](Stance& s) {
    Lunge(s, 1.2f), s.hips.y -= 0.05f, s.hipsTurn = {20, 6, 0}, s.spine = {24, 16, 2};
    s.right = {{-0.10f, -0.12f, 0.44f}, {0.9f, -0.6f, 0}, {-0.3f, 0.55f, 1}, {0, -1, 0.2f}};
    s.left = {{0.18f, -0.28f, -0.06f}, {0.5f, 0, -1}, {0, 0.3f, 1}, {0.2f, -1, 0.2f}};
  });
  // After the blow the tool sinks in a little further: the hand drops 6 cm and the far end tips
  // down. It starts from chop, so nothing else moves between the two keys.
  const Stance stuck = With(chop, [](Stance& s) { s.spine.x += 5, s.right.at.y -= 0.06f, s.right.along.y -= 0.25f; });
  clips.push_back(
      Play("attack_chop",
           {{0, ready}, {0.28f, lift}, {0.34f, lift}, {0.45f, chop}, {0.51f, stuck}, {0.63f, stuck}, {0.95f, ready}},
           false, 0.46f, 0.012f));

  // Both hands bring it down from over the head.
  const auto two = [](Stance s, float grip = -0.13f) {
    // Each key of the two-handed clips goes through here, so that hold and grip don't change in
    // the middle of a blow. The stances themselves spell out only the right hand.
    s.hold = 1, s.grip = grip;
    return s;
  };
  // The waiting clip and both two-handed attacks begin and end with this stance, so they join
  // without a jump. Whoever changes it changes all three.
  const Stance guard = two(With(ready, [](Stance& s) {
    s.right = {{-0.06f, -0.26f, 0.28f}, {0.8f, -0.8f, -0.3f}, {-0.1f, 0.9f, 0.5f}, {0, -0.5f, 1}};
  }));
  clips.push_back(Wait("idle_two_hand", guard));
  const Stance high = two(With(ready, [](Stance& s) {
    s.hips += vec3(0, 0.03f, -0.07f), s.hipsTurn = {-8, -26, 0}, s.spine = {-18, -10, -4}, s.head = {6, 0, 0};
    s.right = {{-0.04f, 0.30f, 0.10f}, {1, 0.5f, 0.4f}, {0.1f, 0.35f, -1}, {0, 1, 0.3f}};
  }));
  // The drops add up: 0.075 from Ready, 0.065 from the lunge and 0.08 more put the hips 22 cm
  // down, and sunk adds another 2 cm.
  const Stance smash = two(With(ready, [](Stance& s) {
    Lunge(s, 1.3f), s.hips.y -= 0.08f, s.hipsTurn = {24, 6, 0}, s.spine = {28, 8, 2}, s.head = {-4, 0, 0};
    s.right = {{-0.14f, -0.14f, 0.42f}, {1, -0.5f, 0}, {-0.05f, 0.75f, 1}, {0, -1, -0.1f}};
  }));
  const Stance sunk = two(With(
      smash, [](Stance& s) { s.hips.y -= 0.02f, s.spine.x += 6, s.right.at.y -= 0.07f, s.right.along.y -= 0.3f; }));
  clips.push_back(
      Play("attack_two_hand",
           {{0, guard}, {0.36f, high}, {0.44f, high}, {0.56f, smash}, {0.64f, sunk}, {0.80f, sunk}, {1.15f, guard}},
           false, 0.57f, 0.01f));

  // A wide sweep from the right, as high as the belt.
  const Stance wind = two(With(ready, [](Stance& s) {
    s.hips += vec3(0, -0.02f, -0.06f), s.hipsTurn = {2, -44, 0}, s.spine = {0, -40, -6};
    s.right = {{0.06f, -0.10f, 0.22f}, {1, -0.1f, -0.5f}, {0.7f, 0.35f, -0.7f}, {0.4f, 0, 1}};
  }));
  const Stance reap = two(With(ready, [](Stance& s) {
    Lunge(s, 1), s.hips.y -= 0.05f, s.hipsTurn = {12, 4, 0}, s.spine = {14, 10, 2};
    s.right = {{-0.12f, -0.14f, 0.42f}, {1, -0.4f, 0}, {-0.1f, 0, 1}, {-1, 0, 0}};
  }));
  const Stance swung = two(With(reap, [](Stance& s) {
    s.hipsTurn.y = 26, s.spine = {12, 38, 6};
    s.right = {{-0.26f, -0.10f, 0.32f}, {0.9f, -0.4f, 0.4f}, {-1, 0.2f, 0.3f}, {-0.3f, 0, -1}};
  }));
  clips.push_back(
      Play("attack_sweep",
           {{0, guard}, {0.34f, wind}, {0.42f, wind}, {0.54f, reap}, {0.62f, swung}, {0.78f, swung}, {1.1f, guard}},
           false, 0.54f, 0.012f));

  // Two blades cross from the outside in, then open again.
  const Stance twin = With(ready, [](Stance& s) {
    // Both hands can share one value, since x counts outwards for each: the result is a mirrored
    // pair, not two hands in one place.
    s.hipsTurn.y = -6,
    s.left = s.right = {{0.12f, -0.26f, 0.24f}, {0.7f, -0.7f, -0.7f}, {0.1f, 0.7f, 0.8f}, {0, -0.6f, 1}};
  });
  const Stance wide = With(twin, [](Stance& s) {
    s.hips += vec3(0, 0.02f, -0.05f), s.spine = {-12, 0, 0};
    s.left = s.right = {{0.30f, 0.20f, -0.04f}, {0.6f, -0.4f, -1}, {0.3f, 1, -0.5f}, {-0.2f, 0.5f, 1}};
  });
  const Stance cross = With(twin, [](Stance& s) {
    Lunge(s, 1), s.spine = {20, 0, 0};
    // The hands cross at different heights, the left one 8 cm above the right, so that they pass
    // over each other instead of meeting.
    s.left = {{-0.10f, -0.06f, 0.44f}, {0.9f, -0.8f, 0}, {-0.5f, 0.1f, 1}, {-0.8f, -0.6f, 0}};
    s.right = {{-0.10f, -0.14f, 0.42f}, {0.9f, -0.8f, 0}, {-0.5f, 0.1f, 1}, {-0.8f, -0.6f, 0}};
  });
  const Stance past = With(cross, [](Stance& s) {
    s.spine.x = 26;
    s.left = {{-0.30f, -0.20f, 0.30f}, {0.8f, -0.4f, 0.4f}, {-1, -0.3f, 0.5f}, {-0.4f, -0.5f, -1}};
    s.right = {{-0.26f, -0.30f, 0.28f}, {0.8f, -0.4f, 0.4f}, {-1, -0.4f, 0.4f}, {-0.4f, -0.5f, -1}};
  });
  clips.push_back(Play("attack_dual",
                       {{0, twin}, {0.24f, wide}, {0.36f, cross}, {0.44f, past}, {0.56f, past}, {0.85f, twin}}, false,
                       0.37f, 0.015f));

  const Stance brace = With(ready, [](Stance& s) {
    s.hips += vec3(0, -0.05f, 0.02f), s.hipsTurn.y = -24, s.spine = {10, 6, 0}, s.head = {6, 0, 0};
    s.left = {{-0.04f, -0.06f, 0.30f}, {0.8f, -0.9f, 0.1f}, {-0.3f, 1, 0.1f}, {-0.9f, 0.1f, 0.5f}};
    s.right = {{0.06f, -0.02f, 0.28f}, {1, -0.7f, -0.2f}, {-1, 0.75f, 0.2f}, {0, 0.2f, 1}};
  });
  const Stance firm = With(brace, [](Stance& s) { s.hips.y -= 0.01f, s.spine.x += 2; });
  clips.push_back(Play("block", {{0, brace}, {0.7f, firm}, {1.4f, brace}}, true));
}

void Fists(std::vector<Clip>& clips) {
  const Stance guard = With(Ready(), [](Stance& s) {
    s.left = {{-0.02f, -0.02f, 0.28f}, {0.6f, -1, 0}, {-0.4f, 1, 0}, {-0.1f, 0.6f, 1}};
    s.right = {{-0.02f, -0.06f, 0.20f}, {0.6f, -1, 0}, {-0.4f, 1, 0}, {-0.1f, 0.6f, 1}};
  });
  // Hips and spine turn the chest back to -56 degrees; in punch they reach 16 + 28 = 44. These 100
  // degrees of turning drive the fist, and the arm only has to stretch.
  const Stance load = With(guard, [](Stance& s) {
    s.hips.z -= 0.04f, s.hipsTurn.y = -34, s.spine = {4, -22, 0};
    s.right = {{0.12f, -0.14f, 0.02f}, {0.4f, -0.6f, -1}, {-0.4f, 1, 0}, {0, 0.1f, 1}};
  });
  const Stance punch = With(guard, [](Stance& s) {
    Lunge(s, 1.1f), s.hipsTurn.y = 16, s.spine = {12, 28, 0};
    s.right = {{-0.10f, 0.02f, 0.49f}, {0.8f, -0.6f, 0}, {-1, 0.1f, 0}, {-0.15f, 0, 1}};
    s.left = {{0.06f, -0.10f, 0.16f}, {0.6f, -1, -0.2f}, {-0.4f, 1, 0}, {-0.1f, 0.6f, 1}};
  });
  const std::vector<Key> blow{{0, guard}, {0.15f, load}, {0.25f, punch}, {0.32f, punch}, {0.55f, guard}};
  clips.push_back(Play("attack_fist", blow, false, 0.26f, 0.01f));
  clips.push_back(Play("attack_fist_left", Mirrored(blow), false, 0.26f, 0.01f));
}

// Times in seconds: the right hand takes an arrow, lays it on the string, draws and releases it.
void DrawString(Clip& clip, float take, float nock, float loose) {
  // This works on the finished frames of a clip, because it needs to know where the hands really
  // are in each. It writes only to the bones of the string and the arrow.
  const Skeleton& skeleton = HumanoidSkeleton();
  for (size_t i = 0; i < clip.frames.size(); i++) {
    Pose& pose = clip.frames[i];
    const float time = float(i) / FRAMES_PER_SECOND;
    // The window includes take but not loose: from loose on, the frames keep the string and the
    // arrow that the clip already had, so the string jumps back from one frame to the next.
    if (time < take || time >= loose) continue;
    const auto now = Matrices(skeleton, pose);
    // The two bones are placed relative to the left hand, so the right fist is brought into the
    // space of that hand first. The matrices come from the pose before it is changed below.
    const mat4 toHand = glm::inverse(now[HAND_L]);
    const vec3 fist = toHand * now[HAND_R_SOCKET][3], rest = skeleton[BOW_STRING].at;
    // Over the left fist, on the side where the bow ends.
    const vec3 over = toHand * now[HAND_L_SOCKET] * vec4(0, 0.06f, 0, 1);
    // Between take and nock the arrow is already in the fist but the string still rests. From nock
    // on the string's middle sits in the fist, too.
    if (time >= nock) pose[BOW_STRING].at = fist;
    // The arrow starts in the fist and points at the spot over the left one; the resting string
    // tells it which way is up. The scale of 1 shows it at full size for as long as it is held.
    pose[BOW_ARROW] = {fist, Aim(FRONT, UP, over - fist, rest - over), vec3(1)};
  }
}

// How the player's own hands are held in first person: low, with the held thing pointing up and ahead.
Stance OwnHand() {
  // Starts from a plain stance and not from Ready, so the crouch and the turned hips of a fighter
  // don't reach the view of one's own hands.
  Stance one;
  one.right = {{0.10f, -0.16f, 0.35f}, {0.7f, -0.8f, -0.2f}, {-0.12f, 0.75f, 0.75f}, {0, -0.6f, 1}};
  one.left = {{0.10f, -0.32f, 0.26f}, {0.9f, -0.6f, -0.2f}, {-0.5f, 0.5f, 0.8f}, {-0.1f, -0.2f, 1}};
  return one;
}
Stance OwnBow() {
  Stance bow = OwnHand();
  bow.left = {{0.12f, -0.20f, 0.40f}, {0.8f, -0.8f, -0.2f}, {-0.05f, 0.85f, 0.5f}, {0, -0.5f, 1}};
  // The free hand goes 20 cm lower than OwnHand has it, to y = -0.36.
  bow.right.at.y -= 0.2f;
  return bow;
}

void Shots(std::vector<Clip>& clips) {
  // The left side faces the aim, so the chest turns right and the head stays on it.
  const Stance side = With(Ready(), [](Stance& s) {
    // The two turns make the 72 degrees on which the directions below rest: 42 from the hips and
    // 30 from the spine. Changing one of them means working out ahead and aheadR again.
    s.hipsTurn = {0, -42, 0}, s.spine = {0, -30, 0}, s.hips.y = -0.05f, s.gaze = 0.97f, s.leftFoot.yaw = -8,
    s.rightFoot.yaw = 60;
  });
  // Ahead, seen from a chest that is turned 72 degrees to the right.
  const vec3 ahead(0.951f, 0, 0.309f), aheadR(-0.951f, 0, 0.309f);
  const auto bow = [&](Stance s, float draw) {
    s.left = {ahead * 0.47f + vec3(0, 0.02f, 0), {0, -1, -0.4f}, {0, 1, 0}, ahead};
    // The string hand, back along the same line up to the cheek.
    const vec3 string = vec3(-0.37f, 0.02f, 0) + aheadR * (0.08f - draw * 0.42f);
    s.right = {string + vec3(0, 0.03f, 0), {0.9f, 0.25f, -0.6f}, {0, 1, 0.1f}, aheadR};
    return s;
  };
  // Between two shots the bow lies low and aside: the face is free.
  const Stance low = With(side, [&](Stance& s) {
    s.hipsTurn.y = -25, s.spine.y = -10,
    s.left = {{0.18f, -0.36f, 0.22f}, {0.5f, -0.4f, -0.9f}, {0.02f, 0.5f, 0.8f}, {0.75f, -0.6f, 0.1f}};
    s.right = Hang(10, 16, 34);
  });
  clips.push_back(Wait("idle_bow", low));
  const Stance nock = bow(side, 0), full = With(bow(side, 1), [](Stance& s) { s.spine.x = -4, s.hips.z -= 0.02f; });
  // After the release the string hand flies out and back while the bow hand drops by 3 cm. It
  // starts from the full draw again, without the backward lean that full adds.
  const Stance loose = With(bow(side, 1), [&](Stance& s) {
    s.right.at += vec3(0.16f, 0.02f, -0.10f), s.left.at += vec3(0, -0.03f, 0.02f), s.spine.x = 2;
  });
  const auto shoot = [&](const char* name, const Stance& rest, float aside) {
    // Only the three shooting stances move aside. The rest at both ends stays put, so the clip
    // still joins the waiting one.
    const auto shifted = [&](Stance s) { return s.hips.x += aside, s; };
    const Stance nocked = shifted(nock), drawn = shifted(full), loosed = shifted(loose);
    clips.push_back(Play(
        name,
        {{0, rest}, {0.22f, nocked}, {0.55f, drawn}, {0.70f, drawn}, {0.76f, loosed}, {0.90f, loosed}, {1.2f, rest}},
        false, 0.72f, 0));
    // This must follow the push at once, since it changes the last clip in the list. Its times
    // belong to the keys above: the string is taken at 0.22, when nocked is reached, and let go at
    // 0.72, between the end of drawn at 0.70 and loosed at 0.76.
    DrawString(clips.back(), 0.12f, 0.22f, 0.72f);
  };
  shoot("attack_bow", low, 0);
  shoot("own_attack_bow", OwnBow(), 0.16f);  // to the left of what one aims at

  // A long gun at the shoulder: the right hand at the lock, the left one along the barrel.
  const auto aim = [](Stance s) {
    s.hold = 0, s.hipsTurn = {2, -30, 0}, s.spine = {4, -14, 0}, s.head = {4, 0, 8};
    // The sine and the cosine of 44 degrees, from 30 in the hips and 14 in the spine. Both hands
    // are set along this one line, 9 cm and 42 cm out from their starting points, so the gun
    // points where the shooter looks. A different turn needs new numbers here.
    const vec3 aheadChest(0.695f, 0, 0.719f);  // of a chest that is turned 44 degrees to the right
    s.right = {vec3(-0.02f, -0.02f, 0.16f) + vec3(-aheadChest.x, 0, aheadChest.z) * 0.09f,
               {1, -0.5f, -0.5f},
               {0, 1, 0},
               {-aheadChest.x, 0, aheadChest.z}};
    s.left = {vec3(-0.36f, -0.04f, 0.16f) + aheadChest * 0.42f,
              {0.2f, -1, 0},
              {-0.5f, 0.6f, 0.5f},
              aheadChest + vec3(0, 0.5f, 0)};
    return s;
  };
  const Stance steady = aim(Ready());
  // Between two shots it lies across the body.
  clips.push_back(Wait("own_gun", With(steady, [](Stance& s) { s.right.at.y -= 0.07f, s.left.at.y -= 0.07f; })));
  clips.push_back(Wait("idle_gun", With(Ready(), [](Stance& s) {
                         s.hipsTurn.y = -10, s.spine = {4, 0, 0};
                         s.right = {
                             {0.04f, -0.30f, 0.22f}, {0.8f, -0.4f, -0.8f}, {0.3f, 0.75f, 0.5f}, {-0.8f, 0.45f, -0.1f}};
                         s.left = {{-0.06f, -0.11f, 0.20f}, {0.7f, -0.9f, 0}, {-0.5f, 0.6f, 0.5f}, {-0.5f, 0.9f, 0.3f}};
                       })));
  // The shoulder is pushed back and the chest leans back by 10 degrees, while the head bends 6
  // forward to make up for part of it. Raising strike lifts the muzzle, as the barrel lies along
  // it. The kick comes within 0.05 s and takes 0.27 s to settle.
  const Stance kick = With(steady, [](Stance& s) {
    s.hips.z -= 0.03f, s.spine += vec3(-10, -6, 0), s.head.x += 6, s.right.at += vec3(0, 0.03f, -0.08f),
        s.left.at += vec3(0, 0.06f, -0.07f);
    s.right.strike.y += 0.22f;
  });
  clips.push_back(
      Play("shoot", {{0, steady}, {0.10f, steady}, {0.15f, kick}, {0.42f, steady}, {0.6f, steady}}, false, 0.1f, 0));

  // The gun stands before the chest, the left hand brings powder and ball, rams twice.
  const Stance upright = With(Ready(), [](Stance& s) {
    s.spine = {14, 6, 0}, s.head = {22, 8, 0}, s.gaze = 0.6f;
    // The barrel follows the last of these directions, which points almost straight up here, so
    // the muzzle is within reach of the left hand.
    s.right = {{-0.08f, -0.24f, 0.26f}, {0.9f, -0.7f, -0.3f}, {0, 0.4f, -1}, {-0.25f, 1, 0.35f}};
    s.left = {{0.06f, -0.38f, 0.06f}, {0.6f, -0.2f, -1}, {0, 0.3f, 1}, {0, -1, 0.2f}};
  });
  const auto ram = [&](float up) {
    // Only the left hand differs from upright. The two heights used below, 0.08 and -0.06, give
    // strokes of 14 cm.
    return With(upright, [&](Stance& s) {
      s.left = {{-0.16f, 0.02f + up, 0.34f}, {0.9f, -0.7f, 0.1f}, {-0.8f, -0.3f, 0.5f}, {-0.3f, -0.9f, 0.5f}};
    });
  };
  clips.push_back(Play("reload",
                       {{0, steady},
                        {0.35f, upright},
                        {0.65f, ram(0.08f)},
                        {0.85f, ram(-0.06f)},
                        {1.0f, ram(0.08f)},
                        {1.15f, ram(-0.06f)},
                        {1.4f, upright},
                        {1.8f, steady}},
                       false, 1.15f, 0.03f));
}

void Magic(std::vector<Clip>& clips) {
  const Stance ready = Ready();
  // A staff is swung round low and thrust ahead, where it lets go of its power.
  const auto two = [](Stance s) {
    s.hold = 1, s.grip = -0.21f;
    return s;
  };
  const Stance hold = two(With(ready, [](Stance& s) {
    s.right = {{-0.02f, -0.20f, 0.30f}, {0.9f, -0.8f, -0.2f}, {0.1f, 1, 0.35f}, {0, -0.3f, 1}};
  }));
  // It stands on the ground beside who leans on it.
  clips.push_back(Wait("idle_staff", With(Standing(), [](Stance& s) {
                         s.right = {{0.25f, -0.20f, 0.24f}, {0.8f, -0.8f, -0.5f}, {-0.05f, 1, 0}, {0, 0, 1}};
                       })));
  // The chest is turned to -60 degrees here and to 16 in thrust, and the hips go from 7 cm behind
  // to about 14 cm ahead of where they stand in ready.
  const Stance gather = two(With(ready, [](Stance& s) {
    s.hips += vec3(0, -0.03f, -0.07f), s.hipsTurn.y = -38, s.spine = {0, -22, -4};
    s.right = {{0.06f, 0.02f, 0.14f}, {1, 0.1f, -0.6f}, {0.2f, 1, -0.55f}, {0, 0.5f, 1}};
  }));
  const Stance thrust = two(With(ready, [](Stance& s) {
    Lunge(s, 1.1f), s.hipsTurn.y = 0, s.spine = {14, 16, 0};
    s.right = {{-0.12f, 0.0f, 0.42f}, {1, -0.7f, 0}, {-0.1f, 0.55f, 1}, {0, -1, 0.5f}};
  }));
  clips.push_back(Play("attack_staff", {{0, hold}, {0.30f, gather}, {0.44f, thrust}, {0.62f, thrust}, {0.95f, hold}},
                       false, 0.45f, 0.015f));

  // A wand needs no more than a flick.
  const Stance cock = With(ready, [](Stance& s) {
    s.hips.z -= 0.03f, s.hipsTurn.y = -28, s.spine = {-4, -16, 0};
    s.right = {{0.14f, 0.06f, 0.08f}, {0.8f, -0.6f, -0.5f}, {0.1f, 1, -0.6f}, {0, 0.6f, 1}};
  });
  const Stance flick = With(ready, [](Stance& s) {
    Lunge(s, 0.6f), s.hipsTurn.y = -2, s.spine = {8, 12, 0};
    s.right = {{-0.06f, -0.02f, 0.46f}, {0.8f, -0.8f, 0}, {-0.2f, 0.15f, 1}, {0, -1, 0.2f}};
    s.left = {{0.14f, -0.26f, 0}, {0.5f, -0.1f, -1}, {0, 0.5f, 1}, {0.2f, -1, 0.4f}};
  });
  clips.push_back(Play("attack_wand", {{0, ready}, {0.22f, cock}, {0.34f, flick}, {0.48f, flick}, {0.75f, ready}},
                       false, 0.35f, 0.02f));

  // While a spell grows between the hands.
  clips.push_back(Record("casting", 1.2f, true, [&](float time) {
    // One full turn in the length of the clip, so the last moment meets the first.
    const float w = 2 * PI * time / 1.2f;
    Stance s = ready;
    s.hips += vec3(0, -0.03f + 0.01f * std::sin(w), 0), s.hipsTurn.y = -8, s.spine = {-2, 4, 0}, s.head = {8, 0, 0};
    // Opposite signs don't make the hands circle each other: x counts outwards for each, so they
    // sway to the same side together while one rises and the other sinks.
    const vec3 round(0.05f * std::cos(w), 0.06f * std::sin(w), 0);
    s.left = {vec3(-0.05f, 0, 0.34f) + round, {0.9f, -0.8f, -0.2f}, {-0.2f, 0.9f, 0.6f}, {-0.5f, 0.3f, 1}};
    s.right = {vec3(-0.05f, 0, 0.34f) - round, {0.9f, -0.8f, -0.2f}, {-0.2f, 0.9f, 0.6f}, {-0.5f, 0.3f, 1}};
    return s;
  }));

  // Power gathers in the drawn-back hand and is pushed out of the palm.
  const Stance draw = With(ready, [](Stance& s) {
    s.hips += vec3(0, -0.02f, -0.06f), s.hipsTurn.y = -32, s.spine = {-4, -26, 0};
    s.right = {{0.14f, -0.08f, -0.04f}, {0.5f, -0.4f, -1}, {0.2f, 1, 0.2f}, {0.1f, 0.4f, 1}};
    s.left = {{-0.04f, -0.04f, 0.42f}, {0.8f, -0.8f, 0}, {-0.5f, 1, 0}, {-0.2f, 0.5f, 1}};
  });
  const Stance push = With(ready, [](Stance& s) {
    Lunge(s, 1), s.hipsTurn.y = 10, s.spine = {10, 22, 0};
    s.right = {{-0.08f, 0.06f, 0.48f}, {0.9f, -0.7f, 0}, {-0.3f, 0.4f, 0.9f}, {0, 1, 0.45f}};
    s.left = {{0.16f, -0.24f, -0.08f}, {0.5f, 0, -1}, {0, 0.4f, 1}, {0.2f, -1, 0.2f}};
  });
  clips.push_back(Play("cast_1",
                       {{0, ready}, {0.34f, draw}, {0.46f, draw}, {0.58f, push}, {0.80f, push}, {1.1f, ready}}, false,
                       0.58f, 0.02f));

  // Both arms rise, the body stretches, and the call goes up to the sky.
  const Stance bow = With(ready, [](Stance& s) {
    s.hips += vec3(0, -0.10f, 0), s.hipsTurn = {14, 0, 0}, s.spine = {18, 0, 0}, s.head = {10, 0, 0};
    s.left = s.right = {{-0.06f, -0.34f, 0.24f}, {0.9f, -0.1f, -0.7f}, {-0.5f, 0.3f, 1}, {-0.3f, -0.8f, 0.6f}};
  });
  const Stance call = With(ready, [](Stance& s) {
    s.hips += vec3(0, 0.07f, 0.03f), s.hipsTurn = {-6, 0, 0}, s.spine = {-16, 0, 0}, s.head = {-20, 0, 0},
                                     s.leftFoot.roll = 12, s.rightFoot.roll = 26;
    s.left = s.right = {{0.22f, 0.42f, 0.10f}, {1, -0.2f, -0.3f}, {0, 0.3f, 1}, {0.3f, 1, -0.2f}};
  });
  clips.push_back(
      Play("cast_2", {{0, ready}, {0.36f, bow}, {0.62f, call}, {0.95f, call}, {1.35f, ready}}, false, 0.62f, 0.03f));

  // Holding back a blow that grows: the body sinks and trembles.
  Clip charge = Record("charge", 0.8f, true, [&](float time) {
    const float w = 2 * PI * time / 0.8f;
    Stance s = ready;
    s.hips += vec3(0, -0.06f + 0.008f * std::sin(w), -0.06f), s.hipsTurn.y = -36,
                                                              s.spine = {8 + 1.5f * std::sin(w), -26, 0};
    // The tremble runs three times as fast as the slow sway. It has to be a whole number of times,
    // or the clip would jump when it starts again. The left hand is shifted by 1 in phase, so that
    // the two don't shake in step.
    s.right = {
        {0.16f, -0.10f + 0.006f * std::sin(3 * w), -0.10f}, {0.7f, 0.2f, -1}, {-0.1f, 0.55f, -1}, {0.3f, 1, 0.4f}};
    s.left = {
        {-0.02f, -0.08f + 0.006f * std::sin(3 * w + 1), 0.40f}, {0.8f, -0.8f, 0}, {-0.5f, 1, 0}, {-0.2f, 0.5f, 1}};
    return s;
  });
  clips.push_back(charge);
}

void OwnHands(std::vector<Clip>& clips) {
  clips.push_back(Wait("own_one_hand", OwnHand()));
  clips.push_back(Wait("own_bow", OwnBow()));
  Stance both = OwnHand();
  // The right hand is set anew for a heavier hold, while the left keeps the values of OwnHand.
  both.hold = 1, both.grip = -0.17f;
  both.right = {{0.00f, -0.13f, 0.38f}, {0.8f, -0.8f, -0.2f}, {0.22f, 0.7f, 0.75f}, {0, -0.6f, 1}};
  clips.push_back(Wait("own_two_hand", both));
}
}  // namespace

std::vector<Clip> Fighting() {
  std::vector<Clip> clips;
  Blades(clips), Fists(clips), Shots(clips), Magic(clips), OwnHands(clips);
  return clips;
}

std::vector<Clip> HumanoidClips() {
  std::vector<Clip> clips = Movement();
  // The fights come after the movements, in the order in which Fighting calls its parts. The clips
  // are moved, because the list they come from ends with the loop.
  for (Clip& clip : Fighting()) clips.push_back(std::move(clip));
  return clips;
}
}  // namespace art
