// How far two convex shapes are apart, each given by the corners of its core. A sphere is one point, a capsule two,
// with a radius that the caller takes off the distance.
#pragma once

#include <span>

#include "engine/base/Math.h"

namespace engine {

struct Gap {
  Vector3 onA, onB;    // the closest points
  float distance = 0;  // 0 when the cores overlap; the points mean nothing then
  Vector3 FromAToB() const { return (onB - onA) / distance; }
};

// With A moved by an offset.
Gap GapBetween(std::span<const Vector3> a, const Vector3& offset, std::span<const Vector3> b);

Vector3 ClosestOnSegment(const Vector3& a, const Vector3& b, const Vector3& point);
Vector3 ClosestOnTriangle(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& point);

}  // namespace engine
