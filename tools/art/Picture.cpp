/*
 * Holds pictures as floating-point colours with alpha and draws on them with shapes. A shape is a
 * function that gives the signed distance from a point to its edge, negative inside, so shapes can
 * be joined, cut, grown or turned by wrapping one function in another. Paint asks the shape at
 * each pixel's middle, turns the distance into cover and passes the colour to Lay, which blends it
 * over what is there. Colours are not multiplied by alpha, so whatever averages pixels must weigh
 * them by alpha first and divide afterwards.
 */
#include "Picture.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "stb_image_write.h"

namespace art {
// Outside points get the nearest border pixel. The picture must not be empty, or clamp would have
// its bounds reversed.
vec4 Picture::Near(int x, int y) const { return At(std::clamp(x, 0, width - 1), std::clamp(y, 0, height - 1)); }

void Picture::Lay(int x, int y, vec4 color) {
  // Skipping clear colours also keeps a above 0 for the division below.
  if (x < 0 || y < 0 || x >= width || y >= height || color.w <= 0) return;
  vec4& below = At(x, y);
  // Half-solid white over half-solid black gives a = 0.75 and a grey of 0.5 / 0.75 = 0.67.
  const float a = color.w + below.w * (1 - color.w);
  below = vec4((vec3(color) * color.w + vec3(below) * below.w * (1 - color.w)) / a, a);
}
void Picture::Lay(const Picture& other, int x, int y, float opacity) {
  for (int j = 0; j < other.height; j++)
    for (int i = 0; i < other.width; i++) Lay(x + i, y + j, other.At(i, j) * vec4(1, 1, 1, opacity));
}
Picture Picture::Smaller(int factor) const {
  // Rows and columns left over from the division are dropped.
  Picture small(width / factor, height / factor);
  for (int y = 0; y < small.height; y++)
    for (int x = 0; x < small.width; x++) {
      vec4 sum{0};
      for (int j = 0; j < factor; j++)
        for (int i = 0; i < factor; i++) {
          const vec4 p = At(x * factor + i, y * factor + j);
          // One solid white pixel among three clear ones becomes white with alpha 0.25, not grey.
          sum += vec4(vec3(p) * p.w, p.w);
        }
      small.At(x, y) = sum.w > 0 ? vec4(vec3(sum) / sum.w, sum.w / float(factor * factor)) : vec4(0);
    }
  return small;
}
Picture Picture::Larger(int factor) const {
  Picture large(width * factor, height * factor);
  for (int y = 0; y < large.height; y++)
    for (int x = 0; x < large.width; x++) large.At(x, y) = At(x / factor, y / factor);
  return large;
}
Picture Picture::Blurred(float radius) const {
  // Beyond 2.5 radii the weights are small enough to leave out; radius 3 gives a reach of 8. The
  // radius must be above 0.
  const int reach = int(std::ceil(radius * 2.5f));
  std::vector<float> weight;
  for (int i = -reach; i <= reach; i++) weight.push_back(std::exp(-float(i * i) / (2 * radius * radius)));
  Picture from = *this;
  // First along x, then along y: for this bell curve that equals a full square of weights, at far
  // less work.
  for (int pass = 0; pass < 2; pass++) {
    Picture to(width, height);
    for (int y = 0; y < height; y++)
      for (int x = 0; x < width; x++) {
        vec4 sum{0};
        float all = 0;
        for (int i = -reach; i <= reach; i++) {
          const int px = pass ? x : x + i, py = pass ? y + i : y;
          const float w = weight[i + reach];
          // Counted before the border test, so that the outside acts as clear and solid areas fade
          // towards the border.
          all += w;
          if (px < 0 || py < 0 || px >= width || py >= height) continue;
          const vec4 p = from.At(px, py);
          sum += vec4(vec3(p) * p.w, p.w) * w;
        }
        to.At(x, y) = sum.w > 0 ? vec4(vec3(sum) / sum.w, sum.w / all) : vec4(0);
      }
    from = to;
  }
  return from;
}
Picture Picture::Part(int x, int y, int w, int h) const {
  Picture part(w, h);
  for (int j = 0; j < h; j++)
    for (int i = 0; i < w; i++) part.At(i, j) = At(x + i, y + j);
  return part;
}
void Picture::Save(const std::filesystem::path& file) const {
  std::vector<unsigned char> bytes;
  for (vec4 p : pixels)
    for (int i = 0; i < 4; i++)
      bytes.push_back(static_cast<unsigned char>(std::lround(std::clamp(p[i], 0.f, 1.f) * 255)));
  // A global setting of the library, so it also holds for later writes.
  stbi_write_png_compression_level = 12;
  if (!stbi_write_png(file.c_str(), width, height, 4, bytes.data(), width * 4))
    throw std::runtime_error("cannot write " + file.string());
}

// ---------------------------------------------------------------- brushes
Fill Fade(vec4 top, vec4 bottom, float from, float to) {
  return [=](vec2 p) { return glm::mix(top, bottom, glm::clamp((p.y - from) / (to - from), 0.f, 1.f)); };
}
void Paint(Picture& picture, const Shape& shape, const Fill& fill, float softness) {
  for (int y = 0; y < picture.height; y++)
    for (int x = 0; x < picture.width; x++) {
      const vec2 p(x + 0.5f, y + 0.5f);
      // With softness 1, cover falls from 1 at half a pixel inside the edge to 0 at half a pixel
      // outside. softness must be above 0.
      const float cover = glm::clamp(0.5f - shape(p) / softness, 0.f, 1.f);
      if (cover > 0) picture.Lay(x, y, fill(p) * vec4(1, 1, 1, cover));
    }
}
Shape Disc(vec2 center, float radius) {
  return [=](vec2 p) { return glm::distance(p, center) - radius; };
}
Shape Oblong(vec2 low, vec2 high, float corner) {
  return [=](vec2 p) {
    // Measured from the box shrunk by corner, which the last term adds back as rounding. corner
    // must not exceed half the shorter side.
    const vec2 q = glm::abs(p - (low + high) / 2.f) - (high - low) / 2.f + corner;
    return glm::length(glm::max(q, vec2(0))) + std::min(std::max(q.x, q.y), 0.f) - corner;
  };
}
static float ToLine(vec2 p, vec2 a, vec2 b) {
  const vec2 ab = b - a;
  // The lower bound lets a and b coincide; the result is then the distance to a.
  const float t = glm::clamp(glm::dot(p - a, ab) / std::max(glm::dot(ab, ab), 1e-9f), 0.f, 1.f);
  return glm::distance(p, a + ab * t);
}
Shape Stroke(std::vector<vec2> points, float width) {
  return [=](vec2 p) {
    float d = 1e9f;
    for (size_t i = 0; i + 1 < points.size(); i++) d = std::min(d, ToLine(p, points[i], points[i + 1]));
    return d - width / 2;
  };
}
Shape Polygon(std::vector<vec2> points, float round) {
  return [=](vec2 p) {
    float d = 1e9f;
    bool inside = false;
    // j trails i and starts at the last point, which closes the outline.
    for (size_t i = 0, j = points.size() - 1; i < points.size(); j = i++) {
      const vec2 a = points[i], b = points[j];
      d = std::min(d, ToLine(p, a, b));
      // Each crossing to the right of p flips inside. Comparing with > on both ends counts a
      // shared corner once and rules out level edges, so b.y - a.y is not 0.
      if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) inside = !inside;
    }
    return (inside ? -d : d) - round;
  };
}
Shape Arc(vec2 center, float radius, float width, float from, float to) {
  return [=](vec2 p) {
    const vec2 q = p - center;
    // Degrees clockwise from the top, raised by full turns to reach from: with from = 270, a point
    // on the right becomes 450. from should be at least -180, as angles are only raised.
    float a = glm::degrees(std::atan2(q.x, -q.y));
    while (a < from) a += 360;
    if (a <= to) return std::abs(glm::length(q) - radius) - width / 2;
    const auto end = [&](float d) {
      return center + radius * vec2(std::sin(glm::radians(d)), -std::cos(glm::radians(d)));
    };
    return std::min(glm::distance(p, end(from)), glm::distance(p, end(to))) - width / 2;
  };
}
Shape Rim(Shape shape, float width) {
  // The band lies inside the old edge: at width 4, a depth of 2 gives -2, but a depth of 6 gives
  // 2, which is outside.
  return [=](vec2 p) { return std::max(shape(p), -shape(p) - width); };
}
Shape Grown(Shape shape, float by) {
  return [=](vec2 p) { return shape(p) - by; };
}
Shape Either(Shape a, Shape b) {
  return [=](vec2 p) { return std::min(a(p), b(p)); };
}
Shape Both(Shape a, Shape b) {
  return [=](vec2 p) { return std::max(a(p), b(p)); };
}
Shape Without(Shape a, Shape b) {
  return [=](vec2 p) { return std::max(a(p), -b(p)); };
}
Shape Shifted(Shape a, vec2 by) {
  return [=](vec2 p) { return a(p - by); };
}
Shape Turned2D(Shape a, vec2 center, float degrees) {
  const float s = std::sin(glm::radians(degrees)), c = std::cos(glm::radians(degrees));
  return [=](vec2 p) {
    const vec2 q = p - center;
    // Turns the point back instead of the shape forward; positive degrees turn the shape clockwise
    // on screen.
    return a(center + vec2(q.x * c + q.y * s, -q.x * s + q.y * c));
  };
}

// ---------------------------------------------------------------- letters of 3 × 5 dots
void Letters(Picture& picture, int x, int y, const std::string& text, vec4 color) {
  static const char* SIGNS = "abcdefghijklmnopqrstuvwxyz0123456789_.-";
  // One entry for each sign, in the order of SIGNS. Each octal digit is a row of three dots, the
  // top row first.
  static const unsigned short DOTS[] = {075755, 065656, 034443, 065556, 074647, 074644, 034553, 055755, 072227, 011152,
                                        055655, 044447, 057755, 065555, 025552, 065644, 025573, 065655, 034216, 072222,
                                        055557, 055552, 055775, 055255, 055222, 071247, 025552, 026227, 061247, 061216,
                                        055711, 074616, 034652, 071122, 025252, 025316, 000007, 000002, 000700};
  for (char letter : text) {
    const char* at = std::strchr(SIGNS, std::tolower(letter));
    // strchr also finds the closing zero, hence the second test. Unknown signs, such as a space,
    // leave a gap.
    if (at && *at)
      for (int i = 0; i < 15; i++)
        if (DOTS[at - SIGNS] >> (14 - i) & 1)
          for (int k = 0; k < 4; k++) picture.Lay(x + i % 3 * 2 + k % 2, y + i / 3 * 2 + k / 2, color);
    x += 8;
  }
}
}  // namespace art
