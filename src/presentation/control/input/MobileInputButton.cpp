#include "presentation/control/input/MobileInputButton.h"

#include "engine/input/Input.h"
#include "engine/ui/Graphic.h"
#include "presentation/control/input/InputManager.h"
#include "presentation/control/input/MobileInputConfig.h"

namespace Kalvora {

static const engine::Register<MobileInputButton, MobileInputToggle, MobileInputToggleAxis, MobileSwipeAndPinchArea,
                              MobileInputComponent>
    registered;

Vector2 MobileInputComponent::GetPointerPosition(int32_t id) {
  const engine::Input& input = engine::Input::Current();
  if (!input.IsMobile()) return input.PointerPosition();
  const auto index = static_cast<size_t>(id);
  return id >= 0 && index < input.Touches().size() ? input.Touches()[index].position : Vector2{};
}

// ---------------------------------------------------------------- transparency

// The setting beside it was read when the control was shown, before it had listeners.
void BaseMobileInputControl::Start() {
  if (auto* config = gameObject->GetComponent<MobileInputConfig>()) {
    alphaMultiplier_ = config->SavedAlpha();
    config->onLoadAlpha.Add(this, &BaseMobileInputControl::OnLoadAlpha);
  }
  bool added;
  gameObject->GetOrAddComponent<engine::GroupAlpha>(&added);
  if (added) ShowAlpha();
}
void BaseMobileInputControl::ShowAlpha() const {
  if (auto* group = gameObject->GetComponent<engine::GroupAlpha>()) group->SetAlpha(alphaMultiplier_ * Alpha());
}

// ---------------------------------------------------------------- a button

void MobileInputButton::Describe(ClassBuilder<MobileInputButton>& button) {
  button
      .Fields<&MobileInputButton::keyName, &MobileInputButton::alphaWhileIdling, &MobileInputButton::alphaWhilePressing,
              &MobileInputButton::onPointerDown, &MobileInputButton::onPointerUp>();
}

void MobileInputButton::OnPointerDown(const engine::PointerEvent&) {
  buttonAlreadyDown_ = true;  // first: a listener may hide it
  InputManager::SetButtonDown(keyName);
  ShowAlpha();
  onPointerDown.Raise();
}
void MobileInputButton::OnPointerUp(const engine::PointerEvent&) {
  Release();
  onPointerUp.Raise();
}
void MobileInputButton::OnDisable() {
  if (buttonAlreadyDown_) Release();
}
void MobileInputButton::Release() {
  buttonAlreadyDown_ = false;
  InputManager::SetButtonUp(keyName);
  ShowAlpha();
}

// ---------------------------------------------------------------- switches

void BaseMobileInputToggle::Describe(ClassBuilder<BaseMobileInputToggle>& toggle) {
  toggle
      .Fields<&BaseMobileInputToggle::alphaWhileOff, &BaseMobileInputToggle::alphaWhileOn, &BaseMobileInputToggle::isOn,
              &BaseMobileInputToggle::onToggle>()
      .Methods<&BaseMobileInputToggle::SetIsOn>();
}
void MobileInputToggle::Describe(ClassBuilder<MobileInputToggle>& toggle) {
  toggle.Fields<&MobileInputToggle::keyName>();
}
void MobileInputToggleAxis::Describe(ClassBuilder<MobileInputToggleAxis>& toggle) {
  toggle.Fields<&MobileInputToggleAxis::axisName, &MobileInputToggleAxis::axisValueWhenOff,
                &MobileInputToggleAxis::axisValueWhileOn>();
}

void BaseMobileInputToggle::Start() {
  dirtyIsOn_ = isOn;
  BaseMobileInputControl::Start();
}
void BaseMobileInputToggle::OnDestroy() {
  if (isOn) OnToggle(false);
}
void BaseMobileInputToggle::OnPointerDown(const engine::PointerEvent&) {
  SetIsOn(!isOn);
  ShowAlpha();
}
void BaseMobileInputToggle::SetIsOn(bool value) {
  isOn = value;
  if (std::exchange(dirtyIsOn_, value) == value) return;
  OnToggle(value);
  onToggle.Raise(value);
}

void MobileInputToggle::OnToggle(bool on) {
  if (on) InputManager::SetButtonDown(keyName);
  else InputManager::SetButtonUp(keyName);
}
void MobileInputToggleAxis::OnToggle(bool on) {
  InputManager::SetAxis(axisName, on ? axisValueWhileOn : axisValueWhenOff);
}
void MobileInputToggleAxis::Update() {
  if (isOn) InputManager::SetAxis(axisName, axisValueWhileOn);
}

}  // namespace Kalvora
