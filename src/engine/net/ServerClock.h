// Clock synchronisation: how a client knows the server's time, and the order of the server's messages.
#pragma once

#include <algorithm>
#include <cstdint>

namespace engine {

// The server's clock as estimated at a client, from the reply with the shortest round trip.
class ServerClock {
 public:
  void Reset(int64_t serverMs, int64_t nowMs) {
    offsetMs_ = Sane(serverMs) - nowMs, bestWayMs_ = INT64_MAX, last_ = INT64_MIN;
  }
  void Answer(int64_t askedMs, int64_t serverMs, int64_t nowMs) {
    const int64_t wayMs = std::max<int64_t>(0, nowMs - Sane(askedMs));
    if (bestWayMs_ < INT32_MAX) bestWayMs_ += AGEING_MS;  // clocks drift: an old answer loses its worth
    if (wayMs > bestWayMs_) return;
    bestWayMs_ = wayMs;
    offsetMs_ = Sane(serverMs) + wayMs / 2 - nowMs;
  }
  int64_t Now(int64_t nowMs) const { return last_ = std::max(last_, nowMs + offsetMs_); }  // never goes back

 private:
  static int64_t Sane(int64_t received) { return std::clamp<int64_t>(received, 0, int64_t{1} << 52); }

  static constexpr int64_t AGEING_MS = 2;  // with each answer
  int64_t offsetMs_ = 0, bestWayMs_ = INT64_MAX;
  mutable int64_t last_ = INT64_MIN;
};

// Ticks are sent as their low half, and completed by the latest one received. 0: none yet.
struct TickCounter {
  uint32_t latest = 0;
  uint32_t Hear(uint16_t low) {
    const uint32_t tick = latest + static_cast<uint32_t>(static_cast<int16_t>(low - static_cast<uint16_t>(latest)));
    return Hear32(tick);
  }
  uint32_t Hear32(uint32_t tick) {
    if (IsLater(tick, latest)) latest = tick;
    return tick;
  }
  // Any tick is later than none, also beyond 2^31: a server reaches that after some years.
  static bool IsLater(uint32_t tick, uint32_t than) {
    return tick != 0 && (than == 0 || static_cast<int32_t>(tick - than) > 0);
  }
};

}  // namespace engine
