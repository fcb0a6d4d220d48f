// The link between the servers of the online game: they find and tell each other, and strangers are ignored.
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "net/messages/GameMessages.h"
#include "net/messages/SocialMessages.h"
#include "online/cluster/ClusterAuthentication.h"
#include "tests/online/lobby/TestLobby.h"

using namespace Kalvora;
using namespace Kalvora::MMO;
using engine::AckCode;
using engine::SERVER_CONNECTION;
using Types = MMORequestTypes;
using enum CentralServerPeerType;
using enum UpdateUserCharacterMessage::UpdateType;

namespace {

class Cluster : public testing::Test, public TestLobby {
 protected:
  // A server that has connected and proved its secret, but sends nothing else until the test does.
  Server& Stranger(const std::string& secret = SECRET) {
    Server& stranger = *servers.emplace_back(std::make_unique<Server>(TestFiles(), engine::AppOptions()));
    stranger.Run([&] {
      ClusterSecret() = secret;
      stranger.manager.cluster.StartClient(network.MakeTransport(), "elsewhere", 6010);
    });
    EXPECT_TRUE(Until([&] { return stranger.manager.cluster.IsConnected(); }));
    const auto passes = stranger.Run(
        [&] { return ClusterAuthentication::Pass(stranger.manager.cluster, ClusterAuthentication::CENTRAL); });
    EXPECT_TRUE(Until([&] { return passes.IsDone(); }));
    EXPECT_EQ(passes.Result(), secret == SECRET ? AckCode::Success : AckCode::Error);
    return stranger;
  }
  // The bytes of a server's registration, as an eavesdropper would record them.
  static std::vector<uint8_t> Registration(Server& server, CentralServerPeerInfo peer) {
    return server.Run([&] {
      ByteWriter writer;
      RequestAppServerRegisterMessage{.peerInfo = std::move(peer), .time = 0, .hash = {}}.Serialize(writer);
      return writer.Take();
    });
  }
  UITextKeys Register(Server& server, const std::vector<uint8_t>& registration) {
    const auto answer = server.Run([&] {
      return server.manager.cluster.Ask<ResponseAppServerRegisterMessage>(
          SERVER_CONNECTION, Types::RequestAppServerRegister.id,
          [registration](ByteWriter& writer) { writer.WriteBytes(registration); });
    });
    EXPECT_TRUE(Until([&] { return answer.IsDone(); }));
    return answer.Result().response.message;
  }
  template <class Record>
  static void Say(Server& server, const engine::Message<Record>& message, const std::type_identity_t<Record>& record) {
    server.Run([&] { server.manager.cluster.Send(SERVER_CONNECTION, message, record); });
  }
  static void SayGroupsChange(Server& server) {
    server.Run([&] {
      for (uint16_t id = 6; id <= 9; ++id) server.manager.cluster.Send(SERVER_CONNECTION, engine::MessageType(id));
    });
  }
  static UpdateUserCharacterMessage User(UpdateUserCharacterMessage::UpdateType type, const std::string& id) {
    UpdateUserCharacterMessage message{.type = type, .character = {}};
    message.character.id = id;
    message.character.userId = "user of " + id;
    return message;
  }
};

struct Ears : engine::Object {  // notes what a map server hears
  std::vector<std::string> heard;
  void Chat(const engine::MessageHandlerData&, const ChatMessage& message) { heard.push_back(message.message); }
  void User(const engine::MessageHandlerData&, const UpdateUserCharacterMessage& message) {
    heard.push_back((message.type == Remove ? "-" : message.type == Add ? "+" : "=") + message.character.id);
  }
  void Group(const engine::MessageHandlerData& data) { heard.push_back(engine::Str(data.messageId)); }
  void Server(const engine::MessageHandlerData&, const CentralServerPeerInfo& peer) {
    heard.push_back("at " + peer.extra);
  }
  void Listen(engine::NetworkLink& link) {
    link.OnMessage(MMOMessageTypes::Chat, this, &Ears::Chat);
    link.OnMessage(MMOMessageTypes::UpdateMapUser, this, &Ears::User);
    link.OnMessage(MMOMessageTypes::AppServerAddress, this, &Ears::Server);
    for (uint16_t id = 6; id <= 9; ++id) link.OnMessage(id, this, &Ears::Group);
  }
  std::vector<std::string> Take() { return std::exchange(heard, {}); }
};
using Heard = std::vector<std::string>;

// Clocks are set while servers run, and stand still while a machine sleeps: registering must not depend on them.
TEST_F(Cluster, ServersRegisterWhateverTheirClocksSay) {
  Server& server = Stranger();
  const auto registration = [&] {
    return Registration(server,
                        {.peerType = MapServer, .networkAddress = "here", .networkPort = 1, .extra = "Village"});
  };
  for (const int hours : {0, -2, 4}) {
    server.Run([&] {
      engine::Time& time = engine::App::Current().time;
      time.SetUnixMilliseconds(time.UnixMilliseconds() + int64_t{hours} * 3'600'000);
    });
    EXPECT_EQ(Register(server, registration()), UITextKeys::NONE) << hours;
  }
  server.Run([&] { ClusterSecret() = "guessed"; });
  EXPECT_EQ(Register(server, registration()), UITextKeys::UI_ERROR_INVALID_SERVER_HASH);
}

// Other users of these machines can connect to the port as well, and guess a proof, or record one while they pretend to
// be the absent central server.
TEST_F(Cluster, NeitherEndHearsWhoDoesntKnowTheSecret) {
  const engine::LogCapture log;
  Server& stranger = Stranger("a guess");
  stranger.Run([] { ClusterSecret() = SECRET; });
  const auto proof = Registration(stranger, {.peerType = MapServer, .networkAddress = "evil", .extra = "Village"});
  const auto registers = stranger.Run([&] {
    return stranger.manager.cluster.Ask<ResponseAppServerRegisterMessage>(
        SERVER_CONNECTION, Types::RequestAppServerRegister.id, [&](ByteWriter& writer) { writer.WriteBytes(proof); });
  });
  Seconds(1);
  EXPECT_FALSE(registers.IsDone());
  EXPECT_EQ(central.manager.Cluster().FindAppServer(MapServer, "Village"), nullptr);

  // Passing on the challenges and answers between two real servers doesn't help either.
  stranger.Run([&] { stranger.manager.cluster.StartClient(network.MakeTransport(), "elsewhere", 6010); });
  ASSERT_TRUE(Until([&] { return stranger.manager.cluster.IsConnected(); }));
  const auto ask = [&](const auto& request, const auto& asked) {
    return stranger.Run([&] { return stranger.manager.cluster.Ask(SERVER_CONNECTION, request, asked); });
  };
  const auto challenge = ask(ClusterAuthentication::REQUEST_BELONG, ChallengeMessage());
  ASSERT_TRUE(Until([&] { return challenge.IsDone(); }));
  const std::string answer = central.Run([&] {
    return ClusterAuthentication::AnswerOfCaller(ClusterAuthentication::CENTRAL, challenge.Result().response.challenge);
  });
  const auto belongs = ask(ClusterAuthentication::REQUEST_BELONG, ChallengeMessage{{}, answer});
  Seconds(0.5);
  const auto speaks = ask(Types::RequestAppServerAddress, RequestAppServerAddressMessage{MapServer, "Village"});
  Seconds(1);
  EXPECT_FALSE(belongs.IsDone()) << "it is the right answer, but its packets have no MAC";
  EXPECT_FALSE(speaks.IsDone());

  central.Run([&] { central.manager.StopServer(); });
  Server& impostor = MakeServer({.extra = "Forest"});
  int told = 0;
  engine::NetworkLink& link = impostor.manager.cluster;
  impostor.Run([&] {
    impostor.manager.cluster.OnAppStop();
    link.door = engine::NetworkLink::Door::Open;
    link.OnRequest(ClusterAuthentication::REQUEST_BELONG, &link,
                   {[](const auto&, const auto&, const auto& result) { result(AckCode::Success, {"Who?", "Me!"}); }});
    link.OnRequest(Types::RequestAppServerRegister, &link,
                   {[&told](const auto&, const auto&, const auto& result) { ++told, result(AckCode::Success); }});
    link.StartServer(network.MakeTransport(), 6010, 10);
  });
  Ears ears;
  Server& village = MakeServer({.extra = "Village", .port = 8001});
  ears.Listen(village.manager.cluster);
  for (int i = 0; i < 10; ++i) {
    Seconds(0.2);
    impostor.Run([&] {
      for (const auto connection : link.Connections())
        link.Send(connection, MMOMessageTypes::Chat, {.message = "free gold"});
    });
  }
  EXPECT_EQ(ears.Take(), Heard{});
  EXPECT_EQ(told, 0);
}

TEST_F(Cluster, AMapIsPlayedByOneServer) {
  Server& village = AddServer({.extra = "Village", .port = 8001});
  Server& other = MakeServer({.extra = "Village", .port = 8002});
  Seconds(3);
  EXPECT_FALSE(other.manager.cluster.IsRegistered());
  const auto port = [&] { return central.manager.Cluster().FindAppServer(MapServer, "Village")->networkPort; };
  EXPECT_EQ(port(), 8001);
  village.Run([&] { village.manager.cluster.OnAppStop(); });
  EXPECT_TRUE(Until([&] { return other.manager.cluster.IsRegistered(); }));
  EXPECT_EQ(port(), 8002);
}

TEST_F(Cluster, ServersComeBackByThemselves) {
  int times = 0;
  Server& village = MakeServer({.extra = "Village", .port = 8001});
  village.manager.cluster.onRegistered.Add(&village.manager, [&] { ++times; });
  for (int i = 0; i < 8; ++i) MakeServer({.extra = engine::Str("map ", i), .port = 8010 + i});
  const auto allAreThere = [&] {
    return std::ranges::all_of(servers, [](const auto& each) { return each->manager.cluster.IsRegistered(); });
  };
  EXPECT_TRUE(Until(allAreThere, 10)) << "though all came in the same second";
  central.Run([&] { central.manager.StopServer(); });
  EXPECT_TRUE(Until([&] { return !village.manager.cluster.IsRegistered(); }));
  Seconds(3);
  central.Run([&] { central.manager.StartServer(); });
  EXPECT_TRUE(Until(allAreThere, 20));
  EXPECT_EQ(times, 2);
}

// Its host would see that its maps have started, and nothing else.
TEST_F(Cluster, AServerSaysThatNoCentralServerAnswers) {
  const engine::LogCapture log;
  central.Run([&] { central.manager.StopServer(); });
  MakeServer({.extra = "Village"});
  Seconds(25);
  EXPECT_TRUE(log.Has("no central server answers at 10.0.0.1:6010"));
}

TEST_F(Cluster, MapServersHearEachOther) {
  Ears ears[2];
  Server& village = AddServer({.extra = "Village", .port = 8001});
  ears[0].Listen(village.manager.cluster);
  Say(village, MMOMessageTypes::UpdateMapUser, User(Add, "ada"));
  Server& forest = MakeServer({.extra = "Forest", .port = 8002});
  ears[1].Listen(forest.manager.cluster);
  Seconds(1);
  EXPECT_EQ(ears[0].Take(), Heard{"at Forest"});
  EXPECT_EQ(ears[1].Take(), (Heard{"at Village", "+ada"}));

  Say(village, MMOMessageTypes::Chat, {.message = "hello"});
  SayGroupsChange(village);
  Seconds(0.2);
  EXPECT_EQ(ears[1].Take(), (Heard{"hello", "6", "7", "8", "9"}));
  EXPECT_EQ(ears[0].Take(), Heard{}) << "who says it knows it";

  // Ada goes into the forest. What the village's server says about her afterwards is out of date.
  Say(forest, MMOMessageTypes::UpdateMapUser, User(Add, "ada"));
  Seconds(0.2);
  Say(village, MMOMessageTypes::UpdateMapUser, User(Online, "ada"));
  Say(village, MMOMessageTypes::UpdateMapUser, User(Remove, "ada"));
  Seconds(0.2);
  EXPECT_EQ(ears[0].Take(), Heard{"+ada"});
  EXPECT_EQ(ears[1].Take(), Heard{});
  EXPECT_TRUE(central.manager.MapContainsUser("user of ada"));
  forest.Run([&] { forest.manager.cluster.OnAppStop(); });
  Seconds(0.2);
  EXPECT_EQ(ears[0].Take(), Heard{"-ada"});
  EXPECT_FALSE(central.manager.MapContainsUser("user of ada"));
}

TEST_F(Cluster, StrangersAreNotHeard) {
  Ears ears;
  Server& village = AddServer({.extra = "Village", .port = 8001});
  ears.Listen(village.manager.cluster);
  Say(village, MMOMessageTypes::UpdateMapUser, User(Add, "ada"));
  Server& spawner = AddServer({.type = MapSpawnServer, .extra = {}, .port = 7000});
  for (Server* stranger : {&Stranger(), &spawner}) {  // a map-spawn server has no players
    Say(*stranger, MMOMessageTypes::AppServerAddress, {.extra = "Forest"});
    Say(*stranger, MMOMessageTypes::Chat, {.message = "free gold"});
    Say(*stranger, MMOMessageTypes::UpdateMapUser, User(Add, "ben"));
    Say(*stranger, MMOMessageTypes::UpdateMapUser, User(Remove, "ada"));
    SayGroupsChange(*stranger);
    EXPECT_EQ(Ask(*stranger, Types::RequestAppServerAddress, {MapServer, "Village"}).code, AckCode::Error);
    EXPECT_EQ(Ask(*stranger, Types::RequestSpawnMap, {.mapId = "Forest"}).code, AckCode::Error);
  }
  EXPECT_EQ(ears.Take(), Heard{});
  EXPECT_TRUE(central.manager.MapContainsUser("user of ada"));
  EXPECT_FALSE(central.manager.MapContainsUser("user of ben"));
}

// ---------------------------------------------------------------- maps that nobody plays

struct Spawner : engine::Object {
  std::vector<RequestSpawnMapMessage> asked;
  bool canStart = true;
  void Spawn(const engine::RequestHandlerData&, const RequestSpawnMapMessage& request,
             const engine::RequestResult<ResponseSpawnMapMessage>& result) {
    asked.push_back(request);
    result(canStart ? AckCode::Success : AckCode::Error, {{}, request.instanceId, request.requestId});
  }
};

TEST_F(Cluster, AMapThatNobodyPlaysIsStarted) {
  Spawner broken, good;
  Ears ears;
  broken.canStart = false;
  Server& first = AddServer({.type = MapSpawnServer, .extra = {}, .port = 7000, .address = "10.0.0.1"});
  Server& second = AddServer({.type = MapSpawnServer, .extra = {}, .port = 7000, .address = "10.0.0.2"});
  first.manager.cluster.OnRequest(Types::RequestSpawnMap, &broken, &Spawner::Spawn);
  second.manager.cluster.OnRequest(Types::RequestSpawnMap, &good, &Spawner::Spawn);
  ears.Listen(second.manager.cluster);
  Server& village = AddServer({.extra = "Village", .port = 8001});

  EXPECT_EQ(Ask(village, Types::RequestAppServerAddress, {MapServer, "No such map"}).code, AckCode::Error);
  EXPECT_TRUE(good.asked.empty());
  const auto ask = [&] {
    return village.Run([&] {
      return village.manager.cluster.Ask(SERVER_CONNECTION, Types::RequestAppServerAddress, {MapServer, "Forest"});
    });
  };
  const auto answer = ask(), sameAnswer = ask();
  EXPECT_TRUE(Until([&] { return !good.asked.empty(); }));
  Seconds(1);
  EXPECT_FALSE(answer.IsDone()) << "nobody can go there yet";
  AddServer({.extra = "Forest", .port = 8002, .address = "10.0.0.2"});
  EXPECT_TRUE(Until([&] { return answer.IsDone() && sameAnswer.IsDone(); }));
  EXPECT_EQ(answer.Result().response.peerInfo.networkPort, 8002);
  EXPECT_EQ(sameAnswer.Result().response.peerInfo.networkPort, 8002);
  EXPECT_EQ(good.asked.size(), 1u);
  EXPECT_EQ(good.asked[0].requestId, "");
  EXPECT_EQ(ears.Take(), (Heard{"at Village", "at Forest"})) << "who starts maps learns that they play";

  // A map server asks for an instance, and hears when it is ready.
  const auto instance = village.Run([&] {
    return village.manager.cluster.Ask(
        SERVER_CONNECTION, Types::RequestSpawnMap,
        {.mapId = "Forest", .instanceId = "i", .instanceWarpPosition = {1, 2, 3}, .requestId = "r"});
  });
  EXPECT_TRUE(Until([&] { return good.asked.size() == 2; }));
  EXPECT_EQ(good.asked[1].instanceWarpPosition, Vector3(1, 2, 3));
  AddServer({.type = InstanceMapServer, .extra = "i", .port = 8003});
  EXPECT_TRUE(Until([&] { return instance.IsDone(); }));
  EXPECT_EQ(instance.Result().code, AckCode::Success);
  EXPECT_EQ(instance.Result().response.requestId, "r");
  EXPECT_EQ(Ask(village, Types::RequestAppServerAddress, {InstanceMapServer, "i"}).response.peerInfo.networkPort, 8003);

  good.canStart = false;
  const auto refused = Ask(village, Types::RequestSpawnMap, {.mapId = "Forest", .instanceId = "j", .requestId = "s"});
  EXPECT_EQ(std::tuple(refused.code, refused.response.message, refused.response.requestId),
            std::tuple(AckCode::Error, UITextKeys::UI_ERROR_CANNOT_EXCUTE_MAP_SERVER, "s"));
}

}  // namespace
