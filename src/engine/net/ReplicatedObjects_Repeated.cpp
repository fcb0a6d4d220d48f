#include "engine/net/NetworkPlayer.h"
#include "engine/net/Outbox.h"
#include "engine/net/ReplicatedObjects.h"
#include "engine/net/WorldNetworkManager.h"

namespace engine {

void ReplicatedObjects::RepeatToObservers(NetworkObject& object, const MessageType& type, const PayloadWriter& write) {
  const int64_t now = manager_.ServerTimestamp();
  value_.Clear();
  write(value_);
  repeated_.Clear();
  repeated_.Write(static_cast<uint16_t>(object.objectId_));
  object.repeated_.Write(repeated_, type.id, value_.Bytes(), now);
  const size_t size = repeated_.Size(), row = Outbox::RepeatedRowIndex(type.channel);
  constexpr uint8_t none[Outbox::ROUNDED_UP] = {};
  repeated_.WriteBytes(none);  // the copying reads that far
  const uint8_t* const bytes = repeated_.Bytes().data();
  for (const NetworkPlayer* player : object.observers_)
    if (player->outbox_) player->outbox_->AddState(row, static_cast<uint32_t>(now), bytes, size);
}

void ReplicatedObjects::HandleRepeated(const MessageHandlerData& data) {
  ByteReader& reader = data.reader;
  const int64_t here = manager_.ServerTimestamp();
  const int64_t time = here + static_cast<int32_t>(reader.Read<uint32_t>() - static_cast<uint32_t>(here));
  constexpr size_t MAX_MESSAGES = 400;  // no packet holds more of the shortest, nor did those of earlier versions
  for (size_t said = 0; reader.Left() > 0 && manager_.client.IsConnected(); ++said) {  // a handler may end the session
    if (said == MAX_MESSAGES) return reader.Fail();
    const auto slot = reader.Read<uint16_t>();
    if (slot == 0) return;
    NetworkObject* object = AtSlot(slot);
    RepeatedMessages unknown;
    const RepeatedMessages::Message* message =
        (object && object->spawned_ ? object->repeated_ : unknown).Read(reader, time);
    if (!message || !object || !object->spawned_) continue;
    ByteWriter whole;
    whole.WritePackedUInt(object->objectId_);
    whole.WriteBytes(message->payload);
    whole.WritePackedLong(time);
    ByteReader handed(whole.Bytes());
    manager_.client.ReceiveFrame(data.connection, NetworkLink::FIRST_GAME_KIND + message->id, handed);
  }
}

}  // namespace engine
