// Makes a game object the same one on every program: its id, its owner, who sees it. Sits on the root of a template or
// of an object placed in a scene; a NetworkBehaviour on the same object adds it where the designer didn't.
//
// The server makes, fills and spawns it (WorldNetworkManager.h); clients that see it get a copy, and lose it again:
//
//   created -> initial values stored -> OnSetup -> handlers told, isInitial true -> OnSetOwnerClient -> Start
//
// on every program, the server included. Objects placed in a scene sleep on clients until the server spawns them; their
// network end only puts them to sleep, and they may be spawned again under the same id.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/net/RepeatedMessages.h"
#include "engine/net/SyncElement.h"
#include "engine/net/transports/Transport.h"
#include "engine/object/Component.h"
#include "engine/task/Task.h"

namespace engine {

class NetworkBehaviour;
class NetworkPlayer;
class SyncFieldBase;
class WorldNetworkManager;

// Why an object ends, as OnNetworkDestroy is told.
inline constexpr uint8_t DESTROY_REQUESTED = 0, DESTROY_OUT_OF_VIEW = 1;

class NetworkObject final : public Described<NetworkObject, Component> {
 public:
  ~NetworkObject() override;
  static void Describe(ClassBuilder<NetworkObject>& object);

  // ---- set by the designer
  float visibleRange = 0;      // players farther away don't see it; 0: the manager's default
  bool outlivesOwner = false;  // stays when its owner's connection ends

  // Another value of one of its fields has been set or received here. The code that saves it sets this to false.
  bool hasChanged = true;

  // ---- its identity. The answers stay true while the object is being destroyed.
  uint32_t ObjectId() const { return objectId_; }  // 0 before the first spawn; never reused in a session
  uint32_t HashAssetId() const;                    // of the template it was made from
  bool IsSceneObject() const { return sceneIndex_ >= 0; }
  bool IsSpawned() const { return spawned_; }
  ConnectionId OwnerConnection() const { return owner_; }
  bool IsServer() const;  // true from the start for what the server makes
  bool IsClient() const;
  bool IsOwnerClient() const;  // this program is the client that owns it
  WorldNetworkManager* Manager() const;

  // ---- on the server; on a client these do nothing
  void SetOwner(ConnectionId owner);     // NO_CONNECTION: the server's own
  void NetworkDestroy(float delay = 0);  // seconds; a later call replaces an earlier one that still waits
  void SetHide(bool hide);               // from everyone but its owner
  bool IsHide() const { return hide_; }
  int ObserverCount() const { return static_cast<int>(observers_.size()); }  // the host's own client included
  // The objects that the owner sees from here: the whole list, replacing the one before. Interest managers call this.
  void SetSubscriptions(std::vector<uint32_t> objectIds);
  void Subscribe(uint32_t objectId);  // one more

 private:
  friend class NetworkBehaviour;
  friend class SyncFieldBase;
  friend class SyncListBase;
  friend class ReplicatedObjects;

  void OnDestroy() override;
  Task<> DestroyLater(float delay);

  template <class Step>
  void ForEachBehaviour(const char* name, const Step& step);
  void CollectElements();
  void SetUp(const std::vector<uint32_t>* received);  // the elements that have arrived, ascending; null: all are known
  void TellOwner();
  void TellDestroy(uint8_t reasons);
  void RememberRoles();

  // Asked for thousands of times in each frame, and therefore side by side.
  Ref<WorldNetworkManager> manager_;
  std::vector<NetworkPlayer*> observers_;
  ConnectionId owner_ = NO_CONNECTION;
  uint32_t objectId_ = 0;
  bool spawned_ = false, hide_ = false, hasFollowUps_ = false;
  bool hasEnded_ = false, wasServer_ = false, wasClient_ = false, wasOwnerClient_ = false;

  std::vector<NetworkBehaviour*> behaviours_;  // in component order, which is the same on every peer
  std::vector<SyncElement*> elements_;
  std::vector<SyncFieldBase*> waiting_;  // fields with something to send
  std::vector<uint32_t> subscriptions_;
  RepeatedMessages repeated_;
  std::vector<uint8_t> spawnFrame_;  // as it is sent to all but the owner, while many are shown it at once
  uint32_t spawnFrameRound_ = 0;
  Task<> destroyLater_;
  size_t spawnedAt_ = 0;     // its place in the manager's list
  int32_t sceneIndex_ = -1;  // its place among the networked objects of its scene
};

}  // namespace engine
