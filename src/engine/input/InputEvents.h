// What a window system tells about keyboard, mouse and fingers, as plain values. The device feeds them in as they come,
// tests make them by hand; both call the same line:
//
//   Input::Current().Feed(PointerMoved{.position = {640, 360}});
//
// They take effect, in order, when the next frame begins. Positions are pixels from the lower left corner of the
// window.
#pragma once

#include <cstdint>
#include <string>
#include <variant>

#include "engine/base/Math.h"
#include "engine/input/KeyCode.h"

namespace engine {

// A key of the keyboard. Mouse buttons come as PointerButton.
struct KeyPressed {
  KeyCode key = KeyCode::None;
  bool repeated = false;  // the keyboard repeats a held key
  // What was held at that moment; Input finds out. A frame may be so long that Ctrl is up again when it ends.
  bool shift = false, control = false;
  KeyCode letter = KeyCode::None;  // what it types, for shortcuts like Ctrl+A; none: the same as the key
};
struct KeyReleased {
  KeyCode key = KeyCode::None;
};

// Characters as the player's keyboard or input method made them, UTF-8. Control characters don't come this way.
struct TextTyped {
  std::string text;
};
// Text an input method is still working on, shown at the caret; empty when that ended.
struct TextComposed {
  std::string text;
  int32_t caret = 0;  // in characters from its beginning
};

struct PointerMoved {
  Vector2 position;
  // How far the mouse itself moved, upwards positive; told apart from the position because a locked cursor stays in
  // place.
  Vector2 movement;
};
struct PointerButton {
  int32_t button = 0;  // 0 left, 1 right, 2 middle
  bool pressed = false;
};
struct WheelTurned {
  Vector2 steps;  // y: away from the player positive
};

enum class TouchPhase : uint8_t { Began, Moved, Stationary, Ended, Canceled };
struct FingerTouched {
  int64_t finger = 0;                    // the system's number for it while it is down
  TouchPhase phase = TouchPhase::Began;  // Stationary need not be told
  Vector2 position;
};

struct WindowResized {
  int32_t width = 0, height = 0;  // pixels
  float dotsPerInch = 0;          // 0: unknown
};
struct WindowFocused {
  bool focused = true;  // without focus every key and button is let go
};
struct WindowClosed {};  // the player wants to leave

using InputEvent = std::variant<KeyPressed, KeyReleased, TextTyped, TextComposed, PointerMoved, PointerButton,
                                WheelTurned, FingerTouched, WindowResized, WindowFocused, WindowClosed>;

}  // namespace engine
