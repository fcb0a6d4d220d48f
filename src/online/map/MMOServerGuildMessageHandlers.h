// Guilds of the online game. Besides what members do, everybody can look for one and apply; who may invite for it
// answers.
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
  // The guild in memory has changed so, and the database knows: its members learn it, on all maps.
  void TellAll(const GuildData& guild, UpdateGuildMessage::UpdateType changed);

 protected:
  engine::Task<int32_t> KeepNew(GuildData guild, Ref<Player> leader) override;
  Done Keep(UpdateGuildMessage change) override;
  Done Keep(UpdateSocialMemberMessage change) override;
  engine::Task<GuildData> Read(int32_t id) override;
  void Know(const GuildData& guild) override;

 private:
  Done FindGuilds(Ref<Player> player, const RequestFindGuildsMessage& asked, ResponseFindGuildsMessage& answer);
  Done Apply(Ref<Player> player, const RequestSendGuildRequestMessage& asked, ResponseMessage& answer);
  Done GetApplicants(Ref<Player> player, const engine::EmptyMessage& asked, ResponseGetGuildRequestsMessage& answer);
  Done Accept(Ref<Player> player, const RequestAcceptGuildRequestMessage& asked, ResponseMessage& answer);
  Done Decline(Ref<Player> player, const RequestDeclineGuildRequestMessage& asked, ResponseMessage& answer);
};

}  // namespace Kalvora::MMO
