// Regions of the screen that fingers move on: a swipe turns two axes of InputManager, a pinch a third. Where there is
// no touch screen, the left mouse button swipes and the right one pinches. Fingers on something that lies in front, or
// on a joystick, are none of theirs.
#pragma once

#include "engine/input/Input.h"
#include "presentation/control/input/IMobileInputArea.h"

namespace Kalvora {

// What a swiped pixel is worth on an axis. Fingers turn the view equally far at any frame rate and on any screen: as at
// 60 frames a second on one 720 pixels high.
float PixelsToAxis();

class BaseMobileTouchArea : public Described<BaseMobileTouchArea, Component>, public virtual IMobileInputArea {
 protected:
  void Awake() override;
  void Update() override;
  virtual void FollowTouches(const std::vector<engine::Touch>& touches) = 0;  // its own, in the order they began
  virtual void FollowMouse(Vector2 position, bool isOverArea) = 0;

 private:
  std::vector<engine::Touch> touches_;  // kept, so that a frame allocates nothing
  std::vector<GameObject*> hits_;
};

class MobileSwipeArea : public Described<MobileSwipeArea, BaseMobileTouchArea> {
 public:
  static void Describe(ClassBuilder<MobileSwipeArea>& area);
  bool useAxisX = true, useAxisY = true;
  std::string axisXName = "Horizontal", axisYName = "Vertical";
  float xSensitivity = 1, ySensitivity = 1;

  bool IsDragging() const { return isDragging_; }
  void OnPointerDown(Vector2 position);
  void OnDrag(Vector2 position);
  void OnPointerUp();
  void UpdateVirtualAxes(Vector2 value);

 protected:
  void OnDisable() override { OnPointerUp(); }
  void FollowTouches(const std::vector<engine::Touch>& touches) override;
  void FollowMouse(Vector2 position, bool isOverArea) override;

 private:
  bool isDragging_ = false, isMoving_ = false;
  Vector2 previousTouchPosition_;
};

class MobilePinchArea : public Described<MobilePinchArea, BaseMobileTouchArea> {
 public:
  static void Describe(ClassBuilder<MobilePinchArea>& area);
  std::string axisName = "Mouse ScrollWheel";
  float sensitivity = 1;  // fingers that move together give a positive value

  bool IsZooming() const { return isZooming_; }
  void OnPointerDown(Vector2 position1, Vector2 position2);
  void OnZoom_Standalone(Vector2 position1, Vector2 position2);
  void OnZoom_Mobile(const engine::Touch& touch1, const engine::Touch& touch2);
  void OnPointerUp();

 protected:
  void OnDisable() override { OnPointerUp(); }
  void FollowTouches(const std::vector<engine::Touch>& touches) override;
  void FollowMouse(Vector2 position, bool isOverArea) override;

 private:
  void Zoom(float previousDistance, float distance);
  bool isZooming_ = false;
  Vector2 previousTouchPosition1_, previousTouchPosition2_;
};

}  // namespace Kalvora
