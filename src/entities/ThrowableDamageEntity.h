// Something thrown: it bounces about and bursts when its time has come.
#pragma once

#include "entities/BaseDamageEntity.h"

namespace Kalvora {

class ThrowableDamageEntity : public Described<ThrowableDamageEntity, ExplosiveDamageEntity> {
 public:
  virtual void Setup(const EntityInfo& instigator, const CharacterItemPtr& weapon, const DamageMap& damageAmounts,
                     BaseSkill* skill, int16_t skillLevel, float throwForce, float lifetime);

  void Update() override;

 protected:
  float lifetime = 0;
  double throwedTime = 0;
};

}  // namespace Kalvora
