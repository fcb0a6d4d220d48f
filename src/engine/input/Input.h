// What the player presses: keys, buttons, pointer and fingers, and the same by name ("Jump", "Horizontal").
//
//   Input& input = Input::Current();
//   if (input.IsPressed(KeyCode::Space)) ...      went down in this frame
//   input.Axis("Horizontal").value_or(0)          smoothed; none for a name nobody has defined
//
// The device, or a test, feeds in events; they take effect together when the next frame begins. Positions are pixels
// from the lower left corner of the window.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/input/InputEvents.h"
#include "engine/input/InputMap.h"

namespace engine {

enum class Platform : uint8_t { Desktop, Mobile, Console, Editor };

struct Touch {
  int32_t id = 0;  // the lowest free number when it began; the same until it ends
  TouchPhase phase = TouchPhase::Began;
  Vector2 position;
  Vector2 movement;  // since the last frame
};

class Input {
 public:
  Input();
  static Input& Current();

  void Feed(InputEvent event) { fed_.push_back(std::move(event)); }

  // Such keys begin and end the writing in a text field. What is typed before and after one belongs to other frames.
  static bool MayMoveFocus(KeyCode key) {
    return key == KeyCode::Return || key == KeyCode::KeypadEnter || key == KeyCode::Escape;
  }
  bool MayMoveFocusSoon() const;  // one of them waits for its frame

  // ---- keys and mouse buttons (KeyCode::Mouse0 and up). A finger on the screen holds the left button.
  bool IsHeld(KeyCode key) const { return Has(held_, key); }
  bool IsPressed(KeyCode key) const { return Has(pressed_, key); }    // went down in this frame
  bool IsReleased(KeyCode key) const { return Has(released_, key); }  // went up in this frame
  void Swallow(KeyCode key);  // this press was for a dialog: the game doesn't see it, nor its end
  static KeyCode MouseButton(int32_t button) {
    return static_cast<KeyCode>(static_cast<int32_t>(KeyCode::Mouse0) + button);
  }

  // ---- by name; none when neither the map nor a simulated value knows it
  std::optional<bool> Held(std::string_view name) const { return Button(name, &Input::held_, &Simulated::held); }
  std::optional<bool> Pressed(std::string_view name) const {
    return Button(name, &Input::pressed_, &Simulated::pressed);
  }
  std::optional<bool> Released(std::string_view name) const {
    return Button(name, &Input::released_, &Simulated::released);
  }
  std::optional<float> Axis(std::string_view name) const;     // eased towards what is held
  std::optional<float> AxisRaw(std::string_view name) const;  // -1, 0 or 1; of the mouse, what it moved

  // Simulated values come before what is really pressed, until they are taken back. A simulated button's press and
  // release show in the next frame, as real ones do.
  void SimulateAxis(std::string name, float value);
  void SimulateButton(std::string name, bool held);
  void StopSimulating(std::string_view name);

  // ---- pointer and fingers
  Vector2 PointerPosition() const { return pointer_; }
  Vector2 PointerMovement() const { return movement_; }
  Vector2 Wheel() const { return wheel_; }
  // In the order they began; ended ones for one frame more.
  const std::vector<Touch>& Touches() const { return touches_; }
  std::optional<int32_t> TouchOf(int64_t finger) const;  // the number of an event's finger among them

  // ---- everything that happened in this frame, in order: for code that must not miss a quick double click
  const std::vector<InputEvent>& Events() const { return events_; }

  // Letters of such keys go by where they lie, all others by what they type: see device/Keys.h.
  bool MovesAxis(KeyCode key) const;
  // What the player's keyboard has on a key, where that isn't what the game calls it; the device says it.
  std::unordered_map<KeyCode, KeyCode> printed;
  KeyCode PrintedOn(KeyCode key) const {
    const auto found = printed.find(key);
    return found == printed.end() ? key : found->second;
  }
  std::unordered_map<KeyCode, std::string> signs;  // printed on keys that have no name here, by their place: "²"

  // ---- the window
  int32_t screenWidth = 1280, screenHeight = 720;
  float dotsPerInch = 0;  // 0: unknown
  bool hasFocus = true;
  Platform platform = Platform::Desktop;
  bool IsMobile() const { return platform == Platform::Mobile; }

  // ---- what the device does for the game
  bool cursorLocked = false;  // the pointer stays where it is and only its movement is told
  bool cursorVisible = true;
  bool wantsText = false;  // a text field has the focus: input methods and on-screen keyboards show up
  // When a click ends the writing, the field takes the text that an input method is at work on. The input method is
  // told to end, and its own copy of that text, which comes late, is dropped.
  bool endsComposition = false;
  std::string takenText;
  Rect textArea;  // where that field's caret is
  std::function<std::string()> readClipboard;
  std::function<void(const std::string&)> writeClipboard;

 private:
  struct Simulated {
    std::optional<float> axis;
    std::optional<bool> wanted;
    bool held = false, pressed = false, released = false;
  };
  struct Text {  // looks names up without making strings
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>{}(text); }
  };
  template <class T>
  using ByName = std::unordered_map<std::string, T, Text, std::equal_to<>>;
  using Keys = std::vector<bool>;

  static bool Has(const Keys& keys, KeyCode key) {
    const auto index = static_cast<size_t>(key);
    return index < keys.size() && keys[index];
  }
  std::optional<bool> Button(std::string_view name, Keys Input::* keys, bool Simulated::* simulated) const;
  void BeginFrame();
  void Take(InputEvent& event);
  void TakeTouch(const FingerTouched& touch);
  void Set(KeyCode key, bool down);
  void ReleaseAll();
  void EaseAxes();
  const InputMap& Map() const;

  std::vector<InputEvent> fed_, events_;
  std::string composed_;  // what an input method is at work on
  Keys held_, pressed_, released_;
  std::vector<Touch> touches_;
  std::vector<int64_t> fingers_;  // beside touches_: the system's numbers
  Vector2 pointer_, movement_, wheel_;
  ByName<Simulated> simulated_;
  mutable const InputMap* map_ = nullptr;
  std::vector<float> eased_;  // beside the map's entries
};

}  // namespace engine
