// Walks a capsule through the 3D world: it slides along walls, climbs steps and slopes up to a limit, and stays on the ground.
// Nothing but its owner moves it, apart from sliding down what is too steep to stand on.
//
// Its size is that of the CapsuleCollider beside it, which it adds when there is none. The capsule stays upright.
#pragma once

#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/physics/Colliders3D.h"

namespace engine {

// Where a move was stopped; several may hold.
enum MoverTouch : uint8_t { TOUCHED_NOTHING = 0, TOUCHED_SIDES = 1, TOUCHED_ABOVE = 2, TOUCHED_BELOW = 4 };

struct MoverCollision {
  Collider& collider;
  Vector3 point, normal;
};

class CapsuleMover : public Described<CapsuleMover, Component> {
 public:
  static void Describe(ClassBuilder<CapsuleMover>& mover);

  float slopeLimit = 45;    // degrees; on steeper ground it slides
  float stepHeight = 0.3f;  // it walks over what is lower

  // Moves as far as it can and answers what it touched, the MoverTouch values added up.
  int Move(const Vector3& way);

  bool IsGrounded() const { return isGrounded_; }
  bool IsSliding() const { return isSliding_; }  // the ground is too steep, and it has begun to slide down

  // Puts it somewhere, whatever is there. Grounded stays as it was unless refreshed.
  void SetPosition(const Vector3& position, bool refreshGrounded = true);

  // Its size. With the check, it is moved out of what the new size would reach into.
  void SetSize(float radius, float height, const Vector3& center, bool checkPenetration = true, bool refreshGrounded = true);

  CapsuleCollider& Capsule() const { return *capsule_; }
  Bounds WorldBounds() const { return capsule_->WorldBounds(); }

  // For everything it touches in a move, the ground included.
  Event<const MoverCollision&> onCollision;

 private:
  void Awake() override;
  Ref<CapsuleCollider> capsule_;
  bool isGrounded_ = false, isSliding_ = false;
};

}  // namespace engine
