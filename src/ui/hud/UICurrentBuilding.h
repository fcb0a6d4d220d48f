// The actions for the selected building. Shows its state as of opening. Closes when the player turns to something else:
// the buttons would mean that.
#pragma once

#include "engine/ui/Button.h"
#include "ui/framework/UIBase.h"

namespace Kalvora {

class TextWrapper;

class UICurrentBuilding : public Described<UICurrentBuilding, UIBase> {
 public:
  static void Describe(ClassBuilder<UICurrentBuilding>& panel);
  Ref<TextWrapper> textTitle;
  std::vector<Ref<GameObject>> lockableObjects, lockedObjects, unlockedObjects;
  Ref<engine::Button> buttonDestroy, buttonSetPassword, buttonLock, buttonUnlock, buttonActivate;

  void Show() override;  // only while there is such a building

  // Each has the controller do it, and closes the panel.
  void OnClickDeselect();
  void OnClickDestroy();
  void OnClickSetPassword();
  void OnClickLock();
  void OnClickUnlock();
  void OnClickActivate();

  void OnEnable() override;
  void Update() override;

 private:
  void Ask(void (BasePlayerCharacterController::*action)());
  uint32_t buildingId_ = 0;  // of the one that it was opened for
};

// On the button that tears the building down. Where nothing else would fall with it, Ask goes on at once; else the
// player is asked first.
class UITearDownQuestion : public Described<UITearDownQuestion, Component> {
 public:
  static void Describe(ClassBuilder<UITearDownQuestion>& question);
  Event<> onYes;
  void Ask();
};

}  // namespace Kalvora
