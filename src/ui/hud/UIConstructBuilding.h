// Asks whether the building that the player is placing shall stand there.
#pragma once

#include "ui/framework/UIBase.h"

namespace Kalvora {

class TextWrapper;

class UIConstructBuilding : public Described<UIConstructBuilding, UIBase> {
 public:
  static void Describe(ClassBuilder<UIConstructBuilding>& bar);
  Ref<TextWrapper> textTitle;

  void Show() override;  // only while there is such a building
  void OnClickConfirmBuild();
  void OnClickCancelBuild();

  void OnEnable() override;
};

}  // namespace Kalvora
