#include "engine/ui/Painter.h"

#include <cmath>

namespace engine {

// ---------------------------------------------------------------- clipping

void Clip::Add(const Placement& placement, const Rect& area) {
  const Vector2 low = placement.Apply({area.x, area.y}),
                high = placement.Apply({area.x + area.width, area.y + area.height});
  if (placement.IsUpright()) {
    left = std::max(left, low.x);
    bottom = std::max(bottom, low.y);
    right = std::min(right, high.x);
    top = std::min(top, high.y);
    return;
  }
  // The direction of each pair of edges, and how far in it the two lie.
  for (const Vector2 along : {placement.x, placement.y}) {
    const Vector2 inwards = Vector2{-along.y, along.x}.Normalized();
    const float a = Dot(low, inwards), b = Dot(high, inwards);
    slanted.push_back({inwards, std::min(a, b)});
    slanted.push_back({-inwards, -std::max(a, b)});
  }
}

bool Clip::Contains(Vector2 p) const {
  if (p.x < left || p.x >= right || p.y < bottom || p.y >= top) return false;
  for (const Edge& edge : slanted)
    if (Dot(p, edge.inwards) < edge.least) return false;
  return true;
}

bool Clip::Hides(const Placement& placement, const Rect& area) const {
  const Vector2 middle = placement.Apply({area.x + area.width / 2, area.y + area.height / 2});
  const float aside = (std::abs(placement.x.x) * area.width + std::abs(placement.y.x) * area.height) / 2,
              up = (std::abs(placement.x.y) * area.width + std::abs(placement.y.y) * area.height) / 2;
  return middle.x + aside <= left || middle.x - aside >= right || middle.y + up <= bottom || middle.y - up >= top;
}

static void Cut(std::vector<Painter::Corner>& corners, std::vector<Painter::Corner>& cut, const Clip::Edge& edge) {
  cut.clear();
  for (size_t i = 0; i < corners.size(); ++i) {
    const Painter::Corner &a = corners[i], &b = corners[(i + 1) % corners.size()];
    const float da = Dot(a.position, edge.inwards) - edge.least, db = Dot(b.position, edge.inwards) - edge.least;
    if (da >= 0) cut.push_back(a);
    if ((da >= 0) != (db >= 0)) {
      const float t = da / (da - db);
      cut.push_back({Lerp(a.position, b.position, t), Lerp(a.texel, b.texel, t)});
    }
  }
  corners.swap(cut);
}

// ---------------------------------------------------------------- quads

uint32_t Painter::Pack(const Color& color) const {
  const float a = Clamp01(color.a) * Clamp01(alpha);
  const auto byte = [](float value) { return static_cast<uint32_t>(value * 255 + 0.5f); };
  return byte(Clamp01(color.r) * a) | byte(Clamp01(color.g) * a) << 8 | byte(Clamp01(color.b) * a) << 16 |
         byte(a) << 24;
}

void Painter::BeginCommand(const Texture* texture) {
  EndCommand();
  list_.commands.push_back({texture, static_cast<uint32_t>(used_ / 4), 0, center_, layer_});
}
void Painter::UseTexture(const Texture* texture) {
  if (list_.commands.empty() || list_.commands.back().texture != texture) BeginCommand(texture);
}
void Painter::BeginWorldCanvas(const Vector3& center, int32_t layer) {
  center_ = center;
  layer_ = layer;
  BeginCommand(nullptr);
}
void Painter::Finish() {
  EndCommand();
  list_.vertices.resize(used_);
}
void Painter::EndCommand() {
  if (list_.commands.empty()) return;
  DrawCommand& last = list_.commands.back();
  last.quadCount = static_cast<uint32_t>(used_ / 4) - last.firstQuad;
  if (last.quadCount == 0) list_.commands.pop_back();
}

void Painter::Upright(float x0, float y0, float x1, float y1, Rect t, uint32_t color) {
  if (x1 <= x0 || y1 <= y0) return;
  float u0 = t.x, v0 = t.y, u1 = t.x + t.width, v1 = t.y + t.height;  // v0 at the top
  if (clip) {
    const float du = (u1 - u0) / (x1 - x0), dv = (v1 - v0) / (y1 - y0);
    if (x0 < clip->left) u0 += (clip->left - x0) * du, x0 = clip->left;
    if (x1 > clip->right) u1 -= (x1 - clip->right) * du, x1 = clip->right;
    if (y0 < clip->bottom) v1 -= (clip->bottom - y0) * dv, y0 = clip->bottom;
    if (y1 > clip->top) v0 += (y1 - clip->top) * dv, y1 = clip->top;
    if (x1 <= x0 || y1 <= y0) return;
    if (!clip->slanted.empty()) {
      polygon_ = {{{x0, y0}, {u0, v1}}, {{x1, y0}, {u1, v1}}, {{x1, y1}, {u1, v0}}, {{x0, y1}, {u0, v0}}};
      return Polygon(polygon_, color);
    }
  }
  InterfaceVertex* out = Take(4);
  out[0] = {x0, y0, 0, u0, v1, color};
  out[1] = {x1, y0, 0, u1, v1, color};
  out[2] = {x1, y1, 0, u1, v0, color};
  out[3] = {x0, y1, 0, u0, v0, color};
}

void Painter::Polygon(std::vector<Corner>& corners, uint32_t color) {
  if (clip) {
    for (const Clip::Edge& edge :
         {Clip::Edge{{1, 0}, clip->left}, {{-1, 0}, -clip->right}, {{0, 1}, clip->bottom}, {{0, -1}, -clip->top}})
      Cut(corners, cut_, edge);
    for (const Clip::Edge& edge : clip->slanted) Cut(corners, cut_, edge);
  }
  // A fan of quads; the last may be a triangle with its third corner repeated.
  for (size_t i = 1; i + 1 < corners.size(); i += 2) {
    InterfaceVertex* out = Take(4);
    for (const size_t index : {size_t{0}, i, i + 1, std::min(i + 2, corners.size() - 1)}) {
      const Corner& corner = corners[index];
      *out++ = {corner.position.x, corner.position.y, 0, corner.texel.x, corner.texel.y, color};
    }
  }
}

void Painter::Box(const Rect& box, const Rect& texels, const Color& color) {
  const uint32_t packed = Pack(color);
  if (packed == 0 || box.width <= 0 || box.height <= 0) return;
  if (placement.IsUpright()) {
    const Vector2 low = placement.Apply({box.x, box.y}),
                  high = placement.Apply({box.x + box.width, box.y + box.height});
    if (!wholePixels) return Upright(low.x, low.y, high.x, high.y, texels, packed);
    return Upright(WholePixel(low.x), WholePixel(low.y), WholePixel(high.x), WholePixel(high.y), texels, packed);
  }
  const float u0 = texels.x, v0 = texels.y, u1 = u0 + texels.width, v1 = v0 + texels.height;
  const float x0 = box.x, y0 = box.y, x1 = x0 + box.width, y1 = y0 + box.height;
  Quad({{{x0, y0}, {u0, v1}}, {{x1, y0}, {u1, v1}}, {{x1, y1}, {u1, v0}}, {{x0, y1}, {u0, v0}}}, color);
}

void Painter::Plain(const Rect& box, const Color& color) {
  UseAtlas();
  Box(box, {atlas.WhitePixel().x, atlas.WhitePixel().y, 0, 0}, color);
}

void Painter::Quad(const Corner (&corners)[4], const Color& color) {
  const uint32_t packed = Pack(color);
  if (packed == 0) return;
  polygon_.clear();
  for (const Corner& corner : corners) polygon_.push_back({placement.Apply(corner.position), corner.texel});
  Polygon(polygon_, packed);
}

void Painter::Stamps(std::span<const Stamp> stamps, const Rect& around, Vector2 origin, uint32_t color) {
  if (color == 0 || stamps.empty()) return;
  const bool sharp =
      wholePixels && placement.x == Vector2{pixelsPerUnit, 0} && placement.y == Vector2{0, pixelsPerUnit};
  if (!sharp) {  // away from the pixel grid they are scaled and turned like everything else
    const Vector2 right = placement.x * (1 / pixelsPerUnit), up = placement.y * (1 / pixelsPerUnit);
    const auto at = [&](float x, float y) { return origin + right * x + up * y; };
    for (const Stamp& s : stamps) {
      polygon_ = {{at(s.left, s.bottom), {s.u0, s.v1}},
                  {at(s.right, s.bottom), {s.u1, s.v1}},
                  {at(s.right, s.top), {s.u1, s.v0}},
                  {at(s.left, s.top), {s.u0, s.v0}}};
      Polygon(polygon_, color);
    }
    return;
  }
  const Vector2 low = origin + Vector2{around.x, around.y}, high = low + Vector2{around.width, around.height};
  if (clip && (high.x <= clip->left || low.x >= clip->right || high.y <= clip->bottom || low.y >= clip->top)) return;
  const bool inside = !clip || (clip->slanted.empty() && low.x >= clip->left && high.x <= clip->right &&
                                low.y >= clip->bottom && high.y <= clip->top);
  if (!inside) {
    for (const Stamp& s : stamps)
      Upright(origin.x + s.left, origin.y + s.bottom, origin.x + s.right, origin.y + s.top,
              {s.u0, s.v0, s.u1 - s.u0, s.v1 - s.v0}, color);
    return;
  }
  InterfaceVertex* out = Take(stamps.size() * 4);
  for (const Stamp& s : stamps) {
    const float x0 = origin.x + s.left, y0 = origin.y + s.bottom, x1 = origin.x + s.right, y1 = origin.y + s.top;
    *out++ = {x0, y0, 0, s.u0, s.v1, color};
    *out++ = {x1, y0, 0, s.u1, s.v1, color};
    *out++ = {x1, y1, 0, s.u1, s.v0, color};
    *out++ = {x0, y1, 0, s.u0, s.v0, color};
  }
}

void Painter::ToWorld(size_t firstVertex, const Matrix4x4& canvas) {
  for (size_t i = firstVertex; i < used_; ++i) {
    InterfaceVertex& vertex = list_.vertices[i];
    const Vector3 point = canvas.MultiplyPoint3x4({vertex.x, vertex.y, 0});
    vertex.x = point.x;
    vertex.y = point.y;
    vertex.z = point.z;
  }
}

}  // namespace engine
