#include <algorithm>
#include <cmath>
#include <iterator>

#include "engine/base/Clock.h"
#include "engine/net/NetworkBehaviour.h"
#include "engine/net/Outbox.h"
#include "engine/net/ReplicatedObjects.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"

namespace engine {

// Objects are sent to a player as fast as the connection takes them, the nearest first; the others follow in later
// frames. When their updates alone exceed the connection, the player's view distance shrinks.
static constexpr int64_t SHOWN_IN_A_FRAME = 32 << 10;
static constexpr int64_t FULL_LINE = 64 << 10;           // with so many bytes waiting for it, nothing more is shown,
static constexpr int64_t OVERFULL_LINE = 2 * FULL_LINE;  // and with so many, less
static constexpr size_t MIN_SEEN = 16;

bool ReplicatedObjects::HasRoom(const NetworkPlayer& player) {
  return !player.outbox_ || (player.shownBytes_ < SHOWN_IN_A_FRAME && player.observedObjects.size() < player.mostSeen_);
}

bool ReplicatedObjects::SeesMuch(const NetworkPlayer& player) {
  constexpr size_t MUCH = 2000;
  return player.observedObjects.size() > MUCH ||
         std::ranges::any_of(player.ownedObjects,
                             [](const NetworkObject* object) { return object->subscriptions_.size() > MUCH; });
}

// Updates what each player sees, spread over frames: a thousand players, or two hundred among thousands of buildings,
// would make one frame long. A player with many objects counts as ten.
void ReplicatedObjects::UpdateObserved() {
  constexpr size_t IN_A_FRAME = 100, FOR_MUCH = 10;
  constexpr double MAX_SECONDS = 0.004;
  ++showRound_;
  const auto& players = manager_.players_;
  const size_t first = std::exchange(nextInTurn_, 0);
  const double until = WorkedSeconds() + MAX_SECONDS;
  size_t looked = 0;
  for (size_t i = 0; i < players.size(); ++i) {
    const size_t at = (first + i) % players.size();
    NetworkPlayer& player = *players[at];
    if (!player.interestChanged_ && (player.toShow_.empty() || !HasRoom(player))) continue;
    const bool seesMuch = SeesMuch(player);
    if (looked >= IN_A_FRAME || (seesMuch && looked > 0 && WorkedSeconds() > until)) {
      nextInTurn_ = at;
      return;
    }
    looked += seesMuch ? FOR_MUCH : 1;
    if (player.interestChanged_) FindObserved(player);
    if (!player.toShow_.empty()) ShowWaiting(player);
  }
}

// Shows a new object at once to its owner, and to players who were just subscribed to it. What else its owner sees by
// it follows at the end of the frame.
void ReplicatedObjects::ShowSpawned(NetworkObject& object) {
  ++showRound_;
  for (const auto& player : manager_.players_) {
    if (player->connection == object.owner_) ShowOwn(*player, object);
    if (player->toShow_.empty() || player->toShow_.back() != object.objectId_ || !HasRoom(*player)) continue;
    while (!player->toShow_.empty() && player->toShow_.back() == object.objectId_) player->toShow_.pop_back();
    if (player->isReady && player->connection != object.owner_ && MaySee(*player, object.objectId_))
      Show(*player, object);
  }
}
void ReplicatedObjects::ShowOwn(NetworkPlayer& player, NetworkObject& object) {
  if (player.isReady && !std::ranges::binary_search(player.observedObjects, object.objectId_)) Show(player, object);
}

void ReplicatedObjects::WatchLines() {
  const double now = App::Current().time.realTime;
  const bool isDue = now - linesWatchedAt_ >= 1;
  if (isDue) linesWatchedAt_ = now;
  for (const auto& player : manager_.players_) {
    if (!player->outbox_ || (!isDue && player->shownBytes_ == 0)) continue;
    const auto waiting = static_cast<int64_t>(player->outbox_->WaitingBytes());
    player->shownBytes_ = std::max<int64_t>(0, waiting + SHOWN_IN_A_FRAME - FULL_LINE);
    if (!isDue) continue;
    const size_t seen = player->observedObjects.size();
    if (waiting > OVERFULL_LINE) player->mostSeen_ = std::max(MIN_SEEN, seen - seen / 4);
    else if (player->mostSeen_ == SIZE_MAX) continue;
    else player->mostSeen_ = seen < player->mostSeen_ ? SIZE_MAX : player->mostSeen_ + player->mostSeen_ / 8;
    player->interestChanged_ = true;
  }
}

// Its own first, then by their distance.
static void SortByNearness(std::vector<uint32_t>& ids, const NetworkPlayer& player, const ReplicatedObjects& objects) {
  if (ids.size() < 2) return;
  struct Placed {
    float distance;
    uint32_t id;
    auto operator<=>(const Placed&) const = default;
  };
  std::vector<Placed> placed;
  for (const uint32_t id : ids) {
    const NetworkObject& object = *objects.Find(id);
    const bool isOwn = object.OwnerConnection() == player.connection;
    const float distance =
        isOwn || player.ownedObjects.empty()
            ? -1
            : (object.transform->Position() - player.ownedObjects.front()->transform->Position()).SqrMagnitude();
    placed.push_back({std::isnan(distance) ? INFINITY : distance, id});
  }
  std::ranges::sort(placed);
  std::ranges::transform(placed, ids.begin(), &Placed::id);
}

// What a player sees is what any of its objects sees, and these objects themselves. These it is shown at once.
void ReplicatedObjects::FindObserved(NetworkPlayer& player) {
  player.interestChanged_ = false;
  player.lookedAt_ = returns_;
  std::vector<uint32_t> next;
  if (player.isReady) {
    for (const NetworkObject* object : player.ownedObjects) {
      next.push_back(object->objectId_);
      next.insert(next.end(), object->subscriptions_.begin(), object->subscriptions_.end());
    }
    std::sort(next.begin(), next.end());
    next.erase(std::unique(next.begin(), next.end()), next.end());
    std::erase_if(next, [&](uint32_t id) { return !MaySee(player, id); });
    if (next.size() > player.mostSeen_) {
      SortByNearness(next, player, *this);
      next.resize(player.mostSeen_);
      std::sort(next.begin(), next.end());
    }
  }
  player.toShow_.clear();
  if (next == player.observedObjects) return;
  std::vector<uint32_t> gone;
  std::ranges::set_difference(player.observedObjects, next, std::back_inserter(gone));
  std::ranges::set_difference(next, player.observedObjects, std::back_inserter(player.toShow_));
  std::erase_if(player.observedObjects, [&](uint32_t id) { return std::ranges::binary_search(gone, id); });
  for (const uint32_t id : gone) StopObserving(player, id);
  for (const uint32_t id : std::exchange(player.toShow_, {})) {
    if (NetworkObject& object = *Find(id); object.owner_ == player.connection) Show(player, object);
    else player.toShow_.push_back(id);
  }
}

bool ReplicatedObjects::MaySee(const NetworkPlayer& player, uint32_t objectId) const {
  const NetworkObject* object = Find(objectId);
  return object && (!object->hide_ || object->owner_ == player.connection);
}

void ReplicatedObjects::ShowWaiting(NetworkPlayer& player) {
  if (!HasRoom(player)) return;
  std::vector<uint32_t> waiting = std::exchange(player.toShow_, {});
  std::erase_if(waiting, [&](uint32_t id) { return !player.isReady || !MaySee(player, id); });
  SortByNearness(waiting, player, *this);
  for (const uint32_t id : waiting) {
    if (!HasRoom(player)) player.toShow_.push_back(id);
    else if (!std::ranges::binary_search(player.observedObjects, id)) Show(player, *Find(id));
  }
}

void ReplicatedObjects::Show(NetworkPlayer& player, NetworkObject& object) {
  player.observedObjects.insert(std::ranges::lower_bound(player.observedObjects, object.objectId_), object.objectId_);
  object.observers_.push_back(&player);
  if (!player.outbox_) return;
  if (object.hasFollowUps_) player.followUps_.push_back(object.objectId_);
  const auto write = [&](bool forOwner) {
    return WriteFrame(frame::SPAWN, [&](ByteWriter& writer) { WriteSpawn(object, forOwner, writer); }).Take();
  };
  const bool isOwner = object.owner_ == player.connection;
  if (!isOwner && object.spawnFrameRound_ != showRound_) {  // written once for all players that get it now
    object.spawnFrame_ = write(false);
    object.spawnFrameRound_ = showRound_;
  }
  const std::vector<uint8_t> own = isOwner ? write(true) : std::vector<uint8_t>();
  const std::vector<uint8_t>& frame = isOwner ? own : object.spawnFrame_;
  player.outbox_->Add(Delivery::ReliableOrdered, 0, frame);
  player.shownBytes_ += static_cast<int64_t>(frame.size());
}

void ReplicatedObjects::StopObserving(NetworkPlayer& player, uint32_t objectId) {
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

void ReplicatedObjects::ForgetPlayer(std::unique_ptr<NetworkPlayer> whoLeft) {
  whoLeft->outbox_ = nullptr;
  whoLeft->hasLeft_ = true;
  left_.push_back(std::move(whoLeft));
}
// Removes all players that left in this frame from the objects' observers at once: each may have seen ten thousand.
void ReplicatedObjects::RemoveDisconnected() {
  if (left_.empty()) return;
  for (NetworkObject* object : spawned_)
    std::erase_if(object->observers_, [](const NetworkPlayer* player) { return player->hasLeft_; });
  left_.clear();
}
void ReplicatedObjects::ForgetAllPlayers() {
  for (NetworkObject* object : spawned_) object->observers_.clear();
  for (const auto& player : manager_.players_) player->observedObjects.clear();
  left_.clear();
}

void ReplicatedObjects::HideChanged(NetworkObject& object) {
  if (!object.hide_) ++returns_, manager_.interest_->OnSpawn(object);
  for (NetworkPlayer* player : object.observers_) player->interestChanged_ = true;
}

void ReplicatedObjects::SendFollowUps(NetworkPlayer& player) {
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

void ReplicatedObjects::SendToObservers(const NetworkObject& object, uint32_t kind, Delivery delivery, int channel,
                                        const PayloadWriter& write, bool ownProgram) {
  const ByteWriter frame = WriteFrame(kind, write);
  for (const NetworkPlayer* player : object.observers_) {
    if (player->outbox_) player->outbox_->Add(delivery, channel, frame.Bytes());
    else if (ownProgram) manager_.server.SendFrame({&player->connection, 1}, kind, delivery, channel, write);
  }
}

}  // namespace engine
