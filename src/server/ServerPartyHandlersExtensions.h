// Whether a player may change a party as he asks. Nothing is changed here: a player who may gets the server's own
// record of the party to work on, all others the first reason against it. Ids are those of characters.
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
