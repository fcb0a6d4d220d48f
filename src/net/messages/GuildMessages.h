// Requests about guilds, and updates for their members. Member ids are those of characters.
#pragma once

#include "gamedata/GuildRecords.h"
#include "net/messages/Responses.h"
#include "net/social/SocialCharacterData.h"

namespace Kalvora {

// ---------------------------------------------------------------- one's own

struct RequestCreateGuildMessage {
  std::string guildName;
  auto WireFields() { return std::tie(guildName); }
};
// Adds nothing to ResponseMessage, not even the new guild's id. That comes in an
// UpdateGuildMessage, which has one for every type.
struct ResponseCreateGuildMessage : ResponseMessage {};
struct RequestChangeGuildLeaderMessage {
  std::string memberId;
  auto WireFields() { return std::tie(memberId); }
};
struct ResponseChangeGuildLeaderMessage : ResponseMessage {};
struct RequestChangeGuildMessageMessage {  // the first message or the second: the request says which
  std::string message;
  auto WireFields() { return std::tie(message); }
};
struct ResponseChangeGuildMessageMessage : ResponseMessage {};
struct RequestChangeGuildOptionsMessage {
  std::string options;  // GuildOptions as text
  auto WireFields() { return std::tie(options); }
};
struct ResponseChangeGuildOptionsMessage : ResponseMessage {};
struct RequestChangeGuildAutoAcceptRequestsMessage {
  bool autoAcceptRequests = false;
  auto WireFields() { return std::tie(autoAcceptRequests); }
};
struct ResponseChangeGuildAutoAcceptRequestsMessage : ResponseMessage {};
struct RequestIncreaseGuildSkillLevelMessage {
  int32_t dataId = 0;
  // Whether a field is Packed belongs to the wire format, so both sides have to agree on it.
  auto WireFields() { return WireTie(Packed(dataId)); }
};
struct ResponseIncreaseGuildSkillLevelMessage : ResponseMessage {};

// All five fields are sent each time and none can be marked as unchanged. Who only wants to rename
// a role has to fill in the rest too: a canKick left alone goes out as false.
struct RequestChangeGuildRoleMessage {
  uint8_t guildRole = 0;
  std::string name;
  bool canInvite = false, canKick = false;
  uint8_t shareExpPercentage = 0;
  auto WireFields() { return std::tie(guildRole, name, canInvite, canKick, shareExpPercentage); }
};
struct ResponseChangeGuildRoleMessage : ResponseMessage {};
// Changes which role a member has, while RequestChangeGuildRoleMessage changes what a role is.
struct RequestChangeMemberGuildRoleMessage {
  std::string memberId;
  uint8_t guildRole = 0;
  auto WireFields() { return std::tie(memberId, guildRole); }
};
struct ResponseChangeMemberGuildRoleMessage : ResponseMessage {};

// ---------------------------------------------------------------- members come and go

struct RequestSendGuildInvitationMessage {
  // Only the invitee is named. The receiver has to know from elsewhere who invites, and to which
  // guild.
  std::string inviteeId;
  auto WireFields() { return std::tie(inviteeId); }
};
struct ResponseSendGuildInvitationMessage : ResponseMessage {};
struct RequestAcceptGuildInvitationMessage {
  // An invitation is answered by guild, with an id such as GuildInvitationData brings, and not by
  // inviter.
  int32_t guildId = 0;
  auto WireFields() { return WireTie(Packed(guildId)); }
};
struct ResponseAcceptGuildInvitationMessage : ResponseMessage {};
struct RequestDeclineGuildInvitationMessage {
  int32_t guildId = 0;
  auto WireFields() { return WireTie(Packed(guildId)); }
};
struct ResponseDeclineGuildInvitationMessage : ResponseMessage {};

// The other way round from an invitation: here a character asks and the guild answers. So this one
// names the guild, and accepting or declining names the character.
struct RequestSendGuildRequestMessage {
  int32_t guildId = 0;
  auto WireFields() { return WireTie(Packed(guildId)); }
};
struct ResponseSendGuildRequestMessage : ResponseMessage {};
struct RequestAcceptGuildRequestMessage {
  std::string requesterId;
  auto WireFields() { return std::tie(requesterId); }
};
struct ResponseAcceptGuildRequestMessage : ResponseMessage {};
struct RequestDeclineGuildRequestMessage {
  std::string requesterId;
  auto WireFields() { return std::tie(requesterId); }
};
struct ResponseDeclineGuildRequestMessage : ResponseMessage {};
struct ResponseGetGuildRequestsMessage : ResponseMessage {
  std::vector<SocialCharacterData> guildRequests;
  // message is listed again because this WireFields hides an inherited one. Without it the client
  // would get the list but not the outcome.
  auto WireFields() { return WireTie(Packed(message), guildRequests); }
};

struct RequestKickMemberFromGuildMessage {
  std::string memberId;
  auto WireFields() { return std::tie(memberId); }
};
struct ResponseKickMemberFromGuildMessage : ResponseMessage {};
struct ResponseLeaveGuildMessage : ResponseMessage {};

struct RequestFindGuildsMessage {
  std::string guildName;  // or a part of it
  int32_t skip = 0, take = 0;
  GuildListFieldOptions fieldOptions = GuildListFieldOptions::None;
  // Written out in GuildMessages.cpp instead of listed in WireFields, so a new field has to be
  // added to both methods there.
  void Serialize(engine::ByteWriter& writer) const;
  void Deserialize(engine::ByteReader& reader);
};
struct ResponseFindGuildsMessage : ResponseMessage {
  std::vector<GuildListEntry> guilds;
  auto WireFields() { return WireTie(Packed(message), guilds); }
};

// ---------------------------------------------------------------- from the server

struct GuildInvitationData {
  // Names and levels come along with the ids, so the invitation can be shown without asking the
  // server for them.
  std::string inviterId, inviterName;
  int16_t inviterLevel = 0;
  int32_t guildId = 0;
  std::string guildName;
  int16_t guildLevel = 0;
  auto WireFields() {
    return WireTie(inviterId, inviterName, Packed(inviterLevel), Packed(guildId), guildName, Packed(guildLevel));
  }
};

// An update of a guild. Only the fields that its type needs are sent.
struct UpdateGuildMessage : InSteps {
  // The value itself is sent, as one byte, so the order is part of the wire format. A new type
  // belongs at the end: put before Terminate, it would turn that from 8 into 9 and shift all after
  // it. It needs a case in WireSteps, too.
  enum class UpdateType : uint8_t {
    Create,
    ChangeLeader,
    SetGuildMessage,
    SetGuildMessage2,
    SetGuildRole,
    SetGuildMemberRole,
    SetSkillLevel,
    LevelExpSkillPoint,
    Terminate,
    SetGold,
    SetScore,
    SetOptions,
    SetAutoAcceptRequests,
    SetRank,
    UpdateStorage,  // never sent
  };
  // Decides which of the fields below mean anything. Reading leaves the others as they were, so
  // they hold their defaults only in a fresh message.
  UpdateType type = UpdateType::Create;
  int32_t id = 0;
  std::string guildName;
  std::string guildMessage;  // the first or the second
  std::string characterId;   // the leader; the member whose role it is
  // With SetGuildRole the role that is described, with SetGuildMemberRole the one that the member
  // now has.
  uint8_t guildRole = 0;
  std::string roleName;
  bool canInvite = false, canKick = false;
  uint8_t shareExpPercentage = 0;
  int16_t level = 0;  // of the guild, or of a skill
  int32_t exp = 0;
  int16_t skillPoint = 0;
  int32_t gold = 0;
  int32_t score = 0;
  std::string options;
  bool autoAcceptRequests = false;
  int32_t rank = 0;
  int32_t dataId = 0;  // of the skill

  // The steps get the fields by reference, so one list can serve both directions and the order
  // can't differ between them.
  void WireSteps(auto&& fields) {
    using enum UpdateType;
    // Has to come before the switch: when a message is read, type is only known once this call has
    // filled it in.
    fields(type, id);
    switch (type) {
      case Create:
        // The new guild's leader goes in characterId. Level, gold and the rest aren't sent, so a
        // receiver sees their defaults.
        return fields(guildName, characterId);
      case ChangeLeader:
        return fields(characterId);
      case SetGuildMessage:
      case SetGuildMessage2:
        // Both messages travel in the same field; only type says which of them it is.
        return fields(guildMessage);
      case SetGuildRole:
        // The same five values in the same order as in RequestChangeGuildRoleMessage.
        return fields(guildRole, roleName, canInvite, canKick, shareExpPercentage);
      case SetGuildMemberRole:
        return fields(characterId, guildRole);
      case SetSkillLevel:
        // Here level is the skill's, and dataId says which skill. In the next case it is the
        // guild's own.
        return fields(dataId, level);
      case LevelExpSkillPoint:
        return fields(level, exp, skillPoint);
      case SetGold:
        return fields(gold);
      case SetScore:
        return fields(score);
      case SetOptions:
        return fields(options);
      case SetAutoAcceptRequests:
        return fields(autoAcceptRequests);
      case SetRank:
        return fields(rank);
      // Terminate needs no more than the id. Both are listed instead of left to a default, so that
      // a compiler can warn when a new type has no case here.
      case Terminate:
      case UpdateStorage:
        return;
    }
  }
};

}  // namespace Kalvora
