#include "presentation/models/ImpactEffects.h"

#include "core/GameInstance.h"
#include "presentation/models/GameEffect.h"

namespace Kalvora {

static const engine::Register<ImpactEffects> registered;

void ImpactEffect::Describe(ClassBuilder<ImpactEffect>& effect) {
  effect.Fields<&ImpactEffect::tag, &ImpactEffect::effect>();
}
void ImpactEffects::Describe(ClassBuilder<ImpactEffects>& effects) {
  effects.Fields<&ImpactEffects::defaultEffect, &ImpactEffects::effects>();
}

const OrderedMap<std::string, Ref<GameEffect>>& ImpactEffects::Effects() const {
  if (!cacheEffects_) {
    cacheEffects_.emplace();
    for (const ImpactEffect& each : effects)
      if (each.effect) (*cacheEffects_)[each.tag] = each.effect;
  }
  return *cacheEffects_;
}

Ref<GameEffect> ImpactEffects::TryGetEffect(const std::string& tag) const {
  const Ref<GameEffect>* effect = Effects().Find(tag);
  return effect ? *effect : defaultEffect;
}

void ImpactEffects::PrepareRelatesData() {
  std::vector<Ref<GameEffect>> pooled;
  for (const auto& [tag, effect] : Effects()) pooled.push_back(effect);
  pooled.push_back(defaultEffect);
  GameInstance::AddPoolingObjects(pooled);
}

}  // namespace Kalvora
