#include "engine/ui/ScrollView.h"

#include <cmath>

#include "engine/object/App.h"
#include "engine/ui/Interface.h"

namespace engine {

static const Register<ScrollView, Scrollbar> registered;

// ---------------------------------------------------------------- bars

void Scrollbar::Describe(ClassBuilder<Scrollbar>& bar) {
  bar.Fields<&Scrollbar::upright, &Scrollbar::knob, &Scrollbar::value, &Scrollbar::seen, &Scrollbar::onValueChanged>()
      .Methods<&Scrollbar::SetValue>();
}

void Scrollbar::SetSilently(float wanted) {
  wanted = Clamp01(wanted);
  if (std::exchange(value, wanted) != wanted) Show();
}
void Scrollbar::SetValue(float wanted) {
  const float before = value;
  SetSilently(wanted);
  if (value != before) onValueChanged.Raise(value);
}
void Scrollbar::SetSeen(float wanted) {
  wanted = Clamp01(wanted);
  if (std::exchange(seen, wanted) != wanted) Show();
}

static constexpr float MIN_KNOB = 0.1f;  // of the track: fingers must find it

void Scrollbar::Show() {
  if (!knob) return;
  const float length = std::max(seen, MIN_KNOB), low = (1 - length) * value;
  knob->SetAnchor(upright ? Anchor{{0, low}, {1, low + length}} : Anchor{{low, 0}, {low + length, 1}}, knob->margins);
}

float Scrollbar::Room() const {
  const Rectangle* track = knob ? knob->Parent() : nullptr;
  if (!track) return 0;
  return (upright ? track->Size().y : track->Size().x) * (1 - std::max(seen, MIN_KNOB));
}

void Scrollbar::OnPointerDown(const PointerEvent& event) {
  Control::OnPointerDown(event);
  if (event.button != 0 || !knob || !IsInteractable()) return;
  if (!knob->Contains(event.position) && Room() > 0) {  // beside the knob: its middle comes here
    const Vector2 at = knob->transform->InverseTransformPoint(event.position).XY();
    const Rect area = knob->Area();
    SetValue(value + (upright ? at.y - area.y - area.height / 2 : at.x - area.x - area.width / 2) / Room());
  }
  grabbedAt_ = event.position;
  grabbedValue_ = value;
}

void Scrollbar::OnDrag(const PointerEvent& event) {
  if (event.button != 0 || Room() <= 0 || !IsInteractable()) return;
  const Vector2 way = event.position - grabbedAt_;
  const Vector3& scale = transform->LossyScale();
  SetValue(grabbedValue_ + (upright ? way.y / scale.y : way.x / scale.x) / Room());
}

// ---------------------------------------------------------------- views

void ScrollView::Describe(ClassBuilder<ScrollView>& view) {
  view.Fields<&ScrollView::content, &ScrollView::horizontal, &ScrollView::vertical, &ScrollView::wheelStep,
              &ScrollView::verticalBar, &ScrollView::horizontalBar, &ScrollView::onValueChanged>()
      .Methods<&ScrollView::SetVerticalPosition>()
      .Needs<Rectangle>();
}

void ScrollView::Awake() {
  if (verticalBar) verticalBar->onValueChanged.Add(this, [this](float value) { SetPosition({Position().x, value}); });
  if (horizontalBar)
    horizontalBar->onValueChanged.Add(this, [this](float value) { SetPosition({value, Position().y}); });
}

Vector2 ScrollView::ViewSize() const {
  const Rectangle* view = content ? content->Parent() : nullptr;
  return view ? view->Size() : Vector2{};
}
Vector2 ScrollView::ContentSize() const { return content ? content->Size() : Vector2{}; }

Vector2 ScrollView::Hidden() const {
  const Vector2 more = ContentSize() - ViewSize();
  return {horizontal ? std::max(0.0f, more.x) : 0, vertical ? std::max(0.0f, more.y) : 0};
}

Vector2 ScrollView::Position() const {
  const Vector2 hidden = Hidden();
  return {hidden.x > 0 ? Clamp01(offset_.x / hidden.x) : 0, hidden.y > 0 ? 1 - Clamp01(offset_.y / hidden.y) : 1};
}

void ScrollView::SetPosition(Vector2 position) {
  const Vector2 hidden = Hidden();
  speed_ = {};
  MoveTo({Clamp01(position.x) * hidden.x, (1 - Clamp01(position.y)) * hidden.y});
}

// The content hangs from the upper left corner of what is seen.
void ScrollView::MoveTo(Vector2 offset) {
  const Vector2 hidden = Hidden();
  offset_ = {std::clamp(offset.x, 0.0f, hidden.x), std::clamp(offset.y, 0.0f, hidden.y)};
  if (content) content->SetAnchoredPosition({-offset_.x, offset_.y});
  Report();
}

void ScrollView::Report() {
  const Vector2 position = Position(), view = ViewSize(), whole = ContentSize();
  if (verticalBar) {
    verticalBar->gameObject->SetActive(Hidden().y > 0.5f);
    verticalBar->SetSeen(whole.y > 0 ? view.y / whole.y : 1);
    verticalBar->SetSilently(position.y);
  }
  if (horizontalBar) {
    horizontalBar->gameObject->SetActive(Hidden().x > 0.5f);
    horizontalBar->SetSeen(whole.x > 0 ? view.x / whole.x : 1);
    horizontalBar->SetSilently(position.x);
  }
  if (std::exchange(reported_, position) != position) onValueChanged.Raise(position);
}

void ScrollView::ScrollTo(const Rectangle& element) {
  if (!content) return;
  const Rect area = element.Area(), whole = content->Area();
  const auto inContent = [&](Vector2 p) {
    return content->transform->InverseTransformPoint(element.transform->TransformPoint(p)).XY();
  };
  const float top = whole.y + whole.height - inContent({area.x, area.y + area.height}).y;
  const float bottom = whole.y + whole.height - inContent({area.x, area.y}).y;
  const float view = ViewSize().y;
  float wanted = offset_.y;
  if (bottom > wanted + view) wanted = bottom - view;
  if (top < wanted) wanted = top;
  if (wanted != offset_.y) MoveTo({offset_.x, wanted});
}

void ScrollView::OnBeginDrag(const PointerEvent&) {
  dragging_ = true;
  speed_ = {};
}
void ScrollView::OnDrag(const PointerEvent& event) {
  const Vector3& scale = transform->LossyScale();
  const Vector2 way{event.movement.x / scale.x, event.movement.y / scale.y};
  dragged_ += way;
  MoveTo({offset_.x - way.x, offset_.y + way.y});
}
void ScrollView::OnEndDrag(const PointerEvent&) { dragging_ = false; }

void ScrollView::OnWheel(const PointerEvent& event) {
  speed_ = {};
  const float across = vertical ? event.wheel.x : event.wheel.x - event.wheel.y;
  MoveTo({offset_.x + across * wheelStep, offset_.y - event.wheel.y * wheelStep});
}

// Glides on after a drag, unless the pointer has rested before it let go; and follows a content that grows or shrinks.
void ScrollView::LateUpdate() {
  constexpr float REMEMBERED = 0.05f;  // seconds of the drag that its speed is taken from
  const float frame = std::max(App::Current().time.unscaledDeltaTime, 1e-4f);
  const Vector2 dragged = std::exchange(dragged_, {});
  if (dragging_ || dragged != Vector2{}) speed_ = Lerp(speed_, dragged / frame, std::min(1.0f, frame / REMEMBERED));
  if (!dragging_ && speed_ != Vector2{}) {
    speed_ *= std::pow(0.05f, frame);  // what is left of it after a second
    if (speed_.SqrMagnitude() < 25 * 25) speed_ = {};
    MoveTo({offset_.x - speed_.x * frame, offset_.y + speed_.y * frame});
  }
  const Vector2 hidden = Hidden();
  const Vector2 fits{std::min(offset_.x, hidden.x), std::min(offset_.y, hidden.y)};
  if (fits != offset_) MoveTo(fits);
  else Report();
}

}  // namespace engine
