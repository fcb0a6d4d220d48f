// What a player may ask about storages: the own one, the guild's, and the chests of the world. What is allowed is
// decided here, the same in every kind of game; the server's storages know where the items are saved.
#pragma once

#include "server/PlayerRequests.h"

namespace Kalvora {

class DadEzuServerStorageMessageHandlers : public Described<DadEzuServerStorageMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;
};

}  // namespace Kalvora
