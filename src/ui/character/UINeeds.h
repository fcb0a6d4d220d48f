// Beside the player's own bars: a warning to eat or drink while hunger or thirst costs health.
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
