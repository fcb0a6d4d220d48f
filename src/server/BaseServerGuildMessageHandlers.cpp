#include "server/BaseServerGuildMessageHandlers.h"

#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "entities/PlayerRateLimits.h"
#include "net/GameNetworkingConsts.h"
#include "net/server/ServerStorages.h"
#include "server/ServerGuildHandlersExtensions.h"

namespace Kalvora {

namespace Notices = ServerGameMessageHandlersExtensions;
namespace Rules = ServerGuildHandlersExtensions;
using Consts = GameNetworkingConsts;
using ChangeType = UpdateGuildMessage::UpdateType;

static IServerGuildHandlers& Guilds() { return *GameInstance::ServerGuildHandlers(); }

void GuildKind::Remove(int32_t guildId) {
  if (IServerStorageHandlers* storages = GameInstance::ServerStorageHandlers())
    storages->GetAllStorageItems().Remove({StorageType::Guild, engine::Str(guildId)});
  All()->RemoveGuild(guildId);
}
void GuildKind::Join(BasePlayerCharacterEntity& player, int32_t guildId) {
  player.SetGuildId(guildId);
  if (const GuildData* guild = Find(guildId)) player.SetGuildName(guild->guildName);
}
void GuildKind::Leave(BasePlayerCharacterEntity& member) {
  IServerStorageHandlers* storages = GameInstance::ServerStorageHandlers();
  const auto opened = storages ? storages->TryGetOpenedStorageId(member.ConnectionId()) : std::nullopt;
  if (opened && opened->storageType == StorageType::Guild) storages->CloseStorage(member.ConnectionId());
  PlayerCharacterDataExtension::ClearGuild(member);
  member.SetGuildName({});  // or the character would go on passing for a member
}
void GuildKind::Create(BasePlayerCharacterEntity& leader, const GuildData& guild) {
  Guilds().SetGuild(guild.id, guild);
  leader.SetGuildId(guild.id);
  leader.SetGuildRole(GuildData::LEADER_ROLE);
  leader.SetSharedGuildExp(0);
  leader.SetGuildName(guild.guildName);
}

void BaseServerGuildMessageHandlers::RegisterRequests(engine::NetworkLink& server) {
  using Asker = Ref<Player>;

  Answer(server, Consts::CREATE_GUILD, [this](Asker player, const auto& asked, auto& answer) {
    const std::string name(engine::Trim(GenericUtils::OneLine(asked.guildName)));
    const GuildData guild(0, name, SocialCharacterData::Create(*player));
    return Create(Rules::CanCreateGuild(*player, name), player, guild, answer);
  });
  Answer(server, Consts::CHANGE_GUILD_LEADER, [this](Asker player, const auto& asked, auto& answer) {
    return Apply(Rules::CanChangeGuildLeader(Guilds(), *player, asked.memberId),
                 {.type = ChangeType::ChangeLeader, .characterId = asked.memberId}, answer);
  });
  Answer(server, Consts::CHANGE_GUILD_MESSAGE, [this](Asker player, const auto& asked, auto& answer) {
    return Apply(Rules::CanChangeGuildMessage(Guilds(), *player, asked.message),
                 {.type = ChangeType::SetGuildMessage, .guildMessage = asked.message}, answer);
  });
  Answer(server, Consts::CHANGE_GUILD_MESSAGE2, [this](Asker player, const auto& asked, auto& answer) {
    return Apply(Rules::CanChangeGuildMessage2(Guilds(), *player, asked.message),
                 {.type = ChangeType::SetGuildMessage2, .guildMessage = asked.message}, answer);
  });
  Answer(server, Consts::CHANGE_GUILD_OPTIONS, [this](Asker player, const auto& asked, auto& answer) {
    return Apply(Rules::CanSetGuildOptions(Guilds(), *player, asked.options),
                 {.type = ChangeType::SetOptions, .options = asked.options}, answer);
  });
  Answer(server, Consts::CHANGE_GUILD_AUTO_ACCEPT_REQUESTS, [this](Asker player, const auto& asked, auto& answer) {
    return Apply(Rules::CanChangeGuildOptions(Guilds(), *player),
                 {.type = ChangeType::SetAutoAcceptRequests, .autoAcceptRequests = asked.autoAcceptRequests}, answer);
  });
  Answer(server, Consts::CHANGE_GUILD_ROLE, [this](Asker player, const auto& asked, auto& answer) {
    const std::string name = GenericUtils::OneLine(asked.name);
    return Apply(Rules::CanChangeGuildRole(Guilds(), *player, asked.guildRole, name),
                 {.type = ChangeType::SetGuildRole,
                  .guildRole = asked.guildRole,
                  .roleName = name,
                  .canInvite = asked.canInvite,
                  .canKick = asked.canKick,
                  .shareExpPercentage = asked.shareExpPercentage},
                 answer);
  });
  Answer(server, Consts::CHANGE_MEMBER_GUILD_ROLE, [this](Asker player, const auto& asked, auto& answer) {
    return Apply(Rules::CanChangeGuildMemberRole(Guilds(), *player, asked.memberId),
                 {.type = ChangeType::SetGuildMemberRole, .characterId = asked.memberId, .guildRole = asked.guildRole},
                 answer);
  });
  Answer(server, Consts::INCREASE_GUILD_SKILL_LEVEL, [this](Asker player, const auto& asked, auto& answer) {
    const auto may = Rules::CanIncreaseGuildSkillLevel(Guilds(), *player, asked.dataId);
    const int level = may.IsSuccess() ? may.group->GetSkillLevel(asked.dataId) + 1 : 0;
    return Apply(may, {.type = ChangeType::SetSkillLevel, .level = static_cast<int16_t>(level), .dataId = asked.dataId},
                 answer);
  });

  Answer(server, Consts::SEND_GUILD_INVITATION, Invite);
  Answer(server, Consts::DECLINE_GUILD_INVITATION, Decline);
  Answer(server, Consts::ACCEPT_GUILD_INVITATION, [this](Asker player, const auto& asked, auto& answer) {
    return Join(Rules::CanAcceptGuildInvitation(Guilds(), asked.guildId, *player), player,
                UITextKeys::UI_GUILD_INVITATION_ACCEPTED, answer);
  });
  Answer(server, Consts::KICK_MEMBER_FROM_GUILD, [this](Asker player, const auto& asked, auto& answer) {
    return Kick(Rules::CanKickMemberFromGuild(Guilds(), *player, asked.memberId), asked.memberId, answer);
  });
  Answer(server, Consts::LEAVE_GUILD, [this](Asker player, const auto&, auto& answer) {
    return Leave(Rules::CanLeaveGuild(Guilds(), *player), player->Id(), answer);
  });
}

void BaseServerGuildMessageHandlers::OnApplied(GuildData& guild, const UpdateGuildMessage& change) {
  switch (change.type) {
    case ChangeType::ChangeLeader:
      return Notices::SendUpdateToMembers(guild, {.type = ChangeType::SetGuildMemberRole,
                                                  .id = guild.id,
                                                  .characterId = guild.leaderId,
                                                  .guildRole = GuildData::LEADER_ROLE});
    case ChangeType::SetGuildRole:
      for (const auto& [memberId, member] : guild.members) TellRole(guild, memberId);
      return;
    case ChangeType::SetGuildMemberRole:
      return TellRole(guild, change.characterId);
    case ChangeType::SetSkillLevel:
      --guild.skillPoint;
      return Notices::SendGuildToMembers(guild, ChangeType::LevelExpSkillPoint);
    default:
      return;
  }
}
// The member's character knows the role too.
void BaseServerGuildMessageHandlers::TellRole(const GuildData& guild, const std::string& memberId) {
  if (Player* member = FindPlayer(memberId)) member->SetGuildRole(guild.GetMemberRole(memberId));
}

// ---------------------------------------------------------------- invitations

bool BaseServerGuildMessageHandlers::Invite(Player& inviter, const RequestSendGuildInvitationMessage& asked,
                                            ResponseMessage& answer) {
  const Player* invitee = FindPlayer(asked.inviteeId);
  auto may = invitee ? Rules::CanSendGuildInvitation(Guilds(), inviter, *invitee)
                     : Checked{UITextKeys::UI_ERROR_CHARACTER_NOT_FOUND};
  if (may.IsSuccess() && !TryAcquire(inviter, Limit::Invite, invitee)) may = {UITextKeys::UI_ERROR_TOO_MANY_TRIES};
  answer.message = may.gameMessage;
  if (!may.IsSuccess()) return false;
  const GuildData& guild = *may.group;
  Guilds().AppendGuildInvitation(guild.id, asked.inviteeId);
  GameInstance::ServerGameMessageHandlers()->Send(invitee->ConnectionId(), Consts::NOTIFY_GUILD_INVITATION,
                                                  {.inviterId = inviter.Id(),
                                                   .inviterName = inviter.CharacterName(),
                                                   .inviterLevel = inviter.Level(),
                                                   .guildId = guild.id,
                                                   .guildName = guild.guildName,
                                                   .guildLevel = guild.level});
  return true;
}

bool BaseServerGuildMessageHandlers::Decline(Player& invitee, const RequestDeclineGuildInvitationMessage& asked,
                                             ResponseMessage& answer) {
  const auto may = Rules::CanDeclineGuildInvitation(Guilds(), asked.guildId, invitee);
  answer.message = may.IsSuccess() ? UITextKeys::UI_GUILD_INVITATION_DECLINED : may.gameMessage;
  if (may.IsSuccess()) Guilds().RemoveGuildInvitation(asked.guildId, invitee.Id());
  return may.IsSuccess();
}

}  // namespace Kalvora
