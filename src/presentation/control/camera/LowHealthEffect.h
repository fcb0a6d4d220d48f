// A picture effect for low health: colours fade and the edges darken, with every heartbeat a little more; after death
// the world is grey until the respawn. Stands beside a camera and its ColorGrading, which costs nothing at full health.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class ColorGrading;

class LowHealthEffect : public Described<LowHealthEffect, Component> {
 public:
  static void Describe(ClassBuilder<LowHealthEffect>& effect);
  float begins = 0.35f;  // share of the health; above it there is no effect

 protected:
  void Awake() override;
  void LateUpdate() override;

 private:
  Ref<ColorGrading> grading_;
  float faint_ = 0;  // 0..1, as it is seen now
};

}  // namespace Kalvora
