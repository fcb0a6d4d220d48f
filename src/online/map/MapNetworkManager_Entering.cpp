// Players come to a map server, and leave it:
//
//   server -> player   a challenge that nobody has heard before
//   player -> server   enters: an account, a proof that the player's program has its token, made for this challenge, and
//                      one of its characters, which is on this map, or was sent to this instance. Wrong: the server
//                      refuses
//   player -> server   is ready: the same texts, checked again. The character is taken out of the database, and stands
//                      where it was
//   the line ends      the character stands there for some seconds more. The player may come back to it; or else it is
//                      saved and leaves the world
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "entities/PlayerRateLimits.h"
#include "gamedata/MapInfo.h"
#include "inventory/PlayerProgress.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "online/database/AccessTokens.h"
#include "online/lobby/MMOClientInstance.h"
#include "online/map/MMOServerGuildMessageHandlers.h"
#include "online/map/MMOServerPartyMessageHandlers.h"
#include "online/map/MapNetworkManager.h"
#include "online/map/MapPersistence.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;

static double Now() { return engine::App::Current().time.unscaledTime; }

// ---------------------------------------------------------------- at the client

void MapNetworkManager::OnStartClient(engine::NetworkLink& started) {
  challenge_.clear();
  BaseGameNetworkManager::OnStartClient(started);
}
void MapNetworkManager::HandleChallengeAtClient(const engine::MessageHandlerData&,
                                                const ProveCharacterMessage& message) {
  if (!challenge_.empty()) return;
  challenge_ = message.challenge;
  EnterGame();
}
// Not encrypted: it can be read on the way.
void MapNetworkManager::WriteCredentials(ByteWriter& writer) const {
  for (const std::string& text :
       {GameInstance::UserId(), ProveToken(GameInstance::UserToken(), challenge_), GameInstance::SelectedCharacterId()})
    writer.Write(text);
}
void MapNetworkManager::SerializeEnterGameData(ByteWriter& writer) { WriteCredentials(writer); }
void MapNetworkManager::SerializeClientReadyData(ByteWriter& writer) { WriteCredentials(writer); }

void MapNetworkManager::HandleEnterGameResponse(const engine::ResponseHandlerData& data, AckCode code,
                                                const engine::EnterGameResponse& response) {
  BaseGameNetworkManager::HandleEnterGameResponse(data, code, response);
  if (MMOClientInstance* player = MMOClientInstance::Singleton(); player && code == AckCode::Success)
    player->StopCentralClient();
}

// ---------------------------------------------------------------- authentication

std::string MapNetworkManager::ChallengeFor(ConnectionId connection) const {
  return DigestOf(engine::Str(challenges_, ' ', connection));
}
void MapNetworkManager::OnPeerConnected(ConnectionId connection) {
  BaseGameNetworkManager::OnPeerConnected(connection);
  server.Send(connection, GameNetworkingConsts::PROVE_CHARACTER, {ChallengeFor(connection)});
}

// NONE when the player may enter. Refused when the database doesn't respond.
Task<UITextKeys> MapNetworkManager::EntryError(ConnectionId connection, EntryCredentials credentials) {
  if (!database || !CurrentMapInfo()) co_return UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  const auto token = co_await database->ValidateAccessTokenAsync({credentials.userId, credentials.proof},
                                                                 AddressOf(connection), ChallengeFor(connection));
  if (token.code == AckCode::Timeout) co_return UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (token.code != AckCode::Success || !token.response.IsPass) co_return UITextKeys::UI_ERROR_INVALID_USER_TOKEN;
  const auto found = co_await database->ReadCharacterAsync({credentials.userId, credentials.characterId});
  if (found.code == AckCode::Timeout) co_return UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  const PlayerCharacterPtr& character = found.response.CharacterData;
  if (found.code != AckCode::Success || !character || character->Id() != credentials.characterId)
    co_return UITextKeys::UI_ERROR_CHARACTER_NOT_FOUND;
  PlayerCharacterDataExtension::PutOnKnownMap(*character);
  if (!IsPlaceOf(*character) && !residents_.Has(character->Id())) co_return UITextKeys::UI_ERROR_NOT_ALLOWED;

  // An account plays one character at a time. The message that another one has left may still be in flight, so it is
  // waited for.
  const auto playsAnother = [&] {
    for (const auto& [id, resident] : residents_)
      if (id != credentials.characterId && resident.told.userId == credentials.userId) return true;
    for (const auto& [id, other] : others_)
      if (id != credentials.characterId && other.userId == credentials.userId) return true;
    return false;
  };
  constexpr double PATIENCE_SECONDS = 2;
  for (const double until = Now() + PATIENCE_SECONDS; playsAnother() && Now() < until;) co_await engine::NextFrame();
  co_return playsAnother() ? UITextKeys::UI_ERROR_ALREADY_LOGGED_IN : UITextKeys::NONE;
}
// Whether a character belongs on this map. An instance takes only characters that a portal has sent there.
bool MapNetworkManager::IsPlaceOf(const PlayerCharacterData& character) const {
  if (!IsInstanceMap()) return CurrentMapInfo()->Id() == character.CurrentMapName();
  return sentHere_.Has(character.Id());
}
void MapNetworkManager::HandleExpectCharacters(const engine::RequestHandlerData&, const RequestSpawnMapMessage& asked,
                                               const engine::RequestResult<ResponseSpawnMapMessage>& result) {
  const bool isMeant = IsInstanceMap() && asked.instanceId == MapInstanceId;
  if (isMeant)
    for (const std::string& id : engine::Split(asked.requestId, '|')) sentHere_.Expect(id);
  result(isMeant ? AckCode::Success : AckCode::Error, {{}, asked.instanceId, asked.requestId});
}

// Whether the newcomer's character is here, on another map, or has just left one: it comes through a portal, or its
// player reconnects.
bool MapNetworkManager::IsInGame(ConnectionId newcomer) const {
  const std::string id = entered_.Get(newcomer).characterId;
  return residents_.Has(id) || others_.Has(id) || travellers_.Has(id);
}

Task<AckCode> MapNetworkManager::DeserializeEnterGameData(ConnectionId connection, engine::OwnedReader reader) {
  EntryCredentials credentials;
  engine::ReadWire(reader, credentials);
  const UITextKeys refusal =
      reader.Failed() ? UITextKeys::UI_ERROR_INVALID_USER_TOKEN : co_await EntryError(connection, credentials);
  if (refusal != UITextKeys::NONE) {
    // Doesn't log names sent by the newcomer: they may be long, or forge log lines.
    engine::LogInfo("MapNetworkManager",
                    engine::Str("connection ", connection, " is refused: ", engine::EnumName(refusal)));
    DisconnectWithText(connection, engine::EnumName(refusal));
    co_return AckCode::Error;
  }
  if (!server.IsConnected(connection)) co_return AckCode::Error;
  // Ends an earlier connection of the same account, which may be a lost one that hasn't timed out yet. That frees its
  // slot for the new one.
  for (const auto& [other, earlier] : entered_)
    if (earlier.userId == credentials.userId) DisconnectWithText(other, "UI_ERROR_ACCOUNT_LOGGED_IN_BY_OTHER");
  constexpr double TO_LOAD_SECONDS = 120;
  entered_[connection] = credentials;
  if (IsInstanceMap()) sentHere_.Expect(credentials.characterId, TO_LOAD_SECONDS);
  co_return AckCode::Success;
}

Task<bool> MapNetworkManager::DeserializeClientReadyData(ConnectionId connection, engine::OwnedReader reader) {
  EntryCredentials credentials;
  engine::ReadWire(reader, credentials);
  const EntryCredentials* entered = entered_.Find(connection);
  UITextKeys refusal = UITextKeys::UI_ERROR_INVALID_USER_TOKEN;
  if (!reader.Failed() && entered && *entered == credentials) refusal = co_await EntryError(connection, credentials);

  const std::string& id = credentials.characterId;
  const auto isHere = [&] { return entered_.Has(connection); };
  while (refusal == UITextKeys::NONE && isHere() && residents_.Has(id)) {  // from an earlier connection
    if (GiveBackTo(connection, id)) co_return true;
    co_await engine::NextFrame();
    if (isHere() && !residents_.Has(id))
      refusal = co_await EntryError(connection, credentials);  // the character may be on another map now
  }
  if (!isHere()) co_return false;
  if (refusal == UITextKeys::NONE) {
    residents_[id].state = State::Loading;
    std::optional<Joiner> joiner = co_await TakeCharacter(credentials);
    if (joiner) {
      joiners[connection] = std::move(*joiner);
      co_return false;  // ready as soon as the character stands in the world
    }
    residents_.Remove(id);
    refusal = UITextKeys::UI_ERROR_ALREADY_LOGGED_IN;
  }
  DisconnectWithText(connection, engine::EnumName(refusal));
  co_return false;
}

// ---------------------------------------------------------------- the player's character

Task<std::optional<BaseGameNetworkManager::Joiner>> MapNetworkManager::TakeCharacter(EntryCredentials credentials) {
  // The map server where it was before may still be saving it, or may have died.
  constexpr double PATIENCE_SECONDS = 2 * TAKEN_SECONDS;
  constexpr int PAUSE_MS = 500;
  MapPersistence::Loaded loaded = co_await persistence_->Take(credentials.userId, credentials.characterId);
  for (const double until = Now() + PATIENCE_SECONDS; loaded.isTaken && Now() < until;) {
    co_await engine::Delay(PAUSE_MS, engine::Clock::Unscaled);
    loaded = co_await persistence_->Take(credentials.userId, credentials.characterId);
  }
  if (!loaded.character) co_return std::nullopt;

  PlayerCharacterData& character = *loaded.character;
  PlayerCharacterDataExtension::PutOnKnownMap(character);
  // Loads its party and guild. Later changes are sent to all map servers.
  co_await gameObject->GetComponent<MMOServerPartyMessageHandlers>()->MakeKnown(character.PartyId(), character.Id());
  co_await gameObject->GetComponent<MMOServerGuildMessageHandlers>()->MakeKnown(character.GuildId(), character.Id());
  Joiner joiner{.character = loaded.character, .summonBuffs = std::move(loaded.summonBuffs)};
  const auto level = co_await persistence_->Ask({}, DatabaseRequestTypes::RequestGetUserLevel, {credentials.userId});
  joiner.userLevel = level.response.UserLevel;
  if (IsInstanceMap()) {  // in the database it stays before the portal
    residents_[character.Id()].savedPlace = {character.CurrentMapName(), character.CurrentPosition()};
    character.SetCurrentMapName(CurrentMapInfo()->Id());
    character.SetCurrentPosition(MapInstanceWarpToPosition);
    if (MapInstanceWarpOverrideRotation) character.SetCurrentRotation(MapInstanceWarpToRotation);
  }
  co_return joiner;
}

void MapNetworkManager::RegisterPlayerCharacter(ConnectionId connection, Player& character) {
  BaseGameNetworkManager::RegisterPlayerCharacter(connection, character);
  Resident& resident = residents_[character.Id()];
  if (std::exchange(resident.state, State::Playing) != State::Loading) return;  // it was here already
  character.Identity().outlivesOwner = true;
  persistence_->Add(character);
  others_.Remove(character.Id());
  NoteActivity(character);
  resident.character = &character;
  resident.told = Summary(character);
  UpdateMapUser(UpdateUserCharacterMessage::UpdateType::Add, resident.told);
}

// ---------------------------------------------------------------- the player's connection is lost

void MapNetworkManager::OnPeerDisconnected(ConnectionId connection, const engine::DisconnectInfo& info) {
  entered_.Remove(connection);
  Player* character = serverHandlers.serverUserHandlers->TryGetPlayerCharacter(connection);
  UnregisterPlayerCharacter(connection);
  if (character) WaitForPlayer(*character);
  BaseGameNetworkManager::OnPeerDisconnected(connection, info);
}
void MapNetworkManager::HandleNotSpawned(ConnectionId connection, const Joiner& joiner) {
  DisconnectWithText(connection, "UI_ERROR_INVALID_CHARACTER_DATA");
  ReleaseCharacter(joiner.character->Id()).Forget();
}
Task<> MapNetworkManager::ReleaseCharacter(std::string characterId) {
  co_await persistence_->ReleaseCharacter(characterId);
  Forget(characterId);
}
void MapNetworkManager::WaitForPlayer(Player& character) {
  character.Dealing().Cancel();
  character.StopMove();
  Resident& resident = residents_[character.Id()];
  resident.state = State::Alone;
  resident.aloneUntil = Now() + static_cast<double>(playerCharacterDespawnMillisecondsDelay) / 1000;
}

bool MapNetworkManager::GiveBackTo(ConnectionId connection, const std::string& characterId) {
  const Resident* resident = residents_.Find(characterId);
  Player* character = resident && resident->state == State::Alone ? resident->character.Get() : nullptr;
  if (!character) return false;
  character->Identity().SetOwner(connection);
  if (IVehicleEntity* vehicle = character->PassengingVehicleEntity();
      vehicle && VehicleEntityExtension::IsDriver(vehicle, character->PassengingVehicleSeatIndex()))
    vehicle->Entity()->Identity().SetOwner(connection);
  RegisterPlayerCharacter(connection, *character);
  FindGroups(*character);  // which may have put the character out meanwhile
  SendGroups(*character);
  LookAtRights(character->UserId()).Forget();  // the player may have been muted
  return true;
}

// Saves a character whose player hasn't come back, and takes it out of the world.
Task<> MapNetworkManager::SaveAndRemove(Ref<Player> character) {
  const std::string id = character->Id();
  residents_[id].state = State::Leaving;
  Freeze(*character, true);
  co_await persistence_->Leave(character);
  if (character) character->NetworkDestroy();
  Forget(id);
  const bool isComingBack =
      std::ranges::any_of(entered_, [&](const auto& each) { return each.second.characterId == id; });
  if (!isComingBack) sentHere_.Forget(id);
}
void MapNetworkManager::Forget(const std::string& characterId) {
  travellers_.Expect(characterId);
  if (const Resident* resident = residents_.Find(characterId); resident && resident->state != State::Loading)
    UpdateMapUser(UpdateUserCharacterMessage::UpdateType::Remove, resident->told);
  residents_.Remove(characterId);
}

// Takes a character out of the world that another map server has by now, as it was saved last.
void MapNetworkManager::RemoveTaken(Player& character) {
  const std::string id = character.Id();
  const ConnectionId connection = character.ConnectionId();
  if (connection != engine::NO_CONNECTION) {
    UnregisterPlayerCharacter(connection);
    DisconnectWithText(connection, "UI_ERROR_ACCOUNT_LOGGED_IN_BY_OTHER");
  }
  character.NetworkDestroy();
  Forget(id);
}

}  // namespace Kalvora::MMO
