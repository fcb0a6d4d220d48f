/*
 * Writes and reads a chat message by hand, because channelId is on the wire only for party and
 * guild chat. The reader decides that by channel, which therefore has to come before it.
 */
#include "net/messages/GameMessages.h"

namespace Kalvora {

static bool HasChannelId(ChatChannel channel) { return channel == ChatChannel::Party || channel == ChatChannel::Guild; }

void ChatMessage::Serialize(engine::ByteWriter& writer) const {
  // One byte, though the enum is an int32_t: a channel's value has to stay below 256.
  writer.Write(static_cast<uint8_t>(channel));
  writer.Write(message);
  writer.Write(sender);
  writer.Write(receiver);
  if (HasChannelId(channel)) writer.Write(channelId);
  writer.Write(sendByServer);
}
void ChatMessage::Deserialize(engine::ByteReader& reader) {
  channel = static_cast<ChatChannel>(reader.Read<uint8_t>());
  message = reader.ReadText();
  sender = reader.ReadText();
  receiver = reader.ReadText();
  // The 0 clears an id that a reused message still holds.
  channelId = HasChannelId(channel) ? reader.Read<int32_t>() : 0;
  sendByServer = reader.Read<bool>();
}

}  // namespace Kalvora
