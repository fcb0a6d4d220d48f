// The game's name as it stands over its first scene: letters of gold, cut like a stone, in the light of that scene's
// sun.
#include "Studio.h"

namespace art {
namespace {
constexpr float HEIGHT = 300, STEM = 29, THIN = 17;  // of a small letter, and half the width of its strokes

// A stroke from above to below that widens towards both ends, which are cut level. `topEnd` and `footEnd` are half its
// width there.
Shape Post(vec2 top, vec2 foot, float half, float topEnd, float footEnd) {
  const vec2 way = foot - top;
  const float level = glm::length(way) / way.y;  // a leaning stroke is wider along the line
  const auto at = [&](float t, float width) { return top + way * t + vec2(width * level, 0); };
  return Polygon({at(0, -topEnd), at(0.11f, -half), at(0.89f, -half), at(1, -footEnd), at(1, footEnd), at(0.89f, half),
                  at(0.11f, half), at(0, topEnd)});
}
Shape Upright(float x, float height = HEIGHT) { return Post({x, -height}, {x, 0}, STEM, STEM * 1.75f, STEM * 1.75f); }

// A ring of flat sides, thicker left and right.
Shape Loop(vec2 middle, vec2 radius, float across, float above) {
  std::vector<vec2> outer, inner;
  for (int i = 0; i < 12; i++) {
    const float a = glm::radians(15.f + float(i) * 30);
    const vec2 d(std::cos(a), std::sin(a));
    outer.push_back(middle + d * radius);
    inner.push_back(middle + d * (radius - vec2(across, above)));
  }
  return Without(Polygon(outer), Polygon(inner));
}

struct Letter {
  float width;
  std::vector<Shape> strokes;
};
Letter K(float h) {
  return {236,
          {Upright(50, h), Post({196, -h}, {78, -h * 0.42f}, THIN, THIN * 1.9f, THIN),
           Post({96, -h * 0.56f}, {206, 0}, STEM, STEM * 0.8f, STEM * 1.45f)}};
}
Letter A(float h) {
  return {262,
          {Post({124, -h}, {40, 0}, THIN, THIN, THIN * 1.9f),
           Post({122, -h - 12}, {212, 0}, STEM, STEM * 0.5f, STEM * 1.45f),
           Polygon({{70, -h * 0.34f}, {180, -h * 0.34f}, {180, -h * 0.34f + 24}, {70, -h * 0.34f + 24}})}};
}
Letter L() { return {160, {Upright(50), Polygon({{40, -30}, {142, -30}, {168, -74}, {184, -74}, {176, 0}, {40, 0}})}}; }
Letter V() {
  return {246,
          {Post({46, -HEIGHT}, {134, 12}, STEM, STEM * 1.45f, STEM * 0.5f),
           Post({220, -HEIGHT}, {136, 12}, THIN, THIN * 1.9f, THIN)}};
}
Letter O() { return {288, {Loop({146, -HEIGHT / 2}, {142, HEIGHT / 2 + 8}, STEM * 2, THIN * 1.7f)}}; }
Letter R() {
  const Shape bowl = Both(Loop({84, -HEIGHT * 0.72f}, {112, HEIGHT * 0.3f}, STEM * 1.8f, THIN * 1.7f),
                          [](vec2 p) { return 50 - p.x; });
  return {246, {Upright(50), bowl, Post({106, -HEIGHT * 0.46f}, {204, 0}, STEM, STEM * 0.8f, STEM * 1.45f)}};
}
}  // namespace

Picture GameName() {
  constexpr float GAP = 24, MARGIN = 40, FIRST = 1.22f;
  std::vector<Shape> strokes;
  float x = MARGIN;
  const float base = MARGIN + HEIGHT * FIRST;
  for (const Letter& letter : {K(HEIGHT * FIRST), A(HEIGHT), L(), V(), O(), R(), A(HEIGHT)}) {
    for (const Shape& stroke : letter.strokes) strokes.push_back(Shifted(stroke, {x, base}));
    x += letter.width + GAP;
  }
  const int width = int(x - GAP + MARGIN) / 4 * 4, height = int(base + MARGIN) / 4 * 4;

  // How deep inside the letters each point lies: where two strokes cross, their ridges meet as two roofs do.
  const int wide = width + 2;
  std::vector<float> depth(size_t(wide) * (height + 2));
  for (int j = 0; j < height + 2; j++)
    for (int i = 0; i < wide; i++) {
      float d = 1e9f;
      for (const Shape& stroke : strokes) d = std::min(d, stroke({float(i) - 0.5f, float(j) - 0.5f}));
      depth[size_t(j) * wide + i] = -d;
    }
  const auto deep = [&](int i, int j) { return depth[size_t(j + 1) * wide + i + 1]; };

  const vec4 dark = Rgb(0x3A1F16), light[] = {Rgb(0x9A5320), Rgb(0xD98F35), Rgb(0xF7C65C), Rgb(0xFFF0B4)};
  const vec3 sun = glm::normalize(vec3(-0.62f, -0.78f, 0.75f));
  Picture name(width, height), shadow(width, height);
  for (int j = 0; j < height; j++)
    for (int i = 0; i < width; i++) {
      const float d = deep(i, j);
      shadow.Lay(i, j + 12, {vec3(Rgb(0x1B2A3A)), 0.7f * glm::clamp(d + 12.5f, 0.f, 1.f)});
      const vec2 slope(deep(i + 1, j) - deep(i - 1, j), deep(i, j + 1) - deep(i, j - 1));
      const vec3 normal = glm::normalize(vec3(-slope.x, -slope.y, 2.1f));
      const float lit =
          glm::clamp(glm::dot(normal, sun) * 1.25f + 0.12f - 0.16f * float(j) / float(height), 0.f, 1.f) * 2.999f;
      const int step = int(lit);
      name.Lay(i, j, {vec3(dark), glm::clamp(d + 9.5f, 0.f, 1.f)});
      name.Lay(i, j, vec4(vec3(Mix(light[step], light[step + 1], lit - float(step))), glm::clamp(d + 0.5f, 0.f, 1.f)));
    }
  Picture all = shadow.Blurred(7);
  all.Lay(name, 0, 0);
  return all.Smaller(2);
}
}  // namespace art
