#include "presentation/control/input/InputManager.h"

#include <algorithm>
#include <map>

#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "presentation/control/input/InputSettingManager.h"

namespace Kalvora {

using engine::Input;
using engine::KeyCode;

// A press and a release show in the frame after they were made: so every reader sees them, whatever runs first in a
// frame.
struct SimulateButton {
  static int64_t Now() { return engine::App::Current().time.frameCount; }
  void Press() {
    if (Pressed) return;
    Pressed = true;
    lastPressedFrame = Now();
  }
  void Release() {
    Pressed = false;
    releasedFrame = Now();
  }
  bool ButtonDown() const { return lastPressedFrame == Now() - 1; }
  bool ButtonUp() const { return releasedFrame == Now() - 1; }

  int64_t lastPressedFrame = -5, releasedFrame = -5;  // no frame has this number
  bool Pressed = false;
};

struct SimulatedInputs {
  std::map<std::string, SimulateButton, std::less<>> simulateInputs;
  std::map<std::string, float, std::less<>> simulateAxis;
  bool useMobileInputOnNonMobile = false;
};
static SimulatedInputs& Simulated() { return engine::App::Current().Shared<SimulatedInputs>(); }

template <class Map>
static auto& At(Map& byName, std::string_view name) {
  auto found = byName.find(name);
  if (found == byName.end()) found = byName.emplace(name, typename Map::mapped_type{}).first;
  return found->second;
}

bool& InputManager::UseMobileInputOnNonMobile() { return Simulated().useMobileInputOnNonMobile; }
bool InputManager::IsMobileInput() { return UseMobileInputOnNonMobile() || Input::Current().IsMobile(); }

void InputManager::SetButtonDown(std::string_view name) { At(Simulated().simulateInputs, name).Press(); }
void InputManager::SetButtonUp(std::string_view name) { At(Simulated().simulateInputs, name).Release(); }
void InputManager::SetAxis(std::string_view name, float value) { At(Simulated().simulateAxis, name) = value; }

float InputManager::GetAxis(std::string_view name, bool raw) {
  if (!IsMobileInput()) {
    const Input& input = Input::Current();
    return (raw ? input.AxisRaw(name) : input.Axis(name)).value_or(0);
  }
  const auto& axes = Simulated().simulateAxis;
  const auto found = axes.find(name);
  const float value = found == axes.end() ? 0 : found->second;
  return raw ? static_cast<float>(value > 0) - static_cast<float>(value < 0) : value;
}

// The three questions about a button differ only in what is asked of the control on the screen, of a key and of the
// name.
template <class OfControl, class OfKey, class OfName>
static bool Ask(std::string_view name, OfControl ofControl, OfKey ofKey, OfName ofName) {
  if (InputManager::IsMobileInput()) {
    const auto& buttons = Simulated().simulateInputs;
    const auto found = buttons.find(name);
    return found != buttons.end() && std::invoke(ofControl, found->second);
  }
  const Input& input = Input::Current();
  if (const auto* keys = InputSettingManager::KeysOf(name))
    if (std::ranges::any_of(*keys, [&](KeyCode key) { return std::invoke(ofKey, input, key); })) return true;
  return std::invoke(ofName, input, name).value_or(false);
}

bool InputManager::GetButton(std::string_view name) {
  return Ask(name, &SimulateButton::Pressed, &Input::IsHeld, &Input::Held);
}
bool InputManager::GetButtonDown(std::string_view name) {
  return Ask(name, &SimulateButton::ButtonDown, &Input::IsPressed, &Input::Pressed);
}
bool InputManager::GetButtonUp(std::string_view name) {
  return Ask(name, &SimulateButton::ButtonUp, &Input::IsReleased, &Input::Released);
}

bool InputManager::HasInputSetting(std::string_view keyName) { return InputSettingManager::KeysOf(keyName) != nullptr; }
Vector3 InputManager::MousePosition() {
  const Vector2 pointer = Input::Current().PointerPosition();
  return {pointer.x, pointer.y, 0};
}

}  // namespace Kalvora
