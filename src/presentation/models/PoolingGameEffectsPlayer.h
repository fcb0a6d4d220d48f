// Effects that events of files and of clips can show: a blow that was blocked, a chest that opens.
//
//   { "name": "Blocked", "PoolingGameEffectsPlayer": { "poolingGameEffects": [{ "prefab": "effects/hits/Block" }] } }
//
// and on the entity "onBlockedDamageHit": "#Blocked.PlayRandomEffect".
#pragma once

#include "core/PoolDescriptor.h"

namespace Kalvora {

// An effect and where it appears.
struct GameEffectPoolContainer {
  Ref<GameObject> container;  // it sticks to this
  Ref<GameEffect> prefab;
  static void Describe(ClassBuilder<GameEffectPoolContainer>& container);

  GameEffect* GetInstance() const;  // null without an effect or a place, and on servers without a screen
  static void PlayRandomEffect(const std::vector<GameEffectPoolContainer>& effects);
  static std::vector<Ref<IPoolDescriptor>> PoolDescriptors(const std::vector<GameEffectPoolContainer>& effects);
};

class PoolingGameEffectsPlayer : public Described<PoolingGameEffectsPlayer, Component>,
                                 public virtual IPoolDescriptorCollection {
 public:
  static void Describe(ClassBuilder<PoolingGameEffectsPlayer>& player);
  std::vector<GameEffectPoolContainer> poolingGameEffects;  // those without a container appear here

  void PlayRandomEffect() { GameEffectPoolContainer::PlayRandomEffect(poolingGameEffects); }
  std::vector<Ref<IPoolDescriptor>> PoolDescriptors() const override {
    return GameEffectPoolContainer::PoolDescriptors(poolingGameEffects);
  }

  void Awake() override;
};

}  // namespace Kalvora
