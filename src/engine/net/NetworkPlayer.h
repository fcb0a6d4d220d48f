// One connection that has entered the game, on the server. Kept until it ends, across changes of scene.
#pragma once

#include <optional>
#include <vector>

#include "engine/net/Messages.h"
#include "engine/net/ServerClock.h"
#include "engine/net/ThroughputLimiter.h"

namespace engine {

class NetworkObject;
class NetworkLink;
class Outbox;

class NetworkPlayer {
 public:
  ConnectionId connection = NO_CONNECTION;
  bool isReady = false;                      // it has loaded the scene and may see objects
  std::vector<NetworkObject*> ownedObjects;  // spawned ones, oldest first
  std::vector<uint32_t> observedObjects;     // ids, ascending
  int RoundTripMs() const;

 private:
  friend class NetworkObject;
  friend class WorldNetworkManager;
  friend class ReplicatedObjects;
  NetworkLink* server_ = nullptr;
  Outbox* outbox_ = nullptr;  // null for the host's own client, which shares the server's objects
  TickCounter ticks_;
  ThroughputLimiter passedOn_{4 << 10, 32 << 10};  // bytes of its calls that go on to other players
  bool interestChanged_ = false, becomesReady_ = false, hasLeft_ = false;
  uint32_t lookedAt_ = 0;                 // by then it has seen what had returned (ReplicatedObjects::HasReturnedSince)
  std::vector<uint32_t> toShow_;          // what it doesn't see yet: new, or kept back while its line is full
  int64_t shownBytes_ = 0;                // in this frame, with what the line has yet to take of earlier ones
  size_t mostSeen_ = SIZE_MAX;            // fewer objects while the line doesn't carry all
  std::vector<uint32_t> followUps_;       // shown to it in this frame, with fields that follow behind
  std::optional<OwnedReader> readyData_;  // came before the server's scene was there
};

}  // namespace engine
