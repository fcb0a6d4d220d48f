#include "server/ServerGuildHandlersExtensions.h"

#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "core/NewNames.h"
#include "core/localisation/UITextKeys.h"
#include "net/server/ServerGroups.h"
#include "net/social/SocialSystemSetting.h"

namespace Kalvora::ServerGuildHandlersExtensions {

using enum UITextKeys;

static const SocialSystemSetting& Setting() { return *GameInstance::Singleton()->socialSystemSetting; }
static int32_t Length(const std::string& text) { return static_cast<int32_t>(engine::Utf16Length(text)); }
static bool IsFull(const GuildData& guild) { return guild.CountMember() >= guild.MaxMember(); }

Result CanCreateGuild(const IPlayerCharacterData& player, const std::string& guildName) {
  const int32_t length = Length(guildName);
  if (length == 0 || length < Setting().minGuildNameLength) return {UI_ERROR_GUILD_NAME_TOO_SHORT};
  if (length > Setting().maxGuildNameLength) return {UI_ERROR_GUILD_NAME_TOO_LONG};
  if (!NameError(guildName).empty()) return {UI_ERROR_GUILD_NAME_EXISTED};  // the founder's window has said why
  if (player.GuildId() > 0) return {UI_ERROR_JOINED_ANOTHER_GUILD};
  return {Setting().CanCreateGuild(player)};
}
// Most rules begin with one of two others: every member may leave, only the leader may change the options.
Result CanLeaveGuild(IServerGuildHandlers& guilds, const IPlayerCharacterData& player) {
  GuildData* guild = guilds.TryGetGuild(player.GuildId());
  return {guild ? NONE : UI_ERROR_NOT_JOINED_GUILD, guild};
}
Result CanIncreaseGuildExp(IServerGuildHandlers& guilds, const IPlayerCharacterData& player, int32_t /*exp*/) {
  return CanLeaveGuild(guilds, player);
}

// ---------------------------------------------------------------- for its leader

Result CanChangeGuildOptions(IServerGuildHandlers& guilds, const IPlayerCharacterData& player) {
  const Result own = CanLeaveGuild(guilds, player);
  return own.IsSuccess() && !own.group->IsLeader(player.Id()) ? Result{UI_ERROR_NOT_GUILD_LEADER} : own;
}
Result CanChangeGuildLeader(IServerGuildHandlers& guilds, const IPlayerCharacterData& player,
                            const std::string& memberId) {
  const Result led = CanChangeGuildOptions(guilds, player);
  if (!led.IsSuccess()) return led;
  if (led.group->IsLeader(memberId)) return {UI_ERROR_ALREADY_IS_GUILD_LEADER};
  if (!led.group->IsMember(memberId)) return {UI_ERROR_CHARACTER_NOT_JOINED_GUILD};
  return led;
}

static Result CanSay(const Result& led, const std::string& message, int32_t maxLength) {
  return led.IsSuccess() && Length(message) > maxLength ? Result{UI_ERROR_GUILD_MESSAGE_TOO_LONG} : led;
}
Result CanChangeGuildMessage(IServerGuildHandlers& guilds, const IPlayerCharacterData& player,
                             const std::string& guildMessage) {
  return CanSay(CanChangeGuildOptions(guilds, player), guildMessage, Setting().maxGuildMessageLength);
}
Result CanChangeGuildMessage2(IServerGuildHandlers& guilds, const IPlayerCharacterData& player,
                              const std::string& guildMessage) {
  return CanSay(CanChangeGuildOptions(guilds, player), guildMessage, Setting().maxGuildMessage2Length);
}

Result CanSetGuildOptions(IServerGuildHandlers& guilds, const IPlayerCharacterData& player,
                          const std::string& options) {
  constexpr int32_t MAX_OPTIONS_LENGTH = 1000;
  return CanSay(CanChangeGuildOptions(guilds, player), options, MAX_OPTIONS_LENGTH);
}

Result CanChangeGuildRole(IServerGuildHandlers& guilds, const IPlayerCharacterData& player, uint8_t guildRole,
                          const std::string& roleName) {
  const Result led = CanChangeGuildOptions(guilds, player);
  if (!led.IsSuccess()) return led;
  const int32_t length = Length(roleName);
  if (!led.group->IsRoleAvailable(guildRole)) return {UI_ERROR_GUILD_ROLE_NOT_AVAILABLE};
  if (length == 0 || length < Setting().minGuildRoleNameLength) return {UI_ERROR_GUILD_ROLE_NAME_TOO_SHORT};
  if (length > Setting().maxGuildRoleNameLength) return {UI_ERROR_GUILD_ROLE_NAME_TOO_LONG};
  return led;
}
Result CanChangeGuildMemberRole(IServerGuildHandlers& guilds, const IPlayerCharacterData& player,
                                const std::string& memberId) {
  const Result led = CanChangeGuildOptions(guilds, player);
  if (!led.IsSuccess()) return led;
  if (led.group->IsLeader(memberId)) return {UI_ERROR_CANNOT_CHANGE_GUILD_LEADER_ROLE};
  if (!led.group->IsMember(memberId)) return {UI_ERROR_CHARACTER_NOT_JOINED_GUILD};
  return led;
}

Result CanIncreaseGuildSkillLevel(IServerGuildHandlers& guilds, const IPlayerCharacterData& player, int32_t dataId) {
  if (!GameInstance::GuildSkills().Has(dataId)) return {UI_ERROR_INVALID_GUILD_SKILL_DATA};
  const Result led = CanChangeGuildOptions(guilds, player);
  if (!led.IsSuccess()) return led;
  if (led.group->IsSkillReachedMaxLevel(dataId)) return {UI_ERROR_GUILD_SKILL_REACHED_MAX_LEVEL};
  if (led.group->skillPoint <= 0) return {UI_ERROR_NOT_ENOUGH_GUILD_SKILL_POINT};
  return led;
}

// ---------------------------------------------------------------- members join and leave

// The guild's size is checked when a player joins, not at the invitation.
Result CanSendGuildInvitation(IServerGuildHandlers& guilds, const IPlayerCharacterData& inviter,
                              const IPlayerCharacterData& invitee) {
  const Result own = CanLeaveGuild(guilds, inviter);
  if (!own.IsSuccess()) return own;
  if (!own.group->CanInvite(inviter.Id())) return {UI_ERROR_CANNOT_SEND_GUILD_INVITATION};
  if (invitee.GuildId() > 0) return {UI_ERROR_CHARACTER_JOINED_ANOTHER_GUILD};
  return own;
}
Result CanAcceptGuildInvitation(IServerGuildHandlers& guilds, int32_t guildId, const IPlayerCharacterData& invitee) {
  if (!guilds.HasGuildInvitation(guildId, invitee.Id())) return {UI_ERROR_GUILD_INVITATION_NOT_FOUND};
  const Result wanted = CanSendGuildRequest(guilds, invitee, guildId);
  return wanted.IsSuccess() && IsFull(*wanted.group) ? Result{UI_ERROR_GUILD_MEMBER_REACHED_LIMIT} : wanted;
}
Result CanDeclineGuildInvitation(IServerGuildHandlers& guilds, int32_t guildId, const IPlayerCharacterData& invitee) {
  if (!guilds.HasGuildInvitation(guildId, invitee.Id())) return {UI_ERROR_GUILD_INVITATION_NOT_FOUND};
  GuildData* guild = guilds.TryGetGuild(guildId);
  return {guild ? NONE : UI_ERROR_GUILD_NOT_FOUND, guild};
}

Result CanSendGuildRequest(IServerGuildHandlers& guilds, const IPlayerCharacterData& requester, int32_t guildId) {
  if (requester.GuildId() > 0) return {UI_ERROR_JOINED_ANOTHER_GUILD};
  GuildData* guild = guilds.TryGetGuild(guildId);
  return {guild ? NONE : UI_ERROR_GUILD_NOT_FOUND, guild};
}
static Result CanAnswerGuildRequest(IServerGuildHandlers& guilds, const IPlayerCharacterData& manager,
                                    UITextKeys refusal) {
  GuildData* guild = guilds.TryGetGuild(manager.GuildId());
  if (!guild) return {UI_ERROR_GUILD_NOT_FOUND};
  if (!guild->CanInvite(manager.Id())) return {refusal};
  if (IsFull(*guild)) return {UI_ERROR_GUILD_MEMBER_REACHED_LIMIT};
  return {.group = guild};
}
Result CanAcceptGuildRequest(IServerGuildHandlers& guilds, const IPlayerCharacterData& manager) {
  return CanAnswerGuildRequest(guilds, manager, UI_ERROR_CANNOT_ACCEPT_GUILD_REQUEST);
}
Result CanDeclineGuildRequest(IServerGuildHandlers& guilds, const IPlayerCharacterData& manager) {
  return CanAnswerGuildRequest(guilds, manager, UI_ERROR_CANNOT_DECLINE_GUILD_REQUEST);
}

// The rank is the place of one's role in the guild's list.
Result CanKickMemberFromGuild(IServerGuildHandlers& guilds, const IPlayerCharacterData& player,
                              const std::string& memberId) {
  const Result own = CanLeaveGuild(guilds, player);
  if (!own.IsSuccess()) return own;
  const GuildData& guild = *own.group;
  if (guild.IsLeader(memberId)) return {UI_ERROR_CANNOT_KICK_GUILD_LEADER};
  if (!guild.CanKick(player.Id())) return {UI_ERROR_CANNOT_KICK_GUILD_MEMBER};
  if (memberId == player.Id()) return {UI_ERROR_CANNOT_KICK_YOURSELF_FROM_GUILD};
  if (!guild.IsMember(memberId)) return {UI_ERROR_CHARACTER_NOT_JOINED_GUILD};
  if (!guild.IsLeader(player.Id()) && guild.GetMemberRole(memberId) <= guild.GetMemberRole(player.Id()))
    return {UI_ERROR_CANNOT_KICK_HIGHER_GUILD_MEMBER};
  return own;
}

}  // namespace Kalvora::ServerGuildHandlersExtensions
