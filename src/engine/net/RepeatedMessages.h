// Delta compression of state that an object sends again and again to clients that see it, such as its position. It is
// sent unreliably, each time; one timestamp serves the whole packet (Outbox.h), and a value like the last one takes a
// byte. The full value is sent when it is new, a few times because some are lost, and then once a second.
//
//   message = number + 128 (1 byte)  message id (packed)  size (packed)  payload
//           | number (1 byte)                             the one with this number again
//
// Both sides keep the last message of each id.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/data/Bytes.h"

namespace engine {

class RepeatedMessages {
 public:
  struct Message {
    uint16_t id = 0;
    uint8_t number = 0;
    int timesInFull = 0;
    int64_t inFullAt = 0;  // milliseconds on the server's clock
    std::vector<uint8_t> payload;
  };

  void Write(ByteWriter& writer, uint16_t id, std::span<const uint8_t> payload, int64_t time);
  // Null when it isn't known here, or a newer one is.
  const Message* Read(ByteReader& reader, int64_t time);

  // For a client that begins to see the object.
  void WriteAll(ByteWriter& writer) const;
  void ReadAll(ByteReader& reader);

 private:
  Message& Find(uint16_t id);
  std::vector<Message> messages_;
  uint8_t lastNumber_ = 0;
};

}  // namespace engine
