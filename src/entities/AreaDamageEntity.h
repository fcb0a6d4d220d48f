// A place that hurts, again and again, those who stand in it.
#pragma once

#include "core/PoolDescriptor.h"
#include "entities/EntityInfo.h"

namespace Kalvora {

class AreaDamageEntity : public Described<AreaDamageEntity, PoolDescriptor> {
 public:
  virtual void Setup(const EntityInfo& instigator, const CharacterItemPtr& weapon, const DamageMap& damageAmounts, BaseSkill* skill,
                     int16_t skillLevel, float areaDuration, float applyDuration);
};

}  // namespace Kalvora
