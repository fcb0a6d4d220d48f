#include "online/map/MapNetworkManager.h"

#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "engine/base/Signatures.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"
#include "gamedata/MapInfo.h"
#include "net/GameNetworkingConsts.h"
#include "net/manager/ManagerParts.h"
#include "net/messages/GameMessages.h"
#include "net/server/DefaultServerBuildingHandlers.h"
#include "net/server/DefaultServerCharacterHandlers.h"
#include "net/server/DefaultServerGroupHandlers.h"
#include "net/server/DefaultServerMessages.h"
#include "net/server/ServerStorages.h"
#include "online/map/MMOServerBankMessageHandlers.h"
#include "online/map/MMOServerCashShopMessageHandlers.h"
#include "online/map/MMOServerFriendMessageHandlers.h"
#include "online/map/MMOServerGuildHandlers.h"
#include "online/map/MMOServerGuildMessageHandlers.h"
#include "online/map/MMOServerMailHandlers.h"
#include "online/map/MMOServerMailMessageHandlers.h"
#include "online/map/MMOServerPartyMessageHandlers.h"
#include "online/map/MMOServerStorageHandlers.h"
#include "online/map/MMOServerStorageMessageHandlers.h"
#include "online/map/MMOServerUserHandlers.h"
#include "online/map/MapPersistence.h"
#include "server/DefaultServerCharacterMessageHandlers.h"
#include "server/DefaultServerInventoryMessageHandlers.h"
#include "world/buildings/BuildingEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using engine::Task;

static const engine::Register<MapNetworkManager> registered;

void MapNetworkManager::Describe(ClassBuilder<MapNetworkManager>& manager) {
  using Self = MapNetworkManager;
  manager.Fields<&Self::writeAddonLog, &Self::clusterServerAddress, &Self::clusterServerPort, &Self::machineAddress,
                 &Self::autoSaveDuration, &Self::mapSpawnMillisecondsTimeout,
                 &Self::playerCharacterDespawnMillisecondsDelay, &Self::secondsUntilAway, &Self::database>();
}
// A client enters once it has the map server's challenge, not as soon as it is connected.
MapNetworkManager::MapNetworkManager() { entersGameOnConnect = false; }
MapNetworkManager::~MapNetworkManager() = default;

// Hooks into an extension point as an add-on would, and logs a line.
static engine::Hook<MapNetworkManager> Noted(std::string_view point) {
  return {point, [point](MapNetworkManager& manager) {
            if (manager.writeAddonLog)
              engine::LogInfo("MapNetworkManager", engine::Str('[', manager.Name(), "] ", point));
          }};
}
static const engine::Hook<MapNetworkManager> noted[] = {
    Noted("RegisterClientMessages"), Noted("RegisterServerMessages"), Noted("Init"), Noted("OnClientOnlineSceneLoaded"),
    Noted("OnServerOnlineSceneLoaded")};

// ---------------------------------------------------------------- its components

void MapNetworkManager::AddHandlers(GameObject& object) {
  AddMissing<MMOServerMailHandlers, MMOServerUserHandlers, DefaultServerBuildingHandlers,
             DefaultServerCharacterHandlers, DefaultServerGameMessageHandlers, MMOServerStorageHandlers,
             DefaultServerPartyHandlers, MMOServerGuildHandlers, DefaultServerChatHandlers>(object);
  AddMissing<MMOServerCashShopMessageHandlers, MMOServerMailMessageHandlers, MMOServerStorageMessageHandlers,
             DefaultServerCharacterMessageHandlers, DefaultServerInventoryMessageHandlers,
             MMOServerPartyMessageHandlers, MMOServerGuildMessageHandlers, MMOServerFriendMessageHandlers,
             MMOServerBankMessageHandlers>(object);
  AddClientHandlers(object);
}

void MapNetworkManager::Awake() {
  AddHandlers(*gameObject);
  persistence_ = &gameObject->GetOrAddComponent<MapPersistence>();
  persistence_->onTaken.Add(this, &MapNetworkManager::RemoveTaken);
  persistence_->onMapTaken.Add(this, [] {
    engine::LogError("MapNetworkManager", "another server plays this map now: this one ends");
    engine::App::Current().Quit(1);
  });
  BaseGameNetworkManager::Awake();
}

void MapNetworkManager::RegisterMessages() {
  BaseGameNetworkManager::RegisterMessages();
  client.OnMessage(GameNetworkingConsts::PROVE_CHARACTER, this, &MapNetworkManager::HandleChallengeAtClient);
  cluster.OnMessage(MMOMessageTypes::AppServerAddress, this, &MapNetworkManager::HandleAppServerAddress);
  cluster.OnMessage(MMOMessageTypes::Chat, this, &MapNetworkManager::HandleChat);
  cluster.OnMessage(MMOMessageTypes::UpdateMapUser, this, &MapNetworkManager::HandleUpdateMapUser);
  cluster.OnMessage(MMOMessageTypes::UpdateRights, this, &MapNetworkManager::HandleUpdateRights);
  cluster.OnRequest(MMORequestTypes::RequestSpawnMap, this, &MapNetworkManager::HandleExpectCharacters);
  cluster.onRegistered.Add(this, &MapNetworkManager::HandleRegistered);
  cluster.onDisconnected.Add(this, [this](ConnectionId, const engine::DisconnectInfo&) { others_.Clear(); });
  auto& chat = *gameObject->GetComponent<DefaultServerChatHandlers>();
  chat.onSaid.Add(this, [this](const ChatMessage& message) { cluster.Tell(MMOMessageTypes::Chat, message); });
  chat.visitNamesElsewhere = [this](const auto& look) {
    for (const auto& [id, other] : others_) look(other.character.characterName);
  };
}

// ---------------------------------------------------------------- registration at the central server

std::string MapNetworkManager::AppExtra() const {
  if (IsInstanceMap()) return MapInstanceId;
  return CurrentMapInfo() ? CurrentMapInfo()->Id() : std::string();
}
CentralServerPeerType MapNetworkManager::PeerType() const {
  return IsInstanceMap() ? CentralServerPeerType::InstanceMapServer : CentralServerPeerType::MapServer;
}

// ---------------------------------------------------------------- start and stop

void MapNetworkManager::OnStartServer() {
  BaseGameNetworkManager::OnStartServer();
  challenges_ = engine::NewSecret();
  persistence_->database = database;
  persistence_->autoSaveDuration = autoSaveDuration;
}
void MapNetworkManager::OnStopServer() {
  cluster.OnAppStop();
  BaseGameNetworkManager::OnStopServer();
}
void MapNetworkManager::OnDestroy() {
  cluster.OnAppStop();
  BaseGameNetworkManager::OnDestroy();
}
Task<bool> MapNetworkManager::SaveAll() {
  if (!isReadyToInstantiatePlayers && !persistence_->HasMap()) co_return true;  // it still waits for the database
  const bool isSaved = co_await persistence_->SaveAll();
  if (!isSaved) engine::LogError("MapNetworkManager", "the database is away: not all is saved");
  co_return isSaved;
}
void MapNetworkManager::Clean() {
  BaseGameNetworkManager::Clean();
  joiners.Clear();
  entered_.Clear();
  sentHere_.Clear();
  residents_.Clear();
  others_.Clear();
  travellers_.Clear();
  terminatingTime = 0;
}

// Loads the map's buildings from the database before anything else is placed there, and waits for them: otherwise
// players could build in their place. An instance begins without any, and leaves none.
Task<> MapNetworkManager::PreSpawnEntities() {
  persistence_->Begin(IsInstanceMap() ? std::string() : AppExtra());
  if (IsInstanceMap()) co_return;
  std::vector<BuildingSaveData> buildings;
  std::vector<SavedStorage> storages;
  constexpr int PAUSE_MS = 500, TRIES_TO_TELL = 20;  // its earlier server may not have stopped yet
  for (int tries = 1; !co_await persistence_->TakeMap(buildings, storages); ++tries) {
    if (tries == TRIES_TO_TELL)
      engine::LogWarning("MapNetworkManager",
                         "waits for this map: another server plays it, or the database service is away");
    co_await engine::Delay(PAUSE_MS, engine::Clock::Unscaled);
  }
  for (const BuildingSaveData& building : buildings) CreateBuildingEntity(building, true);
  for (const SavedStorage& storage : storages) {
    CharacterItemList items;
    for (const CharacterItemPtr& item : storage.Items) items.Add(item);
    serverHandlers.serverStorageHandlers->SetStorageItems({StorageType::Building, storage.BuildingId}, items);
  }
}
IBuildingSaveData* MapNetworkManager::CreateBuildingEntity(const IBuildingSaveData& saved, bool initialize) {
  IBuildingSaveData* made = BaseGameNetworkManager::CreateBuildingEntity(saved, initialize);
  if (auto* building = dynamic_cast<BuildingEntity*>(made)) persistence_->Add(*building);
  return made;
}
// Registers at the central server. Only from now on players are sent here.
Task<> MapNetworkManager::PostSpawnEntities() {
  co_await BaseGameNetworkManager::PostSpawnEntities();
  cluster.OnAppStart();
}

// The map-spawn server starts it again, with growing delays. Meanwhile players read in the lobby, and at portals, that
// the map isn't ready.
void MapNetworkManager::HandleMapFailed() {
  engine::LogError("MapNetworkManager", "no player can enter this map until that is corrected: its server ends");
  engine::App::Current().Quit(1);
}

void MapNetworkManager::FixedUpdate() {
  BaseGameNetworkManager::FixedUpdate();
  if (!IsServer()) return;
  const double now = engine::App::Current().time.unscaledTime;
  std::vector<Ref<Player>> leaving;
  for (const auto& [id, resident] : residents_)
    if (resident.state == State::Alone && now >= resident.aloneUntil) leaving.push_back(resident.character);
  for (const Ref<Player>& character : leaving) SaveAndRemove(character).Forget();
  // Also while slots are free: a player who never gets ready would keep an instance from ending.
  for (const engine::NetworkPlayer* player : Players())
    if (!player->isReady) DisconnectIfTimedOut(player->connection);
  if (IsInstanceMap() && isReadyToInstantiatePlayers) EndWhenEmpty(now);
}

// Ends an empty instance in two steps: first the central server sends no players here any more, then this server waits
// for players who are on their way.
void MapNetworkManager::EndWhenEmpty(double now) {
  constexpr double ON_THEIR_WAY = 5;  // seconds
  if (!entered_.Empty() || !residents_.Empty()) {
    if (!cluster.IsRunning()) cluster.OnAppStart();
    terminatingTime = 0;
    return;
  }
  if (terminatingTime == 0) terminatingTime = now;
  const double seconds = now - terminatingTime - double{TERMINATE_INSTANCE_DELAY};
  if (seconds >= 0 && cluster.IsRunning()) cluster.OnAppStop();
  if (seconds >= ON_THEIR_WAY) engine::App::Current().Quit();
}

}  // namespace Kalvora::MMO
