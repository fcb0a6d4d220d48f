// An object that stays as high as the eyes of the figure that bears it, standing, crouching, crawling and riding: for
// who looks out of them. It stays above its feet, since heads reach into walls, and hardly nods with each step.
//
//   { "name": "Eyes", "EyeLevel": { "aboveNeck": 0.2 } }
#pragma once

#include "core/Names.h"
#include "engine/animation/BaseAnimator.h"

namespace Kalvora {

class EyeLevel : public Described<EyeLevel, Component> {
 public:
  static void Describe(ClassBuilder<EyeLevel>& level);
  float aboveNeck = 0.2f;  // metres

 protected:
  void Awake() override;
  void LateUpdate() override;

 private:
  Ref<engine::BaseAnimator> animator_;
  Ref<GameObject> neck_;
  float speed_ = 0;
};

}  // namespace Kalvora
