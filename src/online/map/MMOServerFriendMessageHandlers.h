// Friends, who are two that have each asked the other.
#pragma once

#include "net/messages/FriendMessages.h"
#include "server/PlayerRequests.h"

namespace Kalvora::MMO {

class MapNetworkManager;

class MMOServerFriendMessageHandlers : public Described<MMOServerFriendMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;

 private:
  using Done = engine::Task<bool>;
  MapNetworkManager& Map() const;
  Done Add(Ref<Player> player, std::string friendId, ResponseMessage& answer);
  Done Remove(Ref<Player> player, std::string friendId, UITextKeys done, ResponseMessage& answer);
  engine::Task<> TellFriends(std::string characterId);  // his own program, when he is here
};

}  // namespace Kalvora::MMO
