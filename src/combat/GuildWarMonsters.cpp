#include "combat/GuildWarMonsters.h"

#include "core/EntityInfo.h"
#include "core/localisation/UITextKeys.h"
#include "net/guildwar/GuildWarManager.h"

namespace Kalvora::MMO::GuildWar {

static const engine::Register<GuildWarMonsterCharacterEntity, GuildWarCastleHeart> registered;

int32_t GuildWarMonsterCharacterEntity::GetGuildId(const EntityInfo& fighter) {
  if (fighter.id.empty()) return 0;
  if (fighter.type == EntityTypes::Player) return fighter.guildId;
  const bool isPlayers =
      fighter.type == EntityTypes::Monster && fighter.hasSummoner && fighter.summonerType == EntityTypes::Player;
  return isPlayers ? fighter.summonerGuildId : 0;
}

EntityInfo GuildWarMonsterCharacterEntity::GetInfo() const {
  EntityInfo info = MonsterCharacterEntity::GetInfo();
  info.type = EntityTypes::GuildWarMonster;
  return info;
}
bool GuildWarMonsterCharacterEntity::CanReceiveDamageFrom(const EntityInfo& instigator) const {
  return MonsterCharacterEntity::CanReceiveDamageFrom(instigator) && AttackError(instigator) == UITextKeys::NONE;
}
UITextKeys GuildWarMonsterCharacterEntity::AttackError(const EntityInfo& attacker) const {
  const GuildWarManager* war = GuildWarManager::Singleton();
  const int32_t guildId = GetGuildId(attacker);
  const bool isBesieger = war && war->GuildWarRunning() && guildId > 0 && guildId != war->DefenderGuildId();
  return isBesieger ? UITextKeys::NONE : UITextKeys::UI_ERROR_ONLY_GUILDS_STORM;
}

void GuildWarMonsterCharacterEntity::EntityUpdate() {
  MonsterCharacterEntity::EntityUpdate();
  const GuildWarManager* war = GuildWarManager::Singleton();
  if (IsServer() && war && TitleB() != war->DefenderGuildName()) SetTitleB(war->DefenderGuildName());
}

void GuildWarCastleHeart::Killed(const EntityInfo& lastAttacker) {
  GuildWarMonsterCharacterEntity::Killed(lastAttacker);
  if (GuildWarManager* war = GuildWarManager::Singleton()) war->CastleOccupied(GetGuildId(lastAttacker));
}

}  // namespace Kalvora::MMO::GuildWar
