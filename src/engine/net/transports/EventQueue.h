// The events one Step has gathered, with whatever holds their bytes, until the caller has taken them.
#pragma once

#include <utility>
#include <vector>

#include "engine/net/transports/Transport.h"

namespace engine {

template <class Holder>  // keeps the memory behind event.bytes; moving it must not move that memory
class EventQueue {
 public:
  void Push(const TransportEvent& event, Holder holder = {}) { events_.push_back({event, std::move(holder)}); }

  bool Next(TransportEvent& event, TransportCounters& counters) {
    while (next_ < events_.size()) {
      Entry& entry = events_[next_++];
      if (entry.event.connection == NO_CONNECTION) continue;
      event = entry.event;
      taken_ = std::move(entry.holder);
      if (event.kind == TransportEvent::Kind::Data) {
        ++counters.receivedPackets;
        counters.receivedBytes += event.bytes.size();
      }
      return true;
    }
    events_.clear();
    next_ = 0;
    return false;
  }

  // Drops the events of a connection that was closed on this side.
  void Forget(ConnectionId connection) {
    for (Entry& entry : events_)
      if (entry.event.connection == connection) entry.event.connection = NO_CONNECTION;
  }

  void Clear() {  // the event taken last stays valid
    events_.clear();
    next_ = 0;
  }

 private:
  struct Entry {
    TransportEvent event;
    Holder holder;
  };
  std::vector<Entry> events_;
  size_t next_ = 0;
  Holder taken_{};
};

}  // namespace engine
