// The monsters of a castle that guilds fight for: its guards, which only attacking guilds can hurt, and its heart.
// Below their names stands the guild that holds the castle.
#pragma once

#include "combat/MonsterCharacterEntity.h"

namespace Kalvora::MMO::GuildWar {

class GuildWarMonsterCharacterEntity : public Described<GuildWarMonsterCharacterEntity, MonsterCharacterEntity> {
 public:
  static int32_t GetGuildId(const EntityInfo& fighter);  // the guild that a player or his creature fights for; 0: none
  EntityInfo GetInfo() const override;
  bool CanReceiveDamageFrom(const EntityInfo& instigator) const override;

 protected:
  void EntityUpdate() override;
};

// The player who destroys it takes the castle for his guild.
class GuildWarCastleHeart : public Described<GuildWarCastleHeart, GuildWarMonsterCharacterEntity> {
 public:
  void Killed(const EntityInfo& lastAttacker) override;
};

}  // namespace Kalvora::MMO::GuildWar
