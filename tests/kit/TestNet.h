// One line makes a host and its clients: programs of their own, with their own assets and clocks, joined by a network
// inside this process and stepped by hand.
//
//   TestNet net({.clients = 2, .files = {{"props/Door", R"({ "DoorEntity": {} })"}}});      all have entered and are ready
//   const uint32_t id = net.host.Run([&] { ... return door->ObjectId(); });                 inside the host's program
//   net.Seconds(1);
//   EXPECT_TRUE(net.clients[0]->manager.Find<DoorEntity>(id)->isOpen.Get());
//
// TestNet<MyManager> uses another manager. A line may be slow, lose and reorder; real transports go over the loop-back
// address.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <vector>

#include "engine/net/WorldNetworkManager.h"
#include "tests/kit/IdleClock.h"
#include "tests/kit/Loopback.h"
#include "tests/kit/TestApp.h"

using TransportMaker = std::function<std::unique_ptr<engine::Transport>(const engine::TransportOptions&)>;

template <class Manager = engine::WorldNetworkManager>
struct NetProgram {
  NetProgram(const TestFiles& files, const engine::AppOptions& options)
      : app(files, options),
        manager(Run([] { return std::ref(engine::CreateObject("NetworkManager").AddComponent<Manager>()); })) {}

  // Does something as this program.
  template <class Work>
  decltype(auto) Run(const Work& work) {
    const engine::App::Use use(app);
    return work();
  }

  TestApp app;
  Manager& manager;
};

struct NetOptions {
  int clients = 1;
  engine::LoopbackLine line = {};
  TestFiles files = {};
  engine::AppOptions app = {};                                     // .assets: a real folder instead of files
  std::string scene = {};                                          // online
  std::function<void(engine::WorldNetworkManager&)> prepare = {};  // each manager, before it starts
  bool dedicated = false;                                          // a server without a player of its own
  TransportMaker transport = {};                                   // a real one instead of the network in here
};

template <class Manager = engine::WorldNetworkManager>
class TestNet {
 public:
  using Program = NetProgram<Manager>;

  explicit TestNet(const NetOptions& options) : host(options.files, options.app), options_(options) {
    network.SetLine(options.line);
    Prepare(host);
    const bool started =
        host.Run([&] { return options.dedicated ? host.manager.StartServer() : host.manager.StartHost(); });
    EXPECT_TRUE(started);
    for (int i = 0; i < options.clients; ++i) Join();
    EXPECT_TRUE(Until([&] { return ReadyPlayers() == options.clients + (options.dedicated ? 0 : 1); }))
        << "not all are ready";
  }

  // Adds a client, which begins to connect.
  Program& Join() {
    clients.push_back(std::make_unique<Program>(options_.files, options_.app));
    Program& client = *clients.back();
    Prepare(client);
    // On the loop-back network the server sees the address that a client calls as the client's own.
    const std::string home = options_.transport ? "localhost" : engine::Str("house ", clients.size());
    client.Run([&] { return client.manager.StartClient(home, host.manager.server.Port()); });
    return client;
  }
  int ReadyPlayers() const {
    int ready = 0;
    for (const engine::NetworkPlayer* player : host.manager.Players()) ready += player->isReady;
    return ready;
  }

  void Frame() {
    constexpr double FRAME = 1.0 / 60;
    if (options_.transport) clock_.Sleep(0.001);
    else network.Advance(FRAME);
    host.app.Step(FRAME);
    for (const auto& client : clients) client->app.Step(FRAME);
  }
  void Seconds(double seconds) {
    for (int frames = engine::RoundToInt(seconds * 60); frames > 0; --frames) Frame();
  }
  // With real transports the seconds are real time.
  bool Until(const std::function<bool()>& holds, double seconds = 20) {
    const double end = clock_.Seconds() + seconds;
    for (int frames = engine::RoundToInt(seconds * 60); options_.transport ? clock_.Seconds() < end : frames > 0;
         --frames) {
      if (holds()) return true;
      Frame();
    }
    return holds();
  }

  engine::LoopbackNetwork network;
  Program host;
  std::vector<std::unique_ptr<Program>> clients;

 private:
  void Prepare(Program& program) {
    program.manager.transportFactory =
        options_.transport ? options_.transport
                           : [this](const engine::TransportOptions& options) { return network.MakeTransport(options); };
    program.manager.networkPort = 0;
    program.manager.maxConnections = 100;
    program.manager.onlineScene = options_.scene;
    if (options_.prepare) program.Run([&] { options_.prepare(program.manager); });
  }

  NetOptions options_;
  IdleClock clock_;
};
