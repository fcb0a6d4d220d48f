// Requests about the player's own character: to raise an attribute or a skill, to respawn, and whether
// the server has handled what was asked before.
#pragma once

#include "server/PlayerRequests.h"

namespace Kalvora {

class DefaultServerCharacterMessageHandlers : public Described<DefaultServerCharacterMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;
};

}  // namespace Kalvora
