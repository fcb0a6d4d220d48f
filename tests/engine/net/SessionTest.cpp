// Sessions: how clients join, follow the server from scene to scene, and leave.

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "tests/engine/net/TestHero.h"

using namespace engine;
using testing::Contains;
using testing::ElementsAre;

namespace {

// Notes all events of a session.
class Diary : public Described<Diary, HeroSession> {
 public:
  std::vector<std::string> story;
  int32_t version = 1;
  std::string password;
  bool makesHeroes = false;
  bool sleeps = false;              // enters, but never becomes ready
  std::function<void()> meanwhile;  // called while a newcomer is being checked

 protected:
  void Note(const std::string& line) {
    story.push_back(Str(line, IsServer() ? ", server" : "", IsClient() ? ", client" : ""));
  }
  void OnStartServer() override { Note("server starts"); }
  void OnStopServer() override { Note("server stops"); }
  void OnStartClient(NetworkLink&) override { Note("client starts"); }
  void OnStopClient() override { Note("client stopped"); }
  void OnStartHost() override { Note("host"); }
  void OnStopHost() override { Note("host stopped"); }
  void OnPeerConnected(ConnectionId) override { Note("peer connected"); }
  void OnPeerDisconnected(ConnectionId, const DisconnectInfo&) override { Note("peer left"); }
  void OnClientConnected() override { Note("connected"); }
  void OnClientDisconnected(const DisconnectInfo& info) override {
    Note(Str("disconnected ", static_cast<int>(info.reason), " ", std::string(info.data.begin(), info.data.end())));
  }
  void OnServerOnlineSceneLoaded() override { Note("server scene " + App::Current().scenes.Active().Name()); }
  void OnClientOnlineSceneLoaded() override { Note("client scene " + App::Current().scenes.Active().Name()); }

  int32_t PacketVersion() const override { return version; }
  void SerializeEnterGameData(ByteWriter& writer) override { writer.Write(password); }
  Task<AckCode> DeserializeEnterGameData(ConnectionId, OwnedReader reader) override {
    co_await NextFrame();  // the reader owns its bytes
    if (const auto happens = std::exchange(meanwhile, {})) {
      happens();
      for (int frames = 5; frames > 0; --frames) co_await NextFrame();
    }
    co_return reader.ReadText() == password ? AckCode::Success : AckCode::Error;
  }
  void HandleEnterGameResponse(const ResponseHandlerData& data, AckCode code,
                               const EnterGameResponse& response) override {
    WorldNetworkManager::HandleEnterGameResponse(data, code, response);
    Note(Str("entered ", static_cast<int>(code)));
  }
  void HandleServerSceneChange(const std::string& sceneName) override {
    Note("to " + sceneName + ", saving " + App::Current().scenes.Active().Name());
    if (!sleeps) WorldNetworkManager::HandleServerSceneChange(sceneName);
  }
  Task<bool> DeserializeClientReadyData(ConnectionId connection, OwnedReader) override {
    if (makesHeroes) MakeHero(connection);
    co_return true;
  }
};
using DiaryNet = TestNet<Diary>;

const TestFiles SCENES = {
    {"scenes/Home", R"({ "objects": [] })"},
    {"scenes/Forest",
     R"({ "objects": [ { "name": "Tree", "Hero": {} }, { "name": "Stone" }, { "name": "Camp", "children": [ { "name": "Fire", "position": [3, 0, 0], "Hero": {} } ] } ] })"},
    {"scenes/Cave", R"({ "objects": [ { "name": "Bat", "Hero": {} } ] })"}};

TEST(Sessions, TellEachStepOnce) {
  DiaryNet net({.clients = 0, .files = SCENES, .scene = "Forest"});
  EXPECT_THAT(net.host.manager.story,
              ElementsAre("server starts, server", "client starts, server, client", "host, server, client",
                          "peer connected, server, client", "connected, server, client",
                          "server scene Forest, server, client", "to Forest, saving Forest, server, client",
                          "client scene Forest, server, client", "entered 0, server, client"));
  auto& client = net.Join();
  net.Seconds(0.2);
  EXPECT_THAT(client.manager.story,
              ElementsAre("client starts, client", "connected, client", "to Forest, saving , client",
                          "entered 0, client", "client scene Forest, client"));
  client.manager.story.clear(), net.host.manager.story.clear();
  client.Run([&] { client.manager.StopClient(); });
  net.Seconds(0.1);
  EXPECT_THAT(client.manager.story, ElementsAre("client stopped")) << "its own stop is no disconnection";
  EXPECT_THAT(net.host.manager.story, ElementsAre("peer left, server, client"));
  net.host.manager.story.clear();
  net.host.Run([&] { net.host.manager.StopHost(); });
  EXPECT_THAT(net.host.manager.story, ElementsAre("client stopped, server", "server stops, server", "host stopped"));
}

TEST(Sessions, RefuseWhoMayNotEnter) {
  const LogCapture log;
  DiaryNet net({.clients = 0});
  const auto join = [&](const char* password, int32_t version) {
    auto& client = net.Join();
    client.manager.password = password;
    client.manager.version = version;
    net.Seconds(0.2);
    return client.manager.story;
  };
  EXPECT_THAT(join("guess", 1),
              ElementsAre("client starts, client", "connected, client", "client stopped", "entered 2"));
  EXPECT_THAT(join("", 2), Contains("disconnected 8 , client")) << "the player is told that it is another version";
  EXPECT_EQ(net.host.manager.server.Connections().size(), 1u) << "the host's own";
}

// A player who makes room can only do that for one newcomer, even if several are being checked at that moment.
TEST(Sessions, TakeNoMoreThanThereArePlacesForWhenManyComeAtOnce) {
  DiaryNet net({.clients = 0, .prepare = [](WorldNetworkManager& manager) { manager.maxConnections = 2; }});
  const auto comeFrom = [&](const char* address) {
    auto& guest = net.Join();
    guest.manager.sleeps = true;
    guest.Run([&] { guest.manager.StartClient(address, net.host.manager.server.Port()); });
  };
  for (int i = 0; i < 2; ++i) comeFrom("one house");
  net.Seconds(0.2);
  for (const char* address : {"a second", "a third", "a fourth", "a fifth"}) comeFrom(address);
  net.Seconds(0.5);
  EXPECT_EQ(net.host.manager.Players().size(), 3u) << "with the host";
}

// A client that still loads loses its place only to a newcomer who would get none otherwise.
TEST(Sessions, HavePlacesForWhoPlaysAndForWhoStillLoads) {
  const LogCapture log;
  DiaryNet net({.clients = 0, .prepare = [](WorldNetworkManager& manager) { manager.maxConnections = 2; }});
  const auto come = [&](bool sleeps = false) -> const std::vector<std::string>& {
    Diary& guest = net.Join().manager;
    guest.sleeps = sleeps;
    net.Seconds(0.2);
    return guest.story;
  };
  const auto &slow = come(true), &player = come(), &third = come();
  EXPECT_THAT(third, Contains("disconnected 6 UI_LABEL_ALL_PLACES_ARE_TAKEN, client"));
  net.host.Run([&] { net.host.manager.maxConnections = 3; });
  net.Seconds(125);
  const auto& fourth = come();
  EXPECT_EQ(net.host.manager.Players().size(), 4u) << "the slow one and two who play, with the host";
  const auto& fifth = come();
  EXPECT_THAT(slow, Contains("disconnected 6 UI_LABEL_LOADED_FOR_LONG, client"));
  const auto& sixth = come();
  EXPECT_THAT(sixth, Contains("disconnected 6 UI_LABEL_ALL_PLACES_ARE_TAKEN, client"));
  come();
  for (const auto* story : {&player, &fourth, &fifth}) EXPECT_EQ(story->back(), "client scene , client");
  EXPECT_EQ(log.Lines().size(), 2u) << "once a minute the host hears that somebody found no place";
}

TEST(Sessions, TellWhyTheyEnd) {
  DiaryNet net({.clients = 1});
  auto& client = *net.clients[0];
  client.manager.story.clear();
  const std::string why = "bye";
  net.host.manager.Kick(client.manager.ClientConnectionId(),
                        std::span(reinterpret_cast<const uint8_t*>(why.data()), why.size()));
  net.Seconds(0.1);
  EXPECT_THAT(client.manager.story, ElementsAre("disconnected 5 bye, client", "client stopped"));

  auto& nobody = net.Join();
  nobody.manager.story.clear();
  nobody.Run([&] { EXPECT_TRUE(nobody.manager.StartClient("nowhere", 1)); });
  net.Seconds(0.1);
  EXPECT_THAT(nobody.manager.story,
              ElementsAre("client stopped", "client starts, client", "disconnected 0 , client", "client stopped"));
}

// Each message of the host takes the client 30 ms. Its program must still get from frame to frame.
TEST(Sessions, GoOnWhateverAHostSays) {
  DiaryNet net({.clients = 1});
  auto& guest = *net.clients[0];
  int heard = 0;
  guest.manager.client.OnMessage(101, &guest.manager, [&](const MessageHandlerData& data) {
    EXPECT_EQ(data.reader.Read<int>(), heard++);
    SimulatedWork::Take(0.03);
  });
  net.host.Run([&] {
    for (int word = 0; word < 20; ++word)
      net.host.manager.server.Send(guest.manager.ClientConnectionId(), MessageType(101),
                                   [&](ByteWriter& writer) { writer.Write(word); });
  });
  EXPECT_TRUE(net.Until([&] { return heard > 0; }));
  EXPECT_LT(heard, 10);
  EXPECT_TRUE(net.Until([&] { return heard == 20; }));
}

TEST(Sessions, ShowOthersNothingThatIsNotOfTheirWorld) {
  const LogCapture log;
  DiaryNet net({.clients = 1,
                .files = {{"Login", R"({ "name": "Login" })"}, {"Hero", R"({ "Hero": {} })"}},
                .prepare = [](WorldNetworkManager&) {
                  for (const char* path : {"Login", "Hero"}) App::Current().assets.Load<GameObject>(path);
                }});
  auto& guest = net.clients[0]->manager;
  const auto spawn = [&](const char* path, const Vector3& position) {
    return net.host.Run([&] {
      NetworkObject& made = *net.host.manager.Instantiate(NameHash(path), position);
      net.host.manager.Spawn(made, guest.ClientConnectionId());  // an owner sees its objects
      return made.ObjectId();
    });
  };
  const uint32_t login = spawn("Login", {}), nowhere = spawn("Hero", {HUGE_VALF, 0, 0}), hero = spawn("Hero", {});
  EXPECT_TRUE(net.Until([&] { return guest.Find(hero) != nullptr; }));
  EXPECT_FALSE(guest.Find(login) || guest.Find(nowhere));
}

TEST(Sessions, MayStopAndStartInsideAHandler) {
  DiaryNet net({.clients = 1});
  auto& client = *net.clients[0];
  client.manager.client.OnMessage(101, &client.manager, [&](const MessageHandlerData& data) {
    const int port = net.host.manager.server.Port();
    client.manager.StopClient();
    client.manager.StartClient("localhost", port);
    EXPECT_EQ(data.reader.Read<int32_t>(), 7) << "its bytes are still there";
  });
  const ConnectionId before = client.manager.ClientConnectionId();
  net.host.Run([&] {
    for (int i = 0; i < 3; ++i)
      net.host.manager.server.Send(before, 101, [](ByteWriter& writer) { writer.Write(int32_t{7}); });
  });
  ASSERT_TRUE(net.Until([&] { return client.manager.ClientConnectionId() > before && net.ReadyPlayers() == 2; }));
  // The same for a host.
  net.host.manager.server.OnMessage(1, &net.host.manager,
                                    [&](const MessageHandlerData&) { net.host.manager.StartHost(); });
  client.Run([&] { client.manager.client.Send(SERVER_CONNECTION, 1); });
  EXPECT_TRUE(net.Until([&] { return net.ReadyPlayers() == 1 && !client.manager.IsClient(); }));
}

TEST(Sessions, AnOfflineHostIsAloneAndWhole) {
  TestApp app(SCENES);
  auto& manager = CreateObject("manager").AddComponent<Diary>();
  manager.transportFactory = [](const TransportOptions&) -> std::unique_ptr<Transport> { return nullptr; };
  manager.onlineScene = "Forest";
  ASSERT_TRUE(manager.StartHost(true));
  EXPECT_FALSE(manager.IsClientConnected()) << "never inside the start";
  app.Frames(5);
  EXPECT_TRUE(manager.IsClientConnected());
  ASSERT_EQ(manager.Players().size(), 1u);
  EXPECT_TRUE(manager.Players()[0]->isReady);
}

// A host's client stops first. What ends with the server may still have something to say to its player.
TEST(Sessions, AServerMaySpeakToItsHostsClientThatHasStopped) {
  TestApp app(SCENES);
  auto& manager = CreateObject("manager").AddComponent<Diary>();
  ASSERT_TRUE(manager.StartHost(true));
  app.Frames(5);
  const ConnectionId own = manager.ClientConnectionId();
  manager.StopClient();
  manager.server.Send(own, 1);
  manager.server.Disconnect(own);
  app.Frames(2);
  EXPECT_FALSE(manager.server.IsConnected(own));
}

// ---------------------------------------------------------------- scenes

Hero* Placed(DiaryNet::Program& program, std::string_view name) {
  for (Hero* hero : program.app.scenes.FindAll<Hero>(true))
    if (hero->Name() == name) return hero;
  return nullptr;
}

TEST(Scenes, PlacedObjectsSleepOnClientsUntilTheServerSpawnsThem) {
  DiaryNet net(WithHeroes({.clients = 1, .files = SCENES, .scene = "Forest"}));
  auto& client = *net.clients[0];
  net.Seconds(0.2);
  Hero &fire = *Placed(net.host, "Fire"), &seen = *Placed(client, "Fire");
  EXPECT_TRUE(fire.IsSceneObject() && fire.Identity().IsSpawned());
  EXPECT_THAT(seen.story, ElementsAre()) << "it has not even woken: this client owns nothing that could see it";

  net.host.Run([&] { net.host.manager.MakeHero(client.manager.ClientConnectionId()); });
  net.Seconds(0.1);
  EXPECT_THAT(seen.story,
              ElementsAre("awake", "setup, level 0", "first level 0", "not mine", "first vehicle 0", "start"));
  EXPECT_EQ(seen.ObjectId(), fire.ObjectId());

  // When a placed object ends, it only becomes inactive, on both sides. It can return with the same id, set up again.
  const uint32_t id = fire.ObjectId();
  net.host.Run([&] { fire.aim.Set({1, 0, 0}), fire.NetworkDestroy(); });
  net.Seconds(0.1);
  EXPECT_EQ(seen.story.back(), "end 0");
  EXPECT_FALSE(seen.gameObject->IsActive() || fire.gameObject->IsActive() || net.host.manager.Find(id));
  seen.story.clear();
  net.host.Run([&] {
    fire.level.Set(8);
    fire.transform->SetPosition({5, 0, 5});
    EXPECT_TRUE(net.host.manager.Spawn(fire.Identity()));
  });
  net.Seconds(0.1);
  EXPECT_EQ(fire.ObjectId(), id);
  EXPECT_EQ(seen.transform->Position(), Vector3(5, 0, 5));
  EXPECT_THAT(seen.story, ElementsAre("setup, level 8", "first level 8", "not mine", "first vehicle 0"));
  net.host.Run([&] { fire.aim.Set({2, 0, 0}); });
  net.Seconds(0.1);
  EXPECT_EQ(seen.aim.Get(), Vector3(2, 0, 0)) << "although it changed just before it ended";
}

TEST(Scenes, ClientsFollowTheServerAndPlayersStay) {
  DiaryNet net(
      WithHeroes({.clients = 2, .files = SCENES, .scene = "Forest", .prepare = [](WorldNetworkManager& manager) {
                    static_cast<Diary&>(manager).makesHeroes = true;
                    manager.offlineScene = "Home";
                  }}));
  const NetworkPlayer* player = net.host.manager.FindPlayer(net.clients[0]->manager.ClientConnectionId());
  const uint32_t before = player->ownedObjects.at(0)->ObjectId();
  net.clients[0]->manager.story.clear();
  net.host.Run([&] { net.host.manager.ServerSceneChange("Cave"); });
  EXPECT_FALSE(player->isReady);
  // A client that joins now begins in the new scene, and waits there for the server.
  net.Join();
  ASSERT_TRUE(net.Until([&] { return net.ReadyPlayers() == 4; }));
  net.Seconds(0.2);
  EXPECT_EQ(player, net.host.manager.FindPlayer(net.clients[0]->manager.ClientConnectionId()));
  EXPECT_GT(player->ownedObjects.at(0)->ObjectId(), before) << "ids are never given again";
  EXPECT_THAT(net.clients[0]->manager.story,
              ElementsAre("to Cave, saving Forest, client", "client scene Cave, client"));
  for (const auto& client : net.clients) {
    EXPECT_EQ(client->app.scenes.Active().Name(), "Cave");
    EXPECT_EQ(client->manager.SpawnedObjects().size(), 5u) << "four heroes and a bat";
  }
  net.host.Run([&] { net.host.manager.StopHost(); });
  net.Seconds(0.2);
  for (TestApp* app : {&net.host.app, &net.clients[0]->app}) EXPECT_EQ(app->scenes.Active().Name(), "Home");
}

// Two maps may look alike. Nothing of the first, not even a hero, stands on the second.
TEST(Scenes, AreLoadedAnewForTheNextMap) {
  DiaryNet net(WithHeroes({.clients = 1, .files = SCENES, .scene = "Cave", .prepare = [](WorldNetworkManager& manager) {
                             static_cast<Diary&>(manager).makesHeroes = true;
                           }}));
  net.host.Run([&] {
    Placed(net.host, "Bat")->NetworkDestroy();
    net.host.manager.ServerSceneChange("Cave");
  });
  ASSERT_TRUE(net.Until([&] { return net.ReadyPlayers() == 2; }));
  net.Seconds(0.2);
  for (const auto* program : {&net.host, net.clients[0].get()})
    EXPECT_EQ(program->manager.SpawnedObjects().size(), 3u) << "two heroes and a bat";
}

// The egg is nearer than its nest, and shown first.
TEST(Scenes, PlacedObjectsBelowOthersWakeBeforeTheyAreSetUp) {
  DiaryNet net(
      WithHeroes({.clients = 1,
                  .files = {{"scenes/Cave", R"({ "objects": [ { "name": "Nest", "position": [50, 0, 0],
      "Hero": {}, "children": [ { "name": "Egg", "position": [-49, 0, 0], "Hero": {} } ] } ] })"}},
                  .scene = "Cave",
                  .prepare = [](WorldNetworkManager& manager) { static_cast<Diary&>(manager).makesHeroes = true; }}));
  net.Seconds(0.2);
  for (const char* name : {"Nest", "Egg"})
    EXPECT_THAT(Placed(*net.clients[0], name)->story,
                ElementsAre("awake", "setup, level 0", "first level 0", "not mine", "first vehicle 0", "start"));
}

}  // namespace
