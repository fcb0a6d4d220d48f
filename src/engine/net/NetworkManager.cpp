#include "engine/net/NetworkManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/App.h"

namespace engine {

static const Register<NetworkManager> registered;

void NetworkManager::Describe(ClassBuilder<NetworkManager>& manager) {
  manager
      .Fields<&NetworkManager::networkAddress, &NetworkManager::networkPort, &NetworkManager::maxConnections,
              &NetworkManager::useWebSocket, &NetworkManager::webSocketSecure, &NetworkManager::webSocketSslProtocols,
              &NetworkManager::webSocketCertificateFilePath, &NetworkManager::webSocketCertificatePassword>();
}

void NetworkManager::Prepare() {
  if (prepared_) return;
  prepared_ = true;
  App::Current().onQuit.Add(this, &NetworkManager::StopHost);  // while all that is to be saved still stands
  server.onConnected.Add(this, &NetworkManager::HandlePeerConnected);
  server.onDisconnected.Add(this, &NetworkManager::HandlePeerDisconnected);
  client.onConnected.Add(this, &NetworkManager::HandleClientConnected);
  Prepared();
  client.onDisconnected.Add(this, &NetworkManager::HandleClientDisconnected);
  RegisterMessages();
}

std::unique_ptr<Transport> NetworkManager::MakeTransport(bool forServer) const {
  TransportOptions options = transportOptions;
  if (!useWebSocket && transportFactory) return transportFactory(options);
  options.ownThread |= forServer;
  if (forServer && options.connectionsPerAddress == 0) options.connectionsPerAddress = 16 + maxConnections / 4;
  if (!useWebSocket) return MakeUdpTransport(options);
  if (!webSocketSecure) return MakeWebSocketTransport(options);
  options.tls.protocols = webSocketSslProtocols;
  options.tls.certificateFile = webSocketCertificateFilePath;
  options.tls.password = webSocketCertificatePassword;
  return MakeSecureWebSocketTransport(options);
}

bool NetworkManager::StartServer() {
  Prepare();
  StopServer();
  places_.clear();
  // Connections that haven't entered take no player's place, and some players need none (LetIn). So there is room for
  // as many again, more than one address can take.
  constexpr int32_t FEWEST = 64;
  const auto places = SaturateTo<int32_t>(int64_t{maxConnections} + std::max(maxConnections, FEWEST));
  if (!server.StartServer(offline_ ? nullptr : MakeTransport(true), networkPort, places)) return false;
  OnStartServer();
  ServerStarted();
  return true;
}

bool NetworkManager::StartClient(const std::string& address, int32_t port) {
  Prepare();
  EndClient();
  networkAddress = address;
  networkPort = port;
  ++clientStarts_;
  if (!client.StartClient(MakeTransport(false), address, port)) return false;
  OnStartClient(client);
  return true;
}

bool NetworkManager::StartHost(bool offline) {
  StopNow();
  offline_ = offline;
  const bool started = StartServer();
  offline_ = false;
  if (!started) return false;
  ++clientStarts_;
  client.StartClient(server);
  OnStartClient(client);
  OnStartHost();
  return true;
}

void NetworkManager::StopServer() {
  if (!IsServer() || stoppingServer_) return;
  stoppingServer_ = true;  // what ends now may ask for the same
  OnStopServer();
  ServerStops();
  server.Stop();
  stoppingServer_ = false;
}

void NetworkManager::StopClient() {
  if (IsClient() && !stoppingClient_ && !TakesLeave()) EndClient();
}
void NetworkManager::EndClient() {
  if (!IsClient() || stoppingClient_) return;
  stoppingClient_ = true;
  OnClientStops();
  stoppingClient_ = false;
  client.Stop();
  ClientStopped();
  OnStopClient();
}

void NetworkManager::StopHost() {
  if (IsServer()) StopNow();
  else StopClient();
}
void NetworkManager::StopNow() {
  const bool wasHost = IsServer() && IsClient();
  EndClient();
  StopServer();
  if (wasHost) OnStopHost();
}

void NetworkManager::HandleClientDisconnected(ConnectionId, const DisconnectInfo& info) {
  const uint32_t starts = clientStarts_;
  OnClientDisconnected(info);
  if (starts == clientStarts_) EndClient();  // unless it is on its way to another server already
}

// ---------------------------------------------------------------- the server's places

void NetworkManager::SendAway(ConnectionId player, std::string_view textKey) {
  server.Disconnect(player, {reinterpret_cast<const uint8_t*>(textKey.data()), textKey.size()},
                    DisconnectReason::ConnectionRejected);
}

bool NetworkManager::LetIn(ConnectionId newcomer, const Patience& patience, bool alsoWhenFull) {
  std::erase_if(places_, [&](const auto& each) { return !server.IsStaying(each.first); });
  const bool needsPlace = server.FindOutbox(newcomer) && !places_.contains(newcomer);  // the host's own client doesn't
  if (needsPlace && std::ssize(places_) >= maxConnections) {
    const auto first = std::ranges::min_element(places_, {}, [](const auto& each) { return each.second.keptUntil; });
    const bool isOneFreed = first != places_.end() && SendAwayIfLate(first->first);
    if (!isOneFreed && !alsoWhenFull) {
      if (saysItIsFull_.TakeOne(App::Current().time.realTime))
        LogWarning("Network",
                   Str("all ", maxConnections, " places are taken: somebody who wanted to play can't come in"));
      SendAway(newcomer, "UI_LABEL_ALL_PLACES_ARE_TAKEN");
      return false;
    }
  }
  if (needsPlace) places_[newcomer] = {};
  KeepPlace(newcomer, patience);
  server.Admit(newcomer);
  return true;
}

void NetworkManager::KeepPlace(ConnectionId player, const Patience& patience) {
  if (const auto place = places_.find(player); place != places_.end())
    place->second = {App::Current().time.realTime + patience.seconds, patience.textKey};
}

bool NetworkManager::SendAwayIfLate(ConnectionId player) {
  const auto place = places_.find(player);
  if (place == places_.end() || App::Current().time.realTime < place->second.keptUntil) return false;
  SendAway(player, place->second.textKey);
  places_.erase(place);
  return true;
}

void NetworkManager::OnDestroy() { StopNow(); }

}  // namespace engine
