// The guilds of this map server's players. The experience that members earn for a guild is added up, and saved about
// once a second.
#pragma once

#include "net/server/DefaultServerGroupHandlers.h"

namespace Kalvora::MMO {

class MMOServerGuildHandlers : public Described<MMOServerGuildHandlers, DefaultServerGuildHandlers> {
 public:
  void IncreaseGuildExp(IPlayerCharacterData& member, int32_t exp) override;
  void ClearGuild() override;

 private:
  engine::Task<> SaveExp(int32_t guildId);
  OrderedMap<int32_t, int32_t> earned_;  // by guild
};

}  // namespace Kalvora::MMO
