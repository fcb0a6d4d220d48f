// Eight legs that stand where they stand.
#include <array>
#include <cmath>

#include "Creatures.h"
#include "Joints.h"

namespace art {
namespace {
const Color DARK = Rgb(0x2A2024), WHITE = Rgb(0xFFFFFF);
}  // namespace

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
  const Color red = Rgb(0xFF5A4A, 0.2f), light_red = Rgb(0xFFB0A0, 0.2f);
  Mesh side = Loft({{{{0.03f, 0.31f, 0.20f}, {0.07f, 0.31f, 0.19f}, {0.05f, 0.35f, 0.21f}}, black},
                    {{{0.035f, 0.20f, 0.275f}}, WHITE}},
                   OPEN, 20)
                  .Flip();  // a fang
  side.Join(Ball({0.048f, 0.405f, 0.205f}, vec3(0.030f), 5, 3, red, light_red))
      .Join(Ball({0.100f, 0.390f, 0.165f}, vec3(0.018f), 4, 2, red, light_red));
  m.Join(side.Bones({1})).Join(Mirrored(side));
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
          for (int i = 0; i < 8; i++) {  // legs next to each other step in turn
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
}  // namespace art
