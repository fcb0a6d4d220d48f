#include "core/Placements.h"

#include "gamedata/Attributes.h"
#include "gamedata/MapInfo.h"
#include "gamedata/NpcDialog.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/WarpPortalEntity.h"

namespace Kalvora {

static const engine::Register<WarpPortalDatabase, NpcDatabase> registered;

void WarpPointByCondition::Describe(ClassBuilder<WarpPointByCondition>& point) {
  point.Fields<&WarpPointByCondition::forFaction, &WarpPointByCondition::warpPortalType,
               &WarpPointByCondition::warpToMapInfo, &WarpPointByCondition::warpToPosition,
               &WarpPointByCondition::warpOverrideRotation, &WarpPointByCondition::warpToRotation>();
}
void WarpPortal::Describe(ClassBuilder<WarpPortal>& portal) {
  portal.Fields<&WarpPortal::entityPrefab, &WarpPortal::position, &WarpPortal::rotation, &WarpPortal::warpPortalType,
                &WarpPortal::warpToMapInfo, &WarpPortal::warpToPosition, &WarpPortal::warpOverrideRotation,
                &WarpPortal::warpToRotation, &WarpPortal::warpPointsByCondition>();
}
void WarpPortals::Describe(ClassBuilder<WarpPortals>& portals) {
  portals.Fields<&WarpPortals::mapInfo, &WarpPortals::warpPortals>();
}
void WarpPortalDatabase::Describe(ClassBuilder<WarpPortalDatabase>& database) {
  database.Fields<&WarpPortalDatabase::maps>();
}
void Npc::Describe(ClassBuilder<Npc>& npc) {
  npc.Fields<&Npc::entityPrefab, &Npc::position, &Npc::rotation, &Npc::title, &Npc::startDialog, &Npc::graph>();
}
void Npcs::Describe(ClassBuilder<Npcs>& npcs) { npcs.Fields<&Npcs::mapInfo, &Npcs::npcs>(); }
void NpcDatabase::Describe(ClassBuilder<NpcDatabase>& database) { database.Fields<&NpcDatabase::maps>(); }

}  // namespace Kalvora
