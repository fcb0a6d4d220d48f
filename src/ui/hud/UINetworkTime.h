// How long a message takes to the server and back, and what its clock says: for those who look for a bad line.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/Text.h"

namespace Kalvora {

class UINetworkTime : public Described<UINetworkTime, Component> {
 public:
  static void Describe(ClassBuilder<UINetworkTime>& view);
  Ref<engine::BaseText> textRtt, textServerTimestamp;
  bool hideWhileHosting = false;  // whoever plays alone or is the host has no line to speak of

  void Update() override;
};

}  // namespace Kalvora
