// What a server grants to those whom the game has not admitted yet, and to all who come from one address. Together this
// keeps what a stranger can make it hold below 1 MiB.
#pragma once

#include <algorithm>
#include <boost/asio/ip/address.hpp>
#include <cstdint>
#include <cstring>
#include <unordered_map>
#include <vector>

#include "engine/net/transports/Transport.h"

namespace engine {

inline constexpr size_t STRANGER_MESSAGE_BYTES = 64 << 10;   // his longest message
inline constexpr size_t STRANGER_WAITING_BYTES = 128 << 10;  // reliable ones under way to him

// After so long he must be admitted, or may have to make room for others. Many addresses can hold all places only if
// they come again so often that everybody has his turn.
inline double StrangerSeconds(const TransportOptions& options) { return options.timeoutMs / 5000.0; }

// How much one connection may bring before the game takes it. What costs more than its bytes counts as more of them.
inline constexpr size_t ROUND_BYTES = 1 << 20, STRANGER_ROUND_BYTES = 64 << 10;

inline int ShareOfAddress(const TransportOptions& options, int connectionLimit) {
  return options.connectionsPerAddress > 0 ? options.connectionsPerAddress : std::max(16, connectionLimit / 8);
}

// Those who have come from one address. Of strangers it has its share; with those who play it may have as many as are
// still free of the first half of all places, or held by strangers: a whole school plays together, and a few such
// households leave others room.
struct Household {
  int strangers = 0, all = 0;

  bool MayGrow(const TransportOptions& options, int share, int freePlaces) const {
    constexpr int SHARES_OF_HALF = 4;
    const int most = options.connectionsPerAddress > 0 ? share : std::max(share, freePlaces - SHARES_OF_HALF * share);
    return strangers < share && all < most;
  }
};

// Who counts as one address: an IPv4 address, or the 48 bits of IPv6 that a household or one with a server may be
// given. Each of its 65,536 networks would otherwise have a share of its own.
inline uint64_t NetworkOf(const boost::asio::ip::address& address) {
  if (address.is_v4()) return address.to_v4().to_uint();
  const auto v6 = address.to_v6();
  if (v6.is_v4_mapped()) return boost::asio::ip::make_address_v4(boost::asio::ip::v4_mapped, v6).to_uint();
  constexpr size_t HOUSEHOLD_BYTES = 6;
  uint64_t network = 0;
  std::memcpy(&network, v6.to_bytes().data(), HOUSEHOLD_BYTES);
  return network;
}

// Who makes room when all places are taken: of those whom the game doesn't know yet one from where most of them come,
// who has been here for long or shares his address with more than the newcomer. So nobody is kept out, or sent away, by
// a few addresses that fill a server again and again: also while he types his password, for they have more there.
template <class Line>
struct Stranger {
  Line* line;
  uint64_t network;
  double since;
};
template <class Line>
Line* WhoMakesRoom(const std::vector<Stranger<Line>>& strangers, uint64_t newcomer, double longAgo) {
  std::unordered_map<uint64_t, int> from;
  for (const auto& each : strangers) ++from[each.network];
  const int own = from[newcomer];
  const auto rank = [&](const Stranger<Line>& each) { return std::pair(from[each.network], -each.since); };
  const Stranger<Line>* found = nullptr;
  for (const auto& each : strangers)
    if (from[each.network] >= (each.since <= longAgo ? own : own + 2) && (!found || rank(each) > rank(*found)))
      found = &each;
  return found ? found->line : nullptr;
}

// How a server names an address to the game, which only compares it.
inline std::vector<uint8_t> AddressBytes(uint64_t network) {
  std::vector<uint8_t> bytes(sizeof network);
  std::memcpy(bytes.data(), &network, sizeof network);
  return bytes;
}

// How often an address may do something: so many times at once, and as many again within ten seconds. What a flood asks
// beyond that costs a look into this table.
class AddressLimit {
 public:
  explicit AddressLimit(int atOnce) : atOnce_(atOnce) {}

  bool HasRoom(uint64_t network, double seconds) const {
    const auto found = made_.find(network);
    return found == made_.end() || Left(found->second, seconds) + 1 <= atOnce_;
  }

  bool Admit(uint64_t network, double seconds) {
    if (made_.size() >= forgetAt_) {
      std::erase_if(made_, [&](const auto& entry) { return Left(entry.second, seconds) <= 0; });
      forgetAt_ = std::max(FORGET_ABOVE, 2 * made_.size());
    }
    Made& made = made_[network];
    made = {Left(made, seconds), seconds};
    if (made.count + 1 > atOnce_) return false;
    ++made.count;
    return true;
  }

 private:
  static constexpr size_t FORGET_ABOVE = 10'000;
  static constexpr double WINDOW_SECONDS = 10;
  struct Made {
    double count = 0, at = 0;
  };
  double Left(const Made& made, double seconds) const {
    return std::max(0.0, made.count - (seconds - made.at) * atOnce_ / WINDOW_SECONDS);
  }

  double atOnce_;
  size_t forgetAt_ = FORGET_ABOVE;
  std::unordered_map<uint64_t, Made> made_;
};

}  // namespace engine
