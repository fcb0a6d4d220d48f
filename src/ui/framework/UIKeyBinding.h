// Shows which key does something and lets the player choose another: click it, then press the key or, still on it, a
// mouse button. Escape or a click elsewhere leaves everything as it was.
//
//   { "template": "ui/settings/Key", "keyName": "Jump" }
#pragma once

#include "core/Names.h"
#include "engine/ui/Button.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

class UIKeyBinding : public Described<UIKeyBinding, engine::Control>,
                     public virtual engine::IPointerClick,
                     public virtual engine::IKeys {
 public:
  static void Describe(ClassBuilder<UIKeyBinding>& binding);
  std::string keyName;  // as InputManager is asked for it
  int32_t index = 0;    // of the key, where the name has several
  Ref<TextWrapper> uiTextTitle, uiTextKey;
  Color disputedColor{1, 0.4f, 0.3f, 1};  // of a key that does something else as well
  Ref<engine::Button> button;             // the key presses it, as long as this is shown

  // The keyboard is the player's answer to one of these, in this frame too: nothing else may read it.
  static bool TakesKeys();

  void OnPointerClick(const engine::PointerEvent& event) override;
  bool OnKey(const engine::KeyPressed& key) override;
  void OnDeselect() override;

 protected:
  void Awake() override;
  void Update() override;
  void OnDisable() override;
  bool IsLit() const override { return waiting_ || Control::IsLit(); }

 private:
  void PressButton();
  void SetWaiting(bool waiting);
  void Bind(engine::KeyCode key);
  bool IsDisputed() const;
  bool waiting_ = false;  // for the new key
  int64_t answeredInFrame_ = -1;
  Color keyColor_;
};

// The page they stand on.
class UIKeyBindings : public Described<UIKeyBindings, Component> {
 public:
  static void Describe(ClassBuilder<UIKeyBindings>& page);
  void OnClickDefaults();
};

}  // namespace Kalvora
