// Guilds of a game without servers: they live in the host's memory, and as long as it does.
#pragma once

#include "server/BaseServerGuildMessageHandlers.h"

namespace Kalvora {

class DadEzuServerGuildMessageHandlers
    : public Described<DadEzuServerGuildMessageHandlers, BaseServerGuildMessageHandlers> {
 public:
  static int32_t& Id();  // of the guild founded last; never used again while this program runs

 protected:
  engine::Task<int32_t> KeepNew(GuildData) override { co_return ++Id(); }
};

}  // namespace Kalvora
