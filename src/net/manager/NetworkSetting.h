// Where games without a server are hosted and found.
#pragma once

#include "core/Names.h"
#include "engine/object/Assets.h"

namespace Kalvora {

class NetworkSetting : public Described<NetworkSetting, Asset> {
 public:
  static void Describe(ClassBuilder<NetworkSetting>& setting);
  std::string networkAddress = "127.0.0.1";
  int32_t networkPort = 7770;
  int32_t maxConnections = 4;
};

}  // namespace Kalvora
