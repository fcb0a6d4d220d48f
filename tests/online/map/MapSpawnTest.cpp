// The map-spawn server starts, watches and ends map servers. In these tests they are scripts that write down their
// arguments.
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "online/map/MapSpawnNetworkManager.h"
#include "tests/online/lobby/TestLobby.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using Types = MMORequestTypes;

namespace {

class MapSpawn : public testing::Test, public TestLobby {
 protected:
  using Spawner = NetProgram<MapSpawnNetworkManager>;

  explicit MapSpawn(const std::string& then = "exec sleep 60") : spawner({}, {}) {
    spawner.Run([&] {
      ClusterSecret() = SECRET;
      MakeGameInstance();
      for (const char* name : {"Village", "Forest"}) {
        auto& map = engine::App::Current().assets.Create<MapInfo>(name);
        map.scene.sceneName = name;
        GameInstance::AddMapInfos({&map});
        maps.push_back(&map);
      }
      spawner.manager.exePath = "sh";
      spawner.manager.arguments = {"-c", Note(then), "sh"};
      spawner.manager.cluster.transportFactory = Transports();
    });
  }
  ~MapSpawn() override {
    spawner.Run([&] { spawner.manager.StopSpawning(); });
  }
  // What a started server runs: it notes its arguments first.
  std::string Note(const std::string& then) const {
    return "echo \"$@\" >>'" + (folder.path / "log").string() + "'; " + then;
  }
  // Other processes need real time.
  bool Soon(const std::function<bool()>& holds) {
    for (int i = 0; i < 3000 && !holds(); ++i) {
      spawner.app.Step(1.0 / 30);
      Frame();
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return holds();
  }
  std::vector<std::string> Started() const {
    const auto log = engine::ReadFile(folder.path / "log");
    std::vector<std::string> lines = engine::Split(log.value_or(""), '\n');
    std::erase(lines, "");
    return lines;
  }

  TestFolder folder;
  Spawner spawner;
  std::vector<BaseMapInfo*> maps;
};

TEST_F(MapSpawn, PlaysWhatIsAlwaysPlayed) {
  spawner.manager.spawningMaps = maps;
  spawner.manager.settings = {"-startMapSpawnServer", "-databaseManagerPort", "6101", "-startCentralServer", "true"};
  spawner.Run([&] { spawner.manager.StartSpawning(); });
  ASSERT_TRUE(Soon([&] { return Started().size() == 2; }));
  std::vector<std::string> started = Started();
  std::ranges::sort(started);
  const std::string common =
      " -machineAddress 127.0.0.1 -centralAddress 127.0.0.1 -clusterPort 6010 -databaseManagerPort 6101";
  EXPECT_EQ(started, (std::vector{"--headless -startMapServer true -mapId Forest -mapPort 8001" + common,
                                  "--headless -startMapServer true -mapId Village -mapPort 8000" + common}));
}

TEST_F(MapSpawn, AnswersWhenPlayersCanGoThere) {
  spawner.manager.mostInstances = 1;
  spawner.manager.notSpawnInBatchMode = true;
  spawner.Run([&] { spawner.manager.StartSpawning(); });
  ASSERT_TRUE(Soon([&] { return spawner.manager.cluster.IsRegistered(); }));
  Server& village = AddServer({.extra = "Village", .port = 9000});
  const auto ask = [&](const RequestSpawnMapMessage& map) {
    return village.Run(
        [&] { return village.manager.cluster.Ask(engine::SERVER_CONNECTION, Types::RequestSpawnMap, map); });
  };
  const auto answer =
      ask({.mapId = "Forest", .instanceId = "$(a b);", .instanceWarpPosition = {1.5f, 2, 3}, .requestId = "7"});
  ASSERT_TRUE(Soon([&] { return !Started().empty(); }));
  EXPECT_THAT(Started()[0], testing::StartsWith("--window "));
  EXPECT_THAT(Started()[0], testing::HasSubstr("-mapPort 8000 "));
  EXPECT_THAT(
      Started()[0],
      testing::HasSubstr("-instanceId $(a b); -instancePositionX 1.5 -instancePositionY 2 -instancePositionZ 3"));
  EXPECT_FALSE(answer.IsDone());
  AddServer(
      {.type = CentralServerPeerType::InstanceMapServer, .extra = "$(a b);", .port = 8000, .address = "127.0.0.1"});
  ASSERT_TRUE(Soon([&] { return answer.IsDone(); }));
  EXPECT_EQ(std::tuple(answer.Result().code, answer.Result().response.requestId),
            std::tuple(engine::AckCode::Success, "7"));

  const engine::LogCapture log;
  for (const char* unknownOrOneTooMany : {"../Forest", "Forest"}) {
    const auto refused = ask({.mapId = unknownOrOneTooMany, .instanceId = "x"});
    ASSERT_TRUE(Soon([&] { return refused.IsDone(); }));
    EXPECT_EQ(refused.Result().code, engine::AckCode::Error);
  }
  EXPECT_EQ(Started().size(), 1u);
}

// Each address gets at most half of the free instances: they go on for as long as somebody is in them.
TEST_F(MapSpawn, LeavesInstancesToOtherHouseholds) {
  spawner.manager.mostInstances = 8;
  spawner.Run([&] { spawner.manager.StartSpawning(); });
  ASSERT_TRUE(Soon([&] { return spawner.manager.cluster.IsRegistered(); }));
  Server& village = AddServer({.extra = "Village", .port = 9000});
  std::vector<engine::Task<engine::Answer<ResponseSpawnMapMessage>>> answers;
  for (const std::string house : {"a villain's", "a friend's", "another friend's", "Ada's"})
    for (int i = 0; i < 8; ++i)
      answers.push_back(village.Run([&] {
        return village.manager.cluster.Ask(engine::SERVER_CONNECTION, Types::RequestSpawnMap,
                                           {.mapId = "Forest", .instanceId = engine::Str(house, i)},
                                           {.extra = [&](ByteWriter& writer) {
                                             writer.WriteBytes(std::vector<uint8_t>(house.begin(), house.end()));
                                           }});
      }));
  const auto refused = [&] { return std::ranges::count_if(answers, [](const auto& each) { return each.IsDone(); }); };
  ASSERT_TRUE(Soon([&] { return Started().size() + static_cast<size_t>(refused()) == answers.size(); }));
  std::map<std::string, int> of;
  for (const std::string& line : Started()) ++of[engine::Split(line.substr(line.find("-instanceId ") + 12), '\'')[0]];
  EXPECT_EQ(of, (std::map<std::string, int>{{"a villain", 4}, {"a friend", 2}, {"another friend", 1}, {"Ada", 1}}));
}

struct DyingMaps : MapSpawn {
  DyingMaps() : MapSpawn("exit 3") {}
};
TEST_F(DyingMaps, AreStartedAgainOnAnotherPort) {
  spawner.manager.spawningMaps = {maps[0]};
  spawner.Run([&] { spawner.manager.StartSpawning(); });
  ASSERT_TRUE(Soon([&] { return Started().size() == 3; }));
  const std::vector<std::string> started = Started();
  for (const auto& [line, port] : {std::pair(0, "8000"), {1, "8001"}, {2, "8000"}})
    EXPECT_THAT(started[static_cast<size_t>(line)], testing::HasSubstr(engine::Str("-mapPort ", port, " ")));
}

// Other programs may have the ports, so an instance that never starts is tried on ten before its players are refused.
TEST_F(DyingMaps, AreTriedOnOtherPortsWhilePlayersWait) {
  spawner.Run([&] { spawner.manager.StartSpawning(); });
  ASSERT_TRUE(Soon([&] { return spawner.manager.cluster.IsRegistered(); }));
  Server& village = AddServer({.extra = "Village", .port = 9000});
  const auto answer = village.Run([&] {
    return village.manager.cluster.Ask(engine::SERVER_CONNECTION, Types::RequestSpawnMap,
                                       {.mapId = "Forest", .instanceId = "x"});
  });
  ASSERT_TRUE(Soon([&] { return answer.IsDone(); }));
  EXPECT_EQ(answer.Result().code, engine::AckCode::Error);
  ASSERT_EQ(Started().size(), 10u);
  EXPECT_THAT(Started().back(), testing::HasSubstr("-mapPort 8009 "));
}

// A map's server gets the same port again after it died, since hosts open their routers for it.
TEST_F(MapSpawn, MapsThatWerePlayedAreFoundAgainWhereTheyWere) {
  const std::string dies = folder.path / "dies";
  spawner.manager.arguments[1] = Note("until rm '" + dies + "'; do sleep 0.02; done 2>&-");
  spawner.manager.spawningMaps = {maps[0]};
  spawner.Run([&] { spawner.manager.StartSpawning(); });
  ASSERT_TRUE(Soon([&] { return Started().size() == 1 && spawner.manager.cluster.IsRegistered(); }));
  AddServer({.extra = "Village", .port = 8000, .address = "127.0.0.1"});
  int frames = 0;
  Soon([&] { return ++frames > 30; });                                        // the spawner hears of that server
  for (const auto& [starts, port] : {std::pair(2u, "8000"), {3u, "8001"}}) {  // the second one never registers
    engine::ReplaceFile(dies, "");
    ASSERT_TRUE(Soon([&] { return Started().size() == starts; }));
    EXPECT_THAT(Started().back(), testing::HasSubstr(engine::Str("-mapPort ", port, " ")));
  }
}

// A host that ends the servers is told whether everything was saved.
TEST_F(MapSpawn, TellsWhetherItsMapsCouldSave) {
  spawner.manager.spawningMaps = {maps[0]};
  size_t starts = 0;
  for (const int code : {0, 1}) {
    spawner.manager.arguments[1] =
        engine::Str("trap 'exit ", code, "' TERM; ", Note("while :; do sleep 0.02; done 2>&-"));
    spawner.Run([&] { spawner.manager.StartSpawning(); });
    ASSERT_TRUE(Soon([&] { return Started().size() > starts; }));
    starts = Started().size();
    const auto ended = spawner.Run([&] { return spawner.manager.EndMaps(); });
    ASSERT_TRUE(Soon([&] { return ended.IsDone(); }));
    EXPECT_EQ(ended.Result(), code == 0);
  }
}

}  // namespace
