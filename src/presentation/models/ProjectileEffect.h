// What is seen of a shot that hits at once: it flies straight ahead as far as the shot went.
#pragma once

#include "core/FxCollection.h"

namespace Kalvora {

class ProjectileEffect : public Described<ProjectileEffect, PooledFx> {
 public:
  static void Describe(ClassBuilder<ProjectileEffect>& effect);
  float speed = 0;  // units a second
  float lifeTime = 1;

  virtual void Setup(float distance, float speed);  // one that wouldn't get there goes at once

  void Update() override;
};

}  // namespace Kalvora
