// Shows a part of something larger: a list, a long text. Moved by dragging, by the wheel and by its bars.
#pragma once

#include "engine/ui/Control.h"

namespace engine {

// A knob that is as long, in its track, as what is seen of the whole.
class Scrollbar : public Described<Scrollbar, Control>, public virtual IDrag {
 public:
  static void Describe(ClassBuilder<Scrollbar>& bar);
  bool upright = true;
  Ref<Rectangle> knob;
  float value = 1;  // 0: the bottom, or the left end
  float seen = 1;   // how much of the whole, 0..1
  Event<float> onValueChanged;

  float Value() const { return value; }
  void SetValue(float wanted);
  void SetSeen(float wanted);

  void OnPointerDown(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;

 protected:
  friend class ScrollView;
  void Awake() override { Show(); }
  void SetSilently(float wanted);

 private:
  float Room() const;  // how far the knob's end can go, in the track's units
  void Show();
  float grabbedValue_ = 0;
  Vector2 grabbedAt_;
};

class ScrollView : public Described<ScrollView, Component>,
                   public virtual IBeginDrag,
                   public virtual IDrag,
                   public virtual IEndDrag,
                   public virtual IWheel {
 public:
  static void Describe(ClassBuilder<ScrollView>& view);
  Ref<Rectangle> content;  // below an object with a Mask; what is seen of it is its parent's rectangle
  bool horizontal = false, vertical = true;
  float wheelStep = 60;                       // units a step of the wheel
  Ref<Scrollbar> verticalBar, horizontalBar;  // hidden while everything is seen
  Event<Vector2> onValueChanged;

  // 0: the bottom or the left end is seen, 1: the top or the right end.
  Vector2 Position() const;
  float VerticalPosition() const { return Position().y; }
  void SetPosition(Vector2 position);
  void SetVerticalPosition(float position) { SetPosition({Position().x, position}); }
  Vector2 ViewSize() const;
  Vector2 ContentSize() const;
  void ScrollTo(const Rectangle& element);  // as little as brings it into view

  // Other controls may hand their drags on to these.
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  void OnWheel(const PointerEvent& event) override;

 protected:
  void Awake() override;
  void LateUpdate() override;

 private:
  Vector2 Hidden() const;       // how much more there is than is seen
  void MoveTo(Vector2 offset);  // of the content from where it lies when its upper left corner is seen
  void Report();

  Vector2 offset_, speed_, reported_{0, 1};
  Vector2 dragged_;  // since the last frame
  bool dragging_ = false;
};

}  // namespace engine
