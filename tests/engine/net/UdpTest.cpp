#include <sched.h>

#include <cstdlib>
#include <deque>
#include <ranges>
#include <thread>

#include "engine/base/Clock.h"
#include "engine/base/Random.h"
#include "engine/net/transports/UdpConnection.h"
#include "tests/engine/net/TransportPeers.h"
#include "tests/engine/net/UdpIntruder.h"
#include "tests/engine/net/UdpRelay.h"

using namespace engine;
using namespace transport_test;
using Clock = std::chrono::steady_clock;

namespace {

const Kind UDP{"Udp", MakeUdpTransport};

// A host ends the game right after a trade. A guest's program, which reads the network once a frame, still hears of it.
TEST(Udp, DeliversWhatWasSentRightBeforeItStops) {
  for (int times = 0; times < 5; ++times) {
    World world(UDP);
    Peer& server = world.Server();
    std::atomic<bool> isConnected = false;
    std::vector<std::string> heard;
    std::thread guest([&, port = world.port] {
      Peer client(MakeUdpTransport({}));
      client.transport->StartClient("127.0.0.1", port);
      for (const double until = Seconds() + 10; !client.Ended() && Seconds() < until;
           isConnected = client.Connected()) {
        client.Step();
        std::this_thread::sleep_for(std::chrono::milliseconds(16));
      }
      heard = client.Data();
    });
    EXPECT_TRUE(world.Until([&] { return isConnected && server.Connected(); }));
    server.transport->Admit(1);
    server.Send("the last trade", 0, Delivery::ReliableOrdered, 1);
    server.transport->Stop();
    guest.join();
    EXPECT_THAT(heard, testing::ElementsAre("the last trade"));
  }
}

// ENet counts discarded unreliable messages as waiting, and stops reading at a limit. Our transport must read as well
// at the end of a long day as at its beginning.
TEST(Udp, HearsAtTheEndOfALongLossyDayWhatItHeardAtItsStart) {
  World world(UDP, {.maxWaitingBytes = 1 << 20, .unreliableBytesPerSecond = 1 << 30});
  Peer& server = world.Server();
  UdpRelay relay(world.port, {.loss = 0.05f, .reorder = 0.05f});
  world.port = relay.Port();
  Peer& client = world.Add();
  client.transport->StartClient("127.0.0.1", relay.Port());
  ASSERT_TRUE(world.Until([&] {
    relay.Step();
    return client.Connected() && server.Connected();
  }));
  server.transport->Admit(1);

  constexpr int MESSAGES = 500'000, TENTH = MESSAGES / 10, RELIABLE_EVERY = 50;
  std::array<int, 10> heard{};
  int reliableHeard = 0;
  const auto take = [&] {
    server.transport->Step();
    for (TransportEvent event; server.transport->Next(event);) {
      ASSERT_EQ(event.kind, TransportEvent::Kind::Data);
      int number;
      std::memcpy(&number, event.bytes.data(), sizeof number);
      if (event.channel == 0) EXPECT_EQ(number, reliableHeard++ * RELIABLE_EVERY);
      else ++heard[static_cast<size_t>(number / TENTH)];
    }
    server.transport->Flush();
  };
  std::array<uint8_t, 100> message{};
  for (int number = 0; number < MESSAGES; ++number) {
    std::memcpy(message.data(), &number, sizeof number);
    ASSERT_TRUE(
        client.transport->Send(SERVER_CONNECTION, 1, number % 2 ? Delivery::Unreliable : Delivery::Sequenced, message));
    if (number % RELIABLE_EVERY == 0)
      ASSERT_TRUE(client.transport->Send(SERVER_CONNECTION, 0, Delivery::ReliableOrdered, message));
    if (number % 100 != 99) continue;
    client.transport->Flush();
    relay.Step();
    take();
    relay.Step();
    client.Step();
  }
  EXPECT_TRUE(world.Until([&] {
    relay.Step();
    take();
    return reliableHeard == MESSAGES / RELIABLE_EVERY;
  }));
  EXPECT_GT(heard[0], TENTH * 8 / 10);
  EXPECT_NEAR(heard[9], heard[0], TENTH / 20);
}

TEST(Udp, PlaysOnUnderAFloodOfJunkAndConnects) {
  World world(UDP);
  Peer &server = world.Server(), &player = world.ConnectedClient();
  server.onEvent = [&](const Happening& event) {
    if (event.kind == TransportEvent::Kind::Data)
      server.Send(event.bytes, 0, Delivery::ReliableOrdered, event.connection);
  };
  UdpSocket attacker;
  Random random(3);
  std::string knock = "\xFF\xFFK\x03";
  knock.resize(32);
  const auto flood = [&] {
    for (int i = 0; i < 200; ++i) {
      std::string junk(static_cast<size_t>(random.Range(0, 100)), '\0');
      for (char& c : junk) c = static_cast<char>(random.NextBits());
      if (i % 7 == 0) junk.clear();                                      // reads as "nothing waits"
      if (i % 7 == 1) junk.resize(5000);                                 // reads as an error
      if (i % 7 == 2 && junk.size() > 2) junk[0] = '\x80', junk[1] = 0;  // looks like a player's
      if (i % 7 == 3) junk = knock;
      attacker.Send(world.port, junk);
    }
  };
  for (size_t answers = 1; answers <= 50; ++answers) {
    player.Send(Str(answers));
    ASSERT_TRUE(world.Until([&] {
      flood();
      return player.Data().size() == answers;
    }));
  }
  EXPECT_EQ(server.Count(TransportEvent::Kind::Connected), 1);
  EXPECT_GT(server.transport->Counters().refused, 5'000u);
}

// Some valid packets cost ENet more memory or time than they cost the sender. Our own clients never send them, so they
// are refused.
TEST(Udp, RefusesWhatItsOwnSideNeverSays) {
  World world(UDP);
  Peer& server = world.Server();
  UdpIntruder intruder(world.port);
  ASSERT_TRUE(intruder.Connect([&] { server.Step(); }));
  ASSERT_TRUE(world.Until([&] { return server.Connected(); }));
  const uint64_t atFirst = server.transport->Counters().refused;  // those of the handshake
  using Intruder = UdpIntruder;
  const std::string ping = Intruder::Command({0x05, 0xFF, 0, 1});
  const struct {
    const char* what;
    std::string commands;
    uint64_t refused;
  } cases[] = {
      {"an unreliable message, which may wait for ever", Intruder::Command({0x07, 0, 0, 9, 0, 1, 0, 1}, "x"), 1},
      {"a fragment",
       Intruder::Command({0x08, 0, 0, 1, 0, 1, 0, 1, 0, 0, 0, 9, 0, 0, 0, 0, 0, 0, 0, 9, 0, 0, 0, 0}, "x"), 1},
      {"a reliable message far ahead of all others", Intruder::Command({0x06, 0, 0x20, 0, 0, 1}, "x"), 1},
      {"an empty one", Intruder::Command({0x06, 0, 0, 1, 0, 0}), 1},
      {"state outside its lane", Intruder::Command({0x49, 0, 0, 0, 0, 1, 0, 1}, "x"), 1},
      {"a message cut short", Intruder::Command({0x06, 0, 0, 1, 0, 9}, "x"), 1},
      {"a ping", ping, 0},
      {"a reliable message that is a little early", Intruder::Command({0x06, 0, 0, 2, 0, 2}, std::string("\0x", 2)), 0},
      {"and the one before it", Intruder::Command({0x06, 0, 0, 1, 0, 2}, std::string("\0w", 2)), 0},
  };
  for (const auto& [what, commands, refused] : cases) {
    SCOPED_TRACE(what);
    const uint64_t before = server.transport->Counters().refused;
    intruder.Say(commands);
    if (refused) EXPECT_TRUE(world.Until([&] { return server.transport->Counters().refused > before; }));
  }
  EXPECT_TRUE(world.Until([&] { return server.Data() == std::vector<std::string>{"w", "x"}; }));
  EXPECT_EQ(server.transport->Counters().refused, atFirst + 6);
}

TEST(Udp, FindsWhatIsUnderWayWithLaterVersionsOfENet) {
  struct : ENetPeer {
    ENetList outgoingSendReliableCommands;
  } later{};
  EXPECT_EQ(enet::UnderWay(later)[1], &later.outgoingSendReliableCommands);
}

// A player's first message can be long: many packets may wait for a missing one.
TEST(Udp, LetsInAMissingPacketHoweverMuchWaitsForIt) {
  World world(UDP);
  Peer& server = world.Server();
  UdpIntruder player(world.port);
  ASSERT_TRUE(player.Connect([&] { server.Step(); }));
  ASSERT_TRUE(world.Until([&] { return server.Connected(); }));
  server.transport->Admit(1);
  const auto say = [&](int number) {
    player.Say(UdpIntruder::Command({0x06, 0, number >> 8, number & 0xFF, FRAGMENT_BYTES >> 8, FRAGMENT_BYTES & 0xFF},
                                    std::string(FRAGMENT_BYTES, '\0')));
    server.Step();
  };
  for (int number = 2; number <= UdpConnection::REACH; ++number) say(number);
  say(1);
  EXPECT_TRUE(world.Until([&] { return server.Data().size() == UdpConnection::REACH; }, 1));
}

// ENet searches long lists for the numbers in acknowledgements and late packets. That work must be limited, or a few
// players could hold up everybody.
TEST(Udp, DoesNotLookForeverForWhatSomebodyNames) {
  World world(UDP);
  Peer& server = world.Server();
  UdpIntruder intruder(world.port);
  ASSERT_TRUE(intruder.Connect([&] { server.Step(); }));
  ASSERT_TRUE(world.Until([&] { return server.Connected(); }));
  server.transport->Admit(1);
  const auto sayOften = [&](const std::string& command, int datagrams) {
    std::string many;
    for (int i = 0; i < 32; ++i) many += command;
    for (int i = 0; i < datagrams; ++i) {
      intruder.Say(many);
      if (i % 5 == 0) server.Step();
    }
    server.Step();
  };
  for (const std::string& command : {UdpIntruder::Command({0x01, 0, 0, 0, 0x80, 0, 0, 0}),
                                     UdpIntruder::Command({0x06, 0, 0, 2, 0, 2}, std::string("\0x", 2))}) {
    const uint64_t before = server.transport->Counters().refused;
    sayOften(command, 1000);
    EXPECT_GT(server.transport->Counters().refused, before + 100);
  }
}

namespace {

// A client whose datagrams pass through a relay, which can lose or forge them.
struct Relayed {
  World world{UDP};
  Peer& server = world.Server();
  UdpRelay relay;
  Peer& client = world.Add();

  explicit Relayed(const UdpRelay::Faults& faults = {}) : relay(world.port, faults) {
    client.transport->StartClient("127.0.0.1", relay.Port());
  }
  bool Until(const std::function<bool()>& holds, double seconds) {
    return world.Until([&] { return relay.Step(), holds(); }, seconds);
  }
};

}  // namespace

// Attackers can forge addresses, but don't get the answers. So they can't know the connection's secret number.
TEST(Udp, IsNotEndedByWhoeverForgesAnAddress) {
  Relayed line;
  auto& [world, server, relay, client] = line;
  const auto until = [&](const auto& holds, double seconds = 10) { return line.Until(holds, seconds); };
  ASSERT_TRUE(until([&] { return client.Connected() && server.Connected(); }));
  const std::string goodbye = UdpIntruder::Command({0x44, 0xFF, 0, 0, 0, 0, 0, 1});
  for (const char session : {'\x00', '\x10', '\x20', '\x30'})
    for (const std::string& name : {std::string(), std::string(4, '\0'), std::string(4, '\x01')})
      relay.Forge(std::string{session, '\0'} + name + goodbye);
  client.Send("I am still here");
  EXPECT_TRUE(until([&] { return server.Data().size() == 1; }));
  EXPECT_TRUE(client.Connected() && server.Connected());
}

// ENet alone doubles its waiting time after each lost packet, and would drop players on bad connections.
TEST(Udp, AsksAgainEverySecondWhileALineCarriesNothing) {
  Relayed line;
  auto& [world, server, relay, client] = line;
  const auto until = [&](const auto& holds, double seconds = 10) { return line.Until(holds, seconds); };
  ASSERT_TRUE(until([&] { return client.Connected() && server.Connected(); }));
  relay.SetLoss(1);
  client.Send("can you hear me?");
  double asked = world.clock.Seconds(), longest = 0;
  until([&, end = Seconds() + 5, heard = relay.FromClient()]() mutable {
    longest = std::max(longest, world.clock.Seconds() - asked);
    if (std::exchange(heard, relay.FromClient()) != relay.FromClient()) asked = world.clock.Seconds();
    return Seconds() > end;
  });
  EXPECT_LT(longest, 1.4);  // ENet alone often takes longer
  relay.SetLoss(0);
  EXPECT_TRUE(until([&] { return server.Data().size() == 1; }, 1.4));
  EXPECT_TRUE(client.Connected() && server.Connected());
}

// Many objects can appear where a player's connection carries little. What must arrive goes first, or the game would
// freeze.
TEST(Udp, BringsWhatHasToArriveWhereMoreIsSeenThanTheLineCarries) {
  World world(UDP, {.ownThread = true});
  Peer& server = world.Server();
  UdpRelay relay(world.port, {});
  Peer& client = world.Add();
  client.transport->StartClient("127.0.0.1", relay.Port());
  const auto until = [&](const auto& holds) { return world.Until([&] { return relay.Step(), holds(); }, 12); };
  ASSERT_TRUE(until([&] { return client.Connected() && server.Connected(); }));
  server.transport->Admit(1);
  relay.SetWidth(30'000);
  const std::string hero(1000, 'h'), crowd(1100, 'c');
  for (int i = 0; i < 60; ++i) server.Send(hero, 0, Delivery::ReliableOrdered, 1);
  double next = Seconds();
  const auto isThere = [&] {
    if (Seconds() >= next) {
      next += 1.0 / 30;
      for (int i = 0; i < 3; ++i) server.Send(crowd, 2, Delivery::Unreliable, 1);
    }
    return std::ranges::count(client.Data(), hero) == 60;
  };
  EXPECT_TRUE(until(isThere)) << "there is room for it within two seconds";
  EXPECT_GT(std::ranges::count(client.Data(), crowd), 10) << "and for some of the others";
}

// Tunnels and some phones lose larger datagrams, each time they are sent.
TEST(Udp, GetsThroughWhereOnlySmallDatagramsDo) {
  constexpr size_t MESSAGES = 300;
  Relayed line({.largest = 1200});
  auto& [world, server, relay, client] = line;
  ASSERT_TRUE(line.Until([&] { return client.Connected() && server.Connected(); }, 10));
  server.transport->Admit(1);
  size_t sent = 0;
  for (size_t size = 1; size <= 7 * MESSAGES; size += 7) {  // a map, and what happens there
    for (const Delivery delivery : {Delivery::ReliableOrdered, Delivery::Unreliable})
      sent += server.Send(std::string(size, 'm'), 0, delivery, 1);
    if (size % 3 == 0) line.Until([] { return true; }, 1);
  }
  EXPECT_TRUE(line.Until([&] { return client.Data().size() == sent; }, 10)) << client.Data().size() << " of " << sent;
}

// The client has got the server's answer and counts as connected. Its own last packet is lost, so the server must wait
// for it.
TEST(Udp, LetsInWhoseLineCarriesNothingAfterTheFirstAnswer) {
  Relayed line;
  auto& [world, server, relay, client] = line;
  const auto until = [&](const auto& holds, double seconds = 10) { return line.Until(holds, seconds); };
  client.onEvent = [&](const Happening&) { relay.SetLoss(1); };
  ASSERT_TRUE(until([&] { return client.Connected(); }));
  until([&, end = Seconds() + 3.2] { return Seconds() > end; });
  EXPECT_FALSE(server.Connected());
  relay.SetLoss(0);
  EXPECT_TRUE(until([&] { return server.Connected(); }, 5));
}

// A machine with cable and Wi-Fi has two addresses, and may answer from the other one.
TEST(Udp, FindsWhoAnswersFromItsOtherAddress) {
  World world(UDP);
  Peer& server = world.Server();
  Peer& client = world.Add();
  client.transport->StartClient("127.0.0.2", world.port);  // answers come from 127.0.0.1
  ASSERT_TRUE(world.Until([&] { return client.Connected() && server.Connected(); }));
  client.Send("hello");
  EXPECT_TRUE(world.Until([&] { return server.Data().size() == 1; }));
}

TEST(Udp, TakesNobodyWithFewerLanes) {
  World world(UDP);
  Peer& server = world.Server();
  UdpIntruder intruder(world.port, 1);
  intruder.Connect([&] { server.Step(); });
  server.Send("x", 5, Delivery::ReliableOrdered, 1);
  server.Step();
  EXPECT_EQ(server.Count(TransportEvent::Kind::Connected), 0);
}

// For a client with small datagrams, ENet would split states into reliable pieces, and search all of them in each step.
// States are dropped instead.
TEST(Udp, KeepsNoStateForWhoeverWishesSmallDatagrams) {
  World world(UDP);
  Peer& server = world.Server();
  UdpIntruder intruder(world.port, UdpConnection::LANES, 576);
  ASSERT_TRUE(intruder.Connect([&] { server.Step(); }));
  ASSERT_TRUE(world.Until([&] { return server.Connected(); }));
  server.Send(std::string(1000, 'x'), 0, Delivery::Unreliable, 1);
  EXPECT_TRUE(intruder.HearsState([&] { server.Step(); }));
}

TEST(Udp, ConnectsThatAreNeverFinishedTakeNoPlaces) {
  World world(UDP);
  Peer& server = world.Server(10);
  UdpIntruder intruder(world.port);
  intruder.BeginConnects(110, [&] { server.Step(); });
  world.ConnectedClient();
}

// Attackers ask for connections and never finish them. A newcomer gets the place of one that has run out of time.
TEST(Udp, LetsInWhoeverComesWhileOthersNeverFinish) {
  World world(UDP);
  Peer& server = world.Server(10);
  std::deque<UdpIntruder> villains;
  const auto step = [&] { server.Step(); };
  for (uint32_t i = 1; i <= 6; ++i) villains.emplace_back(world.port, UdpConnection::LANES, 1300, INADDR_LOOPBACK + i);
  for (UdpIntruder& villain : villains | std::views::take(5)) villain.BeginConnects(16, step);
  villains.back().BeginConnects(1, step);
  UdpIntruder newcomer(world.port);
  newcomer.Connect([&] {
    server.Step();
    villains.back().BeginConnects(1, step);
  });
  EXPECT_TRUE(world.Until([&] { return server.Connected(); }, 1));
}

// An attacker in a local network can use all of its free addresses.
TEST(Udp, LetsInWhoeverComesWhileManyAddressesComeAgainAndAgain) {
  constexpr int PLACES = 8;
  World world(UDP);
  Peer& server = world.Server(PLACES);
  const auto step = [&] { server.Step(); };
  std::deque<UdpIntruder> villains;
  for (in_addr_t address = INADDR_LOOPBACK + 1; villains.size() < PLACES; ++address) {
    UdpIntruder& villain = villains.emplace_back(world.port, UdpConnection::LANES, 1300, address);
    villain.BeginConnects(5, step);
    ASSERT_TRUE(villain.Connect(step));
  }
  Peer& newcomer = world.Client();
  EXPECT_TRUE(world.Until([&] { return newcomer.Connected(); }, 1));
}

TEST(Udp, AnswersOthersWhileOneAddressNeverStopsKnocking) {
  World world(UDP);
  Peer& server = world.Server();
  UdpSocket villain(INADDR_LOOPBACK + 1), newcomer;
  std::string knock = "\xFF\xFFK\x03";
  knock.resize(32);
  for (int i = 0; i < 2000; ++i) villain.Send(world.port, knock);
  newcomer.Send(world.port, knock);
  std::vector<uint8_t> answer;
  sockaddr_in from{};
  const uint64_t refused = server.transport->Counters().refused;
  EXPECT_TRUE(world.Until([&] { return server.transport->Counters().refused > refused + 2000; }));  // all are read
  EXPECT_TRUE(newcomer.Receive(answer, from));
}

// An attacker sends many requests in the name of another address. Its real owner must still get an answer.
TEST(Udp, AnswersWhomOthersKnockInTheNameOf) {
  constexpr int A_FRAME = 200, FRAMES = 100, EVERY = 5;
  World world(UDP);
  Peer& server = world.Server();
  UdpSocket villain, newcomer;
  std::string knock = "\xFF\xFFK\x03";
  knock.resize(32);
  int answered = 0;
  for (int frame = 0; frame < FRAMES; ++frame) {
    for (int i = 0; i < A_FRAME; ++i) {
      villain.Send(world.port, knock);
      if (frame % EVERY == 0 && i == frame * A_FRAME / FRAMES) newcomer.Send(world.port, knock);  // early or late
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(16));
    server.Step();
    std::vector<uint8_t> answer;
    sockaddr_in from{};
    while (newcomer.Receive(answer, from)) ++answered;
  }
  EXPECT_GT(answered, 6);  // of twenty
}

// A network with no other machine, for the thread that makes it.
class LonelyNetwork {
 public:
  LonelyNetwork() : before_(open("/proc/thread-self/ns/net", O_RDONLY | O_CLOEXEC)) {
    isThere = unshare(CLONE_NEWNET) == 0 &&
              std::system(
                  "ip link set lo up && ip link add lan type veth peer name end && ip link set end up && "
                  "ip address add 10.0.0.1/8 dev lan && ip link set lan up") == 0;
  }
  ~LonelyNetwork() {
    setns(before_, CLONE_NEWNET);
    close(before_);
  }
  LonelyNetwork(const LonelyNetwork&) = delete;
  bool isThere;

 private:
  int before_;
};

// Answers to a missing machine wait in the system for three seconds. They must not use up the room for answers to
// others.
TEST(Udp, IsHeardWhileSomebodyKnocksInTheNamesOfMachinesThatArentThere) {
  const LonelyNetwork network;
  if (!network.isThere) GTEST_SKIP() << "only root may make networks, with iproute2";
  World world(UDP);
  Peer &server = world.Server(), &player = world.ConnectedClient();
  std::deque<UdpSocket> missing;
  for (in_addr_t address = 0x0A000002; missing.size() < 100; ++address) missing.emplace_back(address);
  std::string knock = "\xFF\xFFK\x03";
  knock.resize(32);
  size_t knocks = 0;
  const auto flood = [&, start = world.clock.Seconds()] {
    constexpr double A_SECOND = 9000;
    for (; static_cast<double>(knocks) < (world.clock.Seconds() - start) * A_SECOND; ++knocks)
      missing[knocks % missing.size()].Send(world.port, knock);
  };
  world.Until([&] { return flood(), false; }, 2);
  server.Send("hello", 0, Delivery::ReliableOrdered, 1);
  EXPECT_TRUE(world.Until([&] { return flood(), !player.Data().empty(); }, 0.5));
  Peer& newcomer = world.Client();
  EXPECT_TRUE(world.Until([&] { return flood(), newcomer.Connected(); }, 2));
}

// Some attackers' addresses disappear, but their packets still arrive.
TEST(Udp, IsHeardWhileOthersSpeakWhoCantBeFound) {
  const LonelyNetwork network;
  if (!network.isThere) GTEST_SKIP() << "only root may make networks, with iproute2";
  const auto setHere = [](const char* how) {  // adds or removes 10.0.0.0 to 10.0.0.63
    return std::system(Str("ip route ", how, " local 10.0.0.0/26 dev lo src 127.0.0.1").c_str());
  };
  World world(UDP);
  Peer &server = world.Server(), &player = world.ConnectedClient();
  ASSERT_EQ(setHere("add"), 0);
  std::deque<UdpIntruder> missing;
  for (in_addr_t address = 0x0A000002; missing.size() < 50; ++address)
    ASSERT_TRUE(missing.emplace_back(world.port, UdpConnection::LANES, 1300, address).Connect([&] { server.Step(); }));
  ASSERT_EQ(setHere("del"), 0);
  const auto speak = [&] {
    for (UdpIntruder& each : missing) each.Say(UdpIntruder::Command({0x85, 0xFF, 0, 1}));
  };
  world.Until([&] { return speak(), false; }, 2);
  server.Send("hello", 0, Delivery::ReliableOrdered, 1);
  EXPECT_TRUE(world.Until([&] { return speak(), !player.Data().empty(); }, 0.5));
}

TEST(Udp, SurvivesBytesThatChangeOnTheWay) {
  World world(UDP, {.timeoutMs = 1000});
  Peer& server = world.Server();
  server.onEvent = [&](const Happening& event) {
    if (event.kind == TransportEvent::Kind::Data)
      server.Send(event.bytes, event.channel, Delivery::ReliableOrdered, event.connection);
  };
  const uint16_t port = world.port;
  const std::string large(4000, 'x');
  for (uint64_t seed = 0; seed < 10; ++seed) {
    UdpRelay relay(port, {.change = 0.2f, .seed = seed});
    Peer client(MakeUdpTransport(world.options));
    client.transport->StartClient("127.0.0.1", relay.Port());
    for (int i = 0; i < 200; ++i) {
      client.Step();
      relay.Step();
      server.Step();
      relay.Step();
      for (const Delivery delivery : {Delivery::ReliableOrdered, Delivery::Sequenced, Delivery::Unreliable})
        client.Send(i % 4 ? "small" : large, i % CHANNELS, delivery);
    }
  }
  world.ConnectedClient();  // the server still works
}

TEST(Udp, AnswersNoStrangerWithMoreThanItWasAsked) {
  World world(UDP);
  Peer& server = world.Server();
  UdpSocket stranger;
  std::string knock = "\xFF\xFFK\x03";
  knock.resize(32);
  std::string forged(52, '\0');  // a connect without a cookie
  forged[0] = '\x8F', forged[1] = '\xFF', forged[4] = '\x82', forged[5] = '\xFF';
  for (const std::string& question : {knock, forged, std::string("hello"), std::string(1000, '\xFF')}) {
    stranger.Send(world.port, question);
    size_t answered = 0;
    for (int i = 0; i < 20; ++i) {
      server.Step();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      std::vector<uint8_t> answer;
      sockaddr_in from{};
      while (stranger.Receive(answer, from)) answered += answer.size();
    }
    EXPECT_LE(answered, question.size());
    EXPECT_EQ(answered > 0, question == knock);
  }
}

}  // namespace
