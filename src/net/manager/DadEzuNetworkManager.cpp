#include "net/manager/DadEzuNetworkManager.h"

#include <algorithm>

#include "character/CharacterBuff.h"
#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "engine/base/Signatures.h"
#include "engine/data/Json.h"
#include "engine/object/App.h"
#include "entities/movement/EntityMovementFunctions.h"
#include "gamedata/MapInfo.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/GameSaveSystem.h"
#include "inventory/KeptCharacter.h"
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientStorageActions.h"
#include "net/manager/CharacterLimits.h"
#include "net/manager/ManagerParts.h"
#include "net/manager/NetworkSetting.h"
#include "net/messages/GameMessages.h"
#include "net/server/DefaultServerBuildingHandlers.h"
#include "net/server/DefaultServerCharacterHandlers.h"
#include "net/server/DefaultServerGroupHandlers.h"
#include "net/server/DefaultServerMessages.h"
#include "net/server/DefaultServerUserHandlers.h"
#include "net/server/PeopleSaveData.h"
#include "net/server/ServerGameMessageHandlersExtensions.h"
#include "net/social/SocialGroups.h"
#include "server/DadEzuServerBankMessageHandlers.h"
#include "server/DadEzuServerCashShopMessageHandlers.h"
#include "server/DadEzuServerGuildMessageHandlers.h"
#include "server/DadEzuServerPartyMessageHandlers.h"
#include "server/DadEzuServerStorageHandlers.h"
#include "server/DadEzuServerStorageMessageHandlers.h"
#include "server/DefaultServerCharacterMessageHandlers.h"
#include "server/DefaultServerInventoryMessageHandlers.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/buildings/BuildingEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

using engine::ConnectionId;
using engine::Task;

static const engine::Register<DadEzuNetworkManager> registered;

// A guest's program enters when the host has sent PROVE_CHARACTER, not as soon as it is connected.
DadEzuNetworkManager::DadEzuNetworkManager() { entersGameOnConnect = false; }
DadEzuNetworkManager::~DadEzuNetworkManager() = default;

void DadEzuNetworkManager::Describe(ClassBuilder<DadEzuNetworkManager>& manager) {
  manager.Fields<&DadEzuNetworkManager::autoSaveDuration, &DadEzuNetworkManager::startType,
                 &DadEzuNetworkManager::enableGmCommands, &DadEzuNetworkManager::writeAddonLog>();
}

// Joins in at a point as an add-on would, and writes a line.
static engine::Hook<DadEzuNetworkManager> Noted(std::string_view point) {
  return {point, [point](DadEzuNetworkManager& manager) {
            if (manager.writeAddonLog)
              engine::LogInfo("DadEzuNetworkManager",
                              engine::Str('[', manager.Name(), "] DadEzuNetworkManager.", point, "()"));
          }};
}
static const engine::Hook<DadEzuNetworkManager> noted[] = {
    Noted("RegisterClientMessages"), Noted("RegisterServerMessages"), Noted("Init"), Noted("OnClientOnlineSceneLoaded"),
    Noted("OnServerOnlineSceneLoaded")};

DadEzuNetworkManager* DadEzuNetworkManager::Singleton() { return engine::Live<DadEzuNetworkManager>(); }

static BaseGameSaveSystem& SaveSystem() { return *GameInstance::Singleton()->saveSystem; }
static BasePlayerCharacterEntity* PlayingEntity() { return GameInstance::PlayingCharacterEntity(); }

// ---------------------------------------------------------------- how a host describes its game

std::string DiscoveryData::Write() const {
  engine::Json json;
  json.Set("id", id);
  json.Set("characterName", characterName);
  json.Set("level", level);
  return json.Write();
}
DiscoveryData DiscoveryData::Read(const std::string& text) {
  std::string error;
  const engine::Json json = engine::Json::Parse(text, error);
  const engine::Json *id = json.Find("id"), *name = json.Find("characterName"), *level = json.Find("level");
  int64_t number = 0;
  if (!id || !id->AsText() || !name || !name->AsText() || !level || !level->ToInteger(number)) return {};
  constexpr size_t MAX_BYTES = 100;  // bytes; the home screens of other players show it
  if (std::max(id->AsText()->size(), name->AsText()->size()) > MAX_BYTES) return {};
  return {*id->AsText(), GenericUtils::OneLine(*name->AsText()), engine::SaturateTo<int16_t>(number)};
}
static std::string DescriptionBy(const IPlayerCharacterData& host) {
  return DiscoveryData{host.Id(), host.CharacterName(), host.Level()}.Write();
}

// ---------------------------------------------------------------- starting and stopping

static void ShowStartError(std::string_view textKey) {
  UISceneGlobal::ShowDisconnectDialog({.data = {textKey.begin(), textKey.end()}});
}
// Whether hosts can authenticate the character: its id has to be derived from its key. Ids of earlier versions aren't.
static bool CanProve(const IPlayerCharacterData& character) {
  const std::string publicKey = engine::PublicKeyOf(SaveSystem().SecretOf(character));
  return PlayerCharacterDataExtension::CharacterIdOf(publicKey) == character.Id();
}

void DadEzuNetworkManager::StartGame() {
  if (!selectedCharacter) return;
  SaveSystem().UpdateCharacter(*selectedCharacter);
  const NetworkSetting& setting = *GameInstance::Singleton()->networkSetting;
  networkPort = setting.networkPort;
  maxConnections = setting.maxConnections;
  const bool isHost = startType == GameStartType::Host, isGuest = startType == GameStartType::Client;
  if (isGuest && !CanProve(*selectedCharacter)) return ShowStartError("UI_LABEL_HERO_OF_EARLIER_VERSION");
  if (!(isGuest ? StartClient(networkAddress, networkPort) : StartHosting(!isHost)))
    return ShowStartError(isHost ? "UI_LABEL_ANOTHER_GAME_IS_HOSTED_HERE" : "");
  discovery.StopClient();
  if (!isHost) return;
  discovery.text = DescriptionBy(*selectedCharacter);
  discovery.StartServer();
}

bool DadEzuNetworkManager::StartHosting(bool offline) {
  StopNow();  // what was played before takes its map along
  SetMapInfo(selectedCharacter->CurrentMapName());
  if (!CurrentMapInfo()) SetMapInfo(selectedCharacter->RespawnMapName());  // the game has lost that map
  onlineScene = CurrentMapInfo() ? CurrentMapInfo()->Scene().sceneName : std::string();
  return StartHost(offline);
}

void DadEzuNetworkManager::AddHandlers(GameObject& object) {
  AddMissing<DefaultServerUserHandlers, DefaultServerBuildingHandlers, DefaultServerCharacterHandlers,
             DefaultServerPartyHandlers, DefaultServerGuildHandlers, DadEzuServerStorageHandlers,
             DefaultServerGameMessageHandlers, DefaultServerChatHandlers>(object);
  AddMissing<DefaultServerCharacterMessageHandlers, DefaultServerInventoryMessageHandlers,
             DadEzuServerStorageMessageHandlers, DadEzuServerBankMessageHandlers, DadEzuServerCashShopMessageHandlers,
             DadEzuServerPartyMessageHandlers, DadEzuServerGuildMessageHandlers>(object);
  AddClientHandlers(object);
}

void DadEzuNetworkManager::Awake() {
  engine::Live<DadEzuNetworkManager>() = this;
  gameObject->SurviveSceneLoads();  // the home screen says how it starts
  AddHandlers(*gameObject);
  BaseGameNetworkManager::Awake();
  ClientStorageActions::OnNotifyStorageItemsUpdated().Add(this, [this](std::vector<CharacterItemPtr> items) {
    if (IsServer() || GameInstance::OpenedStorageType() != StorageType::Player) return;
    KeepUsable(items);
    selectedCharacterStorageItems_.Assign(std::move(items));
  });
}

void DadEzuNetworkManager::OnStartServer() {
  BaseGameNetworkManager::OnStartServer();
  SaveSystem().OnServerStart();
  LoadPeople();
}
void DadEzuNetworkManager::OnStopServer() {
  SendAllChanges();  // guests' programs save what they have heard last
  joiners.Clear();
  challenges_.Clear();
  guests_.Clear();
  lost_.Clear();
  entrance = {};
  BaseGameNetworkManager::OnStopServer();
}
void DadEzuNetworkManager::OnClientStops() {
  Save();
  RememberCharacter();
  BaseGameNetworkManager::OnClientStops();
}
void DadEzuNetworkManager::OnStopHost() {
  BaseGameNetworkManager::OnStopHost();
  discovery.StopClient();
  discovery.StopServer();
}
// Drops the personal storages of guests that have left: their own programs save them.
static void ForgetStorages(const ServerHandlers& handlers, const std::string& hostId) {
  if (!handlers.serverStorageHandlers || !handlers.serverUserHandlers) return;
  auto& storages = handlers.serverStorageHandlers->GetAllStorageItems();
  std::vector<StorageId> left;
  for (const auto& [id, items] : storages)
    if (id.storageType == StorageType::Player && id.storageOwnerId != hostId &&
        !handlers.serverUserHandlers->TryGetPlayerCharacterById(id.storageOwnerId))
      left.push_back(id);
  for (const StorageId& id : left) storages.Remove(id);
}
void DadEzuNetworkManager::TellOthers(ConnectionId connection, const std::string& what) {
  for (const engine::NetworkPlayer* player : Players())
    if (player->connection != connection)
      server.Send(player->connection, GameNetworkingConsts::CHAT, {.channel = ChatChannel::System, .message = what});
}
void DadEzuNetworkManager::OnPeerDisconnected(ConnectionId connection, const engine::DisconnectInfo& info) {
  KeepLost(connection);
  UnregisterPlayerCharacter(connection);
  joiners.Remove(connection);
  challenges_.Remove(connection);
  const Guest gone = guests_.Get(connection);
  guests_.Remove(connection);
  const auto isBack = [&](const auto& guest) { return guest.second.characterId == gone.characterId; };
  if (!gone.name.empty() && std::ranges::none_of(guests_, isBack)) TellOthers(connection, gone.name + " has left.");
  ForgetStorages(serverHandlers, selectedCharacter ? selectedCharacter->Id() : "");
  BaseGameNetworkManager::OnPeerDisconnected(connection, info);
}

// ---------------------------------------------------------------- saving

// Guilds are saved with the world. Parties aren't: friends whose leader is away couldn't play together.
void DadEzuNetworkManager::LoadPeople() {
  if (!selectedCharacter) return;
  const PeopleSaveData people = SaveSystem().LoadPeople(*selectedCharacter);
  if (IServerGuildHandlers* guilds = serverHandlers.serverGuildHandlers)
    for (const GuildData& guild : people.guilds) guilds->SetGuild(guild.id, guild);
}
void DadEzuNetworkManager::SavePeople(const IPlayerCharacterData& host) const {
  PeopleSaveData people;
  if (IServerGuildHandlers* guilds = serverHandlers.serverGuildHandlers)
    for (const GuildData* guild : guilds->GetGuilds()) people.guilds.push_back(*guild);
  SaveSystem().SavePeople(host, std::move(people));
}

// Saves what stands in a host's world, and lies there.
static void SaveWorld(const BasePlayerCharacterEntity& host, const ServerHandlers& handlers) {
  std::vector<const IBuildingSaveData*> buildings;
  if (const IServerBuildingHandlers* standing = handlers.serverBuildingHandlers)
    for (const BuildingEntity* building : standing->GetBuildings())
      if (!building->IsDestroyed()) buildings.push_back(building);
  SaveSystem().SaveWorld(host, buildings);
  if (IServerStorageHandlers* storages = handlers.serverStorageHandlers)
    SaveSystem().SaveStorage(host, storages->GetAllStorageItems(),
                             [storages](const StorageId& storageId) { return storages->TakeChanged(storageId); });
}

void DadEzuNetworkManager::Save() {
  BasePlayerCharacterEntity* character = PlayingEntity();
  if (!character || !IsClient()) return;
  // A host that gives it another id would have it written over another of this player's characters.
  if (!IsServer() && character->Id() != GameInstance::SelectedCharacterId()) return;
  BaseGameSaveSystem& saves = SaveSystem();
  saves.SaveSummonBuffs(*character, character->Summons().Items());
  if (IsServer()) {
    saves.SaveCharacter(*character);
    SaveWorld(*character, serverHandlers);
    SavePeople(*character);
    discovery.text = DescriptionBy(*character);  // its level may have risen
  } else {
    saves.SaveCharacter(*AsTakenHome(*character));
    saves.SavePlayerStorage(*character, selectedCharacterStorageItems_);
  }
}

void DadEzuNetworkManager::FixedUpdate() {
  BaseGameNetworkManager::FixedUpdate();
  discovery.Step();
  const double now = engine::App::Current().time.fixedTime;
  // After a trade both players' programs save at once, so that little is doubled or lost if one of them is killed
  // before it has saved. The delay lets all that has changed arrive first.
  constexpr double AFTER_A_TRADE = 0.2;  // seconds
  const BasePlayerCharacterEntity* character = PlayingEntity();
  const bool isDealing = character && character->Dealing().IsDealing();
  if (std::exchange(wasDealing_, isDealing) && !isDealing)
    lastSaveTime_ = now - double{autoSaveDuration} + AFTER_A_TRADE;
  if (now - lastSaveTime_ > double{autoSaveDuration}) {
    Save();
    lastSaveTime_ = now;
  }
}

// A deep copy: later changes in the world don't affect it. The host decides what happens to a guest's character, but
// not its identity: name, body, and class, where this program lacks another, stay.
std::shared_ptr<PlayerCharacterData> DadEzuNetworkManager::AsTakenHome(
    const BasePlayerCharacterEntity& character) const {
  const auto now = PlayerCharacterDataExtension::AsItIsNow(character);
  now->SetLastUpdate(character.LastUpdate());  // it isn't saved by this
  ByteWriter writer;
  PlayerCharacterDataExtension::SerializeCharacterData(*now, writer);
  ByteReader reader(writer.Bytes());
  auto taken = std::make_shared<PlayerCharacterData>();
  PlayerCharacterDataExtension::DeserializeCharacterData(*taken, reader);
  if (IsServer() || !brought_) return taken;
  taken->SetCharacterName(brought_->CharacterName());
  taken->SetEntityId(brought_->EntityId());
  if (!GameInstance::PlayerCharacters().Has(taken->DataId())) taken->SetDataId(brought_->DataId());
  ClampCharacter(*taken);
  return taken;
}

// In memory alone: callers have saved it before, while it still stood on its map.
void DadEzuNetworkManager::RememberCharacter() {
  const BasePlayerCharacterEntity* character = PlayingEntity();
  if (!character || !selectedCharacter || character->Id() != selectedCharacter->Id()) return;  // another was picked
  selectedCharacter = AsTakenHome(*character);
  GameInstance::SetPlayingCharacter(selectedCharacter);
}

// ---------------------------------------------------------------- from map to map

Task<> DadEzuNetworkManager::PreSpawnEntities() {
  IServerStorageHandlers* storages = serverHandlers.serverStorageHandlers;
  StorageItemsMap none;
  co_await SaveSystem().PreSpawnEntities(selectedCharacter.get(), storages ? storages->GetAllStorageItems() : none);
}

void DadEzuNetworkManager::OnLeavingScene() {
  if (!PlayingEntity()) return;
  Save();
  RememberCharacter();
  // From a map whose places aren't kept, too: the host then lets it arrive where the leader does.
  if (CurrentMapInfo()) selectedCharacter->SetCurrentMapName(CurrentMapInfo()->Id());
  SaveSystem().OnSceneChanging();
}

bool DadEzuNetworkManager::CanWarpCharacter(const BasePlayerCharacterEntity* character,
                                            const std::string& mapName) const {
  if (!CanWarpCharacter(character)) return false;
  const BaseMapInfo* map = GameInstance::MapInfos().Get(mapName);
  return IsCurrentMap(mapName) || ((character->IsOwnerClient() || guestsLead) && map && map->IsSceneSet());
}

void DadEzuNetworkManager::WarpCharacter(BasePlayerCharacterEntity& character, const std::string& mapName,
                                         const Vector3& position, bool overrideRotation, const Vector3& rotation) {
  if (!CanWarpCharacter(&character)) return;
  if (!CanWarpCharacter(&character, mapName)) {
    if (!character.IsOwnerClient()) character.SendGameMessage(UITextKeys::UI_ERROR_HOST_LEADS);
    return;
  }
  if (IsCurrentMap(mapName)) return TeleportCharacter(character, position, overrideRotation, rotation);
  BasePlayerCharacterEntity* hosts = PlayingEntity();  // goes along when a guest leads
  if (!hosts) return;
  BaseMapInfo* map = GameInstance::MapInfos().Get(mapName);
  Save();
  for (const engine::NetworkPlayer* player : Players()) KeepLost(player->connection);  // until they have followed
  if (IServerBuildingHandlers* buildings = serverHandlers.serverBuildingHandlers) buildings->ClearBuildings();
  if (IServerStorageHandlers* storages = serverHandlers.serverStorageHandlers) storages->ClearStorage();
  RememberCharacter();
  TellOthers(character.ConnectionId(), character.CharacterName() + " leads the way, and everybody goes along.");
  joiners.Clear();  // they follow too, and bring their characters anew
  SetCurrentMapInfo(map);
  entrance = {position, overrideRotation ? rotation : character.CurrentRotation()};  // all see what the leader sees
  selectedCharacter->SetCurrentMapName(mapName);
  selectedCharacter->SetCurrentPosition(position);
  selectedCharacter->SetCurrentRotation(entrance->rotation);
  SaveSystem().SaveCharacter(*selectedCharacter);
  SaveSystem().OnSceneChanging();
  for (const engine::NetworkPlayer* player : Players()) UnregisterPlayerCharacter(player->connection);
  hosts->NetworkDestroy();
  ServerSceneChange(map->Scene().sceneName);
  SendMapInfo();  // only now: guests' programs first keep where their characters were, on the map that they leave
}

}  // namespace Kalvora
