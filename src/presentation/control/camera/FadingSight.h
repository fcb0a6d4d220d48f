// What the player's eyes make of his hero's state. While little life is left, colours fade and the edges of the picture
// darken, with every heartbeat a little more; whoever has fallen sees the world in grey until he is back. Stands beside
// a camera and its ColorGrading, which costs nothing while all is well.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class ColorGrading;

class FadingSight : public Described<FadingSight, Component> {
 public:
  static void Describe(ClassBuilder<FadingSight>& sight);
  float begins = 0.35f;  // of the hero's life; above that he sees as always

 protected:
  void Awake() override;
  void LateUpdate() override;

 private:
  Ref<ColorGrading> grading_;
  float faint_ = 0;  // 0..1, as it is seen now
};

}  // namespace Kalvora
