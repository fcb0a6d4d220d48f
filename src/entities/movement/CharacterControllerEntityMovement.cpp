#include "entities/movement/CharacterControllerEntityMovement.h"

#include "engine/physics/Physics.h"

namespace Kalvora {

static const engine::Register<CharacterControllerEntityMovement> registered;

void CharacterControllerEntityMovement::Describe(ClassBuilder<CharacterControllerEntityMovement>& movement) {
  movement.Fields<&CharacterControllerEntityMovement::stickGroundForce>();
}

void CharacterControllerEntityMovement::ComponentOnEnable() {
  mover_->Capsule().SetEnabled(true);
  BaseCapsuleEntityMovement::ComponentOnEnable();
}
void CharacterControllerEntityMovement::ComponentOnDisable() {
  BaseCapsuleEntityMovement::ComponentOnDisable();
  mover_->Capsule().SetEnabled(false);
  ForgetWater();
}

void CharacterControllerEntityMovement::FindPlatform(const engine::MoverCollision& /*touched*/) {
  // Begins a little above the ground that it rests on: what a cast touches at its start it doesn't see.
  constexpr float RADIUS = 0.8f, CLEARANCE = 0.05f, REACH = 0.1f;
  const auto ball = engine::Shape::Sphere(transform->Position() + Vector3::Up() * (RADIUS + CLEARANCE), RADIUS);
  engine::PhysicsHit hit;
  const bool found = engine::Physics3D().Cast(ball, Vector3::Down(), CLEARANCE + REACH, hit,
                                              {platformLayerMask, engine::QueryTriggers::Ignore});
  StandOn(found ? hit.Object() : nullptr, hit.point);
}

}  // namespace Kalvora
