// Shows a note while the mouse points at its object: what a button without words does. Fingers press at once, so they
// don't see it.
#pragma once

#include "core/Names.h"
#include "engine/object/GameObject.h"
#include "engine/ui/PointerEvent.h"

namespace Kalvora {

class UIHint : public Described<UIHint, Component>,
               public virtual engine::IPointerEnter,
               public virtual engine::IPointerLeave {
 public:
  static void Describe(ClassBuilder<UIHint>& hint);
  Ref<GameObject> note;

  void OnPointerEnter(const engine::PointerEvent& event) override;
  void OnPointerLeave(const engine::PointerEvent& event) override;
  void OnDisable() override;
};

}  // namespace Kalvora
