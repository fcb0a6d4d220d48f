#include "engine/base/Log.h"
#include "engine/net/NetworkBehaviour.h"
#include "engine/net/Outbox.h"
#include "engine/net/ReplicatedObjects.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"

namespace engine {

static constexpr size_t MAX_PASSED_ON_BYTES = 1024;  // of one player's call
// What a player's calls take of passedOn_ for each byte. The busiest fighter sends less than 300 bytes a second, but in
// a crowd each is sent on a hundred times.
static constexpr double TAKEN_BY_A_BYTE = 4;

//   call   id (packed)  component (1)  receiver (packed)  arguments

static bool RunCall(const NetworkBehaviour& behaviour, const RemoteCallInfo& call, ByteReader& arguments) {
  try {
    return call.receive(const_cast<NetworkBehaviour&>(behaviour), arguments);
  } catch (...) {
    LogException(behaviour.Class().name, call.name);
    return true;
  }
}

bool ReplicatedObjects::SendCall(const NetworkBehaviour& behaviour, const RemoteCallInfo& call, ConnectionId to,
                                 const PayloadWriter& writeArguments) {
  const NetworkObject& object = *behaviour.identity_;
  const auto write = [&](ByteWriter& writer) {
    writer.WritePackedUInt(object.objectId_);
    writer.Write(behaviour.index_);
    writer.WritePackedUInt(call.index);
    writeArguments(writer);
  };
  const auto [channel, delivery] = call.options;
  if (!manager_.IsServer()) {
    if (call.to == To::One || call.from != From::OwnerClient || !object.IsOwnerClient()) return false;
    return manager_.client.SendFrame(std::array{SERVER_CONNECTION}, frame::CALL, delivery, channel, write);
  }
  if (call.to == To::One) {
    const NetworkPlayer* player = manager_.FindPlayer(to);
    return player && std::ranges::binary_search(player->observedObjects, object.objectId_) &&
           manager_.server.SendFrame({&to, 1}, frame::CALL, delivery, channel, write);
  }
  ByteWriter arguments;
  writeArguments(arguments);
  if (call.to == To::Server) {  // as from a client: in the next network stage
    ownCalls_.push_back({const_cast<NetworkBehaviour*>(&behaviour), &call, arguments.Take()});
    return true;
  }
  if (!object.observers_.empty()) SendToObservers(object, frame::CALL, delivery, channel, write, false);
  ByteReader reader(arguments.Bytes());
  RunCall(behaviour, call, reader);
  return true;
}

void ReplicatedObjects::RunOwnCalls() {
  for (const OwnCall& own : std::exchange(ownCalls_, {})) {
    ByteReader arguments(own.arguments);
    if (own.behaviour && own.behaviour->identity_->spawned_) RunCall(*own.behaviour, *own.call, arguments);
  }
}

// The receiver that a call names on this object; null when it has none.
static std::pair<NetworkBehaviour*, const RemoteCallInfo*> FindReceiver(
    const std::vector<NetworkBehaviour*>& behaviours, ByteReader& reader) {
  const auto behaviour = reader.Read<uint8_t>();
  const uint32_t receiver = reader.ReadPackedUInt();
  if (reader.Failed() || behaviour >= behaviours.size() || !behaviours[behaviour]->IsAlive()) return {};
  const auto& calls = behaviours[behaviour]->Class().remoteCalls;
  return {behaviours[behaviour], receiver < calls.size() ? &calls[receiver] : nullptr};
}

void ReplicatedObjects::HandleCallAtServer(const MessageHandlerData& data) {
  ByteReader& reader = data.reader;
  const std::span<const uint8_t> whole = ByteReader(reader).ReadBytes(reader.Left());
  const NetworkObject* object = Find(reader.ReadPackedUInt());
  if (!object) return;  // removed while the call was in flight
  const auto [behaviour, call] = FindReceiver(object->behaviours_, reader);
  if (!call || call->to == To::One || call->from != From::OwnerClient || object->owner_ != data.connection)
    return manager_.server.Refuse(data.connection,
                                  Str("may not call ", call ? call->name : "that", " of ", object->Name()));
  if (call->to == To::All) {
    ByteReader arguments = reader;
    if (!call->fits(arguments)) return reader.Fail();
    const std::span<const uint8_t> read = whole.first(whole.size() - arguments.Left());
    NetworkPlayer& player = *manager_.FindPlayer(data.connection);
    if (!player.passedOn_.HasLeft(App::Current().time.realTime) || read.size() > MAX_PASSED_ON_BYTES)
      return manager_.server.Refuse(data.connection, "its calls to other players exceed the rate limit");
    player.passedOn_.Take(TAKEN_BY_A_BYTE * static_cast<double>(read.size()));
    SendToObservers(
        *object, frame::CALL, call->options.delivery, call->options.channel,
        [&](ByteWriter& writer) { writer.WriteBytes(read); }, false);
  }
  if (!RunCall(*behaviour, *call, reader)) reader.Fail();
}

void ReplicatedObjects::HandleCallAtClient(const MessageHandlerData& data) {
  ByteReader& reader = data.reader;
  const std::span<const uint8_t> whole = ByteReader(reader).ReadBytes(reader.Left());
  const uint32_t objectId = reader.ReadPackedUInt();
  const NetworkObject* object = Find(objectId);
  if (!object) return KeepEarly(frame::CALL, 0, objectId, whole);
  const auto [behaviour, call] = FindReceiver(object->behaviours_, reader);
  if (!call || call->to == To::Server || !RunCall(*behaviour, *call, reader)) reader.Fail();
}

}  // namespace engine
