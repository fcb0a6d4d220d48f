// The parties and guilds of this server, in memory, with the invitations to them.
#pragma once

#include <map>
#include <memory>

#include "engine/object/Component.h"
#include "engine/task/Task.h"
#include "net/server/ServerGroups.h"
#include "net/social/SocialGroups.h"

namespace Kalvora {

// Which players may join which group, each for so long. A new invitation lasts as long as the first one would have.
class GroupInvitations {
 public:
  static constexpr int64_t DURATION_MS = 10'000;  // of the game's time
  bool Has(int32_t groupId, const std::string& characterId) const;
  void Append(int32_t groupId, const std::string& characterId);
  void Remove(int32_t groupId, const std::string& characterId) { until_.erase({groupId, characterId}); }
  void Clear() { until_.clear(); }

 private:
  std::map<std::pair<int32_t, std::string>, double> until_;
};

class DefaultServerPartyHandlers : public Described<DefaultServerPartyHandlers, Component>,
                                   public IServerPartyHandlers {
 public:
  int32_t PartiesCount() const override { return static_cast<int32_t>(parties_.size()); }
  std::vector<PartyData*> GetParties() override;
  PartyData* TryGetParty(int32_t partyId) override;
  void SetParty(int32_t partyId, const PartyData& party) override;
  void RemoveParty(int32_t partyId) override { parties_.erase(partyId); }
  bool HasPartyInvitation(int32_t partyId, const std::string& characterId) const override {
    return invitations_.Has(partyId, characterId);
  }
  void AppendPartyInvitation(int32_t partyId, const std::string& characterId) override {
    invitations_.Append(partyId, characterId);
  }
  void RemovePartyInvitation(int32_t partyId, const std::string& characterId) override {
    invitations_.Remove(partyId, characterId);
  }
  void ClearParty() override;

 private:
  std::map<int32_t, std::unique_ptr<PartyData>> parties_;
  GroupInvitations invitations_;
};

class DefaultServerGuildHandlers : public Described<DefaultServerGuildHandlers, Component>,
                                   public IServerGuildHandlers {
 public:
  int32_t GuildsCount() const override { return static_cast<int32_t>(guilds_.size()); }
  std::vector<GuildData*> GetGuilds() override;
  GuildData* TryGetGuild(int32_t guildId) override;
  void SetGuild(int32_t guildId, const GuildData& guild) override;
  void RemoveGuild(int32_t guildId) override { guilds_.erase(guildId); }
  bool HasGuildInvitation(int32_t guildId, const std::string& characterId) const override {
    return invitations_.Has(guildId, characterId);
  }
  void AppendGuildInvitation(int32_t guildId, const std::string& characterId) override {
    invitations_.Append(guildId, characterId);
  }
  void RemoveGuildInvitation(int32_t guildId, const std::string& characterId) override {
    invitations_.Remove(guildId, characterId);
  }
  void ClearGuild() override;
  void IncreaseGuildExp(IPlayerCharacterData& member, int32_t exp) override;

 private:
  engine::Task<> IncreaseGuildExp(int32_t guildId, int32_t exp);
  std::map<int32_t, std::unique_ptr<GuildData>> guilds_;
  GroupInvitations invitations_;
};

}  // namespace Kalvora
