// The rate limits of one client: what it may ask of a server, so many frames and bytes a second, and so much time in a
// step. After silence it may ask for more at once, since a bad line delivers in bursts. What exceeds it is not refused
// but waits for its turn; only a client that sends more than any player's, or never catches up, has asked too much.
#pragma once

#include <cstdint>
#include <deque>
#include <span>
#include <vector>

#include "engine/net/ThroughputLimiter.h"

namespace engine {

class ClientBudget {
 public:
  // At a client, for its server: it may say as much as it likes, but takes only so much of each step. Whatever a host
  // says, its guests can go on, or leave.
  bool isServers = false;
  // A client that the game hasn't admitted yet may say little: a thousand of them at once would hold up all players.
  bool isStranger = false;

  bool MayGoOn();           // with one more frame
  void Took(size_t bytes);  // that frame

  // Whether a packet is longer than any that a player's program sends, even when it enters with a rich character.
  static bool IsTooLong(std::span<const uint8_t> packet) { return packet.size() > MOST_WAITING_BYTES; }

  // ---- packets that wait, the first one perhaps begun
  bool IsBehind() const { return !waiting_.empty(); }
  void Wait(std::span<const uint8_t> packet);
  void WaitAgain(std::span<const uint8_t> rest);  // of the one just taken
  std::vector<uint8_t> TakeWaiting();
  bool IsTooMuch() const;

 private:
  static constexpr size_t MOST_WAITING_BYTES = 256 << 10, MOST_PACKETS_OF_STRANGER = 60;
  // A player who moves, fights and trades at once sends some 60 frames and 3 kB a second; ten silent seconds of a bad
  // line bring them together.
  ThroughputLimiter frames_{200, 1000}, bytes_{32 << 10, 128 << 10};
  // Seconds of work: many times what a player takes. An attacker who asks for something slow gets it seldom.
  ThroughputLimiter work_{0.1, 0.1};
  int32_t step_ = -1;  // the one that these count in
  int framesInStep_ = 0;
  double startedAt_ = 0;      // for a server, the step's first frame; for a client, the frame that is being read
  double secondsInStep_ = 0;  // that a client's frames took
  std::deque<std::vector<uint8_t>> waiting_;
  size_t waitingBytes_ = 0;
  double behindSince_ = 0;
};

}  // namespace engine
