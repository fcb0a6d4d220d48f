#include "net/manager/DadEzuNetworkManager.h"

#include <limits>
#include <map>

#include "character/CharacterDataExtension.h"
#include "character/CharacterSummon.h"
#include "character/PlayerCharacterDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "engine/data/Json.h"
#include "engine/object/App.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/MapInfo.h"
#include "gamedata/SkillSummon.h"
#include "inventory/GameSaveSystem.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientStorageActions.h"
#include "net/client/DefaultClientGameMessageHandlers.h"
#include "net/client/DefaultClientHandlers.h"
#include "net/manager/NetworkSetting.h"
#include "net/server/DefaultServerBuildingHandlers.h"
#include "net/server/DefaultServerCharacterHandlers.h"
#include "net/server/DefaultServerGroupHandlers.h"
#include "net/server/DefaultServerMessages.h"
#include "net/server/DefaultServerUserHandlers.h"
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
#include "world/objects/VehicleEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using engine::ConnectionId;
using engine::Task;

static const engine::Register<DadEzuNetworkManager> registered;

void DadEzuNetworkManager::Describe(ClassBuilder<DadEzuNetworkManager>& manager) {
  manager.Fields<&DadEzuNetworkManager::autoSaveDuration, &DadEzuNetworkManager::startType,
                 &DadEzuNetworkManager::enableGmCommands>();
}

DadEzuNetworkManager* DadEzuNetworkManager::Singleton() {
  return dynamic_cast<DadEzuNetworkManager*>(BaseGameNetworkManager::Singleton());
}

static CharacterItemList ListOf(const std::vector<CharacterItemPtr>& items) {
  CharacterItemList list;
  for (const CharacterItemPtr& item : items) list.Add(item);
  return list;
}
static BaseGameSaveSystem& SaveSystem() { return *GameInstance::Singleton()->saveSystem; }
static BasePlayerCharacterEntity* PlayingEntity() { return GameInstance::PlayingCharacterEntity(); }

// ---------------------------------------------------------------- found by others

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
  return {*id->AsText(), *name->AsText(), engine::SaturateTo<int16_t>(number)};
}

// ---------------------------------------------------------------- starting and stopping

void DadEzuNetworkManager::StartGame() {
  if (!selectedCharacter) return;
  const NetworkSetting& setting = *GameInstance::Singleton()->networkSetting;
  networkPort = setting.networkPort;
  maxConnections = setting.maxConnections;
  const bool isHost = startType == GameStartType::Host;
  if (startType == GameStartType::Client ? !StartClient(networkAddress, networkPort) : !StartHosting(!isHost)) {
    UISceneGlobal::ShowDisconnectDialog(engine::DisconnectReason::ConnectionFailed);
    return;
  }
  discovery.StopClient();
  if (!isHost) return;
  discovery.text =
      DiscoveryData{selectedCharacter->Id(), selectedCharacter->CharacterName(), selectedCharacter->Level()}.Write();
  discovery.StartServer();
}

bool DadEzuNetworkManager::StartHosting(bool offline) {
  StopHost();  // what was played before takes its map along
  SetMapInfo(selectedCharacter->CurrentMapName());
  if (!CurrentMapInfo()) SetMapInfo(selectedCharacter->RespawnMapName());  // the game has lost that map
  onlineScene = CurrentMapInfo() ? CurrentMapInfo()->Scene().sceneName : std::string();
  return StartHost(offline);
}

template <class... Parts>
static void AddMissing(GameObject& object) {
  (object.GetOrAddComponent<Parts>(), ...);
}

void DadEzuNetworkManager::AddHandlers(GameObject& object) {
  AddMissing<DefaultServerUserHandlers, DefaultServerBuildingHandlers, DefaultServerCharacterHandlers,
             DefaultServerPartyHandlers, DefaultServerGuildHandlers, DadEzuServerStorageHandlers,
             DefaultServerGameMessageHandlers, DefaultServerChatHandlers>(object);
  AddMissing<DefaultServerCharacterMessageHandlers, DefaultServerInventoryMessageHandlers,
             DadEzuServerStorageMessageHandlers, DadEzuServerBankMessageHandlers, DadEzuServerCashShopMessageHandlers,
             DadEzuServerPartyMessageHandlers, DadEzuServerGuildMessageHandlers>(object);
  AddMissing<IClientCashShopHandlers, IClientMailHandlers, IClientStorageHandlers, IClientCharacterHandlers,
             IClientInventoryHandlers, IClientPartyHandlers, IClientGuildHandlers, IClientFriendHandlers,
             IClientBankHandlers, DefaultClientGameMessageHandlers, DefaultClientOnlineCharacterHandlers,
             DefaultClientChatHandlers>(object);
}

void DadEzuNetworkManager::Awake() {
  gameObject->SurviveSceneLoads();  // the home screen says how it starts
  AddHandlers(*gameObject);
  BaseGameNetworkManager::Awake();
  ClientStorageActions::OnNotifyStorageItemsUpdated().Add(this, [this](const std::vector<CharacterItemPtr>& items) {
    if (!IsServer() && GameInstance::OpenedStorageType() == StorageType::Player)
      selectedCharacterStorageItems_ = ListOf(items);
  });
}

void DadEzuNetworkManager::OnStartServer() {
  BaseGameNetworkManager::OnStartServer();
  SaveSystem().OnServerStart();
}
void DadEzuNetworkManager::OnStopServer() {
  joiners_.Clear();
  teleportPosition_ = {};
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
// What a guest has stored is his own, and goes with him.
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
void DadEzuNetworkManager::OnPeerDisconnected(ConnectionId connection, const engine::DisconnectInfo& info) {
  UnregisterPlayerCharacter(connection);
  joiners_.Remove(connection);
  ForgetStorages(serverHandlers, selectedCharacter ? selectedCharacter->Id() : "");
  BaseGameNetworkManager::OnPeerDisconnected(connection, info);
}

// ---------------------------------------------------------------- saving

void DadEzuNetworkManager::Save() {
  BasePlayerCharacterEntity* character = PlayingEntity();
  if (!character) return;
  BaseGameSaveSystem& saves = SaveSystem();
  saves.SaveCharacter(*character);
  saves.SaveSummonBuffs(*character, character->Summons().Items());
  if (!IsServer()) return saves.SavePlayerStorage(*character, selectedCharacterStorageItems_);
  std::vector<const IBuildingSaveData*> buildings;
  if (const IServerBuildingHandlers* standing = serverHandlers.serverBuildingHandlers)
    for (const BuildingEntity* building : standing->GetBuildings())
      if (!building->IsDestroyed()) buildings.push_back(building);  // its remains are still to be seen
  saves.SaveWorld(*character, buildings);
  if (IServerStorageHandlers* storages = serverHandlers.serverStorageHandlers)
    saves.SaveStorage(*character, storages->GetAllStorageItems());
}

void DadEzuNetworkManager::FixedUpdate() {
  BaseGameNetworkManager::FixedUpdate();
  discovery.Step();
  const double now = engine::App::Current().time.fixedTime;
  if (now - lastSaveTime_ > double{autoSaveDuration}) {
    Save();
    lastSaveTime_ = now;
  }
  if (IsServer() && isReadyToInstantiatePlayers) SpawnWaitingPlayers();
}

// The copy has entries of its own: what still happens to the one in the world doesn't reach it, nor is it saved, for it
// no longer stands where the map says.
void DadEzuNetworkManager::RememberCharacter() {
  BasePlayerCharacterEntity* character = PlayingEntity();
  if (!character || !selectedCharacter || character->Id() != selectedCharacter->Id()) return;  // another was picked
  ByteWriter writer;
  PlayerCharacterDataExtension::SerializeCharacterData(*character, writer);
  selectedCharacter = std::make_shared<PlayerCharacterData>();
  ByteReader reader(writer.Bytes());
  PlayerCharacterDataExtension::DeserializeCharacterData(*selectedCharacter, reader);
  GameInstance::SetPlayingCharacter(selectedCharacter);
}

// ---------------------------------------------------------------- coming in
//
//   client -> host   the whole character; the buffs of its creatures, an int32 count and each; what it has stored, the same

void DadEzuNetworkManager::SerializeClientReadyData(ByteWriter& writer) {
  if (!selectedCharacter) selectedCharacter = std::make_shared<PlayerCharacterData>();
  GameInstance::SelectedCharacterId() = selectedCharacter->Id();
  GameInstance::SetPlayingCharacter(selectedCharacter);
  selectedCharacterStorageItems_ = SaveSystem().LoadPlayerStorage(selectedCharacter.get());
  PlayerCharacterDataExtension::SerializeCharacterData(*selectedCharacter, writer);
  engine::WriteWire(writer, SaveSystem().LoadSummonBuffs(*selectedCharacter));
  engine::WriteWire(writer, selectedCharacterStorageItems_.Items());
}

Task<bool> DadEzuNetworkManager::DeserializeClientReadyData(ConnectionId connection, engine::OwnedReader reader) {
  Joiner joiner{.character = std::make_shared<PlayerCharacterData>()};
  std::vector<CharacterItemPtr> stored;
  bool isWhole = PlayerCharacterDataExtension::DeserializeCharacterData(*joiner.character, reader);
  engine::ReadWire(reader, joiner.summonBuffs);
  engine::ReadWire(reader, stored);
  isWhole = isWhole && !reader.Failed();
  if (!isWhole || !MayJoin(connection, *joiner.character)) {
    engine::LogWarning("DadEzuNetworkManager", "somebody came with a character that can't join");
    Kick(connection, {}, engine::DisconnectReason::ConnectionRejected);
    co_return false;
  }
  joiner.storageItems = ListOf(stored);
  joiners_[connection] = std::move(joiner);
  co_return false;  // ready as soon as its character stands in the world
}

// A character is in the game once, and nobody comes as somebody who is here.
bool DadEzuNetworkManager::MayJoin(ConnectionId connection, const PlayerCharacterData& character) const {
  constexpr size_t LONGEST_ID = 100;  // both are kept here, and the name is shown to everybody
  const std::string &id = character.Id(), &name = character.CharacterName();
  const auto longestName = static_cast<size_t>(std::max(0, GameInstance::Singleton()->maxCharacterNameLength));
  if (id.empty() || id.size() > LONGEST_ID || name.empty() || engine::Utf16Length(name) > longestName) return false;
  if (connection != ClientConnectionId() && selectedCharacter && id == selectedCharacter->Id()) return false;
  const IServerUserHandlers* users = serverHandlers.serverUserHandlers;
  if (users && users->TryGetPlayerCharacterById(id)) return false;
  for (const auto& [other, joiner] : joiners_)
    if (other == connection || joiner.character->Id() == id) return false;
  for (const Vector3& place : {character.CurrentPosition(), character.CurrentRotation(), character.RespawnPosition()})
    if (!place.IsFinite()) return false;
  return true;
}

void DadEzuNetworkManager::SpawnWaitingPlayers() {
  if (joiners_.Empty()) return;
  const auto waiting = std::exchange(joiners_, {});
  for (const auto& [connection, joiner] : waiting) {
    engine::NetworkPlayer* player = FindPlayer(connection);
    if (!player) continue;  // has left meanwhile
    player->isReady = true;
    SpawnPlayerCharacter(connection, joiner);
  }
}

void DadEzuNetworkManager::SpawnPlayerCharacter(ConnectionId connection, const Joiner& joiner) {
  PlayerCharacterData& data = *joiner.character;
  const Ref<BaseCharacterEntity> prefab = CharacterDataExtension::GetEntityPrefab(data);
  if (!engine::Cast<BasePlayerCharacterEntity>(prefab.Get())) {
    engine::LogError("DadEzuNetworkManager",
                     engine::Str("Cannot find player character with entity Id: ", data.EntityId()));
    return;
  }
  if (CurrentMapInfo() && CurrentMapInfo()->Id() != data.CurrentMapName())
    data.SetCurrentPosition(teleportPosition_.value_or(CurrentMapInfo()->StartPosition()));
  const bool is2D = GameInstance::Singleton()->dimensionType == DimensionType::Dimension2D;
  const Quaternion rotation = is2D ? Quaternion() : Quaternion::Euler(data.CurrentRotation());
  engine::NetworkObject* made = Instantiate(prefab->gameObject->TemplateHash(), data.CurrentPosition(), rotation);
  if (!made) return;
  auto& character = *made->gameObject->GetComponent<BasePlayerCharacterEntity>();
  PlayerCharacterDataExtension::CloneTo(data, character);
  character.SetUserId(data.Id());
  const bool isHost = connection == ClientConnectionId();
  character.userLevel = enableGmCommands == EnableGmCommandType::Everyone || isHost ? 1 : 0;
  FindGroups(character);
  if (IServerStorageHandlers* storages = serverHandlers.serverStorageHandlers; storages && !isHost)
    storages->SetStorageItems({StorageType::Player, data.Id()}, joiner.storageItems);
  if (!Spawn(*made, connection)) return;

  SummonAgain(character, joiner.summonBuffs);
  if (const Ref<VehicleEntity> mount = GameInstance::VehicleEntities().Get(data.MountDataId())) character.Mount(mount);
  character.ForceMakeCaches();
  CharacterDataExtension::FillEmptySlots(character);
  if (character.IsDead()) character.CallAllOnDead();
  else character.CallAllOnRespawn();
  RegisterPlayerCharacter(connection, character);
  SendGroups(character);
}

// How many of a kind a character may have with it, whatever it brings along.
static int32_t MostOf(const CharacterSummon& summon) {
  if (summon.type != SummonType::Skill) return 1;
  const BaseSkill* skill = GameInstance::Skills().Get(summon.dataId);
  const int16_t level = skill && skill->maxLevel > 0 ? skill->maxLevel : std::numeric_limits<int16_t>::max();
  return skill ? skill->Summon().maxStack.GetAmount(level) : 0;
}

// Their buffs are named after them: "0_1" is the second one of the first creature.
void DadEzuNetworkManager::SummonAgain(BasePlayerCharacterEntity& character,
                                       std::vector<CharacterBuffPtr> summonBuffs) const {
  RecordList<CharacterSummonPtr>& summons = character.Summons();
  const std::vector<CharacterSummonPtr> brought = summons.Items();
  summons.Clear();
  std::map<std::pair<SummonType, int32_t>, int32_t> counts;
  for (size_t i = 0; i < brought.size(); ++i) {
    const CharacterSummonPtr& summon = brought[i];
    const int32_t kind = summon->type == SummonType::PetItem ? 0 : summon->dataId;  // one pet of all
    if (++counts[{summon->type, kind}] > MostOf(*summon)) continue;
    summon->Summon(character, summon->level, summon->summonRemainsDuration, summon->exp, summon->currentHp,
                   summon->currentMp);
    const std::string prefix = engine::Str(i, '_');
    if (BaseMonsterCharacterEntity* creature = summon->CacheEntity())
      for (const CharacterBuffPtr& buff : summonBuffs)
        if (buff->id.starts_with(prefix)) creature->Buffs().Add(buff);
    summons.Add(summon);
  }
}

// Which party and guild it belongs to, and as what, their lists of members say, not what it brings along.
void DadEzuNetworkManager::FindGroups(BasePlayerCharacterEntity& character) const {
  PlayerCharacterDataExtension::ClearParty(character);
  PlayerCharacterDataExtension::ClearGuild(character);
  const auto find = [&](const auto& groups) {
    for (const auto* group : groups)
      if (group->IsMember(character.Id())) return group->id;
    return 0;
  };
  if (IServerPartyHandlers* parties = serverHandlers.serverPartyHandlers)
    character.SetPartyId(find(parties->GetParties()));
  IServerGuildHandlers* guilds = serverHandlers.serverGuildHandlers;
  const GuildData* guild = guilds ? guilds->TryGetGuild(find(guilds->GetGuilds())) : nullptr;
  if (!guild) return;
  character.SetGuildId(guild->id);
  character.SetGuildName(guild->guildName);
  character.SetGuildRole(guild->GetMemberRole(character.Id()));
}

// Who comes back finds his party and guild as they are now.
void DadEzuNetworkManager::SendGroups(const BasePlayerCharacterEntity& character) const {
  IServerPartyHandlers* parties = serverHandlers.serverPartyHandlers;
  IServerGuildHandlers* guilds = serverHandlers.serverGuildHandlers;
  if (const PartyData* party = parties ? parties->TryGetParty(character.PartyId()) : nullptr)
    ServerGameMessageHandlersExtensions::SendSetFullPartyData(character.ConnectionId(), *party);
  if (const GuildData* guild = guilds ? guilds->TryGetGuild(character.GuildId()) : nullptr)
    ServerGameMessageHandlersExtensions::SendSetFullGuildData(character.ConnectionId(), *guild);
}

// ---------------------------------------------------------------- from map to map

Task<> DadEzuNetworkManager::PreSpawnEntities() {
  IServerStorageHandlers* storages = serverHandlers.serverStorageHandlers;
  StorageItemsMap none;
  co_await SaveSystem().PreSpawnEntities(selectedCharacter.get(), storages ? storages->GetAllStorageItems() : none);
}

void DadEzuNetworkManager::HandleServerSceneChange(const std::string& sceneName) {
  if (!IsServer() && PlayingEntity()) {
    Save();
    RememberCharacter();
    SaveSystem().OnSceneChanging();
  }
  BaseGameNetworkManager::HandleServerSceneChange(sceneName);
}

static bool IsCurrentMap(const std::string& mapName) {
  const BaseMapInfo* map = BaseGameNetworkManager::CurrentMapInfo();
  return mapName.empty() || (map && map->Id() == mapName);
}
bool DadEzuNetworkManager::CanWarpCharacter(const BasePlayerCharacterEntity* character,
                                            const std::string& mapName) const {
  if (!CanWarpCharacter(character)) return false;
  const BaseMapInfo* map = GameInstance::MapInfos().Get(mapName);
  return IsCurrentMap(mapName) || (character->IsOwnerClient() && map && map->IsSceneSet());
}

void DadEzuNetworkManager::WarpCharacter(BasePlayerCharacterEntity& character, const std::string& mapName,
                                         const Vector3& position, bool overrideRotation, const Vector3& rotation) {
  if (!CanWarpCharacter(&character, mapName)) return;
  if (IsCurrentMap(mapName)) {
    if (overrideRotation) character.SetCurrentRotation(rotation);
    return character.Teleport(position, Quaternion::Euler(character.CurrentRotation()));
  }
  BaseMapInfo* map = GameInstance::MapInfos().Get(mapName);
  Save();
  if (IServerBuildingHandlers* buildings = serverHandlers.serverBuildingHandlers) buildings->ClearBuildings();
  if (IServerStorageHandlers* storages = serverHandlers.serverStorageHandlers) storages->ClearStorage();
  RememberCharacter();
  joiners_.Clear();  // they follow too, and say anew who they are
  SetCurrentMapInfo(map);
  teleportPosition_ = position;
  selectedCharacter->SetCurrentMapName(mapName);
  selectedCharacter->SetCurrentPosition(position);
  if (overrideRotation) selectedCharacter->SetCurrentRotation(rotation);
  SaveSystem().SaveCharacter(*selectedCharacter);
  SaveSystem().OnSceneChanging();
  for (const engine::NetworkPlayer* player : Players()) UnregisterPlayerCharacter(player->connection);
  character.NetworkDestroy();
  ServerSceneChange(map->Scene().sceneName);
  SendMapInfo();  // only now: the others keep first where they were, on the map they leave
}

}  // namespace Kalvora
