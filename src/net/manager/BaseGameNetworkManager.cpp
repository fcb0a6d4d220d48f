#include "net/manager/BaseGameNetworkManager.h"

#include "character/BaseGameplayRule.h"
#include "core/DayNightTime.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"
#include "entities/DamageableHitBox.h"
#include "entities/DefaultLagCompensationManager.h"
#include "gamedata/MapInfo.h"
#include "inventory/BuildingSaveData.h"
#include "net/client/ClientGenericActions.h"
#include "net/client/ClientHandlers.h"
#include "net/grid/GridManager.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerNotices.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/buildings/BuildingEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using engine::ConnectionId;

static const engine::Register<BaseGameNetworkManager> registered;

// The components find each other by GameInstance; these three are used on every path.
struct LiveNetwork {
  Ref<BaseGameNetworkManager> manager;
  Ref<ILagCompensationManager> lagCompensationManager;
  BaseMapInfo* map = nullptr;
};
static LiveNetwork& Live() { return engine::App::Current().Shared<LiveNetwork>(); }
BaseGameNetworkManager* BaseGameNetworkManager::Singleton() { return Live().manager; }
BaseMapInfo* BaseGameNetworkManager::CurrentMapInfo() { return Live().map; }
void BaseGameNetworkManager::SetCurrentMapInfo(BaseMapInfo* map) { Live().map = map; }
ILagCompensationManager* BaseGameNetworkManager::LagCompensationManager() { return Live().lagCompensationManager; }

BaseGameNetworkManager::BaseGameNetworkManager() = default;
BaseGameNetworkManager::~BaseGameNetworkManager() = default;

void BaseGameNetworkManager::Describe(ClassBuilder<BaseGameNetworkManager>& manager) {
  manager.Fields<&BaseGameNetworkManager::onSpawnEntitiesStart, &BaseGameNetworkManager::onSpawnEntitiesProgress,
                 &BaseGameNetworkManager::onSpawnEntitiesFinish>();
}

// ---------------------------------------------------------------- its parts

// A player's program has one for games without servers and one for the online game: whichever has woken or
// started last counts.
void BaseGameNetworkManager::Play() {
  Live().manager = this;
  Live().lagCompensationManager = gameObject->GetComponent<ILagCompensationManager>();
}

void BaseGameNetworkManager::Awake() {
  if (!gameObject->GetComponent<ILagCompensationManager>()) gameObject->AddComponent<DefaultLagCompensationManager>();
  Play();

  const auto find = [&]<class T>(Ref<T>& slot) { slot = gameObject->GetComponent<T>(); };
  ServerHandlers& at = serverHandlers;
  find(at.serverMailHandlers), find(at.serverUserHandlers), find(at.serverBuildingHandlers);
  find(at.serverGameMessageHandlers), find(at.serverCharacterHandlers), find(at.serverStorageHandlers);
  find(at.serverPartyHandlers), find(at.serverGuildHandlers), find(at.serverChatHandlers);
  ClientHandlers& of = clientHandlers;
  find(of.clientCashShopHandlers), find(of.clientMailHandlers), find(of.clientStorageHandlers);
  find(of.clientCharacterHandlers), find(of.clientInventoryHandlers), find(of.clientPartyHandlers);
  find(of.clientGuildHandlers), find(of.clientFriendHandlers), find(of.clientBankHandlers);
  find(of.clientOnlineCharacterHandlers), find(of.clientChatHandlers);
}

// ---------------------------------------------------------------- starting and stopping

void BaseGameNetworkManager::OnStartServer() {
  Play();
  using InterestGrid::GridManager;
  if (auto* grid = gameObject->GetComponent<GridManager>())
    grid->axisMode = IsFlatWorld() ? GridManager::EAxisMode::XY : GridManager::EAxisMode::XZ;
  engine::RunHooks(*this, "OnStartServer");
  WorldNetworkManager::OnStartServer();
  static_cast<ServerHandlers&>(GameInstance::Slots()) = serverHandlers;
  if (BaseDayNightTimeUpdater* clock = GameInstance::Singleton()->dayNightTimeUpdater) clock->InitTimeOfDay(this);
}
void BaseGameNetworkManager::OnStartClient(engine::NetworkLink& started) {
  Play();
  engine::RunHooks(*this, "OnStartClient", started);
  WorldNetworkManager::OnStartClient(started);
  toldOfUnknown_ = false;
  static_cast<ClientHandlers&>(GameInstance::Slots()) = clientHandlers;
}

void BaseGameNetworkManager::OnStopServer() {
  ResetReadiness();
  Clean();
  // Resets the rates changed by game masters: they would still hold when the host plays on alone.
  if (const GameInstance* game = GameInstance::Singleton(); game && game->gameplayRule)
    game->gameplayRule->goldRate = game->gameplayRule->expRate = 1;
  WorldNetworkManager::OnStopServer();
}
void BaseGameNetworkManager::OnStopClient() {
  if (!IsServer()) Clean();  // a host's world ends with its server
  // What one belonged to on that server means nothing on the next.
  GameInstance::JoinedParty() = nullptr;
  GameInstance::JoinedGuild() = nullptr;
  WorldNetworkManager::OnStopClient();
  ClientGenericActions::ClientStopped();
}

void BaseGameNetworkManager::OnClientConnected() {
  WorldNetworkManager::OnClientConnected();
  ClientGenericActions::ClientConnected();
}
void BaseGameNetworkManager::OnClientDisconnected(const engine::DisconnectInfo& info) {
  WorldNetworkManager::OnClientDisconnected(info);
  ClientGenericActions::ClientDisconnected(info);
  UISceneGlobal::ShowDisconnectDialog(info);
}
void BaseGameNetworkManager::HandleEnterGameResponse(const engine::ResponseHandlerData& data, engine::AckCode code,
                                                     const engine::EnterGameResponse& response) {
  WorldNetworkManager::HandleEnterGameResponse(data, code, response);
  if (code != engine::AckCode::Success)
    UISceneGlobal::ShowDisconnectDialog(engine::DisconnectReason::ConnectionRejected);
}

void BaseGameNetworkManager::OnPeerConnected(ConnectionId connection) {
  engine::RunHooks(*this, "OnPeerConnected", connection);
  WorldNetworkManager::OnPeerConnected(connection);
  SendMapInfo(connection);
  SendTimeOfDay(connection);
}

void BaseGameNetworkManager::Clean() {
  engine::RunHooks(*this, "Clean");
  if (IServerUserHandlers* users = serverHandlers.serverUserHandlers) users->ClearUsersAndPlayerCharacters();
  if (IServerBuildingHandlers* buildings = serverHandlers.serverBuildingHandlers) buildings->ClearBuildings();
  if (IServerCharacterHandlers* characters = serverHandlers.serverCharacterHandlers)
    characters->ClearOnlineCharacters();
  if (IServerStorageHandlers* storages = serverHandlers.serverStorageHandlers) storages->ClearStorage();
  if (IServerPartyHandlers* parties = serverHandlers.serverPartyHandlers) parties->ClearParty();
  if (IServerGuildHandlers* guilds = serverHandlers.serverGuildHandlers) guilds->ClearGuild();
  if (IClientCharacterHandlers* characters = clientHandlers.clientCharacterHandlers)
    characters->ClearSubscribedPlayerCharacters();
  if (IClientOnlineCharacterHandlers* online = clientHandlers.clientOnlineCharacterHandlers)
    online->ClearOnlineCharacters();
  Live().map = nullptr;
}

// ---------------------------------------------------------------- the map

void BaseGameNetworkManager::SetMapInfo(const std::string& mapId) { SetMapInfo(GameInstance::MapInfos().Get(mapId)); }
void BaseGameNetworkManager::SetMapInfo(BaseMapInfo* map) {
  if (!map) return;
  Live().map = map;
  SendMapInfo();
}

// ---------------------------------------------------------------- players and buildings, on the server

void BaseGameNetworkManager::RegisterPlayerCharacter(ConnectionId connection, BasePlayerCharacterEntity& character) {
  IServerUserHandlers* users = serverHandlers.serverUserHandlers;
  if (users && users->AddPlayerCharacter(connection, character)) onRegisterCharacter.Raise(connection, character);
}
void BaseGameNetworkManager::UnregisterPlayerCharacter(ConnectionId connection) {
  if (IServerStorageHandlers* storages = serverHandlers.serverStorageHandlers) storages->CloseStorage(connection);
  IServerUserHandlers* users = serverHandlers.serverUserHandlers;
  if (users && users->RemovePlayerCharacter(connection)) onUnregisterCharacter.Raise(connection);
}
void BaseGameNetworkManager::RegisterUserId(ConnectionId connection, const std::string& userId) {
  IServerUserHandlers* users = serverHandlers.serverUserHandlers;
  if (users && users->AddUserId(connection, userId)) onRegisterUser.Raise(connection, userId);
}
void BaseGameNetworkManager::UnregisterUserId(ConnectionId connection) {
  IServerUserHandlers* users = serverHandlers.serverUserHandlers;
  if (users && users->RemoveUserId(connection)) onUnregisterUser.Raise(connection);
}

BasePlayerCharacterEntity* BaseGameNetworkManager::FindPlayerCharacter(ConnectionId connection) const {
  const engine::NetworkPlayer* player = FindPlayer(connection);
  if (!player) return nullptr;
  for (const engine::NetworkObject* object : player->ownedObjects)
    if (auto* character = object->gameObject->GetComponent<BasePlayerCharacterEntity>()) return character;
  return nullptr;
}

IBuildingSaveData* BaseGameNetworkManager::CreateBuildingEntity(const IBuildingSaveData& saved, bool /*initialize*/) {
  const Ref<BuildingEntity> prefab = GameInstance::BuildingEntities().Get(saved.EntityId());
  engine::NetworkObject* made =
      prefab ? Instantiate(prefab->gameObject->TemplateHash(), saved.Position(), saved.Rotation()) : nullptr;
  if (!made) return nullptr;
  auto& building = *made->gameObject->GetComponent<BuildingEntity>();
  BuildingSaveDataExtension::CloneTo(saved, building);
  // It was saved when its kind still stood for good.
  if (building.CurrentHp() >= 1 && building.RemainsLifeTime() <= 0) building.SetRemainsLifeTime(building.lifeTime);
  if (building.CurrentHp() < 1) building.SetCurrentHp(std::min(building.MaxHp(), 1));  // it was just being destroyed
  if (!Spawn(*made)) return nullptr;
  if (IServerBuildingHandlers* buildings = serverHandlers.serverBuildingHandlers)
    buildings->AddBuilding(building.Id(), building);
  building.CallAllOnBuildingConstruct();
  return &building;
}
void BaseGameNetworkManager::DestroyBuildingEntity(const std::string& id) {
  if (IServerBuildingHandlers* buildings = serverHandlers.serverBuildingHandlers) buildings->RemoveBuilding(id);
}

// ---------------------------------------------------------------- where a character is

static bool KeepsPosition(const BaseMapInfo* map) {
  return map && map->SaveCurrentMapPosition() &&
         GameInstance::Singleton()->currentPositionSaveMode != CurrentPositionSaveMode::UseRespawnPosition;
}
const std::string& BaseGameNetworkManager::GetCurrentMapId(const BasePlayerCharacterEntity& character) const {
  return KeepsPosition(CurrentMapInfo()) ? CurrentMapInfo()->Id() : character.RespawnMapName();
}
// On the ground, not in the saddle: there the character would come back with its head in the next storey's floor.
Vector3 BaseGameNetworkManager::GetCurrentPosition(const BasePlayerCharacterEntity& character) const {
  return KeepsPosition(CurrentMapInfo()) ? character.MovementTransform().Position() : character.RespawnPosition();
}
void BaseGameNetworkManager::SetCurrentPosition(BasePlayerCharacterEntity& character, const Vector3& position) {
  character.Teleport(position, Quaternion::LookRotation(-character.MovementTransform().Forward()));
}

bool BaseGameNetworkManager::CanWarpCharacter(const BasePlayerCharacterEntity* character) const {
  return character && IsServer() && !character->IsWarping();
}
void BaseGameNetworkManager::WarpCharacter(WarpPortalType type, BasePlayerCharacterEntity& character,
                                           const std::string& mapName, const Vector3& position, bool overrideRotation,
                                           const Vector3& rotation) {
  if (type == WarpPortalType::Default) WarpCharacter(character, mapName, position, overrideRotation, rotation);
  if (type == WarpPortalType::EnterInstance)
    WarpCharacterToInstance(character, mapName, position, overrideRotation, rotation);
}

bool BaseGameNetworkManager::IsCurrentMap(const std::string& mapName) const {
  return mapName.empty() || (CurrentMapInfo() && CurrentMapInfo()->Id() == mapName && !IsInstanceMap());
}
void BaseGameNetworkManager::TeleportCharacter(BasePlayerCharacterEntity& character, const Vector3& position,
                                               bool overrideRotation, const Vector3& rotation) const {
  if (overrideRotation) character.SetCurrentRotation(rotation);
  character.Teleport(FreePlace(*character.gameObject, position), Quaternion::Euler(character.CurrentRotation()));
}

}  // namespace Kalvora
