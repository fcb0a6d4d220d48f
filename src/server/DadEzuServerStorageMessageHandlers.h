// What a player may ask about storages: his own, his guild's, and the chests of the world. Who may do what is decided
// here, the same in every kind of game; where the items are kept, the server's storages know.
#pragma once

#include "server/PlayerRequests.h"

namespace Kalvora {

class DadEzuServerStorageMessageHandlers : public Described<DadEzuServerStorageMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;
};

}  // namespace Kalvora
