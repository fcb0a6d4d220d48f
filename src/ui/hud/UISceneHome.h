// The screen before any game: from here players go to the settings, into a game, or away. What they open comes over the
// menu, one after the other, and going back leads to it again.
#pragma once

#include "ui/framework/UIHistory.h"

namespace Kalvora {

class UISceneHome : public Described<UISceneHome, UIHistory> {
 public:
  static void Describe(ClassBuilder<UISceneHome>& home);
  Ref<UIBase> uiLanConnection;  // games nearby, and an address to type
  Ref<UIBase> uiCharacterList;

  void OnClickMultiplayer() { Next(uiLanConnection); }
  void OnClickExit();  // at once
  void OnClickQuit();  // asks first
};

}  // namespace Kalvora
