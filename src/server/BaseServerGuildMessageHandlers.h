// What players may ask about their guild. Whether they may: ServerGuildHandlersExtensions.h. To look for guilds and to
// apply for one takes a server that knows them all.
#pragma once

#include "net/messages/GuildMessages.h"
#include "server/GroupRequests.h"

namespace Kalvora {

struct GuildKind {
  using Group = GuildData;
  using Change = UpdateGuildMessage;
  static constexpr auto& All = GameInstance::ServerGuildHandlers;

  static int32_t IdOf(const IPlayerCharacterData& player) { return player.GuildId(); }
  static int32_t IdOf(const SocialCharacterData& character) { return character.guildId; }
  static GuildData* Find(int32_t guildId) { return All() ? All()->TryGetGuild(guildId) : nullptr; }
  static auto GetAll() { return All()->GetGuilds(); }
  static void Remove(int32_t guildId);  // with its storage, which would be unreachable
  static void RemoveInvitation(int32_t guildId, const std::string& characterId) {
    All()->RemoveGuildInvitation(guildId, characterId);
  }

  static void Create(BasePlayerCharacterEntity& leader, const GuildData& guild);
  static void Join(BasePlayerCharacterEntity& player, int32_t guildId);
  static void Leave(BasePlayerCharacterEntity& member);  // closes the guild's storage, too

  static constexpr auto SendAll = ServerGameMessageHandlersExtensions::SendSetFullGuildData;
  static constexpr auto SendMembers = ServerGameMessageHandlersExtensions::SendUpdateGuildMembersToMembers;
  static constexpr auto SendAdd = ServerGameMessageHandlersExtensions::SendAddGuildMemberToMembers;
  static constexpr auto SendRemove = ServerGameMessageHandlersExtensions::SendRemoveGuildMemberToMembers;
  static constexpr const char *REMOVED = "You are no longer in the guild.", *ENDED = "Your guild is no more.";
  static constexpr auto SendEnd = ServerGameMessageHandlersExtensions::SendClearGuildData;
};

class BaseServerGuildMessageHandlers : public Described<BaseServerGuildMessageHandlers, GroupRequests<GuildKind>> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;

 protected:
  void OnApplied(GuildData& guild, const UpdateGuildMessage& change) override;

 private:
  static void TellRole(const GuildData& guild, const std::string& memberId);
  static bool Invite(Player& inviter, const RequestSendGuildInvitationMessage& asked, ResponseMessage& answer);
  static bool Decline(Player& invitee, const RequestDeclineGuildInvitationMessage& asked, ResponseMessage& answer);
};

}  // namespace Kalvora
