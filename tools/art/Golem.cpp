// A boss of stone, who borrows the people's skeleton: slow to begin and hard to stop.
#include <cmath>

#include "Body.h"
#include "Creatures.h"
#include "Gait.h"

namespace art {
namespace {
const Color DARK = Rgb(0x2A2024), WHITE = Rgb(0xFFFFFF);
}  // namespace

// The order matters: bones are reshaped first, then their places summed, stones set on those
// places, the mesh painted and scaled, and last the clips made and fitted to the changed bones.
Model Golem() {
  constexpr float SIZE = 1.9f;
  Model model{HumanoidSkeleton(), {}, {}};
  Skeleton& bones = model.skeleton;
  bones[ROOT].scale = SIZE;
  // Broad in the shoulders, long in the arms.
  for (int arm : {SHOULDER_L, SHOULDER_R}) {
    const float s = arm == SHOULDER_L ? 1.f : -1.f;
    // The shoulder is pushed outwards with the sign of its side, while the two lengths below it
    // are multiplied and so need no sign. The steps 1, 2 and 3 from a shoulder are upper arm,
    // lower arm and hand.
    bones[arm + 1].at += vec3(0.11f * s, 0.02f, 0), bones[arm + 2].at *= 1.12f, bones[arm + 3].at *= 1.12f;
  }
  bones[HEAD].at += vec3(0, -0.06f, 0.06f);
  std::vector<vec3> at;
  // Sums the changed offsets into places in the model. This works in one pass because a parent
  // stands before its children in the skeleton. The root's scale is left out, so the stones are
  // placed at people's size.
  for (const Bone& b : bones) at.push_back(b.parent < 0 ? vec3(0) : at[b.parent] + b.at);

  const Color low = Rgb(0x6E6A78), high = Rgb(0xB9B2AC), moss = Rgb(0x86A84F), glow = Rgb(0x6FF0FF, 0);
  Mesh m;
  const auto stone = [&](vec3 place, vec3 size, unsigned seed, Skin skin, int detail = 0) {
    m.Join(Rock(size, detail, low, high, seed, 0.30f).Move(place).Bones(skin));
  };
  stone({0, 1.28f, 0}, {0.36f, 0.25f, 0.25f}, 3, {UPPER_CHEST}, 1);
  stone({0, 1.02f, 0.01f}, {0.20f, 0.16f, 0.16f}, 4, {SPINE}), stone({0, 0.88f, 0}, {0.23f, 0.13f, 0.17f}, 5, {HIPS});
  stone(at[HEAD] + vec3(0, 0.09f, 0.04f), {0.150f, 0.145f, 0.145f}, 6, {HEAD});
  for (int arm : {SHOULDER_L, SHOULDER_R}) {
    // The seeds grow from the bone number, so no two stones share one: the left arm uses 27 to 30,
    // the right 31 to 34, and the legs 55, 56, 58 and 59.
    const unsigned n = unsigned(arm);
    const vec3 a = at[arm + 1], b = at[arm + 2], c = at[arm + 3], d = glm::normalize(c - b);
    // The second stone sits 65 percent of the way from shoulder to elbow, half plus 0.15, which
    // leaves room for the large one on the shoulder.
    stone(a, {0.165f, 0.150f, 0.160f}, n + 20, {arm + 1}),
        stone((a + b) / 2.f + (b - a) * 0.15f, {0.085f, 0.15f, 0.09f}, n + 21, {arm + 1});
    // The fist lies 0.09 beyond the wrist, in line with the forearm.
    stone((b + c) / 2.f, {0.115f, 0.165f, 0.12f}, n + 22, {arm + 2}),
        stone(c + d * 0.09f, {0.145f, 0.140f, 0.150f}, n + 23, {arm + 3});
  }
  for (int leg : {UPPER_LEG_L, UPPER_LEG_R}) {
    const unsigned n = unsigned(leg);
    const float s = leg == UPPER_LEG_L ? 1.f : -1.f;
    stone((at[leg] + at[leg + 1]) / 2.f + vec3(0.02f * s, 0, 0), {0.135f, 0.255f, 0.14f}, n + 40, {leg}),
        stone((at[leg + 1] + at[leg + 2]) / 2.f + vec3(0.02f * s, 0, 0), {0.145f, 0.25f, 0.145f}, n + 41, {leg + 1});
    m.Join(Chunk(at[leg + 2] + vec3(0.02f * s, -0.035f, 0.045f), {0.24f, 0.11f, 0.32f}, low, 0.035f).Bones({leg + 2}));
  }
  // Moss goes on whatever is above 1.46 and not at the front. This is done before the heart and
  // eyes are joined, which would otherwise be creased and painted too, and before scaling, as the
  // limits are in people's measures.
  m.Crease(12).Paint([&](vec3 p, Color c) { return p.y > 1.46f && p.z < 0.1f ? Mix(c, moss, 0.7f) : c; });
  // Its heart and eyes shine.
  m.Join(Lathe({{-0.075f, 0, glow}, {0, 0.055f, glow}, {0.075f, 0, WHITE * vec4(1, 1, 1, 0)}}, 4, OPEN, 10)
             .Move({0, 1.27f, 0.245f})
             .Bones({UPPER_CHEST}));
  for (float s : {1.f, -1.f})
    m.Join(Box(at[HEAD] + vec3(0.055f * s, 0.115f, 0.165f), {0.050f, 0.028f, 0.05f}, glow).Bones({HEAD}));
  // Matches the scale set on the root bone. Both use SIZE, so that skin and skeleton stay the same
  // size.
  m.Scale(vec3(SIZE));
  model.parts.push_back({"golem", m});

  // Everything it does is slow to begin and hard to stop.
  Stance still, breathe, raise, slam, sunk, grab, lift, hurl, reel, kneel, fall;
  // The other poses are copied from this one, directly or through raise, slam or kneel, and then
  // altered. A change here therefore reaches all of them except where they set their own value,
  // and a pose must be complete before it is copied.
  still.hips.y = -0.07f, still.spine = {12, 0, 0}, still.head = {2, 0, 0}, still.left = still.right = Hang(10, 24, 26);
  still.leftFoot = still.rightFoot = {{0.07f, 0, 0}, 0, 16, 10};
  breathe = still, breathe.spine.x = 8, breathe.hips.y = -0.055f, breathe.left = breathe.right = Hang(12, 28, 30);
  raise = still, raise.hips = {0, -0.02f, -0.08f}, raise.hipsTurn.x = -8, raise.spine.x = -16, raise.head.x = 8;
  raise.left = raise.right = {{0.10f, 0.44f, 0.02f}, {1, 0.2f, 0.2f}, {-0.4f, 0, -1}, {-0.2f, 1, 0}};
  slam = still, slam.hips = {0, -0.30f, 0.05f}, slam.hipsTurn.x = 36, slam.spine.x = 40, slam.head.x = -6;
  slam.left = slam.right = {{-0.02f, -0.24f, 0.42f}, {1, 0, -0.3f}, {-0.4f, 0.6f, 0.5f}, {-0.1f, -0.6f, 1}};
  slam.leftFoot = slam.rightFoot = {{0.10f, 0, 0}, 4, 20, 16};
  sunk = slam, sunk.hips.y -= 0.02f, sunk.spine.x += 3;
  // A rock that lies before its feet goes up between its fists, and off.
  grab = slam, grab.hold = 1, grab.grip = 0.45f;
  grab.right = {{-0.07f, -0.26f, 0.40f}, {1, 0, -0.3f}, {-1, 0, 0}, {0, -0.6f, 1}};
  lift = raise, lift.hold = 1, lift.grip = 0.45f;
  lift.right = {{-0.07f, 0.42f, 0.02f}, {1, 0.2f, 0.2f}, {-1, 0, 0}, {0, 1, 0}};
  hurl = still, hurl.hips = {0, -0.12f, 0.08f}, hurl.hipsTurn.x = 16, hurl.spine.x = 18, hurl.head.x = -4;
  hurl.left = hurl.right = {{-0.04f, 0.20f, 0.42f}, {1, 0.2f, 0}, {-0.4f, 0.6f, 0.5f}, {-0.1f, 0.2f, 1}};
  hurl.leftFoot = {{0.08f, 0, 0.16f}, 0, 16, 12};
  reel = still, reel.hips = {0.03f, -0.06f, -0.09f}, reel.spine = {-12, 14, 6}, reel.head = {10, 0, -8},
  reel.left = Hang(30, 40, 40), reel.right = Hang(16, 44, 36);
  kneel = still, kneel.hips = {0, -0.44f, -0.02f}, kneel.hipsTurn.x = 14, kneel.spine.x = 30, kneel.head.x = 26,
  kneel.gaze = 0.3f, kneel.left = kneel.right = Hang(2, 20, 14);
  kneel.leftFoot = kneel.rightFoot = {{0.08f, 0.01f, -0.30f}, 66, 10, 10};
  fall = kneel, fall.hips = {0, -0.74f, 0.10f}, fall.hipsTurn.x = 82, fall.spine.x = 4, fall.head = {-4, 24, 0},
  fall.gaze = 0;
  fall.left = fall.right = {{0.26f, 0.20f, 0.05f}, {1, -0.4f, 0}, {0, 1, 0}, {0.4f, 1, 0.2f}},
  fall.leftFoot = fall.rightFoot = {{0.10f, 0.02f, -0.62f}, 130, 6, 6};
  auto& clips = model.clips;
  clips.push_back(Play("idle", {{0, still}, {1.6f, breathe}, {3.2f, still}}, true, -1, 0.15f));
  Stance base = still;
  // The hips go back to 0 because the gait brings its own drop. Otherwise the two would add up,
  // -0.07 and -0.08, and the walk would sink to -0.15.
  base.leftFoot = base.rightFoot = {{0.05f, 0, 0}, 0, 14, 8}, base.hips.y = 0;
  Gait gait{.name = "walk",
            .speed = 0.85f,
            .period = 1.3f,
            .stand = 0.62f,
            .lift = 0.11f,
            .strikeRoll = -10,
            .pushRoll = 24,
            .drop = 0.08f,
            .bounce = 0.026f,
            .sway = 0.05f,
            .lean = 4,
            .turn = 12,
            .tilt = 6,
            .armSwing = 22,
            .armAhead = 8,
            .armOut = 24,
            .elbow = 24,
            .elbowSwing = 8,
            .base = base};
  clips.push_back(Walk(gait));
  // Whatever isn't set here stays as in the walk. With stand at 0.44 both feet are off the ground
  // for 12 percent of the period, and Walk turns the bounce round because it is below 0.5.
  gait.name = "run", gait.speed = 2.1f, gait.period = 0.8f, gait.stand = 0.44f, gait.drop = 0.11f, gait.lean = 14,
  gait.armSwing = 38, gait.elbow = 44, gait.lift = 0.14f;
  clips.push_back(Walk(gait));
  // Counts on walk and run being the second and third clip. The strides grow with the body, so the
  // walk's 0.85 becomes 1.615 and the run's 2.1 becomes 3.99; without it the feet would slide.
  for (int i : {1, 2}) clips[size_t(i)].speed *= SIZE;
  // A pose given twice in a row is held: the fists stay up from 0.62 to 0.80 and come down in the
  // next 0.18 seconds.
  clips.push_back(
      Play("attack",
           {{0, still}, {0.62f, raise}, {0.80f, raise}, {0.98f, slam}, {1.10f, sunk}, {1.35f, slam}, {1.9f, still}},
           false, 0.97f, 0.02f));
  clips.push_back(Play("throw",
                       {{0, still},
                        {0.45f, grab},
                        {0.60f, grab},
                        {1.05f, lift},
                        {1.25f, lift},
                        {1.42f, hurl},
                        {1.55f, hurl},
                        {2.1f, still}},
                       false, 1.36f, 0.02f));
  clips.push_back(Play("hurt", {{0, still}, {0.12f, reel}, {0.26f, reel}, {0.6f, still}}));
  // Ends in fall and not in still, so the body is left lying.
  clips.push_back(Play("dead", {{0, still}, {0.15f, reel}, {0.60f, kneel}, {0.95f, kneel}, {1.45f, fall}, {1.8f, fall}},
                       false, -1, 0.04f));
  // These poses were made for people's measures: only the hips may move from their place.
  for (Clip& clip : clips)
    for (Pose& pose : clip.frames)
      for (size_t b = 0; b < pose.size(); b++) {
        // Without this the frames would pull the longer arms and broader shoulders back to the
        // shared skeleton's offsets.
        if (b != HIPS) pose[b].at = bones[b].at;
        // Puts the root's SIZE into every frame as well, since a frame carries its own scale.
        pose[b].scale = vec3(bones[b].scale);
      }
  return model;
}
}  // namespace art
