// A projectile on its way: straight ahead until it strikes something or has flown far enough.
#pragma once

#include "entities/BaseDamageEntity.h"

namespace Kalvora {

class MissileDamageEntity : public Described<MissileDamageEntity, ExplosiveDamageEntity> {
 public:
  // With a locked target it passes through all others. Without distance and speed it goes off where it is.
  virtual void Setup(const EntityInfo& instigator, const CharacterItemPtr& weapon, const DamageMap& damageAmounts,
                     BaseSkill* skill, int16_t skillLevel, float missileDistance, float missileSpeed,
                     IDamageableEntity* lockingTarget);

  void FixedUpdate() override;
  void Update() override;
  void OnTriggerEnter(engine::Collider& other) override;

 protected:
  virtual void TriggerEnter(const GameObject& other);
  bool FindTargetHitBox(const GameObject& other, DamageableHitBox*& target) const override;
  void Explode() override;

  float missileSpeed = 0;
  double launchTime = 0;
  float missileDuration = 0;

 private:
  void Sweep();

  Vector3 previousPosition_;
  bool isJustLaunched_ = false;
};

}  // namespace Kalvora
