// The online game as it is hosted and played: the servers of assets/scenes/Servers.json, started as ./serve does, and
// players who start at their home screens. All run in this process, on one network.
//
//   OnlineGame online;                            everything but the map-spawn server, with the maps of the starter game
//   HomeScreen& game = online.Sit();
//   game.Click("Play online");
#pragma once

#include "core/LogGUI.h"
#include "engine/task/RunInBackground.h"
#include "online/cluster/ClusterServer.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/database/PasswordHashing.h"
#include "online/host/MMOServerInstance.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/lobby/MMOClientInstance.h"
#include "online/map/MapNetworkManager.h"
#include "tests/kit/HomeFriends.h"
#include "tests/kit/TestNet.h"

struct OnlineGame {
  OnlineGame() {
    engine::ReplaceFile(Config(), R"({ "clusterSecret": "the cluster's secret", "databaseFile": ":memory:" })");
    Host({"-startDatabaseServer", "-startCentralServer", "-startMapServer", "-mapId", "Willowmere"});
    Host({"-startMapServer", "-mapId", "Lanternfen", "-mapPort", "8001"});
    const auto isPlayed = [&](const char* map) {
      const auto type = Kalvora::MMO::CentralServerPeerType::MapServer;
      return servers[0]->instance->centralNetworkManager->Cluster().FindAppServer(type, map) != nullptr;
    };
    EXPECT_TRUE(Until([&] { return isPlayed("Willowmere") && isPlayed("Lanternfen"); })) << "the maps aren't played";
    // Turns the service's slow hashes off: they take real time.
    Kalvora::MMO::PasswordHashing::overrideHash = nullptr;
    Kalvora::MMO::PasswordHashing::overrideVerify = nullptr;
  }

  // Starts one more server, with these command-line switches.
  void Host(const std::vector<std::string>& arguments) {
    Server& server = *servers.emplace_back(std::make_unique<Server>(friends.folder.path));
    const engine::App::Use use(server.app);
    Kalvora::MMO::MMOServerInstance::StartedWith() = {{}, Config().string(), arguments};
    server.app.scenes.LoadNow("Servers");
    server.instance = Kalvora::MMO::MMOServerInstance::Singleton();
    engine::Destroy(*server.instance->CacheLogGUI());  // tests capture the log themselves
    auto& central = *server.instance->centralNetworkManager;
    auto& map = *server.instance->mapNetworkManager;
    central.transportFactory = map.transportFactory = Transports();
    central.Cluster().transportFactory = map.cluster.transportFactory = Transports();
    server.instance->databaseNetworkManager->transportFactory = Transports();
  }

  // Starts a player's program.
  HomeScreen& Sit() {
    HomeScreen& game = friends.Sit();
    game.Run([&] {
      const auto* player = Kalvora::MMO::MMOClientInstance::Singleton();
      player->centralNetworkManager->transportFactory = player->mapNetworkManager->transportFactory = Transports();
    });
    return game;
  }
  bool Until(const std::function<bool()>& holds, double seconds = 20) {
    constexpr double FRAME = 1.0 / 60;
    for (int frames = engine::RoundToInt(seconds * 60); frames > 0 && !holds();) {
      for (const auto& server : servers) server->app.Step(FRAME);
      friends.Until([] { return false; }, FRAME);
      // Hashing a password takes real time, so frames don't count while it lasts.
      if (std::ranges::any_of(servers, [](const auto& server) { return engine::HasBackgroundWork(server->app); }))
        std::this_thread::yield();
      else --frames;
    }
    return holds();
  }

  HomeFriends friends;  // the players and the network
  struct Server {
    TestApp app;
    Kalvora::MMO::MMOServerInstance* instance = nullptr;
    explicit Server(const std::filesystem::path& data)
        : app({}, {.assets = KALVORA_SOURCE_DIR "/assets", .data = data}) {}
  };
  std::vector<std::unique_ptr<Server>> servers;  // the first has Willowmere and the lobby, the second Lanternfen

 private:
  std::filesystem::path Config() const { return friends.folder.path / "server.json"; }
  TransportMaker Transports() {
    return [this](const engine::TransportOptions& options) { return friends.network.MakeTransport(options); };
  }
};
