// The rate limits of one client: frames and bytes a second, and processing time in a step. After a pause it may send a
// burst, since a bad connection delivers in bursts. Packets beyond it aren't refused but wait for their turn; only a
// client that sends more than any player's, or never catches up, is disconnected.
#pragma once

#include <cstdint>
#include <deque>
#include <span>
#include <vector>

#include "engine/net/ThroughputLimiter.h"

namespace engine {

class ClientBudget {
 public:
  // At a client, for its server: it may send any amount, but takes only so much time of each step. So guests can still
  // play, or leave, whatever a host sends.
  bool isServers = false;
  // A client that the game hasn't admitted yet has tighter limits: a thousand of them at once would stall all players.
  bool isAdmitted = true;

  bool MayGoOn();           // with one more frame
  void Took(size_t bytes);  // that frame

  // Whether a packet is longer than any that an honest client sends, even when it joins with a rich character.
  static bool IsTooLong(std::span<const uint8_t> packet) { return packet.size() > MAX_WAITING_BYTES; }

  // ---- packets that wait, the first one perhaps begun
  bool IsBehind() const { return !waiting_.empty(); }
  void Wait(std::span<const uint8_t> packet);
  void WaitAgain(std::span<const uint8_t> rest);  // of the one just taken
  std::vector<uint8_t> TakeWaiting();
  bool IsTooMuch() const;

 private:
  // A character that joins with ten thousand things in its bank takes 600 KB.
  static constexpr size_t MAX_WAITING_BYTES = 768 << 10, MAX_UNAUTHENTICATED_BYTES = 256 << 10,
                          MAX_UNAUTHENTICATED_PACKETS = 60;
  // A player who moves, fights and trades at once sends some 60 frames and 3 kB a second; after ten seconds without a
  // connection all of that arrives at once.
  ThroughputLimiter frames_{200, 1000}, bytes_{32 << 10, 128 << 10};
  // Seconds of work: many times what a player takes. An attacker that keeps asking for something slow is slowed down.
  ThroughputLimiter work_{0.1, 0.1};
  int64_t step_ = -1;  // the one that these count in
  int framesInStep_ = 0;
  double startedAt_ = 0;      // for a server, the step's first frame; for a client, the frame that is being read
  double secondsInStep_ = 0;  // that a client's frames took
  std::deque<std::vector<uint8_t>> waiting_;
  size_t waitingBytes_ = 0;
  double behindSince_ = 0;
};

}  // namespace engine
