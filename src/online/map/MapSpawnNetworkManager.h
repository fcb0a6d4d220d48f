// The network manager of a map-spawn server: starts map servers on its machine, those of the maps that are always
// played at launch, and others when the central server asks for them. It watches them, and starts again what died.
#pragma once

#include <deque>

#include "engine/base/Process.h"
#include "engine/net/NetworkManager.h"
#include "online/cluster/ClusterClient.h"

namespace Kalvora {
class BaseMapInfo;
}

namespace Kalvora::MMO {

class MapSpawnNetworkManager : public Described<MapSpawnNetworkManager, engine::NetworkManager>, public IAppServer {
 public:
  static void Describe(ClassBuilder<MapSpawnNetworkManager>& manager);

  // ---- set by the designer, or the server's configuration
  std::string clusterServerAddress = "127.0.0.1";
  int32_t clusterServerPort = 6010;
  std::string machineAddress = "127.0.0.1";  // where players reach the map servers
  std::string exePath = "./Build.exe";       // the program that a map server is
  bool notSpawnInBatchMode = false;          // map servers with a window
  int32_t startPort = 8000;                  // of the first map server; the next ones follow
  std::vector<BaseMapInfo*> spawningMaps;    // always played
  // What every map server is told besides its map. It can be read by everybody on this machine: secrets go by the
  // environment or a file.
  std::vector<std::string> arguments;

  // From now on the central server knows it, and the maps that are always played begin.
  void StartSpawning();
  void StopSpawning();  // ends all that it has started
  ClusterClient cluster{*this};
  size_t ServersCount() const { return servers_.size(); }

  // ---- IAppServer
  std::string ClusterServerAddress() const override { return clusterServerAddress; }
  int32_t ClusterServerPort() const override { return clusterServerPort; }
  std::string AppAddress() const override { return machineAddress; }
  int32_t AppPort() const override { return networkPort; }
  std::string AppExtra() const override { return {}; }
  CentralServerPeerType PeerType() const override { return CentralServerPeerType::MapSpawnServer; }

  void Awake() override;
  void Update() override;
  void OnDestroy() override;

 protected:
  void OnStartClient(engine::NetworkLink& client) override;
  void OnStopClient() override;
  virtual void Clean();

 private:
  struct MapServer {
    RequestSpawnMapMessage asked;
    int32_t port = 0;
    engine::Process process;
    double startedAt = 0;
    double waits = 0;  // seconds before it is started again, when it dies now
  };
  engine::Task<> HandleRequestSpawnMap(engine::RequestHandlerData data, RequestSpawnMapMessage asked,
                                       engine::RequestResult<ResponseSpawnMapMessage> result);
  MapServer* Spawn(const RequestSpawnMapMessage& asked);
  int32_t NextPort();
  void FreePort(int32_t port);

  std::vector<std::unique_ptr<MapServer>> servers_;
  std::deque<int32_t> freePorts;
  int32_t spawningPort = -1, portCounter = -1;  // the last one handed out, and how many were
};

}  // namespace Kalvora::MMO
