// Guilds of the online game. Besides what members do, everybody can look for a guild and apply; members who may invite
// answer.
#pragma once

#include "online/map/SharedGroups.h"
#include "server/BaseServerGuildMessageHandlers.h"

namespace Kalvora::MMO {

class MMOServerGuildMessageHandlers
    : public Described<MMOServerGuildMessageHandlers,
                       SharedGroups<BaseServerGuildMessageHandlers, GuildKind, MMOMessageTypes::UpdateGuild,
                                    MMOMessageTypes::UpdateGuildMember>> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;
  // Send the database's present state to the guild's members on all maps.
  void TellGrowth(const GuildData& now);
  void TellGold(int32_t guildId, int32_t gold);

 protected:
  engine::Task<int32_t> SaveNew(GuildData guild, Ref<Player> leader, UITextKeys& refusal) override;
  Done Save(UpdateGuildMessage& change, UITextKeys& refusal) override;
  Done Save(UpdateSocialMemberMessage& change, UITextKeys& refusal) override;
  engine::Task<GuildData> Read(int32_t id) override;
  void PutIntoMemory(const GuildData& guild) override;
  bool IsNews(const GuildData& guild, const UpdateGuildMessage& change) const override;
  void OnApplied(GuildData& guild, const UpdateGuildMessage& change) override;

 private:
  void TellAll(const UpdateGuildMessage& news);
  Done SaveSkill(UpdateGuildMessage& change, UITextKeys& refusal);
  Done FindGuilds(Ref<Player> player, const RequestFindGuildsMessage& asked, ResponseFindGuildsMessage& answer);
  Done Apply(Ref<Player> player, const RequestSendGuildRequestMessage& asked, ResponseMessage& answer);
  Done GetApplicants(Ref<Player> player, const engine::EmptyMessage& asked, ResponseGetGuildRequestsMessage& answer);
  Done Accept(Ref<Player> player, const RequestAcceptGuildRequestMessage& asked, ResponseMessage& answer);
  Done Decline(Ref<Player> player, const RequestDeclineGuildRequestMessage& asked, ResponseMessage& answer);
};

}  // namespace Kalvora::MMO
