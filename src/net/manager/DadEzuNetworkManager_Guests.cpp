// Authentication of guests: each joins a host's game with a character of their own:
//
//   host -> guest   a challenge: 32 random bytes, as text
//   guest -> host   enters: its character's public key, the address where the guest has found the host, and the challenge
//                   signed together with that address. The character's id follows from the key (CharacterSaveFiles.h).
//                   The last text names the game in which it has played last, so that it goes on as it was there
//   guest -> host   is ready: the whole character; the buffs of its creatures, an int32 count and each; what it has
//                   stored, the same
#include <algorithm>

#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/base/Signatures.h"
#include "engine/base/Text.h"
#include "engine/base/Utf8.h"
#include "engine/net/Outbox.h"
#include "engine/object/App.h"
#include "entities/OwnershipTransfer.h"
#include "entities/movement/EntityMovementFunctions.h"
#include "gamedata/MapInfo.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/GameSaveSystem.h"
#include "inventory/KeptCharacter.h"
#include "net/GameNetworkingConsts.h"
#include "net/manager/CharacterLimits.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/player/SpawnProtection.h"

namespace Kalvora {

using engine::AckCode;
using engine::ConnectionId;
using engine::Task;

// Texts that tell a player why a character can't join, or stay.
static constexpr const char* INVALID_CHARACTER = "UI_ERROR_INVALID_CHARACTER_DATA";
static constexpr const char* UNKNOWN_KIND = "UI_LABEL_UNKNOWN_KIND_OF_HERO";
static constexpr const char* SOMEBODY_ELSES = "UI_LABEL_SOMEBODY_ELSES_CHARACTER";
static constexpr const char* PLAYS_ELSEWHERE = "UI_LABEL_JOINED_FROM_ELSEWHERE";
static constexpr const char* KICKED = "UI_LABEL_KICKED_FOR_A_WHILE";
static constexpr const char* NEIGHBOUR_KICKED = "UI_LABEL_SOMEBODY_KICKED_FROM_THERE";

static BaseGameSaveSystem& SaveSystem() { return *GameInstance::Singleton()->saveSystem; }

// ---------------------------------------------------------------- in the guest's program

void DadEzuNetworkManager::OnStartClient(engine::NetworkLink& started) {
  if (!selectedCharacter) selectedCharacter = std::make_shared<PlayerCharacterData>();
  brought_ = selectedCharacter;
  challenge_.clear();
  takesLeave_ = false;
  BaseGameNetworkManager::OnStartClient(started);
}

void DadEzuNetworkManager::HandleProveCharacterAtClient(const engine::MessageHandlerData&,
                                                        const ProveCharacterMessage& message) {
  // A hostile host could hide another address in a longer challenge, and have the guest sign that.
  constexpr size_t LENGTH = 64;  // 32 bytes as text
  if (!challenge_.empty() || message.challenge.size() != LENGTH) return;
  challenge_ = message.challenge;
  EnterGame();
}

// The signed text names the address where the guest has found the host. A hostile host that passes on another host's
// challenge gets an answer that is good for itself alone.
static std::string ToBeSigned(const std::string& challenge, const std::string& hostAddress) {
  return engine::Str(challenge, " at ", hostAddress);
}
void DadEzuNetworkManager::SerializeEnterGameData(ByteWriter& writer) {
  const std::string secret = SaveSystem().SecretOf(*selectedCharacter);
  // Where the typed name has led: on a local network, any machine can answer to a friend's name.
  const engine::Outbox* line = client.FindOutbox(engine::SERVER_CONNECTION);
  const std::string& address = line && !line->address.empty() ? line->address : networkAddress;
  for (const std::string& text :
       {engine::PublicKeyOf(secret), address, engine::Sign(secret, ToBeSigned(challenge_, address)),
        SaveSystem().LastGameOf(*selectedCharacter)})
    writer.Write(text);
}
void DadEzuNetworkManager::HandleEnterGameResponse(const engine::ResponseHandlerData& data, AckCode code,
                                                   const engine::EnterGameResponse& response) {
  if (code == AckCode::Success) SaveSystem().SetCurrentGame(*selectedCharacter, IsServer() ? "" : challenge_);
  challenge_.clear();
  // From now on no other program saves this character. Not before the host lets it in: until then another window on
  // this machine may play it.
  if (code == AckCode::Success) SaveSystem().TakeCharacter(*selectedCharacter);
  BaseGameNetworkManager::HandleEnterGameResponse(data, code, response);
}

void DadEzuNetworkManager::SerializeClientReadyData(ByteWriter& writer) {
  GameInstance::SelectedCharacterId() = selectedCharacter->Id();
  GameInstance::SetPlayingCharacter(selectedCharacter);
  selectedCharacterStorageItems_.Clear();  // a host has loaded them with all that is in its world
  if (!IsServer()) selectedCharacterStorageItems_ = SaveSystem().LoadPlayerStorage(selectedCharacter.get());
  PlayerCharacterDataExtension::SerializeCharacterData(*selectedCharacter, writer);
  engine::WriteWire(writer, SaveSystem().LoadSummonBuffs(*selectedCharacter));
  engine::WriteWire(writer, selectedCharacterStorageItems_.Items());
}

// A trade or something thrown down a moment ago may still change what the guest has. So the host's last word is waited
// for, and what the character has then is saved. It is saved now as well: the program may end before.
bool DadEzuNetworkManager::TakesLeave() {
  constexpr int MAX_MS = 2000;
  if (IsServer() || !IsClientConnected() || !GameInstance::PlayingCharacterEntity()) return false;
  if (takesLeave_) return true;
  Save();
  const auto stop = [this, session = client.Session()](const engine::ResponseHandlerData&, AckCode,
                                                       const engine::EmptyMessage&) {
    if (client.Session() == session) StopNow();
  };
  return takesLeave_ = client.SendRequest(engine::SERVER_CONNECTION, GameNetworkingConsts::LEAVE_GAME, {}, stop,
                                          {.timeoutMs = MAX_MS});
}

// ---------------------------------------------------------------- at the host: authentication

void DadEzuNetworkManager::RegisterMessages() {
  BaseGameNetworkManager::RegisterMessages();
  client.OnMessage(GameNetworkingConsts::PROVE_CHARACTER, this, &DadEzuNetworkManager::HandleProveCharacterAtClient);
  server.OnRequest(GameNetworkingConsts::LEAVE_GAME, this, &DadEzuNetworkManager::HandleLeaveAtServer);
}
void DadEzuNetworkManager::OnPeerConnected(ConnectionId connection) {
  BaseGameNetworkManager::OnPeerConnected(connection);
  challenges_[connection] = engine::NewSecret();
  server.Send(connection, GameNetworkingConsts::PROVE_CHARACTER, {challenges_[connection]});
}

Task<AckCode> DadEzuNetworkManager::DeserializeEnterGameData(ConnectionId connection, engine::OwnedReader reader) {
  const engine::Outbox* line = server.FindOutbox(connection);
  if (!line) co_return AckCode::Success;  // the host's own client
  const std::string publicKey = reader.ReadText(), address = reader.ReadText(), signature = reader.ReadText();
  const std::string id = PlayerCharacterDataExtension::CharacterIdOf(publicKey);
  const bool isHosts = selectedCharacter && id == selectedCharacter->Id();
  const bool isProved = !reader.Failed() && !engine::LanDiscovery::IsAnotherMachine(address) &&
                        engine::IsSignedBy(publicKey, ToBeSigned(challenges_.Get(connection), address), signature);
  const std::string lastGame = reader.ReadText();  // read after the check: some programs of this version send none
  const char* refusal = isHosts || !isProved ? SOMEBODY_ELSES : RejoinError(id, line->address);
  if (refusal) {
    TurnAway(connection, refusal);
    co_return AckCode::Error;
  }
  EndEarlierConnections(connection, id);
  guests_[connection] = {id, lastGame};
  co_return AckCode::Success;
}
void DadEzuNetworkManager::TurnAway(ConnectionId connection, const std::string& textKey) {
  server.Refuse(connection, "comes with a character that can't join: " + textKey);
  DisconnectWithText(connection, textKey);
}

// A character is in the game once, whether it plays or still loads. A player may reconnect long before the old
// connection has timed out, and gets its slot.
void DadEzuNetworkManager::EndEarlierConnections(ConnectionId connection, const std::string& characterId) {
  std::vector<ConnectionId> earlier;
  for (const auto& [other, guest] : guests_)
    if (other != connection && guest.characterId == characterId) earlier.push_back(other);
  for (const ConnectionId other : earlier) {
    KeepLost(other);  // the character may be ready here before that connection has ended
    joiners.Remove(other);
    DisconnectWithText(other, PLAYS_ELSEWHERE);
  }
}

// Lets a guest go on with what it had here. Unless it has stored something in the last seconds: its own program would
// save the storage without that.
void DadEzuNetworkManager::GoOn(Joiner& guest, const Joiner& lost) {
  const auto isSame = [](const CharacterItemPtr& one, const CharacterItemPtr& other) {
    return std::tie(one->dataId, one->level, one->amount) == std::tie(other->dataId, other->level, other->amount);
  };
  if (!std::ranges::equal(guest.storageItems->Items(), lost.storageItems->Items(), isSame)) return;
  const std::string name = guest.character->CharacterName();  // here it may have had a number
  guest.character = lost.character;
  guest.character->SetCharacterName(name);
  guest.summonBuffs = lost.summonBuffs;
}
void DadEzuNetworkManager::KeepLost(ConnectionId connection) {
  constexpr size_t MOST = 100;
  const BasePlayerCharacterEntity* character = FindPlayerCharacter(connection);
  const Guest* guest = guests_.Find(connection);
  if (!character || !guest) return;
  Joiner joiner{.character = AsTakenHome(*character),
                .summonBuffs = PlayerCharacterDataExtension::SummonBuffsOf(character->Summons().Items())};
  joiner.storageItems.emplace();
  if (IServerStorageHandlers* storages = serverHandlers.serverStorageHandlers)
    joiner.storageItems->Assign(storages->GetStorageItems({StorageType::Player, character->Id()}).Items());
  lost_.Remove(guest->characterId);
  if (lost_.Count() == MOST) lost_.Remove(std::string(lost_.begin()->first));
  lost_[guest->characterId] = {challenges_.Get(connection), guest->lastGame, std::move(joiner)};
}

// The guest's character ends with the answer: whatever happened to it later, its player's program wouldn't know.
void DadEzuNetworkManager::HandleLeaveAtServer(const engine::RequestHandlerData& data, const engine::EmptyMessage&,
                                               const engine::RequestResult<engine::EmptyMessage>& result) {
  if (!server.FindOutbox(data.connection)) return;  // the host's own client
  SendAllChanges();
  result(AckCode::Success);
  KeepLost(data.connection);  // the answer may not arrive
  BasePlayerCharacterEntity* character = FindPlayerCharacter(data.connection);
  UnregisterPlayerCharacter(data.connection);
  if (character) character->NetworkDestroy();
  server.Disconnect(data.connection);
}

// While a guest's line is silent, its hero can't defend itself, and what it loses here it loses at home.
void DadEzuNetworkManager::UpdateOnlineCharacter(BasePlayerCharacterEntity& character) {
  BaseGameNetworkManager::UpdateOnlineCharacter(character);
  if (!WillKeep(character) && !character.gameObject->GetComponent<SpawnProtection>())
    character.gameObject->AddComponent<SpawnProtection>().isForSilence = true;
}

// ---------------------------------------------------------------- kicked players

// The host keeps a kicked character out for a while, and its address too, or the player would come back at once with a
// new character. A guest who shares the address and has played here before stays, and may come back.
void DadEzuNetworkManager::KickOut(const BasePlayerCharacterEntity& character) {
  constexpr double SECONDS = 600;
  const engine::Outbox* line = server.FindOutbox(character.ConnectionId());
  if (!line) return;
  for (const std::string& kicked : {character.Id(), line->address})
    keptOutUntil_[kicked] = engine::App::Current().time.realTime + SECONDS;
  DisconnectWithText(character.ConnectionId(), KICKED);
}
const char* DadEzuNetworkManager::RejoinError(const std::string& characterId, const std::string& address) const {
  const auto isOut = [&](const std::string& kicked) {
    const auto found = keptOutUntil_.find(kicked);
    return found != keptOutUntil_.end() && engine::App::Current().time.realTime < found->second;
  };
  if (isOut(characterId)) return KICKED;
  return isOut(address) && !hasPlayedHere_.contains(characterId) ? NEIGHBOUR_KICKED : nullptr;
}

// ---------------------------------------------------------------- and what the guest brings

Task<bool> DadEzuNetworkManager::DeserializeClientReadyData(ConnectionId connection, engine::OwnedReader reader) {
  Joiner joiner{.character = std::make_shared<PlayerCharacterData>()};
  std::vector<CharacterItemPtr> stored;
  const bool isWhole = PlayerCharacterDataExtension::DeserializeCharacterData(*joiner.character, reader);
  engine::ReadWire(reader, joiner.summonBuffs);
  engine::ReadWire(reader, stored);
  const std::string refusal =
      isWhole && !reader.Failed() ? JoinError(connection, *joiner.character) : INVALID_CHARACTER;
  if (!refusal.empty()) {
    TurnAway(connection, refusal);
    co_return false;
  }

  const bool isHost = connection == ClientConnectionId();
  KeepWhatCreaturesCanHave(joiner.summonBuffs);  // the host's own ones may have come home from another host's game
  if (!isHost) {
    ClampCharacter(*joiner.character);
    KeepUsable(stored);
    joiner.storageItems.emplace().Assign(stored);
    Guest& guest = guests_[connection];
    if (guest.name.empty()) {
      const Lost* lost = guest.lastGame.empty() ? nullptr : lost_.Find(guest.characterId);
      if (lost && (guest.lastGame == lost->game || guest.lastGame == lost->lastGame)) GoOn(joiner, lost->joiner);
      guest.name = NameBesideOthers(*joiner.character);  // kept from map to map
      const auto isMember = [&](const PartyData* party) { return party->IsMember(guest.characterId); };
      IServerPartyHandlers* parties = serverHandlers.serverPartyHandlers;
      const bool isInParty = parties && std::ranges::any_of(parties->GetParties(), isMember);
      TellOthers(connection, guest.name + (isInParty ? " has come to play."
                                                     : " has come to play. In a party, you share what you win."));
    }
    joiner.character->SetCharacterName(guest.name);
    hasPlayedHere_.insert(guest.characterId);
  }
  joiner.character->SetUserId(joiner.character->Id());
  joiner.userLevel = enableGmCommands == EnableGmCommandType::Everyone || isHost ? 1 : 0;
  joiners[connection] = std::move(joiner);
  co_return false;  // ready as soon as its character stands in the world
}

std::string DadEzuNetworkManager::JoinError(ConnectionId connection, const PlayerCharacterData& character) const {
  const std::string &id = character.Id(), &name = character.CharacterName();
  const bool isKnown = GameInstance::PlayerCharacters().Has(character.DataId()) &&
                       GameInstance::PlayerCharacterEntities().Has(character.EntityId());
  const bool isOwn = connection == ClientConnectionId();
  if (!isKnown && !isOwn) return UNKNOWN_KIND;
  // The game's limit is for new characters: older ones may have longer names.
  constexpr int32_t ALWAYS_ACCEPTED = 16;
  const int32_t longest = std::max(ALWAYS_ACCEPTED, GameInstance::Singleton()->maxCharacterNameLength);
  const bool isTooLong = !isOwn && engine::Utf16Length(name) > static_cast<size_t>(longest);
  if (id.empty() || name.empty() || isTooLong || !GenericUtils::IsReadable(name) || joiners.Has(connection))
    return INVALID_CHARACTER;
  for (const Vector3& place : {character.CurrentPosition(), character.CurrentRotation(), character.RespawnPosition()})
    if (!EntityMovementFunctions::IsInWorld(place)) return INVALID_CHARACTER;
  return isOwn || guests_.Get(connection).characterId == id ? "" : SOMEBODY_ELSES;
}

// The newcomer's name, with a number while another player here has the same: whispers and commands address players by
// name.
std::string DadEzuNetworkManager::NameBesideOthers(const IPlayerCharacterData& newcomer) const {
  std::set<std::string> taken{engine::FoldCase(selectedCharacter->CharacterName())};
  for (const auto& [connection, guest] : guests_)
    if (guest.characterId != newcomer.Id()) taken.insert(engine::FoldCase(guest.name));
  std::string free = newcomer.CharacterName();
  for (int number = 2; taken.contains(engine::FoldCase(free)); ++number)
    free = engine::Str(newcomer.CharacterName(), ' ', number);
  return free;
}

}  // namespace Kalvora
