#include "engine/net/Outbox.h"

#include <bit>
#include <utility>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace engine {

ByteWriter WriteFrame(uint32_t kind, const std::function<void(ByteWriter&)>& write) {
  ByteWriter payload, whole;
  write(payload);
  whole.WritePackedUInt(kind);
  whole.WritePackedUInt(static_cast<uint32_t>(payload.Size()));
  whole.WriteBytes(payload.Bytes());
  return whole;
}

Outbox::Row Outbox::none_;

Outbox::~Outbox() {
  for (Row* row : rows_)
    if (row != &none_) delete row;
}

bool Outbox::Send(size_t index, std::span<const uint8_t> packet) {
  const auto delivery = index < FIRST_REPEATED_ROW ? static_cast<Delivery>(index / CHANNELS) : Delivery::Unreliable;
  return transport_.Send(connection_, static_cast<int>(index % CHANNELS), delivery,
                         authenticator ? authenticator->Sign(packet) : packet);
}

size_t Outbox::WaitingBytes() const { return transport_.WaitingBytes(connection_); }

bool Outbox::SendRow(size_t index) {
  Row& row = *rows_[index];
  const std::span<const uint8_t> packet(row.bytes.data(), row.Size());
  row.end = row.bytes.data();
  row.stateRoom = 0;
  return packet.empty() || Send(index, packet);
}

bool Outbox::Add(size_t index, std::span<const uint8_t> frame) {
  Row& row = GetRow(index);
  const size_t zeros = row.stateRoom ? 2 : 0;
  if (row.Size() + zeros + frame.size() > PACKET_BYTES) {
    SendRow(index);
    if (frame.size() > PACKET_BYTES) {
      if (Send(index, frame)) return true;
      LogWarning("Network", Str("a message of ", frame.size(), " bytes could not be sent"));
      return false;
    }
  } else if (zeros) {
    *row.end++ = 0, *row.end++ = 0;
  }
  row.stateRoom = 0;
  std::memcpy(row.end, frame.data(), frame.size());
  row.end += frame.size();
  used_ |= 1u << index;
  return true;
}

Outbox::Row* Outbox::BeginState(size_t index, uint32_t moment, std::span<const uint8_t> change) {
  const bool isRepeated = index >= FIRST_REPEATED_ROW;
  const size_t headerBytes = isRepeated ? 5 : 3;
  Row& row = GetRow(index);
  if (row.stateRoom || row.Size() + headerBytes + change.size() > PACKET_BYTES) SendRow(index);
  const auto writeHeader = [&](uint8_t* to) {
    to[0] = isRepeated ? frame::REPEATED : frame::STATE;
    std::memcpy(to + 1, &moment, headerBytes - 1);  // its low bytes
  };
  if (headerBytes + change.size() > PACKET_BYTES) {
    std::vector<uint8_t> large(headerBytes);
    writeHeader(large.data());
    large.insert(large.end(), change.begin(), change.end());
    Send(index, large);
    return nullptr;
  }
  writeHeader(row.end);
  row.end += headerBytes;
  row.stateRoom = PACKET_BYTES - row.Size() + 1;  // never 0 while it is the last frame
  used_ |= 1u << index;
  return &row;
}

void Outbox::Flush() {
  for (uint32_t used = std::exchange(used_, 0); used; used &= used - 1)
    SendRow(static_cast<size_t>(std::countr_zero(used)));
}

}  // namespace engine
