#pragma once

#include "server/PlayerRequests.h"

namespace Kalvora::MMO {

class MMOServerMailMessageHandlers : public Described<MMOServerMailMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink&) override {}
};

}  // namespace Kalvora::MMO
