// Tells clicks of the three mouse buttons apart. A finger is the left one.
#pragma once

#include "core/Names.h"
#include "engine/object/Event.h"
#include "engine/ui/PointerEvent.h"

namespace Kalvora {

class UIClick : public Described<UIClick, Component>, public virtual engine::IPointerClick {
 public:
  static void Describe(ClassBuilder<UIClick>& click);
  Event<> onLeftClick, onMiddleClick, onRightClick;

  void OnPointerClick(const engine::PointerEvent& event) override;
};

// Tells of the second of two quick clicks or taps. Both are plain clicks as well.
class UIDoubleClick : public Described<UIDoubleClick, Component>, public virtual engine::IPointerClick {
 public:
  static void Describe(ClassBuilder<UIDoubleClick>& click);
  Event<> onDoubleClick;

  void OnPointerClick(const engine::PointerEvent& event) override;
};

}  // namespace Kalvora
