#include "ui/items/UICharacterHotkeyJoystickEventHandler.h"

#include "engine/base/Text.h"
#include "engine/ui/Rectangle.h"
#include "presentation/control/input/InputManager.h"
#include "presentation/control/input/MobileMovementJoystick.h"
#include "ui/items/UICharacterHotkeyDropHandler.h"

namespace Kalvora {

static const engine::Register<UICharacterHotkeyJoystickEventHandler> registered;

void UICharacterHotkeyJoystickEventHandler::MakeJoystick() {
  class UICharacterHotkeys* bar = hotkey_ ? hotkey_->UICharacterHotkeys() : nullptr;
  if (!bar || !bar->hotkeyAimJoyStickPrefab || hotkey_->HotkeyId().empty()) return;
  joystick_ = &engine::Instantiate(*bar->hotkeyAimJoyStickPrefab,
                                   {.parent = gameObject->Parent(), .worldPose = false, .active = false});
  joystick_->axisXName = hotkeyAxisNameX_ = engine::Str(HOTKEY_AXIS_X, hotkey_->HotkeyId());
  joystick_->axisYName = hotkeyAxisNameY_ = engine::Str(HOTKEY_AXIS_Y, hotkey_->HotkeyId());
  joystick_->setAsLastSiblingOnDrag = true;
  joystick_->hideWhileIdle = true;
  joystick_->interactable = true;
  auto& drops = joystick_->gameObject->AddComponent<UICharacterHotkeyDropHandler>();  // the stick covers the slot
  drops.uiCharacterHotkey = hotkey_;
  bar->RegisterHotkeyJoystick(*this);
}

// An empty slot keeps its own button: the player fills it with that.
void UICharacterHotkeyJoystickEventHandler::Update() {
  const bool isWanted = InputManager::IsMobileInput() && Interactable();
  if (isWanted && !joystick_) MakeJoystick();
  if (!joystick_) return;
  joystick_->gameObject->SetActive(isWanted);
  if (!joystick_->IsDragging()) joystick_->transform->SetPosition(transform->Position());
}

void UICharacterHotkeyJoystickEventHandler::UpdateEvent() {
  if (!joystick_) return;
  joystick_->SetInteractable(Interactable());
  if (!isDragging_ && joystick_->IsDragging()) {
    UICharacterHotkeys::SetUsingHotkey(hotkey_);
    isDragging_ = true;
  }
  if (UICharacterHotkeys::UsingHotkey() != hotkey_) isDragging_ = false;
  if (!isDragging_) return;

  const Vector2 hotkeyAxes{InputManager::GetAxis(hotkeyAxisNameX_, false),
                           InputManager::GetAxis(hotkeyAxisNameY_, false)};
  if (joystick_->IsDragging()) {
    aimPosition_ = hotkey_->UpdateAimControls(hotkeyAxes);
    return;
  }
  const class UICharacterHotkeys* bar = hotkey_->UICharacterHotkeys();
  const bool hotkeyCancel =
      bar && bar->hotkeyCancelArea && bar->hotkeyCancelArea->Contains(joystick_->CurrentPosition());
  isDragging_ = false;
  UICharacterHotkeys::FinishHotkeyAimControls(hotkeyCancel);
}

void UICharacterHotkeyJoystickEventHandler::OnDisable() {
  isDragging_ = false;
  if (joystick_) joystick_->gameObject->SetActive(false);
}
void UICharacterHotkeyJoystickEventHandler::OnDestroy() {
  if (joystick_) engine::Destroy(*joystick_->gameObject);
}

}  // namespace Kalvora
