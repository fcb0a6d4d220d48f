// What UDP and stream transports offer beside Transport, so that either the game loop drives them or a network thread
// does (ThreadedTransport.cpp).
#pragma once

#include <algorithm>
#include <memory>

#include "engine/base/Clock.h"
#include "engine/net/transports/Transport.h"

namespace engine {

// A clock that leaves out stalls of this program, so that a long frame isn't taken for a timeout of the peer.
class ListeningClock {
 public:
  double Now() {
    const double seconds = Seconds();
    now_ += std::min(seconds - last_, MAX_PAUSE_SECONDS);
    last_ = seconds;
    return now_;
  }

 private:
  static constexpr double MAX_PAUSE_SECONDS = 0.25;
  double last_ = Seconds(), now_ = last_;
};

class SteppedTransport : public Transport {
 public:
  static constexpr double MAX_STEP_SECONDS = 0.005;  // under a flood the rest waits in the socket

  // Reads what has arrived. A new round begins when the game has taken the events of the last one: each connection has
  // a limit per round.
  virtual void Gather(bool newRound) = 0;
  void Step() final { Gather(true); }

  // Sends without checking the budget. False: dropped as stale.
  virtual bool Carry(ConnectionId connection, int channel, Delivery delivery, std::span<const uint8_t> bytes) = 0;
  virtual void GiveUp(ConnectionId connection, DisconnectReason reason) = 0;  // closes it at once
};

// As the options say: the transport itself, or one that drives it in a thread of its own.
std::unique_ptr<Transport> Driven(std::unique_ptr<SteppedTransport> transport, const TransportOptions& options);

}  // namespace engine
