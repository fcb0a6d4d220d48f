// The other height of an object while its character rides: a rider's feet hang below the saddle, where the character
// stands. On every program, since shots begin there and are aimed there.
//
//   { "name": "Middle", "position": [0, 1.2, 0], "SeatedHeight": { "height": 0.4 } }
#pragma once

#include "core/Names.h"

namespace Kalvora {

class SeatedHeight : public Described<SeatedHeight, Component> {
 public:
  static void Describe(ClassBuilder<SeatedHeight>& seated);
  float height = 0;  // metres above the saddle

 protected:
  void Awake() override;
  void LateUpdate() override;

 private:
  Ref<BaseGameEntity> entity_;
  float standing_ = 0;
};

}  // namespace Kalvora
