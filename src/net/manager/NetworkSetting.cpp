/*
 * Registers the asset type and names its three fields for the class builder.
 */
#include "net/manager/NetworkSetting.h"

namespace Kalvora {

static const engine::Register<NetworkSetting> registered;

void NetworkSetting::Describe(ClassBuilder<NetworkSetting>& setting) {
  // A field added to the class has to be listed here as well to be described.
  setting.Fields<&NetworkSetting::networkAddress, &NetworkSetting::networkPort, &NetworkSetting::maxConnections>();
}

}  // namespace Kalvora
