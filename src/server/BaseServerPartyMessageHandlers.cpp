#include "server/BaseServerPartyMessageHandlers.h"

#include "core/localisation/UITextKeys.h"
#include "entities/PlayerRateLimits.h"
#include "net/GameNetworkingConsts.h"
#include "server/ServerPartyHandlersExtensions.h"

namespace Kalvora {

namespace Rules = ServerPartyHandlersExtensions;
using Consts = GameNetworkingConsts;

static IServerPartyHandlers& Parties() { return *GameInstance::ServerPartyHandlers(); }

void BaseServerPartyMessageHandlers::RegisterRequests(engine::NetworkLink& server) {
  using Update = UpdatePartyMessage::UpdateType;
  using Asker = Ref<Player>;

  Answer(server, Consts::CREATE_PARTY, [this](Asker player, const auto& asked, auto& answer) {
    const PartyData party(0, asked.shareExp, asked.shareItem, SocialCharacterData::Create(*player));
    return Create(Rules::CanCreateParty(*player), player, party, answer);
  });
  Answer(server, Consts::CHANGE_PARTY_LEADER, [this](Asker player, const auto& asked, auto& answer) {
    return Apply(Rules::CanChangePartyLeader(Parties(), *player, asked.memberId),
                 {.type = Update::ChangeLeader, .characterId = asked.memberId}, answer);
  });
  Answer(server, Consts::CHANGE_PARTY_SETTING, [this](Asker player, const auto& asked, auto& answer) {
    return Apply(Rules::CanChangePartySetting(Parties(), *player),
                 {.type = Update::Setting, .shareExp = asked.shareExp, .shareItem = asked.shareItem}, answer);
  });

  Answer(server, Consts::SEND_PARTY_INVITATION, Invite);
  Answer(server, Consts::DECLINE_PARTY_INVITATION, Decline);
  Answer(server, Consts::ACCEPT_PARTY_INVITATION, [this](Asker player, const auto& asked, auto& answer) {
    return Join(Rules::CanAcceptPartyInvitation(Parties(), asked.partyId, *player), player,
                UITextKeys::UI_PARTY_INVITATION_ACCEPTED, answer);
  });
  Answer(server, Consts::KICK_MEMBER_FROM_PARTY, [this](Asker player, const auto& asked, auto& answer) {
    return Kick(Rules::CanKickMemberFromParty(Parties(), *player, asked.memberId), asked.memberId, answer);
  });
  Answer(server, Consts::LEAVE_PARTY, [this](Asker player, const auto&, auto& answer) {
    return Leave(Rules::CanLeaveParty(Parties(), *player), player->Id(), answer);
  });
}

bool BaseServerPartyMessageHandlers::Invite(Player& inviter, const RequestSendPartyInvitationMessage& asked,
                                            ResponseMessage& answer) {
  const Player* invitee = FindPlayer(asked.inviteeId);
  auto may = invitee ? Rules::CanSendPartyInvitation(Parties(), inviter, *invitee)
                     : Checked{UITextKeys::UI_ERROR_CHARACTER_NOT_FOUND};
  if (may.IsSuccess() && !TryAcquire(inviter, Limit::Invite, invitee)) may = {UITextKeys::UI_ERROR_TOO_MANY_TRIES};
  answer.message = may.gameMessage;
  if (!may.IsSuccess()) return false;
  const PartyData& party = *may.group;
  Parties().AppendPartyInvitation(party.id, asked.inviteeId);
  GameInstance::ServerGameMessageHandlers()->Send(invitee->ConnectionId(), Consts::NOTIFY_PARTY_INVITATION,
                                                  {.inviterId = inviter.Id(),
                                                   .inviterName = inviter.CharacterName(),
                                                   .inviterLevel = inviter.Level(),
                                                   .partyId = party.id,
                                                   .shareExp = party.shareExp,
                                                   .shareItem = party.shareItem});
  return true;
}

bool BaseServerPartyMessageHandlers::Decline(Player& invitee, const RequestDeclinePartyInvitationMessage& asked,
                                             ResponseMessage& answer) {
  const auto may = Rules::CanDeclinePartyInvitation(Parties(), asked.partyId, invitee);
  answer.message = may.IsSuccess() ? UITextKeys::UI_PARTY_INVITATION_DECLINED : may.gameMessage;
  if (may.IsSuccess()) Parties().RemovePartyInvitation(asked.partyId, invitee.Id());
  return may.IsSuccess();
}

}  // namespace Kalvora
