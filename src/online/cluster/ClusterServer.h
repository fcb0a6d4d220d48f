// The central server's end of the cluster link: service discovery for maps and their players, starting maps on demand,
// and relaying messages between map servers. Callers that haven't authenticated with the cluster's secret are ignored.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "online/cluster/ClusterAuthentication.h"
#include "online/lobby/LobbyRecords.h"
#include "online/lobby/MMORequestTypes.h"

namespace Kalvora::MMO {

class CentralNetworkManager;

class ClusterServer : public engine::NetworkLink {
 public:
  using ConnectionId = engine::ConnectionId;
  using Peer = CentralServerPeerInfo;
  explicit ClusterServer(CentralNetworkManager& centralNetworkManager);

  engine::TransportOptions transportOptions;  // .onlyFrom: the addresses that can connect at all
  std::function<std::unique_ptr<engine::Transport>(const engine::TransportOptions&)> transportFactory =
      engine::MakeTcpTransport;
  bool Start();  // on the port that the central server's settings name

  // ---- registered servers and players. The extra of a map server is its map's id, that of an instance the
  // instance's.
  const Peer* FindAppServer(CentralServerPeerType peerType, std::string_view extra) const;
  struct OnlineCharacter {
    SocialCharacterData character;
    ConnectionId mapServer = engine::NO_CONNECTION;
  };
  const OnlineCharacter* FindUser(std::string_view userId) const;
  const Peer* MapServerOf(const OnlineCharacter& online) const;
  bool MapContainsUser(std::string_view userId) const { return FindUser(userId) != nullptr; }
  void TellGroupsOf(const IPlayerCharacterData& character);  // sent after it was deleted, and has left party and guild

  // The server that runs a map, or an instance of one. When there is none, a map-spawn server has to start it: the
  // response comes when players can go there. None when that fails, or takes longer than the settings allow. behind:
  // extra data of a map server's request, relayed to the map-spawn server.
  engine::Task<std::optional<Peer>> GetMapServer(RequestSpawnMapMessage map, engine::OwnedReader behind = {});

  // To a map-spawn server. Returns whether it was sent.
  bool RequestSpawnMap(ConnectionId connection, const std::string& sceneName, const std::string& instanceId,
                       const Vector3& instanceWarpPosition, bool instanceWarpOverrideRotation,
                       const Vector3& instanceWarpRotation);
  bool RequestSpawnMap(ConnectionId connection, const RequestSpawnMapMessage& message);
  static std::string GetAppServerRegisterHash(CentralServerPeerType peerType, int64_t time) {
    return MMO::GetAppServerRegisterHash(peerType, time);
  }

 private:
  using RequestHandlerData = engine::RequestHandlerData;
  using MessageHandlerData = engine::MessageHandlerData;
  template <class Record>
  using Result = engine::RequestResult<Record>;

  // Servers register and leave.
  void HandleRequestAppServerRegister(const RequestHandlerData& data, const RequestAppServerRegisterMessage& request,
                                      const Result<ResponseAppServerRegisterMessage>& result);
  UITextKeys RegistrationError(const RequestAppServerRegisterMessage& request);
  void BroadcastAppServers(ConnectionId connection, const Peer& peer);
  void HandleDisconnected(ConnectionId connection, const engine::DisconnectInfo& info);
  void Forget(ConnectionId connection);

  // Requests between servers.
  engine::Task<> HandleRequestAppServerAddress(RequestHandlerData data, RequestAppServerAddressMessage request,
                                               Result<ResponseAppServerAddressMessage> result);
  engine::Task<> HandleRequestSpawnMap(RequestHandlerData data, RequestSpawnMapMessage request,
                                       Result<ResponseSpawnMapMessage> result);
  engine::Task<> StartMap(RequestSpawnMapMessage map, engine::OwnedReader behind, double until);
  std::vector<ConnectionId> MapSpawnServers() const;  // the machine that runs the fewest maps first
  int TimeoutMs() const;

  // Messages between servers.
  void HandleUpdateMapUser(const MessageHandlerData& data, const UpdateUserCharacterMessage& message);
  void HandleUpdateRights(const MessageHandlerData& data, const std::string& userId);
  void PassOn(const MessageHandlerData& data);
  bool RequireMapServer(ConnectionId connection);  // false: it is refused
  std::vector<ConnectionId> MapServersBut(ConnectionId connection) const;

  ClusterAuthentication door_{*this, ClusterAuthentication::CENTRAL};
  CentralNetworkManager& central_;
  std::map<ConnectionId, Peer> appServers_;                      // registered
  std::unordered_map<std::string, OnlineCharacter> characters_;  // by id
  std::set<std::string> starting_;  // maps and instances that a map-spawn server was asked for
};

}  // namespace Kalvora::MMO
