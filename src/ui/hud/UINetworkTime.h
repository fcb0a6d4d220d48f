// Network diagnostics: the latency (ping) to the server, and its clock.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/Text.h"

namespace Kalvora {

class UINetworkTime : public Described<UINetworkTime, Component> {
 public:
  static void Describe(ClassBuilder<UINetworkTime>& view);
  Ref<engine::BaseText> textRtt, textServerTimestamp;
  bool hideWhileHosting = false;  // zero in single player and for the host

  void Update() override;
};

}  // namespace Kalvora
