// An app server's end of the cluster link. From OnAppStart to OnAppStop it stays connected by itself, and registers
// each time; what the central server must know from then on is told to it in onRegistered. Messages and requests go
// through it like through any link:
//
//   cluster.OnMessage(MMOMessageTypes::Chat, this, &MapNetworkManager::HandleChat);
//   const auto answer = co_await cluster.Ask(SERVER_CONNECTION, MMORequestTypes::RequestAppServerAddress, {...});
#pragma once

#include "engine/net/NetworkLink.h"
#include "online/cluster/IAppServer.h"
#include "online/lobby/MMORequestTypes.h"

namespace Kalvora::MMO {

class ClusterClient : public engine::NetworkLink {
 public:
  explicit ClusterClient(IAppServer& appServer);
  void OnAppStart();  // the server plays from now on
  void OnAppStop();
  bool IsRegistered() const { return isRegistered_; }
  engine::Event<> onRegistered;  // also after the central server was away: it has forgotten everything

 private:
  void Connect();
  void Register();
  engine::Task<> KeepConnected();

  IAppServer& appServer_;
  bool isRegistered_ = false;
  engine::Task<> keeping_;
};

}  // namespace Kalvora::MMO
