// The messages of the lobby, between clients and the central server, and of the cluster link, between the servers of
// the online game.
//
//   a player's program --- lobby ---> central server <--- cluster link --- map servers, map-spawn servers
#pragma once

#include "character/CharacterData.h"
#include "engine/net/Messages.h"
#include "net/messages/Responses.h"
#include "net/social/SocialCharacterData.h"

namespace Kalvora::MMO {

using engine::Packed;
using engine::WireTie;

// ---------------------------------------------------------------- servers and players

enum class CentralServerPeerType : uint8_t { MapSpawnServer, MapServer, InstanceMapServer };
std::string_view NameOf(CentralServerPeerType type);

// A map server or map-spawn server, and where to find it.
struct CentralServerPeerInfo {
  engine::ConnectionId connectionId = engine::NO_CONNECTION;  // the central server's connection to it; not sent
  CentralServerPeerType peerType = {};
  std::string networkAddress;
  int32_t networkPort = 0;
  std::string extra;  // the map's id, or the instance's
  auto WireFields() { return std::tie(peerType, networkAddress, networkPort, extra); }
};

// The address of a server that was announced by the program at `teller`. "127.0.0.1" means that program's machine: so
// players find all servers of a machine by the address that they know, whichever it has today.
std::string AddressFrom(const std::string& teller, const std::string& said);

// A player who has logged in.
struct CentralUserPeerInfo {
  engine::ConnectionId connectionId = engine::NO_CONNECTION;  // not sent
  std::string userId, accessToken;
  auto WireFields() { return std::tie(userId, accessToken); }
};

// A character in the game, as the central server knows it.
struct UserCharacterData {
  std::string id, userId, characterName;
  int32_t dataId = 0;
  int16_t level = 0;
  int32_t partyId = 0, guildId = 0;
  int32_t currentHp = 0, maxHp = 0, currentMp = 0, maxMp = 0;
  SocialCharacterData ToSocialCharacterData() const;  // visible to other players: no account, no groups
};

// ---------------------------------------------------------------- the lobby

struct RequestUserLoginMessage {
  std::string username, password;
  auto WireFields() { return std::tie(username, password); }
};
struct ResponseUserLoginMessage : ResponseMessage {
  std::string userId, accessToken;
  int64_t unbanTime = 0;  // Unix seconds until which the account is banned
  auto WireFields() { return WireTie(Packed(message), userId, accessToken, Packed(unbanTime)); }
};

struct RequestUserRegisterMessage {
  std::string username, password, email;
  auto WireFields() { return std::tie(username, password, email); }
};
struct ResponseUserRegisterMessage : ResponseMessage {};
struct ResponseRegisterRulesMessage {  // what a new account needs besides a name and a password
  bool requireEmail = false;
  auto WireFields() { return std::tie(requireEmail); }
};

struct ResponsePacketVersionMessage {
  int32_t packetVersion = 0;  // that of the map servers
  auto WireFields() { return std::tie(packetVersion); }
};

struct RequestValidateAccessTokenMessage {
  std::string userId, accessToken;
  auto WireFields() { return std::tie(userId, accessToken); }
};
struct ResponseValidateAccessTokenMessage : ResponseUserLoginMessage {};

struct ResponseCharactersMessage : ResponseMessage {
  // Enough of each to show it; the newest 255 of more.
  std::vector<std::shared_ptr<PlayerCharacterData>> characters;
  void Serialize(engine::ByteWriter& writer) const;
  void Deserialize(engine::ByteReader& reader);
};

// Followed by the add-ons' extra data of a new character.
struct RequestCreateCharacterMessage {
  std::string characterName;
  int32_t entityId = 0, dataId = 0, factionId = 0;
  auto WireFields() { return std::tie(characterName, entityId, dataId, factionId); }
};
struct ResponseCreateCharacterMessage : ResponseMessage {};

struct RequestDeleteCharacterMessage {
  std::string characterId;
  auto WireFields() { return std::tie(characterId); }
};
struct ResponseDeleteCharacterMessage : ResponseMessage {};

struct RequestSelectCharacterMessage {
  std::string characterId;
  auto WireFields() { return std::tie(characterId); }
};
struct ResponseSelectCharacterMessage : ResponseMessage {
  std::string sceneName, networkAddress;  // of the map it is on, and where that is played
  int32_t networkPort = 0;
  auto WireFields() { return WireTie(Packed(message), sceneName, networkAddress, networkPort); }
};

// ---------------------------------------------------------------- the cluster link

// The secret that all servers of one game share, from their configuration. Without one no server can register.
std::string& ClusterSecret();
std::string GetAppServerRegisterHash(CentralServerPeerType peerType, int64_t time);
// The response to a challenge, which proves that this program knows the secret. Each end has different responses, so
// that a man in the middle can't relay them.
std::string AnswerWithSecret(std::string_view end, const std::string& challenge);

struct RequestAppServerRegisterMessage {
  CentralServerPeerInfo peerInfo;
  mutable int64_t time = 0;  // Unix seconds; both are set each time it is written
  mutable std::string hash;

  // Whether the hash was made with the secret. ClusterAuthentication prevents replays.
  bool ValidateHash() const;
  void Serialize(engine::ByteWriter& writer) const;
  void Deserialize(engine::ByteReader& reader);
};
struct ResponseAppServerRegisterMessage : ResponseMessage {};

struct RequestAppServerAddressMessage {
  CentralServerPeerType peerType = {};
  std::string extra;
  auto WireFields() { return std::tie(peerType, extra); }
};
struct ResponseAppServerAddressMessage : ResponseMessage {
  CentralServerPeerInfo peerInfo;
  auto WireFields() { return WireTie(Packed(message), peerInfo); }
};

struct RequestSpawnMapMessage {
  std::string mapId, instanceId;
  Vector3 instanceWarpPosition;
  bool instanceWarpOverrideRotation = false;
  Vector3 instanceWarpRotation;
  std::string requestId;  // returned with the response; see ClusterClient.h
  auto WireFields() {
    return std::tie(mapId, instanceId, instanceWarpPosition, instanceWarpOverrideRotation, instanceWarpRotation,
                    requestId);
  }
};
struct ResponseSpawnMapMessage : ResponseMessage {
  std::string instanceId, requestId;
  auto WireFields() { return WireTie(Packed(message), instanceId, requestId); }
};

// From a map server: a character has joined, has left, or is still there.
struct UpdateUserCharacterMessage : InSteps {
  enum class UpdateType : uint8_t { Add, Remove, Online };
  UpdateType type = UpdateType::Add;
  SocialCharacterData character;

  void WireSteps(auto&& fields) {
    SocialCharacterData& c = character;
    fields(type);
    switch (type) {
      case UpdateType::Add:
        return fields(c.id, c.userId, c.characterName, Packed(c.dataId), Packed(c.level), Packed(c.factionId),
                      Packed(c.partyId), Packed(c.guildId), c.guildRole);
      case UpdateType::Remove:
        return fields(c.id, c.userId);
      case UpdateType::Online:
        return fields(c);
    }
  }
};

// From a map server to a player: the map server to continue on.
struct MMOWarpMessage {
  std::string networkAddress;
  int32_t networkPort = 0;
  auto WireFields() { return std::tie(networkAddress, networkPort); }
};

}  // namespace Kalvora::MMO
