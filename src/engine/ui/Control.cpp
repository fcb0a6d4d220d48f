#include "engine/ui/Control.h"

#include <algorithm>
#include <cmath>

#include "engine/object/App.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Theme.h"

namespace engine {

static const Register<Button, Toggle, ToggleGroup, Slider> registered;
static const ObjectKeys<Control> keys({"interactable", "sound"}, KeysOf::Below);
static const ObjectKeys<Button> buttonKeys({"onClick"}, KeysOf::Below);
static const ObjectKeys<Toggle> toggleKeys({"isOn", "group"}, KeysOf::Below);

// ---------------------------------------------------------------------------------------------- all of them

namespace {
struct ShownControls {
  std::vector<Control*> list;
};
}  // namespace

const std::vector<Control*>& Control::All() { return App::Current().Shared<ShownControls>().list; }

void Control::Describe(ClassBuilder<Control>& control) {
  control.Fields<&Control::interactable, &Control::face, &Control::hoverSprite, &Control::pressedSprite, &Control::disabledSprite, &Control::sound>()
      .Methods<&Control::SetInteractable>();
}

void Control::OnEnable() {
  App::Current().Shared<ShownControls>().list.push_back(this);
  hovered_ = pressed_ = false;
  ShowState();
}
void Control::OnDisable() {
  std::erase(App::Current().Shared<ShownControls>().list, this);
  hovered_ = pressed_ = false;
  if (IsSelected()) Pointers::Current().Select(nullptr);
}

void Control::SetInteractable(bool wanted) {
  if (std::exchange(interactable, wanted) == wanted) return;
  ShowState();
}
bool Control::IsSelected() const { return Pointers::Current().Selected() == gameObject; }
void Control::Select() { Pointers::Current().Select(gameObject); }

void Control::OnPointerEnter(const PointerEvent&) {
  hovered_ = true;
  ShowState();
}
void Control::OnPointerLeave(const PointerEvent&) {
  hovered_ = false;
  ShowState();
}
void Control::OnPointerDown(const PointerEvent& event) {
  pressed_ = event.button == 0;
  ShowState();
}
void Control::OnPointerUp(const PointerEvent&) {
  pressed_ = false;
  ShowState();
}

void Control::ShowState() {
  Image* image = face ? face.Get() : gameObject->GetComponent<Image>();
  if (!image) return;
  if (!interactable) return image->ShowInstead(disabledSprite, disabledSprite ? Color::White() : Color{0.55f, 0.55f, 0.55f, 0.8f});
  if (pressed_) return image->ShowInstead(pressedSprite, pressedSprite ? Color::White() : Color{0.78f, 0.78f, 0.78f, 1});
  if (IsLit()) return image->ShowInstead(hoverSprite, Color::White());
  image->ShowInstead(nullptr, Color::White());
}

bool Control::IsLit() const { return hovered_ || (IsSelected() && Pointers::Current().SelectedByKeys()); }

void Control::PlaySound() const {
  if (const NamedSound* named = Theme::Current().Sound(sound)) Interface::Current().onSound.Raise(*named);
}

static bool IsConfirmation(KeyCode key) { return key == KeyCode::Return || key == KeyCode::KeypadEnter || key == KeyCode::Space; }

// ---------------------------------------------------------------------------------------------- buttons

void Button::Describe(ClassBuilder<Button>& button) { button.Fields<&Button::onClick>().Methods<&Button::Click>(); }

void Button::Click() {
  if (!IsInteractable()) return;
  PlaySound();
  onClick.Raise();
}
void Button::OnPointerClick(const PointerEvent& event) {
  if (event.button == 0) Click();
}
bool Button::OnKey(const KeyPressed& key) {
  if (!IsConfirmation(key.key) || key.repeated || !Pointers::Current().navigation) return false;
  Click();
  return true;
}

// ---------------------------------------------------------------------------------------------- toggles

void Toggle::Describe(ClassBuilder<Toggle>& toggle) {
  toggle.Fields<&Toggle::isOn, &Toggle::mark, &Toggle::group, &Toggle::onValueChanged>().Methods<&Toggle::SetOn>();
}
void ToggleGroup::Describe(ClassBuilder<ToggleGroup>& group) {
  group.Fields<&ToggleGroup::mayAllBeOff>().Methods<&ToggleGroup::SetAllOff>();
}

void Toggle::Awake() {
  if (mark) mark->SetActive(isOn);
}
void Toggle::OnEnable() {
  Control::OnEnable();
  if (!group) return;
  if (isOn)  // two of a group can't both be on, however they came to it
    for (Toggle* other : std::vector(group->toggles_))
      if (other != this) other->Change(false, true);
  group->toggles_.push_back(this);
}
void Toggle::OnDisable() {
  Control::OnDisable();
  if (group) std::erase(group->toggles_, this);
}

void Toggle::SetOn(bool on) { Change(on, true); }
void Toggle::SetOnSilently(bool on) { Change(on, false); }

void Toggle::Change(bool on, bool tell) {
  if (isOn == on) return;
  isOn = on;
  if (mark) mark->SetActive(on);
  if (on && group)
    for (Toggle* other : std::vector(group->toggles_))
      if (other != this) other->Change(false, tell);
  if (tell) onValueChanged.Raise(on);
}

void Toggle::Click() {
  if (!IsInteractable()) return;
  PlaySound();
  if (isOn && group && !group->mayAllBeOff) return;
  SetOn(!isOn);
}
void Toggle::OnPointerClick(const PointerEvent& event) {
  if (event.button == 0) Click();
}
bool Toggle::OnKey(const KeyPressed& key) {
  if (!IsConfirmation(key.key) || key.repeated || !Pointers::Current().navigation) return false;
  Click();
  return true;
}

Toggle* ToggleGroup::ToggleOn() const {
  for (Toggle* toggle : toggles_)
    if (toggle->isOn) return toggle;
  return nullptr;
}
void ToggleGroup::SetAllOff() {
  for (Toggle* toggle : std::vector(toggles_)) toggle->SetOn(false);
}

// ---------------------------------------------------------------------------------------------- sliders

void Slider::Describe(ClassBuilder<Slider>& slider) {
  slider.Fields<&Slider::minimum, &Slider::maximum, &Slider::value, &Slider::wholeNumbers, &Slider::upright, &Slider::filled, &Slider::knob,
                &Slider::onValueChanged>()
      .Methods<&Slider::SetValue>();
}

void Slider::Awake() { Show(); }

void Slider::SetMinimum(float wanted) {
  if (std::exchange(minimum, wanted) == wanted) return;
  Change(value, true);
  Show();
}
void Slider::SetMaximum(float wanted) {
  if (std::exchange(maximum, wanted) == wanted) return;
  Change(value, true);
  Show();
}

void Slider::Change(float wanted, bool tell) {
  wanted = std::max(minimum, std::min(wanted, maximum));
  if (wholeNumbers) wanted = std::round(wanted);
  if (wanted == value || wanted != wanted) return;
  value = wanted;
  Show();
  if (tell) onValueChanged.Raise(value);
}

void Slider::Show() {
  const float part = InverseLerp(minimum, maximum, value);
  if (filled) filled->SetAnchor(upright ? Anchor{{0, 0}, {1, part}} : Anchor{{0, 0}, {part, 1}}, filled->margins);
  if (knob) knob->SetAnchor(upright ? Anchor{{0.5f, part}, {0.5f, part}} : Anchor{{part, 0.5f}, {part, 0.5f}}, knob->margins);
}

// The knob's middle follows the pointer; what it moves along is its parent.
void Slider::FollowPointer(Vector2 point) {
  const Rectangle* track = knob ? knob->Parent() : filled ? filled->Parent() : gameObject->GetComponent<Rectangle>();
  if (!track || !IsInteractable()) return;
  const Vector2 local = track->transform->InverseTransformPoint(point).XY();
  const Rect area = track->Area();
  const float part = upright ? InverseLerp(area.y, area.y + area.height, local.y) : InverseLerp(area.x, area.x + area.width, local.x);
  SetValue(Lerp(minimum, maximum, part));
}

void Slider::OnPointerDown(const PointerEvent& event) {
  Control::OnPointerDown(event);
  if (event.button == 0) FollowPointer(event.position);
}
void Slider::OnDrag(const PointerEvent& event) {
  if (event.button == 0) FollowPointer(event.position);
}

bool Slider::OnKey(const KeyPressed& key) {
  const KeyCode less = upright ? KeyCode::DownArrow : KeyCode::LeftArrow, more = upright ? KeyCode::UpArrow : KeyCode::RightArrow;
  if ((key.key != less && key.key != more) || !IsInteractable() || !Pointers::Current().navigation) return false;
  const float step = wholeNumbers ? 1 : (maximum - minimum) / 20;
  SetValue(value + (key.key == more ? step : -step));
  return true;
}

}  // namespace engine
