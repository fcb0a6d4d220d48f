// A server of the cluster that runs maps, or starts those that do: its kind and address, and those of the central
// server.
#pragma once

#include "online/lobby/LobbyRecords.h"

namespace Kalvora::MMO {

class IAppServer {
 public:
  virtual ~IAppServer() = default;
  virtual std::string ClusterServerAddress() const = 0;
  virtual int32_t ClusterServerPort() const = 0;
  virtual std::string AppAddress() const = 0;  // the address for players
  virtual int32_t AppPort() const = 0;
  virtual std::string AppExtra() const = 0;  // the map's id, the instance's, or nothing
  virtual CentralServerPeerType PeerType() const = 0;
};

}  // namespace Kalvora::MMO
