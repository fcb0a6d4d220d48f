#include "presentation/control/input/MobileTouchArea.h"

#include "engine/object/App.h"
#include "engine/ui/Interface.h"
#include "presentation/control/input/InputManager.h"
#include "presentation/control/input/MobileMovementJoystick.h"

namespace Kalvora {

using engine::Input;
using engine::KeyCode;
using engine::Touch;
using engine::TouchPhase;

static const engine::Register<MobileSwipeArea, MobilePinchArea> registered;

float PixelsToAxis() { return 100.0f / 60 * 720 / static_cast<float>(std::max(1, Input::Current().screenHeight)); }

static bool Moves(const Touch& touch) {
  return touch.phase == TouchPhase::Moved || touch.phase == TouchPhase::Stationary;
}

void BaseMobileTouchArea::Awake() {
  if (auto* graphic = gameObject->GetComponent<engine::Graphic>()) graphic->takesPointer = true;
}

void BaseMobileTouchArea::Update() {
  const Input& input = Input::Current();
  engine::Interface& interface = engine::Interface::Current();
  const std::set<int32_t>& onJoysticks = MobileMovementJoystick::JoystickTouches();
  if (input.platform == engine::Platform::Console) return;
  if (!input.IsMobile()) {
    const Vector2 mouse = input.PointerPosition();
    return FollowMouse(mouse,
                       interface.FrontHit(mouse) == gameObject && !onJoysticks.contains(engine::PointerEvent::LEFT));
  }
  touches_.clear();
  for (const Touch& touch : input.Touches()) {
    interface.Hits(touch.position, hits_);
    if (hits_.size() == 1 && hits_[0] == gameObject && !onJoysticks.contains(touch.id)) touches_.push_back(touch);
  }
  FollowTouches(touches_);
}

// ---------------------------------------------------------------- swipe

void MobileSwipeArea::Describe(ClassBuilder<MobileSwipeArea>& area) {
  area.Fields<&MobileSwipeArea::useAxisX, &MobileSwipeArea::useAxisY, &MobileSwipeArea::axisXName,
              &MobileSwipeArea::axisYName, &MobileSwipeArea::xSensitivity, &MobileSwipeArea::ySensitivity>();
}

void MobileSwipeArea::FollowTouches(const std::vector<Touch>& touches) {
  if (touches.size() != 1) {
    if (isDragging_) OnPointerUp();
    return;
  }
  const Touch& touch = touches[0];
  if (touch.phase == TouchPhase::Began) OnPointerDown(touch.position);
  if (Moves(touch)) OnDrag(touch.position);
}
void MobileSwipeArea::FollowMouse(Vector2 position, bool isOverArea) {
  if (!isOverArea || !Input::Current().IsHeld(KeyCode::Mouse0)) {
    if (isDragging_) OnPointerUp();
  } else if (isDragging_) {
    OnDrag(position);
  } else {
    OnPointerDown(position);
  }
}

void MobileSwipeArea::OnPointerDown(Vector2 position) {
  isDragging_ = true;
  previousTouchPosition_ = position;
  UpdateVirtualAxes({});
}
void MobileSwipeArea::OnDrag(Vector2 position) {
  if (!isDragging_) return;
  const Vector2 way = position - std::exchange(previousTouchPosition_, position);
  const bool moves = way != Vector2();
  if (!std::exchange(isMoving_, moves) && !moves) return;  // another thumb may turn the same axes meanwhile
  UpdateVirtualAxes(Scale(way, {xSensitivity, ySensitivity}) * PixelsToAxis());
}
void MobileSwipeArea::OnPointerUp() {
  isDragging_ = false;
  UpdateVirtualAxes({});
}
void MobileSwipeArea::UpdateVirtualAxes(Vector2 value) {
  if (useAxisX) InputManager::SetAxis(axisXName, value.x);
  if (useAxisY) InputManager::SetAxis(axisYName, value.y);
}

// ---------------------------------------------------------------- pinch

void MobilePinchArea::Describe(ClassBuilder<MobilePinchArea>& area) {
  area.Fields<&MobilePinchArea::axisName, &MobilePinchArea::sensitivity>();
}

void MobilePinchArea::FollowTouches(const std::vector<Touch>& touches) {
  if (touches.size() < 2) {
    if (isZooming_) OnPointerUp();
    return;
  }
  const Touch &first = touches[0], &second = touches[1];
  if (second.phase == TouchPhase::Began && !isZooming_) OnPointerDown(first.position, second.position);
  if (Moves(first) || Moves(second)) OnZoom_Mobile(first, second);
}
// The second finger is the mouse mirrored at the screen's lower left corner.
void MobilePinchArea::FollowMouse(Vector2 position, bool isOverArea) {
  if (!isOverArea || !Input::Current().IsHeld(KeyCode::Mouse1)) {
    if (isZooming_) OnPointerUp();
  } else if (isZooming_) {
    OnZoom_Standalone(position, -position);
  } else {
    OnPointerDown(position, -position);
  }
}

void MobilePinchArea::OnPointerDown(Vector2 position1, Vector2 position2) {
  previousTouchPosition1_ = position1;
  previousTouchPosition2_ = position2;
  isZooming_ = true;
  InputManager::SetAxis(axisName, 0);
}
void MobilePinchArea::OnZoom_Standalone(Vector2 position1, Vector2 position2) {
  if (!isZooming_) return;
  const float previous = Distance(previousTouchPosition1_, previousTouchPosition2_);
  previousTouchPosition1_ = position1;
  previousTouchPosition2_ = position2;
  Zoom(previous, Distance(position1, position2));
}
void MobilePinchArea::OnZoom_Mobile(const Touch& touch1, const Touch& touch2) {
  if (!isZooming_) return;
  Zoom(Distance(touch1.position - touch1.movement, touch2.position - touch2.movement),
       Distance(touch1.position, touch2.position));
}
void MobilePinchArea::Zoom(float previousDistance, float distance) {
  InputManager::SetAxis(axisName, (previousDistance - distance) * sensitivity * PixelsToAxis());
}
void MobilePinchArea::OnPointerUp() {
  isZooming_ = false;
  InputManager::SetAxis(axisName, 0);
}

}  // namespace Kalvora
