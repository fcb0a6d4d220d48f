// Parties of a game without servers: they live in the host's memory, and are saved with its world.
#pragma once

#include "server/BaseServerPartyMessageHandlers.h"

namespace Kalvora {

class DadEzuServerPartyMessageHandlers
    : public Described<DadEzuServerPartyMessageHandlers, BaseServerPartyMessageHandlers> {
 public:
  static int32_t& Id();  // of the party founded last; never used again

 protected:
  engine::Task<int32_t> SaveNew(PartyData group, Ref<Player> leader, UITextKeys& refusal) override;
};

}  // namespace Kalvora
