// Raise an event when something simple happens, so that a file can say what follows.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"

namespace Kalvora {

// Turns simple moments into events that a layout can answer: being enabled or disabled, a toggle's
// switch, or time going by. OnEnable and OnDisable raise theirs directly, and OnToggle is called
// from outside with the new state. RepeatingEvent sets up its repetition in OnEnable, and each
// round goes through Repeating.
class OnEnableEvent : public Described<OnEnableEvent, Component> {
 public:
  static void Describe(ClassBuilder<OnEnableEvent>& component);
  Event<> onEnable;
  void OnEnable() override { onEnable.Raise(); }
};

class OnDisableEvent : public Described<OnDisableEvent, Component> {
 public:
  static void Describe(ClassBuilder<OnDisableEvent>& component);
  Event<> onDisable;
  void OnDisable() override { onDisable.Raise(); }
};

// For a toggle: "onValueChanged": "#It.OnToggle".
class OnToggleEvent : public Described<OnToggleEvent, Component> {
 public:
  static void Describe(ClassBuilder<OnToggleEvent>& component);
  Event<> onToggleOn, onToggleOff;
  // One call raises one of the two, never both.
  void OnToggle(bool isOn) { (isOn ? onToggleOn : onToggleOff).Raise(); }
};

class RepeatingEvent : public Described<RepeatingEvent, Component> {
 public:
  static void Describe(ClassBuilder<RepeatingEvent>& component);
  float firstDelay = 0, repeatDelay = 0;  // seconds
  Event<> repeating;
  void Repeating() { repeating.Raise(); }
  void OnEnable() override {
    Repeat(firstDelay, repeatDelay, [this] { Repeating(); });
  }
};

}  // namespace Kalvora
