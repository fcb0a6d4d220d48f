// Requests about the items that the player's character carries and wears.
#pragma once

#include "server/PlayerRequests.h"

namespace Kalvora {

class DefaultServerInventoryMessageHandlers : public Described<DefaultServerInventoryMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;
};

}  // namespace Kalvora
