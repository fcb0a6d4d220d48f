// The characters of a logged-in player, and the way to the map server where one of them is.
#include <algorithm>
#include <functional>

#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "core/NewNames.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/NameRules.h"
#include "engine/object/App.h"
#include "entities/PlayerRateLimits.h"
#include "gamedata/MapInfo.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/PlayerProgress.h"
#include "online/cluster/ClusterServer.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/lobby/LobbySession.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;

Task<> CentralNetworkManager::HandleRequestCharacters(LobbySession& session, const EmptyMessage&,
                                                      ResponseCharactersMessage& answer) {
  answer.message = UITextKeys::UI_ERROR_NOT_LOGGED_IN;
  if (!session.HasLoggedIn()) co_return;
  const auto turn = co_await reading_.Turn(session.address);
  auto found = co_await database->ReadCharactersAsync({session.user.userId});
  answer.message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (found.code != AckCode::Success) co_return;
  answer.message = UITextKeys::NONE;
  answer.characters = std::move(found.response.List);
}

// ---------------------------------------------------------------- creating and deleting

// A body that players can have, of a class that it can be.
static bool CanBegin(const RequestCreateCharacterMessage& asked) {
  const BasePlayerCharacterEntity* body = GameInstance::PlayerCharacterEntities().Get(asked.entityId);
  const PlayerCharacter* type = GameInstance::PlayerCharacters().Get(asked.dataId);
  return body && type && std::ranges::count(body->characterDatabases, type) > 0 &&
         (asked.factionId == 0 || GameInstance::Factions().Has(asked.factionId));
}

Task<> CentralNetworkManager::HandleRequestCreateCharacter(LobbySession& session,
                                                           const RequestCreateCharacterMessage& asked,
                                                           ResponseCreateCharacterMessage& answer) {
  const std::string name(engine::Trim(GenericUtils::OneLine(asked.characterName)));
  const auto length = static_cast<int64_t>(engine::Utf16Length(name));
  if (!session.HasLoggedIn()) answer.message = UITextKeys::UI_ERROR_NOT_LOGGED_IN;
  else if (length < minCharacterNameLength) answer.message = UITextKeys::UI_ERROR_CHARACTER_NAME_TOO_SHORT;
  else if (length > maxCharacterNameLength) answer.message = UITextKeys::UI_ERROR_CHARACTER_NAME_TOO_LONG;
  else if (!NameError(name).empty() || !CanBegin(asked)) answer.message = UITextKeys::UI_ERROR_INVALID_CHARACTER_DATA;
  if (answer.message != UITextKeys::NONE) co_return;

  answer.message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  const auto turn = co_await reading_.Turn(session.address);
  const auto others = co_await database->ReadCharactersAsync({session.user.userId});
  if (others.code != AckCode::Success) co_return;
  const uint8_t most = GameInstance::Singleton()->maxCharacterSaves;
  if (most > 0 && others.response.List.size() >= most)
    co_return void(answer.message = UITextKeys::UI_ERROR_NOT_ALLOWED);
  const auto namesakes = co_await database->FindCharacterNameAsync({name});
  if (namesakes.code != AckCode::Success) co_return;
  const bool isLeftByAnother = std::ranges::any_of(sessions_, [&](const auto& each) {
    const LobbySession& other = *each.second;
    return &other != &session && !other.leftName.empty() && engine::AreConfusable(other.leftName, name);
  });
  if (namesakes.response.FoundAmount > 0 || isLeftByAnother)
    co_return void(answer.message = UITextKeys::UI_ERROR_CHARACTER_NAME_EXISTED);
  // A new character has start gold: creating, emptying and deleting them one after the other must not be a source of
  // gold.
  if (!TryAcquire(session.address, Limit::Create)) co_return void(answer.message = UITextKeys::UI_ERROR_TOO_MANY_TRIES);

  const auto character = std::make_shared<PlayerCharacterData>();
  character->SetId(GenericUtils::GetUniqueId());
  character->SetUserId(session.user.userId);
  character->SetFactionId(asked.factionId);  // first: it may decide where a character begins
  PlayerCharacterDataExtension::SetNewPlayerCharacterData(*character, name, asked.dataId, asked.entityId);
  character->SetLastUpdate(engine::App::Current().time.UnixSeconds());
  DeserializeCreateCharacterExtra(*character, session.extra);
  const auto made = co_await database->CreateCharacterAsync({session.user.userId, character});
  if (made.code == AckCode::Success) answer.message = UITextKeys::NONE;
  if (made.code == AckCode::Error)
    answer.message = UITextKeys::UI_ERROR_CHARACTER_NAME_EXISTED;  // since it was looked up
}

// Reads a character of the session's account. None, with the reason, when it has no such character.
Task<std::shared_ptr<PlayerCharacterData>> CentralNetworkManager::FindOwn(const LobbySession& session,
                                                                          const std::string& characterId,
                                                                          UITextKeys& refusal) {
  refusal = UITextKeys::UI_ERROR_NOT_LOGGED_IN;
  if (!session.HasLoggedIn()) co_return nullptr;
  const auto turn = co_await reading_.Turn(session.address);
  auto found = co_await database->ReadCharacterAsync({session.user.userId, characterId});
  refusal = found.code == AckCode::Timeout ? UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE
            : found.response.CharacterData ? UITextKeys::NONE
                                           : UITextKeys::UI_ERROR_CHARACTER_NOT_FOUND;
  co_return std::move(found.response.CharacterData);
}

// Waits for a character to leave the game, ten seconds at most: it stays there for a moment after its player has left,
// or lost the connection.
static Task<> WaitWhile(std::function<bool()> isInGame) {
  constexpr double SECONDS_TO_LEAVE = 10;
  constexpr int AGAIN_AFTER_MS = 100;
  const engine::Time& time = engine::App::Current().time;
  for (const double until = time.realTime + SECONDS_TO_LEAVE; isInGame() && time.realTime < until;)
    co_await engine::Delay(AGAIN_AFTER_MS, engine::Clock::Real);
}

Task<> CentralNetworkManager::HandleRequestDeleteCharacter(LobbySession& session,
                                                           const RequestDeleteCharacterMessage& asked,
                                                           ResponseDeleteCharacterMessage& answer) {
  const auto character = co_await FindOwn(session, asked.characterId, answer.message);
  if (!character) co_return;
  // Waits even when the player has left the lobby: a refusal could no longer be reported.
  const std::string userId = session.user.userId;
  co_await WaitWhile([&] {
    const auto* online = cluster_->FindUser(userId);
    return online && online->character.id == asked.characterId;
  });
  session.leftName = character->CharacterName();
  const auto gone = co_await database->DeleteCharacterAsync({userId, asked.characterId});
  if (gone.code == AckCode::Error)
    co_return void(answer.message = UITextKeys::UI_ERROR_ALREADY_SELECT_CHARACTER);  // it is being played
  cluster_->TellGroupsOf(*character);
  if (gone.code != AckCode::Success) answer.message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
}

// ---------------------------------------------------------------- into the game

Task<> CentralNetworkManager::HandleRequestSelectCharacter(LobbySession& session,
                                                           const RequestSelectCharacterMessage& asked,
                                                           ResponseSelectCharacterMessage& answer) {
  const auto character = co_await FindOwn(session, asked.characterId, answer.message);
  if (!character) co_return;
  PlayerCharacterDataExtension::PutOnKnownMap(*character);

  const std::string userId = session.user.userId;
  const auto isAnotherThere = [&] {
    const auto* online = cluster_->FindUser(userId);
    return online && online->character.id != asked.characterId;
  };
  // Another request means that the player has left the list of characters, and no longer wants this game.
  co_await WaitWhile([&] { return session.isHere && session.waitingRequests == 1 && isAnotherThere(); });
  if (isAnotherThere()) co_return void(answer.message = UITextKeys::UI_ERROR_ALREADY_SELECT_CHARACTER);

  // Sends the player to where the character still stands, be it in an instance, or else to its saved position.
  std::optional<CentralServerPeerInfo> server;
  if (const auto* online = cluster_->FindUser(userId))
    if (const auto* its = cluster_->MapServerOf(*online)) server = *its;
  if (!server) server = co_await cluster_->GetMapServer({.mapId = character->CurrentMapName()});
  if (!server) co_return void(answer.message = UITextKeys::UI_ERROR_MAP_SERVER_NOT_READY);
  const BaseMapInfo* map = GameInstance::MapInfos().Get(server->extra);
  if (!map) map = GameInstance::MapInfos().Get(character->CurrentMapName());
  if (map) answer.sceneName = map->Scene();
  answer.networkAddress = server->networkAddress;
  answer.networkPort = server->networkPort;
}

}  // namespace Kalvora::MMO
