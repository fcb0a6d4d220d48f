// Tells a tap from a hold: watches one thing that the player presses. A press that has lasted long enough is a hold; it
// says so once, and nothing more until it ends, so that letting go is no tap then.
//
//   InputStateManager activate{"Activate"};
//   activate.OnUpdate(deltaTime);                  in each frame, before its answers are read
//   if (activate.IsRelease()) ...                  a tap
//   if (activate.IsHold()) ...
//   activate.OnLateUpdate();                       after all frame updates
#pragma once

#include <string>
#include <variant>

#include "engine/input/KeyCode.h"

namespace Kalvora {

class InputStateManager {
 public:
  struct MouseButton {
    int32_t button;  // 0: the left one
  };
  using Watched = std::variant<std::string, MouseButton, engine::KeyCode>;  // a name, as InputManager knows it
  explicit InputStateManager(Watched input, float holdDuration = 1)
      : input_(std::move(input)), holdDuration_(holdDuration) {}

  void OnUpdate(float deltaTime);
  void OnLateUpdate();

  // At most one of them is true.
  bool IsPress() const { return state_ == State::Press; }      // went down in this frame
  bool IsPressed() const { return state_ == State::Pressed; }  // is still down
  bool IsRelease() const { return state_ == State::Release; }  // went up in this frame, before it was a hold
  bool IsHold() const { return state_ == State::Hold; }        // has become a hold in this frame

 private:
  enum class State : uint8_t { None, Press, Pressed, Release, Hold };
  State Ask();

  Watched input_;
  float holdDuration_, holdTime_ = 0, lastDeltaTime_ = 0;  // seconds
  bool isHolding_ = false, isHolded_ = false;              // it is down; it has been told as a hold
  bool isUpAlready_ = false;  // quick hands had let it go when the last frame began: that is told in this one
  State state_ = State::None;
};

}  // namespace Kalvora
