// A tree, a rock: gives what it holds to those who hit it.
#pragma once

#include "combat/SpawnOrigin.h"
#include "entities/DamageableEntity.h"

namespace Kalvora {

class HarvestableEntity : public Described<HarvestableEntity, DamageableEntity> {
 public:
  static void Describe(ClassBuilder<HarvestableEntity>& harvestable);
  float colliderDetectionRadius = 2;  // kept clear around it where it grows

  virtual void SetSpawnArea(SpawnOrigin<HarvestableEntity> origin) { origin_ = std::move(origin); }

 private:
  SpawnOrigin<HarvestableEntity> origin_;
};

}  // namespace Kalvora
