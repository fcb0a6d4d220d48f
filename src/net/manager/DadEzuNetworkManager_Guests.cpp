// Friends come in, each with his own character, and nobody with somebody else's:
//
//   host -> client   a question that nobody has heard before
//   client -> host   he enters: the public key that his character's id is made of, and the question, signed with it
//   client -> host   he is ready: the whole character; the buffs of its creatures, an int32 count and each; what it has
//                    stored, the same
#include <algorithm>

#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/base/Signatures.h"
#include "engine/base/Text.h"
#include "engine/base/Utf8.h"
#include "entities/movement/EntityMovementFunctions.h"
#include "gamedata/MapInfo.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/GameSaveSystem.h"
#include "net/GameNetworkingConsts.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerUsers.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using engine::AckCode;
using engine::ConnectionId;
using engine::Task;

// Texts that say why somebody can't come in, or stay.
static constexpr const char* INVALID_CHARACTER = "UI_ERROR_INVALID_CHARACTER_DATA";
static constexpr const char* UNKNOWN_KIND = "UI_LABEL_UNKNOWN_KIND_OF_HERO";
static constexpr const char* SOMEBODY_ELSES = "UI_LABEL_SOMEBODY_ELSES_CHARACTER";
static constexpr const char* HE_IS_BACK = "UI_ERROR_ACCOUNT_LOGGED_IN_BY_OTHER";

static BaseGameSaveSystem& SaveSystem() { return *GameInstance::Singleton()->saveSystem; }

// ---------------------------------------------------------------- at the friend's

void DadEzuNetworkManager::OnStartClient(engine::NetworkLink& started) {
  if (!selectedCharacter) selectedCharacter = std::make_shared<PlayerCharacterData>();
  ownName_ = selectedCharacter->CharacterName();
  question_.clear();
  BaseGameNetworkManager::OnStartClient(started);
}
void DadEzuNetworkManager::HandleProveCharacterAtClient(const engine::MessageHandlerData&,
                                                        const ProveCharacterMessage& message) {
  if (!std::exchange(question_, message.question).empty()) return;
  EnterGame();
}

// What is signed names the host's address, as the guest knows it: whoever passes on another host's question gets an
// answer that is good for himself alone.
static std::string ToBeSigned(const std::string& question, const std::string& hostAddress) {
  return engine::Str(question, " at ", hostAddress);
}
void DadEzuNetworkManager::SerializeEnterGameData(ByteWriter& writer) {
  const std::string secret = SaveSystem().SecretOf(*selectedCharacter);
  for (const std::string& text :
       {engine::PublicKeyOf(secret), networkAddress, engine::Sign(secret, ToBeSigned(question_, networkAddress))})
    writer.Write(text);
}
void DadEzuNetworkManager::HandleEnterGameResponse(const engine::ResponseHandlerData& data, AckCode code,
                                                   const engine::EnterGameResponse& response) {
  question_.clear();
  // Not before: whoever isn't let in, as into his own game, leaves the character to the window that plays it.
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

// ---------------------------------------------------------------- at the host's: who he is

void DadEzuNetworkManager::RegisterMessages() {
  BaseGameNetworkManager::RegisterMessages();
  client.OnMessage(GameNetworkingConsts::PROVE_CHARACTER, this, &DadEzuNetworkManager::HandleProveCharacterAtClient);
}
void DadEzuNetworkManager::OnPeerConnected(ConnectionId connection) {
  BaseGameNetworkManager::OnPeerConnected(connection);
  questions_[connection] = engine::NewSecret();
  server.Send(connection, GameNetworkingConsts::PROVE_CHARACTER, {questions_[connection]});
}

Task<AckCode> DadEzuNetworkManager::DeserializeEnterGameData(ConnectionId connection, engine::OwnedReader reader) {
  if (connection == ClientConnectionId() || !server.FindOutbox(connection)) co_return AckCode::Success;  // the host
  const std::string publicKey = reader.ReadText(), address = reader.ReadText(), signature = reader.ReadText();
  const std::string id = PlayerCharacterDataExtension::CharacterIdOf(publicKey);
  const bool isHosts = selectedCharacter && id == selectedCharacter->Id();
  if (reader.Failed() || isHosts || engine::LanDiscovery::IsAnotherMachine(address) ||
      !engine::IsSignedBy(publicKey, ToBeSigned(questions_.Get(connection), address), signature)) {
    TurnAway(connection, SOMEBODY_ELSES);
    co_return AckCode::Error;
  }
  EndEarlierConnection(connection, id);
  guests_[connection] = id;
  co_return AckCode::Success;
}
void DadEzuNetworkManager::TurnAway(ConnectionId connection, const std::string& textKey) {
  server.Refuse(connection, "comes with a character that can't join: " + textKey);
  SendAway(connection, textKey);
}

// ---------------------------------------------------------------- and whom he brings

Task<bool> DadEzuNetworkManager::DeserializeClientReadyData(ConnectionId connection, engine::OwnedReader reader) {
  Joiner joiner{.character = std::make_shared<PlayerCharacterData>()};
  std::vector<CharacterItemPtr> stored;
  const bool isWhole = PlayerCharacterDataExtension::DeserializeCharacterData(*joiner.character, reader);
  engine::ReadWire(reader, joiner.summonBuffs);
  engine::ReadWire(reader, stored);
  const std::string id = joiner.character->Id(), name = joiner.character->CharacterName();
  const std::string refusal =
      isWhole && !reader.Failed() ? WhyNotJoin(connection, *joiner.character) : INVALID_CHARACTER;
  if (!refusal.empty()) {
    TurnAway(connection, refusal);
    co_return false;
  }

  const bool isHost = connection == ClientConnectionId();
  KeepWhatCreaturesCanHave(joiner.summonBuffs);  // the host's own may have come home from another's game
  if (!isHost) {
    KeepWhatOneCanHave(*joiner.character);
    KeepUsable(stored);
    joiner.storageItems.emplace().Assign(stored);
    joiner.character->SetCharacterName(NameBeside(*joiner.character));
  }
  joiner.character->SetUserId(id);
  joiner.userLevel = enableGmCommands == EnableGmCommandType::Everyone || isHost ? 1 : 0;
  joiners[connection] = std::move(joiner);
  co_return false;  // ready as soon as its character stands in the world
}

std::string DadEzuNetworkManager::WhyNotJoin(ConnectionId connection, const PlayerCharacterData& character) const {
  const std::string &id = character.Id(), &name = character.CharacterName();
  const bool isKnown = GameInstance::PlayerCharacters().Has(character.DataId()) &&
                       GameInstance::PlayerCharacterEntities().Has(character.EntityId());
  if (!isKnown && connection != ClientConnectionId()) return UNKNOWN_KIND;
  const auto longestName = static_cast<size_t>(std::max(0, GameInstance::Singleton()->maxCharacterNameLength));
  const bool hasName = !name.empty() && engine::Utf16Length(name) <= longestName && GenericUtils::IsReadable(name);
  if (id.empty() || !hasName || joiners.Has(connection)) return INVALID_CHARACTER;
  for (const Vector3& place : {character.CurrentPosition(), character.CurrentRotation(), character.RespawnPosition()})
    if (!EntityMovementFunctions::IsInWorld(place)) return INVALID_CHARACTER;
  return connection == ClientConnectionId() || guests_.Get(connection) == id ? "" : SOMEBODY_ELSES;
}

// Namesakes would get each other's whispers, and commands that name one would mean the other.
std::string DadEzuNetworkManager::NameBeside(const IPlayerCharacterData& newcomer) const {
  std::set<std::string> taken{engine::FoldCase(selectedCharacter->CharacterName())};
  const auto take = [&](const IPlayerCharacterData& other) {
    if (other.Id() != newcomer.Id()) taken.insert(engine::FoldCase(other.CharacterName()));
  };
  for (const auto& [connection, joiner] : joiners) take(*joiner.character);
  for (const BasePlayerCharacterEntity* player : serverHandlers.serverUserHandlers->GetPlayerCharacters())
    take(*player);
  std::string free = newcomer.CharacterName();
  for (int number = 2; taken.contains(engine::FoldCase(free)); ++number)
    free = engine::Str(newcomer.CharacterName(), ' ', number);
  return free;
}

// A character is in the game once. A player whose line has broken comes back long before the host has given up waiting
// for him.
void DadEzuNetworkManager::EndEarlierConnection(ConnectionId connection, const std::string& characterId) {
  std::vector<ConnectionId> earlier;
  for (const auto& [other, joiner] : joiners)
    if (joiner.character->Id() == characterId) earlier.push_back(other);
  const IServerUserHandlers* users = serverHandlers.serverUserHandlers;
  if (const auto playing = users ? users->TryGetConnectionId(characterId) : std::nullopt) earlier.push_back(*playing);
  for (const ConnectionId other : earlier) {
    if (other == connection) continue;
    joiners.Remove(other);
    SendAway(other, HE_IS_BACK);
  }
}

}  // namespace Kalvora
