// What a player may ask about the things his character carries and wears.
#pragma once

#include "server/PlayerRequests.h"

namespace Kalvora {

class DefaultServerInventoryMessageHandlers : public Described<DefaultServerInventoryMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;
};

}  // namespace Kalvora
