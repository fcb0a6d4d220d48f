// Which machines a host's settings let in, and who can read the settings.
#include "engine/base/Log.h"
#include "gamedata/MapInfo.h"
#include "online/cluster/ClusterServer.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/database/MySQLDatabase.h"
#include "online/database/SQLiteDatabase.h"
#include "online/host/MMOServerInstance.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/map/MapNetworkManager.h"
#include "online/map/MapSpawnNetworkManager.h"
#include "tests/kit/IdleClock.h"
#include "tests/kit/Loopback.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora::MMO;
using testing::ElementsAre;

namespace {

struct HostSettings {
  template <class Part>
  static Part& Make() {
    engine::GameObject& object = engine::CreateObject("Server");
    object.SetActive(false);
    return object.AddComponent<Part>();
  }
  HostSettings() {
    servers.centralNetworkManager = &Make<CentralNetworkManager>();
    servers.databaseNetworkManager = &Make<DatabaseNetworkManager>();
    servers.mapNetworkManager = &Make<MapNetworkManager>();
    servers.mapSpawnNetworkManager = &Make<MapSpawnNetworkManager>();
  }
  void Read(const std::string& config, const std::vector<std::string>& arguments = {}) {
    std::string error;
    const engine::Json json = engine::Json::Parse(config, error);
    EXPECT_EQ(error, "");
    servers.ReadSettings(&json, arguments);
  }
  // For the central server. Players reach it by its own transport, which is encrypted.
  void Use(engine::LoopbackNetwork& network) {
    servers.databaseNetworkManager->transportFactory = servers.centralNetworkManager->Cluster().transportFactory =
        [&](const auto& options) { return network.MakeTransport(options); };
    servers.centralNetworkManager->networkPort = 0;
  }
  TestFolder folder;
  TestApp game{{}, {.data = folder.path}};
  Kalvora::GameInstance& instance = MakeGameInstance();
  MMOServerInstance& servers = Make<MMOServerInstance>();
};

// From the file, or from the command line.
TEST(ServersOfAHost, FollowEachSetting) {
  HostSettings settings;
  auto& map = settings.game.assets.Create<Kalvora::MapInfo>("Hills");
  map.scene.sceneName = "Hills";
  Kalvora::GameInstance::AddMapInfos({&map});
  const MMOServerInstance& all = settings.servers;
  const auto& [central, spawn, played, service] = std::tie(*all.centralNetworkManager, *all.mapSpawnNetworkManager,
                                                           *all.mapNetworkManager, *all.databaseNetworkManager);
  auto& file = HostSettings::Make<SQLiteDatabase>();
  auto& mysql = HostSettings::Make<MySQLDatabase>();
  service.databaseOptions = {&file, &mysql};
  settings.Read(R"({
    "startMapServer": true, "startMapSpawnServer": true, "startDatabaseServer": true,
    "useWebSocket": true, "webSocketSecure": true, "webSocketCertPath": "a.pem", "webSocketCertPassword": "pass",
    "centralAddress": "10.0.0.1", "centralPort": 6001, "centralMaxConnections": 50, "clusterPort": 6011,
    "machineAddress": "10.0.0.2", "mapSpawnMillisecondsTimeout": 5000, "mapSpawnPort": 6021, "spawnExePath": "run",
    "notSpawnInBatchMode": true, "spawnStartPort": 9000, "spawnMaps": ["Hills"],
    "mapMaxConnections": 30, "databaseOptionIndex": 1, "databaseFile": ":memory:",
    "databaseManagerAddress": "10.0.0.3", "databaseManagerPort": 6101,
    "mysql": { "address": "10.0.0.4", "port": 3307, "username": "game", "password": "key", "dbName": "world" } })",
                {"-mapId", "Hills", "-mapPort", "9100", "-instanceId", "Hills/party/7", "-instancePositionX", "-1.5",
                 "-instancePositionY", "2", "-instancePositionZ", "3", "-instanceOverrideRotation", "true",
                 "-instanceRotationY", "90"});  // as the map-spawn server starts it
  const auto show = [](const auto&... values) { return (engine::Str(values, ' ') + ...); };
  EXPECT_EQ(show(all.startMapOnAwake, all.startMapSpawnOnAwake, all.startDatabaseOnAwake, all.startCentralOnAwake),
            "true true true false ");
  EXPECT_EQ(show(all.useWebSocket, all.webSocketSecure, all.webSocketCertPath, all.webSocketCertPassword),
            "true true a.pem pass ");
  EXPECT_EQ(
      show(central.networkPort, central.maxConnections, central.clusterServerPort, central.mapSpawnMillisecondsTimeout),
      "6001 50 6011 5000 ");
  EXPECT_EQ(show(spawn.clusterServerAddress, spawn.clusterServerPort, spawn.machineAddress, spawn.networkPort,
                 spawn.exePath, spawn.notSpawnInBatchMode, spawn.startPort, spawn.spawningMaps.size()),
            "10.0.0.1 6011 10.0.0.2 6021 run true 9000 1 ");
  EXPECT_EQ(show(played.clusterServerAddress, played.clusterServerPort, played.machineAddress, played.networkPort,
                 played.maxConnections, played.mapSpawnMillisecondsTimeout, all.startingMap->Id()),
            "10.0.0.1 6011 10.0.0.2 9100 30 5000 Hills ");
  const auto& [x, y, z] = played.MapInstanceWarpToPosition;
  EXPECT_EQ(
      show(played.MapInstanceId, x, y, z, played.MapInstanceWarpOverrideRotation, played.MapInstanceWarpToRotation.y),
      "Hills/party/7 -1.5 2 3 true 90 ");
  EXPECT_EQ(show(all.databaseOptionIndex, service.networkAddress, service.networkPort, file.dbPath),
            "1 10.0.0.3 6101 :memory: ");
  EXPECT_EQ(show(mysql.address, mysql.port, mysql.username, mysql.password, mysql.dbName),
            "10.0.0.4 3307 game key world ");
}

// An empty list would let in everybody.
TEST(ServersOfAHost, LetNobodyButTheGamesMachinesToItsServers) {
  const engine::LogCapture log;
  HostSettings settings;
  for (const char* nobody : {"{}", R"({"serverAddresses": []})", R"({"serverAddresses": "10.0.0.2"})"}) {
    settings.Read(nobody);
    EXPECT_THAT(settings.servers.databaseNetworkManager->transportOptions.onlyFrom, ElementsAre("127.0.0.1")) << nobody;
    EXPECT_THAT(settings.servers.centralNetworkManager->Cluster().transportOptions.onlyFrom, ElementsAre("127.0.0.1"));
  }
  EXPECT_TRUE(log.Has("serverAddresses has to be a list of texts"));
  settings.Read(R"({"serverAddresses": ["10.0.0.2"]})");
  EXPECT_THAT(settings.servers.databaseNetworkManager->transportOptions.onlyFrom, ElementsAre("10.0.0.2", "127.0.0.1"));
}

TEST(ServersOfAHost, OfTheWrongKindChangeNothing) {
  const engine::LogCapture log;
  HostSettings settings;
  settings.servers.mapNetworkManager->machineAddress = "10.0.0.1";
  settings.Read(R"({"machineAddress": 7, "mapPort": 8005})", {"-mapPort", "many"});
  EXPECT_EQ(settings.servers.mapNetworkManager->machineAddress, "10.0.0.1");
  EXPECT_EQ(settings.servers.mapNetworkManager->networkPort, 8005);
}

TEST(ServersOfAHost, KeepThePasswordOutOfProcessLists) {
  std::vector<std::string> arguments{"-webSocketSecure", "-webSocketCertPassword", "secret", "-mapId", "Fen"};
  MMOServerInstance::HideSecrets(arguments);
  EXPECT_THAT(arguments, ElementsAre("-webSocketSecure", "-mapId", "Fen"));
  const engine::LogCapture log;  // expects the complaint that there is no such map
  HostSettings started;          // as the map-spawn server starts it
  started.Read("{}", arguments);
  EXPECT_EQ(started.servers.webSocketCertPassword, "secret");
  unsetenv("KALVORA_WEB_SOCKET_CERT_PASSWORD");
}

TEST(ServersOfAHost, DontStartWithAMisspeltSwitch) {
  const engine::LogCapture log;
  TestFolder folder;
  TestApp server({}, {.assets = KALVORA_SOURCE_DIR "/tests/online/game/assets", .data = folder.path});
  const engine::App::Use use(server);
  MMOServerInstance::StartedWith().arguments = {"-startCentralServer", "-centralPrt", "6001"};
  server.scenes.LoadNow("Servers");
  server.Frames(10);
  EXPECT_TRUE(server.IsQuitting());
  EXPECT_TRUE(log.Has("-centralPrt"));
}

// The map-spawn server starts map servers with its own settings. Here that program is a script, which writes them down.
TEST(ServersOfAHost, PassOnTheirSettings) {
  TestFolder folder;
  engine::LoopbackNetwork network;
  const std::string config = folder.path / "server.json", program = folder.path / "play", told = folder.path / "told";
  engine::ReplaceFile(config, R"({ "spawnMaps": ["Village"] })");
  engine::ReplaceFile(program, "#!/bin/sh\necho \"$@\" >'" + told + "'");
  std::filesystem::permissions(program, std::filesystem::perms::owner_all);
  TestApp server({}, {.assets = KALVORA_SOURCE_DIR "/tests/online/game/assets", .data = folder.path});
  const engine::App::Use use(server);
  MMOServerInstance::StartedWith() = {program, config, {"-startMapSpawnServer", "-databaseManagerPort", "6101"}};
  server.scenes.LoadNow("Servers");
  MapSpawnNetworkManager& spawner = *MMOServerInstance::Singleton()->mapSpawnNetworkManager;
  spawner.cluster.transportFactory = [&](const auto& options) { return network.MakeTransport(options); };
  std::string arguments;
  for (IdleClock clock; arguments.empty() && clock.Seconds() < 20; clock.Sleep(0.01)) {
    server.Frames(1);
    arguments = engine::ReadFile(told).value_or("");
  }
  for (const std::string& each : {"--config " + config, "--data " + folder.path.string(), std::string("-mapId Village"),
                                  std::string("-databaseManagerPort 6101")})
    EXPECT_THAT(arguments, testing::HasSubstr(each));
  spawner.StopSpawning();
}

// A certificate alone doesn't switch encryption on, but a host who names one believes so.
TEST(ServersOfAHost, WarnThatWebSocketIsNotEncryptedByItself) {
  for (const auto& [config, isWarned] : {std::pair(R"({"webSocketSecure": true})", false),
                                         {R"({"useWebSocket": true, "webSocketCertPath": "server.pem"})", true},
                                         {"{}", false}}) {
    const engine::LogCapture log;
    engine::LoopbackNetwork network;
    HostSettings settings;
    settings.Read(config, {"-startCentralServer"});
    settings.Use(network);
    EXPECT_TRUE(settings.servers.StartServers());
    EXPECT_EQ(log.Has("can be read on the way"), isWarned) << config;
    EXPECT_EQ(settings.servers.mapNetworkManager->useWebSocket, settings.servers.useWebSocket) << config;
  }
}

// Another game on this machine may have it.
TEST(ServersOfAHost, SayWhenTheirOwnPortIsTaken) {
  const engine::LogCapture log;
  engine::LoopbackNetwork network;
  const auto other = network.MakeTransport();
  EXPECT_TRUE(other->StartServer(6010, 1));
  HostSettings settings;
  settings.Read("{}", {"-startCentralServer"});
  settings.Use(network);
  EXPECT_FALSE(settings.servers.StartServers());
  EXPECT_TRUE(log.Has("clusterPort 6010"));
}

}  // namespace
