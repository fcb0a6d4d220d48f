// In the flat world houses and trees stand upright, and whoever goes behind one is hidden by it. Beside the camera,
// this lets what covers the player's hero turn pale until he has come out again.
#pragma once

#include <vector>

#include "core/Names.h"
#include "engine/object/Component.h"

namespace engine {
class SpriteRenderer;
}

namespace Kalvora {

class PaleCover : public Described<PaleCover, Component> {
 public:
  static void Describe(ClassBuilder<PaleCover>& cover);
  float alpha = 0.4f;  // of what covers him

 protected:
  void LateUpdate() override;
  void OnDisable() override;

 private:
  struct Pale {
    Ref<engine::SpriteRenderer> picture;
    float full;  // its own alpha
  };
  std::vector<Pale> pale_;
};

}  // namespace Kalvora
