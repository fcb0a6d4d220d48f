// Which machines a host's settings let in, and who can read the settings.
#include "engine/base/Log.h"
#include "online/cluster/ClusterServer.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/host/MMOServerInstance.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/map/MapNetworkManager.h"
#include "online/map/MapSpawnNetworkManager.h"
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
  void Use(engine::LoopbackNetwork& network) {  // for the central server
    CentralNetworkManager& central = *servers.centralNetworkManager;
    central.transportFactory = servers.databaseNetworkManager->transportFactory =
        central.Cluster().transportFactory = [&](const auto& options) { return network.MakeTransport(options); };
    central.networkPort = 0;
  }
  TestFolder folder;
  TestApp game{{}, {.data = folder.path}};
  Kalvora::GameInstance& instance = MakeGameInstance();
  MMOServerInstance& servers = Make<MMOServerInstance>();
};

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
