// Friends: two characters that have each sent the other a friend request.
#pragma once

#include <deque>

#include "net/messages/FriendMessages.h"
#include "online/database/DatabaseRecords.h"
#include "server/PlayerRequests.h"

namespace Kalvora::MMO {

class MapNetworkManager;

class MMOServerFriendMessageHandlers : public Described<MMOServerFriendMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;

 private:
  using Done = engine::Task<bool>;
  using People = engine::Answer<SocialCharactersResp>;
  MapNetworkManager& Map() const;
  Done AskFor(Ref<Player> player, std::string friendId, ResponseMessage& answer);
  Done Add(Ref<Player> player, std::string friendId, ResponseMessage& answer);
  Done Remove(Ref<Player> player, std::string friendId, UITextKeys done, ResponseMessage& answer);
  static bool IsGuild(const std::string& id);
  static bool Has(const std::vector<SocialCharacterData>& people, const std::string& id);
  engine::Task<People> Read(Ref<Player> player, std::string whose);
  engine::Task<People> ReadAsking(Ref<Player> player);  // open friend requests to the player
  static bool Found(const People& read, std::vector<SocialCharacterData>& list, ResponseMessage& answer);
  void Tell(const std::string& characterId);  // reports changed friends or requests, on any map
  void HandleUpdateFriends(const engine::MessageHandlerData& data, const std::string& characterId);
  engine::Task<> ShowFriends(std::string characterId);  // to that character's player, if the character is here

  std::deque<std::string> toShow_;
  bool isShowing_ = false;
};

}  // namespace Kalvora::MMO
