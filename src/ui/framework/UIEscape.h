// What the escape key does on a menu; beside the Modal that gives the menu the keyboard.
//
//   { "Modal": {}, "UIEscape": { "onEscape": "#Home.Back" } }
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/ui/PointerEvent.h"

namespace Kalvora {

class UIEscape : public Described<UIEscape, Component>, public virtual engine::IKeys {
 public:
  static void Describe(ClassBuilder<UIEscape>& escape);
  Event<> onEscape;

  bool OnKey(const engine::KeyPressed& key) override;
};

}  // namespace Kalvora
