// What the player works with: buttons, switches, sliders, text fields. Shows by its picture whether the pointer is on it, it is
// pressed, or it can't be used now.
#pragma once

#include <string>
#include <vector>

#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"

namespace engine {

class Control : public Described<Control, Component>,
                public virtual IPointerEnter,
                public virtual IPointerLeave,
                public virtual IPointerDown,
                public virtual IPointerUp,
                public virtual ISelection {
 public:
  static void Describe(ClassBuilder<Control>& control);

  bool interactable = true;
  Ref<Image> face;  // the picture that shows how it is; not set: its own object's
  // Instead of the picture's own; where there is none, its colour changes a little.
  Sprite* hoverSprite = nullptr;
  Sprite* pressedSprite = nullptr;
  Sprite* disabledSprite = nullptr;
  std::string sound = "click";  // of the theme, when it is used

  bool IsInteractable() const { return interactable && IsActiveAndEnabled(); }
  void SetInteractable(bool value);
  bool IsSelected() const;
  void Select();

  static const std::vector<Control*>& All();  // that are shown

  void OnPointerEnter(const PointerEvent& event) override;
  void OnPointerLeave(const PointerEvent& event) override;
  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnSelect() override { ShowState(); }
  void OnDeselect() override { ShowState(); }

 protected:
  void OnEnable() override;
  void OnDisable() override;
  void ShowState();
  virtual bool IsLit() const;  // looks as if the pointer were on it
  void PlaySound() const;
  bool IsHovered() const { return hovered_; }
  bool IsPressed() const { return pressed_; }

 private:
  bool hovered_ = false, pressed_ = false;
};

class Button : public Described<Button, Control>, public virtual IPointerClick, public virtual IKeys {
 public:
  static void Describe(ClassBuilder<Button>& button);
  Event<> onClick;

  void Click();
  void OnPointerClick(const PointerEvent& event) override;
  bool OnKey(const KeyPressed& key) override;
};

class ToggleGroup;

class Toggle : public Described<Toggle, Control>, public virtual IPointerClick, public virtual IKeys {
 public:
  static void Describe(ClassBuilder<Toggle>& toggle);
  bool isOn = false;
  Ref<GameObject> mark;       // shown while it is on
  Ref<ToggleGroup> group;
  Event<bool> onValueChanged;

  bool IsOn() const { return isOn; }
  void SetOn(bool on);
  void SetOnSilently(bool on);

  void OnPointerClick(const PointerEvent& event) override;
  bool OnKey(const KeyPressed& key) override;

 protected:
  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class ToggleGroup;
  void Change(bool on, bool tell);
  void Click();
};

// Toggles of which one is on. Those going off report before the one going on.
class ToggleGroup : public Described<ToggleGroup, Component> {
 public:
  static void Describe(ClassBuilder<ToggleGroup>& group);
  bool mayAllBeOff = false;  // a click on the one that is on turns it off

  Toggle* ToggleOn() const;
  const std::vector<Toggle*>& Toggles() const { return toggles_; }
  void SetAllOff();

 private:
  friend class Toggle;
  std::vector<Toggle*> toggles_;  // that are shown
};

class Slider : public Described<Slider, Control>, public virtual IDrag, public virtual IKeys {
 public:
  static void Describe(ClassBuilder<Slider>& slider);
  float minimum = 0, maximum = 1;
  float value = 0;
  bool wholeNumbers = false;
  bool upright = false;        // rises from below
  Ref<Rectangle> filled;       // reaches from the beginning to the value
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
