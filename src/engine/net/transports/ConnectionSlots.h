// A server's connection slots, and the limits of connections that aren't authenticated yet: what one of them can make a
// server hold stays below 1 MiB, and they are the first to go when the server is full.
#pragma once

#include <algorithm>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "engine/net/RateLimiter.h"
#include "engine/net/transports/Transport.h"

namespace engine {

inline constexpr size_t UNAUTHENTICATED_MESSAGE_BYTES = 64 << 10;   // the longest message of such a connection
inline constexpr size_t UNAUTHENTICATED_WAITING_BYTES = 128 << 10;  // reliable messages in flight to it

// How much one connection may deliver before the game has read it. What costs more work than its bytes counts as more
// of them.
inline constexpr size_t ROUND_BYTES = 1 << 20, UNAUTHENTICATED_ROUND_BYTES = 64 << 10;

// ---------------------------------------------------------------- slots

template <class Line>
struct UsedSlot {
  Line* line;
  uint64_t address;
  double since;
  bool isAdmitted = false;
};

template <class Line>
struct SlotSearch {
  bool isFree;
  Line* toClose = nullptr;  // has to end first
};

// An address has at most its share of all slots. When that or the server is full, the address with the most
// unauthenticated connections loses its oldest one; players stay.
struct ConnectionSlots {
  int count = 0, share = 0;

  ConnectionSlots() = default;
  ConnectionSlots(const TransportOptions& options, int count)
      : count(count),
        share(options.connectionsPerAddress > 0 ? options.connectionsPerAddress : std::max(16, count / 4)) {}

  template <class Line>
  SlotSearch<Line> Find(const std::vector<UsedSlot<Line>>& taken, uint64_t newcomer) const {
    std::unordered_map<uint64_t, int> strangers;
    int neighbours = 0;
    for (const auto& each : taken) {
      neighbours += each.address == newcomer;
      strangers[each.address] += !each.isAdmitted;
    }
    const bool isShareTaken = neighbours >= share;
    if (!isShareTaken && std::ssize(taken) < count) return {true};
    const auto rank = [&](const UsedSlot<Line>& each) { return std::pair(strangers[each.address], -each.since); };
    const UsedSlot<Line>* toClose = nullptr;
    for (const auto& each : taken) {
      const bool mayEnd = !each.isAdmitted && (!isShareTaken || each.address == newcomer);
      if (mayEnd && (!toClose || rank(each) > rank(*toClose))) toClose = &each;
    }
    return toClose ? SlotSearch<Line>{true, toClose->line} : SlotSearch<Line>{false};
  }

  // Rate limit of connection attempts for each address: a burst, and as many again every ten seconds. A flood beyond it
  // costs a table lookup.
  RateLimiter Asking() const {
    const double atOnce = std::max(256, share);
    return {atOnce, atOnce / 10};
  }
};

}  // namespace engine
