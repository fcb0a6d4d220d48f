// What waits to leave to one connection, gathered into packets: one row of them for each delivery and channel.
//
//   packet  = frame ...
//   frame   = kind (packed)  size (packed)  payload
//           | STATE (1 byte)  tick (2 bytes)  change ...  0 0        the zeros are left out at a packet's end
//   change  = low half of the object's id (2 bytes, never 0)  entry ...           written by ObjectChanges
//
// State is written once for everyone who sees an object and copied from there: the copying is the busiest loop of a server.
#pragma once

#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <span>

#include "engine/data/Bytes.h"
#include "engine/net/transports/Transport.h"

namespace engine {

// What a frame is. The game's messages follow from FIRST_GAME on.
namespace frame {
enum Kind : uint32_t {
  STATE, REQUEST, RESPONSE,
  SPAWN, REMOVE, FOLLOW_UP, OWNER, LIST, CALL,  // objects
  READY, SCENE, CLOCK,                          // sessions
  FIRST_GAME = 16
};
}  // namespace frame

// A whole frame with what is written into it.
ByteWriter WriteFrame(uint32_t kind, const std::function<void(ByteWriter&)>& write);

class Outbox {
 public:
  static constexpr size_t PACKET_BYTES = 1180;     // fits into one datagram on every line
  static constexpr size_t ROUNDED_UP = 16;         // state is copied in steps of so many bytes: buffers have room behind

  Outbox(Transport& transport, ConnectionId connection) : transport_(transport), connection_(connection) {}

  // A whole frame. False when it is too large or the connection can't take more.
  bool Add(Delivery delivery, int channel, std::span<const uint8_t> frame);

  // One object's changes. The memory behind them must be readable up to the next multiple of ROUNDED_UP.
  void AddState(Delivery delivery, int channel, uint32_t tick, const uint8_t* change, size_t size) {
    Row* row = rows_[RowIndex(delivery, channel)].get();
    if (!row || !row->inState || row->size + size > PACKET_BYTES) {
      row = BeginState(delivery, channel, tick, {change, size});
      if (!row) return;
    }
    uint8_t* to = row->bytes.data() + row->size;
    row->size += size;
    for (const uint8_t* end = row->bytes.data() + row->size; to < end; to += ROUNDED_UP, change += ROUNDED_UP)
      std::memcpy(to, change, ROUNDED_UP);
  }

  void Flush();  // hands everything to the transport

 private:
  struct Row {
    size_t size = 0;
    bool inState = false;  // the last frame is state and may grow
    std::array<uint8_t, PACKET_BYTES + 2 * ROUNDED_UP> bytes;
  };
  static size_t RowIndex(Delivery delivery, int channel) {
    return static_cast<size_t>(delivery) * CHANNELS + static_cast<size_t>(channel);
  }
  Row& GetRow(size_t index) {
    if (!rows_[index]) rows_[index] = std::make_unique<Row>();
    return *rows_[index];
  }
  Row* BeginState(Delivery delivery, int channel, uint32_t tick, std::span<const uint8_t> change);  // null: sent already
  bool Send(size_t index, std::span<const uint8_t> packet);
  bool SendRow(size_t index);

  Transport& transport_;
  ConnectionId connection_;
  std::array<std::unique_ptr<Row>, 4 * CHANNELS> rows_;
};

}  // namespace engine
