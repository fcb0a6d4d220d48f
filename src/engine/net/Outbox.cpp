#include "engine/net/Outbox.h"

#include <vector>

namespace engine {

ByteWriter WriteFrame(uint32_t kind, const std::function<void(ByteWriter&)>& write) {
  ByteWriter payload, whole;
  write(payload);
  whole.WritePackedUInt(kind);
  whole.WritePackedUInt(static_cast<uint32_t>(payload.Size()));
  whole.WriteBytes(payload.Bytes());
  return whole;
}

bool Outbox::Send(size_t index, std::span<const uint8_t> packet) {
  return transport_.Send(connection_, static_cast<int>(index % CHANNELS), static_cast<Delivery>(index / CHANNELS), packet);
}

bool Outbox::SendRow(size_t index) {
  Row& row = *rows_[index];
  if (row.size == 0) return true;
  const std::span<const uint8_t> packet(row.bytes.data(), row.size);
  row.size = 0;
  row.inState = false;
  return Send(index, packet);
}

bool Outbox::Add(Delivery delivery, int channel, std::span<const uint8_t> frame) {
  const size_t index = RowIndex(delivery, channel);
  Row& row = GetRow(index);
  const size_t end = row.inState ? 2 : 0;
  if (row.size + end + frame.size() > PACKET_BYTES) {
    SendRow(index);
    if (frame.size() > PACKET_BYTES) return Send(index, frame);
  }
  if (row.inState) row.bytes[row.size++] = 0, row.bytes[row.size++] = 0;
  row.inState = false;
  std::memcpy(row.bytes.data() + row.size, frame.data(), frame.size());
  row.size += frame.size();
  return true;
}

Outbox::Row* Outbox::BeginState(Delivery delivery, int channel, uint32_t tick, std::span<const uint8_t> change) {
  constexpr size_t HEADER = 3;
  const size_t index = RowIndex(delivery, channel);
  Row& row = GetRow(index);
  if (row.inState || row.size + HEADER + change.size() > PACKET_BYTES) SendRow(index);
  const auto writeHeader = [&](uint8_t* to) {
    to[0] = frame::STATE;
    to[1] = static_cast<uint8_t>(tick);
    to[2] = static_cast<uint8_t>(tick >> 8);
  };
  if (HEADER + change.size() > PACKET_BYTES) {
    std::vector<uint8_t> large(HEADER);
    writeHeader(large.data());
    large.insert(large.end(), change.begin(), change.end());
    Send(index, large);
    return nullptr;
  }
  writeHeader(row.bytes.data() + row.size);
  row.size += HEADER;
  row.inState = true;
  return &row;
}

void Outbox::Flush() {
  for (size_t index = 0; index < rows_.size(); ++index)
    if (rows_[index]) SendRow(index);
}

}  // namespace engine
