// Guilds of a game without servers: they live in the host's memory, and are saved with its world.
#pragma once

#include "server/BaseServerGuildMessageHandlers.h"

namespace Kalvora {

class DadEzuServerGuildMessageHandlers
    : public Described<DadEzuServerGuildMessageHandlers, BaseServerGuildMessageHandlers> {
 public:
  static int32_t& Id();  // of the guild founded last; never used again

 protected:
  engine::Task<int32_t> SaveNew(GuildData group, Ref<Player> leader, UITextKeys& refusal) override;
};

}  // namespace Kalvora
