// The way back through the panels of a menu: each one that is opened hides the one before, going back shows that again,
// and at the end of the way is the first panel. Buttons of a layout can call it:
//
//   "onClick": { "call": "#Home.Next", "with": "#Settings" }
#pragma once

#include "ui/framework/UIBase.h"

namespace Kalvora {

class UIHistory : public Described<UIHistory, Component> {
 public:
  static void Describe(ClassBuilder<UIHistory>& history);
  Ref<UIBase> firstUI;

  void Next(Ref<UIBase> ui);
  void Back();
  void ClearHistory();  // back to the first

  void Awake() override { SetShown(true); }

 protected:
  std::vector<Ref<UIBase>> uiStack;  // the last opened at the end

 private:
  void SetShown(bool isShown);  // the one the player is at
  void Leave();
};

}  // namespace Kalvora
