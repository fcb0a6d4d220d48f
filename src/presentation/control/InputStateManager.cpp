#include "presentation/control/InputStateManager.h"

#include <utility>

#include "engine/input/Input.h"
#include "presentation/control/input/InputManager.h"

namespace Kalvora {

InputStateManager::State InputStateManager::Ask() {
  const auto first = [this](bool pressed, bool released, bool held) {
    if (std::exchange(isUpAlready_, pressed && !held)) released = true;
    return pressed ? State::Press : released ? State::Release : held ? State::Pressed : State::None;
  };
  if (const auto* name = std::get_if<std::string>(&input_))
    return first(InputManager::GetButtonDown(*name), InputManager::GetButtonUp(*name), InputManager::GetButton(*name));
  const auto* mouse = std::get_if<MouseButton>(&input_);
  const engine::KeyCode key = mouse ? engine::Input::MouseButton(mouse->button) : std::get<engine::KeyCode>(input_);
  const engine::Input& input = engine::Input::Current();
  return first(input.IsPressed(key), input.IsReleased(key), input.IsHeld(key));
}

// After a hold, nothing is reported until the next press. Buttons on the screen report their release one frame after
// they have stopped being held.
void InputStateManager::OnUpdate(float deltaTime) {
  lastDeltaTime_ = deltaTime;
  state_ = Ask();
  isHolding_ = state_ == State::Press || state_ == State::Pressed;
  if (isHolding_ && holdTime_ == 0) isHolded_ = false;  // not only at State::Press: an open window may have hidden it
  if (!isHolded_ && holdTime_ < holdDuration_) return;
  state_ = isHolded_ ? State::None : State::Hold;
  isHolded_ = true;
}

void InputStateManager::OnLateUpdate() { holdTime_ = isHolding_ ? holdTime_ + lastDeltaTime_ : 0; }

}  // namespace Kalvora
