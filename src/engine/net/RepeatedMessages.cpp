#include "engine/net/RepeatedMessages.h"

#include <algorithm>

namespace engine {

static constexpr uint8_t IN_FULL = 128;
static constexpr int TIMES_IN_FULL = 3;
static constexpr int64_t IN_FULL_EVERY_MS = 1000;

RepeatedMessages::Message& RepeatedMessages::Find(uint16_t id) {
  const auto found = std::ranges::find(messages_, id, &Message::id);
  return found != messages_.end() ? *found : messages_.emplace_back(Message{.id = id});
}

static void WriteInFull(ByteWriter& writer, const RepeatedMessages::Message& message) {
  writer.Write(static_cast<uint8_t>(message.number | IN_FULL));
  writer.WritePackedUInt(message.id);
  writer.WritePackedUInt(static_cast<uint32_t>(message.payload.size()));
  writer.WriteBytes(message.payload);
}

void RepeatedMessages::Write(ByteWriter& writer, uint16_t id, std::span<const uint8_t> payload, int64_t time) {
  Message& message = Find(id);
  if (message.timesInFull == 0 || !std::ranges::equal(message.payload, payload)) {
    message.payload.assign(payload.begin(), payload.end());
    message.number = lastNumber_ = (lastNumber_ + 1) % IN_FULL;
    message.timesInFull = 0;
  }
  if (message.timesInFull >= TIMES_IN_FULL && time - message.inFullAt < IN_FULL_EVERY_MS)
    return writer.Write(message.number);
  if (message.timesInFull < TIMES_IN_FULL) ++message.timesInFull;
  message.inFullAt = time;
  WriteInFull(writer, message);
}

const RepeatedMessages::Message* RepeatedMessages::Read(ByteReader& reader, int64_t time) {
  const auto tag = reader.Read<uint8_t>();
  if (!(tag & IN_FULL)) {
    const auto found = std::ranges::find(messages_, tag, &Message::number);
    return reader.Failed() || found == messages_.end() ? nullptr : &*found;
  }
  const auto id = static_cast<uint16_t>(reader.ReadPackedUInt());
  const std::span<const uint8_t> payload = reader.ReadBytes(reader.ReadPackedUInt());
  if (reader.Failed()) return nullptr;
  Message& message = Find(id);
  if (time < message.inFullAt) return nullptr;
  message.number = tag % IN_FULL;
  message.inFullAt = time;
  message.payload.assign(payload.begin(), payload.end());
  return &message;
}

void RepeatedMessages::WriteAll(ByteWriter& writer) const {
  for (const Message& message : messages_) WriteInFull(writer, message);
}

// At most as many as there are message numbers. Each is searched among all, so a hostile host could stall a client for
// minutes.
void RepeatedMessages::ReadAll(ByteReader& reader) {
  for (int left = IN_FULL; left > 0 && reader.Left() > 0; --left) Read(reader, 0);
}

}  // namespace engine
