// What a widget, or anything in the world that can be clicked, may be told of mouse and fingers. A component implements
// the interfaces it cares for:
//
//   class Slot : public Described<Slot, Component>, public virtual IPointerClick {
//     void OnPointerClick(const PointerEvent& event) override { ... }
//
// An event goes to the front-most object under the pointer or, where that has no ear for it, to the nearest one above
// it that has. What happens to a press, in order:
//
//   enter -> down -> begin drag -> drag ... -> up -> click -> drop (told to the object under the pointer) -> end drag -> leave
//
// Drags and the release go to the object that took the press, wherever the pointer is by then. When another object than
// the pressed one takes the drag, as a list does that is scrolled by its buttons, the pressed one gets its up at once
// and no click.
#pragma once

#include "engine/input/InputEvents.h"
#include "engine/object/GameObject.h"

namespace engine {

struct PointerEvent {
  static constexpr int32_t LEFT = -1, RIGHT = -2, MIDDLE = -3;
  int32_t pointer = LEFT;  // a mouse button's, or the number of a finger
  int32_t button = 0;      // 0 left and fingers, 1 right, 2 middle
  Vector2 position;        // pixels from the lower left corner of the window
  Vector2 movement;        // since the event before; of a drag's begin: since the press
  Vector2 pressPosition;
  int32_t clicks = 0;  // 2: a double click
  Vector2 wheel;
  Ref<GameObject> over;     // the front-most object under the pointer
  Ref<GameObject> pressed;  // the one that took the press
  Ref<GameObject> dragged;  // the one that is being dragged
  bool canceled = false;    // the press was cancelled, not released: the window lost the focus, for example
};

struct IPointerEnter {
  virtual ~IPointerEnter() = default;
  virtual void OnPointerEnter(const PointerEvent& event) = 0;  // it, or something below it, is under the pointer now
};
struct IPointerLeave {
  virtual ~IPointerLeave() = default;
  virtual void OnPointerLeave(const PointerEvent& event) = 0;
};
struct IPointerDown {
  virtual ~IPointerDown() = default;
  virtual void OnPointerDown(const PointerEvent& event) = 0;
};
struct IPointerUp {
  virtual ~IPointerUp() = default;
  virtual void OnPointerUp(const PointerEvent& event) = 0;
};
struct IPointerClick {
  virtual ~IPointerClick() = default;
  virtual void OnPointerClick(const PointerEvent& event) = 0;
};
struct IBeginDrag {
  virtual ~IBeginDrag() = default;
  virtual void OnBeginDrag(const PointerEvent& event) = 0;
};
struct IDrag {  // an object that wants to be dragged must have this one
  virtual ~IDrag() = default;
  virtual void OnDrag(const PointerEvent& event) = 0;
};
struct IEndDrag {
  virtual ~IEndDrag() = default;
  virtual void OnEndDrag(const PointerEvent& event) = 0;
};
struct IDrop {
  virtual ~IDrop() = default;
  virtual void OnDrop(const PointerEvent& event) = 0;  // event.dragged was let go over it
};
struct IWheel {
  virtual ~IWheel() = default;
  virtual void OnWheel(const PointerEvent& event) = 0;
};

// ---- for the object that is selected: the one that keys work on
struct ISelection {
  virtual ~ISelection() = default;
  virtual void OnSelect() = 0;
  virtual void OnDeselect() = 0;
};
struct IKeys {
  virtual ~IKeys() = default;
  virtual bool OnKey(const KeyPressed& key) = 0;  // false: it doesn't mean anything here
  virtual void OnTextTyped(const std::string& /*text*/) {}
  virtual void OnTextComposed(const TextComposed& /*composed*/) {}
};

}  // namespace engine
