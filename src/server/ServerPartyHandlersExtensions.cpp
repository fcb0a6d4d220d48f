#include "server/ServerPartyHandlersExtensions.h"

#include "character/IPlayerCharacterData.h"
#include "core/localisation/UITextKeys.h"
#include "net/server/ServerGroups.h"

namespace Kalvora::ServerPartyHandlersExtensions {

using enum UITextKeys;

Result CanCreateParty(const IPlayerCharacterData& player) {
  return {player.PartyId() > 0 ? UI_ERROR_JOINED_ANOTHER_PARTY : NONE};
}
// Most rules begin with one of two others: every member may leave, only the leader may change the setting.
Result CanLeaveParty(IServerPartyHandlers& parties, const IPlayerCharacterData& player) {
  PartyData* party = parties.TryGetParty(player.PartyId());
  return {party ? NONE : UI_ERROR_NOT_JOINED_PARTY, party};
}
Result CanChangePartySetting(IServerPartyHandlers& parties, const IPlayerCharacterData& player) {
  const Result own = CanLeaveParty(parties, player);
  return own.IsSuccess() && !own.group->IsLeader(player.Id()) ? Result{UI_ERROR_NOT_PARTY_LEADER} : own;
}
Result CanChangePartyLeader(IServerPartyHandlers& parties, const IPlayerCharacterData& player,
                            const std::string& memberId) {
  const Result led = CanChangePartySetting(parties, player);
  if (!led.IsSuccess()) return led;
  if (led.group->IsLeader(memberId)) return {UI_ERROR_ALREADY_IS_PARTY_LEADER};
  if (!led.group->IsMember(memberId)) return {UI_ERROR_CHARACTER_NOT_JOINED_PARTY};
  return led;
}
Result CanKickMemberFromParty(IServerPartyHandlers& parties, const IPlayerCharacterData& player,
                              const std::string& memberId) {
  const Result own = CanLeaveParty(parties, player);
  if (!own.IsSuccess()) return own;
  if (own.group->IsLeader(memberId)) return {UI_ERROR_CANNOT_KICK_PARTY_LEADER};
  if (!own.group->CanKick(player.Id())) return {UI_ERROR_CANNOT_KICK_PARTY_MEMBER};
  if (memberId == player.Id()) return {UI_ERROR_CANNOT_KICK_YOURSELF_FROM_PARTY};
  if (!own.group->IsMember(memberId)) return {UI_ERROR_CHARACTER_NOT_JOINED_PARTY};
  return own;
}

// ---------------------------------------------------------------- invitations

// The party's size is checked when a player joins, not at the invitation.
Result CanSendPartyInvitation(IServerPartyHandlers& parties, const IPlayerCharacterData& inviter,
                              const IPlayerCharacterData& invitee) {
  const Result own = CanLeaveParty(parties, inviter);
  if (!own.IsSuccess()) return own;
  if (!own.group->CanInvite(inviter.Id())) return {UI_ERROR_CANNOT_SEND_PARTY_INVITATION};
  if (invitee.PartyId() > 0) return {UI_ERROR_CHARACTER_JOINED_ANOTHER_PARTY};
  return own;
}
Result CanDeclinePartyInvitation(IServerPartyHandlers& parties, int32_t partyId, const IPlayerCharacterData& invitee) {
  PartyData* party = parties.TryGetParty(partyId);
  return party ? CanDeclinePartyInvitation(parties, *party, invitee) : Result{UI_ERROR_PARTY_NOT_FOUND};
}
Result CanDeclinePartyInvitation(IServerPartyHandlers& parties, PartyData& party, const IPlayerCharacterData& invitee) {
  if (!parties.HasPartyInvitation(party.id, invitee.Id())) return {UI_ERROR_PARTY_INVITATION_NOT_FOUND};
  return {.group = &party};
}
Result CanAcceptPartyInvitation(IServerPartyHandlers& parties, int32_t partyId, const IPlayerCharacterData& invitee) {
  PartyData* party = parties.TryGetParty(partyId);
  return party ? CanAcceptPartyInvitation(parties, *party, invitee) : Result{UI_ERROR_PARTY_NOT_FOUND};
}
Result CanAcceptPartyInvitation(IServerPartyHandlers& parties, PartyData& party, const IPlayerCharacterData& invitee) {
  const Result invited = CanDeclinePartyInvitation(parties, party, invitee);
  if (!invited.IsSuccess()) return invited;
  if (invitee.PartyId() > 0) return {UI_ERROR_JOINED_ANOTHER_PARTY};
  if (party.CountMember() >= party.MaxMember()) return {UI_ERROR_PARTY_MEMBER_REACHED_LIMIT};
  return invited;
}

}  // namespace Kalvora::ServerPartyHandlersExtensions
