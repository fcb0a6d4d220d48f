#include "engine/physics/Shape.h"

#include "engine/physics/Convex.h"
#include "engine/physics/ShapeParts.h"

namespace engine {

// ---------------------------------------------------------------- making them

Shape Shape::Capsule(const Vector3& from, const Vector3& to, float radius) {
  Shape shape;
  shape.radius = radius;
  shape.pose.position = from;
  shape.extent = to - from;
  const Vector3 size = Vector3{std::abs(shape.extent.x), std::abs(shape.extent.y), std::abs(shape.extent.z)};
  shape.bounds = {(from + to) * 0.5f, size + Vector3::One() * (2 * radius)};
  return shape;
}

Shape Shape::Box(const Vector3& center, const Vector3& halfExtents, const Quaternion& rotation) {
  Shape shape;
  shape.kind = Kind::Box;
  shape.pose.position = center;
  shape.pose.rotation = rotation;
  shape.extent = halfExtents;
  const Vector3 x = rotation * Vector3{halfExtents.x, 0, 0}, y = rotation * Vector3{0, halfExtents.y, 0},
                z = rotation * Vector3{0, 0, halfExtents.z};
  const auto reach = [&](size_t axis) { return 2 * (std::abs(x[axis]) + std::abs(y[axis]) + std::abs(z[axis])); };
  shape.bounds = {center, {reach(0), reach(1), reach(2)}};
  return shape;
}

Shape Shape::Polygons(std::vector<Vector3> corners, std::vector<uint32_t> ends) {
  Shape shape;
  shape.kind = Kind::Polygons;
  if (!corners.empty()) shape.bounds.center = corners[0];
  for (const Vector3& corner : corners) shape.bounds.Encapsulate(corner);
  shape.corners = std::move(corners);
  shape.ends = std::move(ends);
  return shape;
}

Shape Shape::Surface(const TriangleSurface& surface, const Pose& pose) {
  const Bounds local = surface.LocalBounds();
  Shape shape = Box(pose * local.center, Scale(pose.scale, local.Extents()), pose.rotation);
  shape.kind = Kind::Surface;
  shape.pose = pose;
  shape.surface = &surface;
  return shape;
}

// ---------------------------------------------------------------- their triangles

// A box around the box, in the space of a surface.
static Bounds ToLocal(const Shape::Pose& pose, const Bounds& world) {
  const Quaternion back = pose.rotation.Inverse();
  const Bounds turned = Shape::Box(back * (world.center - pose.position), world.Extents(), back).bounds;
  const auto unscaled = [&](const Vector3& v) {
    const auto divide = [](float value, float scale) { return scale == 0 ? 0 : value / scale; };
    return Vector3{divide(v.x, pose.scale.x), divide(v.y, pose.scale.y), divide(v.z, pose.scale.z)};
  };
  const Vector3 size = unscaled(turned.size);
  return {unscaled(turned.center), {std::abs(size.x), std::abs(size.y), std::abs(size.z)}};
}

std::span<const Vector3> TrianglesWithin(const Shape& surface, const Bounds& within) {
  static thread_local std::vector<Vector3> corners;
  corners.clear();
  surface.surface->AddTriangles(ToLocal(surface.pose, within), corners);
  for (Vector3& corner : corners) corner = surface.pose * corner;
  return corners;
}

namespace {

// ---------------------------------------------------------------- rays

bool HitRound(const Shape& shape, const Ray& ray, float distance, ShapeHit& hit) {
  const Vector3 &a = shape.pose.position, &along = shape.extent;
  const float whole = along.SqrMagnitude(), squaredRadius = shape.radius * shape.radius;
  if ((ray.origin - ClosestOnSegment(a, a + along, ray.origin)).SqrMagnitude() <= squaredRadius) return false;
  // From a point beside the shape, because the squares of long ways leave no digits for a small radius.
  const float ahead = Dot(shape.bounds.center - ray.origin, ray.direction);
  const Vector3 near = ray.GetPoint(ahead) - a;
  const float axisWay = Dot(along, ray.direction), axisNear = Dot(along, near);
  float t = 0;
  const auto hitEnd = [&](const Vector3& toEnd) {
    const float b = Dot(ray.direction, toEnd), root = b * b - toEnd.SqrMagnitude() + squaredRadius;
    t = -b - std::sqrt(std::max(root, 0.0f));
    return root >= 0;
  };
  const float across = whole - axisWay * axisWay;
  if (across <= 1e-6f * whole) {  // along the axis, or a sphere
    if (!hitEnd(axisWay >= 0 ? near : near - along)) return false;
  } else {
    const float b = whole * Dot(near, ray.direction) - axisNear * axisWay;
    const float root = b * b - across * (whole * (near.SqrMagnitude() - squaredRadius) - axisNear * axisNear);
    if (root < 0) return false;
    t = (-b - std::sqrt(root)) / across;
    const float height = axisNear + t * axisWay;
    if (height <= 0 ? !hitEnd(near) : height >= whole && !hitEnd(near - along)) return false;
  }
  t += ahead;
  if (t < 0 || t > distance) return false;
  const Vector3 point = ray.GetPoint(t);
  hit = {point, (point - ClosestOnSegment(a, a + along, point)).Normalized(), t};
  return true;
}

bool HitBox(const Shape& shape, const Ray& ray, float distance, ShapeHit& hit) {
  const Quaternion back = shape.pose.rotation.Inverse();
  const Vector3 origin = back * (ray.origin - shape.pose.position), way = back * ray.direction;
  float from = -1, to = distance;
  size_t side = 0;
  for (size_t i = 0; i < 3; ++i) {
    if (way[i] == 0) {
      if (std::abs(origin[i]) > shape.extent[i]) return false;
      continue;
    }
    const float sign = way[i] > 0 ? 1.0f : -1.0f;
    const float enter = (-sign * shape.extent[i] - origin[i]) / way[i],
                leave = (sign * shape.extent[i] - origin[i]) / way[i];
    if (enter > from) from = enter, side = i;
    to = std::min(to, leave);
  }
  if (from < 0 || from > to) return false;  // before 0: it starts inside or behind
  Vector3 normal;
  normal[side] = way[side] > 0 ? -1.0f : 1.0f;
  hit = {ray.GetPoint(from), shape.pose.rotation * normal, from};
  return true;
}

bool HitPolygons(const Shape& shape, const Ray& ray, float distance, ShapeHit& hit) {
  bool found = false;
  const bool startsInside = ForParts(shape, {}, [&](std::span<const Vector3> corners, float) {
    float from = -1, to = distance;
    Vector3 normal;
    bool inside = true;
    for (size_t i = 0; i < corners.size(); ++i) {
      const Vector3 edge = corners[(i + 1) % corners.size()] - corners[i],
                    out{edge.y, -edge.x};  // corners go anticlockwise
      const float height = Dot(ray.origin - corners[i], out), speed = Dot(ray.direction, out);
      if (height > 0) inside = false;
      if (speed == 0) {
        if (height > 0) to = -2;
      } else if (speed < 0) {
        if (const float t = -height / speed; t > from) from = t, normal = out;
      } else {
        to = std::min(to, -height / speed);
      }
    }
    if (inside) return true;
    if (from < 0 || from > to) return false;
    distance = from;
    hit = {ray.GetPoint(from), normal.Normalized(), from};
    found = true;
    return false;
  });
  return found && !startsInside;
}

bool HitSurface(const Shape& shape, const Ray& ray, float distance, ShapeHit& hit) {
  const Shape::Pose& pose = shape.pose;
  const Quaternion back = pose.rotation.Inverse();
  const auto toLocal = [&](const Vector3& v) {
    const Vector3 turned = back * v;
    return Vector3{turned.x / pose.scale.x, turned.y / pose.scale.y, turned.z / pose.scale.z};
  };
  if (pose.scale.x == 0 || pose.scale.y == 0 || pose.scale.z == 0) return false;
  // No longer than it needs to be: the answer is a part of the whole way.
  distance = std::min(distance, Distance(ray.origin, shape.bounds.center) + shape.bounds.size.Magnitude());
  float t = 1;
  Vector3 normal;
  if (!shape.surface->Raycast(toLocal(ray.origin - pose.position), toLocal(ray.direction * distance), t, normal))
    return false;
  normal = {normal.x / pose.scale.x, normal.y / pose.scale.y, normal.z / pose.scale.z};
  hit = {ray.GetPoint(t * distance), (pose.rotation * normal).Normalized(), t * distance};
  return true;
}

}  // namespace

bool Raycast(const Shape& shape, const Ray& ray, float distance, ShapeHit& hit) {
  switch (shape.kind) {
    case Shape::Kind::Round:
      return HitRound(shape, ray, distance, hit);
    case Shape::Kind::Box:
      return HitBox(shape, ray, distance, hit);
    case Shape::Kind::Polygons:
      return HitPolygons(shape, ray, distance, hit);
    case Shape::Kind::Surface:
      return HitSurface(shape, ray, distance, hit);
  }
  return false;
}

// ---------------------------------------------------------------- moving shapes

namespace {

enum class Met { Nothing, AtStart, OnTheWay };

// Goes forward by the gap that is left, again and again: it can't jump over anything.
Met CastParts(std::span<const Vector3> a, float radiusA, const Vector3& direction, float distance,
              std::span<const Vector3> b, float radiusB, ShapeHit& hit) {
  constexpr float CLOSE_ENOUGH = 1e-4f;  // it stops a little before, where there still is a way from one to the other
  const float radius = radiusA + radiusB;
  float t = 0;
  for (int round = 0; round < 32; ++round) {
    const Gap gap = GapBetween(a, direction * t, b);
    const float left = gap.distance - radius;
    if (round == 0 && left <= 0) return Met::AtStart;
    if (gap.distance > 0) {
      const Vector3 to = gap.FromAToB();
      hit = {gap.onB - to * radiusB, -to, t};
      if (left <= CLOSE_ENOUGH) return Met::OnTheWay;
      const float speed = Dot(direction, to);
      if (speed <= 1e-6f) return Met::Nothing;
      t += (left - CLOSE_ENOUGH / 2) / speed;
      if (t > distance) return Met::Nothing;
    } else {
      hit.distance = t;  // point and normal are those of the round before
      return Met::OnTheWay;
    }
  }
  return Met::OnTheWay;
}

}  // namespace

bool Cast(const Shape& moving, const Vector3& direction, float distance, const Shape& other, ShapeHit& hit) {
  if (moving.kind == Shape::Kind::Round && moving.radius == 0 && moving.extent == Vector3::Zero())
    return Raycast(other, {moving.pose.position, direction}, distance, hit);
  bool found = false;
  // Surfaces are asked piece by piece, so that a long way over a terrain doesn't gather all of it.
  const float piece = other.kind == Shape::Kind::Surface ? 4 + moving.bounds.size.Magnitude() : distance;
  for (float from = 0;; from += piece) {
    const float to = std::min(from + piece, distance);
    Bounds within{moving.bounds.center + direction * from, moving.bounds.size};
    within.Encapsulate(Bounds{moving.bounds.center + direction * to, moving.bounds.size});
    const bool overlapped = ForParts(moving, {}, [&](std::span<const Vector3> a, float radiusA) {
      return ForParts(other, within, [&](std::span<const Vector3> b, float radiusB) {
        ShapeHit met;
        switch (CastParts(a, radiusA, direction, found ? hit.distance : distance, b, radiusB, met)) {
          case Met::Nothing:
            return false;
          case Met::AtStart:
            return true;
          case Met::OnTheWay:
            hit = met, found = true;
            return false;
        }
        return false;
      });
    });
    if (overlapped) return false;
    if ((found && hit.distance <= to) || to >= distance) return found;
  }
}

static bool TouchesParts(std::span<const Vector3> part, float radius, const Shape& other, const Bounds& within) {
  return ForParts(other, within, [&](std::span<const Vector3> otherPart, float otherRadius) {
    return GapBetween(part, {}, otherPart).distance <= radius + otherRadius;
  });
}

bool Overlap(const Shape& a, const Shape& b) {
  if (!a.bounds.Intersects(b.bounds)) return false;
  const auto isSphere = [](const Shape& shape) {
    return shape.kind == Shape::Kind::Round && shape.extent == Vector3::Zero();
  };
  if (isSphere(b) && !isSphere(a)) return Overlap(b, a);
  if (isSphere(a) && b.kind != Shape::Kind::Surface)
    return Distance(ClosestPoint(b, a.pose.position), a.pose.position) <= a.radius;
  if (isSphere(a))
    return ForParts(b, a.bounds, [&](std::span<const Vector3> triangle, float) {
      const Vector3 closest = ClosestOnTriangle(triangle[0], triangle[1], triangle[2], a.pose.position);
      return Distance(closest, a.pose.position) <= a.radius;
    });
  if (a.kind == Shape::Kind::Surface && b.kind == Shape::Kind::Surface) {
    const std::span<const Vector3> shared = TrianglesWithin(a, b.bounds);
    const std::vector<Vector3> triangles(shared.begin(), shared.end());
    for (size_t i = 0; i < triangles.size(); i += 3)
      if (TouchesParts(std::span(triangles).subspan(i, 3), 0, b, a.bounds)) return true;
    return false;
  }
  return ForParts(a, b.bounds,
                  [&](std::span<const Vector3> part, float radius) { return TouchesParts(part, radius, b, a.bounds); });
}

Vector3 ClosestPoint(const Shape& shape, const Vector3& point) {
  switch (shape.kind) {
    case Shape::Kind::Round: {
      const Vector3 onAxis = ClosestOnSegment(shape.pose.position, shape.pose.position + shape.extent, point);
      const float distance = Distance(onAxis, point);
      return distance <= shape.radius ? point : onAxis + (point - onAxis) * (shape.radius / distance);
    }
    case Shape::Kind::Box: {
      Vector3 local = shape.pose.rotation.Inverse() * (point - shape.pose.position);
      bool inside = true;
      for (size_t i = 0; i < 3; ++i) {
        const float clamped = std::clamp(local[i], -shape.extent[i], shape.extent[i]);
        if (clamped != local[i]) inside = false;
        local[i] = clamped;
      }
      return inside ? point : shape.pose.position + shape.pose.rotation * local;
    }
    case Shape::Kind::Polygons:
    case Shape::Kind::Surface: {
      // Looks in a growing box around the point until what it has found can't be beaten by anything outside.
      Vector3 best = shape.bounds.center;
      float nearest = std::numeric_limits<float>::max();
      const float furthest = Distance(shape.bounds.center, point) + shape.bounds.size.Magnitude();
      for (float reach = Distance(shape.bounds.ClosestPoint(point), point) + 1; nearest > reach * reach; reach *= 2) {
        ForParts(shape, {point, Vector3::One() * (2 * reach)}, [&](std::span<const Vector3> corners, float) {
          for (size_t i = 2; i < corners.size(); ++i) {
            const Vector3 candidate = ClosestOnTriangle(corners[0], corners[i - 1], corners[i], point);
            const float squared = (candidate - point).SqrMagnitude();
            if (squared < nearest) nearest = squared, best = candidate;
          }
          return nearest == 0;
        });
        if (reach > furthest) break;
      }
      return best;
    }
  }
  return point;
}

}  // namespace engine
