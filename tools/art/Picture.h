// A picture with transparency, and the brushes that the interface pieces, icons and tiles are painted with.
#pragma once
#include <filesystem>
#include <functional>
#include <string>

#include "Mesh.h"

namespace art {
// Colours here are straight (not multiplied by their transparency), w is how solid the pixel is.
class Picture {
 public:
  int width = 0, height = 0;
  std::vector<vec4> pixels;

  Picture() = default;
  Picture(int w, int h, vec4 fill = vec4(0)) : width(w), height(h), pixels(size_t(w) * h, fill) {}
  vec4& At(int x, int y) { return pixels[size_t(y) * width + x]; }
  vec4 At(int x, int y) const { return pixels[size_t(y) * width + x]; }
  vec4 Near(int x, int y) const;  // the nearest pixel, for places outside

  void Lay(int x, int y, vec4 color);  // over what is there
  void Lay(const Picture& other, int x, int y, float opacity = 1);
  Picture Smaller(int factor) const;  // soft
  Picture Larger(int factor) const;   // blocky
  Picture Blurred(float radius) const;
  Picture Part(int x, int y, int w, int h) const;
  void Save(const std::filesystem::path& file) const;
};

// A shape is a distance: below 0 inside, above 0 outside, in pixels.
using Shape = std::function<float(vec2)>;
using Fill = std::function<vec4(vec2)>;
inline Fill Plain(vec4 color) {
  return [=](vec2) { return color; };
}
Fill Fade(vec4 top, vec4 bottom, float from, float to);  // from y to y
void Paint(Picture& picture, const Shape& shape, const Fill& fill, float softness = 1);
inline void Paint(Picture& picture, const Shape& shape, vec4 color, float softness = 1) {
  Paint(picture, shape, Plain(color), softness);
}

Shape Disc(vec2 center, float radius);
Shape Oblong(vec2 low, vec2 high, float corner);  // a rectangle with round corners
Shape Stroke(std::vector<vec2> points, float width);
Shape Polygon(std::vector<vec2> points, float round = 0);
Shape Arc(vec2 center, float radius, float width, float fromDegrees, float toDegrees);  // 0 is up, clockwise
Shape Rim(Shape shape, float width);  // the line along its edge, inwards
Shape Grown(Shape shape, float by);
Shape Either(Shape a, Shape b);
Shape Both(Shape a, Shape b);
Shape Without(Shape a, Shape b);
Shape Shifted(Shape a, vec2 by);
Shape Turned2D(Shape a, vec2 center, float degrees);

void Letters(Picture& picture, int x, int y, const std::string& text,
             vec4 color = vec4(1));  // tiny, for contact sheets
}  // namespace art
