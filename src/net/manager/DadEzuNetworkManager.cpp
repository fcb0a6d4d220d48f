#include "net/manager/DadEzuNetworkManager.h"

#include <limits>
#include <map>

#include "character/CharacterDataExtension.h"
#include "character/CharacterRelatesDataExtension.h"
#include "character/PlayerCharacterDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/DayNightTime.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/base/Log.h"
#include "engine/base/Signatures.h"
#include "engine/data/Json.h"
#include "engine/object/App.h"
#include "entities/Burden.h"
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
#include "world/objects/VehicleEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

using engine::ConnectionId;
using engine::Task;

static const engine::Register<DadEzuNetworkManager> registered;

void DadEzuNetworkManager::Describe(ClassBuilder<DadEzuNetworkManager>& manager) {
  manager.Fields<&DadEzuNetworkManager::autoSaveDuration, &DadEzuNetworkManager::startType,
                 &DadEzuNetworkManager::enableGmCommands, &DadEzuNetworkManager::writeAddonLog>();
}

// How an add-on joins in.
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
  engine::Live<DadEzuNetworkManager>() = this;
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
  // There is no other server to agree with: whoever begins to play has the day before him.
  constexpr float MORNING = 8;
  if (BaseDayNightTimeUpdater* clock = GameInstance::Singleton()->dayNightTimeUpdater) clock->SetTimeOfDay(MORNING);
  SaveSystem().OnServerStart();
  LoadPeople();
}
void DadEzuNetworkManager::OnStopServer() {
  joiners.Clear();
  questions_.Clear();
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
  joiners.Remove(connection);
  questions_.Remove(connection);
  ForgetStorages(serverHandlers, selectedCharacter ? selectedCharacter->Id() : "");
  BaseGameNetworkManager::OnPeerDisconnected(connection, info);
}

// ---------------------------------------------------------------- saving

void DadEzuNetworkManager::LoadPeople() {
  publicKeys_.Clear();
  if (!selectedCharacter) return;
  const PeopleSaveData people = SaveSystem().LoadPeople(*selectedCharacter);
  for (const KnownCharacter& character : people.characters) publicKeys_[character.id] = character.publicKey;
  if (IServerPartyHandlers* parties = serverHandlers.serverPartyHandlers)
    for (const PartyData& party : people.parties) parties->SetParty(party.id, party);
  if (IServerGuildHandlers* guilds = serverHandlers.serverGuildHandlers)
    for (const GuildData& guild : people.guilds) guilds->SetGuild(guild.id, guild);
}
void DadEzuNetworkManager::SavePeople(const IPlayerCharacterData& host) const {
  PeopleSaveData people;
  for (const auto& [id, publicKey] : publicKeys_) people.characters.push_back({id, publicKey});
  if (IServerPartyHandlers* parties = serverHandlers.serverPartyHandlers)
    for (const PartyData* party : parties->GetParties()) people.parties.push_back(*party);
  if (IServerGuildHandlers* guilds = serverHandlers.serverGuildHandlers)
    for (const GuildData* guild : guilds->GetGuilds()) people.guilds.push_back(*guild);
  SaveSystem().SavePeople(host, people);
}

void DadEzuNetworkManager::Save() {
  BasePlayerCharacterEntity* character = PlayingEntity();
  if (!character || !IsClient()) return;  // who plays online is kept by the servers
  BaseGameSaveSystem& saves = SaveSystem();
  saves.SaveCharacter(*character);
  saves.SaveSummonBuffs(*character, character->Summons().Items());
  if (!IsServer()) return saves.SavePlayerStorage(*character, selectedCharacterStorageItems_);
  IServerStorageHandlers* storages = serverHandlers.serverStorageHandlers;
  std::vector<const IBuildingSaveData*> buildings;
  if (const IServerBuildingHandlers* standing = serverHandlers.serverBuildingHandlers)
    for (const BuildingEntity* building : standing->GetBuildings())
      if (ServerStorageHandlersExtensions::IsToBeSaved(*building)) buildings.push_back(building);
  saves.SaveWorld(*character, buildings);
  if (storages) saves.SaveStorage(*character, storages->GetAllStorageItems());
  SavePeople(*character);
}

void DadEzuNetworkManager::FixedUpdate() {
  BaseGameNetworkManager::FixedUpdate();
  discovery.Step();
  const double now = engine::App::Current().time.fixedTime;
  // What has changed hands is kept in two places. The less time lies between, the less is doubled or lost by a program
  // that is killed; but everything has to arrive first.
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
//   host -> client   a question that nobody was ever asked before
//   client -> host   the whole character; the buffs of its creatures, an int32 count and each; what it has stored, the same;
//                    texts: the character's public key, and the question as signed with its secret

void DadEzuNetworkManager::RegisterMessages() {
  BaseGameNetworkManager::RegisterMessages();
  client.OnMessage(GameNetworkingConsts::PROVE_CHARACTER, this, &DadEzuNetworkManager::HandleProveCharacterAtClient);
}
void DadEzuNetworkManager::OnPeerConnected(ConnectionId connection) {
  BaseGameNetworkManager::OnPeerConnected(connection);
  questions_[connection] = engine::NewSecret();
  server.Send(connection, GameNetworkingConsts::PROVE_CHARACTER, {questions_[connection]});
}
void DadEzuNetworkManager::HandleProveCharacterAtClient(const engine::MessageHandlerData&,
                                                        const ProveCharacterMessage& message) {
  question_ = message.question;
}
static std::string ToBeSigned(const std::string& question, const std::string& characterId) {
  return engine::Str(characterId, " comes in: ", question);
}

void DadEzuNetworkManager::SerializeClientReadyData(ByteWriter& writer) {
  if (!selectedCharacter) selectedCharacter = std::make_shared<PlayerCharacterData>();
  GameInstance::SelectedCharacterId() = selectedCharacter->Id();
  GameInstance::SetPlayingCharacter(selectedCharacter);
  selectedCharacterStorageItems_ = SaveSystem().LoadPlayerStorage(selectedCharacter.get());
  PlayerCharacterDataExtension::SerializeCharacterData(*selectedCharacter, writer);
  engine::WriteWire(writer, SaveSystem().LoadSummonBuffs(*selectedCharacter));
  engine::WriteWire(writer, selectedCharacterStorageItems_.Items());
  WriteProof(writer, selectedCharacter->Id(), question_, SaveSystem().SecretOf(*selectedCharacter));
}
void DadEzuNetworkManager::WriteProof(ByteWriter& writer, const std::string& characterId, const std::string& question,
                                      const std::string& secret) {
  writer.Write(engine::PublicKeyOf(secret));
  writer.Write(engine::Sign(secret, ToBeSigned(question, characterId)));
}

// Texts that say why somebody can't come in.
static constexpr const char* INVALID_CHARACTER = "UI_ERROR_INVALID_CHARACTER_DATA";
static constexpr const char* SOMEBODY_ELSES = "UI_LABEL_SOMEBODY_ELSES_CHARACTER";
static constexpr const char* TOO_MANY_NEW = "UI_LABEL_TOO_MANY_NEW_CHARACTERS";
static constexpr const char* NAME_TAKEN = "UI_ERROR_CHARACTER_NAME_EXISTED";

Task<bool> DadEzuNetworkManager::DeserializeClientReadyData(ConnectionId connection, engine::OwnedReader reader) {
  Joiner joiner{.character = std::make_shared<PlayerCharacterData>()};
  std::vector<CharacterItemPtr> stored;
  const bool isWhole = PlayerCharacterDataExtension::DeserializeCharacterData(*joiner.character, reader);
  engine::ReadWire(reader, joiner.summonBuffs);
  engine::ReadWire(reader, stored);
  const std::string publicKey = reader.ReadText(), signature = reader.ReadText();
  const std::string& id = joiner.character->Id();
  std::string refusal = isWhole && !reader.Failed() ? WhyNotJoin(connection, *joiner.character) : INVALID_CHARACTER;
  if (refusal.empty()) refusal = WhyNotHis(connection, id, publicKey, signature);
  if (refusal.empty()) refusal = WhyNotNamed(connection, *joiner.character);
  if (!refusal.empty()) {
    engine::LogWarning("DadEzuNetworkManager", "somebody came with a character that can't join: " + refusal);
    SendAway(connection, refusal);
    co_return false;
  }
  constexpr size_t MOST_KNOWN = 10'000;  // who comes after them isn't remembered: strangers can't fill the disk
  if (connection != ClientConnectionId() && publicKeys_.Count() < MOST_KNOWN) publicKeys_.TryAdd(id, publicKey);
  EndEarlierConnection(connection, id);
  const bool isHost = connection == ClientConnectionId();
  joiner.character->SetUserId(id);
  joiner.userLevel = enableGmCommands == EnableGmCommandType::Everyone || isHost ? 1 : 0;
  if (!isHost) joiner.storageItems = ListOf(stored);
  joiners[connection] = std::move(joiner);
  co_return false;  // ready as soon as its character stands in the world
}

std::string DadEzuNetworkManager::WhyNotJoin(ConnectionId connection, const PlayerCharacterData& character) const {
  constexpr size_t LONGEST_ID = 100;  // both are kept here, and the name is shown to everybody
  const std::string &id = character.Id(), &name = character.CharacterName();
  const auto longestName = static_cast<size_t>(std::max(0, GameInstance::Singleton()->maxCharacterNameLength));
  const bool hasName = !name.empty() && engine::Utf16Length(name) <= longestName && GenericUtils::IsReadable(name);
  if (id.empty() || id.size() > LONGEST_ID || !hasName || joiners.Has(connection)) return INVALID_CHARACTER;
  for (const Vector3& place : {character.CurrentPosition(), character.CurrentRotation(), character.RespawnPosition()})
    if (!place.IsFinite()) return INVALID_CHARACTER;
  return {};
}

// Nobody comes as somebody else: a character is known by the key that it first came with.
std::string DadEzuNetworkManager::WhyNotHis(ConnectionId connection, const std::string& characterId,
                                            const std::string& publicKey, const std::string& signature) {
  if (connection == ClientConnectionId()) return {};
  const std::string* known = publicKeys_.Find(characterId);
  const bool isTaken = known ? *known != publicKey : IsPlaying(characterId);
  if (isTaken || (selectedCharacter && characterId == selectedCharacter->Id()) ||
      !engine::IsSignedBy(publicKey, ToBeSigned(questions_.Get(connection), characterId), signature))
    return SOMEBODY_ELSES;
  // Each may build, speak and found guilds like any other, and is remembered: nobody brings them by the hundred.
  if (!known && !MayBurden(AddressOf(connection), Burden::NewCharacter)) return TOO_MANY_NEW;
  return {};
}

// Two of one name would get each other's whispers, and speak as each other. Who has been known here longer keeps it.
std::string DadEzuNetworkManager::WhyNotNamed(ConnectionId connection, const PlayerCharacterData& character) {
  if (connection == ClientConnectionId()) return {};
  const auto asHeard = [](std::string name) {
    for (const char* unseen : {" ", "\u200C", "\u200D"}) name = engine::Replace(name, unseen, "");
    return engine::ToLower(name);
  };
  const auto isNamesake = [&](const IPlayerCharacterData& other) {
    return other.Id() != character.Id() && asHeard(other.CharacterName()) == asHeard(character.CharacterName());
  };
  if (selectedCharacter && isNamesake(*selectedCharacter)) return NAME_TAKEN;
  std::vector<ConnectionId> namesakes;
  const auto mayStay = [&](ConnectionId other, const IPlayerCharacterData& data) {
    if (!isNamesake(data)) return false;
    namesakes.push_back(other);
    return IsKnownLonger(data.Id(), character.Id());
  };
  for (const auto& [other, joiner] : joiners)
    if (mayStay(other, *joiner.character)) return NAME_TAKEN;
  if (const IServerUserHandlers* users = serverHandlers.serverUserHandlers)
    for (const BasePlayerCharacterEntity* other : users->GetPlayerCharacters())
      if (mayStay(other->ConnectionId(), *other)) return NAME_TAKEN;
  for (const ConnectionId other : namesakes) SendAway(other, NAME_TAKEN);
  return {};
}
bool DadEzuNetworkManager::IsKnownLonger(const std::string& characterId, const std::string& thanId) const {
  for (const auto& [id, publicKey] : publicKeys_)
    if (id == characterId || id == thanId) return id == characterId;
  return true;
}

// A character is in the game once. Whose line has broken comes again long before the host has given up waiting for him.
void DadEzuNetworkManager::EndEarlierConnection(ConnectionId connection, const std::string& characterId) {
  std::vector<ConnectionId> earlier;
  for (const auto& [other, joiner] : joiners)
    if (joiner.character->Id() == characterId) earlier.push_back(other);
  const IServerUserHandlers* users = serverHandlers.serverUserHandlers;
  if (const auto playing = users ? users->TryGetConnectionId(characterId) : std::nullopt) earlier.push_back(*playing);
  for (const ConnectionId other : earlier) {
    if (other == connection) continue;
    joiners.Remove(other);
    SendAway(other, "UI_ERROR_ACCOUNT_LOGGED_IN_BY_OTHER");
  }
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

bool DadEzuNetworkManager::CanWarpCharacter(const BasePlayerCharacterEntity* character,
                                            const std::string& mapName) const {
  if (!CanWarpCharacter(character)) return false;
  const BaseMapInfo* map = GameInstance::MapInfos().Get(mapName);
  return IsCurrentMap(mapName) || (character->IsOwnerClient() && map && map->IsSceneSet());
}

void DadEzuNetworkManager::WarpCharacter(BasePlayerCharacterEntity& character, const std::string& mapName,
                                         const Vector3& position, bool overrideRotation, const Vector3& rotation) {
  if (!CanWarpCharacter(&character, mapName)) return;
  if (IsCurrentMap(mapName)) return TeleportCharacter(character, position, overrideRotation, rotation);
  BaseMapInfo* map = GameInstance::MapInfos().Get(mapName);
  Save();
  if (IServerBuildingHandlers* buildings = serverHandlers.serverBuildingHandlers) buildings->ClearBuildings();
  if (IServerStorageHandlers* storages = serverHandlers.serverStorageHandlers) storages->ClearStorage();
  RememberCharacter();
  joiners.Clear();  // they follow too, and say anew who they are
  SetCurrentMapInfo(map);
  entrance = position;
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
