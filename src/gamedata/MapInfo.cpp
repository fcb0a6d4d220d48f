#include "gamedata/MapInfo.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/PickForFaction.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<MapInfo> registered;

void BaseMapInfo::Describe(ClassBuilder<BaseMapInfo>& map) {
  map.Fields<&BaseMapInfo::scene, &BaseMapInfo::startPosition, &BaseMapInfo::startRotation, &BaseMapInfo::deadY,
             &BaseMapInfo::playerDeadDropsEquipWeapons, &BaseMapInfo::playerDeadDropsEquipItems,
             &BaseMapInfo::playerDeadDropsNonEquipItems, &BaseMapInfo::level, &BaseMapInfo::price>();
}
void MapInfo::Describe(ClassBuilder<MapInfo>& map) {
  map.Fields<&MapInfo::canReturnToSavePoint, &MapInfo::pvpMode, &MapInfo::respawnPointsByCondition>();
}

RespawnPoint BaseMapInfo::GetRespawnPoint(const IPlayerCharacterData& character) const {
  return {.mapName = character.RespawnMapName(), .position = character.RespawnPosition()};
}
RespawnPoint MapInfo::GetRespawnPoint(const IPlayerCharacterData& character) const {
  const WarpPointByCondition* point = PickForFaction(respawnPointsByCondition, character.FactionId());
  if (!point) return BaseMapInfo::GetRespawnPoint(character);
  return {.portalType = point->warpPortalType,
          .mapName = point->warpToMapInfo ? point->warpToMapInfo->Id() : "",
          .position = point->warpToPosition,
          .overrideRotation = point->warpOverrideRotation,
          .rotation = point->warpToRotation};
}

// ---------------------------------------------------------------- friend or foe

static bool IsSelf(const BaseCharacterEntity& character, const EntityInfo& target) {
  return !target.id.empty() && target.id == character.Id();
}

bool BaseMapInfo::IsAlly(const BaseCharacterEntity& character, const EntityInfo& target) const {
  if (IsSelf(character, target)) return true;
  if (const auto* player = engine::Cast<BasePlayerCharacterEntity>(&character)) return IsPlayerAlly(*player, target);
  if (const auto* monster = engine::Cast<BaseMonsterCharacterEntity>(&character))
    return IsMonsterAlly(*monster, target);
  return false;
}
bool BaseMapInfo::IsEnemy(const BaseCharacterEntity& character, const EntityInfo& target) const {
  if (IsSelf(character, target)) return false;
  if (const auto* player = engine::Cast<BasePlayerCharacterEntity>(&character)) return IsPlayerEnemy(*player, target);
  if (const auto* monster = engine::Cast<BaseMonsterCharacterEntity>(&character))
    return IsMonsterEnemy(*monster, target);
  return false;
}

bool MapInfo::IsSameSide(const BasePlayerCharacterEntity& player, const EntityInfo& target) const {
  const auto same = [](int32_t mine, int32_t theirs) { return theirs != 0 && theirs == mine; };
  switch (pvpMode) {
    case PvpMode::Pvp:
      return same(player.PartyId(), target.partyId);
    case PvpMode::FactionPvp:
      return same(player.FactionId(), target.factionId);
    case PvpMode::GuildPvp:
      return same(player.GuildId(), target.guildId);
    default:
      return true;
  }
}

bool MapInfo::IsPlayerAlly(const BasePlayerCharacterEntity& player, const EntityInfo& target) const {
  if (target.id.empty()) return false;
  if (target.type == EntityTypes::Player) return IsSameSide(player, target);
  if (target.type == EntityTypes::Monster) return target.hasSummoner && player.IsAlly(target.Summoner());
  return false;
}
bool MapInfo::IsPlayerEnemy(const BasePlayerCharacterEntity& player, const EntityInfo& target) const {
  if (target.id.empty()) return false;
  if (target.type == EntityTypes::Player) return !IsSameSide(player, target);
  if (target.type == EntityTypes::Monster) return !target.hasSummoner || player.IsEnemy(target.Summoner());
  return false;
}

// A summoned monster shares its summoner's friends and foes; when that one is gone, it has neither.
bool MapInfo::IsMonsterAlly(const BaseMonsterCharacterEntity& monster, const EntityInfo& target) const {
  if (target.id.empty()) return false;
  if (monster.IsSummoned()) {
    const BaseCharacterEntity* summoner = monster.Summoner();
    return summoner && (IsSelf(*summoner, target) || summoner->IsAlly(target));
  }
  if (target.type != EntityTypes::Monster) return false;
  if (target.hasSummoner) return monster.IsAlly(target.Summoner());
  const MonsterCharacter* kind = GameInstance::MonsterCharacters().Get(target.dataId);
  return kind && monster.characterDatabase && kind->allyId == monster.characterDatabase->allyId;
}
bool MapInfo::IsMonsterEnemy(const BaseMonsterCharacterEntity& monster, const EntityInfo& target) const {
  if (target.id.empty()) return false;
  if (monster.IsSummoned()) {
    const BaseCharacterEntity* summoner = monster.Summoner();
    return summoner && !IsSelf(*summoner, target) && summoner->IsEnemy(target);
  }
  return target.type == EntityTypes::Player;
}

}  // namespace Kalvora
