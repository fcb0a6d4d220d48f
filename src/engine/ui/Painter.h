// Turns what a widget shows into quads of the draw list: placed, clipped and faded. A widget speaks in its own
// coordinates.
#pragma once

#include <span>
#include <vector>

#include "engine/base/Math.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/DrawList.h"

namespace engine {

// To the nearest whole pixel, as fast as the many texts and boxes of a screen need it.
inline float WholePixel(float value) {
  constexpr float OFF_SCREEN = 1 << 15;  // larger, and too few digits would be left
  if (!(value > -OFF_SCREEN && value < OFF_SCREEN)) return value;
  return static_cast<float>(static_cast<int32_t>(value + OFF_SCREEN + 0.5f) - static_cast<int32_t>(OFF_SCREEN));
}

// From a widget's coordinates to those of the list. On the screen these are pixels.
struct Placement {
  Vector2 x{1, 0}, y{0, 1}, origin;
  Vector2 Apply(Vector2 p) const { return origin + x * p.x + y * p.y; }
  bool IsUpright() const { return x.y == 0 && y.x == 0 && x.x > 0 && y.y > 0; }
};

// What may be seen: everything inside all these edges. Nested masks add theirs.
struct Clip {
  struct Edge {
    Vector2 inwards;
    float least;  // Dot(p, inwards) of every point that is seen
  };
  float left = -1e9f, bottom = -1e9f, right = 1e9f, top = 1e9f;
  std::vector<Edge> slanted;  // of turned masks

  void Add(const Placement& placement, const Rect& area);
  bool Contains(Vector2 point) const;
  // Surely all of it; false where that isn't plain to see.
  bool Hides(const Placement& placement, const Rect& area) const;
};

class Painter {
 public:
  // Writes the list anew, over what was there.
  Painter(DrawList& list, Atlas& atlas) : atlas(atlas), list_(list) { list_.commands.clear(); }

  Atlas& atlas;
  // ---- how the next widget is drawn
  Placement placement;
  const Clip* clip = nullptr;
  float alpha = 1;
  float pixelsPerUnit = 1;  // how finely text and pictures are needed
  bool wholePixels = true;  // edges fall on whole pixels: sharp on the screen, pointless in the world
  size_t room = SIZE_MAX;   // for so many vertices: texts beyond that are left out
  bool IsFull() const { return used_ >= room; }

  void UseAtlas() { UseTexture(nullptr); }
  void UseTexture(const Texture* texture);
  void BeginWorldCanvas(const Vector3& center, int32_t layer);
  void Finish();  // the list is complete

  // An upright box in the widget's coordinates, and the part of the texture it shows (y downwards).
  void Box(const Rect& box, const Rect& texels, const Color& color);
  void Plain(const Rect& box, const Color& color);
  // A corner's place and texel; four of them, in order round.
  struct Corner {
    Vector2 position, texel;
  };
  void Quad(const Corner (&corners)[4], const Color& color);
  // Pictures from the atlas as they are, placed in pixels from a point of the list: the glyphs of a line. None of them
  // sticks out of the box around them.
  struct Stamp {
    float left, bottom, right, top;
    float u0, v0, u1, v1;
  };
  void Stamps(std::span<const Stamp> stamps, const Rect& around, Vector2 origin, uint32_t color);

  uint32_t Pack(const Color& color) const;  // with the alpha multiplied in
  void ToWorld(size_t firstVertex, const Matrix4x4& canvas);

 private:
  void Upright(float x0, float y0, float x1, float y1, Rect texels, uint32_t color);
  void Polygon(std::vector<Corner>& corners, uint32_t color);
  // Room for so many vertices. The list keeps its length from frame to frame, so that nothing is cleared only to be
  // written.
  InterfaceVertex* Take(size_t count) {
    if (used_ + count > list_.vertices.size())
      list_.vertices.resize(std::max(used_ + count, list_.vertices.size() * 2));
    used_ += count;
    return &list_.vertices[used_ - count];
  }

  void BeginCommand(const Texture* texture);
  void EndCommand();

  DrawList& list_;
  size_t used_ = 0;
  Vector3 center_;
  int32_t layer_ = 0;
  std::vector<Corner> polygon_, cut_;
};

}  // namespace engine
