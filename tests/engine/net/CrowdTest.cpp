// Limits for what one player can cost the others, and the cost of many players at once.
#include <gmock/gmock.h>

#include <ranges>

#include "engine/base/Log.h"
#include "engine/net/Outbox.h"
#include "engine/net/RepeatedMessages.h"
#include "tests/engine/net/TestHero.h"
#include "tests/kit/ScriptedTransport.h"
#include "tests/kit/Speed.h"

using namespace engine;

namespace {

// ---------------------------------------------------------------- players who lie

// A server with some players, whose messages the test makes up.
struct Listener {
  explicit Listener(ConnectionId players = 2) {
    app.assets.CreateTemplate("Hero").AddComponent<Hero>();
    manager.transportFactory = [this](const TransportOptions&) {
      auto made = std::make_unique<ScriptedTransport>();
      line = made.get();
      return made;
    };
    manager.maxConnections = players;
    EXPECT_TRUE(manager.StartServer());
    for (ConnectionId player = 1; player <= players; ++player) line->Connect(player), line->SayEnter(player);
    app.Frame();
    for (ConnectionId player = 1; player <= players; ++player) line->SayReady(player);
    app.Frames(5);
  }
  // The first player calls a method of its hero.
  std::vector<uint8_t> Call(const char* receiver, const PayloadWriter& arguments) {
    return WriteFrame(frame::CALL,
                      [&](ByteWriter& writer) {
                        const Hero& hero = manager.HeroOf(1);
                        writer.WritePackedUInt(hero.ObjectId());
                        writer.Write(uint8_t{0});
                        writer.WritePackedUInt(hero.Class().FindRemoteCall(receiver)->index);
                        arguments(writer);
                      })
        .Take();
  }
  void SayTogether(const std::vector<uint8_t>& frame, int times, ConnectionId player = 1) {
    std::vector<uint8_t> packet;
    for (int i = 0; i < times; ++i) packet.insert(packet.end(), frame.begin(), frame.end());
    line->Say(player, packet);
  }

  ScriptedTransport* line = nullptr;
  TestApp app;
  HeroSession& manager = CreateObject("manager").AddComponent<HeroSession>();
};

TEST(PlayersWhoLie, PassOnOnlyWhatACallSays) {
  const LogCapture log;
  Listener game;
  const auto costs = [&](size_t nameBytes, size_t junkBytes) {
    const uint64_t before = game.line->Counters().sentBytes;
    game.line->Say(1, game.Call("AllPlay", [&](ByteWriter& writer) {
      writer.Write(std::string(nameBytes, 'x'));
      writer.WriteBytes(std::vector<uint8_t>(junkBytes));
    }));
    game.app.Frame();
    return game.line->Counters().sentBytes - before;
  };
  EXPECT_LT(costs(4, 100'000), 100u);
  EXPECT_LT(costs(100'000, 0), 100u) << "nobody has so much to say";
  EXPECT_EQ(game.manager.HeroOf(1).Times("play xxxx"), 1);
  uint64_t all = 0;
  for (int i = 0; i < 50; ++i) all += costs(3000, 0);
  EXPECT_LT(all, 100'000u) << "nor so often";
}

// Messages to other players are limited to little more than a fight needs. Many accounts in one place would otherwise
// fill the connections of all who see them.
TEST(PlayersWhoLie, TellEachOfTheOthersLittleMoreThanAFighterDoes) {
  const LogCapture log;
  Listener game;
  const auto shot = game.Call("AllPlay", [](ByteWriter& writer) { writer.Write(std::string(30, 'x')); });
  const auto tell = [&](int seconds) {
    const uint64_t before = game.line->Counters().sentBytes;
    for (int i = 0; i < seconds * 10; ++i) game.SayTogether(shot, 15), game.app.Seconds(0.1);
    return (game.line->Counters().sentBytes - before) / 2 / static_cast<uint64_t>(seconds);
  };
  tell(10);
  EXPECT_TRUE(game.manager.server.IsConnected(2));
  EXPECT_LT(tell(5), 1500u) << "bytes a second to each";
}

TEST(PlayersWhoLie, WaitForTheirTurnAndAreCutOffInTheEnd) {
  const LogCapture log;
  Listener game;
  const auto wave = game.Call("ServerWave", [](ByteWriter& writer) { writer.Write(int32_t{1}); });
  const auto waves = [&] { return game.manager.HeroOf(1).Times("wave 1"); };
  game.SayTogether(wave, 800);  // ten seconds of a bad connection at once
  game.app.Seconds(1);
  EXPECT_EQ(waves(), 800);
  game.SayTogether(wave, 2000);
  game.app.Seconds(2);
  EXPECT_LT(waves(), 2000);
  EXPECT_TRUE(game.manager.server.IsConnected(1));
  game.app.Seconds(7.5);
  EXPECT_EQ(waves(), 2800) << "they come late, but all of them";

  game.SayTogether(wave, 100'000);
  game.app.Frames(2);
  EXPECT_FALSE(game.manager.server.IsConnected(1));
  EXPECT_TRUE(game.manager.server.IsConnected(2));
}

// Each message takes some time, except those of the last player, who is honest.
TEST(PlayersWhoLie, TakeNoMoreOfAStepTogether) {
  struct {
    double seconds;
    int words, most;
    const char* otherwise;
  } constexpr CASES[] = {
      {0.0001, 50, 600, "one alone would be heard for two milliseconds; sixty would take 120"},
      {0.002, 4, 80, "some are always heard; of sixty they would take half a second"},
  };
  for (const auto& [seconds, words, most, otherwise] : CASES) {
    constexpr ConnectionId ALL = 60, HONEST = ALL;
    Listener game(ALL);
    std::map<ConnectionId, int> heard;
    constexpr uint32_t WORD = NetworkLink::FIRST_GAME_KIND + 101;
    game.manager.server.SetHandler(WORD, &game.manager, [&](const MessageHandlerData& data) {
      ++heard[data.connection];
      if (data.connection != HONEST) SimulatedWork::Take(seconds);
    });
    const std::vector<uint8_t> word = WriteFrame(WORD, [](ByteWriter&) {}).Take();
    for (ConnectionId player = 1; player < HONEST; ++player) game.SayTogether(word, words, player);
    game.SayTogether(word, 4, HONEST);
    game.app.Frame();
    int all = 0;
    for (const auto& [player, count] : heard) all += count;
    EXPECT_LT(all, most) << otherwise;
    EXPECT_EQ(heard[HONEST], 4);
  }
}

// Each message takes 20 ms. The time that a player gets of each second is limited, not only that of each step.
TEST(PlayersWhoLie, TakeLittleOfEachSecond) {
  Listener game;
  std::map<ConnectionId, int> heard;
  constexpr uint32_t WORD = NetworkLink::FIRST_GAME_KIND + 101;
  game.manager.server.SetHandler(WORD, &game.manager, [&](const MessageHandlerData& data) {
    ++heard[data.connection];
    if (data.connection == 1) SimulatedWork::Take(0.02);
  });
  const std::vector<uint8_t> word = WriteFrame(WORD, [](ByteWriter&) {}).Take();
  for (int frame = 0; frame < 60; ++frame) {
    for (const ConnectionId player : {1, 2}) game.SayTogether(word, 4, player);
    game.app.Frame();
  }
  EXPECT_LT(heard[1], 15);
  EXPECT_EQ(heard[2], 240);
}

// Clients that haven't entered can send only few messages, or a thousand of them could hold up a step.
TEST(PlayersWhoLie, HaveLittleToSayBeforeTheyAreIn) {
  constexpr ConnectionId FIRST = 100, LAST = 400, NEWCOMER = LAST + 1;
  constexpr int WORDS = 60;
  Listener game;
  game.manager.maxConnections = 3;
  std::map<ConnectionId, int> heard;
  game.manager.server.SetHandler(frame::CLOCK, &game.manager,
                                 [&](const MessageHandlerData& data) { ++heard[data.connection]; });
  const std::vector<uint8_t> word = WriteFrame(frame::CLOCK, [](ByteWriter&) {}).Take();
  const auto most = [&] { return std::ranges::max(heard | std::views::values); };
  for (ConnectionId stranger = FIRST; stranger <= LAST; ++stranger)
    game.line->Connect(stranger), game.SayTogether(word, WORDS, stranger);
  game.line->Connect(NEWCOMER);
  game.line->SayEnter(NEWCOMER);
  game.app.Frame();
  EXPECT_EQ(most(), 4);
  EXPECT_NE(game.manager.FindPlayer(NEWCOMER), nullptr);
  game.SayTogether(word, WORDS, NEWCOMER);
  game.app.Frame();
  EXPECT_EQ(heard[NEWCOMER], WORDS) << "who has come in is none";

  for (int i = 0; i < 100; ++i) game.SayTogether(word, 1, FIRST), game.SayTogether(word, 1, NEWCOMER);
  game.app.Frames(2);
  EXPECT_FALSE(game.manager.server.IsConnected(FIRST)) << "to keep what he says would take as long as to hear it";
  EXPECT_TRUE(game.manager.server.IsConnected(NEWCOMER));
}

// Clients that haven't entered share a small part of each step, however many they are. Checking their signatures takes
// long.
TEST(PlayersWhoLie, TakeLittleOfAStepBeforeTheyAreInHoweverManyTheyAre) {
  constexpr ConnectionId FIRST = 100, LAST = 159;
  Listener game;
  int heard = 0;
  game.manager.server.SetHandler(frame::CLOCK, &game.manager, [&](const MessageHandlerData& data) {
    if (++heard % 2 == 0) game.manager.server.Disconnect(data.connection);
    SimulatedWork::Take(0.001);
  });
  const std::vector<uint8_t> word = WriteFrame(frame::CLOCK, [](ByteWriter&) {}).Take();
  for (ConnectionId stranger = FIRST; stranger <= LAST; ++stranger)
    game.line->Connect(stranger), game.SayTogether(word, 1, stranger);
  game.app.Frame();
  EXPECT_LE(heard, 6);
  game.app.Frames(60);
  EXPECT_EQ(heard, 60) << "everybody has his turn";
}

// ---------------------------------------------------------------- a crowd

constexpr MessageType WHERE{200, Delivery::Unreliable, 2};

void SayPlace(WorldNetworkManager& manager, Hero& hero, const std::string& place) {
  manager.RepeatToObservers(hero.Identity(), WHERE, [&](ByteWriter& writer) { writer.Write(place); });
}

TEST(Crowd, WhoStandsStillTakesFewBytes) {
  Listener game;
  const auto costs = [&](bool walks) {
    const uint64_t before = game.line->Counters().sentBytes;
    for (int i = 0; i < 60; ++i) {
      for (int said = 0; said < 10; ++said)
        SayPlace(game.manager, game.manager.HeroOf(1), walks ? Str("at mile ", i * 10 + said) : "at the well");
      game.app.Frame();
    }
    return game.line->Counters().sentBytes - before;
  };
  costs(false);
  const uint64_t still = costs(false), walking = costs(true);
  EXPECT_LT(still, 2u * 60 * (5 + 10 * 3) + 2 * 100) << "two see it: a time for each packet, three bytes each time";
  EXPECT_GT(walking, 4 * still);
}

// A repeated message is looked up among the earlier ones. Their number is limited, or a host could freeze its guests'
// programs.
TEST(Crowd, NothingSaysMoreOverAndOverThanThereAreNumbers) {
  for (const uint16_t kinds : {100, 1000}) {
    RepeatedMessages said, heard;
    ByteWriter each, all;
    for (uint16_t kind = 0; kind < kinds; ++kind) said.Write(each, kind, {}, 0);
    said.WriteAll(all);
    ByteReader reader(all.Bytes());
    heard.ReadAll(reader);
    EXPECT_EQ(reader.Left() == 0, kinds == 100) << kinds;
  }
}

TEST(Crowd, WhatIsSaidOverAndOverArrivesOnABadLineToo) {
  HeroNet net(WithHeroes({.clients = 2, .dedicated = true}));
  Hero& hero = net.host.manager.HeroOf(1);
  std::vector<std::string> places;
  int64_t last = 0;
  NetworkLink& client = net.clients[1]->manager.client;
  client.OnMessage(WHERE.id, &client, [&](const MessageHandlerData& data) {
    EXPECT_EQ(data.reader.ReadPackedUInt(), hero.ObjectId());
    places.push_back(data.reader.ReadText());
    last = std::max(last, data.reader.ReadPackedLong());
  });
  const auto say = [&](const std::string& place, int times) {
    places.clear();
    for (int i = 0; i < times; ++i) {
      net.host.Run([&] { SayPlace(net.host.manager, hero, place); });
      net.Frame();
    }
  };
  net.Seconds(0.5);
  say("at the well", 30);
  net.Frame();
  EXPECT_THAT(places, testing::SizeIs(30)) << "as often as it is said";
  EXPECT_NEAR(static_cast<double>(last), static_cast<double>(net.host.manager.ServerTimestamp()), 100);

  net.network.SetLine({.delayMs = 20, .jitterMs = 30, .loss = 0.3f, .duplicate = 0.1f});
  for (const char* place : {"on the bridge", "in the barn", "on the hill"}) {
    say(place, 90);
    net.Seconds(0.2);
    EXPECT_GT(places.size(), 20u);
    EXPECT_EQ(places.back(), place);
  }
  net.network.SetLine({});
  net.host.Run([&] { hero.transform->SetPosition({500, 0, 0}); });
  net.Seconds(1.2);
  net.host.Run([&] { hero.transform->SetPosition({}); });
  net.Seconds(1.2);
  say("on the hill", 3);
  net.Frame();
  EXPECT_THAT(places, testing::SizeIs(3)) << "who begins to see it knows what it said last";
}

// Entries of a list are changed in place, some of them announced and some not yet, while other players begin to see the
// list.
TEST(Crowd, ChangedEntriesOfAListTravelAsWhatDiffers) {
  struct Piece {
    std::string name;
    float wear = 0;
    auto WireFields() { return std::tie(name, wear); }
    bool operator==(const Piece&) const = default;
  };
  struct Wardrobe : Described<Wardrobe, NetworkBehaviour> {
    SyncList<std::shared_ptr<Piece>> pieces{*this};
  };
  const auto prepare = [](WorldNetworkManager&) {
    GameObject& hero = App::Current().assets.CreateTemplate("Hero");
    hero.AddComponent<Hero>(), hero.AddComponent<Wardrobe>();
  };
  HeroNet net({.clients = 2, .prepare = prepare, .dedicated = true});
  Hero& hero = net.host.manager.HeroOf(1);
  auto& pieces = hero.gameObject->GetComponent<Wardrobe>()->pieces;
  Random random(3);
  for (int round = 0; round < 600; ++round) {
    net.host.Run([&] {
      const int at = random.Range(0, pieces.Count() + 1);
      const auto made = std::make_shared<Piece>(std::string(static_cast<size_t>(random.Range(0, 30)), 'a'), 1.0f);
      const int what = random.Range(0, 12);
      if (what == 0) pieces.Insert(at, made);
      if (what == 1 && pieces.Count() < 8) pieces.Add(made);
      if (what == 2) hero.transform->SetPosition({random.Range(0, 2) * 500.0f, 0, 0});
      if (!pieces.HasIndex(at)) return;
      if (what == 3) pieces.RemoveAt(at);
      if (what == 4) pieces.Set(at, made);
      if (what == 5) pieces[at]->name += random.Range(0, 2) ? "longer" : "";
      if (what >= 6) pieces[at]->wear += 0.5f;
      if (what >= 5) pieces.Dirty(at);
    });
    net.Seconds(0.1);
    for (const auto& client : net.clients) {
      const Hero* there = client->manager.Find<Hero>(hero.ObjectId());
      if (!there) continue;
      const auto& seen = there->gameObject->GetComponent<Wardrobe>()->pieces;
      ASSERT_EQ(seen.Count(), pieces.Count());
      for (int i = 0; i < seen.Count(); ++i) ASSERT_EQ(*seen[i], *pieces[i]) << "round " << round;
    }
  }
}

TEST(Crowd, WhatIsNearComesFirstAndAFullLineLosesNobody) {
  HeroNet net(WithHeroes({.clients = 1, .dedicated = true}));
  net.Seconds(0.5);
  const ConnectionId player = net.clients[0]->manager.ClientConnectionId();
  net.host.Run([&] {
    for (int i = 0; i < 400; ++i) {
      const float away = static_cast<float>(i * 37 % 400) * 0.1f;
      NetworkObject& made = *net.host.manager.Instantiate(NameHash("Hero"), {1000 + away, 0, 0});
      made.gameObject->GetComponent<Hero>()->items.Add(std::string(1000, 'i'));
      net.host.manager.Spawn(made);
    }
    net.host.manager.HeroOf(player).transform->SetPosition({1000, 0, 0});
  });
  const Outbox& toClient = *net.host.manager.server.FindOutbox(player);
  for (int i = 0; i < 120; ++i) {  // the client reads nothing
    net.network.Advance(1.0 / 60);
    net.host.app.Step(1.0 / 60);
    ASSERT_LT(toClient.WaitingBytes(), 150'000u);
  }
  const auto& seen = net.clients[0]->manager.SpawnedObjects();
  net.Frame();
  EXPECT_GT(seen.size(), 20u);
  EXPECT_LT(seen.size(), 200u);
  for (const NetworkObject* object : seen)
    EXPECT_LT(object->transform->Position().x, 1000 + static_cast<float>(seen.size()) * 0.1f) << "the nearest";
  EXPECT_TRUE(net.Until([&] { return seen.size() == 401; }));
}

// A hundred players leave, mount horses or return at the same moment, among thousands of objects. No step may become
// slow.
TEST(Crowd, ThatDoesTheSameAtOnceHoldsUpNobody) {
  constexpr ConnectionId ALL = 100;
  constexpr size_t THINGS = 3000;
  const auto longestStep = [&] {
    Listener game(ALL);
    for (size_t i = 0; i < THINGS; ++i) game.manager.MakeHero(NO_CONNECTION);
    const auto waitUntilAllSee = [&] {
      const auto seesAll = [](const NetworkPlayer* player) { return player->observedObjects.size() >= THINGS; };
      int frames = 600;
      while (--frames > 0 && !std::ranges::all_of(game.manager.Players(), seesAll)) game.app.Frame();
      EXPECT_GT(frames, 0);
    };
    double longest = 0;
    const auto all = [&](const auto& each) {
      game.app.work.reset();
      for (ConnectionId player = 1; player <= ALL; ++player) each(player);
      for (int i = 0; i < 70; ++i) longest = std::max(longest, SecondsOf([&] { game.app.Frame(); }));
      game.app.work.emplace();
    };
    const auto goTo = [&](float x) {
      all([&](ConnectionId player) { game.manager.HeroOf(player).transform->SetPosition({x, 0, 0}); });
    };
    waitUntilAllSee();
    all([&](ConnectionId player) { game.manager.MakeHero(player); });
    goTo(1000);
    goTo(0);
    waitUntilAllSee();
    all([&](ConnectionId player) { game.line->Disconnect(player, {}, DisconnectReason::Timeout); });
    EXPECT_EQ(game.manager.SpawnedObjects().size(), THINGS);
    EXPECT_EQ(game.manager.SpawnedObjects().front()->ObserverCount(), 0);
    return longest;
  };
  EXPECT_TRUE(StaysBelow(0.2, longestStep));
}

// A thousand who looked around in one frame made that one twice as long as the others.
TEST(Crowd, SeesInTurnWhoHasComeNear) {
  constexpr ConnectionId ALL = 250;
  Listener game(ALL);
  Hero& traveller = game.manager.MakeHero(NO_CONNECTION, {1000, 0, 0});
  game.app.Seconds(1.5);
  const auto seers = [&] { return traveller.Identity().ObserverCount(); };
  ASSERT_EQ(seers(), 0);
  traveller.transform->SetPosition({});
  int most = 0;
  for (int i = 0; i < 90; ++i) {
    const int before = seers();
    game.app.Frame();
    most = std::max(most, seers() - before);
  }
  EXPECT_LE(most, 100);
  EXPECT_EQ(seers(), ALL);
}

// A placed object has another id at each host, and by then the earlier one is somebody else's.
TEST(Crowd, AnEarlierIdLeadsNowhere) {
  const LogCapture log;
  const TestFiles files = {
      {"Hero", R"({ "Hero": {} })"},
      {"scenes/Forest", R"({ "objects": [ { "name": "Tree", "Hero": {} }, { "name": "Fire", "Hero": {} } ] })"},
      {"scenes/Cave", R"({ "objects": [ { "name": "Bat", "Hero": {} } ] })"}};
  HeroNet one(WithHeroes({.clients = 1, .files = files, .scene = "Forest", .dedicated = true}));
  NetProgram<HeroSession> two(files, {});
  auto& client = *one.clients[0];
  const auto seconds = [&](double time) {
    for (int i = 0; i < time * 60; ++i) one.Frame(), two.app.Frame();
  };
  const auto play = [&](NetProgram<HeroSession>& host) {
    client.Run([&] {
      client.manager.StopClient();
      client.manager.StartClient("localhost", host.manager.server.Port());
    });
    seconds(0.5);
  };
  two.Run([&] {
    App::Current().assets.Load<GameObject>("Hero");
    two.manager.transportFactory = one.host.manager.transportFactory;
    two.manager.networkPort = 0;
    two.manager.onlineScene = "Cave";
    EXPECT_TRUE(two.manager.StartServer());
  });
  for (const char* scene : {"Forest", "Cave"}) {
    seconds(0.5);
    two.Run([&] { two.manager.ServerSceneChange(scene); });
    seconds(0.5);
    if (scene == std::string_view("Forest")) play(two);
  }
  play(one.host);
  for (const NetworkObject* object : one.host.manager.SpawnedObjects())
    EXPECT_TRUE(client.manager.Find(object->ObjectId())) << object->Name();
}

}  // namespace
