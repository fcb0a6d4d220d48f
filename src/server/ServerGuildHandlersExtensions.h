// Permission checks for changes of a guild. They change nothing: they return the server's own record of the guild, or
// the first reason for a refusal. Ids are those of characters; lengths are in UTF-16 units.
#pragma once

#include "net/social/SocialGroups.h"

namespace Kalvora {

class IServerGuildHandlers;

namespace ServerGuildHandlersExtensions {

using Result = ValidateGuildRequestResult;

Result CanCreateGuild(const IPlayerCharacterData& player, const std::string& guildName);  // without a guild
Result CanLeaveGuild(IServerGuildHandlers& guilds, const IPlayerCharacterData& player);
Result CanIncreaseGuildExp(IServerGuildHandlers& guilds, const IPlayerCharacterData& player, int32_t exp);

// ---- for its leader
Result CanChangeGuildOptions(IServerGuildHandlers& guilds, const IPlayerCharacterData& player);
Result CanSetGuildOptions(IServerGuildHandlers& guilds, const IPlayerCharacterData& player, const std::string& options);
Result CanChangeGuildLeader(IServerGuildHandlers& guilds, const IPlayerCharacterData& player,
                            const std::string& memberId);
Result CanChangeGuildMessage(IServerGuildHandlers& guilds, const IPlayerCharacterData& player,
                             const std::string& guildMessage);
Result CanChangeGuildMessage2(IServerGuildHandlers& guilds, const IPlayerCharacterData& player,
                              const std::string& guildMessage);
Result CanChangeGuildRole(IServerGuildHandlers& guilds, const IPlayerCharacterData& player, uint8_t guildRole,
                          const std::string& roleName);
Result CanChangeGuildMemberRole(IServerGuildHandlers& guilds, const IPlayerCharacterData& player,
                                const std::string& memberId);
Result CanIncreaseGuildSkillLevel(IServerGuildHandlers& guilds, const IPlayerCharacterData& player, int32_t dataId);

// ---- for members whose role allows it, and applicants
Result CanSendGuildInvitation(IServerGuildHandlers& guilds, const IPlayerCharacterData& inviter,
                              const IPlayerCharacterData& invitee);
Result CanAcceptGuildInvitation(IServerGuildHandlers& guilds, int32_t guildId, const IPlayerCharacterData& invitee);
Result CanDeclineGuildInvitation(IServerGuildHandlers& guilds, int32_t guildId, const IPlayerCharacterData& invitee);
Result CanSendGuildRequest(IServerGuildHandlers& guilds, const IPlayerCharacterData& requester, int32_t guildId);
Result CanAcceptGuildRequest(IServerGuildHandlers& guilds, const IPlayerCharacterData& manager);
Result CanDeclineGuildRequest(IServerGuildHandlers& guilds, const IPlayerCharacterData& manager);
// Members of the player's own rank, or a higher one, can be sent away by the leader alone.
Result CanKickMemberFromGuild(IServerGuildHandlers& guilds, const IPlayerCharacterData& player,
                              const std::string& memberId);

}  // namespace ServerGuildHandlersExtensions
}  // namespace Kalvora
