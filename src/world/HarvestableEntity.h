// A tree, a rock: gives what it holds to those who hit it.
#pragma once

#include "entities/DamageableEntity.h"

namespace Kalvora {

template <class T>
class GameSpawnArea;

class HarvestableEntity : public Described<HarvestableEntity, DamageableEntity> {
 public:
  static void Describe(ClassBuilder<HarvestableEntity>& harvestable);
  float colliderDetectionRadius = 2;  // kept clear around it where it grows

  // The area that grows it tells it before it is spawned.
  using Area = GameSpawnArea<HarvestableEntity>;
  virtual void SetSpawnArea(Area& area, const Ref<HarvestableEntity>& spawnPrefab, int16_t spawnLevel, const Vector3& spawnPosition);
  Area* SpawnArea() const { return spawnArea_; }

 private:
  Ref<Area> spawnArea_;
  Ref<HarvestableEntity> spawnPrefab_;
  int16_t spawnLevel_ = 0;
  Vector3 spawnPosition_;
};

}  // namespace Kalvora
