#include "online/database/DatabaseNetworkManager.h"

#include "engine/base/Log.h"
#include "engine/object/GameObject.h"
#include "engine/object/Hooks.h"
#include "online/cluster/ClusterAuthentication.h"
#include "online/database/DatabaseService.h"

namespace Kalvora::MMO {

static const engine::Register<DatabaseNetworkManager> registered;

void DatabaseNetworkManager::Describe(ClassBuilder<DatabaseNetworkManager>& manager) {
  manager.Fields<&DatabaseNetworkManager::database, &DatabaseNetworkManager::databaseOptions>();
}

DatabaseNetworkManager::DatabaseNetworkManager() = default;
DatabaseNetworkManager::~DatabaseNetworkManager() = default;

void DatabaseNetworkManager::Awake() {
  useWebSocket = false;
  transportFactory = engine::MakeTcpTransport;
  maxConnections = 1000;  // other programs of this machine lose their slots to the game's servers
  transportOptions.connectionsPerAddress = INT32_MAX;  // all of them may be on one machine
  if (transportOptions.onlyFrom.empty()) transportOptions.onlyFrom = {"127.0.0.1"};
  // All buildings of a map are sent in one message, and so are all characters that have exchanged something since they
  // were saved.
  transportOptions.maxMessageBytes = 64 << 20;
  transportOptions.maxWaitingBytes = 256 << 20;
}

void DatabaseNetworkManager::RegisterMessages() {
  NetworkManager::RegisterMessages();
  client.door = engine::NetworkLink::Door::Guarded;
  service_ = std::make_unique<DatabaseService>(server);
  service_->RegisterRequests();
  engine::RunHooks(*this, "RegisterMessages");
}

void DatabaseNetworkManager::OnStartServer() {
  NetworkManager::OnStartServer();
  service_->Use(database);
}

void DatabaseNetworkManager::OnStopServer() {
  NetworkManager::OnStopServer();
  service_->End();
}

void DatabaseNetworkManager::Update() {
  if (IsServer()) service_->Step();
}

// ---------------------------------------------------------------- in the programs that call the service

void DatabaseNetworkManager::OnClientConnected() {
  NetworkManager::OnClientConnected();
  isWelcome_ = false;
  Introduce().Forget();
}

engine::Task<> DatabaseNetworkManager::Introduce() {
  using engine::AckCode;
  const uint32_t session = client.Session();
  const AckCode code = co_await ClusterAuthentication::Pass(client, ClusterAuthentication::DATABASE);
  if (session != client.Session()) co_return;
  isWelcome_ = code == AckCode::Success;
  if (!isWelcome_) StopClient();
  if (!isWelcome_ && code != AckCode::Timeout && !std::exchange(hasComplained_, true))
    engine::LogError("Database",
                     "the program at that address doesn't know this clusterSecret: all servers need the same, and no "
                     "other program may "
                     "use that port");
}

void DatabaseNetworkManager::KeepConnected(const std::string& address, int32_t port) {
  connecting_.Stop();
  StopClient();
  connecting_ = Reconnect(address, port);
}

engine::Task<> DatabaseNetworkManager::Reconnect(std::string address, int32_t port) {
  constexpr int64_t PAUSE_MS = 500;
  for (;; co_await engine::Delay(PAUSE_MS, engine::Clock::Real))
    if (!IsClient()) StartClient(address, port);
}

}  // namespace Kalvora::MMO
