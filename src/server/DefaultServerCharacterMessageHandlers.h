// What a player may ask about his character itself: to raise an attribute or a skill, and to live again.
#pragma once

#include "server/PlayerRequests.h"

namespace Kalvora {

class DefaultServerCharacterMessageHandlers : public Described<DefaultServerCharacterMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;
};

}  // namespace Kalvora
