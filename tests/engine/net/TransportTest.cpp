// The common behaviour of all transports.

#include "engine/net/transports/SecureTcp.h"
#include "tests/engine/net/TestCertificate.h"
#include "tests/engine/net/TransportPeers.h"

using namespace engine;
using namespace transport_test;
using testing::ElementsAre;
using EventKind = TransportEvent::Kind;

namespace {

template <auto MAKE>
std::unique_ptr<Transport> InItsThread(TransportOptions options) {
  options.ownThread = true;
  return MAKE(options);
}

class Transports : public testing::TestWithParam<Kind> {
 protected:
  World world{GetParam()};
};

INSTANTIATE_TEST_SUITE_P(
    , Transports,
    testing::Values(
        Kind{"Udp", MakeUdpTransport}, Kind{"Tcp", MakeTcpTransport}, Kind{"WebSocket", MakeWebSocketTransport},
        Kind{"SecureTcp",
             [](const TransportOptions& options) { return MakeSecureTcpTransport(WithCertificate(options)); }},
        Kind{"SecureWebSocket",
             [](const TransportOptions& options) { return MakeSecureWebSocketTransport(WithCertificate(options)); }},
        Kind{"UdpInItsThread", InItsThread<MakeUdpTransport>}, Kind{"TcpInItsThread", InItsThread<MakeTcpTransport>},
        Kind{"Loopback", nullptr},
        Kind{"LoopbackOverABadLine",
             nullptr,
             {.delayMs = 50, .jitterMs = 30, .loss = 0.05f, .duplicate = 0.05f, .reorder = 0.1f}}),
    [](const auto& info) { return info.param.name; });

TEST_P(Transports, CarryEveryDeliveryOnEveryChannel) {
  Peer &server = world.Server(), &client = world.ConnectedClient();
  server.onEvent = [&](const Happening& event) {  // sends everything back
    if (event.kind == EventKind::Data)
      server.Send(event.bytes, event.channel, Delivery::ReliableOrdered, event.connection);
  };
  std::vector<std::string> reliable, all;
  for (int channel = 0; channel < CHANNELS; ++channel)
    for (const Delivery delivery :
         {Delivery::ReliableOrdered, Delivery::ReliableUnordered, Delivery::Sequenced, Delivery::Unreliable}) {
      all.push_back(Str("channel ", channel, " delivery ", static_cast<int>(delivery)));
      if (delivery <= Delivery::ReliableUnordered) reliable.push_back(all.back());
      EXPECT_TRUE(client.Send(all.back(), channel, delivery));
    }
  const std::vector<std::string>& expected = GetParam().line.loss ? reliable : all;
  EXPECT_TRUE(world.Until([&] {
    const std::vector<std::string> got = client.Data();
    return std::ranges::all_of(expected, [&](const std::string& text) { return std::ranges::count(got, text) > 0; });
  }));
  for (const Happening& event : client.events)
    if (event.kind == EventKind::Data) EXPECT_EQ(event.bytes[8] - '0', event.channel);
}

TEST_P(Transports, TellTheServerWhoComesFromOneAddress) {
  const Peer& server = world.Server();
  world.ConnectedClient();
  world.ConnectedClient();
  EXPECT_NE(server.events.front().bytes, "");
  EXPECT_EQ(server.events.front().bytes, server.events.back().bytes);
}

// The lobby uses TCP and the maps UDP. Both must name an address alike, since limits for it hold on both.
TEST(TransportsOfAllKinds, CallAnAddressTheSame) {
  std::vector<std::string> names;
  for (const auto& make : {MakeUdpTransport, MakeTcpTransport}) {
    World world({"", make}, {});
    const Peer& server = world.Server();
    world.ConnectedClient();
    names.push_back(server.events.front().bytes);
  }
  EXPECT_EQ(names[0], names[1]);
}

TEST_P(Transports, KeepTheOrderOfReliableMessagesSmallAndLarge) {
  Peer &server = world.Server(), &client = world.ConnectedClient();
  std::vector<std::string> sent;
  for (const size_t size : {0, 1, 1200, 1201, 5000, 1'000'000, 3, 70'000, 2})
    sent.push_back(std::string(size, static_cast<char>('a' + sent.size())));
  for (const std::string& text : sent) EXPECT_TRUE(client.Send(text, 3));
  ASSERT_TRUE(world.Until([&] { return server.Data().size() == sent.size(); }));
  EXPECT_TRUE(server.Data() == sent);
  EXPECT_EQ(client.transport->Counters().sentPackets, sent.size());
  EXPECT_EQ(server.transport->Counters().receivedBytes, client.transport->Counters().sentBytes);
}

TEST_P(Transports, CarryLargeStateWholeOrNotAtAll) {
  Peer &server = world.Server(), &client = world.ConnectedClient();
  const std::string state(5000, 's');
  for (int i = 0; i < 20; ++i) {
    client.Send(state, 1, i % 2 ? Delivery::Sequenced : Delivery::Unreliable);
    world.Step();
  }
  EXPECT_TRUE(world.Until([&] { return server.Data().size() >= 5; }));
  for (const std::string& got : server.Data()) EXPECT_TRUE(got == state);
  EXPECT_FALSE(client.Send(std::string(MAX_UNRELIABLE_BYTES + 1, 's'), 1, Delivery::Unreliable));
  EXPECT_FALSE(client.Send(std::string(world.options.maxMessageBytes + 1, 's')));
  EXPECT_TRUE(client.Connected());
}

TEST_P(Transports, TellTheReasonAndTheDataOfADisconnect) {
  Peer &server = world.Server(), &kicked = world.ConnectedClient();
  server.Send("last words", 0, Delivery::ReliableOrdered, server.events[0].connection);
  server.transport->Disconnect(server.events[0].connection, Bytes("cheating"));
  EXPECT_FALSE(server.Send("too late", 0, Delivery::ReliableOrdered, server.events[0].connection));
  EXPECT_FALSE(server.Ended());
  ASSERT_TRUE(world.Until([&] { return kicked.Ended() && server.Ended(); }));
  EXPECT_THAT(kicked.Data(), ElementsAre("last words"));
  EXPECT_EQ(kicked.Ended()->reason, DisconnectReason::DisconnectPeerCalled);
  EXPECT_EQ(kicked.Ended()->bytes, "cheating");
  EXPECT_EQ(server.Ended()->connection, server.events[0].connection);

  Peer& leaver = world.ConnectedClient();
  leaver.transport->Disconnect(SERVER_CONNECTION, Bytes("dinner"), DisconnectReason::RemoteConnectionClose);
  ASSERT_TRUE(world.Until([&] { return server.Count(EventKind::Disconnected) == 2; }));
  EXPECT_NE(server.Ended()->connection, server.events[0].connection);
  EXPECT_EQ(server.Ended()->reason, DisconnectReason::RemoteConnectionClose);
  EXPECT_EQ(server.Ended()->bytes, "dinner");
}

TEST_P(Transports, SayWhenNobodyAnswers) {
  world.options.timeoutMs = 2000;
  Peer& server = world.Server();
  server.transport->Stop();
  EXPECT_EQ(server.transport->Port(), 0);
  Peer& client = world.Client();
  EXPECT_TRUE(client.events.empty());
  ASSERT_TRUE(world.Until([&] { return client.Ended() != nullptr; }));
  EXPECT_EQ(client.Ended()->reason, DisconnectReason::ConnectionFailed);
  EXPECT_EQ(client.events.size(), 1u);
}

TEST_P(Transports, RefuseWhomTheServerHasNoRoomFor) {
  Peer &server = world.Server(1), &first = world.ConnectedClient();
  server.Send("you are admitted", 0, Delivery::ReliableOrdered, server.events[0].connection);
  ASSERT_TRUE(world.Until([&] { return !first.Data().empty(); }));  // now a network thread knows it, too
  Peer& second = world.Client();
  ASSERT_TRUE(world.Until([&] { return second.Ended() != nullptr; }));
  EXPECT_EQ(second.Ended()->reason, DisconnectReason::ConnectionRejected);
  EXPECT_EQ(second.events.size(), 1u);
  EXPECT_EQ(server.Count(EventKind::Connected), 1);
  EXPECT_GE(server.transport->Counters().refused, 1u);

  first.transport->Stop();  // makes room again
  ASSERT_TRUE(world.Until([&] { return server.Ended() != nullptr; }));
  EXPECT_EQ(server.Ended()->reason, DisconnectReason::RemoteConnectionClose);
  world.ConnectedClient();
}

// To keep a long message until it is whole takes memory.
TEST_P(Transports, HearNoLongMessagesFromStrangers) {
  if (!GetParam().make) GTEST_SKIP() << "there are no strangers in here";
  Peer &server = world.Server(), &stranger = world.Client();
  ASSERT_TRUE(world.Until([&] { return server.Connected() && stranger.Connected(); }));
  stranger.Send(std::string(65 << 10, 's'));
  EXPECT_TRUE(world.Until([&] { return !server.Connected(); }));
  EXPECT_TRUE(server.Data().empty());
}

TEST_P(Transports, LetStrangersMakeRoomWhenAllPlacesAreTaken) {
  if (!GetParam().make) GTEST_SKIP() << "there are no strangers in here";
  Peer &server = world.Server(2), &player = world.ConnectedClient(), &stranger = world.Client();
  ASSERT_TRUE(world.Until([&] { return stranger.Connected(); }));
  Peer& next = world.Client();
  ASSERT_TRUE(world.Until([&] { return !next.events.empty(); }));
  EXPECT_TRUE(next.Connected());
  ASSERT_TRUE(world.Until([&] { return stranger.Ended() && server.Ended(); }));
  EXPECT_EQ(server.Ended()->connection, 2);
  EXPECT_EQ(server.Ended()->reason, DisconnectReason::ConnectionRejected);
  EXPECT_TRUE(player.Connected());
}

// Clients that connect but don't play must not use up all places of an address.
TEST_P(Transports, GiveAnAddressOnlySoManyPlacesAndThoseToWhoPlays) {
  if (!GetParam().make) GTEST_SKIP() << "there are no strangers in here";
  constexpr int MAX_CONNECTIONS = 20;
  world.options.connectionsPerAddress = MAX_CONNECTIONS;
  Peer& server = world.Server();
  for (int i = 1; i < MAX_CONNECTIONS; ++i) world.ConnectedClient();
  Peer& stranger = world.Client();
  ASSERT_TRUE(world.Until([&] { return server.Count(EventKind::Connected) == MAX_CONNECTIONS; }));
  const Peer& player = world.ConnectedClient();
  EXPECT_TRUE(world.Until([&] { return stranger.Ended() != nullptr; }));
  server.Send("you are admitted", 0, Delivery::ReliableOrdered, MAX_CONNECTIONS + 1);
  ASSERT_TRUE(world.Until([&] { return !player.Data().empty(); }));  // now a network thread knows it, too
  Peer& last = world.Client();
  ASSERT_TRUE(world.Until([&] { return last.Ended() != nullptr; }));
  EXPECT_EQ(last.Ended()->reason, DisconnectReason::ConnectionRejected);
  EXPECT_EQ(server.Count(EventKind::Connected), MAX_CONNECTIONS + 1);
}

TEST_P(Transports, StopAndStartAgainInsideAHandler) {
  Peer &server = world.Server(), &client = world.ConnectedClient();
  bool restarted = false;
  server.onEvent = [&](const Happening& event) {
    if (event.kind != EventKind::Data || restarted) return;
    server.transport->Stop();
    EXPECT_TRUE(server.transport->StartServer(world.port, 10));
    restarted = true;
  };
  client.Send("restart, please");
  client.Send("never taken");
  ASSERT_TRUE(world.Until([&] { return client.Ended() != nullptr; }));
  EXPECT_TRUE(restarted);
  EXPECT_EQ(client.Ended()->reason, DisconnectReason::RemoteConnectionClose);
  EXPECT_EQ(server.Count(EventKind::Disconnected), 0);

  EXPECT_TRUE(client.transport->StartClient("localhost", world.port));
  EXPECT_TRUE(world.Until([&] { return client.Connected(); }));
  client.Send("again");
  EXPECT_TRUE(world.Until([&] { return server.Data().back() == "again"; }));
  EXPECT_FALSE(world.Add().transport->StartServer(world.port, 10)) << "the port is taken";
}

TEST_P(Transports, DropOnlyThePlayerWhoCannotKeepUp) {
  world.options.maxWaitingBytes = 3'000'000;
  Peer &server = world.Server(), &quick = world.ConnectedClient();
  Peer& slow = world.ConnectedClient();
  const ConnectionId quickId = server.events[0].connection, slowId = server.events[1].connection;
  const std::string news(500'000, 'n');
  const auto stuck = std::move(slow.transport);  // it isn't stepped any more
  slow.transport = world.network.MakeTransport();
  int sent = 0;
  while (sent < 100 && server.Send(news, 0, Delivery::ReliableOrdered, slowId)) ++sent;
  EXPECT_GE(sent, 5);
  EXPECT_LT(sent, 30);
  server.Send("go on", 0, Delivery::ReliableOrdered, quickId);
  ASSERT_TRUE(world.Until([&] { return server.Ended() && !quick.Data().empty(); }, 30));
  EXPECT_EQ(server.Ended()->connection, slowId);
  EXPECT_EQ(server.Ended()->reason, DisconnectReason::Timeout);

  int states = 0;  // states beyond the budget are dropped, not the player
  while (states < 1000 && server.Send(std::string(50'000, 's'), 1, Delivery::Sequenced, quickId)) ++states;
  EXPECT_LT(states, 12);
  EXPECT_TRUE(quick.Connected());
}

}  // namespace
