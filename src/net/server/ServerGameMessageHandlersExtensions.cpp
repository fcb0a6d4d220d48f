#include "net/server/ServerGameMessageHandlersExtensions.h"

#include "core/GameInstance.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/SocialMessages.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"

namespace Kalvora::ServerGameMessageHandlersExtensions {

using Consts = GameNetworkingConsts;
using Receivers = std::span<const ConnectionId>;

template <class Record>
static void Send(Receivers to, const engine::Message<Record>& message, const std::type_identity_t<Record>& record) {
  if (IServerGameMessageHandlers* notices = GameInstance::ServerGameMessageHandlers())
    notices->Send(to, message, record);
}

static std::vector<ConnectionId> OnlineMembers(const SocialGroupData& group, const std::string& except = {}) {
  std::vector<ConnectionId> connections;
  if (const IServerUserHandlers* users = GameInstance::ServerUserHandlers())
    for (const auto& [characterId, member] : group.members)
      if (const auto connection = characterId == except ? std::nullopt : users->TryGetConnectionId(characterId))
        connections.push_back(*connection);
  return connections;
}

// ---------------------------------------------------------------- members

using MemberMessage = engine::Message<UpdateSocialMemberMessage>;
using enum UpdateSocialMemberMessage::UpdateType;

// A new member's name, class and level come first.
static void SendAdd(Receivers to, const MemberMessage& message, int32_t groupId, const SocialCharacterData& member) {
  Send(to, message,
       {.type = Add,
        .socialId = groupId,
        .character = {
            .id = member.id, .characterName = member.characterName, .dataId = member.dataId, .level = member.level}});
}
static void SendRemove(const SocialGroupData& group, const MemberMessage& message, const std::string& characterId) {
  Send(OnlineMembers(group, characterId), message,
       {.type = Remove, .socialId = group.id, .character = {.id = characterId}});
}
static void SendUpdateAll(const SocialGroupData& group, const MemberMessage& message) {
  const std::vector<ConnectionId> online = OnlineMembers(group);
  for (const auto& [characterId, member] : group.members)
    Send(online, message, {.type = Update, .socialId = group.id, .character = member});
}

void SendUpdatePartyMembersToMembers(const PartyData& party) { SendUpdateAll(party, Consts::UPDATE_PARTY_MEMBER); }
void SendUpdateGuildMembersToMembers(const GuildData& guild) { SendUpdateAll(guild, Consts::UPDATE_GUILD_MEMBER); }
void SendAddPartyMemberToMembers(const PartyData& party, const SocialCharacterData& member) {
  SendAdd(OnlineMembers(party, member.id), Consts::UPDATE_PARTY_MEMBER, party.id, member);
}
void SendAddGuildMemberToMembers(const GuildData& guild, const SocialCharacterData& member) {
  SendAdd(OnlineMembers(guild, member.id), Consts::UPDATE_GUILD_MEMBER, guild.id, member);
}
void SendRemovePartyMemberToMembers(const PartyData& party, const std::string& characterId) {
  SendRemove(party, Consts::UPDATE_PARTY_MEMBER, characterId);
}
void SendRemoveGuildMemberToMembers(const GuildData& guild, const std::string& characterId) {
  SendRemove(guild, Consts::UPDATE_GUILD_MEMBER, characterId);
}

// ---------------------------------------------------------------- a party

void SendUpdateToMembers(const PartyData& party, const UpdatePartyMessage& change) {
  Send(OnlineMembers(party), Consts::UPDATE_PARTY, change);
}
void SendSetFullPartyData(ConnectionId connection, const PartyData& party) {
  const Receivers to(&connection, 1);
  Send(to, Consts::UPDATE_PARTY,
       {.type = UpdatePartyMessage::UpdateType::Create,
        .id = party.id,
        .shareExp = party.shareExp,
        .shareItem = party.shareItem,
        .characterId = party.leaderId});
  for (const auto& [characterId, member] : party.members) SendAdd(to, Consts::UPDATE_PARTY_MEMBER, party.id, member);
}
void SendClearPartyData(ConnectionId connection, int32_t partyId) {
  Send({&connection, 1}, Consts::UPDATE_PARTY, {.type = UpdatePartyMessage::UpdateType::Terminate, .id = partyId});
}

// ---------------------------------------------------------------- a guild

using GuildUpdate = UpdateGuildMessage::UpdateType;

// The type picks what travels of it.
UpdateGuildMessage About(const GuildData& guild, GuildUpdate type) {
  return {.type = type,
          .id = guild.id,
          .guildName = guild.guildName,
          .guildMessage = type == GuildUpdate::SetGuildMessage2 ? guild.guildMessage2 : guild.guildMessage,
          .characterId = guild.leaderId,
          .level = guild.level,
          .exp = guild.exp,
          .skillPoint = guild.skillPoint,
          .gold = guild.gold,
          .score = guild.score,
          .options = guild.options,
          .autoAcceptRequests = guild.autoAcceptRequests,
          .rank = guild.rank};
}
void SendGuildToMembers(const GuildData& guild, GuildUpdate changed) {
  SendUpdateToMembers(guild, About(guild, changed));
}
void SendUpdateToMembers(const GuildData& guild, const UpdateGuildMessage& change) {
  Send(OnlineMembers(guild), Consts::UPDATE_GUILD, change);
}

static void SendRole(Receivers to, const GuildData& guild, uint8_t guildRole) {
  const GuildRoleData role = guild.GetRole(guildRole);
  Send(to, Consts::UPDATE_GUILD,
       {.type = GuildUpdate::SetGuildRole,
        .id = guild.id,
        .guildRole = guildRole,
        .roleName = role.roleName,
        .canInvite = role.canInvite,
        .canKick = role.canKick,
        .shareExpPercentage = role.shareExpPercentage});
}
static void SendMemberRole(Receivers to, const GuildData& guild, const std::string& characterId) {
  Send(to, Consts::UPDATE_GUILD,
       {.type = GuildUpdate::SetGuildMemberRole,
        .id = guild.id,
        .characterId = characterId,
        .guildRole = guild.GetMemberRole(characterId)});
}
static void SendSkillLevel(Receivers to, const GuildData& guild, int32_t dataId) {
  Send(to, Consts::UPDATE_GUILD,
       {.type = GuildUpdate::SetSkillLevel, .id = guild.id, .level = guild.GetSkillLevel(dataId), .dataId = dataId});
}

// Each builds on what came before: members need the roles, their roles need the members.
void SendSetFullGuildData(ConnectionId connection, const GuildData& guild) {
  using enum GuildUpdate;
  const Receivers to(&connection, 1);
  const auto send = [&](std::initializer_list<GuildUpdate> types) {
    for (const GuildUpdate type : types) Send(to, Consts::UPDATE_GUILD, About(guild, type));
  };
  send({Create, SetGuildMessage, SetGuildMessage2, SetRank, SetScore, SetOptions});
  for (size_t role = 0; role < guild.roles.size(); ++role) SendRole(to, guild, static_cast<uint8_t>(role));
  for (const auto& [characterId, member] : guild.members) SendAdd(to, Consts::UPDATE_GUILD_MEMBER, guild.id, member);
  for (const auto& [characterId, role] : guild.memberRoles) SendMemberRole(to, guild, characterId);
  for (const auto& [dataId, level] : guild.skillLevels) SendSkillLevel(to, guild, dataId);
  send({SetGold, LevelExpSkillPoint, SetAutoAcceptRequests});
}
void SendClearGuildData(ConnectionId connection, int32_t guildId) {
  Send({&connection, 1}, Consts::UPDATE_GUILD, {.type = GuildUpdate::Terminate, .id = guildId});
}

}  // namespace Kalvora::ServerGameMessageHandlersExtensions
