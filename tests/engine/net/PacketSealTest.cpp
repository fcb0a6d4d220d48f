#include "engine/net/PacketSeal.h"

#include <gtest/gtest.h>
#include <sodium.h>

#include <cstring>

#include "engine/base/Signatures.h"

using namespace engine;

TEST(PacketSeal, LetsThroughWhatItsOwnerSaidAndOnce) {
  const std::string mine = NewSecret(), yours = NewSecret(), secret = SharedSecret(mine, HalfOf(yours));
  ASSERT_EQ(secret, SharedSecret(yours, HalfOf(mine)));
  EXPECT_NE(secret, SharedSecret(mine, HalfOf(mine)));
  EXPECT_EQ(SharedSecret(mine, "no half") + SharedSecret(mine, std::string(64, '0')), "");

  PacketSeal client(secret), server(secret);
  std::vector<std::vector<uint8_t>> packets;
  for (int i = 0; i < 6000; ++i) {
    const auto closed = client.Close(std::array{static_cast<uint8_t>(i), uint8_t{7}});
    packets.emplace_back(closed.begin(), closed.end());
  }
  const auto hears = [&](const std::vector<uint8_t>& packet) {
    const auto said = server.Open(packet);
    return !said ? "forged" : said->empty() ? "again" : said->size() == 2 && (*said)[1] == 7 ? "heard" : "wrong";
  };
  EXPECT_STREQ(hears(packets[1]), "heard");
  EXPECT_STREQ(hears(packets[0]), "heard") << "it was overtaken";
  EXPECT_STREQ(hears(packets[1]), "again");
  EXPECT_STREQ(hears(packets[4000]), "heard");
  EXPECT_STREQ(hears(packets[2]), "heard");
  EXPECT_STREQ(hears(packets[5999]), "heard");
  EXPECT_STREQ(hears(packets[3]), "again") << "nobody knows any more whether it is";
  EXPECT_STREQ(hears(packets[4000]), "again");
  EXPECT_STREQ(hears(packets[4001]), "heard");
  EXPECT_STREQ(hears(packets[4097]), "heard") << "though it has the place of one that was";
  for (size_t place = 0; place < packets[5].size(); ++place) {
    std::vector<uint8_t> changed = packets[5000];
    changed[place] ^= 1;
    EXPECT_STREQ(hears(changed), "forged") << place;
  }
  EXPECT_STREQ(hears({}), "forged");
}

// What somebody with the secret says, numbered as he likes.
static std::vector<uint8_t> Sealed(const std::string& secret, uint64_t number) {
  std::array<uint8_t, crypto_shorthash_KEYBYTES> key;
  crypto_generichash(key.data(), key.size(), reinterpret_cast<const uint8_t*>(secret.data()), secret.size(), nullptr,
                     0);
  std::vector<uint8_t> packet(1 + sizeof number);
  std::memcpy(packet.data() + 1, &number, sizeof number);
  packet.resize(packet.size() + crypto_shorthash_BYTES);
  crypto_shorthash(packet.data() + 1 + sizeof number, packet.data(), 1 + sizeof number, key.data());
  return packet;
}

TEST(PacketSeal, NobodyIsHeldUpByItsLastNumber) {
  PacketSeal server("secret");
  const auto said = [&](uint64_t number) { return server.Open(Sealed("secret", number)).value().size(); };
  EXPECT_EQ(said(UINT64_MAX - 1), 1u);
  EXPECT_EQ(said(UINT64_MAX), 1u);
  EXPECT_EQ(said(UINT64_MAX), 0u) << "again";
  EXPECT_EQ(said(0), 0u);
}
