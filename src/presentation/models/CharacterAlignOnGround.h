// Leans a character with the slope below it: beasts on four legs rather than people. Sits on its root.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/object/Layers.h"

namespace Kalvora {

class CharacterAlignOnGround : public Described<CharacterAlignOnGround, Component> {
 public:
  static void Describe(ClassBuilder<CharacterAlignOnGround>& align);
  Ref<GameObject> rootBoneTransform;  // what leans
  Vector3 rootBoneRotation;           // degrees, how the bone stands on flat ground
  float alignOnGroundDistance = 1;    // where no ground is so near, it stands upright
  engine::LayerMask alignOnGroundLayerMask{engine::LayerMask::ALL};
  float alignSpeed = 20;

  void Awake() override;
  void LateUpdate() override;

 private:
  Quaternion aligningQuaternion_;  // how it leans now
};

}  // namespace Kalvora
