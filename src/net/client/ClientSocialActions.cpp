#include "net/client/ClientSocialActions.h"

#include "core/GameInstance.h"

namespace Kalvora {

struct SocialEvents {
  Event<const std::vector<SocialCharacterData>&> friendsUpdated;
  Event<const PartyInvitationData&> partyInvitation;
  Event<const PartyData*> partyUpdated;
  Event<const GuildInvitationData&> guildInvitation;
  Event<const GuildData*> guildUpdated;
};
static SocialEvents& Events() { return engine::App::Current().Shared<SocialEvents>(); }

Event<const std::vector<SocialCharacterData>&>& ClientFriendActions::OnNotifyFriendsUpdated() {
  return Events().friendsUpdated;
}
void ClientFriendActions::NotifyFriendsUpdated(const std::vector<SocialCharacterData>& friends) {
  Events().friendsUpdated.Raise(friends);
}

Event<const PartyInvitationData&>& ClientPartyActions::OnNotifyPartyInvitation() { return Events().partyInvitation; }
Event<const PartyData*>& ClientPartyActions::OnNotifyPartyUpdated() { return Events().partyUpdated; }
void ClientPartyActions::NotifyPartyInvitation(const PartyInvitationData& invitation) {
  Events().partyInvitation.Raise(invitation);
}
void ClientPartyActions::NotifyPartyUpdated() {
  const auto party = GameInstance::JoinedParty();  // it may end while they hear of it
  Events().partyUpdated.Raise(party.get());
}

Event<const GuildInvitationData&>& ClientGuildActions::OnNotifyGuildInvitation() { return Events().guildInvitation; }
Event<const GuildData*>& ClientGuildActions::OnNotifyGuildUpdated() { return Events().guildUpdated; }
void ClientGuildActions::NotifyGuildInvitation(const GuildInvitationData& invitation) {
  Events().guildInvitation.Raise(invitation);
}
void ClientGuildActions::NotifyGuildUpdated() {
  const auto guild = GameInstance::JoinedGuild();
  Events().guildUpdated.Raise(guild.get());
}

}  // namespace Kalvora
