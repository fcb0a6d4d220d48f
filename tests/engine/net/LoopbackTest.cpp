#include <set>

#include "tests/engine/net/TransportPeers.h"

using namespace engine;
using namespace transport_test;

namespace {

// Which of 300 messages a server gets, and when.
std::vector<std::string> Story(uint64_t seed, Delivery delivery) {
  World world(Kind{});
  world.network = LoopbackNetwork(seed);
  Peer& server = world.Server();
  Peer& client = world.ConnectedClient();
  world.network.SetLine({.delayMs = 100, .jitterMs = 40, .loss = 0.1f, .duplicate = 0.1f, .reorder = 0.1f});
  std::vector<std::string> story;
  int step = 0;
  server.onEvent = [&](const Happening& event) { story.push_back(Str(event.bytes, " at ", step)); };
  for (; step < 400; ++step) {
    if (step < 300) client.Send(Str(step), 0, delivery);
    world.Step();
  }
  return story;
}

TEST(Loopback, TellsTheSameStoryFromTheSameSeed) {
  const auto story = Story(5, Delivery::Unreliable);
  EXPECT_EQ(story, Story(5, Delivery::Unreliable));
  EXPECT_NE(story, Story(6, Delivery::Unreliable));
}

TEST(Loopback, LosesDoublesAndReordersWhatMayBe) {
  const auto numbers = [](Delivery delivery) {
    std::vector<int> result;
    for (const std::string& line : Story(1, delivery)) result.push_back(std::stoi(line));
    return result;
  };
  const std::vector<int> unreliable = numbers(Delivery::Unreliable), sequenced = numbers(Delivery::Sequenced);
  const std::set<int> distinct(unreliable.begin(), unreliable.end());
  EXPECT_NEAR(static_cast<double>(distinct.size()), 270, 20);
  EXPECT_GT(unreliable.size(), distinct.size() + 10);
  EXPECT_FALSE(std::ranges::is_sorted(unreliable));
  EXPECT_TRUE(std::ranges::is_sorted(sequenced, std::less_equal<>())) << "each at most once, and never an older one";
  EXPECT_GT(sequenced.size(), 100u);

  EXPECT_EQ(numbers(Delivery::ReliableOrdered).size(), 300u);
  EXPECT_TRUE(std::ranges::is_sorted(numbers(Delivery::ReliableOrdered)));
  const std::vector<int> unordered = numbers(Delivery::ReliableUnordered);
  EXPECT_EQ(std::set<int>(unordered.begin(), unordered.end()).size(), 300u);
  EXPECT_EQ(unordered.size(), 300u);
}

TEST(Loopback, DeliversAfterTheDelayAndNotBefore) {
  World world(Kind{});
  Peer &server = world.Server(), &client = world.ConnectedClient();
  world.network.SetLine({.delayMs = 100});
  client.Send("hello");
  world.network.Advance(0.099);
  server.Step();
  EXPECT_TRUE(server.Data().empty());
  world.network.Advance(0.002);
  server.Step();
  EXPECT_EQ(server.Data().size(), 1u);
  EXPECT_EQ(client.transport->RoundTripMs(SERVER_CONNECTION), 200);
}

TEST(Loopback, ACutLineEndsTheConnectionOnBothSides) {
  World world(Kind{});
  Peer &server = world.Server(), &client = world.ConnectedClient();
  world.network.SetLine({.loss = 1});
  client.Send("anybody there?");
  ASSERT_TRUE(world.Until([&] { return client.Ended() && server.Ended(); }, 20));
  EXPECT_EQ(client.Ended()->reason, DisconnectReason::Timeout);
  EXPECT_EQ(server.Ended()->reason, DisconnectReason::Timeout);
}

}  // namespace
