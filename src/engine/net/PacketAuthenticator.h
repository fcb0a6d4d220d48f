// Message authentication (MAC) and replay protection: for packets between two servers that have agreed on two keys, one
// for each direction. Every packet ends with a MAC: nobody on the way can inject, change or replay one. The connection
// below keeps the order.
//
//   packet = what is said  number (8 bytes)  seal (8 bytes)
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

namespace engine {

class PacketAuthenticator {
 public:
  PacketAuthenticator(std::string_view says, std::string_view hears);  // the peer has them the other way round

  std::span<const uint8_t> Close(std::span<const uint8_t> said);  // valid until the next Close in this thread
  bool Open(std::span<const uint8_t>& packet);                    // removes number and MAC; false: not authentic

 private:
  static constexpr size_t SEAL_BYTES = 8, BYTES = sizeof(uint64_t) + SEAL_BYTES;
  struct Direction {
    explicit Direction(std::string_view secret);
    std::array<uint8_t, SEAL_BYTES> SealOf(std::span<const uint8_t> numbered) const;
    std::array<uint8_t, 16> key;
    uint64_t last = 0;  // number
  };
  Direction says_, hears_;
};

}  // namespace engine
