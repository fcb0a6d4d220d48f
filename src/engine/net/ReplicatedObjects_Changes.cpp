#include <algorithm>

#include "engine/base/Log.h"
#include "engine/net/NetworkBehaviour.h"
#include "engine/net/Outbox.h"
#include "engine/net/ReplicatedObjects.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/net/transports/SendBudget.h"
#include "engine/object/App.h"

namespace engine {

// A value sent unreliably may have been lost. When it hasn't changed for so long, it is sent once more, reliably.
static constexpr double SECONDS_UNTIL_SETTLED = 0.25;
static constexpr double CLOCK_TOLERANCE_SECONDS = 1e-6;

// Changes that arrive before their object's spawn wait for it, within these limits.
static constexpr double EARLY_SECONDS = 5;
static constexpr size_t EARLY_COUNT = 256;

// ---------------------------------------------------------------- fields

void SyncFieldBase::MarkChanged() {
  // A client's own write stays with it, unless the field is its to write.
  if (!object_->IsServer() && !(options.ownerWrites && object_->IsOwnerClient())) return;
  writtenByOwner_ = false;
  state_ = State::Changed;
  object_->hasChanged = true;
  if (!std::exchange(waits_, true)) object_->manager_->objects_->AddWaiting(*object_, *this);
}

void SyncFieldBase::SendNow() { sentAt_ = -1e9; }

void ReplicatedObjects::AddWaiting(NetworkObject& object, SyncFieldBase& field) {
  if (object.waiting_.empty()) changed_.push_back(&object);
  object.waiting_.push_back(&field);
}

void ReplicatedObjects::SendChanges() {
  RemoveDisconnected();
  WatchLines();
  UpdateObserved();
  for (const auto& player : manager_.players_)
    if (!player->followUps_.empty()) SendFollowUps(*player);
  const double now = App::Current().time.realTime;
  std::erase_if(changed_, [&](NetworkObject* object) { return !SendFields(*object, now); });
  if (++tick_ == 0) ++tick_;
}

// Returns whether some of them still wait.
void ReplicatedObjects::SendAllChanges() {
  const double now = App::Current().time.realTime;
  std::erase_if(changed_, [&](NetworkObject* object) { return !SendFields(*object, now, true); });
}

bool ReplicatedObjects::SendFields(NetworkObject& object, double now, bool all) {
  const bool isServer = manager_.IsServer();
  const bool heard = isServer ? !object.observers_.empty() : object.IsOwnerClient();
  changes_.Begin(object.objectId_);
  std::erase_if(object.waiting_, [&](SyncFieldBase* field) {
    using State = SyncFieldBase::State;
    const auto isDone = [&] {
      field->waits_ = false;
      return true;
    };
    if (!heard) {  // a client that begins to see the object gets all values
      field->state_ = State::Sent;
      return isDone();
    }
    const SyncOptions& options = field->options;
    const bool settles = field->state_ == State::Settling;
    const double interval = settles ? SECONDS_UNTIL_SETTLED : static_cast<double>(options.sendInterval);
    if (!all && now - field->sentAt_ < interval - CLOCK_TOLERANCE_SECONDS) return false;

    value_.Clear();
    field->WriteValue(value_);
    const bool isReliable = IsReliable(options.delivery);
    const Delivery delivery = isReliable ? options.delivery
                              : settles  ? Delivery::ReliableOrdered
                                         : Delivery::Unreliable;
    const Audience audience = options.ownerOnly        ? Audience::Owner
                              : field->writtenByOwner_ ? Audience::EveryoneButOwner
                                                       : Audience::Everyone;
    changes_.Add(Outbox::RowIndex(delivery, options.channel), audience, field->index_, value_.Bytes());
    field->sentAt_ = now;
    field->state_ = isReliable || settles ? State::Sent : State::Settling;
    return field->state_ == State::Sent && isDone();
  });
  for (const ObjectChanges::Piece& piece : changes_.Finish()) {
    if (isServer) SendPiece(object, piece);
    else
      manager_.client.FindOutbox(SERVER_CONNECTION)
          ->AddState(piece.row, tick_, piece.bytes.Bytes().data(), piece.bytes.Size());
  }
  return !object.waiting_.empty();
}

void ReplicatedObjects::SendPiece(const NetworkObject& object, const ObjectChanges::Piece& piece) {
  // The busiest loop there is: what it needs is kept at hand, since the copying might change anything else.
  const uint8_t* const bytes = piece.bytes.Bytes().data();
  const size_t size = piece.bytes.Size(), row = piece.row;
  const uint32_t tick = tick_;
  if (piece.audience == Audience::Everyone) {
    NetworkPlayer* const* const end = object.observers_.data() + object.observers_.size();
    for (NetworkPlayer* const* player = object.observers_.data(); player != end; ++player)
      if (Outbox* outbox = (*player)->outbox_) outbox->AddState(row, tick, bytes, size);
    return;
  }
  for (const NetworkPlayer* player : object.observers_)
    if (player->outbox_ && (player->connection == object.owner_) == (piece.audience == Audience::Owner))
      player->outbox_->AddState(row, tick, bytes, size);
}

void ReplicatedObjects::HandleStateAtServer(const MessageHandlerData& data) {
  NetworkPlayer* player = manager_.FindPlayer(data.connection);
  if (!player) return data.reader.Fail();
  ReadState(data.reader, player->ticks_.Hear(data.reader.Read<uint16_t>()), data.connection);
}

void ReplicatedObjects::HandleStateAtClient(const MessageHandlerData& data) {
  if (manager_.IsServer()) return data.reader.Fail();
  ReadState(data.reader, ticks_.Hear(data.reader.Read<uint16_t>()), NO_CONNECTION);
}

void ReplicatedObjects::ReadState(ByteReader& reader, uint32_t tick, ConnectionId fromClient) {
  while (reader.Left() > 0) {
    const auto slot = reader.Read<uint16_t>();
    if (slot == 0) return;
    NetworkObject* object = AtSlot(slot);
    if (object && object->spawned_) {
      ReadFields(*object, reader, tick, fromClient);
      continue;
    }
    ByteReader skipped = reader;
    while (!ReadEntry(reader).isLast) {
    }
    if (fromClient == NO_CONNECTION && !reader.Failed())
      KeepEarly(frame::STATE, tick, slot, skipped.ReadBytes(skipped.Left() - reader.Left()));
  }
}

void ReplicatedObjects::ReadFields(NetworkObject& object, ByteReader& reader, uint32_t tick, ConnectionId fromClient) {
  const bool atServer = fromClient != NO_CONNECTION;
  for (Entry entry{.isLast = false}; !entry.isLast;) {
    entry = ReadEntry(reader);
    if (reader.Failed() || !object.spawned_) continue;  // a handler has ended it
    SyncFieldBase* field = entry.index < object.elements_.size() ? object.elements_[entry.index]->AsField() : nullptr;
    if (!field || (atServer && (object.owner_ != fromClient || !field->options.ownerWrites))) {
      NetworkLink& link = atServer ? manager_.server : manager_.client;
      link.Refuse(atServer ? fromClient : SERVER_CONNECTION, "a value that it may not write");
      continue;
    }
    if (!TickCounter::IsLater(tick, field->tick_)) continue;
    field->tick_ = tick;
    if (!field->ReadValue(entry.value)) continue;
    if (atServer) {  // relays it to the other clients; a value changed by a handler goes to the owner as well
      field->MarkChanged();
      field->writtenByOwner_ = true;
    }
    field->Tell(false);
  }
}

// ---------------------------------------------------------------- changes that arrive before their object

void ReplicatedObjects::KeepEarly(uint32_t kind, uint32_t tick, uint32_t objectId, std::span<const uint8_t> bytes) {
  const double now = App::Current().time.realTime;
  std::erase_if(early_, [&](const Early& each) { return now - each.since > EARLY_SECONDS; });
  if (bytes.size() > Outbox::PACKET_BYTES) return;
  if (early_.size() == EARLY_COUNT) early_.erase(early_.begin());
  early_.push_back({kind, tick, static_cast<uint16_t>(objectId), now, {bytes.begin(), bytes.end()}});
}

void ReplicatedObjects::ReplayEarly(NetworkObject& object) {
  const auto slot = static_cast<uint16_t>(object.objectId_);
  std::vector<Early> own;
  for (Early& each : early_)
    if (each.slot == slot) own.push_back(std::move(each));
  if (own.empty()) return;
  std::erase_if(early_, [&](const Early& each) { return each.slot == slot; });
  for (const Early& each : own) {
    ByteReader reader(each.bytes);
    if (each.kind == frame::STATE) ReadFields(object, reader, each.tick, NO_CONNECTION);
    else HandleCallAtClient({SERVER_CONNECTION, 0, reader});
  }
}

// ---------------------------------------------------------------- lists
//
//   list   id (packed)  element (packed)  operation (1)  index (packed)  what the operation needs of the entry

void SyncListBase::Publish(ListOperation operation, int index) {
  if (!IsSetUp()) return;
  if (object_->IsServer()) object_->manager_->objects_->SendListChange(*object_, *this, operation, index);
  onOperation.Raise(operation, index);
}

void ReplicatedObjects::SendListChange(NetworkObject& object, const SyncListBase& list, ListOperation operation,
                                       int index) {
  if (object.observers_.empty()) return;
  const auto write = [&](ByteWriter& writer) {
    writer.WritePackedUInt(object.objectId_);
    writer.WritePackedUInt(list.index_);
    writer.Write(operation);
    writer.WritePackedInt(index);
    list.WriteOperation(writer, operation, index);
  };
  if (!list.options.ownerOnly) return SendToObservers(object, frame::LIST, Delivery::ReliableOrdered, 0, write, false);
  for (const NetworkPlayer* player : object.observers_)
    if (player->outbox_ && player->connection == object.owner_)
      player->outbox_->Add(Delivery::ReliableOrdered, 0, WriteFrame(frame::LIST, write).Bytes());
}

void ReplicatedObjects::HandleListChange(const MessageHandlerData& data) {
  NetworkObject* object = Find(data.reader.ReadPackedUInt());
  const uint32_t index = data.reader.ReadPackedUInt();
  if (!object || manager_.IsServer()) return;
  if (index >= object->elements_.size() || object->elements_[index]->AsField()) return data.reader.Fail();
  static_cast<SyncListBase*>(object->elements_[index])->ReadChange(data.reader);
}

void SyncListBase::ReadChange(ByteReader& reader) {
  const auto operation = reader.Read<ListOperation>();
  const int index = reader.ReadPackedInt();
  if (reader.Failed() || operation > ListOperation::RemoveLast || !ReadOperation(reader, operation, index))
    return reader.Fail();
  onOperation.Raise(operation, index);
}

}  // namespace engine
