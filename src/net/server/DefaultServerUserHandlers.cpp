#include "net/server/DefaultServerUserHandlers.h"

#include <algorithm>

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DefaultServerUserHandlers> registered;

// ---------------------------------------------------------------- characters

void DefaultServerUserHandlers::Index() {
  indexById_.clear();
  indexByConnection_.clear();
  for (size_t i = 0; i < players_.size(); ++i) {
    indexById_.emplace(players_[i].id, i);
    indexByConnection_.emplace(players_[i].connection, i);
  }
}

bool DefaultServerUserHandlers::AddPlayerCharacter(ConnectionId connection, BasePlayerCharacterEntity& character) {
  if (character.Id().empty() || character.CharacterName().empty() || indexByConnection_.contains(connection))
    return false;
  players_.push_back({connection, &character, character.Id(), character.CharacterName()});
  Index();
  return true;
}
bool DefaultServerUserHandlers::RemovePlayerCharacter(ConnectionId connection) {
  const bool wasThere = std::erase_if(players_, [&](const Player& each) { return each.connection == connection; }) > 0;
  if (wasThere) Index();
  return wasThere;
}
void DefaultServerUserHandlers::ClearUsersAndPlayerCharacters() {
  players_.clear();
  userIds_.clear();
  Index();
}

std::vector<BasePlayerCharacterEntity*> DefaultServerUserHandlers::GetPlayerCharacters() const {
  std::vector<BasePlayerCharacterEntity*> characters;
  for (const Player& each : players_)
    if (each.character) characters.push_back(each.character);
  return characters;
}
BasePlayerCharacterEntity* DefaultServerUserHandlers::TryGetPlayerCharacter(ConnectionId connection) const {
  const auto found = indexByConnection_.find(connection);
  return found == indexByConnection_.end() ? nullptr : players_[found->second].character.Get();
}
BasePlayerCharacterEntity* DefaultServerUserHandlers::TryGetPlayerCharacterById(const std::string& characterId) const {
  const auto found = indexById_.find(characterId);
  return found == indexById_.end() ? nullptr : players_[found->second].character.Get();
}
BasePlayerCharacterEntity* DefaultServerUserHandlers::TryGetPlayerCharacterByName(
    const std::string& characterName) const {
  for (const Player& each : players_)
    if (each.character && each.name == characterName) return each.character;
  return nullptr;
}
std::optional<engine::ConnectionId> DefaultServerUserHandlers::TryGetConnectionId(
    const std::string& characterId) const {
  const auto found = indexById_.find(characterId);
  return found == indexById_.end() ? std::nullopt : std::optional(players_[found->second].connection);
}

// ---------------------------------------------------------------- accounts

std::vector<std::string> DefaultServerUserHandlers::GetUserIds() const {
  std::vector<std::string> ids;
  for (const auto& [connection, id] : userIds_) ids.push_back(id);
  return ids;
}
const std::string* DefaultServerUserHandlers::TryGetUserId(ConnectionId connection) const {
  const auto found = userIds_.find(connection);
  return found == userIds_.end() ? nullptr : &found->second;
}
bool DefaultServerUserHandlers::AddUserId(ConnectionId connection, const std::string& userId) {
  return userIds_.emplace(connection, userId).second;
}

}  // namespace Kalvora
