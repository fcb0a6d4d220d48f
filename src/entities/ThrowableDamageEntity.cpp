#include "entities/ThrowableDamageEntity.h"

#include "engine/physics/RigidBody.h"

namespace Kalvora {

static const engine::Register<ThrowableDamageEntity> registered;

void ThrowableDamageEntity::Setup(const EntityInfo& who, const CharacterItemPtr& weapon, const DamageMap& amounts,
                                  BaseSkill* skill, int16_t skillLevel, float throwForce, float seconds) {
  BaseDamageEntity::Setup(who, weapon, amounts, skill, skillLevel);
  Begin();
  lifetime = seconds;
  throwedTime = Now();
  if (lifetime <= 0) {
    Explode();
    return End();
  }
  if (!body) return;
  body->velocity = body->angularVelocity = {};
  body->AddImpulse(Forward() * throwForce);
}

void ThrowableDamageEntity::Update() {
  if (destroying || Now() - throwedTime < static_cast<double>(lifetime)) return;
  Explode();
  End();
}

}  // namespace Kalvora
