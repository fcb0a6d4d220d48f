// Lets a guest leave a game in which no hero comes: a host can let guests wait for ever, on a loading screen or on a
// map. After some seconds they may go home from there, as they do from the menu when they play.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class UIBase;

class UIWaitingForHero : public Described<UIWaitingForHero, Component> {
 public:
  static void Describe(ClassBuilder<UIWaitingForHero>& waiting);
  Ref<UIBase> uiWaiting;  // says so, with a button

  void OnClickLeave();

  void Update() override;

 private:
  double waited_ = 0, seenAt_ = 0;  // seconds of real time
};

}  // namespace Kalvora
