#include "online/lobby/CentralNetworkManager.h"

#include <algorithm>

#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "engine/base/Process.h"
#include "engine/net/Outbox.h"
#include "engine/net/transports/SecureTcp.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"
#include "online/cluster/ClusterServer.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/lobby/LobbySession.h"

namespace Kalvora::MMO {

using engine::AckCode;

static const engine::Register<CentralNetworkManager> registered;

void CentralNetworkManager::Describe(ClassBuilder<CentralNetworkManager>& manager) {
  using Self = CentralNetworkManager;
  manager.Fields<&Self::clusterServerPort, &Self::mapSpawnMillisecondsTimeout, &Self::disableDefaultLogin,
                 &Self::minUsernameLength, &Self::maxUsernameLength, &Self::minPasswordLength,
                 &Self::minCharacterNameLength, &Self::maxCharacterNameLength, &Self::requireEmail,
                 &Self::requireEmailVerification>();
}

CentralNetworkManager::CentralNetworkManager() : cluster_(std::make_unique<ClusterServer>(*this)) {
  networkPort = 6000;
  maxConnections = 1000;
  transportFactory = [this](const engine::TransportOptions& options) {
    return engine::MakeSecureTcpTransport(
        options, [this](const std::string& key, bool isCertified) { return IsKnown(key, isCertified); });
  };
  // Longer than any message of the lobby: the most that is buffered for each connection.
  transportOptions.maxMessageBytes = 512 << 10;
}
CentralNetworkManager::~CentralNetworkManager() = default;

// ---------------------------------------------------------------- messages and requests

void CentralNetworkManager::RegisterMessages() {
  using Types = MMORequestTypes;
  using Self = CentralNetworkManager;
  NetworkManager::RegisterMessages();
  server.door = engine::NetworkLink::Door::Lobby;
  server.limitsClients = true;
  Answer(Types::RequestUserLogin, &Self::HandleRequestUserLogin);
  Answer(Types::RequestUserRegister, &Self::HandleRequestUserRegister);
  Answer(Types::RequestRegisterRules, &Self::HandleRequestRegisterRules);
  Answer(Types::RequestPacketVersion, &Self::HandleRequestPacketVersion);
  Answer(Types::RequestUserLogout, &Self::HandleRequestUserLogout);
  Answer(Types::RequestCharacters, &Self::HandleRequestCharacters);
  Answer(Types::RequestCreateCharacter, &Self::HandleRequestCreateCharacter);
  Answer(Types::RequestDeleteCharacter, &Self::HandleRequestDeleteCharacter);
  Answer(Types::RequestSelectCharacter, &Self::HandleRequestSelectCharacter);
  Answer(Types::RequestValidateAccessToken, &Self::HandleRequestValidateAccessToken);
  for (const char* hook : {"RegisterClientMessages", "RegisterServerMessages", "RegisterMessages"})
    engine::RunHooks(*this, hook);
}

template <class Asked, class Answered>
void CentralNetworkManager::Answer(const engine::Request<Asked, Answered>& request, Rule<Asked, Answered> rule) {
  server.OnRequest(request, this,
                   {[this, rule](const engine::RequestHandlerData& data, const Asked& asked,
                                 const engine::RequestResult<Answered>& result) {
                     AnswerInTurn(rule, data, asked, result).Forget();
                   }});
}

static std::shared_ptr<LobbySession> Welcome(engine::ConnectionId connection, const engine::NetworkLink& server) {
  auto session = std::make_shared<LobbySession>();
  session->user.connectionId = connection;
  if (const engine::Outbox* line = server.FindOutbox(connection)) session->address = line->address;
  return session;
}

// Waits until the session's earlier requests are answered and its rate limit allows another. The player may have
// disconnected by then.
static engine::Task<> WaitForTurn(CentralNetworkManager& central, LobbySession& session, const SessionLock& turn) {
  constexpr int PAUSE_MS = 100;
  while (session.isHere && !turn.HasCome()) co_await engine::NextFrame();
  const auto listens = [&] {  // otherwise the server would buffer all responses for a client that reads none
    constexpr size_t FULL_LINE = 64 << 10;
    const engine::Outbox* line = central.server.FindOutbox(session.user.connectionId);
    return !line || line->WaitingBytes() < FULL_LINE;
  };
  while (session.isHere && !(session.requests.HasLeft(engine::App::Current().time.realTime) && listens()))
    co_await engine::Delay(PAUSE_MS, engine::Clock::Real);
}

template <class Asked, class Answered>
engine::Task<> CentralNetworkManager::AnswerInTurn(Rule<Asked, Answered> rule, engine::RequestHandlerData data,
                                                   Asked asked, engine::RequestResult<Answered> result) {
  // Bytes of a request, far beyond any name: it is buffered while the client doesn't read, or the database is busy.
  // Add-ons may send more with a new character.
  constexpr size_t MAX_BYTES = std::same_as<Asked, RequestCreateCharacterMessage> ? 16 << 10 : 4 << 10;
  std::shared_ptr<LobbySession>& place = sessions_[data.connection];
  if (!place) place = Welcome(data.connection, server);
  const std::shared_ptr<LobbySession> session = place;
  KeepSlot(data.connection, IN_LOBBY);
  ByteWriter said;
  engine::WriteWire(said, asked);
  if (session->HasManyWaiting() || said.Size() + data.reader.Left() > MAX_BYTES)
    co_return server.Disconnect(data.connection, {}, engine::DisconnectReason::InvalidProtocol);

  const SessionLock turn(*session);
  co_await WaitForTurn(*this, *session, turn);
  if (!session->isHere) co_return;
  session->requests.Take(1);

  session->extra = data.reader;
  Answered answer{};
  co_await (this->*rule)(*session, asked, answer);
  AckCode code = AckCode::Success;
  if constexpr (requires { answer.message; })
    if (answer.message != UITextKeys::NONE) code = AckCode::Error;
  result(code, answer);
}

// ---------------------------------------------------------------- starting and stopping

bool CentralNetworkManager::StartServer() {
  if (!database) return engine::LogError("CentralNetworkManager", "there is no database service to ask"), false;
  if (ClusterSecret().empty())
    engine::LogError("CentralNetworkManager", "no map server can register: the cluster has no secret");
  // Connections are accepted in a network thread: the frame loop would take few in each frame, and a machine that
  // connects and disconnects all the time would keep players waiting.
  transportOptions.ownThread = true;
  if (!NetworkManager::StartServer()) return false;
  // The transport has slots for a quarter of the process's file descriptors (StreamTransport.cpp). Logged-in players
  // may hold three quarters of them, so that others can still log in.
  maxConnections = std::min(maxConnections, engine::SaturateTo<int32_t>(engine::MostOpenFiles() / 4 * 3 / 4));
  if (cluster_->Start()) return true;
  engine::LogError("CentralNetworkManager",
                   engine::Str("map servers couldn't connect: the clusterPort ", clusterServerPort, " is taken"));
  StopServer();
  return false;
}
void CentralNetworkManager::OnStopServer() {
  cluster_->Stop();
  for (const auto& [connection, session] : sessions_) session->isHere = false;
  sessions_.clear();
  Clean();
  NetworkManager::OnStopServer();
}
void CentralNetworkManager::OnPeerDisconnected(ConnectionId connection, const engine::DisconnectInfo& info) {
  if (const auto gone = sessions_.extract(connection)) gone.mapped()->isHere = false;
  NetworkManager::OnPeerDisconnected(connection, info);
}
bool CentralNetworkManager::MapContainsUser(const std::string& userId) const {
  return cluster_->MapContainsUser(userId);
}

void CentralNetworkManager::OnStartClient(engine::NetworkLink& started) {
  newKey_.clear();
  engine::RunHooks(*this, "OnStartClient", started);
  NetworkManager::OnStartClient(started);
}
void CentralNetworkManager::OnStopClient() {
  if (!IsServer()) Clean();
  NetworkManager::OnStopClient();
  onClientStopped.Raise();
}
void CentralNetworkManager::OnClientConnected() {
  NetworkManager::OnClientConnected();
  onClientConnected.Raise();
}
void CentralNetworkManager::OnClientDisconnected(const engine::DisconnectInfo& info) {
  NetworkManager::OnClientDisconnected(info);
  onClientDisconnected.Raise(info);
}
void CentralNetworkManager::Clean() { engine::RunHooks(*this, "Clean"); }

}  // namespace Kalvora::MMO
