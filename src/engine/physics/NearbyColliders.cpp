#include "engine/physics/NearbyColliders.h"

#include "engine/physics/Colliders3D.h"
#include "engine/physics/Convex.h"
#include "engine/physics/ShapeParts.h"

namespace engine {

bool NearbyColliders::IsSolidFor(const PhysicsSpace& space, const CapsuleCollider& self, const Collider& collider) {
  const auto isPasserby = [&] {
    return collider.hasMover_ && static_cast<const CapsuleCollider&>(collider).isPasserby;
  };
  return !collider.isTrigger && collider.IsAlive() && !(self.isPasserby && isPasserby()) &&
         space.LayersCollide(self.gameObject->layer, collider.gameObject->layer) &&
         !collider.gameObject->IsChildOf(*self.gameObject);
}

uint64_t NearbyColliders::Fingerprint(PhysicsSpace& space, const CapsuleCollider& self, const Bounds& within) {
  uint64_t sum = 0;  // in whatever order they are found
  space.Refresh();
  space.ForSolidTouching(within, [&](const Collider* collider) {
    if (!IsSolidFor(space, self, *collider)) return;
    uint64_t mixed = (uint64_t{collider->serial_} << 32 | collider->version_) * 0x9E3779B97F4A7C15;
    mixed ^= mixed >> 32;
    sum += mixed * 0xD6E8FEB86659FD93;
  });
  return sum;
}

void NearbyColliders::Gather(PhysicsSpace& space, const CapsuleCollider& self, const Bounds& within) {
  parts_.clear();
  corners_.clear();
  space.Refresh();
  space.ForSolidTouching(within, [&](Collider* collider) {
    if (!IsSolidFor(space, self, *collider)) return;
    const bool isSurface = collider->shape_.kind == Shape::Kind::Surface;
    ForParts(collider->shape_, within, [&](std::span<const Vector3> corners, float radius) {
      Vector3 normal;
      if (isSurface) normal = Cross(corners[1] - corners[0], corners[2] - corners[0]).Normalized();
      AddPart(*collider, corners, radius, normal);
      return false;
    });
  });
}

void NearbyColliders::AddPart(Collider& collider, std::span<const Vector3> corners, float radius,
                              const Vector3& normal) {
  Vector3 low = corners[0], high = corners[0];
  for (const Vector3& corner : corners) {
    low = {std::min(low.x, corner.x), std::min(low.y, corner.y), std::min(low.z, corner.z)};
    high = {std::max(high.x, corner.x), std::max(high.y, corner.y), std::max(high.z, corner.z)};
  }
  const Vector3 around = Vector3::One() * radius;
  const auto begin = static_cast<uint32_t>(corners_.size());
  corners_.insert(corners_.end(), corners.begin(), corners.end());
  parts_.push_back(
      {&collider, low - around, high + around, begin, static_cast<uint32_t>(corners_.size()), radius, normal});
}

// The whole capsule lies on one side of the triangle's plane.
bool NearbyColliders::IsClear(const Part& part, const UprightCapsule& capsule) const {
  if (part.normal == Vector3::Zero()) return false;
  const float low = Dot(capsule.foot - corners_[part.begin], part.normal), high = low + capsule.length * part.normal.y;
  const float room = capsule.radius + part.radius + 1e-5f;
  return (low > room && high > room) || (low < -room && high < -room);
}

// The flattest of the faces of a box that a point of its surface lies on.
static float FlatnessOfBox(const Shape& box, const Vector3& point) {
  const Vector3 local = box.pose.rotation.Inverse() * (point - box.pose.position);
  float flattest = -1;
  for (size_t i = 0; i < 3; ++i) {
    if (std::abs(local[i]) < box.extent[i] - 1e-3f) continue;
    Vector3 out;
    out[i] = local[i] < 0 ? -1.0f : 1.0f;
    flattest = std::max(flattest, (box.pose.rotation * out).y);
  }
  return flattest;
}

// Whether it is a standing capsule, as characters are.
static bool IsUpright(const Shape& shape, std::span<const Vector3> corners) {
  if (shape.kind != Shape::Kind::Round || corners.size() < 2) return false;
  const Vector3 core = corners[1] - corners[0];
  return std::abs(core.y) > std::hypot(core.x, core.z);
}

// The way out for a capsule whose very core is inside: through the nearest side.
static Vector3 WayOut(const Shape& shape, std::span<const Vector3> corners, const Vector3& from) {
  if (shape.kind == Shape::Kind::Surface) {
    const Vector3 normal = Cross(corners[1] - corners[0], corners[2] - corners[0]).Normalized();
    return Dot(from - corners[0], normal) < 0 ? -normal : normal;
  }
  // Of two characters in the same place one steps aside, or would end up on the other's head.
  if (IsUpright(shape, corners)) return Cross(corners[1] - corners[0], Vector3::Forward()).Normalized();
  if (shape.kind != Shape::Kind::Box) return Vector3::Up();
  const Vector3 local = shape.pose.rotation.Inverse() * (from - shape.pose.position);
  size_t nearest = 0;
  const auto left = [&](size_t axis) { return shape.extent[axis] - std::abs(local[axis]); };
  for (size_t i = 1; i < 3; ++i)
    if (left(i) < left(nearest)) nearest = i;
  Vector3 out;
  out[nearest] = local[nearest] < 0 ? -1.0f : 1.0f;
  return shape.pose.rotation * out;
}

CapsuleTouch NearbyColliders::Meet(const Part& part, const UprightCapsule& capsule) const {
  const Vector3 core[] = {capsule.foot, capsule.foot + Vector3{0, capsule.length, 0}};
  const std::span corners = std::span(corners_).subspan(part.begin, part.end - part.begin);
  const Gap gap = GapBetween(std::span(core, capsule.length > 0 ? 2 : 1), {}, corners);
  const Shape& shape = part.collider->shape_;
  CapsuleTouch touch{part.collider, {}, {}, capsule.radius + part.radius - gap.distance, std::abs(part.normal.y)};
  // A giant's core begins above a hero's head: a giant that appears where a hero stands would press it into the ground.
  const bool isInGiant = gap.distance > 0 && touch.depth > capsule.radius && IsUpright(shape, corners) &&
                         std::abs(gap.FromAToB().y) > 0.7f;
  if (gap.distance > 0 && !isInGiant) {
    touch.normal = -gap.FromAToB();
    touch.point = gap.onB + touch.normal * part.radius;
  } else {
    touch.normal = WayOut(shape, corners, capsule.WorldBounds().center);
    touch.point = capsule.foot - touch.normal * capsule.radius;
  }
  if (shape.kind == Shape::Kind::Box) touch.flatness = FlatnessOfBox(shape, touch.point);
  else if (shape.kind == Shape::Kind::Round) touch.flatness = touch.normal.y;
  return touch;
}

bool NearbyColliders::FindDeepest(const UprightCapsule& capsule, CapsuleTouch& touch) const {
  constexpr float SAME = 1e-3f;  // at an edge both faces touch alike, and the flatter one decides
  const Bounds bounds = capsule.WorldBounds();
  const Vector3 low = bounds.Min(), high = bounds.Max();
  touch = {};
  for (const Part& part : parts_) {
    if (!part.IsWithin(low, high) || IsClear(part, capsule)) continue;
    const CapsuleTouch each = Meet(part, capsule);
    if (each.depth <= 0) continue;
    if (each.depth > touch.depth + SAME || (each.depth > touch.depth - SAME && each.flatness > touch.flatness))
      touch = each;
  }
  return touch.collider != nullptr;
}

}  // namespace engine
