// All settings of server.json and the command line, and where they are applied.
#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "gamedata/MapInfo.h"
#include "online/cluster/ClusterServer.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/database/MySQLDatabase.h"
#include "online/database/SQLiteDatabase.h"
#include "online/host/ConfigReader.h"
#include "online/host/MMOServerInstance.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/map/MapNetworkManager.h"
#include "online/map/MapSpawnNetworkManager.h"

namespace Kalvora::MMO {

using engine::Json;
using engine::Str;
using Self = MMOServerInstance;

// ---------------------------------------------------------------- mistakes

namespace {

bool IsText(const Json& value) { return value.AsText() || value.IsNull(); }
bool IsYesOrNo(const Json& value) { return value.AsBool() != nullptr; }
bool IsNumber(const Json& value) { return value.IsNumber(); }
bool IsWholeNumber(const Json& value) {
  int64_t number = 0;
  return value.ToInteger(number);
}
bool IsCount(const Json& value) {
  int64_t number = 0;
  return value.ToInteger(number) && number > 0 && number <= INT32_MAX;
}
bool IsPort(const Json& value) {
  int64_t number = 0;
  return value.ToInteger(number) && number > 0 && number <= UINT16_MAX;
}
bool IsTexts(const Json& value) {
  return value.AsArray() && std::ranges::all_of(*value.AsArray(), [](const Json& each) { return each.AsText(); });
}
bool IsFile(const Json& value) { return value.AsText() && std::filesystem::path(*value.AsText()).has_filename(); }
bool IsGroup(const Json& value) { return value.AsObject() != nullptr; }

struct Kind {
  std::string_view name;
  bool (*fits)(const Json& value);
};
constexpr Kind TEXT{"a text", IsText}, YES_OR_NO{"true or false", IsYesOrNo}, NUMBER{"a number", IsNumber},
    WHOLE_NUMBER{"a whole number", IsWholeNumber}, COUNT{"a number, 1 to 2147483647", IsCount},
    PORT{"a port, 1 to 65535", IsPort}, TEXTS{"a list of texts", IsTexts}, FILE_NAME{"the name of a file", IsFile},
    GROUP{"settings in { }", IsGroup};

bool IsNumeric(const Kind& kind) {
  return kind.fits == IsNumber || kind.fits == IsWholeNumber || kind.fits == IsCount || kind.fits == IsPort;
}

struct Known {
  std::string_view key;
  Kind kind;
  bool hasSwitch = true;  // on the command line, "-" and the key
};
constexpr Known SETTINGS[] = {{Self::CONFIG_START_CENTRAL_SERVER, YES_OR_NO},
                              {Self::CONFIG_START_MAP_SPAWN_SERVER, YES_OR_NO},
                              {Self::CONFIG_START_MAP_SERVER, YES_OR_NO},
                              {Self::CONFIG_START_DATABASE_SERVER, YES_OR_NO},
                              {Self::CONFIG_USE_WEB_SOCKET, YES_OR_NO},
                              {Self::CONFIG_WEB_SOCKET_SECURE, YES_OR_NO},
                              {Self::CONFIG_WEB_SOCKET_SSL_PROTOCOL, WHOLE_NUMBER},
                              {Self::CONFIG_WEB_SOCKET_CERT_PATH, TEXT},
                              {Self::CONFIG_WEB_SOCKET_CERT_PASSWORD, TEXT},
                              {Self::CONFIG_CLUSTER_SECRET, TEXT, false},
                              {Self::CONFIG_CENTRAL_ADDRESS, TEXT},
                              {Self::CONFIG_CENTRAL_PORT, PORT},
                              {Self::CONFIG_CENTRAL_MAX_CONNECTIONS, COUNT},
                              {Self::CONFIG_CLUSTER_PORT, PORT},
                              {Self::CONFIG_MACHINE_ADDRESS, TEXT},
                              {Self::CONFIG_MAP_SPAWN_TIMEOUT, WHOLE_NUMBER, false},
                              {Self::CONFIG_MAP_SPAWN_PORT, PORT},
                              {Self::CONFIG_SPAWN_EXE_PATH, TEXT},
                              {Self::CONFIG_NOT_SPAWN_IN_BATCH_MODE, YES_OR_NO},
                              {Self::CONFIG_SPAWN_START_PORT, PORT},
                              {Self::CONFIG_SPAWN_MAPS, TEXTS},
                              {Self::CONFIG_MAP_PORT, PORT},
                              {Self::CONFIG_MAP_MAX_CONNECTIONS, COUNT},
                              {Self::CONFIG_MAP_ID, TEXT},
                              {Self::CONFIG_INSTANCE_ID, TEXT},
                              {Self::CONFIG_INSTANCE_POSITION_X, NUMBER},
                              {Self::CONFIG_INSTANCE_POSITION_Y, NUMBER},
                              {Self::CONFIG_INSTANCE_POSITION_Z, NUMBER},
                              {Self::CONFIG_INSTANCE_OVERRIDE_ROTATION, YES_OR_NO},
                              {Self::CONFIG_INSTANCE_ROTATION_X, NUMBER},
                              {Self::CONFIG_INSTANCE_ROTATION_Y, NUMBER},
                              {Self::CONFIG_INSTANCE_ROTATION_Z, NUMBER},
                              {Self::CONFIG_DATABASE_OPTION_INDEX, WHOLE_NUMBER},
                              {Self::CONFIG_DATABASE_ADDRESS, TEXT},
                              {Self::CONFIG_DATABASE_PORT, PORT},
                              {Self::CONFIG_SERVER_ADDRESSES, TEXTS, false},
                              {Self::CONFIG_DATABASE_FILE, FILE_NAME, false},
                              {Self::CONFIG_MYSQL, GROUP, false}};
constexpr Known MYSQL_SETTINGS[] = {
    {"address", TEXT}, {"port", PORT}, {"username", TEXT}, {"password", TEXT}, {"dbName", TEXT}};

void Check(const Json& group, std::span<const Known> all, std::vector<std::string>& mistakes) {
  for (const auto& [key, value] : *group.AsObject()) {
    const auto known = std::ranges::find(all, std::string_view(key), &Known::key);
    if (known == all.end()) mistakes.push_back(Str(value.Line(), ": there is no setting ", key));
    else if (!known->kind.fits(value))
      mistakes.push_back(Str(value.Line(), ": ", key, " has to be ", known->kind.name, ", not ",
                             value.IsNumber() || known->kind.fits == IsFile ? value.Write() : value.KindName()));
  }
}

}  // namespace

std::vector<std::string> MMOServerInstance::FindMistakes(const Json& config) {
  if (!config.AsObject()) return {Str(config.Line(), ": the settings stand in { }")};
  std::vector<std::string> mistakes;
  Check(config, SETTINGS, mistakes);
  const Json* mysql = config.Find(CONFIG_MYSQL);
  if (mysql && mysql->AsObject()) Check(*mysql, MYSQL_SETTINGS, mistakes);
  return mistakes;
}

std::string MMOServerInstance::ArgumentError(const std::vector<std::string>& arguments) {
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string& name = arguments[i];
    const auto known = std::ranges::find_if(SETTINGS, [&](const Known& each) { return name == Str('-', each.key); });
    if (known == std::end(SETTINGS)) return Str("There is no setting ", name, " for servers: docs/hosting.md has all.");
    if (!known->hasSwitch) return Str(known->key, " can be set in server.json only.");
    const bool hasValue = i + 1 < arguments.size();
    if (known->kind.fits != IsYesOrNo && !hasValue) return Str(name, " needs a value.");
    if (std::string error; IsNumeric(known->kind) && !known->kind.fits(Json::Parse(arguments[i + 1], error)))
      return Str(name, " has to be ", known->kind.name, ", not ", arguments[i + 1], '.');
    // A value may begin with "-", like a position. "true" can be left out.
    if (known->kind.fits != IsYesOrNo || (hasValue && !arguments[i + 1].starts_with('-'))) ++i;
  }
  return {};
}

// ---------------------------------------------------------------- reading them

namespace {

// Reads one setting after the other, by its key in the configuration and its switch on the command line. Settings that
// neither has keep their value.
class Settings {
 public:
  Settings(const Json* config, const std::vector<std::string>& args) : config_(config), args_(args) {}

  template <class T>
  void operator()(std::string_view key, std::string_view argument, T& setting) const {
    ConfigReader::ReadConfigs(config_, key, setting, setting);
    ReadArgument(argument, setting);
  }
  void operator()(std::string_view key, std::string_view argument, float& setting) const {
    if (const Json* value = config_ ? config_->Find(key) : nullptr) setting = static_cast<float>(value->Number());
    ReadArgument(argument, setting);
  }
  // On the command line "-useWebSocket" alone means true.
  void operator()(std::string_view key, std::string_view argument, bool& setting) const {
    ConfigReader::ReadConfigs(config_, key, setting, setting);
    const auto found = std::ranges::find(args_, argument);
    if (found != args_.end()) setting = found + 1 == args_.end() || found[1] != "false";
  }

 private:
  template <class T>
  void ReadArgument(std::string_view argument, T& setting) const {
    if (T said{}; ConfigReader::ReadArgs(&args_, argument, said)) setting = said;
  }

  const Json* config_;
  const std::vector<std::string>& args_;
};

}  // namespace

std::string MMOServerInstance::CertificateError(const Json& config, const std::vector<std::string>& arguments) {
  const Settings read(&config, arguments);
  bool usesWebSocket = false, isSecure = false;
  std::string certificate;
  read(CONFIG_USE_WEB_SOCKET, ARG_USE_WEB_SOCKET, usesWebSocket);
  read(CONFIG_WEB_SOCKET_SECURE, ARG_WEB_SOCKET_SECURE, isSecure);
  read(CONFIG_WEB_SOCKET_CERT_PATH, ARG_WEB_SOCKET_CERT_PATH, certificate);
  return usesWebSocket && isSecure && certificate.empty()
             ? Str(CONFIG_WEB_SOCKET_SECURE, " needs a certificate: ", CONFIG_WEB_SOCKET_CERT_PATH, " has to name it.")
             : "";
}

static constexpr const char* PASSWORD_VARIABLE = "KALVORA_WEB_SOCKET_CERT_PASSWORD";
void MMOServerInstance::HideSecrets(std::vector<std::string>& arguments) {
  const auto found = std::ranges::find(arguments, ARG_WEB_SOCKET_CERT_PASSWORD);
  if (found == arguments.end() || found + 1 == arguments.end()) return;
  setenv(PASSWORD_VARIABLE, found[1].c_str(), 1);
  arguments.erase(found, found + 2);
}

void MMOServerInstance::ReadSettings(const Json* config, const std::vector<std::string>& args) {
  const Settings read(config, args);
  // As soon as the command line names one server, it alone decides which run in this program: all programs of a game
  // share one configuration.
  constexpr std::string_view WHICH[] = {ARG_START_CENTRAL_SERVER, ARG_START_MAP_SPAWN_SERVER, ARG_START_MAP_SERVER,
                                        ARG_START_DATABASE_SERVER};
  const bool isSaid = std::ranges::any_of(WHICH, [&](auto each) { return ConfigReader::IsArgsProvided(&args, each); });
  const Settings which(isSaid ? nullptr : config, args);
  which(CONFIG_START_CENTRAL_SERVER, ARG_START_CENTRAL_SERVER, startCentralOnAwake);
  which(CONFIG_START_MAP_SPAWN_SERVER, ARG_START_MAP_SPAWN_SERVER, startMapSpawnOnAwake);
  which(CONFIG_START_MAP_SERVER, ARG_START_MAP_SERVER, startMapOnAwake);
  which(CONFIG_START_DATABASE_SERVER, ARG_START_DATABASE_SERVER, startDatabaseOnAwake);

  read(CONFIG_USE_WEB_SOCKET, ARG_USE_WEB_SOCKET, useWebSocket);
  read(CONFIG_WEB_SOCKET_SECURE, ARG_WEB_SOCKET_SECURE, webSocketSecure);
  read(CONFIG_WEB_SOCKET_SSL_PROTOCOL, ARG_WEB_SOCKET_SSL_PROTOCOL, webSocketSslProtocols);
  read(CONFIG_WEB_SOCKET_CERT_PATH, ARG_WEB_SOCKET_CERT_PATH, webSocketCertPath);
  ConfigReader::ReadConfigs(config, CONFIG_WEB_SOCKET_CERT_PASSWORD, webSocketCertPassword, webSocketCertPassword);
  if (const char* password = std::getenv(PASSWORD_VARIABLE)) webSocketCertPassword = password;
  ConfigReader::ReadArgs(&args, ARG_WEB_SOCKET_CERT_PASSWORD, webSocketCertPassword, webSocketCertPassword);

  // ---- the central server, and where the other servers find it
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
  const auto find = [](const std::string& id, bool isPlayed) {
    BaseMapInfo* found = GameInstance::MapInfos().Get(id);
    if (found || id.empty() || !isPlayed) return found;
    std::string all;
    for (const auto& [known, map] : GameInstance::MapInfos()) all += Str(all.empty() ? "" : ", ", known);
    engine::LogError("MMOServerInstance", Str("There is no map ", id, ", only ", all));
    return found;
  };
  for (const std::string& id : maps)
    if (BaseMapInfo* found = find(id, startMapSpawnOnAwake)) spawn.spawningMaps.push_back(found);

  read(CONFIG_MAP_PORT, ARG_MAP_PORT, map.networkPort);
  read(CONFIG_MAP_MAX_CONNECTIONS, ARG_MAP_MAX_CONNECTIONS, map.maxConnections);
  std::string mapId = startingMap ? startingMap->Id() : "";
  read(CONFIG_MAP_ID, ARG_MAP_ID, mapId);
  startingMap = find(mapId, startMapOnAwake);
  read(CONFIG_INSTANCE_ID, ARG_INSTANCE_ID, map.MapInstanceId);
  read(CONFIG_INSTANCE_POSITION_X, ARG_INSTANCE_POSITION_X, map.MapInstanceWarpToPosition.x);
  read(CONFIG_INSTANCE_POSITION_Y, ARG_INSTANCE_POSITION_Y, map.MapInstanceWarpToPosition.y);
  read(CONFIG_INSTANCE_POSITION_Z, ARG_INSTANCE_POSITION_Z, map.MapInstanceWarpToPosition.z);
  read(CONFIG_INSTANCE_OVERRIDE_ROTATION, ARG_INSTANCE_OVERRIDE_ROTATION, map.MapInstanceWarpOverrideRotation);
  read(CONFIG_INSTANCE_ROTATION_X, ARG_INSTANCE_ROTATION_X, map.MapInstanceWarpToRotation.x);
  read(CONFIG_INSTANCE_ROTATION_Y, ARG_INSTANCE_ROTATION_Y, map.MapInstanceWarpToRotation.y);
  read(CONFIG_INSTANCE_ROTATION_Z, ARG_INSTANCE_ROTATION_Z, map.MapInstanceWarpToRotation.z);

  // ---- the database service: where it listens, and where the other servers find it
  read(CONFIG_DATABASE_OPTION_INDEX, ARG_DATABASE_OPTION_INDEX, databaseOptionIndex);
  read(CONFIG_DATABASE_ADDRESS, ARG_DATABASE_ADDRESS, databaseNetworkManager->networkAddress);
  read(CONFIG_DATABASE_PORT, ARG_DATABASE_PORT, databaseNetworkManager->networkPort);
  ReadDatabaseSettings(config);
}

void MMOServerInstance::ReadDatabaseSettings(const Json* config) {
  std::vector<std::string> machines;
  ConfigReader::ReadConfigs(config, CONFIG_SERVER_ADDRESSES, machines);
  machines.emplace_back("127.0.0.1");  // this machine's own servers connect from here
  databaseNetworkManager->transportOptions.onlyFrom = machines;
  centralNetworkManager->Cluster().transportOptions.onlyFrom = machines;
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

}  // namespace Kalvora::MMO
