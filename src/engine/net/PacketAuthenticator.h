// Message authentication (MAC) and replay protection: for packets between two servers that have agreed on two keys, one
// for each direction. Every packet ends with a MAC: none can be injected, changed or replayed on the way. The
// connection below keeps the order.
//
//   packet = payload  number (8 bytes)  MAC (8 bytes)
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

namespace engine {

class PacketAuthenticator {
 public:
  // The peer has them the other way round.
  PacketAuthenticator(std::string_view sendSecret, std::string_view receiveSecret);

  std::span<const uint8_t> Sign(std::span<const uint8_t> payload);  // valid until the next Sign in this thread
  bool Verify(std::span<const uint8_t>& packet);                    // removes number and MAC; false: not authentic

 private:
  static constexpr size_t MAC_BYTES = 8, BYTES = sizeof(uint64_t) + MAC_BYTES;
  struct Direction {
    explicit Direction(std::string_view secret);
    std::array<uint8_t, MAC_BYTES> MacOf(std::span<const uint8_t> numbered) const;
    std::array<uint8_t, 16> key;
    uint64_t last = 0;  // number
  };
  Direction sent_, received_;
};

}  // namespace engine
