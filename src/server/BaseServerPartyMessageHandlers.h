// What players may ask about their party. Whether they may: ServerPartyHandlersExtensions.h.
#pragma once

#include "net/messages/PartyMessages.h"
#include "server/GroupRequests.h"

namespace Kalvora {

struct PartyKind {
  using Group = PartyData;
  using Change = UpdatePartyMessage;
  static constexpr auto& All = GameInstance::ServerPartyHandlers;

  static int32_t IdOf(const IPlayerCharacterData& player) { return player.PartyId(); }
  static int32_t IdOf(const SocialCharacterData& character) { return character.partyId; }
  static PartyData* Find(int32_t partyId) { return All() ? All()->TryGetParty(partyId) : nullptr; }
  static auto GetAll() { return All()->GetParties(); }
  static void Remove(int32_t partyId) { All()->RemoveParty(partyId); }
  static void RemoveInvitation(int32_t partyId, const std::string& characterId) {
    All()->RemovePartyInvitation(partyId, characterId);
  }

  static void Create(IPlayerCharacterData& leader, const PartyData& party) {
    All()->SetParty(party.id, party);
    leader.SetPartyId(party.id);
  }
  static void Join(IPlayerCharacterData& player, int32_t partyId) { player.SetPartyId(partyId); }
  static constexpr auto Leave = PlayerCharacterDataExtension::ClearParty;

  static constexpr auto SendAll = ServerGameMessageHandlersExtensions::SendSetFullPartyData;
  static constexpr auto SendMembers = ServerGameMessageHandlersExtensions::SendUpdatePartyMembersToMembers;
  static constexpr auto SendAdd = ServerGameMessageHandlersExtensions::SendAddPartyMemberToMembers;
  static constexpr auto SendRemove = ServerGameMessageHandlersExtensions::SendRemovePartyMemberToMembers;
  static constexpr const char *REMOVED = "You are no longer in the party.", *ENDED = nullptr;
  static constexpr auto SendEnd = ServerGameMessageHandlersExtensions::SendClearPartyData;
};

class BaseServerPartyMessageHandlers : public Described<BaseServerPartyMessageHandlers, GroupRequests<PartyKind>> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;

 private:
  static bool Invite(Player& inviter, const RequestSendPartyInvitationMessage& asked, ResponseMessage& answer);
  static bool Decline(Player& invitee, const RequestDeclinePartyInvitationMessage& asked, ResponseMessage& answer);
};

}  // namespace Kalvora
