// Events for the player's friends, party and guild. Windows listen to them.
#pragma once

#include "core/Names.h"
#include "engine/object/Event.h"

namespace Kalvora {

struct GuildInvitationData;
struct PartyInvitationData;
struct SocialCharacterData;

class ClientFriendActions {
 public:
  static Event<const std::vector<SocialCharacterData>&>& OnNotifyFriendsUpdated();
  static void NotifyFriendsUpdated(const std::vector<SocialCharacterData>& friends);
};

class ClientPartyActions {
 public:
  static Event<const PartyInvitationData&>& OnNotifyPartyInvitation();
  static Event<const PartyData*>& OnNotifyPartyUpdated();  // the party now, or none
  static void NotifyPartyInvitation(const PartyInvitationData& invitation);
  static void NotifyPartyUpdated();
};

class ClientGuildActions {
 public:
  static Event<const GuildInvitationData&>& OnNotifyGuildInvitation();
  static Event<const GuildData*>& OnNotifyGuildUpdated();
  static void NotifyGuildInvitation(const GuildInvitationData& invitation);
  static void NotifyGuildUpdated();
};

}  // namespace Kalvora
