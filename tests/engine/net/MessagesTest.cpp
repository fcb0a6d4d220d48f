#include "engine/base/Log.h"
#include "tests/kit/TestNet.h"

using namespace engine;
using testing::ElementsAre;

namespace {

struct Order {
  std::string item;
  int32_t amount = 0;
  auto WireFields() { return std::tie(item, amount); }
};
struct Bill {
  int32_t price = 0;
  auto WireFields() { return std::tie(price); }
};

constexpr uint16_t BUY = 1, REFUSED = 2, SILENT = 3, FAILING = 4, SLOW = 5, UNKNOWN = 6;

// Answers requests in each possible way.
class Shop : public Described<Shop, Component> {
 public:
  void Open(NetworkLink& link) {
    link.OnRequest(BUY, this, &Shop::HandleBuy);
    link.OnRequest(REFUSED, this, &Shop::HandleRefused);
    link.OnRequest(SILENT, this, &Shop::HandleSilent);
    link.OnRequest(FAILING, this, &Shop::HandleFailing);
    link.OnRequest(SLOW, this, &Shop::HandleSlow);
  }
  void HandleBuy(const RequestHandlerData& data, const Order& order, const RequestResult<Bill>& result) {
    result(AckCode::Success, {order.amount * 3},
           [&](ByteWriter& writer) { writer.Write(data.reader.ReadText() + "!"); });
    result(AckCode::Error, {1});  // ignored: only the first answer counts
  }
  void HandleRefused(const RequestHandlerData&, const Order&, const RequestResult<Bill>& result) {
    result(AckCode::Error, {29});
  }
  void HandleSilent(const RequestHandlerData&, const Order&, const RequestResult<Bill>&) {}
  void HandleFailing(const RequestHandlerData&, const Order&, const RequestResult<Bill>&) {
    throw std::runtime_error("sold out");
  }
  Task<> HandleSlow(RequestHandlerData, Order order, RequestResult<Bill> result) {
    co_await Delay(order.amount);
    result(AckCode::Success, {order.amount});
  }
};

class Requests : public testing::Test {
 protected:
  Requests() {
    net.host.Run([&] { CreateObject("shop").AddComponent<Shop>().Open(server); });
    client.Run([&] { CreateObject("shop").AddComponent<Shop>().Open(client.manager.client); });
  }
  // Sends a request and notes its result.
  void Ask(uint16_t id, Order order = {"apple", 2}, int timeoutMs = 30'000) {
    const auto note = [this, id](const ResponseHandlerData& data, AckCode code, const Bill& bill) {
      EXPECT_EQ(data.requestId, id);
      const std::string extra = data.reader.ReadText();
      answers.push_back(
          Str(id, " code ", static_cast<int>(code), " price ", bill.price, extra.empty() ? "" : " ", extra));
    };
    const bool sent = client.Run([&] {
      return link.SendRequest<Bill>(
          SERVER_CONNECTION, id, order, note,
          {.timeoutMs = timeoutMs, .extra = [](ByteWriter& writer) { writer.Write("please"); }});
    });
    EXPECT_TRUE(sent);
  }

  TestNet<> net{{.clients = 1, .line = {.delayMs = 20}}};
  NetProgram<WorldNetworkManager>& client = *net.clients[0];
  NetworkLink &server = net.host.manager.server, &link = client.manager.client;
  std::vector<std::string> answers;
};

TEST_F(Requests, EndOnceWithTheirCodeAndRecord) {
  const LogCapture log;
  Ask(BUY);
  Ask(REFUSED);
  Ask(UNKNOWN);
  Ask(SILENT, {}, 500);
  Ask(FAILING, {}, 600);
  EXPECT_EQ(link.PendingRequests(), 5);
  net.Seconds(1);
  EXPECT_THAT(answers, ElementsAre("1 code 0 price 6 please!", "2 code 2 price 29", "6 code 3 price 0",
                                   "3 code 1 price 0", "4 code 1 price 0"));
  EXPECT_EQ(link.PendingRequests(), 0);
  EXPECT_TRUE(log.Has("sold out"));
}

TEST_F(Requests, AreMatchedInAnyOrder) {
  for (const int delay : {300, 100, 200}) Ask(SLOW, {"cake", delay});
  net.Seconds(1);
  EXPECT_THAT(answers, ElementsAre("5 code 0 price 100", "5 code 0 price 200", "5 code 0 price 300"));
}

TEST_F(Requests, EndWithTheirConnection) {
  Ask(SILENT);
  net.host.manager.Kick(client.manager.ClientConnectionId());
  net.Seconds(0.2);
  EXPECT_THAT(answers, ElementsAre("3 code 1 price 0"));
  client.Run([&] {
    EXPECT_FALSE(link.SendRequest<Bill>(SERVER_CONNECTION, BUY, Order{}, nullptr)) << "there is nobody to ask";
  });
}

TEST_F(Requests, CanBeWaitedForAndGoBothWays) {
  const ConnectionId there = client.manager.ClientConnectionId();
  Task<Answer<Bill>> fromServer = net.host.Run([&] { return server.Ask<Bill>(there, BUY, Order{"pie", 5}); });
  Task<Answer<Bill>> toNobody = net.host.Run([&] { return server.Ask<Bill>(99, BUY, Order{"pie", 5}); });
  Task<Answer<Bill>> toItself =
      net.host.Run([&] { return net.host.manager.client.Ask<Bill>(SERVER_CONNECTION, BUY, Order{"pie", 7}); });
  EXPECT_TRUE(toNobody.Succeeded() && toNobody.Result().code == AckCode::Timeout);
  EXPECT_FALSE(toItself.IsDone()) << "a host answers itself in the next network stage";
  net.Seconds(0.2);
  ASSERT_TRUE(fromServer.Succeeded() && toItself.Succeeded());
  EXPECT_EQ(fromServer.Result().response.price, 15);
  EXPECT_EQ(toItself.Result().response.price, 21);
}

TEST_F(Requests, TellNobodyWhoIsGone) {
  struct Asker : Described<Asker, Component> {
    void OnBill(const ResponseHandlerData&, AckCode, const Bill&) { ++*heard; }
    int* heard = nullptr;
  };
  int heard = 0;
  client.Run([&] {
    auto& stays = CreateObject("stays").AddComponent<Asker>();
    auto& goes = CreateObject("goes").AddComponent<Asker>();
    stays.heard = goes.heard = &heard;
    for (Asker* asker : {&stays, &goes})
      link.SendRequest<Bill>(SERVER_CONNECTION, BUY, Order{}, {asker, &Asker::OnBill});
    Destroy(*goes.gameObject);
  });
  net.Seconds(0.2);
  EXPECT_EQ(heard, 1);
}

// ---------------------------------------------------------------- messages

class Listener : public Described<Listener, Component> {
 public:
  void OnOrder(const MessageHandlerData& data, const Order& order) {
    heard.push_back(Str(data.connection, ": ", order.amount, " ", order.item));
  }
  void OnRaw(const MessageHandlerData& data) {
    heard.push_back(Str(data.messageId, " with ", data.reader.Left(), " bytes"));
  }
  std::vector<std::string> heard;
};

TEST(Messages, HaveATableOnEachSide) {
  TestNet net({.clients = 1});
  auto& client = *net.clients[0];
  auto& atServer = net.host.Run([]() -> Listener& { return CreateObject("").AddComponent<Listener>(); });
  auto& atClient = client.Run([]() -> Listener& { return CreateObject("").AddComponent<Listener>(); });
  net.host.manager.server.OnMessage(102, &atServer, &Listener::OnOrder);
  client.manager.client.OnMessage(102, &atClient, &Listener::OnRaw);

  constexpr MessageType ORDER{102, Delivery::ReliableUnordered, 3};
  client.Run([&] { client.manager.client.Send(SERVER_CONNECTION, ORDER, Order{"nail", 9}); });
  net.host.Run([&] {
    const auto everyone = net.host.manager.server.Connections();
    EXPECT_EQ(everyone.size(), 2u) << "the host's own client is one of them";
    EXPECT_TRUE(net.host.manager.server.Send(everyone, ORDER, [](ByteWriter& writer) { writer.Write(int64_t{1}); }));
    // The program can also handle a message of its own, at once.
    ByteWriter writer;
    WriteWire(writer, Order{"bell", 1});
    ByteReader reader(writer.Bytes());
    Order order;
    ReadWire(reader, order);
    atServer.OnOrder({NO_CONNECTION, 102, reader}, order);
  });
  net.Seconds(0.1);
  EXPECT_THAT(atServer.heard, ElementsAre("-1: 1 bell", Str(client.manager.ClientConnectionId(), ": 9 nail")));
  EXPECT_THAT(atClient.heard, ElementsAre("102 with 8 bytes"));
}

TEST(Messages, OfAHostToItselfComeInTheNextNetworkStage) {
  TestNet net({.clients = 0});
  NetworkLink &server = net.host.manager.server, &client = net.host.manager.client;
  auto& listener = net.host.Run([]() -> Listener& { return CreateObject("").AddComponent<Listener>(); });
  // The server answers inside its handler: the answer arrives in the next stage.
  server.OnMessage(1, &listener, [&](const MessageHandlerData& data) {
    listener.heard.push_back("asked");
    server.Send(data.connection, 2, Order{"echo", 1});
  });
  client.OnMessage(2, &listener, &Listener::OnOrder);
  net.host.Run([&] { client.Send(SERVER_CONNECTION, 1); });
  EXPECT_THAT(listener.heard, ElementsAre());
  net.Frame();
  EXPECT_THAT(listener.heard, ElementsAre("asked"));
  net.Frame();
  EXPECT_THAT(listener.heard, ElementsAre("asked", "0: 1 echo"));
}

TEST(Messages, ThatDontFitAreDroppedAndCounted) {
  const LogCapture log;
  TestNet net({.clients = 2});
  auto& client = *net.clients[0];
  auto& listener = net.host.Run([]() -> Listener& { return CreateObject("").AddComponent<Listener>(); });
  net.host.manager.server.OnMessage(102, &listener, &Listener::OnOrder);
  client.Run([&] {
    client.manager.client.Send(SERVER_CONNECTION, 102, [](ByteWriter& writer) { writer.Write(int32_t{1 << 30}); });
    client.manager.client.Send(SERVER_CONNECTION, 103, Order{"no handler", 1});
    client.manager.client.Send(SERVER_CONNECTION, 102, Order{"good", 1});
  });
  net.Seconds(0.1);
  EXPECT_EQ(listener.heard.size(), 1u);
  EXPECT_EQ(net.host.manager.server.RefusedMessages(), 2u);
  // A client that sends only such messages is disconnected. The others play on.
  client.Run([&] {
    for (int i = 0; i < 2000; ++i) client.manager.client.Send(SERVER_CONNECTION, 103);
  });
  EXPECT_TRUE(net.Until([&] { return !client.manager.IsClient(); }));
  EXPECT_TRUE(net.clients[1]->manager.IsClientConnected());
}

// Empty messages cost time, too: a client that sends many of them is disconnected.
TEST(Messages, ThatSayNothingEndTheConnection) {
  const LogCapture log;
  std::vector<Transport*> lines;
  TestNet net({.clients = 2, .transport = [&](const TransportOptions& options) {
                 auto line = MakeTcpTransport(options);
                 lines.push_back(line.get());
                 return line;
               }});
  for (int i = 0; i < 2000; ++i) lines[1]->Send(SERVER_CONNECTION, 0, Delivery::ReliableOrdered, {});
  EXPECT_TRUE(net.Until([&] { return !net.clients[0]->manager.IsClient(); }));
  EXPECT_TRUE(net.clients[1]->manager.IsClientConnected());
}

// A message that is too long ends the connection: it costs the server time, and the other players their bandwidth.
TEST(Messages, OfManyPagesEndTheConnection) {
  const LogCapture log;
  TestNet net({.clients = 2});
  auto& listener = net.host.Run([]() -> Listener& { return CreateObject("").AddComponent<Listener>(); });
  net.host.manager.server.OnMessage(102, &listener, &Listener::OnOrder);
  net.clients[0]->Run(
      [&] { net.clients[0]->manager.client.Send(SERVER_CONNECTION, 102, Order{std::string(1 << 20, '!'), 1}); });
  net.Seconds(0.2);
  EXPECT_TRUE(listener.heard.empty());
  EXPECT_FALSE(net.clients[0]->manager.IsClient());
  EXPECT_TRUE(net.clients[1]->manager.IsClientConnected());
}

}  // namespace
