// Friends come in, each with his own character, and nobody as somebody else:
//
//   host -> client   whose game it is, and a question (CharacterProof.h)
//   client -> host   he enters: the proof of whose character he brings
//   client -> host   he is ready: the whole character; the buffs of its creatures, an int32 count and each; what it has
//                    stored, the same
#include <algorithm>
#include <map>

#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/base/Alphabets.h"
#include "engine/base/Log.h"
#include "engine/base/Signatures.h"
#include "engine/net/Outbox.h"
#include "entities/Burden.h"
#include "entities/movement/EntityMovementFunctions.h"
#include "gamedata/MapInfo.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/GameSaveSystem.h"
#include "net/GameNetworkingConsts.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerUsers.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using engine::AckCode;
using engine::ConnectionId;
using engine::Task;

// Texts that say why somebody can't come in, or stay.
static constexpr const char* INVALID_CHARACTER = "UI_ERROR_INVALID_CHARACTER_DATA";
static constexpr const char* UNKNOWN_KIND = "UI_LABEL_UNKNOWN_KIND_OF_HERO";
static constexpr const char* SOMEBODY_ELSES = "UI_LABEL_SOMEBODY_ELSES_CHARACTER";
static constexpr const char* TOO_MANY_NEW = "UI_LABEL_TOO_MANY_NEW_CHARACTERS";
static constexpr const char* MISLEADING_NAME = "UI_LABEL_MISLEADING_NAME";
static constexpr const char* HE_IS_BACK = "UI_ERROR_ACCOUNT_LOGGED_IN_BY_OTHER";
static constexpr const char* MAKES_ROOM = "UI_ERROR_KICKED_FROM_SERVER";
static constexpr std::string_view ANOTHER_HOST = "UI_LABEL_ANOTHER_HOST";

static constexpr size_t LONGEST_ID = 100;  // it is kept by those who have played together

static BaseGameSaveSystem& SaveSystem() { return *GameInstance::Singleton()->saveSystem; }

// ---------------------------------------------------------------- at the friend's: whose game it is

static std::string KeyOfHost(const std::string& hostId) { return "KNOWN_HOST_" + hostId; }
static std::string PlaceOfHost(const std::string& hostId) { return "PLACE_OF_HOST_" + hostId; }
bool DadEzuNetworkManager::HasBeenGuestOf(const std::string& hostId) {
  return engine::App::Current().preferences.Has(KeyOfHost(hostId));
}
std::string DadEzuNetworkManager::KnownKeyOf(const std::string& hostId) {
  return engine::App::Current().preferences.GetText(KeyOfHost(hostId));
}
// One machine can announce a friend's name from every address of a network, and trying them all takes an hour. So every
// other attempt goes to the address where that friend was found last.
double DadEzuNetworkManager::AskedInVainAt(const std::string& address, const std::string& hostId) const {
  const auto found = askedInVain_.find({address, hostId});
  const double at = found == askedInVain_.end() ? 0 : found->second;
  const auto isLater = [&](const auto& each) { return each.first.second == hostId && each.second > at; };
  const bool wasLast = at > 0 && std::ranges::none_of(askedInVain_, isLater);
  const bool isHisPlace = engine::App::Current().preferences.GetText(PlaceOfHost(hostId)) == address;
  return isHisPlace && !wasLast ? -1 : at;
}
bool DadEzuNetworkManager::IsWhoHeSays(const ProveCharacterMessage& host) const {
  const std::string known = KnownKeyOf(host.hostId);
  if (host.question.empty()) return false;  // host_.question tells whether it has asked
  // An old character's is the one that it first came with. But that may have been a stranger, who called himself by a
  // friend's id: whoever types the friend's address still gets in, and knows his key from then on.
  const bool isKeyOfHis = PlayerCharacterDataExtension::CharacterIdOf(host.publicKey) == host.hostId || known.empty() ||
                          known == host.publicKey || hostId.empty();
  return isKeyOfHis && host.hostId.size() <= LONGEST_ID && (hostId.empty() || hostId == host.hostId) && IsSigned(host);
}

// ---------------------------------------------------------------- at the friend's: who he is

void DadEzuNetworkManager::OnStartClient(engine::NetworkLink& started) {
  if (!selectedCharacter) selectedCharacter = std::make_shared<PlayerCharacterData>();
  host_ = {};
  brought_ = nullptr;
  BaseGameNetworkManager::OnStartClient(started);
}
void DadEzuNetworkManager::HandleProveCharacterAtClient(const engine::MessageHandlerData&,
                                                        const ProveCharacterMessage& message) {
  if (!host_.question.empty()) return;
  if (!IsServer() && !IsWhoHeSays(message)) {
    StopClient();
    return UISceneGlobal::ShowDisconnectDialog(
        {engine::DisconnectReason::ConnectionRejected, {ANOTHER_HOST.begin(), ANOTHER_HOST.end()}});
  }
  host_ = message;
  EnterGame();
}

void DadEzuNetworkManager::SerializeEnterGameData(ByteWriter& writer) {
  secret_ = WriteProof(writer, selectedCharacter->Id(), host_.question, SaveSystem().SecretOf(*selectedCharacter));
  if (engine::Outbox* line = client.FindOutbox(engine::SERVER_CONNECTION)) line->hearsUnder = SealOfHost(secret_);
}
void DadEzuNetworkManager::HandleEnterGameResponse(const engine::ResponseHandlerData& data, AckCode code,
                                                   const engine::EnterGameResponse& response) {
  if (engine::Outbox* line = client.FindOutbox(engine::SERVER_CONNECTION)) {
    line->saysUnder = SealOfGuest(secret_);
    if (code == AckCode::Success) {
      engine::App::Current().preferences.SetText(KeyOfHost(host_.hostId), host_.publicKey);
      engine::App::Current().preferences.SetText(PlaceOfHost(host_.hostId), networkAddress);
      askedInVain_.erase({networkAddress, host_.hostId});
    }
  }
  // Not before: whoever isn't let in, as into his own game, leaves the character to the window that plays it.
  if (code == AckCode::Success) SaveSystem().TakeCharacter(*selectedCharacter);
  BaseGameNetworkManager::HandleEnterGameResponse(data, code, response);
}

void DadEzuNetworkManager::SerializeClientReadyData(ByteWriter& writer) {
  GameInstance::SelectedCharacterId() = selectedCharacter->Id();
  GameInstance::SetPlayingCharacter(selectedCharacter);
  selectedCharacterStorageItems_.Clear();  // a host has loaded them with all that is in its world
  if (!IsServer()) selectedCharacterStorageItems_ = SaveSystem().LoadPlayerStorage(selectedCharacter.get());
  if (!brought_) brought_ = selectedCharacter, broughtStorageItems_ = selectedCharacterStorageItems_.Items();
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
  unasked_.push_back(connection);
  AskNewcomers();
}
// A few in a step: the keys for a hundred who come at once take long.
void DadEzuNetworkManager::AskNewcomers() {
  for (; !unasked_.empty(); unasked_.pop_front()) {
    const ConnectionId connection = unasked_.front();
    if (!server.IsConnected(connection)) continue;
    if (!questionsLeft_.TakeOne(engine::App::Current().time.realTime)) return;
    questions_[connection] = engine::NewSecret();
    server.Send(connection, GameNetworkingConsts::PROVE_CHARACTER,
                AskAsHost(selectedCharacter->Id(), QuestionTo(connection), SaveSystem().SecretOf(*selectedCharacter)));
  }
}
std::string DadEzuNetworkManager::QuestionTo(ConnectionId connection) const {
  return engine::HalfOf(questions_.Get(connection));
}

// One that belongs to a key is that key's. Any other, of an old character, belongs to the key that it first came with.
bool DadEzuNetworkManager::MayPlay(const CharacterProof& guest) const {
  const std::string &id = guest.characterId, &publicKey = guest.publicKey;
  if (PlayerCharacterDataExtension::CharacterIdOf(publicKey) == id) return true;
  if (const KnownCharacter* known = guestBook_.Find(id)) return known->publicKey == publicKey;
  return std::ranges::none_of(
      guests_, [&](const auto& each) { return each.second.characterId == id && each.second.publicKey != publicKey; });
}
bool DadEzuNetworkManager::IsHis(ConnectionId connection, const CharacterProof& proof) const {
  const bool isHosts = selectedCharacter && proof.characterId == selectedCharacter->Id();
  return MayPlay(proof) && !isHosts && IsSigned(proof, QuestionTo(connection));
}

Task<AckCode> DadEzuNetworkManager::DeserializeEnterGameData(ConnectionId connection, engine::OwnedReader reader) {
  engine::Outbox* line = server.FindOutbox(connection);
  if (!line) co_return AckCode::Success;  // the host himself
  CharacterProof proof;
  engine::ReadWire(reader, proof);
  const std::string secret = engine::SharedSecret(questions_.Get(connection), proof.half);
  const char* refusal = secret.empty() || reader.Failed() || !IsHis(connection, proof) ? SOMEBODY_ELSES : nullptr;
  // Each may build, speak and found guilds like any other, and is remembered: nobody brings them by the hundred.
  if (!refusal && !guestBook_.Find(proof.characterId) && !MayBurden(AddressOf(connection), Burden::NewCharacter))
    refusal = TOO_MANY_NEW;
  if (refusal) {
    TurnAway(connection, refusal);
    co_return AckCode::Error;
  }
  guests_[connection] = proof;
  line->hearsUnder = SealOfGuest(secret);
  line->saysUnder = SealOfHost(secret);
  // Again, now that it is sealed: what the guest heard of the map before, anybody may have said.
  if (const BaseMapInfo* map = CurrentMapInfo())
    server.Send(connection, GameNetworkingConsts::UPDATE_MAP_INFO, {map->Id()});
  co_return AckCode::Success;
}
void DadEzuNetworkManager::TurnAway(ConnectionId connection, const std::string& textKey) {
  server.Refuse(connection, "comes with a character that can't join: " + textKey);
  SendAway(connection, textKey);
}

// All places are taken: sends somebody away for a newcomer, the first of these that there is.
//   - himself, when his line has broken and he still seems to be here
//   - the last to come from one machine, when that has more than half of all places: it would shut all others out
//   - for a friend of earlier evenings the last new face, when these have more than half
//   - for one who was at home then also the last who has only looked in: one machine can have many addresses in its
//     network, and have come by each of them before
bool DadEzuNetworkManager::MakeRoomFor(ConnectionId connection, engine::OwnedReader reader) {
  CharacterProof proof;
  engine::ReadWire(reader, proof);
  if (reader.Failed() || !IsHis(connection, proof)) return false;
  const bool isFriend = guestBook_.IsFriend(proof.characterId), isOldFriend = guestBook_.IsOldFriend(proof.characterId);
  std::vector<ConnectionId> newer;                            // than he
  std::map<std::string, std::vector<ConnectionId>> machines;  // with those who would make room for him
  for (const engine::NetworkPlayer* player : Players()) {
    const CharacterProof* guest = guests_.Find(player->connection);
    const engine::Outbox* line = server.FindOutbox(player->connection);
    if (!guest || !line || line->hasToGo) continue;
    if (guest->characterId == proof.characterId) return SendAway(player->connection, HE_IS_BACK), true;
    const bool isStranger = !guestBook_.IsFriend(guest->characterId);
    if (isOldFriend ? !guestBook_.IsOldFriend(guest->characterId) : isFriend && isStranger)
      newer.push_back(player->connection);
    if (isStranger || isFriend) machines[AddressOf(player->connection)].push_back(player->connection);
  }
  const auto isMost = [&](const std::vector<ConnectionId>& some) { return 2 * std::ssize(some) > maxConnections; };
  const size_t own = machines[AddressOf(connection)].size();
  for (const auto& [address, players] : machines)
    if (isMost(players) && players.size() > own + 1) return SendAway(players.back(), MAKES_ROOM), true;
  return isMost(newer) && (SendAway(newer.back(), MAKES_ROOM), true);
}

// ---------------------------------------------------------------- and whom he brings

Task<bool> DadEzuNetworkManager::DeserializeClientReadyData(ConnectionId connection, engine::OwnedReader reader) {
  // A changed program may bring thousands of small things, which hold up the game while they are read: not again and
  // again.
  constexpr size_t MUCH = 32 << 10;
  if (reader.Left() > MUCH && !MayBurden(AddressOf(connection), Burden::NewCharacter)) {
    TurnAway(connection, TOO_MANY_NEW);
    co_return false;
  }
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
    CallApart(*joiner.character);
    guestBook_.Remember(id, guests_.Get(connection).publicKey, name);
  }
  EndEarlierConnection(connection, id);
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
  if (id.empty() || id.size() > LONGEST_ID || !hasName || joiners.Has(connection)) return INVALID_CHARACTER;
  for (const Vector3& place : {character.CurrentPosition(), character.CurrentRotation(), character.RespawnPosition()})
    if (!EntityMovementFunctions::IsInWorld(place)) return INVALID_CHARACTER;
  if (connection == ClientConnectionId()) return "";
  if (!GenericUtils::MayBeCalled(name)) return MISLEADING_NAME;
  const CharacterProof guest = guests_.Get(connection);
  return guest.characterId == id && MayPlay(guest) ? "" : SOMEBODY_ELSES;  // whose it is may have come since he entered
}

// Gives one of two namesakes another name: they would get each other's whispers, and speak as each other. It is the
// newcomer, unless it is his own name, and not the host's; also when the other one is a friend who is away. Nobody is
// shut out, or a stranger who calls himself like a friend could keep her from her friends' game.
void DadEzuNetworkManager::CallApart(PlayerCharacterData& newcomer) {
  const auto isHisOwn = [&](const IPlayerCharacterData& who) {
    return guestBook_.IsHisName(who.Id(), who.CharacterName());
  };
  const bool isOwn = isHisOwn(newcomer);
  const auto isNamesake = [&](const IPlayerCharacterData& other) {
    return other.Id() != newcomer.Id() && engine::LookAlike(other.CharacterName(), newcomer.CharacterName()) &&
           !(isOwn && isHisOwn(other));
  };
  std::vector<ConnectionId> namesakes;
  for (const auto& [other, joiner] : joiners)
    if (isNamesake(*joiner.character)) namesakes.push_back(other);
  if (const IServerUserHandlers* users = serverHandlers.serverUserHandlers)
    for (const BasePlayerCharacterEntity* other : users->GetPlayerCharacters())
      if (isNamesake(*other)) namesakes.push_back(other->ConnectionId());
  const bool isHosts = selectedCharacter && isNamesake(*selectedCharacter);
  const bool isOthers = !namesakes.empty() || guestBook_.IsNameOfFriend(newcomer.CharacterName());
  if (isHosts || (isOthers && !isOwn)) newcomer.SetCharacterName(NameBeside(newcomer.CharacterName()));
  else
    for (const ConnectionId other : namesakes) CallDifferently(other);
}

std::string DadEzuNetworkManager::NameBeside(const std::string& name) const {
  std::vector<std::string> taken{selectedCharacter->CharacterName()};
  for (const auto& [connection, joiner] : joiners) taken.push_back(joiner.character->CharacterName());
  for (const BasePlayerCharacterEntity* player : serverHandlers.serverUserHandlers->GetPlayerCharacters())
    taken.push_back(player->CharacterName());
  for (int number = 2;; ++number) {
    const std::string beside = engine::Str(name, ' ', number);
    const auto isIt = [&](const std::string& each) { return engine::LookAlike(each, beside); };
    if (std::ranges::none_of(taken, isIt) && !guestBook_.IsNameOfFriend(beside)) return beside;
  }
}

// Renames somebody who plays under a newcomer's own name; in his own game he keeps it. He isn't sent away for it: a
// stranger who had taken a friend's name before she was ever here could have her thrown out again and again.
void DadEzuNetworkManager::CallDifferently(ConnectionId connection) {
  const auto call = [&](IPlayerCharacterData& who) { who.SetCharacterName(NameBeside(who.CharacterName())); };
  if (const Joiner* joiner = joiners.Find(connection)) return call(*joiner->character);
  IServerUserHandlers& users = *serverHandlers.serverUserHandlers;
  BasePlayerCharacterEntity* player = users.TryGetPlayerCharacter(connection);
  if (!player) return;
  call(*player);
  users.RemovePlayerCharacter(connection);  // it finds them by their names
  users.AddPlayerCharacter(connection, *player);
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
