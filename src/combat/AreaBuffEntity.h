// A place that blesses, again and again, those who stand in it.
#pragma once

#include "core/PoolDescriptor.h"

namespace Kalvora {

class AreaBuffEntity : public Described<AreaBuffEntity, PoolDescriptor> {
 public:
  virtual void Setup(BaseCharacterEntity& buffApplier, BaseSkill* skill, int16_t skillLevel, float areaDuration, float applyDuration);
};

}  // namespace Kalvora
