// What is seen and heard of a character's great moments, on its model, besides what every hit shows.
#pragma once

#include "core/PoolDescriptor.h"
#include "entities/EntityComponent.h"

namespace Kalvora {

class CharacterMomentEffects : public Described<CharacterMomentEffects, BaseGameEntityComponent<BaseCharacterEntity>>,
                               public virtual IPoolDescriptorCollection {
 public:
  static void Describe(ClassBuilder<CharacterMomentEffects>& moments);
  std::vector<Ref<GameEffect>> criticalHitEffects;
  std::vector<Ref<GameEffect>> blockedHitEffects;
  std::vector<Ref<GameEffect>> deadEffects;
  std::vector<Ref<GameEffect>> respawnEffects;

  std::vector<Ref<IPoolDescriptor>> PoolDescriptors() const override;
  void EntityAwake() override;
};

}  // namespace Kalvora
