// Requests about parties, and updates for their members. Ids are those of characters.
#pragma once

#include "net/messages/Responses.h"

namespace Kalvora {

struct RequestCreatePartyMessage {
  bool shareExp = false, shareItem = false;
  auto WireFields() { return std::tie(shareExp, shareItem); }
};
struct ResponseCreatePartyMessage : ResponseMessage {};
struct RequestChangePartyLeaderMessage {
  std::string memberId;
  auto WireFields() { return std::tie(memberId); }
};
struct ResponseChangePartyLeaderMessage : ResponseMessage {};
struct RequestChangePartySettingMessage {
  bool shareExp = false, shareItem = false;
  auto WireFields() { return std::tie(shareExp, shareItem); }
};
struct ResponseChangePartySettingMessage : ResponseMessage {};

struct RequestSendPartyInvitationMessage {
  std::string inviteeId;
  auto WireFields() { return std::tie(inviteeId); }
};
struct ResponseSendPartyInvitationMessage : ResponseMessage {};
struct RequestAcceptPartyInvitationMessage {
  int32_t partyId = 0;
  auto WireFields() { return WireTie(Packed(partyId)); }
};
struct ResponseAcceptPartyInvitationMessage : ResponseMessage {};
struct RequestDeclinePartyInvitationMessage {
  int32_t partyId = 0;
  auto WireFields() { return WireTie(Packed(partyId)); }
};
struct ResponseDeclinePartyInvitationMessage : ResponseMessage {};

struct RequestKickMemberFromPartyMessage {
  std::string memberId;
  auto WireFields() { return std::tie(memberId); }
};
struct ResponseKickMemberFromPartyMessage : ResponseMessage {};
struct ResponseLeavePartyMessage : ResponseMessage {};

// ---------------------------------------------------------------- from the server

struct PartyInvitationData {
  std::string inviterId, inviterName;
  int16_t inviterLevel = 0;
  int32_t partyId = 0;
  bool shareExp = false, shareItem = false;
  auto WireFields() {
    return WireTie(inviterId, inviterName, Packed(inviterLevel), Packed(partyId), shareExp, shareItem);
  }
};

// An update of a party. Only the fields that its type needs are sent.
struct UpdatePartyMessage : InSteps {
  enum class UpdateType : uint8_t { Create, ChangeLeader, Setting, Terminate };
  UpdateType type = UpdateType::Create;
  int32_t id = 0;
  bool shareExp = false, shareItem = false;
  std::string characterId;  // the leader

  void WireSteps(auto&& fields) {
    fields(type, id);
    switch (type) {
      case UpdateType::Create:
        return fields(shareExp, shareItem, characterId);
      case UpdateType::ChangeLeader:
        return fields(characterId);
      case UpdateType::Setting:
        return fields(shareExp, shareItem);
      case UpdateType::Terminate:
        return;
    }
  }
};

}  // namespace Kalvora
