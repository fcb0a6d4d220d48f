// What the player works with: buttons, switches, sliders, text fields. Shows by its picture whether the pointer is on
// it, it is pressed, or it can't be used now.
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
  Control();
  ~Control() override;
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
  static bool Confirms(const KeyPressed& key);  // return or space, while keys work on controls
  bool IsPressed() const { return pressed_; }

 private:
  bool hovered_ = false, pressed_ = false;
};

}  // namespace engine
