// What may still be sent to one connection, so that a slow player loses state or the connection, and never costs the
// others time or memory.
#pragma once

#include <algorithm>
#include <cstddef>

#include "engine/net/transports/ConnectionSlots.h"

namespace engine {

inline bool IsReliable(Delivery delivery) {
  return delivery == Delivery::ReliableOrdered || delivery == Delivery::ReliableUnordered;
}

class SendBudget {
 public:
  bool isAdmitted = true;

  enum class Answer { Send, Refuse, GiveUp };  // GiveUp: the connection can't keep up and must end

  // waiting: bytes sent earlier that have not arrived or left yet. seconds: any clock that goes on.
  Answer Ask(const TransportOptions& options, Delivery delivery, size_t size, size_t waiting, double seconds) {
    const size_t mostWaiting = isAdmitted ? options.maxWaitingBytes : UNAUTHENTICATED_WAITING_BYTES;
    if (IsReliable(delivery)) {
      if (size > options.maxMessageBytes) return Answer::Refuse;
      return waiting + size > mostWaiting ? Answer::GiveUp : Answer::Send;
    }
    if (size > MAX_UNRELIABLE_BYTES || waiting + size > mostWaiting) return Answer::Refuse;
    // One second's worth may leave at once; after that, as much as the time since allows.
    const double perSecond = static_cast<double>(options.unreliableBytesPerSecond);
    spent_ = std::max(0.0, spent_ - (seconds - asked_) * perSecond);
    asked_ = seconds;
    if (spent_ + static_cast<double>(size) > perSecond) return Answer::Refuse;
    spent_ += static_cast<double>(size);
    return Answer::Send;
  }

 private:
  double spent_ = 0, asked_ = 0;
};

}  // namespace engine
