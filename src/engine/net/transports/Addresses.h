// Which addresses count as one.
#pragma once

#include <boost/asio/ip/address.hpp>
#include <cstdint>
#include <cstring>
#include <vector>

namespace engine {

// An IPv4 address, or the 48 bits of IPv6 that a household may be given: each of its 65,536 networks would otherwise
// count by itself.
inline uint64_t NetworkOf(const boost::asio::ip::address& address) {
  if (address.is_v4()) return address.to_v4().to_uint();
  const auto v6 = address.to_v6();
  if (v6.is_v4_mapped()) return boost::asio::ip::make_address_v4(boost::asio::ip::v4_mapped, v6).to_uint();
  constexpr size_t HOUSEHOLD_BYTES = 6;
  uint64_t network = 0;
  std::memcpy(&network, v6.to_bytes().data(), HOUSEHOLD_BYTES);
  return network;
}

// How a server names an address to the game, which only compares it.
inline std::vector<uint8_t> AddressBytes(uint64_t network) {
  std::vector<uint8_t> bytes(sizeof network);
  std::memcpy(bytes.data(), &network, sizeof network);
  return bytes;
}

}  // namespace engine
