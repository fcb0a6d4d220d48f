// The game's network manager: one in each program, in single player too. It loads the map and spawns its objects, knows
// each player's character, and dispatches every message. Its services are components beside it (net/server/,
// net/client/, server/), which other code reaches through GameInstance.
//
// Subclasses decide how characters join, where they are saved and how warps work: DadEzuNetworkManager.h,
// MapNetworkManager.h.
#pragma once

#include <optional>

#include "core/GameSlots.h"
#include "core/Placements.h"
#include "engine/net/WorldNetworkManager.h"

namespace Kalvora {

class IBuildingSaveData;
class ILagCompensationManager;
struct AimPosition;
struct ChatMessage;
struct UpdateMapInfoMessage;
struct UpdateTimeOfDayMessage;

class BaseGameNetworkManager : public Described<BaseGameNetworkManager, engine::WorldNetworkManager> {
 public:
  static constexpr int32_t PACKET_VERSION = 31;  // raise it when older and newer programs can't play together
  static constexpr std::string_view CHAT_SYSTEM_ANNOUNCER_SENDER = "SYSTEM_ANNOUNCER";
  static constexpr float UPDATE_ONLINE_CHARACTER_DURATION = 1;  // seconds, as all of these
  static constexpr float UPDATE_TIME_OF_DAY_DURATION = 5;
  static constexpr std::string_view INSTANTIATES_OBJECTS_DELAY_STATE_KEY = "INSTANTIATES_OBJECTS_DELAY";
  static constexpr float INSTANTIATES_OBJECTS_DELAY = 0.5f;  // after the scene has loaded

  BaseGameNetworkManager();
  ~BaseGameNetworkManager() override;
  static void Describe(ClassBuilder<BaseGameNetworkManager>& manager);

  static BaseGameNetworkManager* Singleton();       // the one that is played with
  static BaseMapInfo* CurrentMapInfo();             // of the map that is played; none before, and where it has no data
  static void SetCurrentMapInfo(BaseMapInfo* map);  // without announcing it; see SetMapInfo
  static ILagCompensationManager* LagCompensationManager();

  // ---- its components: found when it wakes, published when its side starts
  ServerHandlers serverHandlers;
  ClientHandlers clientHandlers;

  virtual bool IsLanGame() const { return false; }
  virtual bool IsInstanceMap() const { return false; }

  // ---- the map
  void SetMapInfo(const std::string& mapId);  // an unknown one changes nothing
  void SetMapInfo(BaseMapInfo* map);
  // Scene, whether it is an online one, progress 0..1.
  Event<std::string, bool, float> onSpawnEntitiesStart, onSpawnEntitiesProgress, onSpawnEntitiesFinish;
  bool IsReadyToInstantiatePlayers() const { return isReadyToInstantiatePlayers; }
  OrderedMap<std::string, bool> readyToInstantiateObjectsStates;  // add-ons may hold the map back with a false one
  void ServerSceneChange(const std::string& sceneName) override;

  // ---- players, on the server
  Event<engine::ConnectionId, BasePlayerCharacterEntity&> onRegisterCharacter;
  Event<engine::ConnectionId> onUnregisterCharacter;
  Event<engine::ConnectionId, const std::string&> onRegisterUser;
  Event<engine::ConnectionId> onUnregisterUser;
  virtual void RegisterPlayerCharacter(engine::ConnectionId connection, BasePlayerCharacterEntity& character);
  virtual void UnregisterPlayerCharacter(engine::ConnectionId connection);
  virtual void RegisterUserId(engine::ConnectionId connection, const std::string& userId);
  virtual void UnregisterUserId(engine::ConnectionId connection);
  BasePlayerCharacterEntity* FindPlayerCharacter(engine::ConnectionId connection) const;  // of that player
  virtual void KickOut(const BasePlayerCharacterEntity& character);                       // for a game master

  // ---- buildings, on the server. None for a kind that the game hasn't.
  virtual IBuildingSaveData* CreateBuildingEntity(const IBuildingSaveData& saved, bool initialize);
  virtual void DestroyBuildingEntity(const std::string& id);

  // ---- a character's position, and warps
  virtual const std::string& GetCurrentMapId(const BasePlayerCharacterEntity& character) const;
  virtual Vector3 GetCurrentPosition(const BasePlayerCharacterEntity& character) const;
  virtual void SetCurrentPosition(BasePlayerCharacterEntity& character, const Vector3& position);
  virtual bool CanWarpCharacter(const BasePlayerCharacterEntity* character) const;
  virtual bool CanWarpCharacter(const BasePlayerCharacterEntity* character, const std::string& /*mapName*/) const {
    return CanWarpCharacter(character);
  }
  // To a map that all players share, or to an instance of its own. No map name: the one it is on. Rotations are Euler
  // angles.
  virtual void WarpCharacter(WarpPortalType type, BasePlayerCharacterEntity& character, const std::string& mapName,
                             const Vector3& position, bool overrideRotation, const Vector3& rotation);
  virtual void WarpCharacter(BasePlayerCharacterEntity& /*character*/, const std::string& /*mapName*/,
                             const Vector3& /*position*/, bool /*overrideRotation*/, const Vector3& /*rotation*/) {}
  virtual void WarpCharacterToInstance(BasePlayerCharacterEntity& /*character*/, const std::string& /*mapName*/,
                                       const Vector3& /*position*/, bool /*overrideRotation*/,
                                       const Vector3& /*rotation*/) {}

  // ---- chat of the server, or in a player's name
  void SendTimeOfDay() const;
  void SendMapInfo() const;
  void ServerSendSystemAnnounce(const std::string& message);
  void ServerSendLocalMessage(BasePlayerCharacterEntity* sender, const std::string& message);

  bool StartServer() override;
  bool StartClient(const std::string& address, int32_t port) override;

  void Awake() override;
  void FixedUpdate() override;

 protected:
  int32_t PacketVersion() const override { return PACKET_VERSION; }
  bool IsCurrentMap(const std::string& mapName) const;  // no name: the one it is on
  void TeleportCharacter(BasePlayerCharacterEntity& character, const Vector3& position, bool overrideRotation,
                         const Vector3& rotation) const;
  virtual void Clean();  // this program's state of players and their world

  // ---- starting and stopping
  void OnStartServer() override;
  void OnStopServer() override;
  void OnStartClient(engine::NetworkLink& client) override;
  void OnStopClient() override;
  void OnPeerConnected(engine::ConnectionId connection) override;
  void OnClientConnected() override;
  void OnClientDisconnected(const engine::DisconnectInfo& info) override;
  void HandleEnterGameResponse(const engine::ResponseHandlerData& data, engine::AckCode code,
                               const engine::EnterGameResponse& response) override;

  // ---- messages: BaseGameNetworkManager_Messages.cpp
  void RegisterMessages() override;
  virtual void HandleWarpAtClient(const engine::MessageHandlerData& data);
  virtual void HandleChatAtClient(const engine::MessageHandlerData& data, const ChatMessage& message);
  virtual void HandleChatAtServer(const engine::MessageHandlerData& data, const ChatMessage& message);

  // ---- filling the map: BaseGameNetworkManager_Spawning.cpp. On the server, each time its scene has loaded.
  void OnServerOnlineSceneLoaded() override;
  void OnClientOnlineSceneLoaded() override;
  void OnUnknownScene() override;
  void OnUnknownObject() override;
  void HandleServerSceneChange(const std::string& sceneName) override;
  virtual void OnLeavingScene() {}  // at a client that follows its server: saves what must be saved before
  virtual engine::Task<> PreSpawnEntities();
  virtual engine::Task<> PostSpawnEntities();
  virtual void HandleMapFailed();  // the scene or the saved world can't be loaded: the server has to end
  void RegisterEntities();         // what the loaded scene brings, and the pools
  bool IsReadyToInstantiateObjects();
  bool isReadyToInstantiatePlayers = false;

  // ---- players join: BaseGameNetworkManager_Players.cpp
  // A player whose character is known, and waits for the map to be ready.
  struct Joiner {
    std::shared_ptr<PlayerCharacterData> character;
    std::vector<CharacterBuffPtr> summonBuffs;
    uint8_t userLevel = 0;
    std::optional<CharacterItemList> storageItems;  // where players bring along what they have stored
  };
  OrderedMap<engine::ConnectionId, Joiner> joiners;
  struct Entrance {
    Vector3 position, rotation;  // degrees
  };
  std::optional<Entrance> entrance;  // for characters from another map; not set: where the map begins
  // The player has left before the character was spawned, or the game lacks such characters.
  virtual void HandleNotSpawned(engine::ConnectionId /*connection*/, const Joiner& /*joiner*/) {}
  bool IsPlaying(const std::string& characterId) const;
  Vector3 FreePlace(const GameObject& body, const Vector3& place) const;
  void FindGroups(BasePlayerCharacterEntity& character) const;
  void SendGroups(const BasePlayerCharacterEntity& character) const;

  // ---- every second: BaseGameNetworkManager_Periodic.cpp
  virtual void UpdateOnlineCharacters();
  virtual void UpdateOnlineCharacter(BasePlayerCharacterEntity& character);

 private:
  void Play();
  void Say(ChatMessage message, BasePlayerCharacterEntity* sender);
  void SendTimeOfDay(engine::ConnectionId connection) const;
  void SendMapInfo(engine::ConnectionId connection) const;
  void HandleUpdateTimeOfDayAtClient(const engine::MessageHandlerData& data, const UpdateTimeOfDayMessage& message);
  void HandleUpdateMapInfoAtClient(const engine::MessageHandlerData& data, const UpdateMapInfoMessage& message);
  void HandleMovementAtServer(const engine::MessageHandlerData& data);
  void HandleMovementAtClient(const engine::MessageHandlerData& data);
  void HandleSetAimPositionAtServer(const engine::MessageHandlerData& data, const AimPosition& aimPosition);

  void SpawnWaitingPlayers();
  bool SpawnPlayerCharacter(engine::ConnectionId connection, const Joiner& joiner);
  void SummonAgain(BasePlayerCharacterEntity& character, std::vector<CharacterBuffPtr> summonBuffs) const;

  engine::Task<> SpawnEntities();
  void ResetReadiness();
  engine::Task<> spawning_;  // of the scene that stands now

  bool isReadyToInstantiateObjects_ = false;
  double serverSceneLoadedTime_ = 0;  // on the unscaled clock
  bool toldOfUnknown_ = false;        // since this client started: its player has been told
  float updateOnlineCharactersCountDown_ = 0, updateTimeOfDayCountDown_ = 0;
};

}  // namespace Kalvora
