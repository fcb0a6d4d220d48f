// Requests about the player's own character: to raise an attribute or a skill, and to respawn.
#pragma once

#include "server/PlayerRequests.h"

namespace Kalvora {

class DefaultServerCharacterMessageHandlers : public Described<DefaultServerCharacterMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;
};

}  // namespace Kalvora
