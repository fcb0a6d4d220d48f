// Permission checks for changes of a party. They change nothing: they return the server's own record of the party, or
// the first reason for a refusal. Ids are those of characters.
#pragma once

#include "net/social/SocialGroups.h"

namespace Kalvora {

class IServerPartyHandlers;

namespace ServerPartyHandlersExtensions {

using Result = ValidatePartyRequestResult;

Result CanCreateParty(const IPlayerCharacterData& player);  // without a party: there is none yet
Result CanChangePartyLeader(IServerPartyHandlers& parties, const IPlayerCharacterData& player,
                            const std::string& memberId);
Result CanChangePartySetting(IServerPartyHandlers& parties, const IPlayerCharacterData& player);

Result CanSendPartyInvitation(IServerPartyHandlers& parties, const IPlayerCharacterData& inviter,
                              const IPlayerCharacterData& invitee);
Result CanAcceptPartyInvitation(IServerPartyHandlers& parties, int32_t partyId, const IPlayerCharacterData& invitee);
Result CanAcceptPartyInvitation(IServerPartyHandlers& parties, PartyData& party, const IPlayerCharacterData& invitee);
Result CanDeclinePartyInvitation(IServerPartyHandlers& parties, int32_t partyId, const IPlayerCharacterData& invitee);
Result CanDeclinePartyInvitation(IServerPartyHandlers& parties, PartyData& party, const IPlayerCharacterData& invitee);

Result CanKickMemberFromParty(IServerPartyHandlers& parties, const IPlayerCharacterData& player,
                              const std::string& memberId);
Result CanLeaveParty(IServerPartyHandlers& parties, const IPlayerCharacterData& player);

}  // namespace ServerPartyHandlersExtensions
}  // namespace Kalvora
