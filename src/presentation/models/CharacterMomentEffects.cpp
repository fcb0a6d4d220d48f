#include "presentation/models/CharacterMomentEffects.h"

#include "entities/BaseCharacterEntity.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/GameEffect.h"

namespace Kalvora {

static const engine::Register<CharacterMomentEffects> registered;

void CharacterMomentEffects::Describe(ClassBuilder<CharacterMomentEffects>& moments) {
  using M = CharacterMomentEffects;
  moments.Fields<&M::criticalHitEffects, &M::blockedHitEffects, &M::deadEffects, &M::respawnEffects>();
}

std::vector<Ref<IPoolDescriptor>> CharacterMomentEffects::PoolDescriptors() const {
  std::vector<Ref<IPoolDescriptor>> descriptors;
  for (const auto* effects : {&criticalHitEffects, &blockedHitEffects, &deadEffects, &respawnEffects})
    descriptors.insert(descriptors.end(), effects->begin(), effects->end());
  return descriptors;
}

void CharacterMomentEffects::EntityAwake() {
  BaseCharacterEntity* character = Entity();
  if (!character) return;  // NPCs have no such moments
  const auto showAt = [&](Event<>& moment, const std::vector<Ref<GameEffect>>& effects) {
    if (effects.empty()) return;
    moment.Add(this, [character, &effects] {
      if (BaseCharacterModel* shown = character->CharacterModel()) shown->InstantiateEffect(effects);
    });
  };
  showAt(character->onCriticalDamageHit, criticalHitEffects);
  showAt(character->onBlockedDamageHit, blockedHitEffects);
  showAt(character->onDead, deadEffects);
  showAt(character->onRespawn, respawnEffects);
}

}  // namespace Kalvora
