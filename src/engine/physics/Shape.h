// The exact form of something in the world: of a collider, or of what a query moves through it.
//
//   space.Cast(Shape::Sphere(eye, 0.5f), forward, 10, hit)
//
// Three kinds are solid: round ones (a sphere, or a capsule), boxes, and sets of convex polygons in the plane of a 2D
// game. A surface of triangles has no inside.
#pragma once

#include <span>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

// Triangles in a space of their own. Cross(b - a, c - a) points outwards.
class TriangleSurface {
 public:
  virtual ~TriangleSurface() = default;
  virtual Bounds LocalBounds() const = 0;
  // Adds three corners for each triangle that may touch the box.
  virtual void AddTriangles(const Bounds& within, std::vector<Vector3>& corners) const = 0;
  // Where origin + way * t first meets an outer side, for t below the one given.
  virtual bool Raycast(const Vector3& origin, const Vector3& way, float& t, Vector3& normal) const = 0;
};

struct ShapeHit {
  Vector3 point, normal;
  float distance = 0;
};

struct Shape {
  enum class Kind : uint8_t { Round, Box, Polygons, Surface };
  struct Pose {
    Vector3 position;
    Quaternion rotation;
    Vector3 scale{1, 1, 1};
    Vector3 operator*(const Vector3& local) const { return position + rotation * Scale(scale, local); }
    bool operator==(const Pose&) const = default;
  };
  bool operator==(const Shape&) const = default;

  static Shape Point(const Vector3& point) { return Sphere(point, 0); }
  static Shape Sphere(const Vector3& center, float radius) { return Capsule(center, center, radius); }
  static Shape Capsule(const Vector3& from, const Vector3& to, float radius);  // the ends' centres
  static Shape Box(const Vector3& center, const Vector3& halfExtents, const Quaternion& rotation = {});
  static Shape Polygons(std::vector<Vector3> corners, std::vector<uint32_t> ends);
  static Shape Surface(const TriangleSurface& surface, const Pose& pose);

  Kind kind = Kind::Round;
  Bounds bounds;
  float radius = 0;  // Round
  Pose pose;         // Round: one end's centre; Box: the middle; Surface: where its space lies
  Vector3 extent;    // Round: from there to the other end; Box: half its size
  const TriangleSurface* surface = nullptr;
  std::vector<Vector3> corners;  // Polygons: one after another
  std::vector<uint32_t> ends;    // where each ends
};

// Where a ray enters; not when it starts inside. The direction has length 1.
bool Raycast(const Shape& shape, const Ray& ray, float distance, ShapeHit& hit);
// Where the moving shape first touches the other; not when they overlap at the start.
bool Cast(const Shape& moving, const Vector3& direction, float distance, const Shape& other, ShapeHit& hit);
bool Overlap(const Shape& a, const Shape& b);  // or touch
Vector3 ClosestPoint(const Shape& shape, const Vector3& point);

}  // namespace engine
