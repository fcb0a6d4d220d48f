#include "presentation/control/input/MobileMovementJoystick.h"

#include "engine/object/App.h"
#include "engine/ui/Graphic.h"
#include "presentation/control/input/InputManager.h"
#include "presentation/control/input/MobileInputConfig.h"
#include "presentation/control/input/MobileTouchArea.h"

namespace Kalvora {

static const engine::Register<MobileMovementJoystick> registered;

void MobileMovementJoystick::Describe(ClassBuilder<MobileMovementJoystick>& joystick) {
  using Stick = MobileMovementJoystick;
  joystick
      .Fields<&Stick::movementRange, &Stick::fixControllerPosition, &Stick::useAxisX, &Stick::useAxisY,
              &Stick::axisXName, &Stick::axisYName, &Stick::mode, &Stick::interactable, &Stick::setAsLastSiblingOnDrag,
              &Stick::hideWhileIdle, &Stick::axisXScale, &Stick::axisYScale, &Stick::xSensitivity, &Stick::ySensitivity,
              &Stick::useButtons, &Stick::buttonKeyNames, &Stick::controllerBackground,
              &Stick::backgroundAlphaWhileIdling, &Stick::backgroundAlphaWhileMoving, &Stick::controllerHandler,
              &Stick::handlerAlphaWhileIdling, &Stick::handlerAlphaWhileMoving, &Stick::onPointerDown,
              &Stick::onPointerUp>()
      .Methods<&Stick::SetInteractable>();
}

struct HeldJoysticks {
  std::set<int32_t> touches;
};
std::set<int32_t>& MobileMovementJoystick::JoystickTouches() {
  return engine::App::Current().Shared<HeldJoysticks>().touches;
}

static void SetAlphaOf(const Ref<engine::Rectangle>& part, float alpha) {
  if (auto* group = part ? part->gameObject->GetComponent<engine::GroupAlpha>() : nullptr) group->SetAlpha(alpha);
}
static void MoveTo(engine::Rectangle& part, Vector2 screenPoint) {
  part.transform->SetPosition({screenPoint.x, screenPoint.y, 0});
}

// It is seen for a frame before it starts; a hidden one isn't.
void MobileMovementJoystick::Awake() {
  alphaMultiplier_ = gameObject->GetOrAddComponent<engine::GroupAlpha>().alpha;
  SetIdleState();
}
void MobileMovementJoystick::Start() {
  BaseMobileInputControl::Start();
  SetAlphaOf(controllerBackground, backgroundAlphaWhileIdling);
  SetAlphaOf(controllerHandler, handlerAlphaWhileIdling);
  if (controllerHandler) defaultHandlerPosition_ = controllerHandler->AnchoredPosition();
  if (controllerBackground) defaultBackgroundPosition_ = controllerBackground->AnchoredPosition();
  defaultSiblingIndex_ = gameObject->SiblingIndex();
  SetIdleState();
}

void MobileMovementJoystick::SetIdleState() {
  looksIdle_ = true;
  ShowAlpha();
}
void MobileMovementJoystick::SetDraggingState() {
  looksIdle_ = false;
  ShowAlpha();
}

// ---------------------------------------------------------------- held

void MobileMovementJoystick::OnPointerDown(const engine::PointerEvent& event) {
  if (!interactable || isDragging_) return;
  isDragging_ = true;
  pointer_ = event.pointer;
  JoystickTouches().insert(pointer_);
  SetDraggingState();
  if (useButtons)
    for (const std::string& name : buttonKeyNames) Hold(name);
  onPointerDown.Raise();
  if (!isDragging_) return;  // a listener has hidden it

  startDragPosition_ = event.position;
  const Vector2 base = controllerBackground ? ToUnits(controllerBackground->transform->Position().XY()) : Vector2{};
  if (controllerHandler) {
    const Vector2 designed = controllerHandler->transform->Position().XY();
    if (fixControllerPosition) startDragPosition_ = designed;
    else MoveTo(*controllerHandler, startDragPosition_);
    if (controllerBackground)
      MoveTo(*controllerBackground, ToScreen(ToUnits(startDragPosition_) + base - ToUnits(designed)));
  }
  currentPosition_ = startDragPosition_;
  if (setAsLastSiblingOnDrag) gameObject->SetSiblingIndex(INT32_MAX);
  SetAlphaOf(controllerBackground, backgroundAlphaWhileMoving);
  SetAlphaOf(controllerHandler, handlerAlphaWhileMoving);
  UpdateVirtualAxes({});
}

void MobileMovementJoystick::OnDrag(const engine::PointerEvent& event) {
  if (!isDragging_ || event.pointer != pointer_) return;
  const Vector2 moved = event.position - std::exchange(currentPosition_, event.position);
  const auto range = static_cast<float>(std::max(0, movementRange));
  const Vector2 start = ToUnits(startDragPosition_);
  Vector2 offset = ToUnits(event.position) - start;
  if (const float length = offset.Magnitude(); length > range) offset *= range / length;
  if (!useAxisX) offset.x = 0;
  if (!useAxisY) offset.y = 0;
  if (controllerHandler) MoveTo(*controllerHandler, ToScreen(start + offset));

  if (mode == EMode::Default) return UpdateVirtualAxes(range > 0 ? offset / range : Vector2{});
  // As a swipe area does. Fingers may be told of several times a frame.
  swipe_ = std::exchange(swipping_, true) ? swipe_ + moved : moved;
  UpdateVirtualAxes(Scale(swipe_, {xSensitivity, ySensitivity}) * PixelsToAxis());
}

void MobileMovementJoystick::UpdateVirtualAxes(Vector2 value) {
  const bool scaled = mode == EMode::Default;
  if (useAxisX) InputManager::SetAxis(axisXName, scaled ? value.x * axisXScale : value.x);
  if (useAxisY) InputManager::SetAxis(axisYName, scaled ? value.y * axisYScale : value.y);
}
void MobileMovementJoystick::LateUpdate() {
  if (std::exchange(swipping_, false)) UpdateVirtualAxes({});
}

// ---------------------------------------------------------------- let go

void MobileMovementJoystick::OnPointerUp(const engine::PointerEvent& event) {
  if (isDragging_ && event.pointer != pointer_) return;  // another finger had touched it too
  LetGo();
}
void MobileMovementJoystick::OnDisable() {
  if (isDragging_) return LetGo();
  SetIdleState();
  UpdateVirtualAxes({});
}

void MobileMovementJoystick::LetGo() {
  const bool wasHeld = std::exchange(isDragging_, false);
  if (wasHeld) JoystickTouches().erase(pointer_);
  SetIdleState();
  // While it is destroyed, its parent walks through its children.
  if (setAsLastSiblingOnDrag && gameObject->IsAlive()) gameObject->SetSiblingIndex(defaultSiblingIndex_);
  if (useButtons && wasHeld)
    for (const std::string& name : buttonKeyNames) LetGoOf(name);
  if (controllerHandler) controllerHandler->SetAnchoredPosition(defaultHandlerPosition_);
  if (controllerBackground) controllerBackground->SetAnchoredPosition(defaultBackgroundPosition_);
  SetAlphaOf(controllerBackground, backgroundAlphaWhileIdling);
  SetAlphaOf(controllerHandler, handlerAlphaWhileIdling);
  UpdateVirtualAxes({});
  onPointerUp.Raise();
}

}  // namespace Kalvora
