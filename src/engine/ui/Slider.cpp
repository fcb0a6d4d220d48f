#include "engine/ui/Slider.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/Pointers.h"

namespace engine {

static const Register<Slider> registered;

void Slider::Describe(ClassBuilder<Slider>& slider) {
  slider
      .Fields<&Slider::minimum, &Slider::maximum, &Slider::value, &Slider::wholeNumbers, &Slider::upright,
              &Slider::filled, &Slider::knob, &Slider::onValueChanged>()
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
  const float full = std::max(part, 0.0001f);  // held at a single point it would take its picture's size
  if (filled) filled->SetAnchor(upright ? Anchor{{0, 0}, {1, full}} : Anchor{{0, 0}, {full, 1}}, filled->margins);
  if (knob)
    knob->SetAnchor(upright ? Anchor{{0.5f, part}, {0.5f, part}} : Anchor{{part, 0.5f}, {part, 0.5f}}, knob->margins);
}

// The knob's middle follows the pointer; what it moves along is its parent.
void Slider::FollowPointer(Vector2 point) {
  const Rectangle* track = knob ? knob->Parent() : filled ? filled->Parent() : gameObject->GetComponent<Rectangle>();
  if (!track || !IsInteractable()) return;
  const Vector2 local = track->transform->InverseTransformPoint(point).XY();
  const Rect area = track->Area();
  const float part =
      upright ? InverseLerp(area.y, area.y + area.height, local.y) : InverseLerp(area.x, area.x + area.width, local.x);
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
  const KeyCode less = upright ? KeyCode::DownArrow : KeyCode::LeftArrow,
                more = upright ? KeyCode::UpArrow : KeyCode::RightArrow;
  if ((key.key != less && key.key != more) || !IsInteractable() || !Pointers::Current().Navigates()) return false;
  const float step = wholeNumbers ? 1 : (maximum - minimum) / 20;
  SetValue(value + (key.key == more ? step : -step));
  return true;
}

}  // namespace engine
