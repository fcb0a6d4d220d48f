// The central server's end of the cluster link. It knows which server plays which map and who plays there, has maps
// started that nobody plays, and passes on what map servers tell each other. A caller that hasn't proved that it knows
// the game's secret is not heard.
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

  engine::TransportOptions transportOptions;  // .onlyFrom: who can connect at all
  std::function<std::unique_ptr<engine::Transport>(const engine::TransportOptions&)> transportFactory =
      engine::MakeTcpTransport;
  bool Start();  // on the port that the central server's settings name

  // ---- which servers and players are there. The extra of a map server is its map's id, that of an instance the
  // instance's.
  const Peer* FindAppServer(CentralServerPeerType peerType, std::string_view extra) const;
  struct OnlineCharacter {
    SocialCharacterData character;
    ConnectionId mapServer = engine::NO_CONNECTION;
  };
  const OnlineCharacter* FindUser(std::string_view userId) const;
  const Peer* MapServerOf(const OnlineCharacter& online) const;
  bool MapContainsUser(std::string_view userId) const { return FindUser(userId) != nullptr; }
  void TellGroupsOf(const IPlayerCharacterData& character);  // which has been deleted, and has left party and guild

  // The server that plays a map, or an instance of one. When there is none, a map-spawn server has to start it: the
  // answer comes when players can go there. None when that fails, or lasts longer than the settings allow.
  // behind: what stood behind a map server's request for it goes on to the map-spawn server.
  engine::Task<std::optional<Peer>> GetMapServer(RequestSpawnMapMessage map, engine::OwnedReader behind = {});

  // To a map-spawn server; whether it was sent.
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

  // Servers come and go.
  void HandleRequestAppServerRegister(const RequestHandlerData& data, const RequestAppServerRegisterMessage& request,
                                      const Result<ResponseAppServerRegisterMessage>& result);
  UITextKeys RegistrationError(const RequestAppServerRegisterMessage& request);
  void BroadcastAppServers(ConnectionId connection, const Peer& peer);
  void HandleDisconnected(ConnectionId connection, const engine::DisconnectInfo& info);
  void Forget(ConnectionId connection);

  // Servers ask for each other.
  engine::Task<> HandleRequestAppServerAddress(RequestHandlerData data, RequestAppServerAddressMessage request,
                                               Result<ResponseAppServerAddressMessage> result);
  engine::Task<> HandleRequestSpawnMap(RequestHandlerData data, RequestSpawnMapMessage request,
                                       Result<ResponseSpawnMapMessage> result);
  engine::Task<> StartMap(RequestSpawnMapMessage map, engine::OwnedReader behind, double until);
  std::vector<ConnectionId> MapSpawnServers() const;  // the machine that plays the fewest maps first
  int TimeoutMs() const;

  // Servers tell each other.
  void HandleUpdateMapUser(const MessageHandlerData& data, const UpdateUserCharacterMessage& message);
  void HandleUpdateRights(const MessageHandlerData& data, const std::string& userId);
  void PassOn(const MessageHandlerData& data);
  bool IsMapServer(ConnectionId connection);  // any other caller is refused
  std::vector<ConnectionId> MapServersBut(ConnectionId connection) const;

  ClusterAuthentication door_{*this, ClusterAuthentication::CENTRAL};
  CentralNetworkManager& central_;
  std::map<ConnectionId, Peer> appServers_;                      // registered
  std::unordered_map<std::string, OnlineCharacter> characters_;  // by id
  std::set<std::string> starting_;  // maps and instances that a map-spawn server was asked for
};

}  // namespace Kalvora::MMO
