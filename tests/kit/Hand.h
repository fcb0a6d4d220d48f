// Works on windows as a player does: through the events that a mouse, a keyboard and fingers make. Each action steps
// the frames it needs. Widgets are named by their objects.
//
//   Hand hand(app);
//   hand.Click("Name");
//   hand.Type("Ann");
//   hand.Drag("Knob", {40, 0});
#pragma once

#include <functional>
#include <string>

#include "engine/input/Input.h"
#include "engine/ui/Interface.h"
#include "tests/kit/TestApp.h"

class Hand {
 public:
  explicit Hand(TestApp& app) : app_(app), input_(app.Shared<engine::Input>()) { app_.Frame(); }

  // Takes the events to the program by another way than its `Input`: RealWindow.h sends them through the X server.
  std::function<void(const engine::InputEvent&)> way;

  engine::Vector2 MiddleOf(const std::string& name) const {
    const engine::GameObject* object = app_.scenes.FindByName(name);
    if (!object) throw std::runtime_error("there is no " + name);
    return MiddleOf(*object);
  }
  static engine::Vector2 MiddleOf(const engine::GameObject& object) {
    const engine::Rect area = object.GetComponent<engine::Rectangle>()->Area();
    return object.transform.TransformPoint({area.x + area.width / 2, area.y + area.height / 2}).XY();
  }

  void MoveTo(engine::Vector2 point) {
    Do(engine::PointerMoved{point, point - input_.PointerPosition()});
    app_.Frame();
  }
  void Press(int button = 0) {
    Do(engine::PointerButton{button, true});
    app_.Frame();
  }
  void Grab(int button = 0) {  // to drag; a shorter press is a click, wherever it ends
    Press(button);
    app_.Frame(0.25);
  }
  void Release(int button = 0) {
    Do(engine::PointerButton{button, false});
    app_.Frame();
  }
  void Click(engine::Vector2 point, int button = 0) {
    MoveTo(point);
    Press(button);
    Release(button);
  }
  void Click(const std::string& name, int button = 0) { Click(MiddleOf(name), button); }
  void Drag(const std::string& name, engine::Vector2 way, int steps = 4) {
    const engine::Vector2 from = MiddleOf(name);
    MoveTo(from);
    Grab();
    for (int i = 1; i <= steps; ++i) MoveTo(from + way * (static_cast<float>(i) / static_cast<float>(steps)));
    Release();
  }
  void Wheel(const std::string& name, float steps) {
    MoveTo(MiddleOf(name));
    Wheel(steps);
  }
  void Wheel(float steps) {
    Do(engine::WheelTurned{{0, steps}});
    app_.Frame();
  }
  void Key(engine::KeyCode key, engine::KeyCode with = engine::KeyCode::None) {
    if (with != engine::KeyCode::None) Do(engine::KeyPressed{with});
    Do(engine::KeyPressed{key});
    Do(engine::KeyReleased{key});
    if (with != engine::KeyCode::None) Do(engine::KeyReleased{with});
    app_.Frame();  // one frame after the release: the program gets press and release in the same frame
  }
  void Hold(engine::KeyCode key) { Do(engine::KeyPressed{key}); }
  void Let(engine::KeyCode key) { Do(engine::KeyReleased{key}); }
  void Type(const std::string& text) {
    for (size_t i = 0; i < text.size();) {  // a character at a time
      size_t end = i + 1;
      while (end < text.size() && (static_cast<uint8_t>(text[end]) & 0xc0) == 0x80) ++end;
      Do(engine::TextTyped{text.substr(i, end - i)});
      i = end;
    }
    app_.Frame();
  }
  void Finger(int64_t finger, engine::TouchPhase phase, engine::Vector2 point) {
    Do(engine::FingerTouched{finger, phase, point});
    app_.Frame();
  }

 private:
  void Do(engine::InputEvent event) {
    if (way) way(event);
    else input_.Feed(std::move(event));
  }

  TestApp& app_;
  engine::Input& input_;
};
