#include <dlfcn.h>
#include <linux/filter.h>
#include <netdb.h>
#include <openssl/ssl.h>

#include <atomic>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <csignal>

#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/net/transports/Addresses.h"
#include "engine/net/transports/SecureTcp.h"
#include "engine/net/transports/ThrottledSocket.h"
#include "tests/engine/net/TestCertificate.h"
#include "tests/engine/net/TransportPeers.h"

using namespace engine;
using namespace transport_test;

// Gives the name "two.example" two addresses.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found) {
  static const auto ask = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  if (!name || std::string_view(name) != "two.example") return ask(name, service, hints, found);
  const int error = ask("127.0.0.2", service, hints, found);
  return error ? error : ask("127.0.0.1", service, hints, &(*found)->ai_next);
}

namespace {

const Kind TCP{"Tcp", MakeTcpTransport}, SECURE{"SecureWebSocket", MakeSecureWebSocketTransport};

TEST(SecureWebSocket, ConnectsOnlyToAServerItCanTrust) {
  LogCapture log;
  const TestCertificate known, stranger, elsewhere("example.org");
  const struct {
    const char* what;
    std::string certificate, authority;
    bool connects;
    uint32_t protocols = TLS_1_2;
  } cases[] = {
      {"PKCS#12", known.Path("server.pfx"), known.Path("server.pem"), true},
      {"PEM", known.Path("server.pem"), known.Path("server.pem"), true},
      {"signed by nobody we know", stranger.Path("server.pem"), known.Path("server.pem"), false},
      {"good, but of another host", elsewhere.Path("server.pem"), elsewhere.Path("server.pem"), false},
      {"no authority named", known.Path("server.pem"), "", false},
      {"a number that names no protocol", known.Path("server.pem"), known.Path("server.pem"), true, 12},
  };
  for (const auto& [what, certificate, authority, connects, protocols] : cases) {
    SCOPED_TRACE(what);
    World world(SECURE);
    world.options.tls = {
        .protocols = protocols, .certificateFile = certificate, .password = "open sesame", .authorityFile = authority};
    Peer &server = world.Server(), &client = world.Client();
    ASSERT_TRUE(world.Until([&] { return !client.events.empty(); }));
    EXPECT_EQ(client.Connected(), connects);
    if (connects) continue;
    EXPECT_EQ(client.Ended()->reason, DisconnectReason::ConnectionFailed);
    EXPECT_TRUE(server.events.empty());
  }
}

// The player reads that the server can't be reached, also when the own network is down.
TEST(Streams, SayThatNoWayLeadsThere) {
  World world(TCP);
  Peer& client = world.Add();
  ASSERT_TRUE(client.transport->StartClient("255.255.255.255", 6000));  // where no stream ever leads
  ASSERT_TRUE(world.Until([&] { return client.Ended() != nullptr; }));
  EXPECT_EQ(client.Ended()->reason, DisconnectReason::HostUnreachable);
}

// A host without a certificate makes a key, and players' programs recognise it later.
TEST(SecureTcp, TellsAClientWhoseKeyItIsBeforeAnythingElse) {
  const LogCapture log;
  const TestFolder folder;
  const TestCertificate certificate;
  const std::string file = folder.path / "a folder" / "key.pem";
  std::string known;
  const auto connects = [&](const TlsOptions& serverTls, bool isTrusted, bool isCertified) {
    int questions = 0;
    const auto trusts = [&](const std::string& key, bool isCertain) {
      EXPECT_EQ(isCertain, isCertified);
      EXPECT_GE(key.size(), 32u);
      known = key;
      return ++questions, isTrusted;
    };
    World world({"SecureTcp", [&](const TransportOptions& options) { return MakeSecureTcpTransport(options, trusts); }},
                {.tls = serverTls});
    Peer& server = world.Server();
    Peer& client = world.Client();
    EXPECT_TRUE(world.Until([&] { return !client.events.empty(); }));
    EXPECT_EQ(questions, 1);
    EXPECT_TRUE(client.Connected() || server.events.empty());
    return client.Connected();
  };
  const TlsOptions own{.certificateFile = file};
  ASSERT_TRUE(MakeCertificate(file));
  EXPECT_TRUE(connects(own, true, false));
  using std::filesystem::perms;
  EXPECT_EQ(std::filesystem::status(file).permissions(), perms::owner_read | perms::owner_write);
  const std::string first = known;
  EXPECT_FALSE(connects(own, false, false));
  EXPECT_EQ(known, first);
  ASSERT_TRUE(MakeCertificate(file));
  EXPECT_TRUE(connects(own, true, false));
  EXPECT_NE(known, first);
  EXPECT_TRUE(connects({.certificateFile = certificate.Path("server.pem"),
                        .password = "open sesame",
                        .authorityFile = certificate.Path("server.pem")},
                       true, true));
}

TEST(SecureWebSocket, ShowsARenewedCertificateWithoutANewStart) {
  LogCapture log;
  const TestCertificate first, second;
  World world(SECURE);
  world.options.tls = {.certificateFile = first.Path("server.pem"),
                       .password = "open sesame",
                       .authorityFile = second.Path("server.pem")};
  world.Server();
  const auto connects = [&] {
    Peer& client = world.Client();
    EXPECT_TRUE(world.Until([&] { return !client.events.empty(); }));
    return client.Connected();
  };
  EXPECT_FALSE(connects());
  ReplaceFile(first.Path("server.pem"), "half of one");
  EXPECT_FALSE(connects()) << "but the server goes on";
  ReplaceFile(first.Path("server.pem"), *ReadFile(second.Path("server.pem")));
  EXPECT_TRUE(connects());
}

TEST(SecureWebSocket, DoesNotStartWithoutItsCertificate) {
  LogCapture log;
  const TestCertificate certificate;
  for (const TlsOptions& tls :
       {TlsOptions{}, TlsOptions{.certificateFile = certificate.Path("server.pfx"), .password = "wrong"},
        TlsOptions{.certificateFile = certificate.Path("server.pem"), .password = "wrong"}})
    EXPECT_FALSE(MakeSecureWebSocketTransport({.tls = tls})->StartServer(0, 10));
  EXPECT_FALSE(log.Has("wrong")) << "a password does not belong in the log";
}

TEST(SecureWebSocket, HangsUpOnWhoeverWantsNewKeys) {
  std::signal(SIGPIPE, SIG_IGN);  // OpenSSL may write to closed connections
  World world(SECURE, WithCertificate({}));
  world.Server();
  for (const int version : {TLS1_3_VERSION, TLS1_2_VERSION}) {
    std::atomic<bool> isHungUp = false;
    std::thread stranger([&isHungUp, version, address = Str("127.0.0.1:", world.port)] {
      SSL_CTX* context = SSL_CTX_new(TLS_client_method());
      SSL_CTX_set_max_proto_version(context, version);
      BIO* line = BIO_new_ssl_connect(context);
      BIO_set_conn_hostname(line, address.c_str());
      SSL* tls = nullptr;
      BIO_get_ssl(line, &tls);
      EXPECT_GT(BIO_do_connect(line), 0);
      const int socket = static_cast<int>(BIO_get_fd(line, nullptr));
      BIO_socket_nbio(socket, 1);  // it ignores the answers
      for (int times = 0; times < 2; ++times) {
        EXPECT_EQ(version == TLS1_3_VERSION ? SSL_key_update(tls, SSL_KEY_UPDATE_NOT_REQUESTED) : SSL_renegotiate(tls),
                  1);
        SSL_do_handshake(tls);
      }
      BIO_socket_nbio(socket, 0);
      for (char answer[64]; recv(socket, answer, sizeof answer, 0) > 0;) continue;
      isHungUp = true;
      BIO_free_all(line);
      SSL_CTX_free(context);
    });
    constexpr double BEFORE_ALL_WHO_SAY_NOTHING = 4;
    EXPECT_TRUE(world.Until([&] { return isHungUp.load(); }, BEFORE_ALL_WHO_SAY_NOTHING)) << version;
    world.Until([&] { return isHungUp.load(); });
    stranger.join();
  }
}

// The first message of a TLS client. Names of protocols make it as long as asked.
std::string TlsHello(const char* groups, size_t bytes) {
  SSL_CTX* context = SSL_CTX_new(TLS_client_method());
  SSL_CTX_set1_groups_list(context, groups);
  std::string names;
  while (names.size() < bytes) names += "\1x";
  SSL_CTX_set_alpn_protos(context, Bytes(names).data(), static_cast<unsigned>(names.size()));
  SSL* tls = SSL_new(context);
  SSL_set_bio(tls, BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
  SSL_connect(tls);
  char* said = nullptr;
  const long size = BIO_get_mem_data(SSL_get_wbio(tls), &said);
  std::string hello(said, static_cast<size_t>(size));
  SSL_free(tls);
  SSL_CTX_free(context);
  return hello;
}

// Some first messages would take seconds or megabytes to answer, and hold up everybody.
TEST(SecureWebSocket, AnswersNoHelloThatCostsMuch) {
  World world(SECURE, WithCertificate({}));
  world.Server();
  const struct {
    const char* groups;
    size_t bytes;
    char answer;
  } cases[] = {{"P-256", 2000, SSL3_RT_HANDSHAKE}, {"P-256", 6000, SSL3_RT_ALERT}, {"ffdhe8192", 0, SSL3_RT_ALERT}};
  for (const auto& [groups, bytes, expected] : cases) {
    boost::asio::io_context context;
    boost::asio::ip::tcp::socket stranger(context);
    stranger.connect({boost::asio::ip::address_v4::loopback(), world.port});
    boost::asio::write(stranger, boost::asio::buffer(TlsHello(groups, bytes)));
    ASSERT_TRUE(world.Until([&] { return stranger.available() > 0; }));
    char answer = 0;
    stranger.read_some(boost::asio::buffer(&answer, 1));
    EXPECT_EQ(answer, expected) << groups << ", " << bytes;
  }
}

TEST(Tcp, ListensOnlyToWhomItKnows) {
  LogCapture log;
  const struct {
    std::vector<std::string> onlyFrom;
    bool connects;
  } cases[] = {{{}, true}, {{"127.0.0.1"}, true}, {{"192.0.2.1", "::ffff:127.0.0.1"}, true}, {{"192.0.2.1"}, false}};
  for (const auto& [onlyFrom, connects] : cases) {
    World world(TCP, {.timeoutMs = 500, .onlyFrom = onlyFrom});
    world.Server();
    Peer& client = world.Client();
    ASSERT_TRUE(world.Until([&] { return !client.events.empty(); }));
    EXPECT_EQ(client.Connected(), connects) << onlyFrom.size();
  }
  EXPECT_FALSE(MakeTcpTransport({.onlyFrom = {"127.0.0.1", "somewhere"}})->StartServer(0, 10));
}

TEST(Tcp, HangsUpOnWhoeverSpeaksSomethingElse) {
  World world(TCP);
  Peer &server = world.Server(), &player = world.ConnectedClient();
  using boost::asio::ip::tcp;
  boost::asio::io_context context;
  for (const std::string_view words :
       {std::string_view("GET / HTTP/1.1\r\n\r\n"), std::string_view("\xFF\xFF\xFF\x7F", 4),
        std::string_view("\0\0\0\0", 4), std::string_view("\x02\0\0\0\x00x", 6)}) {
    tcp::socket stranger(context);
    stranger.connect({boost::asio::ip::address_v4::loopback(), world.port});
    stranger.write_some(boost::asio::buffer(words));
    stranger.non_blocking(true);
    EXPECT_TRUE(world.Until([&] {
      char answer[64];
      boost::system::error_code error;
      EXPECT_EQ(stranger.read_some(boost::asio::buffer(answer), error), 0u);
      return error != boost::asio::error::would_block;
    }));
  }
  player.Send("still here");
  EXPECT_TRUE(world.Until([&] { return !server.Data().empty(); }));
  EXPECT_EQ(server.Count(TransportEvent::Kind::Connected), 1);
}

TEST(Tcp, EndsAConnectionThatTurnsToNonsense) {
  World world(TCP, {.maxMessageBytes = 1000});
  Peer& server = world.Server();
  using boost::asio::ip::tcp;
  boost::asio::io_context context;
  const std::string hello("\x06\0\0\0\x10KLVR\x01", 10);
  for (const std::string_view nonsense : {std::string_view("\x01\0\0\0\x06", 5),      // no such channel
                                          std::string_view("\0\0\0\0", 4),            // an empty frame
                                          std::string_view("\xEA\x03\0\0\0", 5),      // too long for a message
                                          std::string_view("\x01\0\0\0\x12", 5),      // a goodbye without a reason
                                          std::string_view("\x02\0\0\0\x12\x63", 6),  // an unknown reason
                                          std::string_view("\x02\0\0\0\x13x", 6)}) {  // a ping that is cut short
    const int before = server.Count(TransportEvent::Kind::Disconnected);
    tcp::socket stranger(context);
    stranger.connect({boost::asio::ip::address_v4::loopback(), world.port});
    stranger.write_some(boost::asio::buffer(hello));
    ASSERT_TRUE(world.Until([&] { return server.Count(TransportEvent::Kind::Connected) > before; }));
    stranger.write_some(boost::asio::buffer(nonsense));
    ASSERT_TRUE(world.Until([&] { return server.Count(TransportEvent::Kind::Disconnected) > before; }));
    EXPECT_EQ(server.Ended()->reason, DisconnectReason::InvalidProtocol);
  }
}

TEST(Tcp, PlaysOnUnderAFloodOfConnects) {
  World world(TCP, {.connectionsPerAddress = 50});
  Peer &server = world.Server(), &player = world.ConnectedClient();
  server.onEvent = [&](const Happening& event) {
    if (event.kind == TransportEvent::Kind::Data)
      server.Send(event.bytes, 0, Delivery::ReliableOrdered, event.connection);
  };
  using boost::asio::ip::tcp;
  boost::asio::io_context context;
  std::deque<tcp::socket> flood;
  constexpr int ROUNDS = 50, OF_EACH = 16;  // 1,000 connections a second
  const double start = Seconds();
  for (int round = 0; round < ROUNDS; ++round) {
    for (int i = 0; i < OF_EACH; ++i) {
      flood.emplace_back(context).connect({boost::asio::ip::address_v4::loopback(), world.port});
      if (flood.size() > 100) flood.pop_front();
    }
    player.Send(Str(round));
    world.Step();
  }
  EXPECT_TRUE(world.Until([&] { return player.Data().size() == ROUNDS; }, 2));
  const double mayAsk = 256 + 26 * (Seconds() - start);  // an address, in this time
  EXPECT_GT(static_cast<double>(server.transport->Counters().refused), (ROUNDS * OF_EACH - mayAsk) * 0.9);
}

using boost::asio::ip::tcp;

// Connects by hand, from an address of its own.
tcp::socket Stranger(boost::asio::io_context& context, uint16_t port, uint8_t house, int receiveBytes = 0) {
  tcp::socket socket(context, tcp::endpoint(boost::asio::ip::address_v4({127, 0, 1, house}), 0));
  if (receiveBytes > 0) socket.set_option(tcp::socket::receive_buffer_size(receiveBytes));
  socket.connect({boost::asio::ip::address_v4::loopback(), port});
  return socket;
}
void SayHello(tcp::socket& socket) {
  boost::asio::write(socket, boost::asio::buffer(std::string_view("\x06\0\0\0\x10KLVR\x01", 10)));
}

// On a slow connection, old states must be dropped instead of queued. The player would see everything seconds late
// otherwise.
TEST(Tcp, SendsNoStateThatWouldComeLate) {
  World world(TCP);
  Peer& server = world.Server();
  boost::asio::io_context context;
  tcp::socket player = Stranger(context, world.port, 1, 4096);  // reads nothing, like a dead connection
  SayHello(player);
  ASSERT_TRUE(world.Until([&] { return server.Connected(); }));
  server.transport->Admit(1);
  const std::string state(1000, 's');
  int taken = 0;
  for (int i = 0; i < 200; ++i) {
    taken += server.Send(state, 1, Delivery::Sequenced, 1);
    world.Step();
  }
  EXPECT_LT(taken, 20);
}

// A client that sends pings but never reads must not make the server queue its answers for ever.
TEST(Tcp, KeepsLittleForWhoAsksMuchAndNeverListens) {
  World world(TCP);
  Peer& server = world.Server();
  boost::asio::io_context context;
  tcp::socket stranger = Stranger(context, world.port, 1, 4096);
  SayHello(stranger);
  ASSERT_TRUE(world.Until([&] { return server.Connected(); }));
  server.transport->Admit(1);
  stranger.non_blocking(true);
  constexpr size_t PINGS = 100'000;
  std::string pings;
  while (pings.size() < 9 * PINGS) pings.append("\x05\0\0\0\x13time", 9);
  boost::system::error_code error;
  size_t said = 0;
  ASSERT_TRUE(world.Until([&] {
    said += stranger.write_some(boost::asio::buffer(pings) + said, error);
    return said == pings.size();
  }));
  world.Until([] { return false; }, 1);  // until all are read
  std::string answers(pings.size(), ' ');
  size_t heard = 0, before = 1;
  for (int quiet = 0; quiet < 100; quiet = heard == before ? quiet + 1 : 0) {
    before = heard;
    heard += stranger.read_some(boost::asio::buffer(answers), error);
    world.Step();
  }
  EXPECT_GT(heard, 50'000u);
  EXPECT_LT(heard, 500'000u);
}

// The system's buffers for a client must stay small, however fast it has sent before.
TEST(Tcp, KeepsLittleOfWhatIsSaidFasterThanItIsHeard) {
  World world(TCP);
  Peer& server = world.Server();
  boost::asio::io_context context;
  tcp::socket stranger = Stranger(context, world.port, 1);
  stranger.set_option(tcp::socket::send_buffer_size(64 << 10));
  SayHello(stranger);
  ASSERT_TRUE(world.Until([&] { return server.Connected(); }));
  server.transport->Admit(1);
  stranger.non_blocking(true);
  const std::string message = std::string("\xA1\x86\x01\0\0", 5) + std::string(100'000, 'x');  // a length of 100,001
  std::string many;
  while (many.size() < 2'000'000) many += message;
  size_t said = 0;
  boost::system::error_code error;
  const auto say = [&] {
    said += stranger.write_some(boost::asio::buffer(many) + said % many.size(), error);
    return false;
  };
  world.Until(say, 1);
  const size_t heard = said;
  for (int i = 0; i < 300; ++i) {  // the server doesn't read
    say();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_GT(heard, 1'000'000u);
  EXPECT_LT(said - heard, 300'000u);
}

TEST(Tcp, AsksAgainEverySecondWhileALineCarriesNothing) {
  World world(TCP);
  Peer& server = world.Server();
  boost::asio::io_context context;
  tcp::socket player = Stranger(context, world.port, 1);
  constexpr int MAX_REPEAT = 44, MS = 1000;
  if (setsockopt(player.native_handle(), IPPROTO_TCP, MAX_REPEAT, &MS, sizeof MS) != 0)
    GTEST_SKIP() << "this system can't";
  SayHello(player);
  ASSERT_TRUE(world.Until([&] { return server.Connected() && player.available() > 0; }));
  sock_filter nothing[] = {BPF_STMT(BPF_RET | BPF_K, 0)};
  const sock_fprog none{1, nothing};
  if (setsockopt(player.native_handle(), SOL_SOCKET, SO_ATTACH_FILTER, &none, sizeof none) != 0)
    GTEST_SKIP() << "newer systems allow it to root alone";
  const size_t before = player.available();
  server.Send("can you hear me?", 0, Delivery::ReliableOrdered, 1);
  // By default the system tries after 3.4 seconds, and then after 6.8.
  world.Until([end = Seconds() + 3.7] { return Seconds() > end; });
  ASSERT_EQ(player.available(), before);
  ASSERT_EQ(setsockopt(player.native_handle(), SOL_SOCKET, SO_DETACH_FILTER, &none, sizeof none), 0);
  EXPECT_TRUE(world.Until([&] { return player.available() > before; }, 1.4));
}

TEST(Tcp, HearsWhoTakesLongToSpeakWhileAFewAddressesAskMuch) {
  constexpr int HOUSES = 10, OF_EACH = 30;
  World world(TCP, {.connectionsPerAddress = OF_EACH});
  Peer& server = world.Server();
  boost::asio::io_context context;
  tcp::socket player = Stranger(context, world.port, 1);
  world.Step();
  std::deque<tcp::socket> flood;
  for (int i = 0; i < HOUSES * OF_EACH; ++i) {
    flood.push_back(Stranger(context, world.port, static_cast<uint8_t>(2 + i % HOUSES)));
    if (i % OF_EACH == 0) world.Step();  // a step counts for a quarter of a second at most
  }
  SayHello(player);
  EXPECT_TRUE(world.Until([&] { return server.Connected(); }, 2));
}

// Connections that have closed already are removed in one step. Otherwise a few attackers could keep the queue full.
TEST(Tcp, TurnsAwayAtOnceAllWhoHaveHungUp) {
  const SimulatedWork none;
  World world(TCP);
  Peer& server = world.Server();
  boost::asio::io_context context;
  for (int i = 0; i < 500; ++i) {
    tcp::socket gone = Stranger(context, world.port, 2);
    gone.set_option(tcp::socket::linger(true, 0));
    gone.close();
  }
  tcp::socket player = Stranger(context, world.port, 1);
  SayHello(player);
  int steps = 0;
  EXPECT_TRUE(world.Until([&] { return server.Connected() || ++steps > 10; }));
  EXPECT_LE(steps, 10);
}

// A client that never read must not leave memory behind in the system.
TEST(Tcp, LeavesNothingBehindForWhoNeverListened) {
  World world(TCP, {.timeoutMs = 500});
  Peer& server = world.Server();
  boost::asio::io_context context;
  tcp::socket stranger = Stranger(context, world.port, 1, 4096);
  SayHello(stranger);
  ASSERT_TRUE(world.Until([&] { return server.Connected(); }));
  server.Send(std::string(100'000, 'x'), 0, Delivery::ReliableOrdered, 1);
  ASSERT_TRUE(world.Until([&] { return server.Ended() != nullptr; }));
  int error = 0;
  socklen_t size = sizeof error;
  world.Until([&] { return getsockopt(stranger.native_handle(), SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error; },
              1);
  EXPECT_EQ(error, ECONNRESET);
}

// A closed socket must not wait for its next round, or it would keep its connection's memory.
TEST(ThrottledSocket, WaitsForNoRoundOnceItIsClosed) {
  boost::asio::io_context context;
  ThrottledSocket socket(tcp::socket(context, tcp::v4()));
  socket.BeginRound(0);
  socket.close();
  char byte;
  bool hasEnded = false;
  socket.async_read_some(boost::asio::buffer(&byte, 1), [&](const auto& error, size_t) { hasEnded = error.failed(); });
  context.poll();
  EXPECT_TRUE(hasEnded);
}

TEST(Tcp, FindsTheAddressThatAnswers) {
  World world(TCP, {.onlyFrom = {"127.0.0.1"}});
  world.Server();
  boost::asio::io_context context;
  const tcp::endpoint nowhere(boost::asio::ip::make_address("127.0.0.2"), world.port);
  tcp::acceptor full(context, nowhere);  // its queue is full, so it doesn't answer
  full.listen(0);
  tcp::socket only(context);
  only.connect(nowhere);
  Peer& client = world.Add();
  client.transport->StartClient("two.example", world.port);
  EXPECT_TRUE(world.Until([&] { return client.Connected(); }, 5));
}

// A server that has too many newcomers closes some connections. The client then tries again.
TEST(Tcp, AsksAgainWhenTheServerHangsUpBeforeItIsNoticed) {
  World world(TCP);
  boost::asio::io_context context;
  tcp::acceptor server(context, tcp::v4());
  server.bind({boost::asio::ip::address_v4::loopback(), 0});
  server.listen(0);  // has room for one: the player has to wait
  world.port = server.local_endpoint().port();
  const tcp::socket first = Stranger(context, world.port, 1);
  Peer& client = world.Client();
  world.Step();
  server.accept();
  tcp::socket player = server.accept();
  player.set_option(tcp::socket::linger(true, 0));
  player.close();
  server.non_blocking(true);
  boost::system::error_code isAway;
  EXPECT_TRUE(world.Until([&] { return server.accept(isAway).is_open(); }, 2));
  EXPECT_TRUE(client.events.empty());
}

// A server's name may have a second address that players can't reach. The client must try the busy one again.
TEST(Tcp, AsksAgainWhereItWasTurnedAwayWhenTheOtherAddressLeadsNowhere) {
  World world(TCP);
  boost::asio::io_context context;
  tcp::acceptor busy(context, {boost::asio::ip::make_address("127.0.0.2"), 0});
  busy.non_blocking(true);
  Peer& client = world.Add();
  client.transport->StartClient("two.example", busy.local_endpoint().port());
  const auto turnsAway = [&] {
    boost::system::error_code isAway;
    tcp::socket player = busy.accept(isAway);
    if (player.is_open()) player.set_option(tcp::socket::linger(true, 0));
    return player.is_open();
  };
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(world.Until(turnsAway, 2));
  EXPECT_TRUE(client.events.empty());
}

constexpr std::string_view UPGRADE =
    "GET / HTTP/1.1\r\nHost: x\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
    "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nSec-WebSocket-Version: 13\r\n\r\n";

// Handshakes over TLS take milliseconds, so only a few are done at a time.
TEST(WebSocket, HearsFewNewcomersAtATime) {
  constexpr int CROWD = 30, AT_A_TIME = 4;
  World world({"WebSocket", MakeWebSocketTransport}, {.connectionsPerAddress = CROWD});
  world.Server();
  using boost::asio::ip::tcp;
  boost::asio::io_context context;
  std::deque<tcp::socket> crowd;
  for (int i = 0; i < CROWD; ++i) {
    crowd.emplace_back(context).connect({boost::asio::ip::address_v4::loopback(), world.port});
    boost::asio::write(crowd.back(), boost::asio::buffer(UPGRADE));
  }
  int steps = 0;
  EXPECT_TRUE(world.Until([&] {
    ++steps;
    return std::ranges::all_of(crowd, [](const tcp::socket& each) { return each.available() > 0; });
  }));
  EXPECT_GE(steps, CROWD / AT_A_TIME);
}

// Addresses take turns: many handshakes from a few machines must not keep others out.
TEST(WebSocket, HearsNewcomersFromOtherAddressesInBetween) {
  constexpr int CROWD = 80;
  World world({"WebSocket", MakeWebSocketTransport}, {.connectionsPerAddress = CROWD});
  world.Server();
  boost::asio::io_context context;
  const auto come = [&](uint8_t house) {
    tcp::socket newcomer = Stranger(context, world.port, house);
    boost::asio::write(newcomer, boost::asio::buffer(UPGRADE));
    return newcomer;
  };
  std::deque<tcp::socket> crowd;
  while (crowd.size() < CROWD) crowd.push_back(come(1));
  const auto heard = [&] {
    return std::ranges::count_if(crowd, [](const tcp::socket& each) { return each.available() > 0; });
  };
  ASSERT_TRUE(world.Until([&] { return heard() > 0; }));
  const tcp::socket player = come(2);
  ASSERT_TRUE(world.Until([&] { return player.available() > 0; }));
  EXPECT_LT(heard(), CROWD / 4);
}

TEST(WebSocket, PlaysOnWhileSomebodyNeverStopsTalking) {
  for (const std::string_view frame : {std::string_view("\x82\x80\1\2\3\4", 6),     // an empty message
                                       std::string_view("\x8A\x80\1\2\3\4", 6)}) {  // a pong
    World world({"WebSocket", MakeWebSocketTransport});
    Peer &server = world.Server(), &player = world.ConnectedClient();
    std::atomic<bool> stop = false;
    std::atomic<int> connects = 0;
    const double start = Seconds();
    std::jthread talker([&, port = world.port] {
      using boost::asio::ip::tcp;
      boost::asio::io_context context;
      std::string many;
      while (many.size() < 60'000) many += frame;
      for (; !stop; ++connects) {
        tcp::socket socket(context);
        boost::system::error_code error;
        socket.connect({boost::asio::ip::address_v4::loopback(), port}, error);
        boost::asio::write(socket, boost::asio::buffer(UPGRADE), error);
        while (!stop && !error) boost::asio::write(socket, boost::asio::buffer(many), error);
      }
    });
    for (int i = 0; i < 20; ++i) {
      player.Send("still here");
      EXPECT_TRUE(world.Until([&] { return static_cast<int>(server.Data().size()) > i; }));
    }
    EXPECT_LE(connects, (Seconds() - start) / 4) << "the server hears each for five seconds";
    stop = true;
    server.transport->Stop();  // so that the other thread ends
  }
}

TEST(Tcp, CountsANetworkOfIPv6AsOneAddress) {
  const auto network = [](const char* address) { return NetworkOf(boost::asio::ip::make_address(address)); };
  EXPECT_EQ(network("2001:db8:1:2::1"), network("2001:db8:1:ffff:ffff::9"));
  EXPECT_NE(network("2001:db8:1:2::1"), network("2001:db8:2:2::1"));
  EXPECT_EQ(network("::ffff:10.0.0.1"), network("10.0.0.1"));
  EXPECT_NE(network("10.0.0.1"), network("10.0.0.2"));
}

}  // namespace
