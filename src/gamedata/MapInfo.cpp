#include "gamedata/MapInfo.h"

#include "core/References.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Placements.h"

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

RespawnPoint BaseMapInfo::GetRespawnPoint(const IPlayerCharacterData& character) const { return Unbuilt(); }
bool BaseMapInfo::IsAlly(const BaseCharacterEntity& character, const EntityInfo& target) const { return Unbuilt(); }
bool BaseMapInfo::IsEnemy(const BaseCharacterEntity& character, const EntityInfo& target) const { return Unbuilt(); }
RespawnPoint MapInfo::GetRespawnPoint(const IPlayerCharacterData& character) const { return Unbuilt(); }
bool MapInfo::IsPlayerAlly(const BasePlayerCharacterEntity& player, const EntityInfo& target) const {
  return Unbuilt();
}
bool MapInfo::IsMonsterAlly(const BaseMonsterCharacterEntity& monster, const EntityInfo& target) const {
  return Unbuilt();
}
bool MapInfo::IsPlayerEnemy(const BasePlayerCharacterEntity& player, const EntityInfo& target) const {
  return Unbuilt();
}
bool MapInfo::IsMonsterEnemy(const BaseMonsterCharacterEntity& monster, const EntityInfo& target) const {
  return Unbuilt();
}

}  // namespace Kalvora
