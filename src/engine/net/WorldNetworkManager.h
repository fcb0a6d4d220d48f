// A network manager whose programs share a world: players, scenes, and replicated objects.
//
//   manager.onlineScene = "Forest";
//   manager.StartHost();
//
//   NetworkObject* door = manager.Instantiate(NameHash("props/Door"), position, rotation);   made, not yet seen by anybody
//   door->gameObject->GetComponent<DoorEntity>()->lockPassword = "...";                      filled
//   manager.Spawn(*door);                                                                    now players nearby get it
//
// How a client joins:
//   1. it connects
//   2. it asks to enter the game, with SerializeEnterGameData
//   3. it loads the server's online scene
//   4. it says that it is ready, with SerializeClientReadyData
//   5. the server's DeserializeClientReadyData makes its objects
// A change of scene begins again at the third step; the player record stays.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/net/InterestManager.h"
#include "engine/net/NetworkManager.h"
#include "engine/net/NetworkObject.h"
#include "engine/net/NetworkPlayer.h"
#include "engine/net/ServerClock.h"
#include "engine/object/GameObject.h"

namespace engine {

class ReplicatedObjects;

struct EnterGameResponse {
  ConnectionId connection = NO_CONNECTION;  // how the server calls this client
  std::string sceneName;                    // empty: stay where you are
  uint32_t sceneNumber = 0;                 // changes with each scene of the session
  uint32_t tick = 0;
  int64_t timestamp = 0;
  auto WireFields() { return std::tie(connection, sceneName, sceneNumber, tick, timestamp); }
};

class WorldNetworkManager : public Described<WorldNetworkManager, NetworkManager> {
 public:
  static void Describe(ClassBuilder<WorldNetworkManager>& manager);
  WorldNetworkManager();
  ~WorldNetworkManager() override;

  // The one started first in this program: what an object belongs to until one has made or spawned it. Null before.
  static WorldNetworkManager* Default();

  // ---- scenes. Empty ones load nothing. May be set at any time.
  std::string offlineScene, onlineScene;
  bool entersGameOnConnect = true;  // or else when EnterGame is called
  bool survivesSceneLoads = true;
  // Scene, whether it is an online one, progress 0..1.
  Event<std::string, bool, float> onLoadSceneStart, onLoadSceneProgress, onLoadSceneFinish;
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
  // Server. False, and the end of the object, when its owner has left. A placed object that has ended may be spawned
  // again.
  bool Spawn(NetworkObject& object, ConnectionId owner = NO_CONNECTION);
  NetworkObject* Find(uint32_t objectId) const;  // spawned here, or null
  template <class T>
  T* Find(uint32_t objectId) const {
    NetworkObject* object = Find(objectId);
    return object ? object->gameObject->template GetComponent<T>() : nullptr;
  }
  const std::vector<NetworkObject*>& SpawnedObjects() const;  // in no order

  // ---- to all clients that see an object; written once for all of them
  template <class Payload = EmptyMessage>
  void SendToObservers(const NetworkObject& object, const MessageType& type, const Payload& payload = {}) {
    SendMessageToObservers(object, type, [&](ByteWriter& writer) { WritePayload(writer, payload); });
  }

  // The same for state that is sent again and again, such as an object's position: unreliably, and in few bytes while
  // it stays the same (RepeatedMessages.h). It arrives as a message that begins with the object's id and ends with the
  // server's time, both packed; the server's own client doesn't hear it.
  template <class Payload>
  void RepeatToObservers(NetworkObject& object, const MessageType& type, const Payload& payload) {
    RepeatMessageToObservers(object, type, [&](ByteWriter& writer) { WritePayload(writer, payload); });
  }

  // Milliseconds on the server's clock: on clients as good as the line allows, and never going back.
  int64_t ServerTimestamp() const;

 protected:
  virtual int32_t PacketVersion() const { return 1; }  // the protocol version: a client with another one is refused

  // ---- the handshake
  // Server: whether a joining player has only lost the connection, or comes from another server of this game. Such a
  // player gets in also when all slots are taken.
  virtual bool IsInGame(ConnectionId /*newcomer*/) const { return false; }
  virtual void SerializeEnterGameData(ByteWriter& /*writer*/) {}
  virtual Task<AckCode> DeserializeEnterGameData(ConnectionId connection, OwnedReader reader);  // server: let it in?
  virtual void HandleEnterGameResponse(const ResponseHandlerData& data, AckCode code,
                                       const EnterGameResponse& response);
  virtual void SerializeClientReadyData(ByteWriter& /*writer*/) {}
  // Server: makes the player's objects. True: it is ready. False: it becomes so when isReady is set.
  virtual Task<bool> DeserializeClientReadyData(ConnectionId connection, OwnedReader reader);

  void SendAllChanges();  // server: now, also those that may wait: these objects are about to be removed

  // ---- scenes
  bool IsInServerScene() const;  // server: false when its scene couldn't be loaded
  virtual void HandleServerSceneChange(const std::string& sceneName);  // client: loads it; do first what must be saved
  virtual void OnServerOnlineSceneLoaded() {}
  virtual void OnClientOnlineSceneLoaded() {}
  virtual void OnUnknownScene() { StopClient(); }  // client: the server's can't be loaded here
  virtual void OnUnknownObject() {}  // client: the server has shown one that this program doesn't know how to make

 private:
  friend class NetworkBehaviour;
  friend class NetworkObject;
  friend class SyncFieldBase;
  friend class SyncListBase;
  friend class ReplicatedObjects;

  // ---- steps of NetworkManager
  void Prepared() override;
  void ServerStarted() override;
  void ServerStops() override;
  void ClientStopped() override;
  void Leave();  // at the end of the frame

  // ---- joining (WorldNetworkManager.cpp)
  static constexpr SlotTimeout WHILE_LOADING{120, "UI_LABEL_LOADED_FOR_LONG"};  // longer than any machine takes
  struct EnterGameRequest {
    int32_t packetVersion = 0;
    auto WireFields() { return std::tie(packetVersion); }
  };
  Task<> HandleEnterGameRequest(RequestHandlerData data, EnterGameRequest request,
                                RequestResult<EnterGameResponse> result);
  void HandleClientMayEnter(ConnectionId);
  void HandleReady(const MessageHandlerData& data);
  Task<> MakeReady(ConnectionId connection, OwnedReader data);
  void HandlePeerLeft(ConnectionId connection, const DisconnectInfo& info);
  void HandleClockAtServer(const MessageHandlerData& data);
  void HandleClockAtClient(const MessageHandlerData& data);
  void SendClock();
  void SendMessageToObservers(const NetworkObject& object, const MessageType& type, const PayloadWriter& write);
  void RepeatMessageToObservers(NetworkObject& object, const MessageType& type, const PayloadWriter& write);

  // ---- scenes (WorldNetworkManager_Scenes.cpp)
  Task<bool> LoadScene(std::string name, bool online);
  Task<> LoadAtServer(std::string name);
  Task<> LoadAtClient(std::string name);
  Task<> LoadOffline(std::string name);
  void LeaveOnline();
  void ClientSceneReady();
  void HandleSceneChange(const MessageHandlerData& data);
  void HandleObjectsMade(Scene& scene);

  std::unique_ptr<ReplicatedObjects> objects_;
  std::vector<std::unique_ptr<NetworkPlayer>> players_;
  std::unordered_map<ConnectionId, NetworkPlayer*> playersById_;
  std::vector<ConnectionId> entering_;
  Ref<BaseInterestManager> interest_;
  float interestCountDown_ = 0, clockCountDown_ = 0;
  ServerClock clock_;
  ConnectionId clientConnection_ = NO_CONNECTION;

  Task<> sceneTask_;
  std::string serverScene_;
  uint32_t sceneNumber_ = 0, clientSceneNumber_ = 0;
  bool serverSceneLoaded_ = false;
  bool hostClientWaits_ = false;  // for the server's scene, which is its own too
  bool loadsOnline_ = false;
};

}  // namespace engine
