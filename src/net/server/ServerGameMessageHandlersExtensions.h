// Replicates parties and guilds to their members: the whole group when they join, then each change. Offline members get
// all of it when they join the game.
#pragma once

#include "net/messages/GuildMessages.h"
#include "net/messages/PartyMessages.h"
#include "net/server/ServerNotices.h"

namespace Kalvora::ServerGameMessageHandlersExtensions {

using engine::ConnectionId;

// ---- to one player
void SendSetFullPartyData(ConnectionId connection, const PartyData& party);
void SendClearPartyData(ConnectionId connection, int32_t partyId);  // to a player who has left it
void SendSetFullGuildData(ConnectionId connection, const GuildData& guild);
void SendClearGuildData(ConnectionId connection, int32_t guildId);

// ---- to all members: what has changed, for them to do the same (Update), or what the guild is like now
void SendUpdateToMembers(const PartyData& party, const UpdatePartyMessage& change);
void SendUpdateToMembers(const GuildData& guild, const UpdateGuildMessage& change);
UpdateGuildMessage About(const GuildData& guild, UpdateGuildMessage::UpdateType changed);  // SetGold, SetScore ...
void SendGuildToMembers(const GuildData& guild, UpdateGuildMessage::UpdateType changed);
void SendUpdatePartyMembersToMembers(const PartyData& party);  // everything about each of them
void SendUpdateGuildMembersToMembers(const GuildData& guild);

// ---- to all other members: one has joined, or left
void SendAddPartyMemberToMembers(const PartyData& party, const SocialCharacterData& member);
void SendRemovePartyMemberToMembers(const PartyData& party, const std::string& characterId);
void SendAddGuildMemberToMembers(const GuildData& guild, const SocialCharacterData& member);
void SendRemoveGuildMemberToMembers(const GuildData& guild, const std::string& characterId);

}  // namespace Kalvora::ServerGameMessageHandlersExtensions
