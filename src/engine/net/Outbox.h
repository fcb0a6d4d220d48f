// What waits to leave to one connection, gathered into packets: one row of them for each delivery and channel.
//
//   packet  = frame ...
//   frame   = kind (packed)  size (packed)  payload
//           | STATE (1 byte)  tick (2 bytes)  change ...  0 0        the zeros are left out at a packet's end
//           | REPEATED (1 byte)  time (4 bytes)  change ...  0 0
//   change  = low half of the object's id (2 bytes, never 0)  entry ...           written by ObjectChanges,
//                                                             or a message        by RepeatedMessages
//
// State is written once for everyone who sees an object and copied from there: the copying is the busiest loop of a
// server.
#pragma once

#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "engine/data/Bytes.h"
#include "engine/net/PacketAuthenticator.h"
#include "engine/net/transports/Transport.h"

namespace engine {

// What a frame is. The game's messages follow from FIRST_GAME on.
namespace frame {
enum Kind : uint32_t {
  STATE,
  REQUEST,
  RESPONSE,
  SPAWN,
  REMOVE,
  FOLLOW_UP,
  OWNER,
  LIST,
  CALL,  // objects
  READY,
  SCENE,
  CLOCK,     // sessions
  REPEATED,  // objects' messages that are sent over and over
  FIRST_GAME = 16
};
constexpr bool SaysItsEnd(uint32_t kind) { return kind == STATE || kind == REPEATED; }  // or else it has a size
}  // namespace frame

// A whole frame with what is written into it.
ByteWriter WriteFrame(uint32_t kind, const std::function<void(ByteWriter&)>& write);

class Outbox {
 public:
  static constexpr size_t PACKET_BYTES = 1140;  // below every path's MTU
  static constexpr size_t ROUNDED_UP = 16;      // state is copied in steps of so many bytes: buffers have room behind

  Outbox(Transport& transport, ConnectionId connection) : transport_(transport), connection_(connection) {
    rows_.fill(&none_);
  }
  ~Outbox();
  Outbox(const Outbox&) = delete;

  static size_t RowIndex(Delivery delivery, int channel) {
    return static_cast<size_t>(delivery) * CHANNELS + static_cast<size_t>(channel);
  }
  // Repeated messages travel unreliably, in packets of their own.
  static size_t RepeatedRowIndex(int channel) { return FIRST_REPEATED_ROW + static_cast<size_t>(channel); }

  // A whole frame. False when it is too large or the connection can't take more.
  bool Add(size_t row, std::span<const uint8_t> frame);
  bool Add(Delivery delivery, int channel, std::span<const uint8_t> frame) {
    return Add(RowIndex(delivery, channel), frame);
  }

  // One object's changes, with the tick or the time that they are of: one and the same until Flush. The memory behind
  // them must be readable up to the next multiple of ROUNDED_UP.
  void AddState(size_t index, uint32_t moment, const uint8_t* change, size_t size) {
    Row* row = rows_[index];
    if (row->stateRoom < size) {
      row = BeginState(index, moment, {change, size});
      if (!row) return;
    }
    uint8_t* to = row->end;
    row->end += size;
    row->stateRoom -= size;
    for (const uint8_t* end = to + size;;) {
      std::memcpy(to, change, ROUNDED_UP);
      to += ROUNDED_UP, change += ROUNDED_UP;
      if (to >= end) return;
    }
  }

  // At a server: the client's, which all clients of one house share. At a client, over UDP: the server's, as text.
  std::string address;
  double heardAt = 0;  // when the peer's last packet came, on the real clock

  std::unique_ptr<PacketAuthenticator> authenticator;  // authenticates all packets between servers

  void Flush();                 // hands everything to the transport
  size_t WaitingBytes() const;  // reliable bytes that haven't left yet: backpressure

 private:
  struct Row {
    std::array<uint8_t, PACKET_BYTES + 2 * ROUNDED_UP> bytes;
    uint8_t* end = bytes.data();
    size_t stateRoom = 0;  // how much the last frame may grow: none unless it is state
    size_t Size() const { return static_cast<size_t>(end - bytes.data()); }
  };
  Row& GetRow(size_t index) {
    if (rows_[index] == &none_) rows_[index] = new Row;
    return *rows_[index];
  }
  Row* BeginState(size_t index, uint32_t moment, std::span<const uint8_t> change);  // null: sent already
  bool Send(size_t index, std::span<const uint8_t> packet);
  bool SendRow(size_t index);

  static constexpr size_t FIRST_REPEATED_ROW = 4 * CHANNELS;
  static Row none_;  // stands for rows that were never used
  Transport& transport_;
  ConnectionId connection_;
  std::array<Row*, FIRST_REPEATED_ROW + CHANNELS> rows_;
  uint32_t used_ = 0;  // a bit for each row with something in it
};

}  // namespace engine
