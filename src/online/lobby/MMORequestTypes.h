// The message and request numbers of lobby and cluster link, with their records (LobbyRecords.h). Never change or reuse
// one.
#pragma once

#include "engine/net/Messages.h"

namespace Kalvora {
struct ChatMessage;
struct UpdateGuildMessage;
struct UpdatePartyMessage;
struct UpdateSocialMemberMessage;
}  // namespace Kalvora

namespace Kalvora::MMO {

// On the cluster link. The central server relays a map server's messages to all others.
struct MMOMessageTypes {
  template <class Record>
  using Message = engine::Message<Record>;

  static constexpr uint16_t Request = 1, Response = 2;  // the envelopes of requests on these links
  static constexpr Message<struct CentralServerPeerInfo> AppServerAddress{3};
  static constexpr Message<ChatMessage> Chat{4};
  static constexpr Message<struct UpdateUserCharacterMessage> UpdateMapUser{5};
  static constexpr Message<UpdateSocialMemberMessage> UpdatePartyMember{6};
  static constexpr Message<UpdatePartyMessage> UpdateParty{7};
  static constexpr Message<UpdateSocialMemberMessage> UpdateGuildMember{8};
  static constexpr Message<UpdateGuildMessage> UpdateGuild{9};
  static constexpr Message<std::string> UpdateFriends{10};  // the character whose friends have changed
  static constexpr Message<std::string> UpdateRights{11};   // the account that was banned, muted or pardoned
};

struct MMORequestTypes {
  template <class Asked, class Answered>
  using Request = engine::Request<Asked, Answered>;
  using EmptyMessage = engine::EmptyMessage;

  // ---- the cluster link
  static constexpr Request<struct RequestAppServerRegisterMessage, struct ResponseAppServerRegisterMessage>
      RequestAppServerRegister{0};
  static constexpr Request<struct RequestAppServerAddressMessage, struct ResponseAppServerAddressMessage>
      RequestAppServerAddress{1};
  static constexpr Request<struct RequestSpawnMapMessage, struct ResponseSpawnMapMessage> RequestSpawnMap{9};

  // ---- the lobby
  static constexpr Request<struct RequestUserLoginMessage, struct ResponseUserLoginMessage> RequestUserLogin{2};
  static constexpr Request<struct RequestUserRegisterMessage, struct ResponseUserRegisterMessage> RequestUserRegister{
      3};
  static constexpr Request<EmptyMessage, EmptyMessage> RequestUserLogout{4};
  static constexpr Request<EmptyMessage, struct ResponseCharactersMessage> RequestCharacters{5};
  static constexpr Request<struct RequestCreateCharacterMessage, struct ResponseCreateCharacterMessage>
      RequestCreateCharacter{6};
  static constexpr Request<struct RequestDeleteCharacterMessage, struct ResponseDeleteCharacterMessage>
      RequestDeleteCharacter{7};
  static constexpr Request<struct RequestSelectCharacterMessage, struct ResponseSelectCharacterMessage>
      RequestSelectCharacter{8};
  static constexpr Request<struct RequestValidateAccessTokenMessage, struct ResponseValidateAccessTokenMessage>
      RequestValidateAccessToken{10};
  static constexpr Request<EmptyMessage, struct ResponseRegisterRulesMessage> RequestRegisterRules{11};
  // The client version that the server needs. This request and its response never change, so that all versions can read
  // them.
  static constexpr Request<EmptyMessage, struct ResponsePacketVersionMessage> RequestPacketVersion{12};
};

}  // namespace Kalvora::MMO
