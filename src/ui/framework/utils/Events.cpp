/*
 * Names the events, delays and methods of the event components, so that a layout can fill and call
 * them. The events themselves are raised by the inline methods in the header.
 */
#include "ui/framework/utils/Events.h"

namespace Kalvora {

static const engine::Register<OnEnableEvent, OnDisableEvent, OnToggleEvent, RepeatingEvent> registered;

void OnEnableEvent::Describe(ClassBuilder<OnEnableEvent>& component) { component.Fields<&OnEnableEvent::onEnable>(); }
void OnDisableEvent::Describe(ClassBuilder<OnDisableEvent>& component) {
  component.Fields<&OnDisableEvent::onDisable>();
}
void OnToggleEvent::Describe(ClassBuilder<OnToggleEvent>& component) {
  // OnToggle is listed because a toggle's onValueChanged calls it by name.
  component.Fields<&OnToggleEvent::onToggleOn, &OnToggleEvent::onToggleOff>().Methods<&OnToggleEvent::OnToggle>();
}
void RepeatingEvent::Describe(ClassBuilder<RepeatingEvent>& component) {
  component.Fields<&RepeatingEvent::firstDelay, &RepeatingEvent::repeatDelay, &RepeatingEvent::repeating>()
      .Methods<&RepeatingEvent::Repeating>();
}

}  // namespace Kalvora
