// What a player's character has beyond any other's.
#pragma once

#include "character/CharacterQuest.h"
#include "character/ICharacterData.h"

namespace Kalvora {

class IPlayerCharacterData : public virtual ICharacterData {
 public:
  virtual const std::string& UserId() const = 0;
  virtual void SetUserId(std::string id) = 0;
  virtual int32_t FactionId() const = 0;
  virtual void SetFactionId(int32_t id) = 0;
  virtual float StatPoint() const = 0;  // not spent yet
  virtual void SetStatPoint(float points) = 0;
  virtual float SkillPoint() const = 0;
  virtual void SetSkillPoint(float points) = 0;
  virtual int32_t Gold() const = 0;
  virtual void SetGold(int32_t gold) = 0;
  virtual int32_t UserGold() const = 0;  // the account's
  virtual void SetUserGold(int32_t gold) = 0;
  virtual int32_t UserCash() const = 0;
  virtual void SetUserCash(int32_t cash) = 0;
  virtual int32_t PartyId() const = 0;  // 0: none, as for the guild
  virtual void SetPartyId(int32_t id) = 0;
  virtual int32_t GuildId() const = 0;
  virtual void SetGuildId(int32_t id) = 0;
  virtual uint8_t GuildRole() const = 0;
  virtual void SetGuildRole(uint8_t role) = 0;
  virtual int32_t SharedGuildExp() const = 0;
  virtual void SetSharedGuildExp(int32_t exp) = 0;
  virtual const std::string& CurrentMapName() const = 0;
  virtual void SetCurrentMapName(std::string name) = 0;
  virtual Vector3 CurrentPosition() const = 0;
  virtual void SetCurrentPosition(const Vector3& position) = 0;
  virtual Vector3 CurrentRotation() const = 0;
  virtual void SetCurrentRotation(const Vector3& rotation) = 0;
  virtual const std::string& RespawnMapName() const = 0;
  virtual void SetRespawnMapName(std::string name) = 0;
  virtual Vector3 RespawnPosition() const = 0;
  virtual void SetRespawnPosition(const Vector3& position) = 0;
  virtual int32_t MountDataId() const = 0;  // 0: on foot
  virtual void SetMountDataId(int32_t id) = 0;
  virtual int64_t LastDeadTime() const = 0;  // Unix seconds, as the two that follow
  virtual void SetLastDeadTime(int64_t time) = 0;
  virtual int64_t UnmuteTime() const = 0;
  virtual void SetUnmuteTime(int64_t time) = 0;
  virtual int64_t LastUpdate() const = 0;
  virtual void SetLastUpdate(int64_t time) = 0;

  virtual RecordList<CharacterHotkeyPtr>& Hotkeys() = 0;
  virtual const RecordList<CharacterHotkeyPtr>& Hotkeys() const = 0;
  virtual RecordList<CharacterQuestPtr>& Quests() = 0;
  virtual const RecordList<CharacterQuestPtr>& Quests() const = 0;
  virtual RecordList<CharacterCurrencyPtr>& Currencies() = 0;
  virtual const RecordList<CharacterCurrencyPtr>& Currencies() const = 0;
};

}  // namespace Kalvora
