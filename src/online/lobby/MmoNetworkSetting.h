// One game that can be played online: a line of the player's server list.
#pragma once

#include "core/Names.h"
#include "engine/object/Assets.h"

namespace Kalvora::MMO {

class MmoNetworkSetting : public Described<MmoNetworkSetting, Asset> {
 public:
  static void Describe(ClassBuilder<MmoNetworkSetting>& setting);
  std::string title = "Local Server";
  std::string networkAddress = "127.0.0.1";
  int32_t networkPort = 6000;
};
using MmoNetworkSettingEvent = Event<MmoNetworkSetting*>;

}  // namespace Kalvora::MMO
