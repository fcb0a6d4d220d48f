// Takes what the player drags onto it. A subclass says what it does with that. A drag that a target has taken is
// marked dropped: no other target and not its source does anything more with it.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/PointerEvent.h"

namespace engine {
class Rectangle;
}

namespace Kalvora {

class UIDragHandler;

class UIDropTarget : public Described<UIDropTarget, Component>, public virtual engine::IDrop {
 public:
  static void Describe(ClassBuilder<UIDropTarget>& target);
  Ref<engine::Rectangle> dropRect;  // where it takes things; not set: on all of its own object

  engine::Rectangle* DropRect();
  void OnDrop(const engine::PointerEvent& event) override;

 protected:
  virtual bool Accepts(const UIDragHandler& /*drag*/) { return true; }  // false: its source may do what it likes
  virtual void Take(UIDragHandler& drag) = 0;
  static void PlaySound(std::string_view name);  // of the theme
};

}  // namespace Kalvora
