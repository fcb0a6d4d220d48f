// An app server's end of the cluster link. From OnAppStart to OnAppStop it reconnects by itself, and registers each
// time; onRegistered is the time to send it the server's state. Messages and requests go through it like through any
// link:
//
//   cluster.OnMessage(MMOMessageTypes::Chat, this, &MapNetworkManager::HandleChat);
//   const auto answer = co_await cluster.Ask(SERVER_CONNECTION, MMORequestTypes::RequestAppServerAddress, {...});
//
// A map server may ask for
//   - the address of another map, RequestAppServerAddress {MapServer, mapId}: it is started when it isn't running, and
//     answered when players can go there;
//   - an instance, RequestSpawnMap with an instanceId: answered when it plays; then its address is known,
//     {InstanceMapServer, instanceId}. Its requestId names the characters that are to go there, with a "|" between
//     them: the instance is asked the same, and lets in no others. Behind the record stands the address of the player
//     who wants it.
// A map-spawn server answers RequestSpawnMap itself, at the latest when the map runs: AppServerAddress announces each
// registered map server to all servers.
#pragma once

#include "engine/net/NetworkLink.h"
#include "online/cluster/IAppServer.h"
#include "online/lobby/MMORequestTypes.h"

namespace Kalvora::MMO {

class ClusterClient : public engine::NetworkLink {
 public:
  explicit ClusterClient(IAppServer& appServer);
  std::function<std::unique_ptr<engine::Transport>(const engine::TransportOptions&)> transportFactory =
      engine::MakeTcpTransport;

  void OnAppStart();  // the server is running from now on
  void OnAppStop();
  bool IsRegistered() const { return isRegistered_; }
  // Broadcasts to all other servers. Lost before this one is registered: send it again in onRegistered.
  template <class Record>
  void Tell(const engine::Message<Record>& message, const std::type_identity_t<Record>& record) {
    if (isRegistered_) Send(engine::SERVER_CONNECTION, message, record);
  }
  engine::Event<> onRegistered;  // also after a restart of the central server, which has no state left

 private:
  engine::Task<> KeepConnected();
  engine::Task<> Register();
  void Ignore(const engine::MessageHandlerData&) {}
  void HandleDisconnected(engine::ConnectionId connection, const engine::DisconnectInfo& info);

  IAppServer& appServer_;
  engine::Task<> keeping_;
  bool isRegistered_ = false, isConnecting_ = false;
  int refusals_ = 0;  // since it was registered
};

}  // namespace Kalvora::MMO
