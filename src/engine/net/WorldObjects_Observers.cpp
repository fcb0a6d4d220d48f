#include <algorithm>

#include "engine/net/NetworkBehaviour.h"
#include "engine/net/Outbox.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/net/WorldObjects.h"
#include "engine/object/App.h"

namespace engine {

void WorldObjects::UpdateObserved() {
  ++showRound_;
  for (const auto& player : manager_.players_)
    if (player->interestChanged_) UpdateObserved(*player);
}

// What a player sees is what any of its objects sees, and these objects themselves.
void WorldObjects::UpdateObserved(NetworkPlayer& player) {
  player.interestChanged_ = false;
  std::vector<uint32_t> next;
  if (player.isReady) {
    for (const NetworkObject* object : player.ownedObjects) {
      next.push_back(object->objectId_);
      next.insert(next.end(), object->subscriptions_.begin(), object->subscriptions_.end());
    }
    std::sort(next.begin(), next.end());
    next.erase(std::unique(next.begin(), next.end()), next.end());
    std::erase_if(next, [&](uint32_t id) {
      const NetworkObject* object = Find(id);
      return !object || (object->hide_ && object->owner_ != player.connection);
    });
  }
  const std::vector<uint32_t> before = std::exchange(player.observedObjects, next);
  auto old = before.begin();
  for (const uint32_t id : next) {
    for (; old != before.end() && *old < id; ++old) StopObserving(player, *old);
    if (old != before.end() && *old == id) ++old;
    else Show(player, *Find(id));
  }
  for (; old != before.end(); ++old) StopObserving(player, *old);
}

void WorldObjects::Show(NetworkPlayer& player, NetworkObject& object) {
  object.observers_.push_back(&player);
  if (!player.outbox_) return;
  if (object.hasFollowUps_) player.followUps_.push_back(object.objectId_);
  if (object.owner_ == player.connection) {
    const ByteWriter own = WriteFrame(frame::SPAWN, [&](ByteWriter& writer) { WriteSpawn(object, true, writer); });
    player.outbox_->Add(Delivery::ReliableOrdered, 0, own.Bytes());
    return;
  }
  if (object.spawnFrameRound_ != showRound_) {  // written once for all who are shown it now
    object.spawnFrame_ =
        WriteFrame(frame::SPAWN, [&](ByteWriter& writer) { WriteSpawn(object, false, writer); }).Take();
    object.spawnFrameRound_ = showRound_;
  }
  player.outbox_->Add(Delivery::ReliableOrdered, 0, object.spawnFrame_);
}

void WorldObjects::StopObserving(NetworkPlayer& player, uint32_t objectId) {
  NetworkObject* object = Find(objectId);
  if (!object) return;
  std::erase(object->observers_, &player);
  if (!player.outbox_) return;
  const ByteWriter frame = WriteFrame(frame::REMOVE, [&](ByteWriter& writer) {
    writer.WritePackedUInt(objectId);
    writer.Write(DESTROY_OUT_OF_VIEW);
  });
  player.outbox_->Add(Delivery::ReliableOrdered, 0, frame.Bytes());
}

void WorldObjects::ForgetPlayer(NetworkPlayer& player) {
  for (const uint32_t id : std::exchange(player.observedObjects, {}))
    if (NetworkObject* object = Find(id)) std::erase(object->observers_, &player);
}

void WorldObjects::HideChanged(NetworkObject& object) {
  if (!object.hide_) manager_.interest_->OnSpawn(object);
  for (NetworkPlayer* player : object.observers_) player->interestChanged_ = true;
}

void WorldObjects::SendFollowUps(NetworkPlayer& player) {
  for (const uint32_t id : std::exchange(player.followUps_, {})) {
    const NetworkObject* object = Find(id);
    if (!object || !std::ranges::binary_search(player.observedObjects, id)) continue;
    const bool isOwner = object->owner_ == player.connection;
    const ByteWriter frame = WriteFrame(frame::FOLLOW_UP, [&](ByteWriter& writer) {
      writer.WritePackedUInt(id);
      WriteValues(*object, writer, [&](const SyncElement& element) {
        return !element.IsInSpawnData() && (isOwner || !element.IsOwnerOnly());
      });
    });
    player.outbox_->Add(Delivery::ReliableOrdered, 0, frame.Bytes());
  }
}

void WorldObjects::SendToObservers(const NetworkObject& object, uint32_t kind, Delivery delivery, int channel,
                                   const PayloadWriter& write, bool ownProgram) {
  const ByteWriter frame = WriteFrame(kind, write);
  for (const NetworkPlayer* player : object.observers_) {
    if (player->outbox_) player->outbox_->Add(delivery, channel, frame.Bytes());
    else if (ownProgram) manager_.server.SendFrame({&player->connection, 1}, kind, delivery, channel, write);
  }
}

}  // namespace engine
