#include "core/LanGameEnableDisableEvents.h"

#include "core/Unbuilt.h"

namespace Kalvora {

static const engine::Register<LanGameEnableDisableEvents> registered;

void LanGameEnableDisableEvents::Describe(ClassBuilder<LanGameEnableDisableEvents>& events) {
  events.Fields<&LanGameEnableDisableEvents::onEnable, &LanGameEnableDisableEvents::onDisable>();
}

void LanGameEnableDisableEvents::OnEnable() { Unbuilt(); }
void LanGameEnableDisableEvents::OnDisable() { Unbuilt(); }

}  // namespace Kalvora
