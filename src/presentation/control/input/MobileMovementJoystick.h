// The stick a thumb moves: its handle follows the finger up to a limit, and how far it is out turns two axes of
// InputManager.
#pragma once

#include <set>

#include "engine/ui/Rectangle.h"
#include "presentation/control/input/MobileInputButton.h"

namespace Kalvora {

class MobileMovementJoystick : public Described<MobileMovementJoystick, BaseMobileInputControl>,
                               public virtual engine::IDrag {
 public:
  static void Describe(ClassBuilder<MobileMovementJoystick>& joystick);
  static std::set<int32_t>& JoystickTouches();  // the pointers that hold any of them

  enum class EMode : uint8_t {
    Default,   // the axes say how far out the handle is
    SwipeArea  // how fast the finger moves
  };

  int32_t movementRange = 150;         // how far out the handle may be, in units; 0: it stays where it is
  bool fixControllerPosition = false;  // the handle begins at its own place, not under the finger
  bool useAxisX = true, useAxisY = true;
  std::string axisXName = "Horizontal", axisYName = "Vertical";
  EMode mode = EMode::Default;
  bool interactable = true;
  bool setAsLastSiblingOnDrag = false;
  bool hideWhileIdle = false;
  float axisXScale = 1, axisYScale = 1;      // of the axes by default
  float xSensitivity = 1, ySensitivity = 1;  // of the axes as a swipe area
  bool useButtons = false;
  std::vector<std::string> buttonKeyNames;      // held too while it is touched
  Ref<engine::Rectangle> controllerBackground;  // the base; goes where the handle begins
  float backgroundAlphaWhileIdling = 1, backgroundAlphaWhileMoving = 1;
  Ref<engine::Rectangle> controllerHandler;
  float handlerAlphaWhileIdling = 1, handlerAlphaWhileMoving = 1;
  Event<> onPointerDown, onPointerUp;

  bool IsDragging() const { return isDragging_; }
  Vector2 CurrentPosition() const { return currentPosition_; }  // of the finger, in pixels
  void SetInteractable(bool value) { interactable = value; }

  void OnPointerDown(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnPointerUp(const engine::PointerEvent& event) override;
  void UpdateVirtualAxes(Vector2 value);
  void SetIdleState();  // how it looks
  void SetDraggingState();

 protected:
  void Awake() override;
  void Start() override;
  void LateUpdate() override;
  void OnDisable() override;
  float Alpha() const override { return hideWhileIdle && looksIdle_ ? 0 : 1; }

 private:
  void LetGo();
  Vector2 ToUnits(Vector2 screenPoint) const {
    return transform->InverseTransformPoint({screenPoint.x, screenPoint.y, 0}).XY();
  }
  Vector2 ToScreen(Vector2 units) const { return transform->TransformPoint({units.x, units.y, 0}).XY(); }

  bool isDragging_ = false, looksIdle_ = true;
  int32_t pointer_ = 0;  // that drags it
  Vector2 currentPosition_, startDragPosition_;
  Vector2 defaultHandlerPosition_, defaultBackgroundPosition_;  // anchored: they hold when the window changes its size
  int32_t defaultSiblingIndex_ = 0;
  bool swipping_ = false;  // the axes hold a swipe's speed, which lasts for this frame
  Vector2 swipe_;          // how far it went in this frame
};

}  // namespace Kalvora
