// A network manager whose programs share a world: players, scenes, and objects that everyone sees alike.
//
//   manager.onlineScene = "Forest";
//   manager.StartHost();
//
//   NetworkObject* door = manager.Instantiate(NameHash("props/Door"), position, rotation);   made, not yet seen by anybody
//   door->gameObject->GetComponent<DoorEntity>()->lockPassword = "...";                      filled
//   manager.Spawn(*door);                                                                    now whoever is near gets it
//
// How a client joins: it connects -> asks to enter the game, with SerializeEnterGameData -> loads the server's online scene
// -> says that it is ready, with SerializeClientReadyData -> the server's DeserializeClientReadyData makes its objects.
// A change of scene begins again at the third step; the player record stays.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/net/InterestManager.h"
#include "engine/net/NetworkManager.h"
#include "engine/net/NetworkObject.h"
#include "engine/object/GameObject.h"

namespace engine {

// One connection that has entered the game. Kept until it ends, across changes of scene.
class NetworkPlayer {
 public:
  ConnectionId connection = NO_CONNECTION;
  bool isReady = false;                      // it has loaded the scene and may see objects
  std::vector<NetworkObject*> ownedObjects;  // spawned ones, oldest first
  std::vector<uint32_t> observedObjects;     // ids, ascending
  int RoundTripMs() const;

 private:
  friend class WorldNetworkManager;
  WorldNetworkManager* manager_ = nullptr;
  class Outbox* outbox_ = nullptr;  // null for the host's own client, which shares the server's objects
  bool interestChanged_ = false;
  std::vector<uint32_t> followUps_;  // spawned for it in this frame, with fields that follow behind
  std::unique_ptr<OwnedReader> readyData_;  // came before the server's scene was there
};

struct EnterGameResponse {
  ConnectionId connection = NO_CONNECTION;  // how the server calls this client
  std::string sceneName;                    // empty: stay where you are
  auto WireFields() { return std::tie(connection, sceneName); }
};

class WorldNetworkManager : public Described<WorldNetworkManager, NetworkManager> {
 public:
  static void Describe(ClassBuilder<WorldNetworkManager>& manager);
  WorldNetworkManager();
  ~WorldNetworkManager() override;

  // The first one made in this program that still lives: what an object belongs to that no other has made.
  static WorldNetworkManager* Default();

  // ---- scenes. Empty ones load nothing. May be set at any time.
  std::string offlineScene, onlineScene;
  bool entersGameOnConnect = true;   // or else when EnterGame is called
  bool survivesSceneLoads = true;
  Event<std::string, bool, float> onLoadSceneStart, onLoadSceneProgress, onLoadSceneFinish;  // scene, online, progress 0..1
  Event<> onInitialize;  // a scene stands; before its templates and placed objects are registered
  virtual void ServerSceneChange(const std::string& sceneName);  // everyone follows
  void EnterGame();

  // ---- players, on the server
  std::vector<NetworkPlayer*> Players() const;  // in the order they entered
  NetworkPlayer* FindPlayer(ConnectionId connection) const;
  void Kick(ConnectionId connection, std::span<const uint8_t> data = {},
            DisconnectReason reason = DisconnectReason::DisconnectPeerCalled) {
    server.Disconnect(connection, data, reason);
  }
  ConnectionId ClientConnectionId() const { return clientConnection_; }  // how the server calls this program's client

  // ---- objects
  NetworkObject* Instantiate(uint32_t hashAssetId, const Vector3& position = {}, const Quaternion& rotation = {});
  bool Spawn(NetworkObject& object, ConnectionId owner = NO_CONNECTION);
  NetworkObject* Find(uint32_t objectId) const;  // spawned here, or null
  template <class T>
  T* Find(uint32_t objectId) const {
    NetworkObject* object = Find(objectId);
    return object ? object->gameObject->template GetComponent<T>() : nullptr;
  }
  const std::vector<NetworkObject*>& SpawnedObjects() const { return spawned_; }  // in no order

  // ---- to those who see an object; written once for all of them
  template <class Payload = EmptyMessage>
  void SendToObservers(const NetworkObject& object, const MessageType& type, const Payload& payload = {}) {
    SendMessageToObservers(object, type, [&](ByteWriter& writer) { WritePayload(writer, payload); });
  }

  int64_t ServerTimestamp() const;  // milliseconds on the server's clock; on clients as good as the line allows, never going back

 protected:
  virtual int32_t PacketVersion() const { return 1; }  // who has another one is refused

  // ---- the handshake
  virtual void SerializeEnterGameData(ByteWriter& /*writer*/) {}
  virtual Task<AckCode> DeserializeEnterGameData(ConnectionId connection, OwnedReader reader);  // server: let it in?
  virtual void HandleEnterGameResponse(const ResponseHandlerData& data, AckCode code, const EnterGameResponse& response);
  virtual void SerializeClientReadyData(ByteWriter& /*writer*/) {}
  // Server: makes the player's objects. True: it is ready. False: it becomes so when isReady is set.
  virtual Task<bool> DeserializeClientReadyData(ConnectionId connection, OwnedReader reader);

  // ---- scenes
  virtual void HandleServerSceneChange(const std::string& sceneName);  // client: loads it; do first what must be saved
  virtual void OnServerOnlineSceneLoaded() {}
  virtual void OnClientOnlineSceneLoaded() {}

 private:
  friend class NetworkBehaviour;
  friend class NetworkObject;
  friend class NetworkPlayer;
  friend class SyncFieldBase;
  friend class SyncListBase;

  void SendMessageToObservers(const NetworkObject& object, const MessageType& type, const PayloadWriter& write);

  std::vector<std::unique_ptr<NetworkPlayer>> players_;
  std::vector<NetworkObject*> spawned_;
  ConnectionId clientConnection_ = NO_CONNECTION;
};

}  // namespace engine
