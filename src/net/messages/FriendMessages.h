// Requests about friends, and to find other players. Ids are those of characters.
#pragma once

#include "net/messages/Responses.h"
#include "net/social/SocialCharacterData.h"

namespace Kalvora {

struct RequestFindCharactersMessage {
  std::string characterName;  // or a part of it
  // std::tie holds references and copies nothing, so the same list can serve for writing and for
  // reading. The message has to outlive it.
  auto WireFields() { return std::tie(characterName); }
};
struct ResponseSocialCharacterListMessage : ResponseMessage {
  std::vector<SocialCharacterData> characters;
  // Names message as well, because a WireFields declared here hides an inherited one. The list
  // follows whatever message holds, so a failed search still sends it, empty if nothing was filled
  // in.
  auto WireFields() { return WireTie(Packed(message), characters); }
};

struct ResponseGetFriendsMessage : ResponseMessage {
  std::vector<SocialCharacterData> friends;
  auto WireFields() { return WireTie(Packed(message), friends); }
};
struct ResponseGetFriendRequestsMessage : ResponseMessage {
  std::vector<SocialCharacterData> friendRequests;
  auto WireFields() { return WireTie(Packed(message), friendRequests); }
};

struct RequestAddFriendMessage {
  std::string friendId;
  auto WireFields() { return std::tie(friendId); }
};
// Nothing beyond ResponseMessage: it doesn't repeat friendId, so whoever needs the id here has to
// keep it from the request.
struct ResponseAddFriendMessage : ResponseMessage {};
struct RequestRemoveFriendMessage {
  std::string friendId;
  auto WireFields() { return std::tie(friendId); }
};
struct ResponseRemoveFriendMessage : ResponseMessage {};

// Names the one who is asked. Accepting and declining, below, name the one who did the asking.
struct RequestSendFriendRequestMessage {
  std::string requesteeId;
  auto WireFields() { return std::tie(requesteeId); }
};
struct ResponseSendFriendRequestMessage : ResponseMessage {};
struct RequestAcceptFriendRequestMessage {
  std::string requesterId;
  auto WireFields() { return std::tie(requesterId); }
};
struct ResponseAcceptFriendRequestMessage : ResponseMessage {};
struct RequestDeclineFriendRequestMessage {
  std::string requesterId;
  auto WireFields() { return std::tie(requesterId); }
};
struct ResponseDeclineFriendRequestMessage : ResponseMessage {};

}  // namespace Kalvora
