// A TCP socket with a read limit per round. It lies below TLS and WebSocket, whose pings, empty messages and handshakes
// cost work that the layers above them don't see.
#pragma once

#include <algorithm>
#include <boost/asio/buffer.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <utility>

#include "engine/net/transports/ConnectionSlots.h"

namespace engine {

class ThrottledSocket : public boost::asio::ip::tcp::socket {
 public:
  using Plain = boost::asio::ip::tcp::socket;
  explicit ThrottledSocket(Plain socket)
      : Plain(std::move(socket)), nextRound_(get_executor(), boost::asio::steady_timer::time_point::max()) {}

  void BeginRound(size_t bytes) {
    left_ = bytes;
    if (std::exchange(waiting_, false)) nextRound_.cancel();
  }
  void Spend(size_t bytes) { left_ -= std::min(left_, bytes); }
  // Whether a read is held back that would complete at once. TLS reads zero bytes when it only hands over what it has
  // buffered.
  bool HasToWait() const {
    boost::system::error_code gone;
    return waiting_ && (readsNothing_ || available(gone) > 0);
  }

  template <class Buffers, class Handler>
  void async_read_some(const Buffers& buffers, Handler&& handler) {  // hides the plain one
    if (left_ > 0 || !is_open()) {                                   // once closed, no other round begins
      Spend(READ_COST);
      return Plain::async_read_some(buffers, std::forward<Handler>(handler));
    }
    waiting_ = true;
    readsNothing_ = boost::asio::buffer_size(buffers) == 0;
    nextRound_.async_wait([this, buffers, handler = std::forward<Handler>(handler)](const auto&) mutable {
      Plain::async_read_some(buffers, std::move(handler));
    });
  }

 private:
  static constexpr size_t READ_COST = 512;
  boost::asio::steady_timer nextRound_;  // never runs out: it is cancelled
  size_t left_ = UNAUTHENTICATED_ROUND_BYTES;
  bool waiting_ = false, readsNothing_ = false;
};

}  // namespace engine
