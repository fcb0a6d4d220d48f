// The parties and guilds that this server knows, and the invitations to them.
#pragma once

#include "core/Names.h"

namespace Kalvora {

class IServerPartyHandlers {
 public:
  virtual ~IServerPartyHandlers() = default;
  virtual int32_t PartiesCount() const = 0;
  virtual std::vector<PartyData*> GetParties() = 0;
  virtual PartyData* TryGetParty(int32_t partyId) = 0;
  virtual void SetParty(int32_t partyId, const PartyData& party) = 0;
  virtual void RemoveParty(int32_t partyId) = 0;
  virtual bool HasPartyInvitation(int32_t partyId, const std::string& characterId) const = 0;
  virtual void AppendPartyInvitation(int32_t partyId, const std::string& characterId) = 0;  // for 10 s
  virtual void RemovePartyInvitation(int32_t partyId, const std::string& characterId) = 0;
  virtual void ClearParty() = 0;
};

class IServerGuildHandlers {
 public:
  virtual ~IServerGuildHandlers() = default;
  virtual int32_t GuildsCount() const = 0;
  virtual std::vector<GuildData*> GetGuilds() = 0;
  virtual GuildData* TryGetGuild(int32_t guildId) = 0;
  virtual void SetGuild(int32_t guildId, const GuildData& guild) = 0;
  virtual void RemoveGuild(int32_t guildId) = 0;
  virtual bool HasGuildInvitation(int32_t guildId, const std::string& characterId) const = 0;
  virtual void AppendGuildInvitation(int32_t guildId, const std::string& characterId) = 0;
  virtual void RemoveGuildInvitation(int32_t guildId, const std::string& characterId) = 0;
  virtual void ClearGuild() = 0;
  virtual void IncreaseGuildExp(IPlayerCharacterData& member, int32_t exp) = 0;  // a frame later
};

GuildData* GuildOf(const IPlayerCharacterData& player);  // none: the player is in none, or this is no server

}  // namespace Kalvora
