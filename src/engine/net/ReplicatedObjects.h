// Replicates the objects of one WorldNetworkManager to all clients: the table of ids, interest management, and
// everything that is sent about them. Inside the network layer only.
//
// Everything about an object's life and its lists goes out at once, in order, on channel 0; fields wait for the end of
// the frame. What is the same for all observers is written once.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/net/NetworkLink.h"
#include "engine/net/NetworkObject.h"
#include "engine/net/NetworkPlayer.h"
#include "engine/net/ObjectChanges.h"
#include "engine/net/ServerClock.h"

namespace engine {

class NetworkPlayer;
class Scene;
class SyncListBase;
enum class ListOperation : uint8_t;

class ReplicatedObjects {
 public:
  explicit ReplicatedObjects(WorldNetworkManager& manager) : manager_(manager) {}
  void Listen();  // to what is sent about objects

  // ---- the table (ReplicatedObjects.cpp)
  NetworkObject* Find(uint32_t objectId) const;
  const std::vector<NetworkObject*>& Spawned() const { return spawned_; }
  NetworkObject* Make(uint32_t hashAssetId, const Vector3& position, const Quaternion& rotation);
  bool Spawn(NetworkObject& object, ConnectionId owner);
  void End(NetworkObject& object, uint8_t reasons, bool putToSleep = true);  // placed ones only sleep, or stay awake
  void Unregister(NetworkObject& object);
  void Forget(NetworkObject& object);
  void SetOwner(NetworkObject& object, ConnectionId owner);
  void NumberPlaced(Scene& scene);
  void SpawnPlaced();
  void EndAll();  // the session is over

  // ---- interest management: which client sees which object (ReplicatedObjects_Observers.cpp)
  void UpdateObserved();  // by the players whose interest has changed
  // Whether something that had ended or was hidden can be seen again under its old id.
  bool HasReturnedSince(uint32_t lookedAt) const { return lookedAt != returns_; }
  void HideChanged(NetworkObject& object);
  // The player sees nothing any more, and isn't told. The record lasts until the end of the frame.
  void ForgetPlayer(std::unique_ptr<NetworkPlayer> whoLeft);
  void ForgetAllPlayers();  // what they see: the scene is over
  void SendToObservers(const NetworkObject& object, uint32_t kind, Delivery delivery, int channel,
                       const PayloadWriter& write, bool ownProgram = true);

  // ---- repeated state (ReplicatedObjects_Repeated.cpp)
  void RepeatToObservers(NetworkObject& object, const MessageType& type, const PayloadWriter& write);

  // ---- changes (ReplicatedObjects_Changes.cpp)
  void SendChanges();     // at the end of the frame
  void SendAllChanges();  // also those that may wait: these objects are about to be removed
  void AddWaiting(NetworkObject& object, SyncFieldBase& field);
  void SendListChange(NetworkObject& object, const SyncListBase& list, ListOperation operation, int index);
  uint32_t Tick() const { return tick_; }  // counts the frames in which this program sends
  void HearTick(uint32_t ofServer) { ticks_.Hear32(ofServer); }
  void StartHearing(uint32_t ofServer) { ticks_.latest = ofServer; }

  // ---- calls (ReplicatedObjects_Calls.cpp)
  bool SendCall(const NetworkBehaviour& behaviour, const RemoteCallInfo& call, ConnectionId to,
                const PayloadWriter& write);
  void RunOwnCalls();

 private:
  uint32_t NextObjectId();
  NetworkObject* AtSlot(uint32_t objectId) const;
  void Register(NetworkObject& object, uint32_t objectId, ConnectionId owner);
  void WriteSpawn(const NetworkObject& object, bool forOwner, ByteWriter& writer);
  void WriteValues(const NetworkObject& object, ByteWriter& writer,
                   const std::function<bool(const SyncElement&)>& fits);
  std::vector<uint32_t> ReadValues(NetworkObject& object, ByteReader& reader);  // silently; says which
  void HandleSpawn(const MessageHandlerData& data);
  void HandleRemove(const MessageHandlerData& data);
  void HandleOwner(const MessageHandlerData& data);
  void HandleFollowUp(const MessageHandlerData& data);

  void ShowSpawned(NetworkObject& object);
  void FindObserved(NetworkPlayer& player);
  static bool HasRoom(const NetworkPlayer& player);  // for more to see
  static bool SeesMuch(const NetworkPlayer& player);
  bool MaySee(const NetworkPlayer& player, uint32_t objectId) const;
  void ShowWaiting(NetworkPlayer& player);
  void ShowOwn(NetworkPlayer& player, NetworkObject& object);
  void WatchLines();
  void Show(NetworkPlayer& player, NetworkObject& object);
  void StopObserving(NetworkPlayer& player, uint32_t objectId);
  void RemoveDisconnected();
  void SendFollowUps(NetworkPlayer& player);

  bool SendFields(NetworkObject& object, double now, bool all = false);
  void SendPiece(const NetworkObject& object, const ObjectChanges::Piece& piece);
  void HandleStateAtServer(const MessageHandlerData& data);
  void HandleStateAtClient(const MessageHandlerData& data);
  void ReadState(ByteReader& reader, uint32_t tick, ConnectionId fromClient);  // NO_CONNECTION: from the server
  void ReadFields(NetworkObject& object, ByteReader& reader, uint32_t tick, ConnectionId fromClient);
  void HandleRepeated(const MessageHandlerData& data);
  void HandleListChange(const MessageHandlerData& data);
  void HandleCallAtServer(const MessageHandlerData& data);
  void HandleCallAtClient(const MessageHandlerData& data);

  // What has overtaken its object's spawn on another channel waits here for it.
  struct Early {
    uint32_t kind, tick;
    uint16_t slot;
    double since;
    std::vector<uint8_t> bytes;
  };
  void KeepEarly(uint32_t kind, uint32_t tick, uint32_t objectId, std::span<const uint8_t> bytes);
  void ReplayEarly(NetworkObject& object);

  struct OwnCall {
    Ref<NetworkBehaviour> behaviour;
    const RemoteCallInfo* call;
    std::vector<uint8_t> arguments;
  };

  WorldNetworkManager& manager_;
  std::vector<NetworkObject*> slots_;  // by the low half of their id, placed objects that sleep included
  std::vector<NetworkObject*> spawned_;
  std::vector<NetworkObject*> changed_;
  std::vector<Ref<NetworkObject>> placed_;
  std::vector<Early> early_;
  std::vector<OwnCall> ownCalls_;                     // to the server, by itself
  std::vector<std::unique_ptr<NetworkPlayer>> left_;  // in this frame
  ObjectChanges changes_;
  ByteWriter value_, repeated_;
  TickCounter ticks_;  // of the server, as received by this client
  uint32_t tick_ = 1;
  uint32_t lastObjectId_ = 0;
  uint32_t showRound_ = 0;
  uint32_t returns_ = 0;
  size_t nextInTurn_ = 0;  // which player
  double linesWatchedAt_ = 0;
};

}  // namespace engine
