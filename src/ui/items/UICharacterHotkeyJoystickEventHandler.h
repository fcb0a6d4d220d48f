// Stands on a slot of the hotkey bar. Where the game is played by fingers, a stick lies over the slot: a tap uses the
// slot, a drag aims it, and where the finger is let go decides. Elsewhere there is none.
#pragma once

#include "ui/items/UICharacterHotkeys.h"

namespace Kalvora {

class UICharacterHotkeyJoystickEventHandler : public Described<UICharacterHotkeyJoystickEventHandler, Component>,
                                              public virtual IHotkeyJoystickEventHandler {
 public:
  static constexpr std::string_view HOTKEY_AXIS_X = "HotkeyAxisX_", HOTKEY_AXIS_Y = "HotkeyAxisY_";

  class UICharacterHotkey* UICharacterHotkey() const override { return hotkey_; }
  bool Interactable() const override { return hotkey_ && hotkey_->IsAssigned(); }
  bool IsDragging() const override { return isDragging_; }
  const struct AimPosition& AimPosition() const override { return aimPosition_; }
  void UpdateEvent() override;

 protected:
  void Awake() override { hotkey_ = gameObject->GetComponent<class UICharacterHotkey>(); }
  void Update() override;
  void OnDisable() override;
  void OnDestroy() override;

 private:
  void MakeJoystick();

  Ref<class UICharacterHotkey> hotkey_;
  Ref<MobileMovementJoystick> joystick_;
  std::string hotkeyAxisNameX_, hotkeyAxisNameY_;
  bool isDragging_ = false;
  struct AimPosition aimPosition_;
};

}  // namespace Kalvora
