// On a slot of the hotkey bar: takes things and skills. What comes from another slot changes places with what was here.
#pragma once

#include "ui/framework/UIDropTarget.h"

namespace Kalvora {

class UICharacterHotkey;

class UICharacterHotkeyDropHandler : public Described<UICharacterHotkeyDropHandler, UIDropTarget> {
 public:
  static void Describe(ClassBuilder<UICharacterHotkeyDropHandler>& target);
  Ref<UICharacterHotkey> uiCharacterHotkey;  // the slot; not set: the one on its own object

  void Start() override;

 protected:
  bool Accepts(const UIDragHandler& drag) override;
  void Take(UIDragHandler& drag) override;
};

}  // namespace Kalvora
