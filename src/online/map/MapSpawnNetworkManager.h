// The network manager of a map-spawn server: starts map servers on its machine: those of `spawningMaps` at launch, and
// others on request of the central server. It monitors them, and restarts those that crash.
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
  std::string machineAddress = "127.0.0.1";  // the map servers' address for players
  std::string exePath = "./Build.exe";       // the executable of map servers
  bool notSpawnInBatchMode = false;          // map servers with a window
  int32_t startPort = 8000;                  // of the first map server; the next ones follow
  std::vector<BaseMapInfo*> spawningMaps;    // always played
  // The limit of instances that run at the same time on this machine, so that the shared maps keep the processor time
  // that they need.
  int32_t mostInstances = 0;           // 0: four for each core
  int32_t mostInstancesOfAddress = 8;  // requested from one address; and never more than are still free
  bool isOverrideExePath = false;      // in the editor another program
  std::string overrideExePath = "./Build.exe";
  bool editorNotSpawnInBatchMode = false;  // the same as above, in the editor
  const std::string& ExePath() const;
  bool NotSpawnInBatchMode() const;
  // Extra command-line arguments for every map server. All users of this machine can read them: pass secrets by a file
  // or the environment, which they share with this program.
  std::vector<std::string> arguments;
  std::vector<std::string> settings;  // this server's own command line, passed on to its maps

  // Registers at the central server, and starts the maps that always run.
  void StartSpawning();
  void StopSpawning();  // stops all that it has started, with everything saved
  void FreePort(int32_t port) { freePorts.push_back(port); }
  engine::Task<bool> EndMaps();  // the same, and returns whether they could save everything
  ClusterClient cluster{*this};

  // ---- IAppServer
  std::string ClusterServerAddress() const override { return clusterServerAddress; }
  int32_t ClusterServerPort() const override { return clusterServerPort; }
  std::string AppAddress() const override { return machineAddress; }
  int32_t AppPort() const override { return networkPort; }
  std::string AppExtra() const override { return {}; }
  CentralServerPeerType PeerType() const override { return CentralServerPeerType::MapSpawnServer; }

  void Update() override;
  void OnDestroy() override;

 protected:
  virtual void Clean();  // stops all that it has started

 private:
  struct MapServer {
    RequestSpawnMapMessage map;
    std::string wantedFrom;  // an address
    std::optional<engine::Process> process;
    int32_t port = 0;
    std::vector<int32_t> triedPorts;  // of an instance: where it couldn't start
    bool isKnown = false;             // to the central server
    double startAgainAt = 0;
    int failures = 0;  // in a row
    bool IsRunning() const { return process && process->IsRunning(); }
  };
  engine::Task<> HandleRequestSpawnMap(engine::RequestHandlerData data, RequestSpawnMapMessage asked,
                                       engine::RequestResult<ResponseSpawnMapMessage> result);
  void HandleAppServerAddress(const engine::MessageHandlerData& data, const CentralServerPeerInfo& peer);
  MapServer* Find(const std::string& mapId, const std::string& instanceId);
  bool HasRoomFor(const RequestSpawnMapMessage& map, const std::string& address) const;
  void Spawn(const RequestSpawnMapMessage& map, const std::string& address = {});
  void Launch(MapServer& server);
  void StartAgain(MapServer& server);
  std::vector<std::string> ArgumentsFor(const MapServer& server) const;
  int32_t NextPort();

  std::vector<MapServer> servers_;
  std::deque<int32_t> freePorts;
  int32_t spawningPort = -1, portCounter = -1;  // the last one handed out, and how many were
};

}  // namespace Kalvora::MMO
