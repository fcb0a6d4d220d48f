#include "engine/view/RenderView.h"

#include <cmath>

namespace engine {

RenderView::Frustum RenderView::Edges() const {
  // On the left edge x = -w, on the right one x = w, and so on: each plane is a sum of two rows of the matrix.
  const float* m = viewProjection.m;
  Frustum edges;
  for (size_t i = 0; i < 6; ++i) {
    const size_t row = i / 2;
    const float sign = i % 2 ? -1.0f : 1.0f;
    edges.planes[i] = {m[3] + sign * m[row], m[7] + sign * m[4 + row], m[11] + sign * m[8 + row],
                       m[15] + sign * m[12 + row]};
  }
  return edges;
}

bool RenderView::Frustum::Touch(const Bounds& bounds) const {
  const Vector3 extents = bounds.Extents();
  for (const Vector4& p : planes) {
    const float reach = std::abs(p.x) * extents.x + std::abs(p.y) * extents.y + std::abs(p.z) * extents.z;
    if (p.x * bounds.center.x + p.y * bounds.center.y + p.z * bounds.center.z + p.w < -reach) return false;
  }
  return true;
}

}  // namespace engine
