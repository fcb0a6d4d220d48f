// Occlusion in the 2D world: beside the camera, this makes houses and trees transparent while they cover the player's
// character.
#pragma once

#include <vector>

#include "core/Names.h"
#include "engine/object/Component.h"

namespace engine {
class SpriteRenderer;
}

namespace Kalvora {

class SpriteOccluders : public Described<SpriteOccluders, Component> {
 public:
  static void Describe(ClassBuilder<SpriteOccluders>& occluders);
  float alpha = 0.4f;  // of a cover

 protected:
  void LateUpdate() override;
  void OnDisable() override;

 private:
  struct Cover {
    Ref<engine::SpriteRenderer> picture;
    float full;  // its own alpha
  };
  std::vector<Cover> faded_;
};

}  // namespace Kalvora
