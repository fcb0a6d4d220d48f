// The servers of the online game in one program: any of the four can run in it, though each usually has a program of
// its own. Which ones run, and how, is set by a configuration file, and by the command line, which takes precedence;
// docs/hosting.md has all keys.
//
//   kalvora --server --config server.json -startMapServer true -mapId Willowmere -mapPort 8000
#pragma once

#include <memory>
#include <string>

#include "core/Names.h"
#include "engine/data/Json.h"
#include "engine/net/transports/Transport.h"
#include "engine/object/Component.h"
#include "engine/task/Task.h"

namespace Kalvora {
class ServerConsole;
class LogGUI;
}  // namespace Kalvora

namespace Kalvora::MMO {

class CentralNetworkManager;
class DatabaseNetworkManager;
class MapNetworkManager;
class MapSpawnNetworkManager;

class MMOServerInstance : public Described<MMOServerInstance, Component> {
 public:
  // The command line, as in main().
  struct CommandLine {
    std::string program, configFile;
    std::vector<std::string> arguments;
  };
  static CommandLine& StartedWith();

  static void Describe(ClassBuilder<MMOServerInstance>& instance);
  static MMOServerInstance* Singleton();
  MMOServerInstance();
  ~MMOServerInstance() override;

  Ref<CentralNetworkManager> centralNetworkManager;
  Ref<MapSpawnNetworkManager> mapSpawnNetworkManager;
  Ref<MapNetworkManager> mapNetworkManager;
  Ref<DatabaseNetworkManager> databaseNetworkManager;
  bool useWebSocket = false, webSocketSecure = false;  // for players
  int32_t webSocketSslProtocols = engine::TLS_1_2;
  std::string webSocketCertPath, webSocketCertPassword;
  Ref<LogGUI> cacheLogGUI;
  bool startCentralOnAwake = false, startMapSpawnOnAwake = false, startDatabaseOnAwake = false, startMapOnAwake = false;
  BaseMapInfo* startingMap = nullptr;
  int32_t databaseOptionIndex = 0;

  LogGUI* CacheLogGUI();
  // What is wrong with a configuration: "LINE: what", as a parse error.
  static std::vector<std::string> FindMistakes(const engine::Json& config);
  static std::string ArgumentError(const std::vector<std::string>& arguments);  // of a command line; empty: none
  // Whether secure WebSocket lacks its certificate. Empty: no.
  static std::string CertificateError(const engine::Json& config, const std::vector<std::string>& arguments);
  void ReadSettings(const engine::Json* config, const std::vector<std::string>& args);
  bool StartServers();           // false, with the reason in the log, when one of them can't start
  engine::Task<> StopAndQuit();  // saves and stops everything in order first

  void Awake() override;

  // ---- the keys of the configuration, and the same on the command line
  static constexpr std::string_view CONFIG_DATABASE_OPTION_INDEX = "databaseOptionIndex",
                                    ARG_DATABASE_OPTION_INDEX = "-databaseOptionIndex";
  static constexpr std::string_view CONFIG_CENTRAL_ADDRESS = "centralAddress", ARG_CENTRAL_ADDRESS = "-centralAddress";
  static constexpr std::string_view CONFIG_CENTRAL_PORT = "centralPort", ARG_CENTRAL_PORT = "-centralPort";
  static constexpr std::string_view CONFIG_CENTRAL_MAX_CONNECTIONS = "centralMaxConnections",
                                    ARG_CENTRAL_MAX_CONNECTIONS = "-centralMaxConnections";
  static constexpr std::string_view CONFIG_CLUSTER_PORT = "clusterPort", ARG_CLUSTER_PORT = "-clusterPort";
  static constexpr std::string_view CONFIG_MACHINE_ADDRESS = "machineAddress", ARG_MACHINE_ADDRESS = "-machineAddress";
  static constexpr std::string_view CONFIG_USE_WEB_SOCKET = "useWebSocket", ARG_USE_WEB_SOCKET = "-useWebSocket";
  static constexpr std::string_view CONFIG_WEB_SOCKET_SECURE = "webSocketSecure",
                                    ARG_WEB_SOCKET_SECURE = "-webSocketSecure";
  static constexpr std::string_view CONFIG_WEB_SOCKET_SSL_PROTOCOL = "webSocketSslProtocol",
                                    ARG_WEB_SOCKET_SSL_PROTOCOL = "-webSocketSslProtocol";
  static constexpr std::string_view CONFIG_WEB_SOCKET_CERT_PATH = "webSocketCertPath",
                                    ARG_WEB_SOCKET_CERT_PATH = "-webSocketCertPath";
  static constexpr std::string_view CONFIG_WEB_SOCKET_CERT_PASSWORD = "webSocketCertPassword",
                                    ARG_WEB_SOCKET_CERT_PASSWORD = "-webSocketCertPassword";
  static constexpr std::string_view CONFIG_MAP_SPAWN_PORT = "mapSpawnPort", ARG_MAP_SPAWN_PORT = "-mapSpawnPort";
  static constexpr std::string_view CONFIG_SPAWN_EXE_PATH = "spawnExePath", ARG_SPAWN_EXE_PATH = "-spawnExePath";
  static constexpr std::string_view CONFIG_NOT_SPAWN_IN_BATCH_MODE = "notSpawnInBatchMode",
                                    ARG_NOT_SPAWN_IN_BATCH_MODE = "-notSpawnInBatchMode";
  static constexpr std::string_view CONFIG_SPAWN_START_PORT = "spawnStartPort",
                                    ARG_SPAWN_START_PORT = "-spawnStartPort";
  static constexpr std::string_view CONFIG_SPAWN_MAPS = "spawnMaps", ARG_SPAWN_MAPS = "-spawnMaps";
  static constexpr std::string_view CONFIG_MAP_PORT = "mapPort", ARG_MAP_PORT = "-mapPort";
  static constexpr std::string_view CONFIG_MAP_MAX_CONNECTIONS = "mapMaxConnections",
                                    ARG_MAP_MAX_CONNECTIONS = "-mapMaxConnections";
  static constexpr std::string_view CONFIG_MAP_ID = "mapId", ARG_MAP_ID = "-mapId";
  static constexpr std::string_view CONFIG_INSTANCE_ID = "instanceId", ARG_INSTANCE_ID = "-instanceId";
  static constexpr std::string_view CONFIG_INSTANCE_POSITION_X = "instancePositionX",
                                    ARG_INSTANCE_POSITION_X = "-instancePositionX";
  static constexpr std::string_view CONFIG_INSTANCE_POSITION_Y = "instancePositionY",
                                    ARG_INSTANCE_POSITION_Y = "-instancePositionY";
  static constexpr std::string_view CONFIG_INSTANCE_POSITION_Z = "instancePositionZ",
                                    ARG_INSTANCE_POSITION_Z = "-instancePositionZ";
  static constexpr std::string_view CONFIG_INSTANCE_OVERRIDE_ROTATION = "instanceOverrideRotation",
                                    ARG_INSTANCE_OVERRIDE_ROTATION = "-instanceOverrideRotation";
  static constexpr std::string_view CONFIG_INSTANCE_ROTATION_X = "instanceRotationX",
                                    ARG_INSTANCE_ROTATION_X = "-instanceRotationX";
  static constexpr std::string_view CONFIG_INSTANCE_ROTATION_Y = "instanceRotationY",
                                    ARG_INSTANCE_ROTATION_Y = "-instanceRotationY";
  static constexpr std::string_view CONFIG_INSTANCE_ROTATION_Z = "instanceRotationZ",
                                    ARG_INSTANCE_ROTATION_Z = "-instanceRotationZ";
  static constexpr std::string_view CONFIG_DATABASE_ADDRESS = "databaseManagerAddress",
                                    ARG_DATABASE_ADDRESS = "-databaseManagerAddress";
  static constexpr std::string_view CONFIG_DATABASE_PORT = "databaseManagerPort",
                                    ARG_DATABASE_PORT = "-databaseManagerPort";
  static constexpr std::string_view CONFIG_START_CENTRAL_SERVER = "startCentralServer",
                                    ARG_START_CENTRAL_SERVER = "-startCentralServer";
  static constexpr std::string_view CONFIG_START_MAP_SPAWN_SERVER = "startMapSpawnServer",
                                    ARG_START_MAP_SPAWN_SERVER = "-startMapSpawnServer";
  static constexpr std::string_view CONFIG_START_MAP_SERVER = "startMapServer",
                                    ARG_START_MAP_SERVER = "-startMapServer";
  static constexpr std::string_view CONFIG_START_DATABASE_SERVER = "startDatabaseServer",
                                    ARG_START_DATABASE_SERVER = "-startDatabaseServer";
  // Configuration only: a command line is visible to all users of the machine.
  static constexpr std::string_view CONFIG_CLUSTER_SECRET = "clusterSecret";
  static constexpr std::string_view CONFIG_MAP_SPAWN_TIMEOUT = "mapSpawnMillisecondsTimeout";
  static constexpr std::string_view CONFIG_SERVER_ADDRESSES = "serverAddresses";
  static constexpr std::string_view CONFIG_DATABASE_FILE = "databaseFile";
  static constexpr std::string_view CONFIG_MYSQL = "mysql";

  // Removes passwords from a command line, which is visible to all users of the machine. Child processes find them in
  // their environment.
  static void HideSecrets(std::vector<std::string>& arguments);

 private:
  void StartConfigured();
  void ReadDatabaseSettings(const engine::Json* config);
  bool StartDatabase();
  bool StartCentral();
  bool StartMap();
  bool StartMapSpawn();
  void WriteLog(const std::string& file, const std::string& speaker);

  std::unique_ptr<ServerConsole> terminal_;
  bool isStopping_ = false;
};

}  // namespace Kalvora::MMO
