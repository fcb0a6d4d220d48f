// What the rules ask of the network: its manager, the servers' registries they call, and the records of parties and
// guilds.
#pragma once

#include "character/IPlayerCharacterData.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/Assets.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Placements.h"
#include "ui/framework/localisation/UITextKeys.h"

namespace Kalvora {

class ILagCompensationManager;

class BaseGameNetworkManager : public Described<BaseGameNetworkManager, engine::WorldNetworkManager> {
 public:
  static BaseGameNetworkManager* Singleton();
  static BaseMapInfo* CurrentMapInfo();  // of the map that is played; none before, and where it has no data
  static void SetCurrentMapInfo(BaseMapInfo* map);
  static ILagCompensationManager* LagCompensationManager();

  virtual bool IsLanGame() const { return false; }
  // Takes a character to a map everybody shares, or to one of its own. No map name: the one it is on.
  virtual void WarpCharacter(WarpPortalType type, BasePlayerCharacterEntity& character, const std::string& mapName,
                             const Vector3& position, bool overrideRotation, const Vector3& rotation);

  BasePlayerCharacterEntity* FindPlayerCharacter(
      engine::ConnectionId connection) const;  // server: who that player is here

  void Awake() override;

 protected:
  void RegisterMessages() override;

  // What a warp is, each manager decides.
  virtual void WarpCharacter(BasePlayerCharacterEntity& /*character*/, const std::string& /*mapName*/,
                             const Vector3& /*position*/, bool /*overrideRotation*/, const Vector3& /*rotation*/) {}
  virtual void WarpCharacterToInstance(BasePlayerCharacterEntity& /*character*/, const std::string& /*mapName*/,
                                       const Vector3& /*position*/, bool /*overrideRotation*/,
                                       const Vector3& /*rotation*/) {}

 private:
  void HandleMovementAtServer(const engine::MessageHandlerData& data);  // GameNetwork_Movement.cpp
  void HandleMovementAtClient(const engine::MessageHandlerData& data);
  void HandleSetAimPositionAtServer(const engine::MessageHandlerData& data, const AimPosition& aimPosition);
};

class NetworkSetting : public Described<NetworkSetting, Asset> {
 public:
  static void Describe(ClassBuilder<NetworkSetting>& setting);
  std::string networkAddress = "127.0.0.1";
  int32_t networkPort = 7770;
  int32_t maxConnections = 4;
};

class SocialSystemSetting : public Described<SocialSystemSetting, Asset> {
 public:
  static void Describe(ClassBuilder<SocialSystemSetting>& setting);
  int32_t createGuildRequiredGold = 0;
};

class PartyData {
 public:
  bool shareExp = false, shareItem = false;
  std::vector<std::string> memberIds;  // their characters
};

class GuildData {
 public:
  int32_t id = 0;
  int16_t skillPoint = 0;
  OrderedMap<int32_t, int16_t> skillLevels;  // by guild skill
  // Percentages, summed over its skills.
  float increaseExpGainPercentage = 0, increaseShareExpGainPercentage = 0;
  float increaseGoldGainPercentage = 0, increaseShareGoldGainPercentage = 0;
  float decreaseExpLostPercentage = 0;
  OrderedMap<std::string, uint8_t> shareExpPercentages;  // what members give of their experience, by character
};

class IServerUserHandlers {
 public:
  virtual ~IServerUserHandlers() = default;
  virtual BasePlayerCharacterEntity* FindPlayerCharacterById(
      const std::string& characterId) = 0;  // none while it isn't online
};

class IServerPartyHandlers {
 public:
  virtual ~IServerPartyHandlers() = default;
  virtual PartyData* FindParty(int32_t partyId) = 0;
};

class IServerGuildHandlers {
 public:
  virtual ~IServerGuildHandlers() = default;
  virtual GuildData* FindGuild(int32_t guildId) = 0;
  virtual void IncreaseGuildExp(IPlayerCharacterData& /*member*/, int32_t /*exp*/) {}
};

class IServerGameMessageHandlers {
 public:
  virtual ~IServerGameMessageHandlers() = default;
  virtual void SendGameMessage(int64_t connectionId, UITextKeys message) = 0;
  virtual void NotifyRewardExp(int64_t connectionId, int32_t exp) = 0;
  virtual void NotifyRewardGold(int64_t connectionId, int32_t gold) = 0;
  virtual void NotifyRewardItem(int64_t connectionId, int32_t dataId, int16_t amount) = 0;
  virtual void NotifyRewardCurrency(int64_t connectionId, int32_t dataId, int32_t amount) = 0;
};

class IServerCharacterHandlers {
 public:
  virtual ~IServerCharacterHandlers() = default;
  virtual void Respawn(int32_t option, IPlayerCharacterData& character) = 0;
};

class IServerStorageHandlers {
 public:
  virtual ~IServerStorageHandlers() = default;
  virtual void OpenStorage(int64_t connectionId, IPlayerCharacterData& character, const StorageId& storageId) = 0;
};

}  // namespace Kalvora
