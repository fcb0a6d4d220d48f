// Which addresses count as one, and how often one may do something.
#pragma once

#include <boost/asio/ip/address.hpp>
#include <cstdint>
#include <cstring>
#include <unordered_map>
#include <vector>

#include "engine/base/Sweeper.h"
#include "engine/net/Quota.h"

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

// How often each address may do something: `atOnce` times at once, and as many again within so many seconds. Beyond
// that a flood costs a look into this table.
class AddressLimit {
 public:
  explicit AddressLimit(int atOnce, double seconds = 10) : whole_(atOnce, atOnce / seconds) {}

  bool HasRoom(uint64_t network, double seconds) const {
    const auto found = left_.find(network);
    return found == left_.end() || found->second.HasOne(seconds);
  }
  bool Admit(uint64_t network, double seconds) {
    sweeper_.Sweep(left_, [&](const auto& each) { return each.second.IsWhole(seconds); });
    return left_.try_emplace(network, whole_).first->second.TakeOne(seconds);
  }
  void GiveOneBack(uint64_t network) {
    if (const auto found = left_.find(network); found != left_.end()) found->second.GiveOneBack();
  }

 private:
  Quota whole_;
  std::unordered_map<uint64_t, Quota> left_;
  Sweeper sweeper_{10'000};
};

}  // namespace engine
