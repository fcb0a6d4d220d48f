// On a part of a window behind which something stands to be looked at: dragging turns it.
#pragma once

#include "engine/ui/PointerEvent.h"

namespace Kalvora {

class TurnsFigure : public engine::Described<TurnsFigure, engine::Component>, public virtual engine::IDrag {
 public:
  static void Describe(engine::ClassBuilder<TurnsFigure>& component);
  engine::Ref<engine::GameObject> figure;

  void OnDrag(const engine::PointerEvent& event) override;
};

}  // namespace Kalvora
