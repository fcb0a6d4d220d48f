// Creatures that share no skeleton: slime, spider, bat, and the golem, who borrows the people's.
#include "Creatures.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Body.h"
#include "Joints.h"
#include "Rig.h"

namespace art {
namespace {
const Color DARK = Rgb(0x2A2024), WHITE = Rgb(0xFFFFFF);

// ---------------------------------------------------------------------------- slime
Model Slime() {
  const Color low = Rgb(0x3F9E5A), middle = Rgb(0x6FD36A), high = Rgb(0xC6F59A);
  Mesh m = Lathe({{0, 0.34f, low},
                  {0.07f, 0.43f, low},
                  {0.24f, 0.41f, middle},
                  {0.43f, 0.30f, middle},
                  {0.57f, 0.14f, high},
                  {0.66f, 0, high}},
                 10, START, 70, 0.5f);
  for (auto& p : m.points) p.skin = {1, 2, glm::clamp(p.at.y / 0.5f, 0.f, 1.f)};
  Mesh face;
  const auto at = [&](float x, float y, float out = 0) {  // on the skin, looking ahead
    const float r = (y < 0.24f ? 0.43f - 0.12f * (y - 0.07f) : 0.41f - 0.58f * (y - 0.24f)) + out;
    return face.Add({x, y, std::sqrt(r * r - x * x)}, {1, 2, glm::clamp(y / 0.5f, 0.f, 1.f)});
  };
  for (float s : {1.f, -1.f}) {
    std::vector<int> p;
    for (vec2 c : {vec2(-1, -0.5f), vec2(0, -1), vec2(1, -0.5f), vec2(1, 0.5f), vec2(0, 1), vec2(-1, 0.5f)})
      p.push_back(at(0.12f * s + c.x * 0.036f, 0.30f + c.y * 0.058f, 0.012f));
    face.Quad(p[0], p[1], p[2], p[3], DARK), face.Quad(p[0], p[3], p[4], p[5], DARK);
    face.Triangle(at(0.12f * s - 0.006f, 0.315f, 0.018f), at(0.12f * s + 0.024f, 0.315f, 0.018f),
                  at(0.12f * s + 0.012f, 0.345f, 0.018f), WHITE);
  }
  face.Triangle(at(-0.06f, 0.215f, 0.010f), at(0, 0.175f, 0.012f), at(0.06f, 0.215f, 0.010f), DARK);
  m.Join(face);
  // Light that shines through its crown.
  m.Join(Ball({0.13f, 0.46f, 0.13f}, {0.05f, 0.025f, 0.04f}, 5, 2, WHITE, WHITE).Bones({2}));
  const Skeleton skeleton{{"root"}, {"body", 0, {0, 0, 0}}, {"top", 1, {0, 0.42f, 0}}};

  // Squash, stretch and lean say everything; volume stays what it is.
  const auto shape = [&](float tall, vec3 move = vec3(0), vec3 lean = vec3(0), float spread = 1) {
    Pose pose = Rest(skeleton);
    const float wide = spread / std::sqrt(tall);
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
          // On the ground for two fifths, in the air for the rest; the game moves it evenly, so it lags and then
          // catches up.
          const float air = glm::clamp((t - 0.3f) / 0.6f, 0.f, 1.f), tall = Along({{0, 0.86f},
                                                                                   {0.16f, 0.70f},
                                                                                   {0.36f, 1.28f},
                                                                                   {0.62f, 1.0f},
                                                                                   {0.84f, 1.16f},
                                                                                   {0.93f, 0.72f},
                                                                                   {1, 0.86f}},
                                                                                  t);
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
    return shape(1 + 0.30f * std::sin(t * 14) * (1 - t) * (1 - t), {0, 0, Along({{0, 0}, {0.25f, -0.12f}, {1, 0}}, t)},
                 {-22 * std::sin(t * 9) * (1 - t), 0, 0});
  }));
  clips.push_back(Film("dead", 1.0f, false, [&](float t) {
    return shape(Along({{0, 1}, {0.15f, 1.25f}, {0.45f, 0.30f}, {0.6f, 0.36f}, {1, 0.16f}}, t), {}, {},
                 Along({{0.2f, 1}, {1, 0.62f}}, t));
  }));
  return {skeleton, {{"slime", m}}, clips};
}

// ---------------------------------------------------------------------------- spider
Model Spider() {
  Skeleton skeleton{{"root"}, {"body", 0, {0, 0.34f, 0.05f}}, {"abdomen", 1, {0, 0.05f, -0.16f}}};
  struct Leg {
    vec3 hip, knee, foot;
  };
  std::array<Leg, 8> legs;
  for (int i = 0; i < 8; i++) {
    const float side = i % 2 ? -1.f : 1.f, row = float(i / 2), a = glm::radians(38 + row * 36);  // from ahead to behind
    const vec3 out(std::sin(a) * side, 0, std::cos(a));
    legs[i] = {vec3(0.11f * side, 0.34f, 0.12f - row * 0.07f), vec3(0, 0.62f, 0) + out * 0.42f,
               vec3(0, 0.02f, 0) + out * 0.78f};
    const std::string name = "leg_" + std::to_string(i / 2 + 1) + (side > 0 ? "_l" : "_r");
    skeleton.push_back({name + "_upper", 1, legs[i].hip - vec3(0, 0.34f, 0.05f)});
    skeleton.push_back({name + "_lower", int(skeleton.size()) - 1, legs[i].knee - legs[i].hip});
    skeleton.push_back({name + "_foot", int(skeleton.size()) - 1, legs[i].foot - legs[i].knee});
  }
  const Color black = Rgb(0x4B3A57), stripe = Rgb(0xE0703A), light = Rgb(0x7A6288);
  Mesh m = Ball({0, 0.35f, 0.06f}, {0.155f, 0.115f, 0.185f}, 7, 4, black, light).Bones({1});
  Mesh back = Ball({0, 0.46f, -0.34f}, {0.255f, 0.225f, 0.290f}, 8, 5, black, light).Bones({2});
  back.Paint([&](vec3 p, Color c) { return p.y > 0.52f && std::abs(p.x) < 0.16f ? stripe : c; });
  m.Join(back);
  for (float s : {1.f, -1.f}) {
    m.Join(Loft({{{{0.03f * s, 0.31f, 0.20f}, {0.07f * s, 0.31f, 0.19f}, {0.05f * s, 0.35f, 0.21f}}, black},
                 {{{0.035f * s, 0.20f, 0.275f}}, WHITE}},
                OPEN, 20)
               .Flip()
               .Scale({s, 1, 1})
               .Scale({s, 1, 1})
               .Bones({1}));
    m.Join(Ball({0.048f * s, 0.405f, 0.205f}, vec3(0.030f), 5, 3, Rgb(0xFF5A4A, 0.2f), Rgb(0xFFB0A0, 0.2f)).Bones({1}));
    m.Join(Ball({0.100f * s, 0.390f, 0.165f}, vec3(0.018f), 4, 2, Rgb(0xFF5A4A, 0.2f), Rgb(0xFFB0A0, 0.2f)).Bones({1}));
  }
  for (int i = 0; i < 8; i++) {
    Mesh leg =
        Tube({{legs[i].hip, 0.026f, black}, {legs[i].knee, 0.032f, light}, {legs[i].foot, 0.008f, black}}, 4, OPEN, 30);
    for (size_t k = 0; k < leg.points.size(); k++)
      leg.points[k].skin = k < 4 ? Skin{3 + i * 3} : k < 8 ? Skin{3 + i * 3, 4 + i * 3, 0.5f} : Skin{4 + i * 3};
    m.Join(leg);
  }
  struct Crouch {
    vec3 move{0}, turn{0}, back{0};
    std::array<vec3, 8> foot{};
    float curl = 0;
  };
  const auto solve = [&](const Crouch& c) {
    Joints s(skeleton);
    s.pose[1].at += c.move;
    s.Set(1, Turn(c.turn)), s.Set(2, s.turn[1] * Turn(c.back));
    for (int i = 0; i < 8; i++) {
      const int b = 3 + i * 3;
      const vec3 folded =
          s.place[1] + s.turn[1] * (vec3(legs[i].hip.x * 1.6f, 0.60f, legs[i].hip.z * 0.8f) - vec3(0, 0.34f, 0.05f));
      s.Reach(b, b + 1, b + 2, glm::mix(legs[i].foot + c.foot[i], folded, c.curl),
              s.turn[1] * glm::mix(vec3(0, 1, 0), vec3(legs[i].foot.x, 0.2f, legs[i].foot.z), c.curl), UP);
      s.Set(b + 2, s.turn[b + 1]);
    }
    return s.pose;
  };
  std::vector<Clip> clips;
  clips.push_back(Film("idle", 2, true, [&](float t) {
    Crouch c;
    c.move.y = 0.012f * std::sin(2 * PI * t), c.back.x = 3 * std::sin(2 * PI * t - 0.6f);
    c.foot[0] = {0, std::max(0.f, 0.05f * std::sin(4 * PI * t)), 0};
    return solve(c);
  }));
  const auto walk = [&](const char* name, float length, float speed, float lift) {
    clips.push_back(Film(
        name, length, true,
        [&, length, speed, lift](float t) {
          Crouch c;
          for (int i = 0; i < 8; i++) {  // every other leg steps together
            const float phase = t + ((i / 2 + i) % 2 ? 0.5f : 0.f) + 0.04f * float(i / 2),
                        p = phase - std::floor(phase), path = speed * length;
            c.foot[i] = p < 0.5f ? vec3(0, 0, path * (0.25f - p))
                                 : vec3(0, lift * std::sin(2 * PI * (p - 0.5f)),
                                        path * (-0.25f * std::cos(2 * PI * (p - 0.5f))));
          }
          c.move = {0, 0.012f * std::sin(4 * PI * t), 0},
          c.turn = {0, 2 * std::sin(2 * PI * t), 2 * std::cos(2 * PI * t)},
          c.back = {2 * std::sin(4 * PI * t - 1), -4 * std::sin(2 * PI * t), 0};
          return solve(c);
        },
        -1, speed));
  };
  walk("walk", 0.6f, 1.0f, 0.10f), walk("run", 0.36f, 3.0f, 0.15f);
  clips.push_back(Film(
      "attack", 0.85f, false,
      [&](float t) {
        Crouch c;
        const float rear = Along({{0, 0}, {0.32f, 1}, {0.42f, 1}, {0.54f, -0.5f}, {0.68f, -0.4f}, {1, 0}}, t);
        c.turn.x = -30 * rear,
        c.move = {0, 0.08f * std::max(rear, 0.f) - 0.10f * std::max(-rear, 0.f),
                  Along({{0.3f, -0.10f * std::min(t * 3, 1.f)}, {0.54f, 0.30f}, {0.7f, 0.28f}, {1, 0}}, t)};
        for (int i = 0; i < 4; i++)
          c.foot[i] = vec3(-legs[i].foot.x * 0.2f, 0.45f, 0.10f) * std::max(rear, 0.f) +
                      vec3(0, 0, 0.25f) * std::max(-rear, 0.f);
        return solve(c);
      },
      0.53f));
  clips.push_back(Film("hurt", 0.4f, false, [&](float t) {
    const float k = Along({{0, 0}, {0.2f, 1}, {0.45f, 1}, {1, 0}}, t);
    Crouch c;
    c.move = vec3(0.03f, -0.12f, -0.14f) * k, c.turn = vec3(-14, 10, 8) * k, c.back = vec3(-14, 0, 0) * k;
    return solve(c);
  }));
  clips.push_back(Film("dead", 1.1f, false, [&](float t) {
    Crouch c;  // onto its back, legs folded
    const float roll = Along({{0.1f, 0}, {0.5f, 1}, {0.6f, 0.96f}, {0.7f, 1}}, t);
    c.turn = {0, 0, 180 * roll}, c.move = {0, Along({{0, 0}, {0.3f, 0.16f}, {0.55f, -0.06f}, {1, -0.08f}}, t), 0},
    c.curl = Along({{0.15f, 0}, {0.75f, 1}}, t);
    return solve(c);
  }));
  return {skeleton, {{"spider", m}}, clips};
}

// ---------------------------------------------------------------------------- bat
Model Bat() {
  constexpr float HEIGHT = 1.3f;
  const Color fur = Rgb(0x6A4A78), light = Rgb(0x9A74A8), skin = Rgb(0xB0607A), wing = Rgb(0x4A3558);
  const vec3 root1{0.09f, HEIGHT + 0.05f, 0}, joint{0.42f, HEIGHT + 0.16f, 0.02f};
  const Skeleton skeleton{{"root"},
                          {"body", 0, {0, HEIGHT, 0}},
                          {"wing_l", 1, root1 - vec3(0, HEIGHT, 0)},
                          {"wing_tip_l", 2, joint - root1},
                          {"wing_r", 1, vec3(-root1.x, root1.y - HEIGHT, 0)},
                          {"wing_tip_r", 4, vec3(-1, 1, 1) * (joint - root1)}};
  Mesh m = Ball({0, HEIGHT, 0}, {0.135f, 0.150f, 0.125f}, 7, 4, fur, light).Bones({1});
  m.Join(Ball({0, HEIGHT + 0.13f, 0.07f}, {0.120f, 0.110f, 0.110f}, 7, 4, fur, light).Bones({1}));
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
  for (auto t :
       {std::array{0, 1, 3}, std::array{0, 3, 2}, std::array{2, 3, 4}, std::array{2, 4, 5}, std::array{2, 5, 6}})
    sheet.Triangle(t[0], t[1], t[2], skin, 10), sheet.Triangle(t[0], t[2], t[1], wing, 10);
  Mesh arm = Tube({{root1, 0.022f, fur}, {joint, 0.016f, fur}, {points[6], 0.004f, fur}}, 3, OPEN, 30);
  for (size_t i = 0; i < arm.points.size(); i++)
    arm.points[i].skin = i < 3 ? Skin{2} : i < 6 ? Skin{2, 3, 0.5f} : Skin{3};
  side.Join(sheet).Join(arm);
  m.Join(side).Join(Mirrored(side, [](int b) { return b == 2 || b == 3 ? b + 2 : b; }));

  const auto fly = [&](float flap, float fold, vec3 move, vec3 turn, float late) {
    Pose pose = Rest(skeleton);
    pose[1].at += move, pose[1].turn = Turn(turn);
    for (float s : {1.f, -1.f}) {
      const int b = s > 0 ? 2 : 4;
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
    const float fall = glm::clamp((t - 0.12f) / 0.45f, 0.f, 1.f),
                bounce = t > 0.57f ? 0.07f * std::max(0.f, std::sin((t - 0.57f) * PI / 0.16f)) * (t < 0.73f) : 0;
    return fly(Along({{0, 0}, {0.2f, 60}, {0.57f, 50}, {0.7f, 4}}, t), Along({{0, 0}, {0.3f, 0.7f}, {0.6f, 0.15f}}, t),
               {0, -(HEIGHT - 0.13f) * fall * fall + bounce, 0}, {-82 * Eased(fall), 130 * fall, 0},
               Along({{0, 0}, {0.2f, 30}, {0.6f, 0}}, t));
  }));
  return {skeleton, {{"bat", m}}, clips};
}

// ---------------------------------------------------------------------------- golem
Model Golem() {
  constexpr float SIZE = 1.9f;
  Model model{HumanoidSkeleton(), {}, {}};
  Skeleton& bones = model.skeleton;
  bones[ROOT].scale = SIZE;
  // Broad in the shoulders, long in the arms.
  for (int arm : {SHOULDER_L, SHOULDER_R}) {
    const float s = arm == SHOULDER_L ? 1.f : -1.f;
    bones[arm + 1].at += vec3(0.11f * s, 0.02f, 0), bones[arm + 2].at *= 1.12f, bones[arm + 3].at *= 1.12f;
  }
  bones[HEAD].at += vec3(0, -0.06f, 0.06f);
  std::vector<vec3> at;
  for (const Bone& b : bones) at.push_back(b.parent < 0 ? vec3(0) : at[b.parent] + b.at);

  const Color low = Rgb(0x6E6A78), high = Rgb(0xB9B2AC), moss = Rgb(0x86A84F), glow = Rgb(0x6FF0FF, 0);
  Mesh m;
  const auto stone = [&](vec3 place, vec3 size, unsigned seed, Skin skin, int detail = 0) {
    m.Join(Rock(size, detail, low, high, seed, 0.30f).Move(place).Bones(skin));
  };
  stone({0, 1.28f, 0}, {0.36f, 0.25f, 0.25f}, 3, {CHEST}, 1);
  stone({0, 1.02f, 0.01f}, {0.20f, 0.16f, 0.16f}, 4, {SPINE}), stone({0, 0.88f, 0}, {0.23f, 0.13f, 0.17f}, 5, {HIPS});
  stone(at[HEAD] + vec3(0, 0.09f, 0.04f), {0.150f, 0.145f, 0.145f}, 6, {HEAD});
  for (int arm : {SHOULDER_L, SHOULDER_R}) {
    const unsigned n = unsigned(arm);
    const vec3 a = at[arm + 1], b = at[arm + 2], c = at[arm + 3], d = glm::normalize(c - b);
    stone(a, {0.165f, 0.150f, 0.160f}, n + 20, {arm + 1}),
        stone((a + b) / 2.f + (b - a) * 0.15f, {0.085f, 0.15f, 0.09f}, n + 21, {arm + 1});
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
  m.Crease(12).Paint([&](vec3 p, Color c) { return p.y > 1.46f && p.z < 0.1f ? Mix(c, moss, 0.7f) : c; });
  // Its heart and eyes shine.
  m.Join(Lathe({{-0.075f, 0, glow}, {0, 0.055f, glow}, {0.075f, 0, WHITE * vec4(1, 1, 1, 0)}}, 4, OPEN, 10)
             .Move({0, 1.27f, 0.245f})
             .Bones({CHEST}));
  for (float s : {1.f, -1.f})
    m.Join(Box(at[HEAD] + vec3(0.055f * s, 0.115f, 0.165f), {0.050f, 0.028f, 0.05f}, glow).Turn(0, UP).Bones({HEAD}));
  m.Scale(vec3(SIZE));
  model.parts.push_back({"golem", m});

  // Everything it does is slow to begin and hard to stop.
  Stance still, breathe, raise, slam, sunk, reel, kneel, fall;
  still.hips.y = -0.07f, still.spine = {12, 0, 0}, still.head = {2, 0, 0}, still.left = still.right = Hang(10, 24, 26);
  still.leftFoot = still.rightFoot = {{0.07f, 0, 0}, 0, 16, 10};
  breathe = still, breathe.spine.x = 8, breathe.hips.y = -0.055f, breathe.left = breathe.right = Hang(12, 28, 30);
  raise = still, raise.hips = {0, -0.02f, -0.08f}, raise.hipsTurn.x = -8, raise.spine.x = -16, raise.head.x = 8;
  raise.left = raise.right = {{0.10f, 0.44f, 0.02f}, {1, 0.2f, 0.2f}, {-0.4f, 0, -1}, {-0.2f, 1, 0}};
  slam = still, slam.hips = {0, -0.30f, 0.05f}, slam.hipsTurn.x = 36, slam.spine.x = 40, slam.head.x = -6;
  slam.left = slam.right = {{-0.02f, -0.24f, 0.42f}, {1, 0, -0.3f}, {-0.4f, 0.6f, 0.5f}, {-0.1f, -0.6f, 1}};
  slam.leftFoot = slam.rightFoot = {{0.10f, 0, 0}, 4, 20, 16};
  sunk = slam, sunk.hips.y -= 0.02f, sunk.spine.x += 3;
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
  gait.name = "run", gait.speed = 2.1f, gait.period = 0.8f, gait.stand = 0.44f, gait.drop = 0.11f, gait.lean = 14,
  gait.armSwing = 38, gait.elbow = 44, gait.lift = 0.14f;
  clips.push_back(Walk(gait));
  for (int i : {1, 2}) clips[size_t(i)].speed *= SIZE;
  clips.push_back(
      Play("attack",
           {{0, still}, {0.62f, raise}, {0.80f, raise}, {0.98f, slam}, {1.10f, sunk}, {1.35f, slam}, {1.9f, still}},
           false, 0.97f, 0.02f));
  clips.push_back(Play("hurt", {{0, still}, {0.12f, reel}, {0.26f, reel}, {0.6f, still}}));
  clips.push_back(Play("dead", {{0, still}, {0.15f, reel}, {0.60f, kneel}, {0.95f, kneel}, {1.45f, fall}, {1.8f, fall}},
                       false, -1, 0.04f));
  // These poses were made for people's measures: only the hips may move from their place.
  for (Clip& clip : clips)
    for (Pose& pose : clip.frames)
      for (size_t b = 0; b < pose.size(); b++) {
        if (b != HIPS) pose[b].at = bones[b].at;
        pose[b].scale = vec3(bones[b].scale);
      }
  return model;
}
}  // namespace

std::vector<std::pair<std::string, Model>> Creatures() {
  return {{"slime", Slime()}, {"spider", Spider()}, {"bat", Bat()}, {"golem", Golem()}};
}
}  // namespace art
