// The online game in one process: database service, central server, map servers and players' programs, on a network
// inside it and stepped by hand. Only two things are simpler than in the real game: accounts need no password, and the
// map-spawn server starts map servers in this process.
//
//   OnlineTown town;                              a village and a forest, each on its own map server, and a cave
//   OnlineTown::Player& ada = town.Join("Ada");   has an account and a knight, who stands in the village
//   town.HeroAt(town.village, "Ada")->SetGold(5);
//   town.Forget(ada);                             her program dies without leaving
//   town.Add("Cave")                              one more map server
//
// A knight begins with 100 gold and three apples. `data` adds game data to all programs; `assets` replaces all of it.
#pragma once

#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/physics/Colliders3D.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MapInfo.h"
#include "gamedata/PlayerCharacter.h"
#include "net/server/ServerUsers.h"
#include "online/cluster/ClusterServer.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/database/MySQLDatabase.h"
#include "online/database/SQLiteDatabase.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/lobby/MMOClientInstance.h"
#include "online/map/MapNetworkManager.h"
#include "online/map/MapPersistence.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/TestNet.h"
#include "world/player/BasePlayerCharacterEntity.h"

class OnlineTown {
 public:
  using Hero = Kalvora::BasePlayerCharacterEntity;
  using MapManager = Kalvora::MMO::MapNetworkManager;
  using Lobby = Kalvora::MMO::CentralNetworkManager;
  using Service = Kalvora::MMO::DatabaseNetworkManager;
  using MapServer = NetProgram<MapManager>;
  using Central = NetProgram<Lobby>;
  static constexpr const char* SECRET = "the cluster's secret";

  struct Player : NetProgram<MapManager> {
    std::string name, house;  // house: the address that servers see
    Kalvora::MMO::MMOClientInstance* instance = nullptr;
    explicit Player(const engine::AppOptions& options) : NetProgram({}, options) {}
    Hero* Me() {
      return Run([] { return Kalvora::GameInstance::PlayingCharacterEntity().Get(); });
    }
  };

  // The addresses of the MariaDB cluster to use, or null for SQLite.
  static const char* Nodes() { return std::getenv("KALVORA_NODES"); }

  // With a file, the database outlives its service.
  explicit OnlineTown(std::function<void()> data = {}, std::string file = ":memory:", const char* assets = nullptr)
      : data_(std::move(data)), file_(std::move(file)) {
    if (assets) options_.assets = assets;
    StartDatabase();
    StartCentral();
    StartSpawner();
    Add("Village");
    Add("Forest");
    EXPECT_TRUE(Until([&] { return IsPlayed("Village") && IsPlayed("Forest"); })) << "the maps aren't played";
  }

  // ---- servers
  MapServer& Add(const std::string& mapId) { return Add({.mapId = mapId}); }
  MapServer& Add(const Kalvora::MMO::RequestSpawnMapMessage& map) {
    MapServer& server = *servers.emplace_back(std::make_unique<MapServer>(TestFiles(), options_));
    server.Run([&] {
      MakeData();
      MapManager& manager = server.manager;
      manager.database = &DatabaseClient();
      manager.cluster.transportFactory = Transports();
      manager.MapInstanceId = map.instanceId;
      manager.MapInstanceWarpToPosition = map.instanceWarpPosition;
      manager.MapInstanceWarpOverrideRotation = map.instanceWarpOverrideRotation;
      manager.MapInstanceWarpToRotation = map.instanceWarpRotation;
      manager.SetMapInfo(map.mapId);
      Prepare(manager, nextPort_++);
      EXPECT_TRUE(manager.StartServer());
    });
    return server;
  }
  MapServer* Find(const std::string& extra) const {  // the server of that map or instance; null: none
    for (const auto& server : servers)
      if (server->Run([&] { return server->manager.AppExtra(); }) == extra) return server.get();
    return nullptr;
  }
  MapServer& At(const std::string& extra) const {
    MapServer* server = Find(extra);
    if (!server) throw std::runtime_error("nobody plays " + extra);
    return *server;
  }
  // Ends a map server at once, without saving or a goodbye.
  void Kill(const std::string& extra) {
    const MapServer* server = &At(extra);
    std::erase_if(servers, [&](const auto& each) { return each.get() == server; });
  }
  void KillDatabase() { database.reset(); }
  void StartDatabase() {
    database = std::make_unique<NetProgram<Service>>(TestFiles(), options_);
    database->Run([&] {
      engine::GameObject& object = engine::CreateObject("Tables");
      if (const char* nodes = Nodes()) {
        auto& cluster = object.AddComponent<Kalvora::MMO::MySQLDatabase>();
        cluster.address = nodes;
        database->manager.database = &cluster;
      } else {
        auto& file = object.AddComponent<Kalvora::MMO::SQLiteDatabase>();
        file.dbPath = file_;
        database->manager.database = &file;
      }
      MakeData();
      Prepare(database->manager, DATABASE_PORT);
      EXPECT_TRUE(database->manager.StartServer());
    });
  }
  void KillSpawner() { spawner_.reset(); }
  void StartSpawner() { spawner_.emplace(*this); }
  void KillCentral() { central.reset(); }
  void StartCentral() {
    central = std::make_unique<Central>(TestFiles(), options_);
    central->Run([&] {
      MakeData();
      central->manager.database = &DatabaseClient();
      central->manager.Cluster().transportFactory = Transports();
      Prepare(central->manager, LOBBY_PORT);
      EXPECT_TRUE(central->manager.StartServer());
    });
  }
  bool IsPlayed(const std::string& mapId) {
    return central->Run([&] {
      return central->manager.Cluster().FindAppServer(Kalvora::MMO::CentralServerPeerType::MapServer, mapId) != nullptr;
    });
  }

  // ---- players
  Player& AddPlayer(const std::string& name) {  // starts a program that isn't connected yet
    Player& player = *players.emplace_back(std::make_unique<Player>(options_));
    player.name = name;
    player.house = "the house of " + name;
    player.Run([&] {
      MakeData();
      Prepare(player.manager, 0);
    });
    return player;
  }
  Player& GoToLobby(const std::string& name) {  // a program that connects to the lobby
    Player& player = AddPlayer(name);
    player.Run([&] {
      engine::GameObject& object = engine::CreateObject("Player");
      object.SetActive(false);
      player.instance = &object.AddComponent<Kalvora::MMO::MMOClientInstance>();
      player.instance->centralNetworkManager = &engine::CreateObject("Lobby").AddComponent<Lobby>();
      player.instance->mapNetworkManager = &player.manager;
      Prepare(*player.instance->centralNetworkManager, LOBBY_PORT);
      object.SetActive(true);
      player.instance->StartCentralClient(player.house, LOBBY_PORT);
    });
    return player;
  }
  // A program that has logged in. The first time, its account and a knight of that name are made.
  Player& LogIn(const std::string& name) {
    const std::string userId = "user " + name, token = engine::Str("token ", ++tokens_);
    database->Run([&] {
      auto& tables = *database->manager.database;
      if (!tables.Run("SELECT id FROM users WHERE id = ?", {userId}).HasRows())
        tables.Run(
            "INSERT INTO users (id, username, usernameKey, password, email, accessToken) VALUES (?, ?, ?, '', '', '')",
            {userId, name, name});
    });
    const auto saved = central->Run([&] { return central->manager.database->UpdateAccessTokenAsync({userId, token}); });
    EXPECT_TRUE(Until([&] { return saved.IsDone(); }));

    Player& player = GoToLobby(name);
    EXPECT_TRUE(Until([&] { return player.instance->IsConnectedToCentralServer(); }));
    Ask<Kalvora::MMO::ResponseValidateAccessTokenMessage>(
        player, [&](Instance& lobby, auto then) { lobby.RequestValidateAccessToken(userId, token, then); });
    if (Characters(player).empty()) {
      Kalvora::PlayerCharacterData knight;
      knight.SetCharacterName(name);
      knight.SetDataId(Kalvora::GenericUtils::GenerateHashId("Knight"));
      knight.SetEntityId(static_cast<int32_t>(engine::NameHash("Body")));
      Ask<Kalvora::MMO::ResponseCreateCharacterMessage>(
          player, [&](Instance& lobby, auto then) { lobby.RequestCreateCharacter(knight, then); });
    }
    return player;
  }
  std::vector<std::shared_ptr<Kalvora::PlayerCharacterData>> Characters(Player& player) {
    return Ask<Kalvora::MMO::ResponseCharactersMessage>(
               player, [](Instance& lobby, auto then) { lobby.RequestCharacters(then); })
        .characters;
  }
  // Chooses the knight in the lobby and connects to its map server, which may still refuse.
  void Enter(Player& player) {
    const std::string id = Characters(player).at(0)->Id();
    const auto map = Ask<Kalvora::MMO::ResponseSelectCharacterMessage>(
        player, [&](Instance& lobby, auto then) { lobby.RequestSelectCharacter(id, then); });
    EXPECT_EQ(map.message, Kalvora::UITextKeys::NONE) << engine::EnumName(map.message);
    player.Run([&] { player.instance->StartMapClient(map.sceneName, player.house, map.networkPort); });
  }
  // Logs in, enters, and waits until the knight stands in the world.
  Player& Join(const std::string& name) {
    Player& player = LogIn(name);
    Enter(player);
    EXPECT_TRUE(Until([&] { return player.Me() != nullptr; })) << name << " isn't in the game";
    return player;
  }
  void Forget(const Player& player) {
    std::erase_if(players, [&](const auto& each) { return each.get() == &player; });
  }
  Hero* HeroAt(const std::string& extra, const std::string& name) {  // that server's copy of a hero; or null
    MapServer* server = Find(extra);
    if (!server) return nullptr;
    return server->Run([&]() -> Hero* {
      for (Hero* hero : engine::App::Current().scenes.FindAll<Hero>())
        if (hero->CharacterName() == name) return hero;
      return nullptr;
    });
  }

  // ---- time
  void Frame() {
    constexpr double FRAME = 1.0 / 30;
    network.Advance(FRAME);
    now_ += FRAME;
    if (database) database->app.Step(FRAME);
    if (central) central->app.Step(FRAME);
    if (spawner_) spawner_->app.Step(FRAME);
    for (size_t i = 0; i < servers.size(); ++i) servers[i]->app.Step(FRAME);
    for (const auto& player : players) player->app.Step(FRAME);
    std::erase_if(servers, [](const auto& server) { return server->app.IsQuitting(); });
  }
  void Seconds(double seconds) {
    for (int frames = engine::RoundToInt(seconds * 30); frames > 0; --frames) Frame();
  }
  bool Until(const std::function<bool()>& holds, double seconds = 20) {
    for (int frames = engine::RoundToInt(seconds * 30); frames > 0 && !holds(); --frames) Frame();
    return holds();
  }

  engine::LoopbackNetwork network;
  std::unique_ptr<NetProgram<Service>> database;
  std::unique_ptr<Central> central;
  std::vector<std::unique_ptr<MapServer>> servers;
  std::vector<std::unique_ptr<Player>> players;

 private:
  using Instance = Kalvora::MMO::MMOClientInstance;
  static constexpr int32_t DATABASE_PORT = 6100, LOBBY_PORT = 6000, CLUSTER_PORT = 6010;

  // The map-spawn server, which starts map servers in this process.
  struct SpawnServer : Kalvora::MMO::IAppServer {
    std::string ClusterServerAddress() const override { return "a machine"; }
    int32_t ClusterServerPort() const override { return CLUSTER_PORT; }
    std::string AppAddress() const override { return "a machine"; }
    int32_t AppPort() const override { return 6020; }
    std::string AppExtra() const override { return {}; }
    Kalvora::MMO::CentralServerPeerType PeerType() const override {
      return Kalvora::MMO::CentralServerPeerType::MapSpawnServer;
    }
  };
  struct Spawner : SpawnServer {
    TestApp app;
    std::unique_ptr<Kalvora::MMO::ClusterClient> cluster;
    explicit Spawner(OnlineTown& town) {
      const engine::App::Use use(app);
      using namespace Kalvora::MMO;
      town.SetClock();
      ClusterSecret() = SECRET;
      cluster = std::make_unique<ClusterClient>(*this);
      cluster->transportFactory = town.Transports();
      cluster->OnRequest(MMORequestTypes::RequestSpawnMap, cluster.get(),
                         {[&town](const engine::RequestHandlerData&, const RequestSpawnMapMessage& asked,
                                  const engine::RequestResult<ResponseSpawnMapMessage>& result) {
                           town.Add(asked);
                           result(engine::AckCode::Success, {{}, asked.instanceId, asked.requestId});
                         }});
      cluster->OnAppStart();
    }
    ~Spawner() {
      const engine::App::Use use(app);
      cluster.reset();
    }
  };

  TransportMaker Transports() {
    return [this](const engine::TransportOptions& options) { return network.MakeTransport(options); };
  }
  void Prepare(engine::NetworkManager& manager, int32_t port) {
    manager.transportFactory = Transports();
    manager.networkPort = port;
    manager.maxConnections = 100;
  }
  Service& DatabaseClient() {
    auto& client = engine::CreateObject("Database").AddComponent<Service>();
    Prepare(client, 0);
    client.KeepConnected("a machine", DATABASE_PORT);
    return client;
  }

  // Sends a request to the lobby and expects it to succeed.
  template <class Record, class Request>
  Record Ask(Player& player, const Request& request) {
    const auto answer = std::make_shared<std::optional<Record>>();
    player.Run([&] {
      request(*player.instance,
              [answer](const engine::ResponseHandlerData&, engine::AckCode code, const Record& record) {
                EXPECT_EQ(code, engine::AckCode::Success) << engine::EnumName(record.message);
                *answer = record;
              });
    });
    EXPECT_TRUE(Until([&] { return answer->has_value(); })) << "the lobby doesn't answer";
    Frame();  // the client now stores the answer
    return answer->value_or(Record());
  }
  void SetClock() const {  // sets a new program's clock to the common time
    engine::App::Current().time.SetUnixMilliseconds(static_cast<int64_t>(now_ * 1000));
  }
  // Loads the same game data into the running program as all others have.
  void MakeData() const {
    using namespace Kalvora;
    SetClock();
    MMO::ClusterSecret() = SECRET;
    if (options_.assets == engine::AppOptions().assets) MakeGame();
    if (data_) data_();
  }
  static void MakeGame() {
    using namespace Kalvora;
    GameInstance& game = MakeGameInstance();
    engine::Assets& assets = engine::App::Current().assets;
    auto& apple = assets.Create<JunkItem>("Apple");
    apple.maxStack = 10;
    GameInstance::AddItems({&apple});
    game.startGold = 100;
    game.startItems = {{&apple, 3}};
    auto& knight = assets.Create<PlayerCharacter>("Knight");
    knight.stats.baseStats.hp = 100;
    for (const char* name : {"Village", "Forest", "Cave"}) {
      auto& map = assets.Create<MapInfo>(name);
      map.scene.sceneName = engine::Str("scene of the ", name);  // maps without a scene are ignored
      GameInstance::AddMapInfos({&map});
      if (!knight.startMap) knight.startMap = &map;
    }
    engine::GameObject& figure = assets.CreateTemplate("Body");
    figure.AddComponent<engine::SphereCollider>().SetTrigger(true);
    auto& body = figure.AddComponent<BasePlayerCharacterEntity>();
    body.characterDatabases = {&knight};
    GameInstance::AddCharacters({&knight});
    GameInstance::AddCharacterEntities({&body});
  }

  std::function<void()> data_;
  std::string file_;
  engine::AppOptions options_;
  std::optional<Spawner> spawner_;
  double now_ = 1.8e9;  // Unix seconds
  int32_t nextPort_ = 8000;
  int tokens_ = 0;
};
