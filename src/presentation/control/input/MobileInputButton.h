// What fingers press on the screen: buttons that hold a named action of InputManager, and switches that keep it held,
// or an axis turned, until they are touched again.
#pragma once

#include "engine/object/Event.h"
#include "engine/ui/PointerEvent.h"
#include "presentation/control/input/IMobileInputArea.h"

namespace Kalvora {

class MobileInputConfig;

// A touch control whose transparency shows its state, multiplied by the player's setting in the layout editor.
class BaseMobileInputControl : public Described<BaseMobileInputControl, Component>,
                               public virtual IMobileInputArea,
                               public virtual engine::IPointerDown,
                               public virtual engine::IPointerUp {
 public:
  void OnLoadAlpha(float alpha) {  // shows when it does something else next
    alphaMultiplier_ = alpha;
    if (Alpha() == 0) ShowAlpha();  // but what is hidden stays so
  }

 protected:
  void Start() override;
  virtual float Alpha() const = 0;  // for what it is doing
  void ShowAlpha() const;

  // Two thumbs may hold the same button by two controls: it is up when both have let go.
  static void Hold(const std::string& buttonName);
  static void LetGoOf(const std::string& buttonName);

  float alphaMultiplier_ = 1;
};

class MobileInputButton : public Described<MobileInputButton, BaseMobileInputControl> {
 public:
  static void Describe(ClassBuilder<MobileInputButton>& button);
  std::string keyName;
  float alphaWhileIdling = 1, alphaWhilePressing = 0.75f;
  Event<> onPointerDown, onPointerUp;

  void OnPointerDown(const engine::PointerEvent& event) override;
  void OnPointerUp(const engine::PointerEvent& event) override;

 protected:
  void OnDisable() override;
  float Alpha() const override { return buttonAlreadyDown_ ? alphaWhilePressing : alphaWhileIdling; }

 private:
  void Release();
  bool buttonAlreadyDown_ = false;
};

// Turns on and off at each touch. Hidden it stays as it is; destroyed it lets go.
class BaseMobileInputToggle : public Described<BaseMobileInputToggle, BaseMobileInputControl> {
 public:
  static void Describe(ClassBuilder<BaseMobileInputToggle>& toggle);
  float alphaWhileOff = 0.75f, alphaWhileOn = 1;
  bool isOn = false;  // nothing is pressed for one that begins so
  Event<bool> onToggle;

  bool IsOn() const { return isOn; }
  void SetIsOn(bool value);
  float GetAlphaByCurrentState() const { return isOn ? alphaWhileOn : alphaWhileOff; }

  void OnPointerDown(const engine::PointerEvent& event) override;
  void OnPointerUp(const engine::PointerEvent&) override {}

 protected:
  void Start() override;
  void OnDestroy() override;
  virtual void OnToggle(bool on) = 0;
  float Alpha() const override { return GetAlphaByCurrentState(); }

 private:
  bool dirtyIsOn_ = false;
};

class MobileInputToggle : public Described<MobileInputToggle, BaseMobileInputToggle> {
 public:
  static void Describe(ClassBuilder<MobileInputToggle>& toggle);
  std::string keyName;

 protected:
  void OnToggle(bool on) override;
};

class MobileInputToggleAxis : public Described<MobileInputToggleAxis, BaseMobileInputToggle> {
 public:
  static void Describe(ClassBuilder<MobileInputToggleAxis>& toggle);
  std::string axisName;
  float axisValueWhenOff = 0, axisValueWhileOn = 0;

 protected:
  void Update() override;
  void OnToggle(bool on) override;
};

}  // namespace Kalvora
