// Takes a shape apart into convex pieces, which is what exact tests work on.
#pragma once

#include <span>

#include "engine/physics/Shape.h"

namespace engine {

// The triangles of a surface near a box, in the world, three corners each. They hold until the next call.
std::span<const Vector3> TrianglesWithin(const Shape& surface, const Bounds& within);

// Calls visit(corners, radius) for each piece that may touch a box, until it answers true.
template <class Visit>
bool ForParts(const Shape& shape, const Bounds& within, Visit visit) {
  switch (shape.kind) {
    case Shape::Kind::Round: {
      const Vector3 ends[] = {shape.pose.position, shape.pose.position + shape.extent};
      return visit(std::span(ends, shape.extent == Vector3::Zero() ? 1 : 2), shape.radius);
    }
    case Shape::Kind::Box: {
      const Quaternion& turn = shape.pose.rotation;
      const Vector3 x = turn * Vector3{shape.extent.x, 0, 0}, y = turn * Vector3{0, shape.extent.y, 0},
                    z = turn * Vector3{0, 0, shape.extent.z};
      Vector3 corners[8];
      for (int i = 0; i < 8; ++i)
        corners[i] = shape.pose.position + (i & 1 ? x : -x) + (i & 2 ? y : -y) + (i & 4 ? z : -z);
      return visit(std::span<const Vector3>(corners), 0.0f);
    }
    case Shape::Kind::Polygons: {
      uint32_t begin = 0;
      for (const uint32_t end : shape.ends) {
        if (visit(std::span(shape.corners).subspan(begin, end - begin), 0.0f)) return true;
        begin = end;
      }
      return false;
    }
    case Shape::Kind::Surface: {
      const std::span<const Vector3> triangles = TrianglesWithin(shape, within);
      for (size_t i = 0; i < triangles.size(); i += 3)
        if (visit(triangles.subspan(i, 3), 0.0f)) return true;
      return false;
    }
  }
  return false;
}

}  // namespace engine
