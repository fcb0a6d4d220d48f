#include "engine/ui/Pointers.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Control.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Modal.h"
#include "engine/ui/ScrollView.h"

namespace engine {

static constexpr double DOUBLE_CLICK_SECONDS = 0.35;
static constexpr float MAX_PRESS_DISTANCE = 1000;  // metres

Pointers& Pointers::Current() { return App::Current().Shared<Pointers>(); }

Pointers::Pointers() {
  App::Current().At(Stage::Pointer).Add(nullptr, [this] { Step(); });
}

// ---------------------------------------------------------------- telling objects

// The nearest object, from this one up, with a component that has an ear for the event.
template <class Listener>
static GameObject* FindEar(GameObject* object) {
  for (; object; object = object->Parent())
    for (const auto& component : object->Components())
      if (component->IsActiveAndEnabled() && component->IsAlive() && Cast<Listener>(component.get())) return object;
  return nullptr;
}

template <class Listener, class... Args>
static void Tell(GameObject* object, void (Listener::*method)(Args...), std::type_identity_t<Args>... args) {
  if (!object) return;
  std::vector<Ref<Component>> listeners;
  for (const auto& component : object->Components())
    if (component->IsActiveAndEnabled() && component->IsAlive() && Cast<Listener>(component.get()))
      listeners.emplace_back(component.get());
  for (const auto& listener : listeners) {
    if (!listener) continue;
    try {
      (Cast<Listener>(listener.Get())->*method)(args...);
    } catch (...) {
      LogException(listener ? listener->Class().name : "Pointers", "a pointer event");
    }
  }
}

GameObject* Pointers::WidgetAt(Vector2 position) const {
  if (Input::Current().cursorLocked) return nullptr;  // the pointer belongs to the game
  return Interface::Current().FrontHit(position);
}

GameObject* Pointers::ObjectAt(Vector2 position) const {
  if (GameObject* widget = WidgetAt(position)) return widget;
  const auto& lookThrough = Interface::Current().lookThrough;
  const std::optional<Ray> ray = lookThrough ? lookThrough(position) : std::nullopt;
  if (!ray) return nullptr;
  const QueryFilter filter{.layers = {~(1 << Layers::IGNORE_RAYCAST)}};
  PhysicsHit hit;
  if (Physics3D().Raycast(ray->origin, ray->direction, MAX_PRESS_DISTANCE, hit, filter)) return hit.Object();
  if (ray->direction.z == 0) return nullptr;
  const Vector3 inPlane = ray->GetPoint(-ray->origin.z / ray->direction.z);
  return Physics2D().LinecastAll(inPlane, inPlane, {&hit, 1}, filter) > 0 ? hit.Object() : nullptr;
}

// ---------------------------------------------------------------- a frame

void Pointers::Step() {
  const Input& input = Input::Current();
  Interface::Current().RefreshHits();
  // A quick hand comes to where it drags to before its press is too long for a click, and rests there. On a thing that
  // can be lifted it may still mean a click; in a field, it marks text.
  for (size_t i = 0; i < presses_.size(); ++i) {
    Press& press = presses_[i];
    const bool isLifted = FindEar<IBeginDrag>(press.dragTarget.Get()) == press.dragTarget.Get();
    const bool mayClick = isLifted && FindEar<IPointerClick>(press.event.over.Get()) == press.clickTarget.Get();
    if (!press.dragging && !mayClick) DragTo(press, press.event.position);
  }
  // Moves in a row count as one: what lies between two places of a frame has not been pointed at.
  std::optional<Vector2> moved;
  const auto finishMove = [&] {
    if (moved) MoveMouse(*moved);
    moved.reset();
  };
  for (const InputEvent& event : input.Events()) {
    if (const auto* move = std::get_if<PointerMoved>(&event)) {
      if (!input.cursorLocked) moved = move->position;
      continue;
    }
    finishMove();
    if (const auto* button = std::get_if<PointerButton>(&event)) {
      const int32_t pointer = PointerEvent::LEFT - button->button;
      if (button->pressed) Down(HoverOf(PointerEvent::LEFT), pointer, button->button);
      else Up(pointer, false);
    } else if (const auto* touch = std::get_if<FingerTouched>(&event)) {
      Touch(*touch);
    } else if (const auto* wheel = std::get_if<WheelTurned>(&event)) {
      TurnWheel(wheel->steps);
    } else if (const auto* key = std::get_if<KeyPressed>(&event)) {
      TakeKey(*key);
    } else if (const auto* typed = std::get_if<TextTyped>(&event)) {
      Tell(selected_.Get(), &IKeys::OnTextTyped, typed->text);
    } else if (const auto* composed = std::get_if<TextComposed>(&event)) {
      Tell(selected_.Get(), &IKeys::OnTextComposed, *composed);
    } else if (const auto* focus = std::get_if<WindowFocused>(&event); focus && !focus->focused) {
      LetAllGo();
    }
  }
  finishMove();
  // Windows open and move under a pointer that rests.
  if (input.hasFocus)
    for (size_t i = 0; i < hovers_.size(); ++i) PointAt(hovers_[i], WidgetAt(hovers_[i].position));
}

Pointers::Hover& Pointers::HoverOf(int32_t pointer) {
  for (Hover& hover : hovers_)
    if (hover.pointer == pointer) return hover;
  return hovers_.emplace_back(Hover{pointer, Input::Current().PointerPosition(), {}});
}

void Pointers::MoveMouse(Vector2 position) { MoveTo(HoverOf(PointerEvent::LEFT), position); }

void Pointers::MoveTo(Hover& hover, Vector2 position) {
  if (position == hover.position) return;
  const int32_t pointer = hover.pointer;
  hover.position = position;
  PointAt(hover, WidgetAt(position));
  for (size_t i = 0; i < presses_.size(); ++i)
    if (presses_[i].event.pointer == pointer || (pointer < 0 && presses_[i].event.pointer < 0))
      DragTo(presses_[i], position);
}

void Pointers::Touch(const FingerTouched& touch) {
  const std::optional<int32_t> id = Input::Current().TouchOf(touch.finger);
  if (!id) return;
  Hover& hover = HoverOf(*id);
  if (touch.phase == TouchPhase::Began) {
    hover.position = MeantBy(touch.position);
    hover.aside = hover.position - touch.position;
    return Down(hover, *id, 0);
  }
  MoveTo(hover, touch.position + hover.aside);
  if (touch.phase < TouchPhase::Ended) return;
  Up(*id, touch.phase == TouchPhase::Canceled);
  PointAt(HoverOf(*id), nullptr);
  std::erase_if(hovers_, [&](const Hover& each) { return each.pointer == *id; });
}

// The place itself or, where a window has nothing to press, that of the nearest control around. It must lie in the same
// window, which keeps out what is behind it, and no other one may be about as near.
Vector2 Pointers::MeantBy(Vector2 finger) const {
  static constexpr float STEP = 3;
  static constexpr int DIRECTIONS = 16;
  const GameObject* over = WidgetAt(finger);
  if (!over || over->GetComponentInParent<Control>()) return finger;
  const float pixels = std::max(1.0f, static_cast<float>(Input::Current().screenHeight) / 720);
  const Control* nearest = nullptr;
  Vector2 place = finger;
  for (float away = STEP; away <= fingerReach; away += STEP) {
    const bool isFound = nearest != nullptr;
    for (int i = 0; i < DIRECTIONS; ++i) {
      const float angle = 2 * PI * static_cast<float>(i) / DIRECTIONS;
      const Vector2 at = finger + Vector2{std::cos(angle), std::sin(angle)} * (away * pixels);
      const GameObject* hit = WidgetAt(at);
      const Control* control = hit ? hit->GetComponentInParent<Control>() : nullptr;
      if (!control || control == nearest || !control->IsInteractable() || !hit->IsChildOf(*over)) continue;
      if (nearest) return finger;
      nearest = control;
      place = at;
    }
    if (isFound) break;
  }
  return place;
}

void Pointers::PointAt(Hover& hover, GameObject* object) {
  if (hover.under.empty() ? !object : hover.under.front().Get() == object) return;
  std::vector<Ref<GameObject>> under;
  for (GameObject* at = object; at; at = at->Parent()) under.emplace_back(at);
  const auto before = std::exchange(hover.under, under);
  PointerEvent event{.pointer = hover.pointer, .position = hover.position, .over = object};
  for (const auto& left : before)
    if (left && std::ranges::find(under, left) == under.end()) Tell(left.Get(), &IPointerLeave::OnPointerLeave, event);
  for (const auto& entered : under)
    if (entered && std::ranges::find(before, entered) == before.end())
      Tell(entered.Get(), &IPointerEnter::OnPointerEnter, event);
}

// ---------------------------------------------------------------- a press

void Pointers::Down(Hover& hover, int32_t pointer, int32_t button) {
  const Vector2 position = hover.position;
  Up(pointer, true);  // in case its release was lost: what is held lets go
  PointAt(hover, WidgetAt(position));
  GameObject* over = ObjectAt(position);
  GameObject* clickTarget = FindEar<IPointerClick>(over);
  GameObject* ear = FindEar<IPointerDown>(over);
  const Control* control = over ? over->GetComponentInParent<Control>() : nullptr;
  const bool isOnlyHeld = ear && !clickTarget && !control;  // as the stick is, with which a thumb walks on at once
  if (!isOnlyHeld && IsStraySecondClick(position, clickTarget)) return;

  Press press;
  PointerEvent& event = press.event;
  event = {.pointer = pointer, .button = button, .position = position, .pressPosition = position, .over = over};
  press.clickTarget = clickTarget;
  press.dragTarget = FindEar<IDrag>(over);
  press.time = App::Current().time.unscaledTime;
  event.pressed = ear ? ear : press.clickTarget.Get();

  byKeys_ = false;
  Select(control && control->IsInteractable() ? control->gameObject : nullptr);
  const PointerEvent told = event;
  presses_.push_back(std::move(press));
  Tell(ear, &IPointerDown::OnPointerDown, told);
}

float Pointers::DragThreshold(int32_t pointer) const {
  static constexpr float FINGER_INCHES = 0.06f;
  const Input& input = Input::Current();
  const float pixels = dragThreshold * std::max(1.0f, static_cast<float>(input.screenHeight) / 720);
  return pointer >= 0 ? std::max(pixels, input.dotsPerInch * FINGER_INCHES) : pixels;
}

bool Pointers::IsShort(const Press& press) const {
  constexpr float CLICK_WAY = 10;  // drag thresholds: farther in so short a time is no click
  const Time& time = App::Current().time;
  const double held = time.unscaledTime - static_cast<double>(time.unscaledDeltaTime) - press.time;  // until this frame
  const PointerEvent& event = press.event;
  return event.pointer < 0 && press.clickTarget && held < SHORT_PRESS &&
         Distance(event.position, event.pressPosition) < CLICK_WAY * DragThreshold(event.pointer);
}

void Pointers::DragTo(Press& press, Vector2 position) {
  PointerEvent& event = press.event;
  event.movement = position - event.position;
  event.position = position;
  event.over = WidgetAt(position);
  if (!press.dragTarget) return;
  GameObject* target = press.dragTarget;
  if (!press.dragging) {
    if (IsShort(press) || Distance(position, event.pressPosition) < DragThreshold(event.pointer)) return;
    press.dragging = true;
    event.dragged = target;
    GameObject* pressed = event.pressed;
    if (pressed != target) press.mayClick = false;
    PointerEvent begin = event;
    begin.movement = position - event.pressPosition;
    if (pressed && pressed != target) Tell(pressed, &IPointerUp::OnPointerUp, begin);
    Tell(target, &IBeginDrag::OnBeginDrag, begin);
  }
  Tell(target, &IDrag::OnDrag, event);
}

void Pointers::Up(int32_t pointer, bool canceled) {
  const auto found = std::ranges::find_if(presses_, [&](const Press& press) { return press.event.pointer == pointer; });
  if (found == presses_.end()) return;
  const Press press = std::move(*found);
  presses_.erase(found);
  PointerEvent event = press.event;
  event.movement = {};
  event.canceled = canceled;
  Interface::Current().RefreshHits();  // what was lifted in this very frame lies there no more
  // A finger that has only trembled is still on what it pressed.
  const bool isStill = pointer < 0 ? !press.dragging && IsShort(press)
                                   : Distance(event.position, event.pressPosition) < DragThreshold(pointer);
  GameObject* over = canceled ? nullptr : ObjectAt(isStill ? event.pressPosition : event.position);
  event.over = over;

  // The one that was dragged away from its button's hands has had its up.
  if (!press.dragging || event.pressed == press.dragTarget) Tell(event.pressed.Get(), &IPointerUp::OnPointerUp, event);
  if (press.mayClick && press.clickTarget && FindEar<IPointerClick>(over) == press.clickTarget.Get()) {
    const double now = App::Current().time.unscaledTime;
    const bool again = lastClick_.clicks == 1 && lastClick_.widget == press.clickTarget &&
                       now - lastClick_.time <= DOUBLE_CLICK_SECONDS;
    event.clicks = again ? 2 : 1;
    lastClick_ = {press.clickTarget, event.position, now, event.clicks};
    Tell(press.clickTarget.Get(), &IPointerClick::OnPointerClick, event);
  }
  if (!press.dragging || !press.dragTarget) return;
  if (!canceled) Tell(FindEar<IDrop>(over), &IDrop::OnDrop, event);
  Tell(press.dragTarget.Get(), &IEndDrag::OnEndDrag, event);
}

bool Pointers::IsStraySecondClick(Vector2 position, const GameObject* widget) const {
  constexpr int32_t FINGER = 0;
  constexpr float TAPS_INCHES = 0.16f;  // two taps of a finger are further apart than one trembles
  const Time& time = App::Current().time;
  const double earliest = time.unscaledTime - static_cast<double>(time.unscaledDeltaTime);  // since the last frame
  if (earliest - lastClick_.time > DOUBLE_CLICK_SECONDS) return false;
  if (widget && lastClick_.widget == widget) return false;
  // While the first widget is there, a tap close beside it is for its neighbour.
  const bool isThere = lastClick_.widget && FindEar<IPointerClick>(WidgetAt(lastClick_.position)) == lastClick_.widget;
  const float taps = isThere ? 0 : Input::Current().dotsPerInch * TAPS_INCHES;
  return Distance(lastClick_.position, position) <= std::max(DragThreshold(FINGER), taps);
}

void Pointers::Renew(const GameObject& object) {
  if (lastClick_.widget && lastClick_.widget->IsChildOf(object)) lastClick_.widget = nullptr;
}

void Pointers::LetGo(const GameObject& dragged) {
  for (Press& press : presses_)
    if (press.dragTarget == &dragged) press.dragTarget = nullptr;
}

void Pointers::LetAllGo() {
  while (!presses_.empty()) Up(presses_.front().event.pointer, true);
  for (size_t i = 0; i < hovers_.size(); ++i) PointAt(hovers_[i], nullptr);
  std::erase_if(hovers_, [](const Hover& hover) { return hover.pointer >= 0; });
}

void Pointers::TurnWheel(Vector2 steps) {
  const Hover& hover = HoverOf(PointerEvent::LEFT);
  GameObject* over = WidgetAt(hover.position);
  const PointerEvent event{.position = hover.position, .wheel = steps, .over = over};
  Tell(FindEar<IWheel>(over), &IWheel::OnWheel, event);
}

// ---------------------------------------------------------------- the selected object

void Pointers::Select(GameObject* object) {
  if (selected_ == object) return;
  const Ref<GameObject> before = std::exchange(selected_, Ref<GameObject>(object));
  Tell(before.Get(), &ISelection::OnDeselect);
  if (selected_ == object) Tell(object, &ISelection::OnSelect);
}

BaseInputField* Pointers::FocusedField() const {
  if (!selected_) return nullptr;
  auto* field = selected_->GetComponent<BaseInputField>();
  return field && field->IsFocused() ? field : nullptr;
}

bool Pointers::Navigates() const { return navigation || Modal::Front(); }

static bool IsTaken(const KeyPressed& key, const GameObject* object) {
  if (!object || !object->IsActiveInHierarchy()) return false;
  return std::ranges::any_of(object->GetComponents<IKeys>(), [&](IKeys* ear) { return ear->OnKey(key); });
}

// Shift and Ctrl are still held when the next key comes, which means something else with them.
static bool ChangesOthers(KeyCode key) {
  return key == KeyCode::LeftShift || key == KeyCode::RightShift || key == KeyCode::LeftControl ||
         key == KeyCode::RightControl || key == KeyCode::LeftMeta || key == KeyCode::RightMeta;
}

void Pointers::TakeKey(const KeyPressed& key) {
  const Ref<Modal> modal = Modal::Front();
  const bool isForModal = modal != nullptr;  // the key may end it
  if (IsTaken(key, selected_) || (modal && IsTaken(key, modal->gameObject))) {
    if (isForModal && !ChangesOthers(key.key)) Input::Current().Swallow(key.key);
    return;
  }
  if (Navigates()) MoveSelection(key);
}

static bool IsOnDisabledCanvas(const GameObject* object) {
  for (; object; object = object->Parent())
    if (const auto* canvas = object->GetComponent<Canvas>(); canvas && !canvas->IsEnabled()) return true;
  return false;
}

static Vector2 MiddleOnScreen(const Control& control) {
  const Rectangle* rectangle = control.gameObject->GetComponent<Rectangle>();
  const Rect area = rectangle ? rectangle->Area() : Rect{};
  return control.transform->TransformPoint({area.x + area.width / 2, area.y + area.height / 2}).XY();
}

// After the last one comes the first.
static Control* NextInReadingOrder(const std::vector<Control*>& controls, const Control* from, bool backwards) {
  constexpr float LINE = 12;
  const auto place = [&](const Control& control) {
    const Vector2 middle = MiddleOnScreen(control);
    return (middle.x - std::round(middle.y / LINE) * 1e5f) * (backwards ? -1.0f : 1.0f);
  };
  const float here = from ? place(*from) : 0;
  Control *first = nullptr, *next = nullptr;
  float firstPlace = 0, nextPlace = 0;
  for (Control* control : controls) {
    const float at = place(*control);
    if (!first || at < firstPlace) first = control, firstPlace = at;
    if (from && at >= here && (!next || at < nextPlace)) next = control, nextPlace = at;
  }
  return next ? next : first;
}

static Control* NearestThatWay(const std::vector<Control*>& controls, const Control& from, Vector2 way) {
  Control* nearest = nullptr;
  float least = 0;
  for (Control* control : controls) {
    const Vector2 there = MiddleOnScreen(*control) - MiddleOnScreen(from);
    const float ahead = Dot(there, way);
    if (ahead <= 0.5f) continue;
    const float distance = there.SqrMagnitude() / ahead;  // straight ahead beats near but beside
    if (!nearest || distance < least) nearest = control, least = distance;
  }
  return nearest;
}

static std::optional<Vector2> WayOf(KeyCode arrow) {
  switch (arrow) {
    case KeyCode::UpArrow:
      return Vector2{0, 1};
    case KeyCode::DownArrow:
      return Vector2{0, -1};
    case KeyCode::LeftArrow:
      return Vector2{-1, 0};
    case KeyCode::RightArrow:
      return Vector2{1, 0};
    default:
      return std::nullopt;
  }
}

void Pointers::MoveSelection(const KeyPressed& pressed) {
  if (pressed.key == KeyCode::Escape) return Select(nullptr);
  const std::optional<Vector2> way = WayOf(pressed.key);
  if (!way && pressed.key != KeyCode::Tab) return;
  const Control* from = selected_ ? selected_->GetComponent<Control>() : nullptr;
  const Modal* modal = Modal::Front();
  if (way && !from && !modal) return;  // arrows may be steering a figure

  std::vector<Control*> controls;
  for (Control* control : Control::All()) {
    if (control == from || !control->IsInteractable() || !Cast<IKeys>(control)) continue;
    if (IsOnDisabledCanvas(control->gameObject)) continue;
    if (modal && control->gameObject == modal->gameObject) continue;  // covers the screen around the others
    if (!modal || control->gameObject->IsChildOf(*modal->gameObject)) controls.push_back(control);
  }
  Control* next =
      way && from ? NearestThatWay(controls, *from, *way) : NextInReadingOrder(controls, from, pressed.shift);
  if (!next) return;
  byKeys_ = true;
  const Rectangle* rectangle = next->gameObject->GetComponent<Rectangle>();
  if (auto* list = next->gameObject->GetComponentInParent<ScrollView>(); list && rectangle) list->ScrollTo(*rectangle);
  Select(next->gameObject);
}

}  // namespace engine
