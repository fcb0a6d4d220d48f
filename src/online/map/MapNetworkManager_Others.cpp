// Players on other maps, through the central server: chat, and who of their friends, party and guild is online, with
// level and health. After a restart of the central server all of it is sent again.
#include <set>

#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "entities/PlayerRateLimits.h"
#include "net/messages/GameMessages.h"
#include "net/server/DefaultServerMessages.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "online/map/MapNetworkManager.h"
#include "online/map/MapPersistence.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using UpdateType = UpdateUserCharacterMessage::UpdateType;

void MapNetworkManager::HandleRegistered() {
  UpdateMapUsers(UpdateType::Add);
  std::set<std::string> userIds;  // accounts whose rights may have changed meanwhile
  for (const auto& [connection, credentials] : entered_) userIds.insert(credentials.userId);
  for (const std::string& userId : userIds) LookAtRights(userId).Forget();
}

// ---------------------------------------------------------------- chat

void MapNetworkManager::HandleChat(const engine::MessageHandlerData&, const ChatMessage& message) {
  gameObject->GetComponent<DefaultServerChatHandlers>()->Deliver(message);
}

// ---------------------------------------------------------------- rights

void MapNetworkManager::RightsHaveChanged(const std::string& userId) {
  cluster.Tell(MMOMessageTypes::UpdateRights, userId);
  LookAtRights(userId).Forget();
}
void MapNetworkManager::HandleUpdateRights(const engine::MessageHandlerData&, const std::string& userId) {
  LookAtRights(userId).Forget();
}
engine::Task<> MapNetworkManager::LookAtRights(std::string userId) {
  for (const auto& [connection, credentials] : std::vector(entered_.begin(), entered_.end())) {
    if (credentials.userId != userId) continue;
    const auto ban = co_await database->GetUserUnbanTimeAsync({userId});
    if (ban.response.UnbanTime > engine::App::Current().time.UnixSeconds()) {
      DisconnectWithText(connection, engine::Str("UI_LABEL_BANNED_UNTIL ", ban.response.UnbanTime));
      continue;
    }
    const auto saved = co_await database->ReadCharacterAsync({userId, credentials.characterId});
    const auto level = co_await database->GetUserLevelAsync({userId});
    Player* player = serverHandlers.serverUserHandlers->TryGetPlayerCharacter(connection);
    if (player && saved.response.CharacterData) player->SetUnmuteTime(saved.response.CharacterData->UnmuteTime());
    if (player && level.code == engine::AckCode::Success) player->userLevel = level.response.UserLevel;
  }
}

// ---------------------------------------------------------------- characters on other maps

// A character as map servers send it to each other. Players see the same without its account.
SocialCharacterData MapNetworkManager::Summary(const BasePlayerCharacterEntity& character) {
  SocialCharacterData summary = SocialCharacterData::Create(character);
  summary.userId = character.UserId();
  return summary;
}
void MapNetworkManager::UpdateMapUsers(UpdateType type) {
  for (const auto& [id, resident] : residents_)
    if (resident.state != State::Loading) UpdateMapUser(type, resident.told);
}
void MapNetworkManager::UpdateMapUser(UpdateType type, const SocialCharacterData& character) {
  cluster.Tell(MMOMessageTypes::UpdateMapUser, {.type = type, .character = character});
  // Add alone doesn't send the character's state to its groups.
  if (type == UpdateType::Add && (character.partyId != 0 || character.guildId != 0))
    UpdateMapUser(UpdateType::Online, character);
}

// Disconnects an account that also plays a character on another map: one at a time is allowed. When two enter two maps
// at once, both servers choose the same one to stay.
void MapNetworkManager::SendAwaySecondCharacter(const SocialCharacterData& other) {
  for (const auto& [connection, credentials] : entered_)
    if (credentials.userId == other.userId && credentials.characterId > other.id)
      DisconnectWithText(connection, "UI_ERROR_ACCOUNT_LOGGED_IN_BY_OTHER");
}

void MapNetworkManager::HandleUpdateMapUser(const engine::MessageHandlerData&,
                                            const UpdateUserCharacterMessage& message) {
  if (message.type == UpdateType::Remove) {
    travellers_.Expect(message.character.id);
    others_.Remove(message.character.id);
    return;
  }
  if (message.type == UpdateType::Add) SendAwaySecondCharacter(message.character);
  Other& other = others_[message.character.id] = {message.character, message.character.userId};
  SocialCharacterData& character = other.character;
  character.userId.clear();
  if (PartyData* party = serverHandlers.serverPartyHandlers->TryGetParty(character.partyId))
    party->UpdateMember(character);
  if (GuildData* guild = serverHandlers.serverGuildHandlers->TryGetGuild(character.guildId))
    guild->UpdateMember(character);
}

void MapNetworkManager::UpdateOnlineCharacters() {
  for (const auto& [id, character] : others_) serverHandlers.serverCharacterHandlers->MarkOnlineCharacter(id);
  BaseGameNetworkManager::UpdateOnlineCharacters();
}
// Tracks whether the player is idle, and sends the character's state to the other maps. Only its groups see that, so
// characters without any are skipped.
void MapNetworkManager::UpdateOnlineCharacter(BasePlayerCharacterEntity& character) {
  BaseGameNetworkManager::UpdateOnlineCharacter(character);
  const Stance now{character.transform->Position(), character.transform->Rotation()};
  const bool isFighting = character.IsPlayingAttackOrUseSkillAnimation();
  Resident* resident = residents_.Find(character.Id());
  if (!resident) return;
  if (std::exchange(resident->stance, now) != now || isFighting) NoteActivity(character);
  const double idleSeconds = engine::App::Current().time.unscaledTime - LastActivityOf(character);
  KeepSlot(character.ConnectionId(), {secondsUntilAway - idleSeconds, "UI_LABEL_AWAY_FOR_LONG"});
  const SocialCharacterData before = std::exchange(resident->told, Summary(character));
  const SocialCharacterData& known = resident->told;
  const bool isSeen =
      known.partyId != 0 || known.guildId != 0 || known.partyId != before.partyId || known.guildId != before.guildId;
  if (known != before && isSeen) UpdateMapUser(UpdateType::Online, known);
}

}  // namespace Kalvora::MMO
