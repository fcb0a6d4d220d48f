#include "engine/view/LineRenderer.h"

namespace engine {

static const Register<LineRenderer> registered;

void LineRenderer::Describe(ClassBuilder<LineRenderer>& renderer) {
  renderer.Fields<&LineRenderer::points, &LineRenderer::inWorldSpace, &LineRenderer::loop, &LineRenderer::isTrail,
                  &LineRenderer::width, &LineRenderer::endWidth, &LineRenderer::colors, &LineRenderer::isAdditive,
                  &LineRenderer::sprite>();
}

void LineRenderer::OnEnable() {
  QuadRenderer::OnEnable();
  start_ = transform->Position();
}

Bounds LineRenderer::LocalBounds() const {
  if (points.empty()) return {};
  Bounds bounds{points[0], {}};
  for (const Vector3& point : points) bounds.Encapsulate(point);
  const float wide = std::max(width, endWidth);
  bounds.size += {wide, wide, wide};
  return bounds;
}
Bounds LineRenderer::WorldBounds() const { return inWorldSpace ? LocalBounds() : QuadRenderer::WorldBounds(); }

void LineRenderer::AddQuads(QuadList& quads, const RenderView& view) const {
  const size_t count = points.size() + (loop && points.size() > 2 ? 1 : 0);
  if (points.size() < 2) return;
  const float length = Distance(points.front(), points.back()), way = Distance(start_, transform->Position());
  const float grown = isTrail && way < length ? way / length : 1;
  const auto point = [&](size_t i) {
    const Vector3& at = points[i % points.size()];
    return inWorldSpace ? at : transform->TransformPoint(at * grown);
  };
  quads.Begin(sprite ? &sprite->Source() : nullptr);
  quads.isAdditive = isAdditive;
  const Rect area = sprite ? TexelsOf(*sprite) : Rect{0, 0, 1, 1};
  Vector3 aside;  // of the joint before, so that the ribbon has no gaps
  for (size_t i = 0; i + 1 < count; ++i) {
    const float from = static_cast<float>(i) / static_cast<float>(count - 1),
                to = static_cast<float>(i + 1) / static_cast<float>(count - 1);
    const Vector3 a = point(i), b = point(i + 1), next = point(i + 2 < count ? i + 2 : i + 1);
    const auto side = [&](const Vector3& way, const Vector3& at, float along) {
      return Cross(way, at - view.eye).Normalized() * (Lerp(width, endWidth < 0 ? width : endWidth, along) / 2);
    };
    if (i == 0) aside = side(b - a, a, from);
    const Vector3 joint = side((b - a).Normalized() + (next - b).Normalized(), b, to);
    quads.Add({a - aside, a + aside, b + joint, b - joint},
              {area.x + area.width * from, area.y, area.width * (to - from), area.height},
              colors.Evaluate((from + to) / 2));
    aside = joint;
  }
}

}  // namespace engine
