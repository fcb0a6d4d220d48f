// Everything solid near an upright capsule, gathered once for a move and then asked again and again. That is several
// times cheaper than sweeping the capsule through the whole world for each question.
#pragma once

#include <span>
#include <vector>

#include "engine/physics/Physics.h"

namespace engine {

class CapsuleCollider;

struct UprightCapsule {
  Vector3 foot;      // the centre of its lower round end
  float length = 0;  // from there to the centre of the upper one
  float radius = 0;
  Bounds WorldBounds() const {
    return {foot + Vector3{0, length / 2, 0}, {2 * radius, length + 2 * radius, 2 * radius}};
  }
  float Lowest() const { return foot.y - radius; }
};

struct CapsuleTouch {
  Collider* collider = nullptr;
  Vector3 point, normal;  // the normal points to the capsule
  float depth = 0;        // how far it reaches in; below 0 for a gap
  float flatness = 0;     // the y of the flattest face that has this point: at an edge, of the better of its two
};

class NearbyColliders {
 public:
  // What stops a mover with this capsule and is not below its own object.
  void Gather(PhysicsSpace& space, const CapsuleCollider& self, const Bounds& within);

  // A number for what Gather would find. It changes when any of that moves, comes or goes.
  static uint64_t Fingerprint(PhysicsSpace& space, const CapsuleCollider& self, const Bounds& within);

  // The deepest place where the capsule reaches into something.
  bool FindDeepest(const UprightCapsule& capsule, CapsuleTouch& touch) const;

  // How far it can go straight down until it rests on something that accept(touch, the capsule there) takes. False when
  // that is beyond reach.
  template <class Accept>
  bool FindBelow(const UprightCapsule& capsule, float reach, float& way, CapsuleTouch& touch, Accept accept) const;

 private:
  struct Part {  // convex
    Collider* collider;
    Vector3 low, high;
    uint32_t begin, end;  // of its corners
    float radius;
    Vector3 normal;  // of a triangle
    bool IsWithin(const Vector3& from, const Vector3& to) const {
      return low.x <= to.x && high.x >= from.x && low.y <= to.y && high.y >= from.y && low.z <= to.z &&
             high.z >= from.z;
    }
  };
  static bool IsSolidFor(const PhysicsSpace& space, const CapsuleCollider& self, const Collider& collider);
  void AddPart(Collider& collider, std::span<const Vector3> corners, float radius, const Vector3& normal);
  bool IsClear(const Part& part, const UprightCapsule& capsule) const;  // surely; most are, and this is quickly said
  CapsuleTouch Meet(const Part& part, const UprightCapsule& capsule) const;

  std::vector<Part> parts_;
  std::vector<Vector3> corners_;
};

template <class Accept>
bool NearbyColliders::FindBelow(const UprightCapsule& capsule, float reach, float& way, CapsuleTouch& touch,
                                Accept accept) const {
  constexpr float TOUCHING = 1e-4f;
  const Vector3 around{capsule.radius, 0, capsule.radius};
  const Vector3 low = capsule.foot - around - Vector3{0, capsule.radius + reach, 0}, high = capsule.foot + around;
  UprightCapsule lowered = capsule;
  way = 0;
  // It goes down by what is surely free below it, until nothing is.
  for (int round = 0; round < 16 && way <= reach; ++round) {
    float free = std::numeric_limits<float>::max();
    touch = {};
    for (const Part& part : parts_) {
      if (!part.IsWithin(low, high)) continue;
      const CapsuleTouch each = Meet(part, lowered);
      if (each.normal.y <= 0.01f) continue;  // beside it
      if (-each.depth > TOUCHING) free = std::min(free, (-each.depth - TOUCHING / 2) / each.normal.y);
      else if (accept(each, lowered) && each.flatness >= touch.flatness) touch = each;
    }
    if (touch.collider) return true;
    way += free;
    lowered.foot.y = capsule.foot.y - way;
  }
  return false;
}

}  // namespace engine
