#include "presentation/control/input/MobileInputButton.h"

#include <set>

#include "engine/input/Input.h"
#include "engine/object/App.h"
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
  auto* config = gameObject->GetComponent<MobileInputConfig>();
  if (config) {
    alphaMultiplier_ = config->SavedAlpha();
    config->onLoadAlpha.Add(this, &BaseMobileInputControl::OnLoadAlpha);
  }
  bool added;
  gameObject->GetOrAddComponent<engine::GroupAlpha>(&added);
  if (added || config) ShowAlpha();
}
void BaseMobileInputControl::ShowAlpha() const {
  if (auto* group = gameObject->GetComponent<engine::GroupAlpha>()) group->SetAlpha(alphaMultiplier_ * Alpha());
}

// ---------------------------------------------------------------- what fingers hold

struct HeldButtons {
  std::multiset<std::string> names;
};
static std::multiset<std::string>& Held() { return engine::App::Current().Shared<HeldButtons>().names; }

void BaseMobileInputControl::Hold(const std::string& buttonName) {
  Held().insert(buttonName);
  InputManager::SetButtonDown(buttonName);
}
void BaseMobileInputControl::LetGoOf(const std::string& buttonName) {
  if (const auto one = Held().find(buttonName); one != Held().end()) Held().erase(one);
  if (!Held().contains(buttonName)) InputManager::SetButtonUp(buttonName);
}

// ---------------------------------------------------------------- a button

void MobileInputButton::Describe(ClassBuilder<MobileInputButton>& button) {
  button
      .Fields<&MobileInputButton::keyName, &MobileInputButton::alphaWhileIdling, &MobileInputButton::alphaWhilePressing,
              &MobileInputButton::onPointerDown, &MobileInputButton::onPointerUp>();
}

void MobileInputButton::OnPointerDown(const engine::PointerEvent&) {
  if (!std::exchange(buttonAlreadyDown_, true)) Hold(keyName);  // first: a listener may hide it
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
  if (std::exchange(buttonAlreadyDown_, false)) LetGoOf(keyName);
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
