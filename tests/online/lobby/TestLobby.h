// A central server, players in its lobby, and other servers on its cluster link. Each is a program of its own, on a
// network inside this process and stepped by hand.
//
//   TestLobby lobby;                                   has Ada's account, with the password "secret"
//   auto& ada = lobby.Join("Ada");                     has logged in
//   lobby.Ask(ada, Types::RequestCharacters).code
//   auto& village = lobby.AddServer({.extra = "Village", .port = 8000});       a registered map server
#pragma once

#include "gamedata/MapInfo.h"
#include "gamedata/PlayerCharacter.h"
#include "online/cluster/ClusterClient.h"
#include "online/cluster/ClusterServer.h"
#include "online/lobby/CentralNetworkManager.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/TestNet.h"
#include "tests/online/lobby/ScriptedDatabase.h"
#include "world/player/BasePlayerCharacterEntity.h"

struct ServerIdentity {
  Kalvora::MMO::CentralServerPeerType type = Kalvora::MMO::CentralServerPeerType::MapServer;
  std::string extra;
  int32_t port = 8000;
  std::string address = "10.0.0.1";
};

// Talks on the cluster link as a map server or a map-spawn server does.
class TestAppServer : public engine::Described<TestAppServer, engine::Component>, public Kalvora::MMO::IAppServer {
 public:
  static void Describe(engine::ClassBuilder<TestAppServer>&) {}
  ServerIdentity identity;
  Kalvora::MMO::ClusterClient cluster{*this};
  TestAppServer() {  // agrees to start any map or instance
    cluster.OnRequest(Kalvora::MMO::MMORequestTypes::RequestSpawnMap, this,
                      {[](const auto&, const auto&, const auto& result) { result(engine::AckCode::Success); }});
  }

  std::string ClusterServerAddress() const override { return identity.address; }
  int32_t ClusterServerPort() const override { return 6010; }
  std::string AppAddress() const override { return identity.address; }
  int32_t AppPort() const override { return identity.port; }
  std::string AppExtra() const override { return identity.extra; }
  Kalvora::MMO::CentralServerPeerType PeerType() const override { return identity.type; }
};

class TestLobby {
 public:
  using Central = Kalvora::MMO::CentralNetworkManager;
  using Types = Kalvora::MMO::MMORequestTypes;
  using Player = NetProgram<Central>;
  using Server = NetProgram<TestAppServer>;
  static constexpr const char* SECRET = "the cluster's secret";

  TestLobby() : central({}, {}) {
    central.Run([&] {
      MakeData();
      Kalvora::MMO::ClusterSecret() = SECRET;
      database.emplace();
      database->accounts.push_back({.id = "ada", .name = "Ada", .password = "secret", .email = {}, .token = {}});
      EXPECT_TRUE(database->link.StartServer(network.MakeTransport(), 6100, 10));
      auto& client = engine::CreateObject("Database").AddComponent<Kalvora::MMO::DatabaseNetworkManager>();
      client.transportFactory = Transports();
      client.StartClient("", 6100);
      central.manager.database = &client;
      central.manager.transportFactory = Transports();
      central.manager.Cluster().transportFactory = Transports();
      EXPECT_TRUE(central.manager.StartServer());
    });
    Seconds(0.1);
  }
  ~TestLobby() {
    central.Run([&] { database.reset(); });
  }

  // ---- players
  Player& Visit(const std::string& house = "a house") {
    Player& player = *players.emplace_back(std::make_unique<Player>(TestFiles(), engine::AppOptions()));
    player.manager.transportFactory = Transports();
    player.Run([&] { player.manager.StartClient(house, 6000); });
    EXPECT_TRUE(Until([&] { return player.manager.IsClientConnected(); }));
    return player;
  }
  Player& Join(const std::string& name, const std::string& password = "secret") {
    Player& player = Visit("the house of " + name);
    EXPECT_EQ(Ask(player, Types::RequestUserLogin, {name, password}).code, engine::AckCode::Success);
    return player;
  }
  template <class Asked, class Answered>
  engine::Answer<Answered> Ask(Player& player, const engine::Request<Asked, Answered>& request,
                               const std::type_identity_t<Asked>& asked = {}, double seconds = 15) {
    return AskFrom(player, player.manager.client, request, asked, seconds);
  }

  // ---- servers
  Server& MakeServer(const ServerIdentity& identity) {
    Server& server = *servers.emplace_back(std::make_unique<Server>(TestFiles(), engine::AppOptions()));
    server.manager.identity = identity;
    server.manager.cluster.transportFactory = Transports();
    server.Run([&] {
      Kalvora::MMO::ClusterSecret() = SECRET;
      server.manager.cluster.OnAppStart();
    });
    return server;
  }
  Server& AddServer(const ServerIdentity& identity) {
    Server& server = MakeServer(identity);
    EXPECT_TRUE(Until([&] { return server.manager.cluster.IsRegistered(); })) << identity.extra;
    return server;
  }
  template <class Asked, class Answered>
  engine::Answer<Answered> Ask(Server& server, const engine::Request<Asked, Answered>& request,
                               const std::type_identity_t<Asked>& asked = {}, double seconds = 15) {
    return AskFrom(server, server.manager.cluster, request, asked, seconds);
  }

  // ---- time
  void Frame() {
    constexpr double FRAME = 1.0 / 30;
    network.Advance(FRAME);
    central.app.Step(FRAME);
    for (const auto& player : players) player->app.Step(FRAME);
    for (const auto& server : servers) server->app.Step(FRAME);
  }
  void Seconds(double seconds) {
    for (int frames = engine::RoundToInt(seconds * 30); frames > 0; --frames) Frame();
  }
  bool Until(const std::function<bool()>& holds, double seconds = 5) {
    for (int frames = engine::RoundToInt(seconds * 30); frames > 0 && !holds(); --frames) Frame();
    return holds();
  }

  TransportMaker Transports() {
    return [this](const engine::TransportOptions& options) { return network.MakeTransport(options); };
  }

  engine::LoopbackNetwork network;
  NetProgram<Central> central;
  std::optional<ScriptedDatabase> database;
  std::vector<std::unique_ptr<Player>> players;
  std::vector<std::unique_ptr<Server>> servers;

 private:
  template <class Program, class Asked, class Answered>
  engine::Answer<Answered> AskFrom(Program& program, engine::NetworkLink& link,
                                   const engine::Request<Asked, Answered>& request, const Asked& asked,
                                   double seconds) {
    const auto answer = program.Run([&] { return link.Ask(engine::SERVER_CONNECTION, request, asked); });
    Until([&] { return answer.IsDone(); }, seconds);
    EXPECT_TRUE(answer.Succeeded()) << "request " << request.id << " was not answered";
    return answer.Succeeded() ? answer.Result() : engine::Answer<Answered>();
  }

  // Game data: knights, who begin in the village, and two maps.
  void MakeData() {
    using namespace Kalvora;
    MakeGameInstance();
    engine::Assets& assets = central.app.assets;
    auto& knight = assets.Create<PlayerCharacter>("Knight");
    for (const char* name : {"Village", "Forest"}) {
      auto& map = assets.Create<MapInfo>(name);
      map.scene.sceneName = std::string("scene of the ") + name;
      GameInstance::AddMapInfos({&map});
      if (!knight.startMap) knight.startMap = &map;
    }
    auto& body = assets.CreateTemplate("Body").AddComponent<BasePlayerCharacterEntity>();
    body.characterDatabases = {&knight};
    GameInstance::AddCharacters({&knight});
    GameInstance::AddCharacterEntities({&body});
  }
};
