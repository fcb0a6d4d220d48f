#include "engine/net/PacketAuthenticator.h"

#include <gtest/gtest.h>

#include <vector>

using namespace engine;

TEST(PacketAuthenticator, LetsThroughWhatItsOwnerSaidAndOnce) {
  PacketAuthenticator client("calls", "is called"), server("is called", "calls");
  std::vector<std::vector<uint8_t>> packets;
  for (uint8_t i = 0; i < 4; ++i) {
    const auto signedPacket = client.Sign(std::array{i, uint8_t{7}});
    packets.emplace_back(signedPacket.begin(), signedPacket.end());
  }
  const auto hears = [](PacketAuthenticator& end, const std::vector<uint8_t>& packet) {
    std::span<const uint8_t> said = packet;
    return end.Verify(said) && said.size() == 2 && said[1] == 7;
  };
  EXPECT_TRUE(hears(server, packets[0]));
  EXPECT_FALSE(hears(server, packets[0])) << "again";
  for (size_t place = 0; place < packets[2].size(); ++place) {
    std::vector<uint8_t> changed = packets[2];
    changed[place] ^= 1;
    EXPECT_FALSE(hears(server, changed)) << place;
  }
  EXPECT_TRUE(hears(server, packets[2])) << "the one before it couldn't be sent";
  EXPECT_FALSE(hears(server, packets[1])) << "now it comes too late";
  EXPECT_FALSE(hears(client, packets[3])) << "its own";
  EXPECT_FALSE(hears(server, {}));
  EXPECT_TRUE(hears(server, packets[3]));
}
