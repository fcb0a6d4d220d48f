// An object at the eye level of its figure, standing, crouching, crawling and riding: for first-person cameras. It
// stays above the feet, since heads reach into walls, and hardly nods with each step.
//
//   { "name": "Eyes", "EyeLevel": { "aboveNeck": 0.2 } }
#pragma once

#include "core/Names.h"
#include "engine/animation/BaseAnimator.h"

namespace Kalvora {

class EyeLevel : public Described<EyeLevel, Component> {
 public:
  static void Describe(ClassBuilder<EyeLevel>& level);
  // In metres.
  float aboveNeck = 0.2f;
  float asideWhileRiding = 0;  // to the right: an aiming rider leans past the horse's head

  float Aside() const { return aside_; }  // to the right of the view, however the horse turns

 protected:
  void Awake() override;
  void LateUpdate() override;

 private:
  Ref<engine::BaseAnimator> animator_;
  Ref<BaseGameEntity> entity_;
  Ref<GameObject> neck_;
  float aside_ = 0, speedUp_ = 0, speedAside_ = 0;
};

}  // namespace Kalvora
