// Small creatures that share no skeleton with others: a slime and a bat.
#include "Creatures.h"

#include <cmath>

#include "Joints.h"

namespace art {
namespace {
const Color DARK = Rgb(0x2A2024), WHITE = Rgb(0xFFFFFF);
}  // namespace

Model Slime() {
  const Color low = Rgb(0x3F9E5A), middle = Rgb(0x6FD36A), high = Rgb(0xC6F59A);
  Mesh m = Lathe({{0, 0.34f, low},
                  {0.07f, 0.43f, low},
                  {0.24f, 0.41f, middle},
                  {0.43f, 0.30f, middle},
                  {0.57f, 0.14f, high},
                  {0.66f, 0, high}},
                 10, START, 70, 0.5f);
  // The share of the top bone grows with height, from 0 at the ground to 1 at 0.5 and above, so a
  // lean bends the body smoothly.
  for (auto& p : m.points) p.skin = {1, 2, glm::clamp(p.at.y / 0.5f, 0.f, 1.f)};
  Mesh face;
  const auto at = [&](float x, float y, float out = 0) {  // on the skin, looking ahead
    // Repeats the outline of the body as two straight lines: from 0.43 at height 0.07 to about
    // 0.41 at 0.24, then to about 0.30 at 0.43. A change to the outline above must be made here
    // too, and face points must stay between those heights. At x 0.12 and y 0.30, r is 0.375 and z
    // about 0.356. The points get the same bone shares as the body, so the face stays on the skin
    // when it is squashed.
    const float r = (y < 0.24f ? 0.43f - 0.12f * (y - 0.07f) : 0.41f - 0.58f * (y - 0.24f)) + out;
    return face.Add({x, y, std::sqrt(r * r - x * x)}, {1, 2, glm::clamp(y / 0.5f, 0.f, 1.f)});
  };
  for (float s : {1.f, -1.f}) {
    std::vector<int> p;
    for (vec2 c : {vec2(-1, -0.5f), vec2(0, -1), vec2(1, -0.5f), vec2(1, 0.5f), vec2(0, 1), vec2(-1, 0.5f)})
      p.push_back(at(0.12f * s + c.x * 0.036f, 0.30f + c.y * 0.058f, 0.012f));
    face.Quad(p[0], p[1], p[2], p[3], DARK), face.Quad(p[0], p[3], p[4], p[5], DARK);
    // The glint stands out by 0.018 and the eye by 0.012, so the eye can't cover it.
    face.Triangle(at(0.12f * s - 0.006f, 0.315f, 0.018f), at(0.12f * s + 0.024f, 0.315f, 0.018f),
                  at(0.12f * s + 0.012f, 0.345f, 0.018f), WHITE);
  }
  face.Triangle(at(-0.06f, 0.215f, 0.010f), at(0, 0.175f, 0.012f), at(0.06f, 0.215f, 0.010f), DARK);
  m.Join(face);
  // Light that shines through its crown.
  m.Join(Ball({0.13f, 0.46f, 0.13f}, {0.05f, 0.025f, 0.04f}, 5, 2, WHITE, WHITE).Bones({2}));
  const Skeleton skeleton{{"root"}, {"body", 0, {0, 0, 0}}, {"top", 1, {0, 0.42f, 0}}};

  // The slime moves only by being squashed, stretched and bent. Its volume stays the same.
  const auto shape = [&](float tall, vec3 move = vec3(0), vec3 lean = vec3(0), float spread = 1) {
    Pose pose = Rest(skeleton);
    // Width and depth both shrink with the root of the height, so wide * wide * tall stays at 1
    // while spread is 1: a height of 0.70 gives a width of about 1.195. The height must stay above
    // 0.
    const float wide = spread / std::sqrt(tall);
    // The top is a child of the body, so it adds its full lean to the body's two fifths.
    pose[1] = {move, Turn(lean * 0.4f), {wide, tall, wide}};
    pose[2].turn = Turn(lean);
    return pose;
  };
  std::vector<Clip> clips;
  clips.push_back(Film("idle", 1.6f, true, [&](float t) {
    return shape(1 + 0.05f * std::sin(2 * PI * t), {}, {0, 0, 3 * std::sin(2 * PI * t + 1)});
  }));
  const auto hop = [&](const char* name, float length, float far, float high) {
    clips.push_back(Film(
        name, length, true,
        [&, far, high](float t) {
          // It is on the ground for two fifths of the time. The game moves it evenly, so the clip moves the body back
          // first and then forward.
          const float air = glm::clamp((t - 0.3f) / 0.6f, 0.f, 1.f), tall = Along({{0, 0.86f},
                                                                                   {0.16f, 0.70f},
                                                                                   {0.36f, 1.28f},
                                                                                   {0.62f, 1.0f},
                                                                                   {0.84f, 1.16f},
                                                                                   {0.93f, 0.72f},
                                                                                   {1, 0.86f}},
                                                                                  t);
          // The game adds far * t, so on screen the body is at far * (Eased(air) + 0.15), which
          // stands still while air is 0 or 1, before t 0.3 and after 0.9. For the walk, place is
          // 0.09 at t 0, -0.09 at 0.3, 0.15 at 0.9 and 0.09 again at 1, so the loop closes.
          const float place = far * (Eased(air) - t) + far * 0.15f;
          return shape(tall, {0, high * 4 * air * (1 - air), place}, {10 * std::sin(PI * air) * (1 - 2 * air), 0, 0});
        },
        -1, far / length));
  };
  hop("walk", 0.8f, 0.6f, 0.22f), hop("run", 0.55f, 1.1f, 0.34f);
  clips.push_back(Film(
      "attack", 0.9f, false,
      [&](float t) {
        return shape(Along({{0, 1}, {0.32f, 0.62f}, {0.46f, 1.45f}, {0.56f, 0.80f}, {0.75f, 1.08f}, {1, 1}}, t),
                     {0, Along({{0.32f, 0}, {0.45f, 0.26f}, {0.58f, 0}}, t),
                      Along({{0, 0}, {0.32f, -0.12f}, {0.50f, 0.42f}, {0.62f, 0.36f}, {1, 0}}, t)},
                     {Along({{0, 0}, {0.32f, -14}, {0.46f, 30}, {0.7f, 0}}, t), 0, 0});
      },
      0.5f));
  clips.push_back(Film("hurt", 0.45f, false, [&](float t) {
    // The wobble fades with (1 - t) and is gone at t 1, so the clip ends in the rest pose.
    return shape(1 + 0.30f * std::sin(t * 14) * (1 - t) * (1 - t), {0, 0, Along({{0, 0}, {0.25f, -0.12f}, {1, 0}}, t)},
                 {-22 * std::sin(t * 9) * (1 - t), 0, 0});
  }));
  clips.push_back(Film("dead", 1.0f, false, [&](float t) {
    // The last height of 0.16 alone would make it 2.5 times as wide; the spread of 0.62 holds that
    // to 1.55. Here the volume does shrink.
    return shape(Along({{0, 1}, {0.15f, 1.25f}, {0.45f, 0.30f}, {0.6f, 0.36f}, {1, 0.16f}}, t), {}, {},
                 Along({{0.2f, 1}, {1, 0.62f}}, t));
  }));
  return {skeleton, {{"slime", m}}, clips};
}

Model Bat() {
  constexpr float HEIGHT = 1.3f;
  const Color fur = Rgb(0x6A4A78), light = Rgb(0x9A74A8), skin = Rgb(0xB0607A), wing = Rgb(0x4A3558);
  const vec3 root1{0.09f, HEIGHT + 0.05f, 0}, joint{0.42f, HEIGHT + 0.16f, 0.02f};
  // Each bone is placed relative to its parent, hence the differences. The right wing's bones are
  // the left one's numbers plus 2, which the mirroring and the poses below count on.
  const Skeleton skeleton{{"root"},
                          {"body", 0, {0, HEIGHT, 0}},
                          {"wing_l", 1, root1 - vec3(0, HEIGHT, 0)},
                          {"wing_tip_l", 2, joint - root1},
                          {"wing_r", 1, vec3(-root1.x, root1.y - HEIGHT, 0)},
                          {"wing_tip_r", 4, vec3(-1, 1, 1) * (joint - root1)}};
  Mesh m = Ball({0, HEIGHT, 0}, {0.135f, 0.150f, 0.125f}, 7, 4, fur, light).Bones({1});
  m.Join(Ball({0, HEIGHT + 0.13f, 0.07f}, {0.120f, 0.110f, 0.110f}, 7, 4, fur, light).Bones({1}));
  // Holds what the bat has twice, built at positive x. The base of the ear and that of the fang
  // run the same way round, but the ear grows up and the fang down, so only the ear needs its
  // faces flipped.
  Mesh side =
      Loft({{{{0.03f, HEIGHT + 0.21f, 0.07f}, {0.10f, HEIGHT + 0.19f, 0.05f}, {0.065f, HEIGHT + 0.20f, 0.11f}}, fur},
            {{{0.115f, HEIGHT + 0.39f, 0.06f}}, skin}},
           OPEN, 20)
          .Flip();
  side.Join(Ball({0.052f, HEIGHT + 0.150f, 0.160f}, {0.026f, 0.032f, 0.018f}, 6, 3, Rgb(0xFFE070, 0.3f),
                 Rgb(0xFFF0B0, 0.3f)));
  side.Join(Ball({0.050f, HEIGHT + 0.148f, 0.175f}, {0.011f, 0.018f, 0.008f}, 4, 2, DARK, DARK));
  side.Join(
      Loft({{{{0.016f, HEIGHT + 0.085f, 0.160f}, {0.040f, HEIGHT + 0.085f, 0.155f}, {0.028f, HEIGHT + 0.085f, 0.172f}},
             WHITE},
            {{{0.028f, HEIGHT + 0.035f, 0.165f}}, WHITE}},
           OPEN, 20));
  // Must come before the wing is joined, or it would overwrite the wing's own bones.
  side.Bones({1});
  // The wing: skin between long fingers, seen from both sides.
  Mesh sheet;
  const vec3 points[] = {root1,
                         root1 + vec3(0, -0.16f, -0.02f),
                         joint,
                         vec3(0.30f, HEIGHT - 0.14f, -0.02f),
                         vec3(0.50f, HEIGHT - 0.17f, -0.03f),
                         vec3(0.72f, HEIGHT - 0.10f, -0.03f),
                         vec3(0.86f, HEIGHT + 0.08f, 0)};
  const Skin bones[] = {{2}, {2}, {2, 3, 0.5f}, {2, 3, 0.3f}, {3}, {3}, {3}};
  for (int i = 0; i < 7; i++) sheet.Add(points[i], bones[i]);
  // Each triangle is added twice, the second time with its corners reversed, because a face is
  // drawn from one side only.
  for (auto t :
       {std::array{0, 1, 3}, std::array{0, 3, 2}, std::array{2, 3, 4}, std::array{2, 4, 5}, std::array{2, 5, 6}})
    sheet.Triangle(t[0], t[1], t[2], skin, 10), sheet.Triangle(t[0], t[2], t[1], wing, 10);
  Mesh arm = Tube({{root1, 0.022f, fur}, {joint, 0.016f, fur}, {points[6], 0.004f, fur}}, 3, OPEN, 30);
  // The tube has three sides, so points 0 to 2 lie at the shoulder, 3 to 5 at the joint and the
  // rest at the tip.
  for (size_t i = 0; i < arm.points.size(); i++)
    arm.points[i].skin = i < 3 ? Skin{2} : i < 6 ? Skin{2, 3, 0.5f} : Skin{3};
  side.Join(sheet).Join(arm);
  m.Join(side).Join(Mirrored(side, [](int b) { return b == 2 || b == 3 ? b + 2 : b; }));

  const auto fly = [&](float flap, float fold, vec3 move, vec3 turn, float late) {
    Pose pose = Rest(skeleton);
    pose[1].at += move, pose[1].turn = Turn(turn);
    for (float s : {1.f, -1.f}) {
      const int b = s > 0 ? 2 : 4;
      // The sign s mirrors the turns, so one flap moves both wings alike. Folding turns the inner
      // wing and the tip in opposite directions, which closes the wing in a zigzag.
      pose[b].turn = Turn({0, -25 * fold * s, -flap * s}),
      pose[b + 1].turn = Turn({0, 70 * fold * s, (-late + 40 * fold) * s});
    }
    return pose;
  };
  const auto beat = [&](const char* name, float length, float lean, float power, float speed) {
    return Film(
        name, length, true,
        [&, lean, power](float t) {
          const float w = 2 * PI * t;
          // Every sine makes one full turn per clip, so the loop has no jump. The body follows the
          // wings 0.9 late and the tips 1.1 late.
          return fly(power * std::sin(w), 0, {0, -0.055f * std::sin(w - 0.9f), 0}, {lean + 4 * std::sin(w), 0, 0},
                     power * 0.7f * std::sin(w - 1.1f));
        },
        -1, speed);
  };
  std::vector<Clip> clips{beat("idle", 0.5f, 4, 38, 0), beat("walk", 0.43f, 16, 42, 2), beat("run", 0.34f, 30, 46, 5)};
  clips.push_back(Film(
      "attack", 0.8f, false,
      [&](float t) {
        const float dive = Along({{0, 0}, {0.3f, -0.5f}, {0.5f, 1}, {0.6f, 1}, {1, 0}}, t), w = 4 * PI * t;
        // Drawing back and diving share one curve but are split by sign: at -0.5 the bat rises by
        // 0.08 and backs off by 0.25, at 1 it drops by 0.30, lunges 0.50 and half folds its wings.
        return fly(30 * std::sin(w) + 24 * (1 - std::abs(dive)), 0.5f * std::max(dive, 0.f),
                   {0, -0.30f * std::max(dive, 0.f) + 0.16f * std::max(-dive, 0.f), 0.50f * dive}, {44 * dive, 0, 0},
                   18 * std::sin(w - 1));
      },
      0.5f));
  clips.push_back(Film("hurt", 0.4f, false, [&](float t) {
    const float k = Along({{0, 0}, {0.2f, 1}, {1, 0}}, t);
    return fly(38 * std::sin(2 * PI * t) + 20 * k, 0.3f * k, vec3(0.04f, 0.05f, -0.22f) * k, vec3(-34, 16, 20) * k,
               20 * k);
  }));
  clips.push_back(Film("dead", 1.0f, false, [&](float t) {
    // The fall lasts from t 0.12 to 0.57 and is squared below, so it speeds up and leaves the body
    // 0.13 above the ground. The bounce is half a sine with its peak of 0.07 at 0.65. The test
    // against 0.73 is needed because the sine turns positive again from 0.89.
    const float fall = glm::clamp((t - 0.12f) / 0.45f, 0.f, 1.f),
                bounce = t > 0.57f ? 0.07f * std::max(0.f, std::sin((t - 0.57f) * PI / 0.16f)) * (t < 0.73f) : 0;
    return fly(Along({{0, 0}, {0.2f, 60}, {0.57f, 50}, {0.7f, 4}}, t), Along({{0, 0}, {0.3f, 0.7f}, {0.6f, 0.15f}}, t),
               {0, -(HEIGHT - 0.13f) * fall * fall + bounce, 0}, {-82 * Eased(fall), 130 * fall, 0},
               Along({{0, 0}, {0.2f, 30}, {0.6f, 0}}, t));
  }));
  return {skeleton, {{"bat", m}}, clips};
}
}  // namespace art
