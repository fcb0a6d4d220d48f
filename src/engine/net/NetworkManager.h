// Starts and stops this program's part in a network: as a server, as a client, or as a host, which is both. Several
// live side by side, each with its own messages and requests. On its own it carries messages; WorldNetworkManager adds
// a shared world.
//
//   class LobbyManager : public engine::Described<LobbyManager, engine::NetworkManager> {
//     void RegisterMessages() override { server.OnRequest(LOGIN, this, &LobbyManager::HandleLogin); }
//     void OnClientConnected() override { client.Send(SERVER_CONNECTION, HELLO); }
//
// Starting answers whether it could begin; connected comes later, in a network stage. Stopping tells OnStop..., never
// OnClientDisconnected. Both may be done inside a message's handler. What a host sends itself arrives in the next
// network stage.
#pragma once

#include <limits>
#include <map>

#include "engine/net/NetworkLink.h"
#include "engine/net/RateLimiter.h"
#include "engine/object/Component.h"

namespace engine {

class NetworkManager : public Described<NetworkManager, Component> {
 public:
  static void Describe(ClassBuilder<NetworkManager>& manager);

  // ---- set by the designer, or before a start
  std::string networkAddress = "127.0.0.1";
  int32_t networkPort = 7770;
  int32_t maxConnections = 4;
  bool useWebSocket = false, webSocketSecure = false;
  uint32_t webSocketSslProtocols = TLS_1_2;
  std::string webSocketCertificateFilePath, webSocketCertificatePassword;
  // Used unless players connect by WebSocket. None: UDP.
  std::function<std::unique_ptr<Transport>(const TransportOptions&)> transportFactory;
  TransportOptions transportOptions;

  // ---- the two ends
  NetworkLink server, client;

  virtual bool StartServer();
  virtual bool StartClient(const std::string& address, int32_t port);
  bool StartClient() { return StartClient(networkAddress, networkPort); }
  virtual bool StartHost(bool offline = false);  // offline: nobody else can connect
  void StopServer();
  void StopClient();  // at once, unless it takes leave of its server first (TakesLeave)
  void StopHost();    // its client first; it is still a server then

  bool IsServer() const { return server.IsRunning(); }
  bool IsClient() const { return client.IsRunning(); }
  bool IsClientConnected() const { return client.IsConnected(); }
  bool IsNetworkActive() const { return IsServer() || IsClient(); }

  // Server: disconnects a player, who is shown the game's text of that key.
  void DisconnectWithText(ConnectionId player, std::string_view textKey);

 protected:
  // ---- the server's player slots, maxConnections of them: each player has one from AdmitPlayer until disconnected
  // How long a player's slot is reserved. After that, a full server may disconnect the player for a newcomer, with this
  // text.
  struct SlotTimeout {
    double seconds = std::numeric_limits<double>::infinity();
    std::string_view textKey = {};
  };
  // False: all slots are taken, and the newcomer has been disconnected with a text that says so.
  bool AdmitPlayer(ConnectionId newcomer, const SlotTimeout& timeout, bool alsoWhenFull = false);
  void KeepSlot(ConnectionId player, const SlotTimeout& timeout);  // the timeout begins again
  bool DisconnectIfTimedOut(ConnectionId player);                  // false: the slot is still reserved

  // The client is about to stop. True: it stays connected for a moment, to receive the server's last messages, and
  // then calls StopNow.
  virtual bool TakesLeave() { return false; }
  void StopNow();  // the client, then the server

  // Once, before the first start: fill the tables of messages and requests.
  virtual void RegisterMessages() {}

  virtual void OnStartServer() {}
  virtual void OnStopServer() {}
  virtual void OnStartClient(NetworkLink& /*client*/) {}
  virtual void OnClientStops() {}  // its world still stands: save what must be saved
  virtual void OnStopClient() {}
  virtual void OnStartHost() {}
  virtual void OnStopHost() {}
  virtual void OnPeerConnected(ConnectionId /*connection*/) {}  // server
  virtual void OnPeerDisconnected(ConnectionId /*connection*/, const DisconnectInfo& /*info*/) {}
  virtual void OnClientConnected() {}
  virtual void OnClientDisconnected(const DisconnectInfo& /*info*/) {}  // the client stops right after

  void OnDestroy() override;

 private:
  // What the layer above adds: after the game's own step, and before the connections end.
  virtual void Prepared() {}
  virtual void ServerStarted() {}
  virtual void ServerStops() {}
  virtual void ClientStopped() {}

  std::unique_ptr<Transport> MakeTransport(bool forServer) const;
  void Prepare();
  void EndClient();
  void HandlePeerConnected(ConnectionId connection) { OnPeerConnected(connection); }
  void HandlePeerDisconnected(ConnectionId connection, const DisconnectInfo& info) {
    OnPeerDisconnected(connection, info);
  }
  void HandleClientConnected(ConnectionId) { OnClientConnected(); }
  void HandleClientDisconnected(ConnectionId connection, const DisconnectInfo& info);

  struct Slot {
    double reservedUntil;  // on the real clock
    std::string_view textKey;
  };
  std::map<ConnectionId, Slot> slots_;     // the taken ones, by player
  RateLimiter fullWarnings_{1, 1.0 / 60};  // in the log
  uint32_t clientStarts_ = 0;
  bool prepared_ = false, offline_ = false, stoppingServer_ = false, stoppingClient_ = false;
};

}  // namespace engine
