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
  App::Current().onQuit.Add(this, &NetworkManager::StopHost);  // before the objects that have to be saved are destroyed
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
  slots_.clear();
  // Connections that haven't joined take no player's slot, and some players need none (AdmitPlayer). So there is room
  // for twice as many, more than one address can take.
  constexpr int32_t MIN_SPARE = 64;
  const auto places = SaturateTo<int32_t>(int64_t{maxConnections} + std::max(maxConnections, MIN_SPARE));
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

// ---------------------------------------------------------------- the server's player slots

void NetworkManager::DisconnectWithText(ConnectionId player, std::string_view textKey) {
  server.Disconnect(player, {reinterpret_cast<const uint8_t*>(textKey.data()), textKey.size()},
                    DisconnectReason::ConnectionRejected);
}

bool NetworkManager::AdmitPlayer(ConnectionId newcomer, const SlotTimeout& timeout, bool alsoWhenFull) {
  std::erase_if(slots_, [&](const auto& each) { return !server.IsStaying(each.first); });
  const bool needsSlot = server.FindOutbox(newcomer) && !slots_.contains(newcomer);  // the host's own client doesn't
  if (needsSlot && std::ssize(slots_) >= maxConnections) {
    const auto first = std::ranges::min_element(slots_, {}, [](const auto& each) { return each.second.reservedUntil; });
    const bool isOneFreed = first != slots_.end() && DisconnectIfTimedOut(first->first);
    if (!isOneFreed && !alsoWhenFull) {
      if (fullWarnings_.TakeOne(App::Current().time.realTime))
        LogWarning("Network", Str("all ", maxConnections, " player slots are taken: a player was turned away"));
      DisconnectWithText(newcomer, "UI_LABEL_ALL_PLACES_ARE_TAKEN");
      return false;
    }
  }
  if (needsSlot) slots_[newcomer] = {};
  KeepSlot(newcomer, timeout);
  server.Admit(newcomer);
  return true;
}

void NetworkManager::KeepSlot(ConnectionId player, const SlotTimeout& timeout) {
  if (const auto slot = slots_.find(player); slot != slots_.end())
    slot->second = {App::Current().time.realTime + timeout.seconds, timeout.textKey};
}

bool NetworkManager::DisconnectIfTimedOut(ConnectionId player) {
  const auto slot = slots_.find(player);
  if (slot == slots_.end() || App::Current().time.realTime < slot->second.reservedUntil) return false;
  DisconnectWithText(player, slot->second.textKey);
  slots_.erase(slot);
  return true;
}

void NetworkManager::OnDestroy() { StopNow(); }

}  // namespace engine
