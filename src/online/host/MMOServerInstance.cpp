#include "online/host/MMOServerInstance.h"

#include <arpa/inet.h>

#include <cstdio>
#include <cstdlib>

#include "core/GameInstance.h"
#include "core/LogGUI.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "engine/object/GameObject.h"
#include "gamedata/MapInfo.h"
#include "online/cluster/ClusterServer.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/database/MySQLDatabase.h"
#include "online/database/SQLiteDatabase.h"
#include "online/host/ConfigReader.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/map/MapNetworkManager.h"
#include "online/map/MapSpawnNetworkManager.h"

namespace Kalvora::MMO {

using engine::Json;
using engine::Str;

static const engine::Register<MMOServerInstance> registered;

void MMOServerInstance::Describe(ClassBuilder<MMOServerInstance>& instance) {
  instance.Fields<&MMOServerInstance::centralNetworkManager, &MMOServerInstance::mapSpawnNetworkManager,
                  &MMOServerInstance::mapNetworkManager, &MMOServerInstance::databaseNetworkManager,
                  &MMOServerInstance::useWebSocket, &MMOServerInstance::webSocketSecure,
                  &MMOServerInstance::webSocketSslProtocols, &MMOServerInstance::webSocketCertPath,
                  &MMOServerInstance::webSocketCertPassword, &MMOServerInstance::startCentralOnAwake,
                  &MMOServerInstance::startMapSpawnOnAwake, &MMOServerInstance::startDatabaseOnAwake,
                  &MMOServerInstance::startMapOnAwake, &MMOServerInstance::startingMap,
                  &MMOServerInstance::databaseOptionIndex>();
}

MMOServerInstance* MMOServerInstance::Singleton() { return engine::Live<MMOServerInstance>(); }
MMOServerInstance::CommandLine& MMOServerInstance::StartedWith() {
  return engine::App::Current().Shared<CommandLine>();
}

LogGUI* MMOServerInstance::CacheLogGUI() {
  if (!cacheLogGUI) cacheLogGUI = gameObject->GetComponent<LogGUI>();
  return cacheLogGUI;
}

void MMOServerInstance::Awake() {
  if (Singleton()) return engine::Destroy(*gameObject);
  gameObject->SurviveSceneLoads();
  engine::Live<MMOServerInstance>() = this;
  if (CacheLogGUI()) CacheLogGUI()->SetEnabled(false);
  GameInstance* game = GameInstance::Singleton();
  if (!game) return;
  game->loadHomeScenePreventions["a server"] = true;
  game->onGameDataLoaded.Add(this, &MMOServerInstance::StartConfigured);
}

// ---------------------------------------------------------------- settings

namespace {

// One setting after the other, by its key in the configuration and its switch on the command line. What neither names
// stays as it is.
class Settings {
 public:
  Settings(const Json* config, const std::vector<std::string>& args) : config_(config), args_(args) {}

  template <class T>
  void operator()(std::string_view key, std::string_view argument, T& setting) const {
    ConfigReader::ReadConfigs(config_, key, setting, setting);
    ConfigReader::ReadArgs(&args_, argument, setting, setting);
  }
  void operator()(std::string_view key, std::string_view argument, float& setting) const {
    if (const Json* value = config_ ? config_->Find(key) : nullptr) setting = static_cast<float>(value->Number());
    ConfigReader::ReadArgs(&args_, argument, setting, setting);
  }
  // On the command line "-useWebSocket" alone says yes.
  void operator()(std::string_view key, std::string_view argument, bool& setting) const {
    ConfigReader::ReadConfigs(config_, key, setting, setting);
    const auto found = std::ranges::find(args_, argument);
    if (found != args_.end()) setting = found + 1 == args_.end() || found[1] != "false";
  }

 private:
  const Json* config_;
  const std::vector<std::string>& args_;
};

}  // namespace

static constexpr const char* PASSWORD_VARIABLE = "KALVORA_WEB_SOCKET_CERT_PASSWORD";
void MMOServerInstance::HideSecrets(std::vector<std::string>& arguments) {
  const auto found = std::ranges::find(arguments, ARG_WEB_SOCKET_CERT_PASSWORD);
  if (found == arguments.end() || found + 1 == arguments.end()) return;
  setenv(PASSWORD_VARIABLE, found[1].c_str(), 1);
  arguments.erase(found, found + 2);
}

void MMOServerInstance::ReadSettings(const Json* config, const std::vector<std::string>& args) {
  const Settings read(config, args);
  read(CONFIG_START_CENTRAL_SERVER, ARG_START_CENTRAL_SERVER, startCentralOnAwake);
  read(CONFIG_START_MAP_SPAWN_SERVER, ARG_START_MAP_SPAWN_SERVER, startMapSpawnOnAwake);
  read(CONFIG_START_MAP_SERVER, ARG_START_MAP_SERVER, startMapOnAwake);
  read(CONFIG_START_DATABASE_SERVER, ARG_START_DATABASE_SERVER, startDatabaseOnAwake);

  read(CONFIG_USE_WEB_SOCKET, ARG_USE_WEB_SOCKET, useWebSocket);
  read(CONFIG_WEB_SOCKET_SECURE, ARG_WEB_SOCKET_SECURE, webSocketSecure);
  read(CONFIG_WEB_SOCKET_SSL_PROTOCOL, ARG_WEB_SOCKET_SSL_PROTOCOL, webSocketSslProtocols);
  read(CONFIG_WEB_SOCKET_CERT_PATH, ARG_WEB_SOCKET_CERT_PATH, webSocketCertPath);
  ConfigReader::ReadConfigs(config, CONFIG_WEB_SOCKET_CERT_PASSWORD, webSocketCertPassword, webSocketCertPassword);
  if (const char* password = std::getenv(PASSWORD_VARIABLE)) webSocketCertPassword = password;
  ConfigReader::ReadArgs(&args, ARG_WEB_SOCKET_CERT_PASSWORD, webSocketCertPassword, webSocketCertPassword);

  // ---- the central server, and where the others find it
  CentralNetworkManager& central = *centralNetworkManager;
  MapSpawnNetworkManager& spawn = *mapSpawnNetworkManager;
  MapNetworkManager& map = *mapNetworkManager;
  ConfigReader::ReadConfigs(config, CONFIG_CLUSTER_SECRET, ClusterSecret());
  read(CONFIG_CENTRAL_ADDRESS, ARG_CENTRAL_ADDRESS, map.clusterServerAddress);
  read(CONFIG_CENTRAL_PORT, ARG_CENTRAL_PORT, central.networkPort);
  read(CONFIG_CENTRAL_MAX_CONNECTIONS, ARG_CENTRAL_MAX_CONNECTIONS, central.maxConnections);
  read(CONFIG_CLUSTER_PORT, ARG_CLUSTER_PORT, central.clusterServerPort);
  read(CONFIG_MACHINE_ADDRESS, ARG_MACHINE_ADDRESS, map.machineAddress);
  ConfigReader::ReadConfigs(config, CONFIG_MAP_SPAWN_TIMEOUT, central.mapSpawnMillisecondsTimeout,
                            central.mapSpawnMillisecondsTimeout);
  map.mapSpawnMillisecondsTimeout = central.mapSpawnMillisecondsTimeout;
  spawn.clusterServerAddress = map.clusterServerAddress;
  spawn.clusterServerPort = map.clusterServerPort = central.clusterServerPort;
  spawn.machineAddress = map.machineAddress;

  // ---- map servers
  read(CONFIG_MAP_SPAWN_PORT, ARG_MAP_SPAWN_PORT, spawn.networkPort);
  read(CONFIG_SPAWN_EXE_PATH, ARG_SPAWN_EXE_PATH, spawn.exePath);
  read(CONFIG_NOT_SPAWN_IN_BATCH_MODE, ARG_NOT_SPAWN_IN_BATCH_MODE, spawn.notSpawnInBatchMode);
  read(CONFIG_SPAWN_START_PORT, ARG_SPAWN_START_PORT, spawn.startPort);
  std::vector<std::string> maps;
  for (const BaseMapInfo* each : spawn.spawningMaps) maps.push_back(each->Id());
  read(CONFIG_SPAWN_MAPS, ARG_SPAWN_MAPS, maps);
  spawn.spawningMaps.clear();
  const auto find = [](const std::string& id) {
    BaseMapInfo* found = GameInstance::MapInfos().Get(id);
    if (!found && !id.empty()) engine::LogError("MMOServerInstance", Str("There is no map ", id));
    return found;
  };
  for (const std::string& id : maps)
    if (BaseMapInfo* found = find(id)) spawn.spawningMaps.push_back(found);

  read(CONFIG_MAP_PORT, ARG_MAP_PORT, map.networkPort);
  read(CONFIG_MAP_MAX_CONNECTIONS, ARG_MAP_MAX_CONNECTIONS, map.maxConnections);
  std::string mapId = startingMap ? startingMap->Id() : "";
  read(CONFIG_MAP_ID, ARG_MAP_ID, mapId);
  startingMap = find(mapId);
  read(CONFIG_INSTANCE_ID, ARG_INSTANCE_ID, map.MapInstanceId);
  read(CONFIG_INSTANCE_POSITION_X, ARG_INSTANCE_POSITION_X, map.MapInstanceWarpToPosition.x);
  read(CONFIG_INSTANCE_POSITION_Y, ARG_INSTANCE_POSITION_Y, map.MapInstanceWarpToPosition.y);
  read(CONFIG_INSTANCE_POSITION_Z, ARG_INSTANCE_POSITION_Z, map.MapInstanceWarpToPosition.z);
  read(CONFIG_INSTANCE_OVERRIDE_ROTATION, ARG_INSTANCE_OVERRIDE_ROTATION, map.MapInstanceWarpOverrideRotation);
  read(CONFIG_INSTANCE_ROTATION_X, ARG_INSTANCE_ROTATION_X, map.MapInstanceWarpToRotation.x);
  read(CONFIG_INSTANCE_ROTATION_Y, ARG_INSTANCE_ROTATION_Y, map.MapInstanceWarpToRotation.y);
  read(CONFIG_INSTANCE_ROTATION_Z, ARG_INSTANCE_ROTATION_Z, map.MapInstanceWarpToRotation.z);

  // ---- the database service. Its own ends of the two are the address to listen to and the one to ask.
  read(CONFIG_DATABASE_OPTION_INDEX, ARG_DATABASE_OPTION_INDEX, databaseOptionIndex);
  read(CONFIG_DATABASE_ADDRESS, ARG_DATABASE_ADDRESS, databaseNetworkManager->networkAddress);
  read(CONFIG_DATABASE_PORT, ARG_DATABASE_PORT, databaseNetworkManager->networkPort);
  ReadDatabaseSettings(config);
}

void MMOServerInstance::ReadDatabaseSettings(const Json* config) {
  std::vector<std::string> welcome;
  ConfigReader::ReadConfigs(config, CONFIG_SERVER_ADDRESSES, welcome);
  welcome.emplace_back("127.0.0.1");  // whoever else is named: this machine's servers come from here
  databaseNetworkManager->transportOptions.onlyFrom = welcome;
  centralNetworkManager->Cluster().transportOptions.onlyFrom = welcome;
  for (const Ref<BaseDatabase>& option : databaseNetworkManager->databaseOptions) {
    if (auto* file = engine::Cast<SQLiteDatabase>(option.Get())) {
      ConfigReader::ReadConfigs(config, CONFIG_DATABASE_FILE, file->dbPath, file->dbPath);
      if (file->dbPath != ":memory:") file->dbPath = engine::App::Current().options.data / file->dbPath;
    }
    const Json* mysql = config ? config->Find(CONFIG_MYSQL) : nullptr;
    if (auto* server = engine::Cast<MySQLDatabase>(option.Get())) {
      ConfigReader::ReadConfigs(mysql, "address", server->address, server->address);
      ConfigReader::ReadConfigs(mysql, "port", server->port, server->port);
      ConfigReader::ReadConfigs(mysql, "username", server->username, server->username);
      ConfigReader::ReadConfigs(mysql, "password", server->password, server->password);
      ConfigReader::ReadConfigs(mysql, "dbName", server->dbName, server->dbName);
    }
  }
}

// ---------------------------------------------------------------- starting

void MMOServerInstance::StartConfigured() {
  const CommandLine& started = StartedWith();
  Json config;
  if (!started.configFile.empty()) {
    std::string error = "it can't be read";
    if (const auto text = engine::ReadFile(started.configFile)) config = Json::Parse(*text, error = "");
    if (!error.empty()) {
      engine::LogError("MMOServerInstance", Str(started.configFile, ": ", error));
      return engine::App::Current().Quit(1);
    }
  }
  mapSpawnNetworkManager->exePath = started.program;
  mapSpawnNetworkManager->arguments = {"--server", "--config", started.configFile, "--data",
                                       engine::App::Current().options.data.string()};
  ReadSettings(&config, started.arguments);
  // What the command line has said of this one holds for the map servers it starts.
  const auto passOn = [&](std::string_view argument, const auto& value) {
    mapSpawnNetworkManager->arguments.insert(mapSpawnNetworkManager->arguments.end(),
                                             {std::string(argument), Str(value)});
  };
  passOn(ARG_DATABASE_ADDRESS, databaseNetworkManager->networkAddress);
  passOn(ARG_DATABASE_PORT, databaseNetworkManager->networkPort);
  passOn(ARG_MAP_MAX_CONNECTIONS, mapNetworkManager->maxConnections);
  passOn(ARG_USE_WEB_SOCKET, useWebSocket ? "true" : "false");
  passOn(ARG_WEB_SOCKET_SECURE, webSocketSecure ? "true" : "false");
  passOn(ARG_WEB_SOCKET_SSL_PROTOCOL, webSocketSslProtocols);
  passOn(ARG_WEB_SOCKET_CERT_PATH, webSocketCertPath);
  if (!StartServers()) engine::App::Current().Quit(1);
}

void MMOServerInstance::WriteLog(const std::string& name) {
  LogGUI* log = CacheLogGUI();
  if (!log) return;
  const std::filesystem::path& data = engine::App::Current().options.data;
  if (!data.empty()) log->logFolder = (data / "log").string();
  log->SetupLogger(name);
}

static bool Started(bool isRunning, std::string_view what, int32_t port) {
  if (isRunning) engine::LogInfo("MMOServerInstance", Str(what, " answers on port ", port));
  else engine::LogError("MMOServerInstance", Str(what, " can't start on port ", port, ": is it in use?"));
  return isRunning;
}

bool MMOServerInstance::StartDatabase() {
  DatabaseNetworkManager& service = *databaseNetworkManager;
  const auto& options = service.databaseOptions;
  if (databaseOptionIndex < 0 || static_cast<size_t>(databaseOptionIndex) >= options.size()) {
    engine::LogError("MMOServerInstance", Str("There is no database ", databaseOptionIndex, ": databaseOptionIndex"));
    return false;
  }
  service.database = options[static_cast<size_t>(databaseOptionIndex)];
  return Started(service.StartServer(), "The database service", service.networkPort);
}

bool MMOServerInstance::StartCentral() {
  CentralNetworkManager& central = *centralNetworkManager;
  central.database = databaseNetworkManager;
  return Started(central.StartServer(), "The central server", central.networkPort);
}

bool MMOServerInstance::StartMap() {
  MapNetworkManager& map = *mapNetworkManager;
  if (!startingMap) {
    engine::LogError("MMOServerInstance", "A map server needs a map: mapId");
    return false;
  }
  map.database = databaseNetworkManager;
  map.SetMapInfo(startingMap);
  map.onlineScene = startingMap->Scene().sceneName;
  return Started(map.StartServer(), startingMap->Id(), map.networkPort);
}

bool MMOServerInstance::StartMapSpawn() {
  mapSpawnNetworkManager->StartSpawning();
  return true;
}

// Where strangers come by: no address of a home's or a company's own network.
static bool IsPublic(const std::string& address) {
  in_addr plain{};
  if (inet_pton(AF_INET, address.c_str(), &plain) != 1) return address != "localhost" && address.contains('.');
  const uint32_t number = ntohl(plain.s_addr);
  constexpr std::pair<uint32_t, int> OWN[] = {
      {0x7F00'0000, 8}, {0x0A00'0000, 8}, {0xAC10'0000, 12}, {0xC0A8'0000, 16}, {0xA9FE'0000, 16}};
  return std::ranges::none_of(OWN, [&](const auto& net) { return (number ^ net.first) >> (32 - net.second) == 0; });
}

bool MMOServerInstance::StartServers() {
  if (startCentralOnAwake && IsPublic(mapNetworkManager->machineAddress) && !(useWebSocket && webSocketSecure))
    engine::LogWarning("MMOServerInstance",
                       "players' passwords can be read on their way: see \"On the internet\" in docs/hosting.md");
  for (engine::NetworkManager* forPlayers : {static_cast<engine::NetworkManager*>(centralNetworkManager.Get()),
                                             static_cast<engine::NetworkManager*>(mapNetworkManager.Get())}) {
    forPlayers->useWebSocket = useWebSocket;
    forPlayers->webSocketSecure = webSocketSecure;
    forPlayers->webSocketSslProtocols = static_cast<uint32_t>(webSocketSslProtocols);
    forPlayers->webSocketCertificateFilePath = webSocketCertPath;
    forPlayers->webSocketCertificatePassword = webSocketCertPassword;
  }
  struct Server {
    bool isWanted;
    std::string name;
    bool (MMOServerInstance::*start)();
  };
  const MapNetworkManager& map = *mapNetworkManager;
  const std::string mapName = Str("Map_", startingMap ? startingMap->Id() : "", "_", map.networkPort);
  const Server servers[] = {{startDatabaseOnAwake, "Database", &MMOServerInstance::StartDatabase},
                            {startCentralOnAwake, "Central", &MMOServerInstance::StartCentral},
                            {startMapSpawnOnAwake, "MapSpawn", &MMOServerInstance::StartMapSpawn},
                            {startMapOnAwake, mapName, &MMOServerInstance::StartMap}};
  const auto first = std::ranges::find(servers, true, &Server::isWanted);
  if (first == std::end(servers)) {
    engine::LogError("MMOServerInstance", "No server is to be started: startCentralServer, startMapServer ...");
    return false;
  }
  WriteLog(first->name);
  if (startCentralOnAwake || startMapOnAwake)
    databaseNetworkManager->KeepConnected(databaseNetworkManager->networkAddress, databaseNetworkManager->networkPort);
  return std::ranges::all_of(servers,
                             [this](const Server& server) { return !server.isWanted || (this->*server.start)(); });
}

engine::Task<> MMOServerInstance::StopAndQuit() {
  if (startMapSpawnOnAwake) mapSpawnNetworkManager->StopSpawning();
  if (startMapOnAwake) co_await mapNetworkManager->SaveAll();
  mapNetworkManager->StopServer();
  centralNetworkManager->StopServer();
  databaseNetworkManager->StopServer();
  engine::App::Current().Quit();
}

}  // namespace Kalvora::MMO
