#include "engine/net/LanDiscovery.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/base/Text.h"
#include "tests/engine/net/UdpRelay.h"

using namespace engine;

namespace {

struct Listener {
  explicit Listener(uint16_t port) : discovery(port) {
    discovery.onHeard = [this](const EndPoint& from, const std::string& text) {
      heard.push_back(from.address + " " + text);
    };
    EXPECT_TRUE(discovery.StartClient());
  }
  LanDiscovery discovery;
  std::vector<std::string> heard;
};

TEST(LanDiscovery, EveryListenerHearsTheHostUntilOneOfThemStops) {
  const uint16_t port = UdpSocket().Port();  // was free a moment ago
  LanDiscovery host(port, "127.255.255.255");
  host.text = R"({"id":"a","characterName":"Åsa","level":3})";
  Listener first(port), second(port);
  const auto step = [&] {
    host.Step();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    first.discovery.Step();
    second.discovery.Step();
  };
  step();
  EXPECT_TRUE(first.heard.empty());

  EXPECT_TRUE(host.StartServer());
  UdpSocket stranger;
  stranger.Send(port, "something else");
  for (int i = 0; i < 100 && (first.heard.empty() || second.heard.empty()); ++i) step();
  EXPECT_EQ(first.heard, std::vector{"127.0.0.1 " + host.text});
  EXPECT_EQ(second.heard, first.heard);

  second.discovery.StopClient();
  host.StopServer();
  EXPECT_TRUE(host.StartServer());  // announces itself again at once
  for (int i = 0; i < 100 && first.heard.size() < 2; ++i) step();
  EXPECT_EQ(first.heard.size(), 2u);
  EXPECT_EQ(second.heard.size(), 1u);
}

TEST(LanDiscovery, NobodyDrownsTheOthers) {
  const uint16_t port = UdpSocket().Port();
  Listener listener(port);
  UdpSocket stranger(INADDR_LOOPBACK + 1);
  for (int i = 0; i < 200; ++i) stranger.Send(port, Str("KLVR\x01", "game ", i));
  LanDiscovery host(port, "127.255.255.255");
  host.text = "a friend's";
  EXPECT_TRUE(host.StartServer());
  host.Step();
  for (int i = 0; i < 5; ++i) listener.discovery.Step();
  ASSERT_FALSE(listener.heard.empty());
  EXPECT_EQ(listener.heard.back(), "127.0.0.1 a friend's");
}

}  // namespace
