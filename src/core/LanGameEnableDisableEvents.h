// Lets a scene show or hide things while a LAN game runs.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"

namespace Kalvora {

class LanGameEnableDisableEvents : public Described<LanGameEnableDisableEvents, Component> {
 public:
  static void Describe(ClassBuilder<LanGameEnableDisableEvents>& events);
  Event<> onEnable;
  Event<> onDisable;

  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Kalvora
