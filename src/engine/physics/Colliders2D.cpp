#include "engine/physics/Colliders2D.h"

#include "engine/physics/Outline.h"
#include "engine/physics/ShapeParts.h"

namespace engine {

static const Register<CircleCollider2D, BoxCollider2D, PolygonCollider2D, TilemapCollider2D> registered;

// A turn about z; an object of a 2D game that is turned otherwise counts as it looks from the front.
static Quaternion FlatTurn(const Quaternion& rotation) {
  const Vector3 right = rotation * Vector3::Right();
  return Quaternion::AngleAxis(std::atan2(right.y, right.x) * RAD_TO_DEG, Vector3::Forward());
}

static Vector3 InPlane(const Shape::Pose& pose, const Vector2& local) { return (pose * Vector3(local)).XY(); }

std::vector<std::vector<Vector2>> Collider2D::Outlines() const {
  constexpr int SIDES = 8;
  std::vector<std::vector<Vector2>> outlines;
  const Shape shape = CurrentShape();
  ForParts(shape, shape.bounds, [&](std::span<const Vector3> corners, float radius) {
    std::vector<Vector2>& outline = outlines.emplace_back();
    if (shape.kind == Shape::Kind::Round)
      for (int side = 0; side < SIDES; ++side)
        outline.push_back(
            (corners[0] + Quaternion::AngleAxis(360.0f * side / SIDES, Vector3::Forward()) * Vector3{radius, 0, 0})
                .XY());
    else if (shape.kind == Shape::Kind::Box)
      for (const size_t i : {0, 1, 3, 2}) outline.push_back(corners[i].XY());
    else
      for (const Vector3& corner : corners) outline.push_back(corner.XY());
    return false;
  });
  return outlines;
}

void CircleCollider2D::Describe(ClassBuilder<CircleCollider2D>& circle) {
  circle.Fields<&CircleCollider2D::center, &CircleCollider2D::radius>();
}

Shape CircleCollider2D::MakeShape(const Shape::Pose& pose) const {
  return Shape::Sphere(InPlane(pose, center),
                       std::abs(radius) * std::max(std::abs(pose.scale.x), std::abs(pose.scale.y)));
}

void BoxCollider2D::Describe(ClassBuilder<BoxCollider2D>& box) {
  box.Fields<&BoxCollider2D::center, &BoxCollider2D::size>();
}

Shape BoxCollider2D::MakeShape(const Shape::Pose& pose) const {
  const Vector2 half = Scale(pose.scale.XY(), size) * 0.5f;
  return Shape::Box(InPlane(pose, center), {std::abs(half.x), std::abs(half.y), 0}, FlatTurn(pose.rotation));
}

void PolygonCollider2D::Describe(ClassBuilder<PolygonCollider2D>& polygon) {
  polygon.Fields<&PolygonCollider2D::points>();
}

Shape PolygonCollider2D::MakeShape(const Shape::Pose& pose) const {
  std::vector<Vector2> outline;
  for (const Vector2& point : points) outline.push_back(InPlane(pose, point).XY());
  std::vector<Vector3> corners;
  std::vector<uint32_t> ends;
  SplitOutline(std::move(outline), corners, ends);
  return Shape::Polygons(std::move(corners), std::move(ends));
}

void TilemapCollider2D::Describe(ClassBuilder<TilemapCollider2D>& tilemap) {
  tilemap.Fields<&TilemapCollider2D::cellSize, &TilemapCollider2D::rows>();
}

// Cells that stand side by side become one box, so that nothing catches on the seams between them.
Shape TilemapCollider2D::MakeShape(const Shape::Pose& pose) const {
  std::vector<Vector3> corners;
  std::vector<uint32_t> ends;
  const bool isMirrored = pose.scale.x * pose.scale.y < 0;
  for (size_t row = 0; row < rows.size(); ++row) {
    const float bottom = static_cast<float>(rows.size() - 1 - row) * cellSize.y, top = bottom + cellSize.y;
    for (size_t begin = rows[row].find('#'); begin != std::string::npos;) {
      const size_t end = std::min(rows[row].find_first_not_of('#', begin), rows[row].size());
      const float left = static_cast<float>(begin) * cellSize.x, right = static_cast<float>(end) * cellSize.x;
      const size_t first = corners.size();
      for (const Vector2& corner :
           {Vector2{left, bottom}, Vector2{right, bottom}, Vector2{right, top}, Vector2{left, top}})
        corners.push_back(InPlane(pose, corner));
      if (isMirrored) std::reverse(corners.begin() + static_cast<std::ptrdiff_t>(first), corners.end());
      ends.push_back(static_cast<uint32_t>(corners.size()));
      begin = rows[row].find('#', end);
    }
  }
  return Shape::Polygons(std::move(corners), std::move(ends));
}

}  // namespace engine
