#pragma once

#include "server/PlayerRequests.h"

namespace Kalvora::MMO {

class MMOServerFriendMessageHandlers : public Described<MMOServerFriendMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink&) override {}
};

}  // namespace Kalvora::MMO
