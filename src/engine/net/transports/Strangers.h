// Strangers are those whom the game has not admitted yet. They may say and hold little, which keeps what one can make a
// server hold below 1 MiB, and make room when others come who would find no place.
#pragma once

#include <algorithm>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "engine/net/transports/Transport.h"

namespace engine {

inline constexpr size_t STRANGER_MESSAGE_BYTES = 64 << 10;   // his longest message
inline constexpr size_t STRANGER_WAITING_BYTES = 128 << 10;  // reliable ones under way to him

// How much one connection may bring before the game takes it. What costs more than its bytes counts as more of them.
inline constexpr size_t ROUND_BYTES = 1 << 20, STRANGER_ROUND_BYTES = 64 << 10;

// ---------------------------------------------------------------- a server's places

// Somebody who takes up room at a server.
template <class Line>
struct Occupant {
  Line* line;
  uint64_t network;  // where he comes from
  double since;
  bool isStranger = true;
};

// Who makes room for a newcomer: one from where most strangers come, who has been here for long or shares his address
// with more of them than the newcomer. So a few addresses that fill a server again and again keep nobody out, and send
// nobody away who types his password.
template <class Line>
Line* WhoMakesRoom(const std::vector<Occupant<Line>>& strangers, uint64_t newcomer, double longAgo) {
  std::unordered_map<uint64_t, int> from;
  for (const auto& each : strangers) ++from[each.network];
  const int own = from[newcomer];
  const auto rank = [&](const Occupant<Line>& each) { return std::pair(from[each.network], -each.since); };
  const Occupant<Line>* found = nullptr;
  for (const auto& each : strangers)
    if (from[each.network] >= (each.since <= longAgo ? own : own + 2) && (!found || rank(each) > rank(*found)))
      found = &each;
  return found ? found->line : nullptr;
}

// How many strangers may come from one address.
inline int ShareOfAddress(const TransportOptions& options, int connectionLimit) {
  return options.connectionsPerAddress > 0 ? options.connectionsPerAddress : std::max(16, connectionLimit / 8);
}

// Those who have come from one address. With people who play it may have more than its share, while others still find
// half of all places: a whole school plays together.
struct Household {
  int strangers = 0, all = 0;

  // freePlaces: those that nobody has who plays.
  bool MayGrow(const TransportOptions& options, int share, int freePlaces) const {
    constexpr int SHARES_OF_HALF = 4;
    const int most = options.connectionsPerAddress > 0 ? share : std::max(share, freePlaces - SHARES_OF_HALF * share);
    return strangers < share && all < most;
  }
};

enum class Room : uint8_t { Now, Later, None };  // None: everybody who is here plays

template <class Line>
struct RoomFound {
  Room room;
  Line* leaves = nullptr;  // has to go first
};

struct Places {
  int count = 0, share = 0;  // all of them, and those that strangers from one address may have

  template <class Line>
  RoomFound<Line> Find(const TransportOptions& options, const std::vector<Occupant<Line>>& occupants, uint64_t newcomer,
                       double now) const {
    Household neighbours;
    int players = 0;
    for (const auto& each : occupants) {
      players += !each.isStranger;
      if (each.network == newcomer) ++neighbours.all, neighbours.strangers += each.isStranger;
    }
    const bool isShareTaken = !neighbours.MayGrow(options, share, count - players);
    if (!isShareTaken && std::ssize(occupants) < count) return {Room::Now};

    // When an address has its share only one from there can make room, and at once: nobody shuts out his neighbours.
    std::vector<Occupant<Line>> strangers;
    for (const auto& each : occupants)
      if (each.isStranger && (!isShareTaken || each.network == newcomer)) strangers.push_back(each);
    if (strangers.empty()) return {Room::None};
    // After so long a stranger must be admitted, or may have to go. Many addresses can hold all places only if they
    // come again so often that everybody has his turn.
    const double patience = isShareTaken ? 0 : options.timeoutMs / 5000.0;
    Line* leaves = WhoMakesRoom(strangers, newcomer, now - patience);
    return {leaves ? Room::Now : Room::Later, leaves};
  }
};

}  // namespace engine
