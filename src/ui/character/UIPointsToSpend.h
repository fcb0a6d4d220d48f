// On a button of the screen: how many points wait there for the player to spend them, of attributes or of skills. It is
// hidden while there are none.
#pragma once

#include "ui/framework/Wrappers.h"

namespace Kalvora {

class UIPointsToSpend : public Described<UIPointsToSpend, Component> {
 public:
  static void Describe(ClassBuilder<UIPointsToSpend>& badge);
  bool ofSkills = false;
  Ref<GameObject> mark;
  Ref<TextWrapper> uiTextPoints;

 protected:
  void Update() override;

 private:
  int32_t shown_ = -1;
};

}  // namespace Kalvora
