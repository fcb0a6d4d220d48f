// What is seen where a shot hits, by the tag of what it hits.
#pragma once

#include "core/References.h"
#include "engine/object/Assets.h"

namespace Kalvora {

struct ImpactEffect {
  TagReference tag;
  Ref<GameEffect> effect;
  static void Describe(ClassBuilder<ImpactEffect>& effect);
};

class ImpactEffects : public Described<ImpactEffects, Asset> {
 public:
  static void Describe(ClassBuilder<ImpactEffects>& effects);
  Ref<GameEffect> defaultEffect;  // for all other tags
  std::vector<ImpactEffect> effects;

  const OrderedMap<std::string, Ref<GameEffect>>& Effects() const;  // of two for one tag, the later
  Ref<GameEffect> TryGetEffect(const std::string& tag) const;       // may be none
  virtual void PrepareRelatesData();

 private:
  mutable std::optional<OrderedMap<std::string, Ref<GameEffect>>> cacheEffects_;
};

}  // namespace Kalvora
