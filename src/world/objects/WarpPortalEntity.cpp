#include "world/objects/WarpPortalEntity.h"

#include "gamedata/MapInfo.h"

namespace Kalvora {

static const engine::Register<WarpPortalEntity> registered;

void WarpPortalEntity::Describe(ClassBuilder<WarpPortalEntity>& portal) {
  portal.Fields<&WarpPortalEntity::warpPortalType, &WarpPortalEntity::warpToMapInfo, &WarpPortalEntity::warpToPosition,
                &WarpPortalEntity::warpOverrideRotation, &WarpPortalEntity::warpToRotation,
                &WarpPortalEntity::warpPointsByCondition>();
}

}  // namespace Kalvora
