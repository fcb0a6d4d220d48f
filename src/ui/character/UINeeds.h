// Beside the player's own bars: says that he should eat or drink, as long as hunger or thirst takes his life.
#pragma once

#include "core/Names.h"
#include "engine/object/GameObject.h"

namespace Kalvora {

class UINeeds : public Described<UINeeds, Component> {
 public:
  static void Describe(ClassBuilder<UINeeds>& needs);
  Ref<GameObject> hungry, thirsty;

 protected:
  void Update() override;
};

}  // namespace Kalvora
