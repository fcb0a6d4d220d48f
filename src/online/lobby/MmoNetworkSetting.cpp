#include "online/lobby/MmoNetworkSetting.h"

namespace Kalvora::MMO {

static const engine::Register<MmoNetworkSetting> registered;

void MmoNetworkSetting::Describe(ClassBuilder<MmoNetworkSetting>& setting) {
  setting.Fields<&MmoNetworkSetting::title, &MmoNetworkSetting::networkAddress, &MmoNetworkSetting::networkPort>();
}

}  // namespace Kalvora::MMO
