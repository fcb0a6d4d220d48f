#pragma once

#include "ui/hud/social/UIMailList.h"

namespace Kalvora {

// How many people would like to be friends, or to join the guild if the player may take them in.
class UIRequestNotification : public Described<UIRequestNotification, UIMailNotification> {
 public:
  static void Describe(ClassBuilder<UIRequestNotification>& badge);
  bool ofGuild = false;
  void Awake() override;
  void Refresh() override;
};

}  // namespace Kalvora
