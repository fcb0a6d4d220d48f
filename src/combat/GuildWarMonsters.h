// The monsters of a castle that guilds fight for: its guards, which only attacking guilds can hurt, and its heart.
// Below their names stands the guild that holds the castle.
#pragma once

#include "combat/MonsterCharacterEntity.h"

namespace Kalvora::MMO::GuildWar {

class GuildWarMonsterCharacterEntity : public Described<GuildWarMonsterCharacterEntity, MonsterCharacterEntity> {
 public:
  static int32_t GetGuildId(const EntityInfo& fighter);  // the guild of a player, or of a creature's owner; 0: none
  EntityInfo GetInfo() const override;
  bool CanReceiveDamageFrom(const EntityInfo& instigator) const override;
  UITextKeys AttackError(const EntityInfo& attacker) const override;

 protected:
  void EntityUpdate() override;
};

// The player that destroys it takes the castle for the guild.
class GuildWarCastleHeart : public Described<GuildWarCastleHeart, GuildWarMonsterCharacterEntity> {
 public:
  void Killed(const EntityInfo& lastAttacker) override;
};

}  // namespace Kalvora::MMO::GuildWar
