// Walks a capsule through the 3D world: along walls, over steps and up slopes, both up to a limit, and down again
// without leaving the ground. Nothing but its owner moves it, apart from sliding down what is too steep to stand on.
//
// Its size is that of the CapsuleCollider beside it, which it adds when there is none. It stays upright however its
// object is turned.
#pragma once

#include <optional>

#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/physics/Colliders3D.h"

namespace engine {

// What stopped a move; several may hold.
enum MoverTouch : uint8_t { TOUCHED_NOTHING = 0, TOUCHED_SIDES = 1, TOUCHED_ABOVE = 2, TOUCHED_BELOW = 4 };

struct MoverCollision {
  Collider& collider;
  Vector3 point, normal;
};

class CapsuleMover : public Described<CapsuleMover, Component> {
 public:
  static void Describe(ClassBuilder<CapsuleMover>& mover);

  float slopeLimit = 45;    // degrees; on steeper ground it slides
  float stepHeight = 0.3f;  // it walks over what is lower than that and than its radius

  // Moves as far as it can, once a frame or step. On the ground only a way up lifts it off. Answers the MoverTouch
  // values that hold, added up.
  int Move(const Vector3& way);

  bool IsGrounded() const { return isGrounded_; }
  bool IsSliding() const { return isSliding_; }  // grounded, but too steep, and it has begun to slide down

  // Puts it somewhere, whatever is there. Without the refresh it counts as grounded if it did before.
  void SetPosition(const Vector3& position, bool refreshGrounded = true);

  // With the check it leaves what its new size would reach into.
  void SetSize(float radius, float height, const Vector3& center, bool checkPenetration = true,
               bool refreshGrounded = true);

  CapsuleCollider& Capsule() const;
  Bounds WorldBounds() const { return Capsule().WorldBounds(); }

  // For each collider that a move touches; the ground comes last.
  Event<const MoverCollision&> onCollision;

 private:
  friend class CapsuleWalk;
  void Awake() final { Capsule(); }
  void OnDestroy() final;
  void RefreshGround();
  uint64_t Neighbours(float reach) const;

  mutable Ref<CapsuleCollider> capsule_;
  bool isGrounded_ = false, isSliding_ = false;
  Vector3 slope_;  // the normal of the ground when that is too steep to stand on
  float slideSpeed_ = 0;

  // Standing among the same things as before, it stands. Nearly two thirds of a crowd's moves are of no length.
  struct Rest {
    Vector3 position;
    uint64_t among;
  };
  std::optional<Rest> rest_;
};

}  // namespace engine
