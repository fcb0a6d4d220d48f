// Marks what takes fingers in place of keys and mouse, so that it can be found and removed where those are used.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

struct IMobileInputArea {
  virtual ~IMobileInputArea() = default;
};

// For areas made of other parts.
class MobileSwipeAndPinchArea : public Described<MobileSwipeAndPinchArea, Component>,
                                public virtual IMobileInputArea {};

class MobileInputComponent : public Described<MobileInputComponent, Component> {
 public:
  // Where a finger is, by its place among those on the screen; without a touch screen, where the mouse is.
  static Vector2 GetPointerPosition(int32_t id);
};

}  // namespace Kalvora
