// The online game's network manager. On a map server it runs one map, or one instance of a map, for the players that
// the central server sends there; in a client it is the connection to that server.
//
//   MapNetworkManager_Entering.cpp   players come, and find their characters where they left them. When a connection is
//                                    lost, the character stands there for a while, and its player may come back to it
//   MapNetworkManager_Warping.cpp    a character that goes to another map server is saved and left free; then its
//                                    player's program is sent on
//   MapNetworkManager_Others.cpp     players on other maps: what they say and who they are, through the central server
//
// MapPersistence saves them; the MMOServer... components serve the requests. Messages to other map servers go through
// `cluster`: a component registers its handlers for them in RegisterRequests.
#pragma once

#include <map>

#include "net/manager/BaseGameNetworkManager.h"
#include "online/cluster/ClusterClient.h"
#include "online/map/ExpectedCharacters.h"

namespace Kalvora {
struct ProveCharacterMessage;
}

namespace Kalvora::MMO {

class DatabaseNetworkManager;
class MapPersistence;

class MapNetworkManager : public Described<MapNetworkManager, BaseGameNetworkManager>, public IAppServer {
 public:
  static constexpr float TERMINATE_INSTANCE_DELAY = 30;  // seconds until an empty instance ends
  static void Describe(ClassBuilder<MapNetworkManager>& manager);
  MapNetworkManager();
  ~MapNetworkManager() override;

  // ---- set by the designer, or the server's configuration
  bool writeAddonLog = false;  // logs a line at each extension point for add-ons
  std::string clusterServerAddress = "127.0.0.1";
  int32_t clusterServerPort = 6010;
  std::string machineAddress = "127.0.0.1";  // the address for players
  float autoSaveDuration = 2;                // seconds between two saves of a character
  int32_t mapSpawnMillisecondsTimeout = 0;   // how long an instance may take to begin; 0: as long as any request
  int32_t playerCharacterDespawnMillisecondsDelay =
      5000;                        // how long a character stays after its player's connection is lost
  int32_t secondsUntilAway = 900;  // after this time an idle player may lose the slot when all are taken
  Ref<DatabaseNetworkManager> database;

  // The instance that is played here, and where players enter it. None: the map that everybody shares.
  std::string MapInstanceId;
  Vector3 MapInstanceWarpToPosition;
  bool MapInstanceWarpOverrideRotation = false;
  Vector3 MapInstanceWarpToRotation;
  bool IsInstanceMap() const override { return !MapInstanceId.empty(); }

  using BaseGameNetworkManager::PacketVersion;  // the central server sends it to clients
  ClusterClient cluster{*this};                 // to the central server
  MapPersistence& Persistence() const { return *persistence_; }
  bool Has(const std::string& characterId) const { return residents_.Has(characterId); }  // or it still loads
  void RightsHaveChanged(const std::string& userId);  // banned, muted or pardoned: all map servers check them again
  const SocialCharacterData* FindOther(const std::string& characterId) const {  // on another map, or null
    const Other* other = others_.Find(characterId);
    return other ? &other->character : nullptr;
  }

  // ---- IAppServer
  std::string ClusterServerAddress() const override { return clusterServerAddress; }
  int32_t ClusterServerPort() const override { return clusterServerPort; }
  std::string AppAddress() const override { return machineAddress; }
  int32_t AppPort() const override { return IsServer() ? server.Port() : networkPort; }
  std::string AppExtra() const override;
  CentralServerPeerType PeerType() const override;

  IBuildingSaveData* CreateBuildingEntity(const IBuildingSaveData& saved, bool initialize) override;

  // ---- the saved position of a character, and travel to other maps
  const std::string& GetCurrentMapId(const BasePlayerCharacterEntity& character) const override;
  Vector3 GetCurrentPosition(const BasePlayerCharacterEntity& character) const override;
  using BaseGameNetworkManager::WarpCharacter;
  void WarpCharacter(BasePlayerCharacterEntity& character, const std::string& mapName, const Vector3& position,
                     bool overrideRotation, const Vector3& rotation) override;
  // A party's leader takes along the members nearby; the others may follow.
  void WarpCharacterToInstance(BasePlayerCharacterEntity& character, const std::string& mapName,
                               const Vector3& position, bool overrideRotation, const Vector3& rotation) override;

  // At a client: whether it is changing to another map server, and needs no lobby.
  bool IsWarping() const { return isWarping_; }
  engine::Task<bool> SaveAll();  // before this server ends; false when the database is away

  void RegisterPlayerCharacter(engine::ConnectionId connection, BasePlayerCharacterEntity& character) override;

  // Adds a map server's components beside a manager, and the clients' counterparts.
  static void AddHandlers(GameObject& object);
  void Awake() override;
  void FixedUpdate() override;
  void OnDestroy() override;

 protected:
  using Player = BasePlayerCharacterEntity;
  using ConnectionId = engine::ConnectionId;

  void RegisterMessages() override;
  void OnStartServer() override;
  void OnStopServer() override;
  void OnPeerConnected(ConnectionId connection) override;
  void OnPeerDisconnected(ConnectionId connection, const engine::DisconnectInfo& info) override;
  void Clean() override;
  engine::Task<> PreSpawnEntities() override;
  engine::Task<> PostSpawnEntities() override;
  void HandleMapFailed() override;

  void OnStartClient(engine::NetworkLink& started) override;
  void OnClientDisconnected(const engine::DisconnectInfo& info) override;
  void SerializeEnterGameData(ByteWriter& writer) override;
  void SerializeClientReadyData(ByteWriter& writer) override;
  void HandleEnterGameResponse(const engine::ResponseHandlerData& data, engine::AckCode code,
                               const engine::EnterGameResponse& response) override;
  void HandleWarpAtClient(const engine::MessageHandlerData& data) override;

  engine::Task<engine::AckCode> DeserializeEnterGameData(ConnectionId connection, engine::OwnedReader reader) override;
  engine::Task<bool> DeserializeClientReadyData(ConnectionId connection, engine::OwnedReader reader) override;
  void HandleNotSpawned(ConnectionId connection, const Joiner& joiner) override;

  void UpdateOnlineCharacters() override;
  void UpdateOnlineCharacter(Player& character) override;

 private:
  // ---- entering
  // A client's credentials, in wire order.
  struct EntryCredentials {
    std::string userId, proof, characterId;
    auto WireFields() { return std::tie(userId, proof, characterId); }
    bool operator==(const EntryCredentials&) const = default;
  };
  std::string ChallengeFor(ConnectionId connection) const;
  void HandleChallengeAtClient(const engine::MessageHandlerData& data, const ProveCharacterMessage& message);
  void WriteCredentials(ByteWriter& writer) const;
  engine::Task<UITextKeys> EntryError(ConnectionId connection, EntryCredentials credentials);
  bool IsPlaceOf(const PlayerCharacterData& character) const;
  void HandleExpectCharacters(const engine::RequestHandlerData& data, const RequestSpawnMapMessage& asked,
                              const engine::RequestResult<ResponseSpawnMapMessage>& result);
  bool IsInGame(ConnectionId newcomer) const override;
  engine::Task<std::optional<Joiner>> TakeCharacter(EntryCredentials credentials);
  engine::Task<> ReleaseCharacter(std::string characterId);
  void WaitForPlayer(Player& character);
  bool GiveBackTo(ConnectionId connection, const std::string& characterId);
  engine::Task<> SaveAndRemove(Ref<Player> character);
  void RemoveTaken(Player& character);
  void Forget(const std::string& characterId);
  void EndWhenEmpty(double now);

  // ---- warping
  struct Place {
    std::string mapName;
    Vector3 position;
  };
  static std::string InstanceFor(const std::string& mapId, const IPlayerCharacterData& character);
  engine::Task<std::optional<CentralServerPeerInfo>> FindServer(CentralServerPeerType type, std::string extra);
  engine::Task<> GoTo(Ref<Player> player, Place place, std::optional<Vector3> rotation);
  engine::Task<std::optional<CentralServerPeerInfo>> FindInstance(RequestSpawnMapMessage instance, std::string address);
  engine::Task<> GoToInstance(std::vector<Ref<Player>> players, RequestSpawnMapMessage instance);
  engine::Task<> SendOn(Ref<Player> player, CentralServerPeerInfo next, std::optional<Place> place,
                        std::optional<Vector3> rotation);
  static void Freeze(Player& player, bool isFrozen);
  static void StayHere(Player& player, UITextKeys why);

  // ---- players on other maps
  void HandleRegistered();
  void HandleAppServerAddress(const engine::MessageHandlerData&, const CentralServerPeerInfo&) {}  // requested later
  void HandleChat(const engine::MessageHandlerData& data, const ChatMessage& message);
  void HandleUpdateMapUser(const engine::MessageHandlerData& data, const UpdateUserCharacterMessage& message);
  void SendAwaySecondCharacter(const SocialCharacterData& other);
  void HandleUpdateRights(const engine::MessageHandlerData& data, const std::string& userId);
  engine::Task<> LookAtRights(std::string userId);
  static SocialCharacterData Summary(const BasePlayerCharacterEntity& character);
  void UpdateMapUsers(UpdateUserCharacterMessage::UpdateType type);
  void UpdateMapUser(UpdateUserCharacterMessage::UpdateType type, const SocialCharacterData& character);

  std::string challenge_;   // at a client: its map server's challenge
  std::string challenges_;  // at the server: its challenges are derived from it
  Ref<MapPersistence> persistence_;
  OrderedMap<ConnectionId, EntryCredentials> entered_;  // players who have entered
  ExpectedCharacters sentHere_;                         // characters sent by portals to this instance

  // A character of this server's: from requesting its lease to releasing it.
  enum class State {
    Loading,  // not in the world yet
    Playing,
    Alone,    // its player has lost the connection, and may reconnect for a while
    Leaving,  // frozen while it is saved for the last time. If that fails, it stays
  };
  struct Stance {
    Vector3 position;
    Quaternion rotation;
    bool operator==(const Stance&) const = default;
  };
  struct Resident {
    State state = State::Loading;
    std::optional<Place> savedPlace;  // its saved position, when that isn't the present one
    // Set once it stands in the world:
    Ref<Player> character;
    SocialCharacterData told;  // as last sent to the other map servers
    Stance stance;             // a second ago or less
    double aloneUntil = 0;     // on the unscaled clock
  };
  OrderedMap<std::string, Resident> residents_;

  struct Other {
    SocialCharacterData character;  // as players see it: without its account
    std::string userId;
  };
  OrderedMap<std::string, Other> others_;  // on other maps
  ExpectedCharacters travellers_;          // that have just left this map or another one
  double terminatingTime = 0;              // since when an instance has been empty; 0: it isn't
  bool isWarping_ = false;
};

}  // namespace Kalvora::MMO
