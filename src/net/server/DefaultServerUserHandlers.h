// The players of this server, in memory.
#pragma once

#include <unordered_map>

#include "engine/object/Component.h"
#include "net/server/ServerUsers.h"

namespace Kalvora {

class DefaultServerUserHandlers : public Described<DefaultServerUserHandlers, Component>, public IServerUserHandlers {
 public:
  using ConnectionId = engine::ConnectionId;
  int32_t PlayerCharactersCount() const override { return static_cast<int32_t>(GetPlayerCharacters().size()); }
  std::vector<BasePlayerCharacterEntity*> GetPlayerCharacters() const override;
  BasePlayerCharacterEntity* TryGetPlayerCharacter(ConnectionId connection) const override;
  BasePlayerCharacterEntity* TryGetPlayerCharacterById(const std::string& characterId) const override;
  BasePlayerCharacterEntity* TryGetPlayerCharacterByName(const std::string& characterName) const override;
  std::optional<ConnectionId> TryGetConnectionId(const std::string& characterId) const override;
  bool AddPlayerCharacter(ConnectionId connection, BasePlayerCharacterEntity& character) override;
  bool RemovePlayerCharacter(ConnectionId connection) override;
  void ClearUsersAndPlayerCharacters() override;

  int32_t UserIdsCount() const override { return static_cast<int32_t>(userIds_.size()); }
  std::vector<std::string> GetUserIds() const override;
  const std::string* TryGetUserId(ConnectionId connection) const override;
  bool AddUserId(ConnectionId connection, const std::string& userId) override;
  bool RemoveUserId(ConnectionId connection) override { return userIds_.erase(connection) > 0; }

  bool BanUserByCharacterName(const std::string&, int32_t) override { return false; }
  bool UnbanUserByCharacterName(const std::string&) override { return false; }
  bool MuteCharacterByName(const std::string&, int32_t) override { return false; }
  bool UnmuteCharacterByName(const std::string&) override { return false; }

 private:
  struct Player {
    ConnectionId connection;
    Ref<BasePlayerCharacterEntity> character;
    std::string id, name;  // as it came: found again even when the character has ended
  };

  std::vector<Player> players_;  // in the order they came; the first of two namesakes is found by name
  std::unordered_map<std::string, size_t> indexById_;
  std::unordered_map<ConnectionId, size_t> indexByConnection_;
  void Index();
  std::unordered_map<ConnectionId, std::string> userIds_;
};

}  // namespace Kalvora
