// Which players are connected to this server and which are online, and what they have built in its world. The network
// manager has one of each; all other code reaches them through GameInstance while a server runs.
#pragma once

#include <optional>

#include "core/Names.h"
#include "engine/net/Messages.h"

namespace Kalvora {

class IBuildingSaveData;

// The players' characters, by connection, id and name. One that has ended is none.
class IServerUserHandlers {
 public:
  virtual ~IServerUserHandlers() = default;
  virtual int32_t PlayerCharactersCount() const = 0;
  virtual std::vector<BasePlayerCharacterEntity*> GetPlayerCharacters() const = 0;  // in the order they came
  virtual BasePlayerCharacterEntity* TryGetPlayerCharacter(engine::ConnectionId connection) const = 0;
  virtual BasePlayerCharacterEntity* TryGetPlayerCharacterById(const std::string& characterId) const = 0;
  virtual BasePlayerCharacterEntity* TryGetPlayerCharacterByName(const std::string& characterName) const = 0;
  virtual std::optional<engine::ConnectionId> TryGetConnectionId(const std::string& characterId) const = 0;
  virtual bool AddPlayerCharacter(engine::ConnectionId connection, BasePlayerCharacterEntity& character) = 0;
  virtual bool RemovePlayerCharacter(engine::ConnectionId connection) = 0;
  virtual void ClearUsersAndPlayerCharacters() = 0;

  // Accounts, by connection.
  virtual int32_t UserIdsCount() const = 0;
  virtual std::vector<std::string> GetUserIds() const = 0;
  virtual const std::string* TryGetUserId(engine::ConnectionId connection) const = 0;
  virtual bool AddUserId(engine::ConnectionId connection, const std::string& userId) = 0;
  virtual bool RemoveUserId(engine::ConnectionId connection) = 0;

  // False where the game has no accounts.
  virtual bool BanUserByCharacterName(const std::string& characterName, int32_t days) = 0;
  virtual bool UnbanUserByCharacterName(const std::string& characterName) = 0;
  virtual bool MuteCharacterByName(const std::string& characterName, int32_t minutes) = 0;
  virtual bool UnmuteCharacterByName(const std::string& characterName) = 0;
};

class IServerCharacterHandlers {
 public:
  virtual ~IServerCharacterHandlers() = default;
  // Answers how many seconds ago a character was last online; says nothing of one that never was.
  virtual void HandleRequestOnlineCharacter(const engine::MessageHandlerData& data) = 0;
  virtual void MarkOnlineCharacter(const std::string& characterId) = 0;
  virtual void ClearOnlineCharacters() = 0;
  virtual void Respawn(int32_t option, IPlayerCharacterData& character) = 0;
};

class IServerBuildingHandlers {
 public:
  virtual ~IServerBuildingHandlers() = default;
  virtual int32_t BuildingsCount() const = 0;
  virtual std::vector<BuildingEntity*> GetBuildings() const = 0;
  virtual BuildingEntity* TryGetBuilding(const std::string& id) const = 0;
  virtual bool AddBuilding(const std::string& id, BuildingEntity& building) = 0;
  virtual bool RemoveBuilding(const std::string& id) = 0;
  virtual void ClearBuildings() = 0;
};

}  // namespace Kalvora
