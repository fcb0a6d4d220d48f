/*
 * Renders a mesh into a picture without perspective, triangle by triangle, with a depth for each
 * pixel. Draw first projects and lights the corners, then fills the triangles in a picture
 * enlarged by the number of samples and shrinks it, which smooths the edges. Fit can be called
 * before it to centre the surface and choose the visible height; both derive their axes from the
 * same Eye, so the framing agrees with the drawing.
 */
#include "Draw.h"

#include <algorithm>
#include <cmath>

namespace art {
namespace {
struct Eye {
  vec3 right, up, back;
  explicit Eye(const View& view) {
    back = glm::normalize(view.from);
    // Seen from straight above or below, the cross product would shrink to nothing and have no
    // direction, so x is taken instead.
    right = std::abs(back.y) > 0.999f ? vec3(1, 0, 0) : glm::normalize(glm::cross(vec3(0, 1, 0), back));
    up = glm::cross(back, right);
  }
};
}  // namespace

Picture Draw(const Surface& surface, int width, int height, const View& view) {
  const int k = view.samples;
  Picture large(width * k, height * k);
  std::vector<float> depth(large.pixels.size(), -1e9f);
  const Eye eye(view);
  const vec3 sun = glm::normalize(view.sun);
  const float scale = float(large.height) / view.height;
  const auto see = [&](vec3 p) {
    p -= view.middle;
    return vec3(glm::dot(p, eye.right) * scale + large.width / 2.f, large.height / 2.f - glm::dot(p, eye.up) * scale,
                glm::dot(p, eye.back));
  };
  std::vector<vec3> at;
  std::vector<vec3> color;
  for (const Corner& c : surface.corners) {
    at.push_back(see(c.at));
    // The same light as the game's: a warm sun, a cool sky, a little of the ground's green from below.
    const float day = std::max(glm::dot(c.normal, sun), 0.f);
    const vec3 sky = glm::mix(vec3(0.80f, 0.80f, 0.72f), vec3(0.98f, 1.02f, 1.12f), c.normal.y * 0.5f + 0.5f);
    vec3 light = sky * view.ambient + vec3(1.06f, 1.0f, 0.88f) * (day * (1.25f - view.ambient));
    light += view.rim * std::pow(1 - std::max(glm::dot(c.normal, eye.back), 0.f), 3.f);
    // The w of a colour is its share of light: at 0 the corner keeps its plain colour and seems to
    // shine.
    color.push_back(vec3(c.color) * glm::mix(vec3(1), light, c.color.w));
  }
  for (size_t i = 0; i + 2 < surface.indices.size(); i += 3) {
    const int n[3] = {surface.indices[i], surface.indices[i + 1], surface.indices[i + 2]};
    const vec3 a = at[n[0]], b = at[n[1]], c = at[n[2]];
    // Rows count downwards, so faces towards the eye have a negative area. Those with no area are
    // skipped too, which keeps the divisions below from dividing by 0.
    const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    if (area >= 0) continue;  // seen from behind
    const int left = std::max(0, int(std::min({a.x, b.x, c.x}))),
              right = std::min(large.width - 1, int(std::max({a.x, b.x, c.x})));
    const int top = std::max(0, int(std::min({a.y, b.y, c.y}))),
              low = std::min(large.height - 1, int(std::max({a.y, b.y, c.y})));
    for (int y = top; y <= low; y++)
      for (int x = left; x <= right; x++) {
        const float px = x + 0.5f, py = y + 0.5f;
        const float u = ((b.x - px) * (c.y - py) - (b.y - py) * (c.x - px)) / area;
        const float v = ((c.x - px) * (a.y - py) - (c.y - py) * (a.x - px)) / area;
        const float w = 1 - u - v;
        if (u < 0 || v < 0 || w < 0) continue;
        const float z = a.z * u + b.z * v + c.z * w;
        float& seen = depth[size_t(y) * large.width + x];
        if (z <= seen) continue;
        seen = z;
        large.At(x, y) = vec4(glm::min(color[n[0]] * u + color[n[1]] * v + color[n[2]] * w, vec3(1)), 1);
      }
  }
  return large.Smaller(k);
}

View Fit(const Surface& surface, View view, float aspect, float margin) {
  const Eye eye(view);
  vec2 low(1e9f), high(-1e9f);
  for (const Corner& c : surface.corners) {
    const vec2 p(glm::dot(c.at, eye.right), glm::dot(c.at, eye.up));
    low = glm::min(low, p), high = glm::max(high, p);
  }
  const vec2 middle = (low + high) / 2.f;
  view.middle = eye.right * middle.x + eye.up * middle.y;
  // Takes whichever side is tighter: a surface 2 wide and 0.5 high needs a height of 1 at an
  // aspect of 2.
  view.height = std::max(high.y - low.y, (high.x - low.x) / aspect) * margin;
  return view;
}
}  // namespace art
