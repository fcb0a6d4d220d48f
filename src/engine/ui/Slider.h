// A knob on a line: a number between two ends.
#pragma once

#include "engine/ui/Control.h"

namespace engine {

class Slider : public Described<Slider, Control>, public virtual IDrag, public virtual IKeys {
 public:
  static void Describe(ClassBuilder<Slider>& slider);
  float minimum = 0, maximum = 1;
  float value = 0;
  bool wholeNumbers = false;
  bool upright = false;   // rises from below
  Ref<Rectangle> filled;  // reaches from the beginning to the value
  Ref<Rectangle> knob;
  Event<float> onValueChanged;

  float Value() const { return value; }
  void SetValue(float wanted) { Change(wanted, true); }  // kept between minimum and maximum
  void SetValueSilently(float wanted) { Change(wanted, false); }
  void SetMinimum(float wanted);
  void SetMaximum(float wanted);

  void OnPointerDown(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  bool OnKey(const KeyPressed& key) override;

 protected:
  void Awake() override;

 private:
  void Change(float wanted, bool tell);
  void FollowPointer(Vector2 screenPoint);
  void Show();
};

}  // namespace engine
